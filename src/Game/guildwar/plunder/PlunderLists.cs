using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Popup with the guilds of a bronze team.</summary>
public class KQ_GuildTeamInfoPopupCtrl : KQ_SimpleComp
{
    [Needed]
    public GuildList m_vList = null!;

    [Needed]
    public Label m_vTitle = null!;

    /// <summary>Opens the popup. If it is already open, a new one replaces it.</summary>
    public static void Open(List<KQ_GuildPlunderDailyRankData>? vGuilds, int iTeamNo)
    {
        var vScreen = CurrentScreen;
        if (vScreen == null || vGuilds == null)
            return;

        vScreen.DestroyUI(vScreen.a_vGuildTeamInfoPopupCtrl?.Owner);
        var vPopup = vScreen.AddPopup<KQ_GuildTeamInfoPopupCtrl>(KQ_Constant.m_strGuildTeamInfoPopupUI);
        vScreen.a_vGuildTeamInfoPopupCtrl = vPopup;
        vPopup?.Activate(vGuilds, iTeamNo);
    }

    /// <summary>Shows the guilds of a team.</summary>
    /// <param name="iTeamNo">Number of the team as players see it, from 1.</param>
    public virtual void Activate(List<KQ_GuildPlunderDailyRankData>? vGuilds, int iTeamNo)
    {
        Owner.SetActive(true);
        ResetFormatKEY(m_vTitle, "text_key_format_team", iTeamNo);
        CreateList(vGuilds);
    }

    public void CreateList(List<KQ_GuildPlunderDailyRankData>? vGuilds) =>
        KQ_GuildPlunderResultFrame.Fill(m_vList, vGuilds, KQ_GuildListItemType.BronzeTeamInfo);
}

/// <summary>Tab of the war state popup with the day's ranking of all guilds.</summary>
public class KQ_GuildPlunderResultFrame : KQ_GuildPopupTabView
{
    [Needed]
    public GuildList m_vList = null!;

    /// <summary>Fills a list with guilds and highlights the player's own guild.</summary>
    /// <param name="onTap">Gets the row that the player has tapped.</param>
    public static void Fill(
        GuildList vList,
        IEnumerable<KQ_GuildPlunderDailyRankData>? vGuilds,
        KQ_GuildListItemType eKind,
        Callback? onTap = null
    ) =>
        vList.Show(
            KQ_Constant.m_strGuildListItem,
            vGuilds,
            (KQ_GuildListItemCtrl vRow, KQ_GuildPlunderDailyRankData vGuild) =>
            {
                vRow.a_vGuildPlunderDailyRankData = vGuild;
                vRow.ResetITEM(eKind, vGuild.a_iGuildNo, vParentView: null, onTap);
                vRow.Owner.Get<Button>().OrNull()?.Chosen = vGuild.a_iGuildNo == OwnGuildNo;
            }
        );

    public override void ResetTabView()
    {
        m_vList.Clear();
        StartRequest(
            Account.DoAPI_PLUNDER_DAILY_RANK(0, Plunder.Today, new(this, nameof(OnPlunderDailyRank), null, 0))
        );
    }

    public void OnPlunderDailyRank(KQ_GuildPlunderDailyRankData[]? vRows, int iMapID) => CreateList(vRows);

    public void CreateList(KQ_GuildPlunderDailyRankData[]? vRows) =>
        Fill(m_vList, vRows, KQ_GuildListItemType.PlunderRanking);
}

/// <summary>Row of a guild in the results of the plunder.</summary>
public class KQ_PlunderResultItemCtrl : KQ_SimpleComp
{
    [Needed]
    public RankBadge m_vRank = null!;

    [Needed]
    public Button m_vPlate = null!;

    /// <summary>The guild's symbol: [0] mark, [1] frame.</summary>
    [Needed]
    public Sprite[] m_vSymbol = [];

    [Needed]
    public Label m_vGuildLevel = null!,
        m_vGuildName = null!,
        m_vDailyPlunderPoint = null!,
        m_vTop1RewardValue = null!;

    [Needed]
    public SceneObject m_vTop1RewardIcon = null!;

    [Needed]
    public SceneObject[] m_vDemoteCount = [];

    private KQ_GuildPlunderRankData? m_vDATA;

    /// <summary>Shows a guild with its points. The best guild also shows its reward.</summary>
    public void ResetCTRL(KQ_GuildPlunderRankData vDATA)
    {
        m_vDATA = vDATA;
        m_vRank.Show(vDATA.a_iRanking);
        m_vPlate.Chosen = vDATA.a_iGuildNo == OwnGuildNo;

        // The value lies inside the icon, so only the best guild shows it.
        m_vTop1RewardIcon.SetActive(vDATA.a_iRanking == 1);
        float? fTopReward = Plunder.FindValue(KQ_GuildTerritoryBasicType.DailyPlunderReward);
        ResetFormatKEY(m_vTop1RewardValue, PlainFormatKey, fTopReward == null ? TextFormatter.NoValue : fTopReward);

        ShowSymbol(vDATA.a_iGuildSymbol, m_vSymbol);
        ResetFormatKEY(m_vGuildLevel, PlainFormatKey, vDATA.a_iGuildLevel);
        ResetFormatKEY(m_vGuildName, PlainFormatKey, vDATA.a_strGuildName);
        ResetWealth(m_vDailyPlunderPoint, vDATA.a_iPlunderPoint);

        // The more marks, the closer the guild is to its relegation.
        foreach (var (iMark, vMark) in m_vDemoteCount.Index())
            vMark.SetActive(iMark < vDATA.a_btDemote);
    }

    /// <summary>Loads the guild's details and opens them in a popup.</summary>
    public void OnGuildDetailInfo()
    {
        if (m_vDATA == null)
            return;

        StartRequest(
            Account.DoAPI_GUILD_SEARCH(
                m_vDATA.a_strGuildName,
                CreateEventDelegate(this, nameof(OnGuildDetailInfoResponse))
            )
        );
    }

    private void OnGuildDetailInfoResponse(KQ_GuildListDATA vGuild) => CurrentScreen?.CreateGuildInfoPopup(vGuild);
}
