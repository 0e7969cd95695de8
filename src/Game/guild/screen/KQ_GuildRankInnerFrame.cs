using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>All guilds by honour, page by page. The tab remembers its page.</summary>
public class KQ_GuildRankInnerFrame : KQ_GuildViewInnerFrameBase, ILiveView
{
    [Needed]
    public GuildList m_vList = null!;

    /// <summary>The own guild's mark and frame.</summary>
    [Needed]
    public Sprite[] m_vSymbol = [];

    [Needed]
    public Label m_vName = null!,
        m_vRank = null!,
        m_vGuildHonor = null!,
        m_vOwnHonor = null!;

    [Needed]
    public RankPager m_vPager = null!;

    [Needed]
    public CountdownLabel m_vRefreshTime = null!;

    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView == null || a_vGUILD is not { } vGuild)
            return;

        DrawSymbol(vGuild.a_iSymbolID, m_vSymbol);
        ResetFormatKEY(m_vName, PlainFormatKey, vGuild.a_strGuildName);
        m_vPager.Open(
            iPage => Account.DoAPI_GUILD_LOAD_RANK(iPage, CreateEventDelegate(this, nameof(OnGuildRankingResponse))),
            m_vPager.Page
        );
    }

    public void AddShownValues(ref StateHash hash) => hash.Add(a_vGUILD?.a_iHonor ?? 0);

    /// <summary>Honour moves the own guild among the others, whose places only the service knows.</summary>
    public void Redraw() => m_vPager.Reload();

    public override void EndInnerFrame() => m_vRefreshTime.Stop();

    public void DoPrevPage() => m_vPager.Previous();

    public void DoNextPage() => m_vPager.Next();

    public void OnGuildRankingResponse(
        KQ_GuildRankingDATA[] vGuilds,
        int iRank,
        int iGuildHonor,
        int iOwnHonor,
        int iSeconds,
        int iMembers
    )
    {
        if (!m_vPager.AcceptPage(vGuilds.Length))
            return;

        ResetWealth(m_vRank, iRank);
        ResetWealth(m_vGuildHonor, iGuildHonor);
        ResetWealth(m_vOwnHonor, iOwnHonor);
        UpdateRefreshTime(iSeconds);
        m_vList.Show(
            KQ_Constant.m_strGuildListItem,
            vGuilds,
            (KQ_GuildListItemCtrl vRow, KQ_GuildRankingDATA vGuild) =>
            {
                vRow.a_vGuildRankingData = vGuild;
                vRow.ResetITEM(KQ_GuildListItemType.GuildRanking, vGuild.a_iGuildNo, m_vParentView, null);
                vRow.Owner.Get<Button>().OrNull()?.Chosen = vGuild.a_iGuildNo == OwnGuildNo;
            },
            m_vPager.IsSamePageReloaded
        );
    }

    private void UpdateRefreshTime(int iSeconds) => m_vRefreshTime.RunFor(Math.Max(1, iSeconds));
}
