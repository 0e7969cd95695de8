using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

public partial class KQ_GuildWarResultCtrl
{
    public void TryRequestPlunderRank() =>
        StartRequest(Account.DoAPI_DAILY_PLUNDER_RANK(CreateEventDelegate(this, nameof(OnPlunderInfoResponse))));

    /// <summary>
    /// Lists the results of the plunder. While it is running, the title says that they are not final.
    /// </summary>
    public void OnPlunderInfoResponse(KQ_GuildPlunderRankData[]? vGuilds)
    {
        m_vView[(int)KQ_GuildWarResultCategoryType.DailyPlunder]
            .Show(
                KQ_Constant.m_strPlunderResultItem,
                vGuilds,
                (KQ_PlunderResultItemCtrl vRow, KQ_GuildPlunderRankData vGuild) => vRow.ResetCTRL(vGuild)
            );

        // Each row says whether the plunder is running, so any of them will do.
        bool bIsShown = m_eCurrCategory == KQ_GuildWarResultCategoryType.DailyPlunder;
        bool bIsRunning = vGuilds?.LastOrDefault()?.a_eInWar == KQ_InWarType.plunder_realtime;
        if (bIsShown && bIsRunning)
            ResetLocalizeKEY(m_vTitle, "text_key_ui_guildwar_daily_status");
    }
}
