namespace Orvane.Game;

public partial class KQ_CharacterCtrl
{
    /// <summary>What its points come to in the band of the player at this machine; none while that band is unknown.</summary>
    public KQ_MeleeGradeData? GetMeleeGrade() => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB() is { } vOwn
        ? KQ_MeleeGradeData.GetCurrentMeleeGradeData(vOwn.a_eMeleeLeagueMax, a_iFreeFightPoint)
        : null;
}
