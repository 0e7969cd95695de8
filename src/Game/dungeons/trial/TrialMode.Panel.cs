namespace Orvane.Game;

internal sealed partial class TrialMode
{
    public override float BossPartOfASide => 1;

    public override int PlacesOfASide => 15;

    public override (double Below, bool On, string Key)? AutoPotion => (
        KQ_ResMGR.a_inst.a_SubjugateAutoUsePotion, KQ_ResMGR.a_inst.a_iSubjugateAutoUsePotionState == 1,
        KQ_ResMGR.m_strKeySuppressionPotionState);

    public override FieldPlayerList? ListOf(KQ_GamePanelCtrl vPanel) => vPanel.m_vSubjugatePlayerListCtrl;

    public void OnDrop(KQ_ItemBase vItem) =>
        KQ_ChatCtrl.CheckShowoff(SHOW_TYPE.Item, SHOW_KIND.MMO, SHOW_ACTION_TYPE.None, 1, vItem);
}
