using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Pages of the popup with the war's results.</summary>
public enum KQ_GuildWarResultCategoryType
{
    TerritoryResult,
    DailyPlunder,
    WeeklyPersonal,
    Count,
}

public partial class KQ_UIBase
{
    /// <summary>Opens the popup with the results of the guild war, or updates it if it is open.</summary>
    public void OnOpenGuildWarPopupCTRL()
    {
        a_vGuildWarPopupCTRL ??= AddPopup<KQ_GuildWarResultCtrl>(KQ_Constant.m_strGuildWarResultPopupUI);
        a_vGuildWarPopupCTRL?.ResetGuildWarResult();
    }
}

/// <summary>
/// Popup with the results of the guild war: which guild holds each territory, the result of the last plunder, and the
/// ranking of the player's own guild members this week.
/// </summary>
public partial class KQ_GuildWarResultCtrl : KQ_SimpleComp, ILiveView
{
    private static readonly string[] m_strTitleKEYs =
    [
        "text_key_ui_plunder_result",
        "text_key_ui_guildwar_daily_result",
        "text_key_ui_guild_personal_rank_status",
    ];

    /// <summary>Lists, by <see cref="KQ_GuildWarResultCategoryType"/>.</summary>
    [Needed]
    public GuildList[] m_vView = [];

    [Needed]
    public LocalizedLabel m_vTitle = null!;

    /// <summary>[0] previous page, [1] next page.</summary>
    [Needed]
    public Button[] m_vCategoryBUTTONs = [];

    [Needed]
    public Label m_vPlunderStartTimeLabel = null!;

    private KQ_GuildWarResultCategoryType m_eCurrCategory;

    public void AddShownValues(ref StateHash hash) => hash.AddServerDate();

    public void Redraw() => ResetGuildWarResult();

    public void ResetGuildWarResult()
    {
        DoChangeViewByCategory();
        DoRequestResultByCategory();
        ResetStartTime();
    }

    /// <summary>Shows the previous or next page. After the last page comes the first.</summary>
    public void OnCategoryChange(Button? vButton)
    {
        if (vButton == null)
            return;

        const int PageCount = (int)KQ_GuildWarResultCategoryType.Count;
        var vPrevious = m_vCategoryBUTTONs[0];
        var vNext = m_vCategoryBUTTONs[1];
        int iPage = (int)m_eCurrCategory;
        if (vButton == vPrevious)
            iPage += PageCount - 1;
        else if (vButton == vNext)
            iPage++;

        m_eCurrCategory = (KQ_GuildWarResultCategoryType)(iPage % PageCount);
        DoChangeViewByCategory();
        DoRequestResultByCategory();
    }

    /// <summary>
    /// Shows the selected page and its title. The title is not set when the reply arrives, because the player may have
    /// selected another page by then.
    /// </summary>
    public void DoChangeViewByCategory()
    {
        foreach (var (iPage, vView) in m_vView.Index())
            vView.Owner.SetActive(iPage == (int)m_eCurrCategory);
        ResetLocalizeKEY(m_vTitle, m_strTitleKEYs[(int)m_eCurrCategory]);
    }

    /// <summary>Loads the data of the selected page.</summary>
    public void DoRequestResultByCategory()
    {
        if (m_eCurrCategory == KQ_GuildWarResultCategoryType.TerritoryResult)
            TryRequestTerritoryRank();
        else if (m_eCurrCategory == KQ_GuildWarResultCategoryType.DailyPlunder)
            TryRequestPlunderRank();
        else
            TryRequestPersonalRank();
    }

    /// <summary>Shows when the daily plunder begins and ends.</summary>
    public void ResetStartTime()
    {
        var vScreen = CurrentScreen;
        if (vScreen == null)
            return;

        bool bIsKnown = vScreen.GetBattleSchedule(KQ_BattleScheduleType.plunder, out var dtStart, out var dtEnd);
        if (!bIsKnown)
            return;

        ResetFormatKEY(
            m_vPlunderStartTimeLabel,
            "text_key_plunder_progress_time",
            TextFormatter.TimeOfDay(dtStart),
            TextFormatter.TimeOfDay(dtEnd)
        );
    }

    public void TryRequestTerritoryRank() =>
        StartRequest(
            Account.DoAPI_GUILD_LOAD_TERRITORYINFO(CreateEventDelegate(this, nameof(OnTerritoryInfoResponse)))
        );

    public void TryRequestPersonalRank() =>
        StartRequest(
            Account.DoAPI_GUILD_LOAD_TERRIMEMBERRANK(
                KQ_GuildTerriRankMemberData.ThisWeek,
                CreateEventDelegate(this, nameof(OnPersonalInfoResponse))
            )
        );

    public void OnTerritoryInfoResponse(KQ_GuildTerritoryMapData[]? vTerritories) =>
        m_vView[(int)KQ_GuildWarResultCategoryType.TerritoryResult]
            .Show(
                KQ_Constant.m_strTerrirotyResultItem,
                vTerritories,
                (KQ_TerritoryResultItemCtrl vRow, KQ_GuildTerritoryMapData vTerritory) => vRow.ResetItem(vTerritory)
            );

    public void OnPersonalInfoResponse(KQ_GuildTerriRankMemberData[]? vFighters) =>
        m_vView[(int)KQ_GuildWarResultCategoryType.WeeklyPersonal]
            .Show(
                KQ_Constant.m_strPersonalRankItem,
                vFighters,
                (KQ_PersonalRankItemCtrl vRow, KQ_GuildTerriRankMemberData vFighter) => vRow.ResetCTRL(vFighter)
            );
}
