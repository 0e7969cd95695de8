using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Tab with the ranking of all guilds by honour. The tab remembers its page.</summary>
public class KQ_GuildRankInnerFrame : KQ_GuildViewInnerFrameBase, ILiveView
{
    [Needed]
    public GuildList m_vList = null!;

    /// <summary>Symbol of the player's guild. [0] mark, [1] frame.</summary>
    [Needed]
    public Sprite[] m_vSymbol = [];

    [Needed]
    public Label m_vName = null!,
        m_vGuildHonor = null!,
        m_vOwnHonor = null!;

    [Needed]
    public RankPager m_vPager = null!;

    [Needed]
    public CountdownLabel m_vRefreshTime = null!;

    /// <summary>Shows the player's guild above the ranking, and loads the page that was shown last.</summary>
    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView == null || a_vGUILD is not { } vGuild)
            return;

        ShowSymbol(vGuild.a_iSymbolID, m_vSymbol);
        ResetFormatKEY(m_vName, PlainFormatKey, vGuild.a_strGuildName);
        m_vPager.Open(LoadPage, m_vPager.Page);
    }

    public void AddShownValues(ref StateHash hash) => hash.Add(a_vGUILD?.a_iHonor ?? 0);

    /// <summary>
    /// Loads the page again when the guild's honour has changed, because only the service knows the new ranks.
    /// </summary>
    public void Redraw() => m_vPager.Reload();

    public override void EndInnerFrame() => m_vRefreshTime.Stop();

    public void DoPrevPage() => m_vPager.Previous();

    public void DoNextPage() => m_vPager.Next();

    /// <summary>Shows a page of the ranking, and the values of the player's own guild.</summary>
    /// <param name="iSeconds">Seconds until the ranking is updated.</param>
    public void OnGuildRankingResponse(
        KQ_GuildRankingDATA[] vGuilds,
        int iRank,
        int iGuildHonor,
        int iOwnHonor,
        int iSeconds,
        int iMembers
    )
    {
        if (!m_vPager.TryShowPage(vGuilds.Length))
            return;

        ResetWealth(m_vGuildHonor, iGuildHonor);
        ResetWealth(m_vOwnHonor, iOwnHonor);
        UpdateRefreshTime(iSeconds);
        m_vList.Show<KQ_GuildListItemCtrl, KQ_GuildRankingDATA>(
            KQ_Constant.m_strGuildListItem,
            vGuilds,
            FillRow,
            bStaysScrolled: m_vPager.IsSamePageReloaded
        );
    }

    private IEnumerator LoadPage(int iPage) =>
        Account.DoAPI_GUILD_LOAD_RANK(iPage, CreateEventDelegate(this, nameof(OnGuildRankingResponse)));

    private void FillRow(KQ_GuildListItemCtrl vRow, KQ_GuildRankingDATA vGuild)
    {
        vRow.a_vGuildRankingData = vGuild;
        vRow.ResetITEM(KQ_GuildListItemType.GuildRanking, vGuild.a_iGuildNo, m_vParentView, vSelectDelegate: null);

        // Highlights the player's own guild.
        vRow.Owner.Get<Button>().OrNull()?.Chosen = vGuild.a_iGuildNo == OwnGuildNo;
    }

    private void UpdateRefreshTime(int iSeconds) => m_vRefreshTime.RunFor(Math.Max(1, iSeconds));
}
