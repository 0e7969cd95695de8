namespace Orvane.Game;

internal sealed partial class PlunderMode
{
    public override int PlacesOfASide => 10;

    public override FieldPlayerList? ListOf(KQ_GamePanelCtrl vPanel) => vPanel.m_vBattlefieldPlayerListCtrl;

    public override void ShowBoard(KQ_GamePanelCtrl vPanel) => vPanel.ShowPlunderBoard();

    public override int? ShareOf(KQ_CharacterCtrl vChar) =>
        vChar.m_btTEAM == (int)KQ_TeamType.Red ? (int)Math.Ceiling((decimal)vChar.a_fPlunderContribution * 100) : null;

    public override void ShowStanding(KQ_FieldPlayerListItemCtrl vEntry, KQ_CharacterCtrl vChar) => vEntry.ShowScore(vChar);
}
