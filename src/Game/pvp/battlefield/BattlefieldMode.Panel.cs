namespace Orvane.Game;

// What the panel over the stage shows on the battlefield.
internal sealed partial class BattlefieldMode
{
    /// <summary>
    /// The boss starts with half of its health. One team raises it to the maximum, and the other team lowers it to 0.
    /// </summary>
    public override float TeamShareOfBossHealth => 0.5f;

    public override int MaxPlayersPerTeam => 4;

    public override (double Below, bool On, string Key)? AutoPotion =>
        (
            Below: KQ_ResMGR.a_inst.a_BattleFieldAutoUsePotion,
            On: KQ_ResMGR.a_inst.a_iBattleFieldAutoUsePotionState == 1,
            Key: KQ_ResMGR.m_strKeyBattleFieldPotionState
        );

    public override FieldPlayerList? FindPlayerList(KQ_GamePanelCtrl vPanel) => vPanel.m_vBattlefieldPlayerListCtrl;

    public override void ShowPlayerScore(KQ_FieldPlayerListItemCtrl vEntry, KQ_CharacterCtrl vChar)
    {
        vEntry.ShowScore(vChar);
        vEntry.CheckKick(vChar);
    }
}
