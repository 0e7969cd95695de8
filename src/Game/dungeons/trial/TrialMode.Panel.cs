namespace Orvane.Game;

// What the panel over the stage shows in a trial.
internal sealed partial class TrialMode
{
    public override float TeamShareOfBossHealth => 1;

    public override int MaxPlayersPerTeam => 15;

    public override (double Below, bool On, string Key)? AutoPotion =>
        (
            Below: KQ_ResMGR.a_inst.a_SubjugateAutoUsePotion,
            On: KQ_ResMGR.a_inst.a_iSubjugateAutoUsePotionState == 1,
            Key: KQ_ResMGR.m_strKeySuppressionPotionState
        );

    public override FieldPlayerList? FindPlayerList(KQ_GamePanelCtrl vPanel) => vPanel.m_vSubjugatePlayerListCtrl;

    /// <summary>Tells other players in the chat which item the player has found.</summary>
    public void AnnounceDrop(KQ_ItemBase vItem) =>
        KQ_ChatCtrl.CheckShowoff(SHOW_TYPE.Item, SHOW_KIND.MMO, SHOW_ACTION_TYPE.None, 1, vItem);
}
