namespace Orvane.Game;

/// <summary>
/// Run log of a mercenary: the stages that the hero has played since the registration, and what the hero has earned.
/// </summary>
public class KQ_MercenaryResultCtrl : KQ_SimpleComp
{
    [TextKey]
    private const string m_strTotalKEY = "text_key_total_join_count";

    public SceneObject? m_vExistLOG,
        m_vNoLOG;

    /// <summary>Objects that are copied for each row of the two lists.</summary>
    public SceneObject? m_vContentsITEM,
        m_vRewardsITEM;

    [Needed]
    public Grid m_vContentsLIST = null!,
        m_vRewardsLIST = null!;
    public Label? m_vTotalCOUNT;

    /// <summary>Shown if the hero has earned nothing so far.</summary>
    public SceneObject? m_vNoRewards;

    private static KQ_ResMGR RunLog => KQ_ResMGR.a_inst;

    /// <summary>Adds a copy of a row to a list.</summary>
    public static KQ_MercenaryResultItemCtrl? AddITEM(SceneObject? vITEM, SceneObject vPARENT) =>
        KQ_ResMGR.a_inst.Instantiate(vITEM, vPARENT, false).OrNull()?.Get<KQ_MercenaryResultItemCtrl>().OrNull();

    /// <summary>Lists how often the hero has been hired, in all and by mode.</summary>
    public void InitContentsLIST()
    {
        AddContentITEM(KQ_StageType.mercenary, RunLog.a_dicMercenaryLOG.GetValueOrDefault(KQ_StageType.mercenary));

        // The first row counts all runs. The others count the same runs by mode, so only these are added up.
        int iTotal = 0;
        foreach (var (eType, iCount) in RunLog.a_dicMercenaryLOG)
        {
            if (eType == KQ_StageType.mercenary)
                continue;

            AddContentITEM(eType, iCount);
            iTotal += iCount;
        }

        ResetFormatKEY(m_vTotalCOUNT, m_strTotalKEY, iTotal);
    }

    public void InitRewardsLIST()
    {
        AddRewardPoint(RunLog.a_iMercenaryPoint);
        AddRewardEXP(RunLog.a_lMercenaryEXP);
        foreach (var (eType, iCount) in RunLog.a_dicMercenaryReward)
            AddRewardITEM(eType, iCount);
    }

    /// <summary>Adds a row for a mode, unless it has not been played. Returns the number of runs.</summary>
    public int AddContentITEM(KQ_StageType eType, int iCount)
    {
        if (iCount > 0)
            AddITEM(m_vContentsITEM, m_vContentsLIST.Owner)?.ResetDATA(eType, iCount);

        return iCount;
    }

    public void AddRewardPoint(int iPoint) => AddReward(iPoint)?.ResetPoint(iPoint);

    public void AddRewardEXP(long lEXP) => AddReward(lEXP)?.ResetEXP(lEXP);

    public void AddRewardITEM(KQ_ResourceType eType, int iCount) =>
        AddReward(iCount)?.ResetDATA(eType, iCount, iShopID: 0);

    public void OnExit() => CurrentScreen?.OnCloseMercenaryResult();

    /// <summary>Asks the room to end the hero's registration as a mercenary.</summary>
    public void OnStop() => CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_MERCENARY_REQ(KQ_MercenaryType.None);

    public void GoInfo() => (CurrentScreen as KQ_SquareUI)?.OnButtonStartMercenary();

    /// <summary>Fills the run log, or says that the hero has not been hired yet.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        bool bHasRuns = RunLog.a_dicMercenaryLOG.Count > 0;
        m_vExistLOG.OrNull()?.SetActive(bHasRuns);
        m_vNoLOG.OrNull()?.SetActive(!bHasRuns);
        if (!bHasRuns)
            return;

        InitContentsLIST();
        InitRewardsLIST();
    }

    /// <summary>Adds a row to the list of rewards. Returns null for an amount of 0.</summary>
    private KQ_MercenaryResultItemCtrl? AddReward(long lAmount)
    {
        if (lAmount < 1)
            return null;

        m_vNoRewards.OrNull()?.SetActive(false);
        return AddITEM(m_vRewardsITEM, m_vRewardsLIST.Owner);
    }
}
