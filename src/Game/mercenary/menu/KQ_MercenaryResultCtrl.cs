namespace Orvane.Game;

/// <summary>The run log: the stages that the present registration has led to, and what they brought.</summary>
public class KQ_MercenaryResultCtrl : KQ_SimpleComp
{
    [TextKey]
    private const string m_strTotalKEY = "text_key_total_join_count";

    public SceneObject? m_vExistLOG,
        m_vNoLOG;

    /// <summary>The templates of the rows.</summary>
    public SceneObject? m_vContentsITEM,
        m_vRewardsITEM;

    [Needed]
    public Grid m_vContentsLIST = null!,
        m_vRewardsLIST = null!;
    public Label? m_vTotalCOUNT;

    /// <summary>Shown when the stages have brought nothing so far.</summary>
    public SceneObject? m_vNoRewards;

    private static KQ_ResMGR Run => KQ_ResMGR.a_inst;

    public static KQ_MercenaryResultItemCtrl? AddITEM(SceneObject? vITEM, SceneObject vPARENT) =>
        KQ_ResMGR.a_inst.Instantiate(vITEM, vPARENT, false).OrNull()?.Get<KQ_MercenaryResultItemCtrl>().OrNull();

    public void InitContentsLIST()
    {
        AddContentITEM(KQ_StageType.mercenary, Run.a_dicMercenaryLOG.GetValueOrDefault(KQ_StageType.mercenary));
        var iTotal = 0;
        foreach (var (eType, iCount) in Run.a_dicMercenaryLOG.Where(vEntry => vEntry.Key != KQ_StageType.mercenary))
            iTotal += AddContentITEM(eType, iCount);
        ResetFormatKEY(m_vTotalCOUNT, m_strTotalKEY, iTotal);
    }

    public void InitRewardsLIST()
    {
        AddRewardPoint(Run.a_iMercenaryPoint);
        AddRewardEXP(Run.a_lMercenaryEXP);
        foreach (var (eType, iCount) in Run.a_dicMercenaryReward)
            AddRewardITEM(eType, iCount);
    }

    public int AddContentITEM(KQ_StageType eType, int iCount)
    {
        if (iCount > 0)
            AddITEM(m_vContentsITEM, m_vContentsLIST.Owner)?.ResetDATA(eType, iCount);

        return iCount;
    }

    public void AddRewardPoint(int iPoint) => AddReward(iPoint)?.ResetPoint(iPoint);

    public void AddRewardEXP(long lEXP) => AddReward(lEXP)?.ResetEXP(lEXP);

    public void AddRewardITEM(KQ_ResourceType eType, int iCount) => AddReward(iCount)?.ResetDATA(eType, iCount, 0);

    public void OnExit() => CurrentScreen?.OnCloseMercenaryResult();

    public void OnStop() => CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_MERCENARY_REQ(KQ_MercenaryType.None);

    public void GoInfo() => (CurrentScreen as KQ_SquareUI)?.OnButtonStartMercenary();

    protected override void OnCreate()
    {
        base.OnCreate();
        var bServed = Run.a_dicMercenaryLOG.Count > 0;
        m_vExistLOG.OrNull()?.SetActive(bServed);
        m_vNoLOG.OrNull()?.SetActive(!bServed);
        if (!bServed)
            return;

        InitContentsLIST();
        InitRewardsLIST();
    }

    private KQ_MercenaryResultItemCtrl? AddReward(long lAmount)
    {
        if (lAmount < 1)
            return null;

        m_vNoRewards.OrNull()?.SetActive(false);
        return AddITEM(m_vRewardsITEM, m_vRewardsLIST.Owner);
    }
}
