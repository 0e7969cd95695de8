using static Orvane.Game.GuildDialogs;

namespace Orvane.Game;

/// <summary>All guilds by honour, page by page. The tab remembers its page.</summary>
public class KQ_GuildRankInnerFrame : KQ_GuildViewInnerFrameBase
{
    [Needed] public GuildList m_vList = null!;

    /// <summary>The own guild's mark and frame.</summary>
    [Needed] public Sprite[] m_vSymbol = [];

    [Needed] public Label m_vName = null!, m_vRank = null!, m_vGuildHonor = null!, m_vOwnHonor = null!, m_vPage = null!;
    [Needed] public CountdownLabel m_vRefreshTime = null!;

    private int m_iCurrentPage;

    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView == null || a_vGUILD is not { } vGuild)
            return;

        DrawSymbol(vGuild.a_iSymbolID, m_vSymbol);
        ResetFormatKEY(m_vName, Plain, vGuild.a_strGuildName);
        Reload();
    }

    public override void EndInnerFrame() => m_vRefreshTime.Stop();

    public void Reload() => Load(m_iCurrentPage);

    public void DoPrevPage()
    {
        if (m_iCurrentPage > 0)
            Load(m_iCurrentPage - 1);
        else
            Tell("text_key_ui_rank_first_page");
    }

    public void DoNextPage()
    {
        if (m_vList.Count >= KQ_GuildRankingDATA.PageLength)
            Load(m_iCurrentPage + 1);
        else
            Tell("text_key_ui_rank_last_page");
    }

    public void OnGuildRankingResponse(KQ_GuildRankingDATA[] vGuilds, int iRank, int iGuildHonor, int iOwnHonor, int iSeconds, int iMembers)
    {
        ResetWealth(m_vRank, iRank);
        ResetWealth(m_vGuildHonor, iGuildHonor);
        ResetWealth(m_vOwnHonor, iOwnHonor);
        ResetFormatKEY(m_vPage, Plain, m_iCurrentPage + 1);
        m_vRefreshTime.Wording = vLeft =>
            Localization.Format("text_key_ui_ranking_refresh_time_format3", vLeft.Hours, vLeft.Minutes, vLeft.Seconds);
        m_vRefreshTime.RunFor(Math.Max(1, iSeconds));
        m_vList.Show(KQ_Constant.m_strGuildListItem, vGuilds, (KQ_GuildListItemCtrl vRow, KQ_GuildRankingDATA vGuild) =>
        {
            vRow.a_vGuildRankingData = vGuild;
            vRow.ResetITEM(KQ_GuildListItemType.GuildRanking, vGuild.a_iGuildNo, m_vParentView, null);
        });
    }

    private void Load(int iPage) =>
        Request(Account.DoAPI_GUILD_LOAD_RANK(m_iCurrentPage = iPage, CreateEventDelegate(this, nameof(OnGuildRankingResponse))));
}
