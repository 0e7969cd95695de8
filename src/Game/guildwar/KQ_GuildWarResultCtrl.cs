using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>The pages of the war's results.</summary>
public enum KQ_GuildWarResultCategoryType
{
    TerritoryResult,
    DailyPlunder,
    WeeklyPersonal,
    Count,
}

public partial class KQ_UIBase
{
    public void OnOpenGuildWarPopupCTRL()
    {
        a_vGuildWarPopupCTRL ??= AddPopup<KQ_GuildWarResultCtrl>(KQ_Constant.m_strGuildWarResultPopupUI);
        a_vGuildWarPopupCTRL?.ResetGuildWarResult();
    }
}

/// <summary>
/// Who holds the territories, how the day's plunder went, and who of the own guild has fought best this week.
/// </summary>
public partial class KQ_GuildWarResultCtrl : KQ_SimpleComp, ILiveView
{
    private static readonly string[] m_strTitleKEYs =
    [
        "text_key_ui_plunder_result",
        "text_key_ui_guildwar_daily_result",
        "text_key_ui_guild_personal_rank_status",
    ];

    /// <summary>One for each category.</summary>
    [Needed]
    public GuildList[] m_vView = [];

    [Needed]
    public LocalizedLabel m_vTitle = null!;

    /// <summary>To the previous category, and to the next.</summary>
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

    public void OnCategoryChange(Button? vButton)
    {
        if (vButton == null)
            return;

        const int Count = (int)KQ_GuildWarResultCategoryType.Count;
        var iBy =
            vButton == m_vCategoryBUTTONs[0] ? Count - 1
            : vButton == m_vCategoryBUTTONs[1] ? 1
            : 0;
        m_eCurrCategory = (KQ_GuildWarResultCategoryType)(((int)m_eCurrCategory + iBy) % Count);
        DoChangeViewByCategory();
        DoRequestResultByCategory();
    }

    // The title follows the page and not the replies, which may come after the player has turned on.
    public void DoChangeViewByCategory()
    {
        foreach (var (iPlace, vView) in m_vView.Index())
            vView.Owner.SetActive(iPlace == (int)m_eCurrCategory);
        ResetLocalizeKEY(m_vTitle, m_strTitleKEYs[(int)m_eCurrCategory]);
    }

    public void DoRequestResultByCategory()
    {
        if (m_eCurrCategory == KQ_GuildWarResultCategoryType.TerritoryResult)
            TryRequestTerritoryRank();
        else if (m_eCurrCategory == KQ_GuildWarResultCategoryType.DailyPlunder)
            TryRequestPlunderRank();
        else
            TryRequestPersonalRank();
    }

    public void ResetStartTime()
    {
        if (CurrentScreen?.GetBattleSchedule(KQ_BattleScheduleType.plunder, out var dtStart, out var dtEnd) == true)
        {
            ResetFormatKEY(
                m_vPlunderStartTimeLabel,
                "text_key_plunder_progress_time",
                TextFormatter.Clock(dtStart),
                TextFormatter.Clock(dtEnd)
            );
        }
    }

    public void TryRequestTerritoryRank() =>
        Request(Account.DoAPI_GUILD_LOAD_TERRITORYINFO(CreateEventDelegate(this, nameof(OnTerritoryInfoResponse)), 0));

    public void TryRequestPersonalRank() =>
        Request(
            Account.DoAPI_GUILD_LOAD_TERRIMEMBERRANK(
                KQ_GuildTerriRankMemberData.ThisWeek,
                CreateEventDelegate(this, nameof(OnPersonalInfoResponse))
            )
        );

    public void OnTerritoryInfoResponse(KQ_GuildTerritoryMapData[]? vLands) =>
        m_vView[(int)KQ_GuildWarResultCategoryType.TerritoryResult]
            .Show(
                KQ_Constant.m_strTerrirotyResultItem,
                vLands,
                (KQ_TerritoryResultItemCtrl vRow, KQ_GuildTerritoryMapData vLand) => vRow.ResetItem(vLand)
            );

    public void OnPersonalInfoResponse(KQ_GuildTerriRankMemberData[]? vFighters) =>
        m_vView[(int)KQ_GuildWarResultCategoryType.WeeklyPersonal]
            .Show(
                KQ_Constant.m_strPersonalRankItem,
                vFighters,
                (KQ_PersonalRankItemCtrl vRow, KQ_GuildTerriRankMemberData vFighter) => vRow.ResetCTRL(vFighter)
            );
}
