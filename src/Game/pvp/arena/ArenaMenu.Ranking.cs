namespace Orvane.Game;

/// <summary>Tabs of the arena ranking: the player's own league, and all leagues.</summary>
public enum KQ_RankTabKind
{
    League,
    All,
    Count,
}

/// <summary>A hero in the arena ranking.</summary>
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
    /// <summary>The hero's experience. It is loaded later, for one hero after the other.</summary>
    public long m_lExp;

    /// <summary>The hero's class. It is loaded later, and "none" until then.</summary>
    public KQ_ClassType m_eClassType;
}

// The rankings of the player's league and of all leagues.
public abstract partial class ArenaMenu
{
    /// <summary>Value of the selected tab while none is selected.</summary>
    private const KQ_RankTabKind NoTab = KQ_RankTabKind.Count;

    /// <summary>Tabs, by <see cref="KQ_RankTabKind"/>.</summary>
    [Needed]
    public Button[] m_vTabs = [];

    [Needed]
    public ListView m_vRankList = null!;

    /// <summary>Shows when the ranking is updated.</summary>
    [Needed]
    public CountdownLabel m_vRankingRefreshTimeLabel = null!;

    /// <summary>The loaded rankings, by <see cref="KQ_RankTabKind"/>.</summary>
    private KQ_ArenaRankITEMINFO[][] m_vRanks = CreateEmptyRanks();
    private KQ_RankTabKind m_eRankTabKind = NoTab;

    /// <summary>The hero whose profile is being loaded, or null.</summary>
    private KQ_ArenaRankITEMINFO? m_vLoadingProfile;

    private static KQ_ArenaRankITEMINFO[][] CreateEmptyRanks() =>
        [
            [],
            [],
        ];

    /// <summary>Shows the loaded rankings, and begins to load the classes and levels of the heroes.</summary>
    public void SetRankList(KQ_ArenaRankITEMINFO[]? vLeague, KQ_ArenaRankITEMINFO[]? vAll, float fRefreshSeconds)
    {
        m_vRankingRefreshTimeLabel.RunFor(fRefreshSeconds);

        // The reply has also brought the player's own league and rank.
        ResetArenaPrepare();
        m_vRanks = [vLeague ?? [], vAll ?? []];
        m_vRankList.Owner.SetActive(true);
        ShowRankTab(m_eRankTabKind == NoTab ? KQ_RankTabKind.League : m_eRankTabKind);
        CurrentScreen?.Start(LoadHeroes(m_vRanks));
    }

    /// <summary>Adds class and experience to a hero in the rankings, when they have been loaded.</summary>
    public void SetINFO(long lAccountNo, long lCharNo, long lExp, KQ_ClassType eClass)
    {
        foreach (var vRanking in m_vRanks)
        {
            var vRecord = Array.Find(vRanking, vEntry =>
                vEntry.m_lAccountNo == lAccountNo && vEntry.m_lCharNo == lCharNo
            );
            if (vRecord != null)
            {
                vRecord.m_lExp = lExp;
                vRecord.m_eClassType = eClass;
            }
        }

        m_vRankList.Refresh();
    }

    public void OnLeagueRankTab() => SelectRankTab(KQ_RankTabKind.League);

    public void OnAllRankTab() => SelectRankTab(KQ_RankTabKind.All);

    /// <summary>Shows the ranking of a tab. Does nothing if the tab is already selected.</summary>
    public void SelectRankTab(KQ_RankTabKind eKind)
    {
        if (eKind != m_eRankTabKind)
            ShowRankTab(eKind);
    }

    private void ShowRankTab(KQ_RankTabKind eKind)
    {
        m_eRankTabKind = eKind;
        foreach (var (iTab, vTab) in m_vTabs.Index())
            vTab.Chosen = iTab == (int)eKind;

        m_vRankList.Show(m_vRanks[(int)eKind], (KQ_ArenaRankListItemCtrl vRow, KQ_ArenaRankITEMINFO vRecord) =>
            vRow.ResetITEM(vRecord, this)
        );
        m_vRankList.Scroll.ResetToStart();
    }

    /// <summary>
    /// Loads the profile of a hero in the ranking. Does nothing while another profile is being loaded.
    /// </summary>
    public void RequestProfile(KQ_ArenaRankITEMINFO vRecord)
    {
        if (m_vLoadingProfile == null)
            CurrentScreen?.Start(LoadProfile());

        IEnumerator LoadProfile()
        {
            m_vLoadingProfile = vRecord;
            yield return Account.DoAPI_ARENA_LOAD_CHARPOWERINFO($"{vRecord.m_btGameDB}", vRecord.m_lCharNo, null);
            m_vLoadingProfile = null;
        }
    }

    /// <summary>Shows the loaded profile, unless the menu has been closed in the meantime.</summary>
    public void ShowDetailInfo(KQ_BOT vHero)
    {
        if (!Owner.Active)
            return;

        string strNickName = m_vLoadingProfile?.m_strNickName ?? "";
        Town?.ShowUserInfo(vHero, strNickName, KQ_MenuStyle.ArenaUserDetialInfo, Owner);
    }

    /// <summary>
    /// Clears the rankings. The list is hidden until they are loaded again, because an empty list says that nobody has
    /// fought.
    /// </summary>
    private void ClearItem()
    {
        m_vRanks = CreateEmptyRanks();
        m_eRankTabKind = NoTab;
        m_vRankList.Owner.SetActive(false);
    }

    /// <summary>
    /// Loads class and experience of all heroes in the rankings, one after the other. Stops when newer rankings are
    /// shown.
    /// </summary>
    private IEnumerator LoadHeroes(KQ_ArenaRankITEMINFO[][] vRanks)
    {
        // The loop evaluates this query step by step, so it skips heroes whose class SetINFO has filled in meanwhile.
        // That is how a hero who is in both rankings is only loaded once.
        var vWithoutClass = vRanks
            .SelectMany(vRanking => vRanking)
            .Where(vRecord => vRecord.m_eClassType == KQ_ClassType.none);
        foreach (var vRecord in vWithoutClass)
        {
            // Wait a frame, in which the player can search for an opponent or open a profile. That goes first.
            do
            {
                yield return null;
            } while (Matching.IsBusy || m_vLoadingProfile != null);

            if (vRanks != m_vRanks)
                yield break;

            yield return Account.DoAPI_ARENA_LOAD_CHARBASE($"{vRecord.m_btGameDB}", vRecord.m_lCharNo, onFinish: null);
        }
    }
}

/// <summary>Row of a hero in the arena ranking.</summary>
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

    /// <summary>Shows a hero with rank, points, victories and defeats. The player's own hero is highlighted.</summary>
    public void ResetITEM(KQ_ArenaRankITEMINFO vRecord, ArenaMenu vMenu)
    {
        a_vInfoDATA = vRecord;
        m_vMenu = vMenu;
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
        string strPoints = Localization.Format("text_key_format_score", vRecord.m_iPoint);
        string strRecord = Localization.Format("text_key_ui_format_win_lose", vRecord.m_iWin, vRecord.m_iLose);
        m_vScore.Text = $"{strPoints} · {strRecord}";
        m_vButton.Chosen = vRecord.m_lCharNo == Account.GetCharacterDB()?.a_lSerialNO;
    }

    /// <summary>Shows the profile of the hero.</summary>
    public void OnClickDetailInfo()
    {
        if (a_vInfoDATA != null)
            m_vMenu.OrNull()?.RequestProfile(a_vInfoDATA);
    }
}
