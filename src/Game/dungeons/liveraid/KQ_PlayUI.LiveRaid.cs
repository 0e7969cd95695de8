namespace Orvane.Game;

// The four bosses of a live raid, and the buffs that the players get for them.
public partial class KQ_PlayUI
{
    /// <summary>The bosses in the order in which they appear.</summary>
    private static readonly KQ_RealTimeRaidBossID[] m_vRaidSteps =
    [
        KQ_RealTimeRaidBossID.first,
        KQ_RealTimeRaidBossID.second,
        KQ_RealTimeRaidBossID.third,
        KQ_RealTimeRaidBossID.last,
    ];

    protected internal SceneObject? m_vRealTimeRaidStartWaitUI;

    /// <summary>Number of the current boss, from 0.</summary>
    private int m_iRaidStep;

    /// <summary>Number of bosses for which the player has got the buff.</summary>
    private int m_iRaidBossesSlain;

    /// <summary>The current boss of the live raid.</summary>
    public KQ_RealTimeRaidBossID a_eCurrRealTimeRaidStep => m_vRaidSteps[m_iRaidStep];

    /// <summary>The last buff that the player has got for a boss, or 0.</summary>
    public KQ_BuffID a_eCurrRealTimeRaidReward =>
        m_iRaidBossesSlain == 0 ? 0 : KQ_BuffID.RealTimeRaid1 + (m_iRaidBossesSlain - 1);

    /// <summary>Returns the number of a live raid's boss, from 0, or -1 for any other unit.</summary>
    internal static int RaidStepOf(int iUnitID) => Array.IndexOf(m_vRaidSteps, (KQ_RealTimeRaidBossID)iUnitID);

    /// <summary>
    /// Called when a boss appears or dies. Notes how far the raid has come, and requests the buffs for all dead bosses
    /// that the player has not got yet, also for those who died while the player was away. Then reports the earnings.
    /// </summary>
    /// <param name="bFinal">True if the boss has died, false if it has appeared.</param>
    public virtual void CalcRealTimeRaidReward(int iUnitID, bool bFinal)
    {
        int iBoss = RaidStepOf(iUnitID);
        m_iRaidStep = Math.Max(m_iRaidStep, iBoss);

        int iDeadBosses = bFinal ? iBoss + 1 : iBoss;
        while (m_iRaidBossesSlain < iDeadBosses)
        {
            m_iRaidBossesSlain++;
            Account.Start(Account.DoAPI_SAVE_BUFFS((int)a_eCurrRealTimeRaidReward, onFinish: null));
        }

        a_vGamePanel.OrNull()?.SaveGoldAndExp();
    }

    /// <summary>Replaces the player's gold and experience of this raid by what the room server has counted.</summary>
    internal void SetEarningsFromRoom(long lGold, long lEXP)
    {
        if (a_bGameStarted)
            m_vMainChar.OrNull()?.SetEarningsFromRoom(lGold, lEXP);
        else if (Hero is { } vHero)
            ShowEarningsBeforeRestart(vHero, lGold, lEXP);

        a_vGamePanel.OrNull()?.UpdateGoldLabel();
    }

    /// <summary>
    /// Shows what the hero has earned in this raid before the game was restarted. The loaded account contains that
    /// already.
    /// </summary>
    private static void ShowEarningsBeforeRestart(KQ_CharacterDB vHero, long lGold, long lEXP)
    {
        vHero.m_lStageGold = lGold;
        vHero.m_lStageEXP = lEXP;
    }
}
