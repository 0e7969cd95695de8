namespace Orvane.Game;

public partial class KQ_CharacterCtrl
{
    /// <summary>
    /// Returns the grade that this hero's points in a free fight bring. Uses the league of the player's own hero, and
    /// returns null while that is unknown.
    /// </summary>
    public KQ_MeleeGradeData? GetMeleeGrade()
    {
        var vOwnHero = Account.GetCharacterDB();
        return vOwnHero == null
            ? null
            : KQ_MeleeGradeData.GetCurrentMeleeGradeData(vOwnHero.a_eMeleeLeagueMax, a_iFreeFightPoint);
    }
}
