namespace Orvane.Game;

// A stage's share in the real-time raid and in the end of a trial.
public partial class KQ_PlayUI
{
    private static readonly KQ_RealTimeRaidBossID[] m_vRaidSteps =
        [KQ_RealTimeRaidBossID.first, KQ_RealTimeRaidBossID.second, KQ_RealTimeRaidBossID.third, KQ_RealTimeRaidBossID.last];

    private int m_iRaidBossesSlain;

    // A room plays on behind its result window, but the controls have no more use there.
    private bool m_bRaidOver;

    /// <summary>The boss that a real-time raid has reached.</summary>
    public KQ_RealTimeRaidBossID a_eCurrRealTimeRaidStep { get; private set; } = KQ_RealTimeRaidBossID.first;

    /// <summary>The last buff that it has earned; 0 for none.</summary>
    public KQ_BuffID a_eCurrRealTimeRaidReward => m_iRaidBossesSlain == 0 ? 0 : KQ_BuffID.RealTimeRaid1 + (m_iRaidBossesSlain - 1);

    /// <summary>Neither step nor reward ever goes back, and one who has missed a boss catches up on its buff.</summary>
    public virtual void CalcRealTimeRaidReward(int iUnitID, bool bFinal)
    {
        var iStep = Array.IndexOf(m_vRaidSteps, (KQ_RealTimeRaidBossID)iUnitID);
        if (iStep > Array.IndexOf(m_vRaidSteps, a_eCurrRealTimeRaidStep))
            a_eCurrRealTimeRaidStep = m_vRaidSteps[iStep];
        while (iStep >= 0 && m_iRaidBossesSlain < iStep + (bFinal ? 1 : 0))
        {
            m_iRaidBossesSlain++;
            Account.Start(Account.DoAPI_SAVE_BUFFS((int)a_eCurrRealTimeRaidReward, null));
            a_vGamePanel.OrNone()?.SendPacket_Reward(KQ_SendResourceType.Resource, 0);
        }
    }

    public override void OnConquestStatus(CS_CONQUESTSTATUS_ACK vRecord)
    {
        base.OnConquestStatus(vRecord);
        if (a_eStageType == KQ_StageType.subjugate && vRecord.btStatus == (byte)KQ_BattleStatusType.normal)
            RemoveUNITs(KQ_RelationType.enemy, 0, bExceptRelationNone: true);
    }

    public void TheEndSubjugate()
    {
        if (m_bCannotUseNetOnExitMission || !m_vMainChar.Exists())
            return;
        if (m_vMainChar.a_vMercenaryHost.Exists())
            m_vMainChar.ResetMercenaryHOST(null);
        m_bCannotUseNetOnExitMission = true;
        Start(KQ_ResMGR.a_inst.a_vNetworkCtrl.Close(GROUP_TYPE.GAME_ROOM));
        Start(ExitMission(null, null));
        if (!m_vMainChar.IsDie())
            CreateOBJ(KQ_ResMGR.a_inst.Load<SceneObject>(KQ_Constant.m_strDefaultFinishCutscene), m_vRoot3D);
    }
}
