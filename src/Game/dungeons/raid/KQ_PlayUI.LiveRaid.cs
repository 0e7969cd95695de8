namespace Orvane.Game;

// The steps of a real-time raid, each with the buff that it earns.
public partial class KQ_PlayUI
{
    private static readonly KQ_RealTimeRaidBossID[] m_vRaidSteps =
        [KQ_RealTimeRaidBossID.first, KQ_RealTimeRaidBossID.second, KQ_RealTimeRaidBossID.third, KQ_RealTimeRaidBossID.last];

    protected internal SceneObject? m_vRealTimeRaidStartWaitUI;

    private int m_iRaidBossesSlain;

    // What the raid had paid before the player started his game again. It is taken off what he has missed.
    private (long Gold, long EXP) m_vPaidBefore;

    /// <summary>The boss that a real-time raid has reached.</summary>
    public KQ_RealTimeRaidBossID a_eCurrRealTimeRaidStep { get; private set; } = KQ_RealTimeRaidBossID.first;

    /// <summary>The last buff that it has earned; 0 for none.</summary>
    public KQ_BuffID a_eCurrRealTimeRaidReward => m_iRaidBossesSlain == 0 ? 0 : KQ_BuffID.RealTimeRaid1 + (m_iRaidBossesSlain - 1);

    /// <summary>Neither step nor reward ever goes back, and one who has missed a boss catches up on all that it has brought.</summary>
    public virtual void CalcRealTimeRaidReward(int iUnitID, bool bFinal)
    {
        var iStep = Array.IndexOf(m_vRaidSteps, (KQ_RealTimeRaidBossID)iUnitID);
        if (iStep > Array.IndexOf(m_vRaidSteps, a_eCurrRealTimeRaidStep))
            a_eCurrRealTimeRaidStep = m_vRaidSteps[iStep];
        while (iStep >= 0 && m_iRaidBossesSlain < iStep + (bFinal ? 1 : 0))
        {
            EarnUnseen(Row!.a_vBossID[m_iRaidBossesSlain++]);
            Account.Start(Account.DoAPI_SAVE_BUFFS((int)a_eCurrRealTimeRaidReward, null));
            a_vGamePanel.OrNone()?.SendPacket_Reward(KQ_SendResourceType.Resource, 0);
        }
    }

    /// <summary>Whoever has started his game again goes on from what the raid has paid him.</summary>
    internal void ResumeRaid(long lGold, long lEXP)
    {
        if (a_bGameStarted || Hero is not { } vHero)
            return;

        Account.a_lGold -= lGold - vHero.m_lStageGold;
        m_vPaidBefore = (vHero.m_lStageGold, vHero.m_lStageEXP) = (lGold, lEXP);
    }

    /// <summary>
    /// Pays for the life that a boss has lost before it could be seen here. A part of a point counts whole, since the blows that follow
    /// round theirs down.
    /// </summary>
    private void EarnMissed(KQ_UnitData vBoss, long lLost)
    {
        var (lGold, lEXP) = (lLost < vBoss.a_iHP ? 0 : vBoss.a_lDropGold, ((vBoss.a_lDropEXP * lLost) + vBoss.a_iHP - 1) / vBoss.a_iHP);
        var (lPaidGold, lPaidEXP) = (Math.Min(lGold, m_vPaidBefore.Gold), Math.Min(lEXP, m_vPaidBefore.EXP));
        m_vPaidBefore = (m_vPaidBefore.Gold - lPaidGold, m_vPaidBefore.EXP - lPaidEXP);
        m_vMainChar.OrNone()?.AddGold(lGold - lPaidGold);
        m_vMainChar.OrNone()?.AddEXP(lEXP - lPaidEXP, 1, 1);
    }

    /// <summary>Nothing for a boss that has ever stood here: each blow at it has paid, or will as soon as it is heard of.</summary>
    private void EarnUnseen(int iSpawnID)
    {
        var iInstID = FirstMonsterID + iSpawnID;
        if (!FindUnit<KQ_UnitBase>(iInstID).Exists() && !m_vBuried.Contains(iInstID)
            && UnitOf(Level.GetData<KQ_SpawnData>(KQ_ChartType.Spawn, iSpawnID)) is { } vBoss)
            EarnMissed(vBoss, vBoss.a_iHP);
    }
}
