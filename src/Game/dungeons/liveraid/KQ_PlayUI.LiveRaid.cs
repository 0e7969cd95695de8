namespace Orvane.Game;

// The steps of a real-time raid, each with the buff that it earns.
public partial class KQ_PlayUI
{
    private static readonly KQ_RealTimeRaidBossID[] m_vRaidSteps =
    [
        KQ_RealTimeRaidBossID.first,
        KQ_RealTimeRaidBossID.second,
        KQ_RealTimeRaidBossID.third,
        KQ_RealTimeRaidBossID.last,
    ];

    protected internal SceneObject? m_vRealTimeRaidStartWaitUI;

    private int m_iRaidStep,
        m_iRaidBossesSlain;

    /// <summary>The boss that a real-time raid has reached.</summary>
    public KQ_RealTimeRaidBossID a_eCurrRealTimeRaidStep => m_vRaidSteps[m_iRaidStep];

    /// <summary>The last buff that it has earned; 0 for none.</summary>
    public KQ_BuffID a_eCurrRealTimeRaidReward =>
        m_iRaidBossesSlain == 0 ? 0 : KQ_BuffID.RealTimeRaid1 + (m_iRaidBossesSlain - 1);

    /// <summary>From 0; -1 for whoever is none of its bosses.</summary>
    internal static int RaidStepOf(int iUnitID) => Array.IndexOf(m_vRaidSteps, (KQ_RealTimeRaidBossID)iUnitID);

    /// <summary>Neither step nor reward ever goes back, and one who has missed a boss catches up on its buff.</summary>
    public virtual void CalcRealTimeRaidReward(int iUnitID, bool bFinal)
    {
        var iStep = RaidStepOf(iUnitID);
        m_iRaidStep = Math.Max(m_iRaidStep, iStep);
        while (m_iRaidBossesSlain < (bFinal ? iStep + 1 : iStep))
        {
            m_iRaidBossesSlain++;
            Account.Start(Account.DoAPI_SAVE_BUFFS((int)a_eCurrRealTimeRaidReward, null));
        }
    }

    /// <summary>
    /// The room has counted what the raid has brought him so far, and that holds. Before the game has started it is
    /// what an earlier one has had, and this one has loaded with the account.
    /// </summary>
    internal void SetEarningsFromRoom(long lGold, long lEXP)
    {
        if (a_bGameStarted)
            m_vMainChar.OrNull()?.SetEarningsFromRoom(lGold, lEXP);
        else if (Hero is { } vHero)
            (vHero.m_lStageGold, vHero.m_lStageEXP) = (lGold, lEXP);

        a_vGamePanel.OrNull()?.AddGold(false);
    }
}
