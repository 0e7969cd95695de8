namespace Orvane.Game;

public partial class KQ_CharacterCtrl
{
    /// <summary>
    /// What its points come to in the band of the player at this machine; none while that band is unknown.
    /// </summary>
    public KQ_MeleeGradeData? GetMeleeGrade() =>
        Account.GetCharacterDB() is { } vOwn
            ? KQ_MeleeGradeData.GetCurrentMeleeGradeData(vOwn.a_eMeleeLeagueMax, a_iFreeFightPoint)
            : null;
}
