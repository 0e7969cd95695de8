namespace Orvane.Game;

// What the window asks of the single modes. A mode takes its operations from here when it brings its panels.
public partial class KQ_ResultCtrl
{
    public void ResetPlayerPoint() => ResetPlayerPoint(
        IsGraded, Account.GetCharacterDB()?.a_lTerritoryPoint ?? 0, 0, Account.GetCharacterDB()?.a_lBattlePoint ?? 0, m_vMainChar);
}
