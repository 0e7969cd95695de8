namespace Orvane.Game;

internal sealed partial class PlunderMode
{
    public override int MaxPlayersPerTeam => 10;

    public override FieldPlayerList? FindPlayerList(KQ_GamePanelCtrl vPanel) => vPanel.m_vBattlefieldPlayerListCtrl;

    public override void SetUpPanel(KQ_GamePanelCtrl vPanel) => vPanel.ShowPlunderBoard();

    /// <summary>In per cent, what a raider has done to what he came for; nothing for all others.</summary>
    public int? ShareOf(KQ_CharacterCtrl vChar) =>
        vChar.m_btTEAM == (int)KQ_TeamType.Red ? (int)Math.Ceiling((decimal)vChar.a_fPlunderContribution * 100) : null;

    public override void ShowPlayerScore(KQ_FieldPlayerListItemCtrl vEntry, KQ_CharacterCtrl vChar) =>
        vEntry.ShowScore(vChar);
}
