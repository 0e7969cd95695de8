namespace Orvane.Game;

internal sealed partial class BattlefieldMode
{
    /// <summary>One side lifts the boss's life, and the other lowers it.</summary>
    public override float TeamShareOfBossHealth => 0.5f;

    public override int MaxPlayersPerTeam => 4;

    public override (double Below, bool On, string Key)? AutoPotion =>
        (
            KQ_ResMGR.a_inst.a_BattleFieldAutoUsePotion,
            KQ_ResMGR.a_inst.a_iBattleFieldAutoUsePotionState == 1,
            KQ_ResMGR.m_strKeyBattleFieldPotionState
        );

    public override FieldPlayerList? FindPlayerList(KQ_GamePanelCtrl vPanel) => vPanel.m_vBattlefieldPlayerListCtrl;

    public override void ShowPlayerScore(KQ_FieldPlayerListItemCtrl vEntry, KQ_CharacterCtrl vChar)
    {
        vEntry.ShowScore(vChar);
        vEntry.CheckKick(vChar);
    }
}
