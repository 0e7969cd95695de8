using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

// The territories, and the standing and ranking of the chosen one.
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
    private int m_iRankedLand;

    public enum KQ_TerritoryRalatedGuildListSortType
    {
        Ranking,
        Recommend,
        Count,
    }

    public KQ_GuildTerritoryAreaItemCtrl? a_vCurrSelectedArea => m_vCurrSelectedArea.OrNull();

    private bool ShowsNeighbours =>
        m_eTerritoryRalatedGuildListSortType == KQ_TerritoryRalatedGuildListSortType.Recommend;

    public void OnTerritoryInfoResponse(KQ_GuildTerritoryMapData[] vLands)
    {
        var (iChosen, onTap) = (
            KQ_AccountMGR.a_inst.a_vTerritoryConfig?.a_iAlongTerritoryID ?? 1,
            nameof(OnTerritoryAreaItemSelect)
        );
        m_vAreas.Clear();
        m_vAreaList.Show(
            KQ_Constant.m_strGuildTerritoryAreaListItem,
            vLands.OrderBy(vLand => vLand.a_iTerritoryStageID),
            (KQ_GuildTerritoryAreaItemCtrl vArea, KQ_GuildTerritoryMapData vLand) =>
            {
                m_vAreas.Add(vArea);
                vArea.ResetITEM(vLand, CreateEventDelegate(this, onTap));
            }
        );
        ShowArea(m_vAreas.ElementAtOrDefault(iChosen - 1) ?? m_vAreas.FirstOrDefault());
    }

    public void OnTerritoryAreaItemSelect(KQ_GuildTerritoryAreaItemCtrl? vArea)
    {
        if (vArea?.a_vDATA is not { } vLand || vArea == m_vCurrSelectedArea)
            return;

        KQ_TerritoryConfig.Held.a_iAlongTerritoryID = vLand.a_iID;
        ShowArea(vArea);
    }

    public void ResetTerriTarget() => m_vAreas.ForEach(vArea => vArea.ResetTarget());

    public void OnRankingPrevPage() => m_vPager.Previous();

    public void OnRankingNextPage() => m_vPager.Next();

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

    public void OnTerritoryRankingListResponse(KQ_GuildTerritoryRankingDATA[]? vGuilds, int iPage, int iSeconds)
    {
        // The neighbours are one page, however many they are.
        if (!m_vPager.AcceptPage(Math.Min(vGuilds?.Length ?? 0, ShowsNeighbours ? 1 : int.MaxValue)))
            return;

        m_vRankingList.Show(
            KQ_Constant.m_strGuildListItem,
            vGuilds,
            (KQ_GuildListItemCtrl vRow, KQ_GuildTerritoryRankingDATA vGuild) =>
            {
                vRow.a_vGuildTerriRankingData = vGuild;
                vRow.ResetITEM(KQ_GuildListItemType.TerriRankingState, vGuild.a_iGuildNo, m_vParentView, null);
                vRow.Owner.Get<Button>().OrNull()?.Chosen = vGuild.a_iGuildNo == OwnGuildNo;
            }
        );
    }

    public void OnButtonReady()
    {
        if (a_vCurrSelectedArea != null)
            KQ_GuildUI.Current?.m_vGuildTerritoryMemberPopupCtrl.Activate();
    }

    private void ResetOwnerOption()
    {
        if (KQ_GuildUI.Current?.m_vGuildTerritoryTargetSettingCTRL is not { } vQuestion)
            return;

        // Once a visit, however often the tab is drawn again.
        var bOwner = OwnPosition == KQ_GuildMemberPositionType.owner;
        if (!bOwner)
        {
            vQuestion.Owner.SetActive(false);
        }
        else if (!m_bAskedForTargets && a_vGUILD!.a_iTargetTerritory.Contains(0))
        {
            vQuestion.ResetCTRL(CreateEventDelegate(this, nameof(ResetTerriTarget)));
            vQuestion.Owner.SetActive(true);
        }

        m_bAskedForTargets = bOwner;
    }

    private void ShowArea(KQ_GuildTerritoryAreaItemCtrl? vChosen)
    {
        // Drawn again, the ranking stays on the page that the player has turned to.
        var iLand = vChosen?.a_vDATA?.a_iID ?? 0;
        var iPage = iLand == m_iRankedLand ? m_vPager.Page : 0;
        m_iRankedLand = iLand;
        m_vCurrSelectedArea = vChosen;
        m_vAreas.ForEach(vArea => vArea.OnSelectNotify(vArea == vChosen));
        ShowStanding(vChosen?.a_vDATA);
        RequestRanking(iPage);
    }

    private void ShowStanding(KQ_GuildTerritoryMapData? vLand)
    {
        var vGap = GetLabel(KQ_Label.DifferencePoint);
        ResetFormatKEY(m_vAreaName, vLand?.a_strMapNameKEY ?? "text_key_guild_area_category_001");
        ResetFormatKEY(
            GetLabel(KQ_Label.TerritoryRank),
            "text_key_ui_format_territory_myguild_rank",
            vLand?.a_lMyGuildTerritoryPoint > 0 ? vLand.a_iMyGuildPosition : TextFormatter.None
        );
        ResetFormatKEY(
            GetLabel(KQ_Label.TerritoryPoint),
            "text_key_ui_format_territory_point",
            (object?)vLand?.a_lMyGuildTerritoryPoint ?? TextFormatter.None
        );
        if (vLand == null)
        {
            ResetFormatKEY(vGap, "text_key_ui_territory_upper_guild_gap", TextFormatter.None, TextFormatter.None);
            return;
        }

        if (vLand is { a_lUpperTerritoryPoint: -1, a_iMyGuildPosition: 1 })
        {
            ResetFormatKEY(vGap, "text_key_ui_territory_top1");
        }
        else if (vLand.a_lUpperTerritoryPoint > 0)
        {
            ResetFormatKEY(
                vGap,
                "text_key_ui_territory_upper_guild_gap",
                vLand.a_iUpperPosition,
                vLand.a_lUpperTerritoryPoint
            );
        }
        else
        {
            ResetFormatKEY(vGap, PlainFormatKey, "");
        }

        var vCountdown = GetLabel(KQ_Label.GuildWarRewardTime).OrNull()?.Owner.Get<CountdownLabel>();
        vCountdown?.RunFor(Account.a_iTerritoryWeeklyTime);
    }

    private void RequestRanking(int iPage = 0)
    {
        if (a_vCurrSelectedArea?.a_vDATA is { } vLand)
        {
            m_vPager.Open(
                iWanted =>
                    Account.DoAPI_GUILD_LOAD_TERRITORYRANK(
                        (byte)vLand.a_iID,
                        ShowsNeighbours ? KQ_GuildTerritoryRankingDATA.Neighbours : iWanted,
                        CreateEventDelegate(this, nameof(OnTerritoryRankingListResponse))
                    ),
                iPage
            );
        }
    }
}
