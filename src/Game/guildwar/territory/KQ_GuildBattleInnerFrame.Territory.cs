using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

// The territory page: the list of territories, and the guild ranking of the selected one.
public partial class KQ_GuildBattleInnerFrame
{
    [Needed]
    public GuildList m_vAreaList = null!,
        m_vRankingList = null!;

    [Needed]
    public RankPager m_vPager = null!;

    [Needed]
    public Label m_vAreaName = null!;

    private readonly List<KQ_GuildTerritoryAreaItemCtrl> m_vAreas = [];
    private KQ_GuildTerritoryAreaItemCtrl? m_vCurrSelectedArea;
    private KQ_TerritoryRalatedGuildListSortType m_eTerritoryRalatedGuildListSortType;

    /// <summary>Id of the territory whose ranking was last requested, or 0.</summary>
    private int m_iRankedTerritoryID;

    /// <summary>
    /// What the ranking shows: all guilds from the first rank on, or only those around the player's guild.
    /// </summary>
    public enum KQ_TerritoryRalatedGuildListSortType
    {
        Ranking,
        Recommend,
        Count,
    }

    public KQ_GuildTerritoryAreaItemCtrl? a_vCurrSelectedArea => m_vCurrSelectedArea.OrNull();

    /// <summary>Whether the ranking only shows the guilds around the player's own guild.</summary>
    private bool ShowsNeighbours =>
        m_eTerritoryRalatedGuildListSortType == KQ_TerritoryRalatedGuildListSortType.Recommend;

    /// <summary>Lists the open territories, and selects the one that the player selected last.</summary>
    public void OnTerritoryInfoResponse(KQ_GuildTerritoryMapData[] vTerritories)
    {
        const int FirstTerritory = 1;
        int iLastSelectedID = KQ_AccountMGR.a_inst.a_vTerritoryConfig?.a_iAlongTerritoryID ?? FirstTerritory;
        m_vAreas.Clear();
        m_vAreaList.Show(
            KQ_Constant.m_strGuildTerritoryAreaListItem,
            vTerritories.OrderBy(vTerritory => vTerritory.a_iTerritoryStageID),
            (KQ_GuildTerritoryAreaItemCtrl vArea, KQ_GuildTerritoryMapData vTerritory) =>
            {
                m_vAreas.Add(vArea);
                vArea.ResetITEM(vTerritory, CreateEventDelegate(this, nameof(OnTerritoryAreaItemSelect)));
            }
        );

        SelectArea(m_vAreas.Find(vArea => vArea.a_vDATA?.a_iID == iLastSelectedID) ?? m_vAreas.FirstOrDefault());
    }

    /// <summary>Selects a territory that the player has tapped, and remembers it for the next visit.</summary>
    public void OnTerritoryAreaItemSelect(KQ_GuildTerritoryAreaItemCtrl? vArea)
    {
        var vTerritory = vArea?.a_vDATA;
        if (vTerritory == null)
            return;

        if (vArea != m_vCurrSelectedArea)
        {
            KQ_TerritoryConfig.Held.a_iAlongTerritoryID = vTerritory.a_iID;
            SelectArea(vArea);
        }

        if (GetGameObj(KQ_GameObj.ReadyButton).OrNull() is { } vReadyButton)
            FocusOrder.MoveFocusTo(vReadyButton);
    }

    /// <summary>Shows which territories the guild's owner recommends.</summary>
    public void ResetTerriTarget() => m_vAreas.ForEach(vArea => vArea.ResetTarget());

    /// <summary>Turns to the previous page. On the first one, a message says so, and closes by itself.</summary>
    public void OnRankingPrevPage()
    {
        if (m_vPager.Page == 0)
            ShowBriefMessage("text_key_ui_rank_first_page");
        else
            m_vPager.Previous();
    }

    public void OnRankingNextPage() => m_vPager.Next();

    /// <summary>Changes between the whole ranking and the guilds around the player's own guild.</summary>
    public void OnPlunderSortTypeSwitching(LocalizedLabel vTitle)
    {
        m_eTerritoryRalatedGuildListSortType = ShowsNeighbours
            ? KQ_TerritoryRalatedGuildListSortType.Ranking
            : KQ_TerritoryRalatedGuildListSortType.Recommend;
        ResetLocalizeKEY(
            vTitle,
            ShowsNeighbours ? "text_key_ui_guild_territory_sort_type_002" : "text_key_ui_guild_territory_sort_type_001"
        );
        RequestRanking();
    }

    /// <summary>Lists the guilds of the loaded page, and highlights the player's own guild.</summary>
    /// <param name="iPage">Number of the page. Not used, because the pager knows which page it has requested.</param>
    /// <param name="iSeconds">Seconds until the weekly reward. Not used here, because the account keeps them.</param>
    public void OnTerritoryRankingListResponse(KQ_GuildTerritoryRankingDATA[]? vGuilds, int iPage, int iSeconds)
    {
        // The pager refuses a page if the player has already turned to another one. With ShowsNeighbours, the ranking
        // only has the guilds around the player's own, which fit on a single page.
        bool bIsAccepted = m_vPager.TryShowPage(vGuilds?.Length ?? 0, bIsOnlyPage: ShowsNeighbours);
        if (!bIsAccepted)
            return;

        m_vRankingList.Show(
            KQ_Constant.m_strGuildListItem,
            vGuilds,
            (KQ_GuildListItemCtrl vRow, KQ_GuildTerritoryRankingDATA vGuild) =>
            {
                vRow.a_vGuildTerriRankingData = vGuild;
                vRow.ResetITEM(
                    KQ_GuildListItemType.TerriRankingState,
                    vGuild.a_iGuildNo,
                    m_vParentView,
                    vSelectDelegate: null
                );
                vRow.Owner.Get<Button>().OrNull()?.Chosen = vGuild.a_iGuildNo == OwnGuildNo;
            }
        );
    }

    /// <summary>Opens the panel in which the player chooses a party for the selected territory.</summary>
    public void OnButtonReady()
    {
        if (a_vCurrSelectedArea != null)
            KQ_GuildUI.Current?.m_vGuildTerritoryMemberPopupCtrl.Activate();
    }

    /// <summary>
    /// Asks the guild's owner to recommend two territories, if they have not done so yet. They are asked once per
    /// visit, even if the tab is shown again.
    /// </summary>
    private void AskOwnerToRecommendTerritories()
    {
        var vQuestion = KQ_GuildUI.Current?.m_vGuildTerritoryTargetSettingCTRL;
        if (vQuestion == null)
            return;

        // Somebody else may become the owner while the tab is open. They are asked then.
        bool bIsOwner = OwnPosition == KQ_GuildMemberPositionType.owner;
        if (!bIsOwner)
        {
            vQuestion.Owner.SetActive(false);
            m_bAskedForTargets = false;
            return;
        }

        if (m_bAskedForTargets)
            return;

        // The guild has two places for recommended territories. A free place contains 0.
        m_bAskedForTargets = true;
        bool bHasFreePlace = a_vGUILD!.a_iTargetTerritory.Contains(0);
        if (bHasFreePlace)
        {
            vQuestion.ResetCTRL(CreateEventDelegate(this, nameof(ResetTerriTarget)));
            vQuestion.Owner.SetActive(true);
        }
    }

    /// <summary>Highlights a territory, and shows the rank of the player's guild and the ranking there.</summary>
    private void SelectArea(KQ_GuildTerritoryAreaItemCtrl? vSelected)
    {
        // If the same territory is only shown again, the ranking stays on the page that the player has selected.
        int iTerritoryID = vSelected?.a_vDATA?.a_iID ?? 0;
        int iPage = iTerritoryID == m_iRankedTerritoryID ? m_vPager.Page : 0;
        m_iRankedTerritoryID = iTerritoryID;
        m_vCurrSelectedArea = vSelected;
        m_vAreas.ForEach(vArea => vArea.OnSelectNotify(vArea == vSelected));
        ShowOwnStanding(vSelected?.a_vDATA);
        if (vSelected?.a_vDATA != null)
            ShowTimeUntilReward();

        RequestRanking(iPage);
    }

    private void ShowTimeUntilReward()
    {
        var vCountdown = GetLabel(KQ_Label.GuildWarRewardTime).OrNull()?.Owner.Get<CountdownLabel>();
        vCountdown?.RunFor(Account.a_iTerritoryWeeklyTime);
    }

    /// <summary>Shows the rank and points of the player's guild on a territory, or dashes without one.</summary>
    private void ShowOwnStanding(KQ_GuildTerritoryMapData? vTerritory)
    {
        const string TerritoriesKey = "text_key_guild_area_category_001";

        ResetFormatKEY(m_vAreaName, vTerritory?.a_strMapNameKEY ?? TerritoriesKey);

        // A guild without points has no rank.
        bool bHasPoints = vTerritory?.a_lMyGuildTerritoryPoint > 0;
        object vRank = bHasPoints ? vTerritory!.a_iMyGuildPosition : TextFormatter.NoValue;
        ResetFormatKEY(GetLabel(KQ_Label.TerritoryRank), "text_key_ui_format_territory_myguild_rank", vRank);

        object vPoints = vTerritory == null ? TextFormatter.NoValue : vTerritory.a_lMyGuildTerritoryPoint;
        ResetFormatKEY(GetLabel(KQ_Label.TerritoryPoint), "text_key_ui_format_territory_point", vPoints);

        ShowGapToNextGuild(vTerritory);
    }

    /// <summary>
    /// Shows how many points the player's guild needs to reach the next rank, or that it is the first. Shows nothing if
    /// the guild has no rank yet, and dashes without a territory.
    /// </summary>
    private void ShowGapToNextGuild(KQ_GuildTerritoryMapData? vTerritory)
    {
        const string GapKey = "text_key_ui_territory_upper_guild_gap";
        var vLabel = GetLabel(KQ_Label.DifferencePoint);
        if (vTerritory == null)
        {
            ResetFormatKEY(vLabel, GapKey, TextFormatter.NoValue, TextFormatter.NoValue);
            return;
        }

        // This is the difference between the two guilds, and not what the upper one has.
        long lPointsBehind = vTerritory.a_lUpperTerritoryPoint;
        bool bHasGuildAbove = lPointsBehind > 0;
        if (bHasGuildAbove)
            ResetFormatKEY(vLabel, GapKey, vTerritory.a_iUpperPosition, lPointsBehind);
        else if (vTerritory.a_iMyGuildPosition == 1)
            ResetFormatKEY(vLabel, "text_key_ui_territory_top1");
        else
            ResetFormatKEY(vLabel, PlainFormatKey, "");
    }

    /// <summary>Loads a page of the ranking of the selected territory.</summary>
    private void RequestRanking(int iPage = 0)
    {
        var vTerritory = a_vCurrSelectedArea?.a_vDATA;
        if (vTerritory == null)
            return;

        m_vPager.Open(LoadPage, iPage);

        IEnumerator LoadPage(int iWantedPage) =>
            Account.DoAPI_GUILD_LOAD_TERRITORYRANK(
                (byte)vTerritory.a_iID,
                ShowsNeighbours ? KQ_GuildTerritoryRankingDATA.Neighbours : iWantedPage,
                CreateEventDelegate(this, nameof(OnTerritoryRankingListResponse))
            );
    }
}
