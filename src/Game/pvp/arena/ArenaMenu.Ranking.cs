namespace Orvane.Game;

public enum KQ_RankTabKind
{
    League,
    All,
    Count,
}

/// <summary>One ranked character. Class and experience come after the rest.</summary>
public sealed record KQ_ArenaRankITEMINFO(
    int m_iRank,
    long m_lAccountNo,
    string m_strNickName,
    long m_lCharNo,
    byte m_btGameDB,
    int m_iPoint,
    int m_iWin,
    int m_iLose
)
{
    public long m_lExp;
    public KQ_ClassType m_eClassType;
}

// The best of the own league and of all.
public abstract partial class ArenaMenu
{
    /// <summary>By <see cref="KQ_RankTabKind"/>.</summary>
    [Needed]
    public Button[] m_vTabs = [];

    [Needed]
    public ListView m_vRankList = null!;

    [Needed]
    public CountdownLabel m_vRankingRefreshTimeLabel = null!;

    private KQ_ArenaRankITEMINFO[][] m_vRanks =
    [
        [],
        [],
    ];
    private KQ_RankTabKind m_eRankTabKind = KQ_RankTabKind.Count;
    private KQ_ArenaRankITEMINFO? m_vAskedDetail;

    public void SetRankList(KQ_ArenaRankITEMINFO[]? vLeague, KQ_ArenaRankITEMINFO[]? vAll, float fRefreshSeconds)
    {
        m_vRankingRefreshTimeLabel.RunFor(fRefreshSeconds);
        ResetArenaPrepare();
        var eShown = m_eRankTabKind == KQ_RankTabKind.Count ? KQ_RankTabKind.League : m_eRankTabKind;
        (m_vRanks, m_eRankTabKind) = ([vLeague ?? [], vAll ?? []], KQ_RankTabKind.Count);
        m_vRankList.Owner.SetActive(true);
        SelectRankTab(eShown);
        CurrentScreen?.Start(LoadHeroes(m_vRanks));
    }

    public void SetINFO(long lAccountNo, long lCharNo, long lExp, KQ_ClassType eClass)
    {
        foreach (var vList in m_vRanks)
        {
            if (Array.Find(vList, vOne => (vOne.m_lAccountNo, vOne.m_lCharNo) == (lAccountNo, lCharNo)) is { } vRecord)
                (vRecord.m_lExp, vRecord.m_eClassType) = (lExp, eClass);
        }

        m_vRankList.Refresh();
    }

    public void OnLeagueRankTab() => SelectRankTab(KQ_RankTabKind.League);

    public void OnAllRankTab() => SelectRankTab(KQ_RankTabKind.All);

    public void SelectRankTab(KQ_RankTabKind eKind)
    {
        if (eKind == m_eRankTabKind)
            return;

        m_eRankTabKind = eKind;
        foreach (var (iTab, vTab) in m_vTabs.Index())
            vTab.Chosen = iTab == (int)eKind;

        m_vRankList.Show(m_vRanks[(int)eKind], (KQ_ArenaRankListItemCtrl vRow, KQ_ArenaRankITEMINFO vOne) =>
            vRow.ResetITEM(vOne, this)
        );
        m_vRankList.Scroll.ResetToStart();
    }

    /// <summary>One profile at a time, and none during a search, whose countdown would stop behind it.</summary>
    public void AskForDetail(KQ_ArenaRankITEMINFO vRecord)
    {
        if (m_vAskedDetail == null && !Matching.IsBusy)
            CurrentScreen?.Start(Load());

        IEnumerator Load()
        {
            m_vAskedDetail = vRecord;
            yield return Account.DoAPI_ARENA_LOAD_CHARPOWERINFO($"{vRecord.m_btGameDB}", vRecord.m_lCharNo, null);
            m_vAskedDetail = null;
        }
    }

    public void ShowDetailInfo(KQ_BOT vWho)
    {
        if (Owner.Active)
            Town?.ShowUserInfo(vWho, m_vAskedDetail?.m_strNickName ?? "", KQ_MenuStyle.ArenaUserDetialInfo, Owner);
    }

    // The list is hidden until the answer, or it would say that nobody has fought.
    private void ClearItem()
    {
        (m_vRanks, m_eRankTabKind) = (
            [
                [],
                [],
            ],
            KQ_RankTabKind.Count
        );
        m_vRankList.Owner.SetActive(false);
    }

    private IEnumerator LoadHeroes(KQ_ArenaRankITEMINFO[][] vRanks)
    {
        foreach (var vRecord in vRanks.SelectMany(vList => vList).Where(vOne => vOne.m_eClassType == KQ_ClassType.none))
        {
            // Whatever the player asks for goes first.
            do yield return null;
            while (Matching.IsBusy || m_vAskedDetail != null);

            if (vRanks != m_vRanks)
                yield break;

            yield return Account.DoAPI_ARENA_LOAD_CHARBASE($"{vRecord.m_btGameDB}", vRecord.m_lCharNo, null);
        }
    }
}

/// <summary>One row of the arena's rankings.</summary>
public class KQ_ArenaRankListItemCtrl : KQ_SimpleComp
{
    [Needed]
    public RankBadge m_vRank = null!;

    [Needed]
    public Sprite m_vClassIcon = null!;

    [Needed]
    public Label m_vNickName = null!,
        m_vScore = null!,
        m_vLevel = null!;

    [Needed]
    public Button m_vButton = null!;

    private ArenaMenu? m_vMenu;

    public KQ_ArenaRankITEMINFO? a_vInfoDATA { get; private set; }

    public void ResetITEM(KQ_ArenaRankITEMINFO vRecord, ArenaMenu vMenu)
    {
        (a_vInfoDATA, m_vMenu) = (vRecord, vMenu);
        m_vRank.Show(vRecord.m_iRank);
        m_vClassIcon.Owner.SetActive(vRecord.m_eClassType != KQ_ClassType.none);
        KQ_OBJBase.ShowPlayer(
            m_vClassIcon,
            m_vLevel,
            m_vNickName,
            vRecord.m_eClassType,
            KQ_LevelData.LevelOf(vRecord.m_lExp),
            vRecord.m_strNickName
        );
        m_vScore.Text =
            Localization.Format("text_key_format_score", vRecord.m_iPoint)
            + " · "
            + Localization.Format("text_key_ui_format_win_lose", vRecord.m_iWin, vRecord.m_iLose);
        m_vButton.Chosen = vRecord.m_lCharNo == Account.GetCharacterDB()?.a_lSerialNO;
    }

    public void OnClickDetailInfo()
    {
        if (a_vInfoDATA != null)
            m_vMenu.OrNull()?.AskForDetail(a_vInfoDATA);
    }
}
