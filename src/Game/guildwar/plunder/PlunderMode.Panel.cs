namespace Orvane.Game;

// What the panel over the stage shows in a plunder.
internal sealed partial class PlunderMode
{
    public override int MaxPlayersPerTeam => 10;

    public override FieldPlayerList? FindPlayerList(KQ_GamePanelCtrl vPanel) => vPanel.m_vBattlefieldPlayerListCtrl;

    public override void SetUpPanel(KQ_GamePanelCtrl vPanel) => vPanel.ShowPlunderBoard();

    /// <summary>
    /// Returns how much of the core's health an attacker has destroyed, in percent. Returns null for all other players.
    /// </summary>
    public int? CoreDamagePercentOf(KQ_CharacterCtrl vChar)
    {
        bool bIsAttacker = vChar.m_btTEAM == (int)KQ_TeamType.Red;
        return bIsAttacker ? (int)Math.Ceiling((decimal)vChar.a_fPlunderContribution * 100) : null;
    }

    public override void ShowPlayerScore(KQ_FieldPlayerListItemCtrl vEntry, KQ_CharacterCtrl vChar) =>
        vEntry.ShowScore(vChar);
}
