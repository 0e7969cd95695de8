using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

// The plunder page: the result of the player's guild, and the sides of its league that the player can attack.
public partial class KQ_GuildBattleInnerFrame
{
    [Needed]
    public GuildList m_vPlunderList = null!;

    private int m_iTodayStage;

    /// <summary>The selected row of the list.</summary>
    private KQ_GuildListItemCtrl? m_vCurrSelectGuild;

    /// <summary>Name of the guild that the player is about to attack.</summary>
    private string? m_strTarget;

    /// <summary>Shows the loaded sides: master guilds, or the teams of the bronze league.</summary>
    /// <param name="iMapID">Stage of today's plunder, or 0 if it is unknown.</param>
    public void OnPlunderInfoResponse(KQ_GuildPlunderDailyRankData[]? vRows, int iMapID)
    {
        int? iPreviousSelection = m_vCurrSelectGuild.OrNull()?.a_iGuildNo;
        m_vPlunderList.Clear();
        m_vCurrSelectGuild = null;

        // If the load has failed, the list stays empty.
        if (vRows == null || iMapID == 0)
            return;

        m_iTodayStage = iMapID;
        var vOwnGuild = Array.Find(vRows, vRow => vRow.a_iGuildNo == OwnGuildNo);
        if (vOwnGuild != null)
            ShowPlunderStanding(vOwnGuild);

        // The tapped row replaces the null.
        var onTap = CreateEventDelegate(this, nameof(OnTerritoryListSelectNotify), [null]);
        if (Plunder.IsBronze)
            ListBronzeTeams(vRows, onTap);
        else
            ListMasterGuilds(vRows, onTap);

        SelectTarget(iPreviousSelection);
        Plunder.RequestBattles();
    }

    /// <summary>Selects a side. If it is not in the list, selects the first one that the player can attack.</summary>
    private void SelectTarget(int? iSide)
    {
        var vTargets = Targets;
        var vSelected = vTargets.Find(vRow => vRow.a_iGuildNo == iSide);
        OnTerritoryListSelectNotify(vSelected ?? vTargets.FirstOrDefault());
    }

    private void ListBronzeTeams(KQ_GuildPlunderDailyRankData[] vRows, Callback? onTap) =>
        m_vPlunderList.Show(
            KQ_Constant.m_strGuildListItem,
            Plunder.GroupBronzeTeams(vRows),
            (KQ_GuildListItemCtrl vRow, (int Side, List<KQ_GuildPlunderDailyRankData> Guilds) vTeam) =>
            {
                vRow.a_vGuildPlunderDailyRankDATAs = vTeam.Guilds;
                vRow.ResetITEM(KQ_GuildListItemType.PlunderBronze, vTeam.Side, m_vParentView, onTap);
            }
        );

    private void ListMasterGuilds(KQ_GuildPlunderDailyRankData[] vRows, Callback? onTap)
    {
        var vMasterGuilds = vRows.Where(vRow => KQ_Guild.GetLeague(vRow.a_iTeam) == KQ_GuildLeague.Master);
        KQ_GuildPlunderResultFrame.Fill(m_vPlunderList, vMasterGuilds, KQ_GuildListItemType.PlunderMaster, onTap);
    }

    /// <summary>Selects a side in the list.</summary>
    public void OnTerritoryListSelectNotify(KQ_GuildListItemCtrl? vRow)
    {
        if (vRow == null || vRow == m_vCurrSelectGuild)
            return;

        m_vCurrSelectGuild = vRow;
        foreach (var vListed in m_vPlunderList.Rows<KQ_GuildListItemCtrl>())
            vListed.OnNotify(vListed == vRow);
    }

    /// <summary>Selects the next side above (-1) or below (1) the selected one. The arrow keys call this.</summary>
    public void StepTarget(int iBy)
    {
        var vTargets = Targets;
        int iSelected = vTargets.IndexOf(m_vCurrSelectGuild!);
        OnTerritoryListSelectNotify(vTargets.ElementAtOrDefault(iSelected + iBy));
    }

    /// <summary>Shows how many players fight for each side. Only bronze teams show these numbers.</summary>
    public void OnGuildBattleInfo(CS_GUILDBATTLEINFO_ACK vMSG)
    {
        KQ_ResMGR.a_inst.a_iMyGuildCoreTime = Plunder.BattleOf(vMSG, Plunder.OwnSide).Seconds;
        if (!Plunder.IsBronze)
            return;

        foreach (var vRow in m_vPlunderList.Rows<KQ_GuildListItemCtrl>())
        {
            var (iAttackers, iDefenders, _) = Plunder.BattleOf(vMSG, vRow.a_iGuildNo);
            vRow.ResetBronzeInGameMember(iAttackers, iDefenders);
        }
    }

    /// <summary>Attacks the selected side.</summary>
    public void OnButtonStart()
    {
        var vRow = m_vCurrSelectGuild.OrNull();
        if (vRow == null)
            return;

        m_strTarget = vRow.a_vGuildPlunderDailyRankData?.a_strGuildName;
        RequestRoom(bAttack: true, vRow.a_iGuildNo);
    }

    /// <summary>Defends the core of the player's own side.</summary>
    public void OnButtonDefense() => RequestRoom(bAttack: false, Plunder.OwnSide);

    /// <summary>Pays for the plunder when the service has assigned a room.</summary>
    public void DoGuildPlunderStart(bool bAttack, int iGuildNo) =>
        Plunder.Start(m_iTodayStage, bAttack, iGuildNo, new Callback(this, nameof(OnPlunderStart), bAttack));

    public void OnPlunderStart(bool bAttack) => Plunder.Enter(m_vStageCtrl, m_iTodayStage, bAttack, m_strTarget);

    public void OnButtonExchange() =>
        CurrentScreen?.AddPopup<KQ_GuildExchangeCtrl>(KQ_GuildExchangeCtrl.Template).OrNull()?.ResetInfo();

    /// <summary>The rows of the sides that the player can attack.</summary>
    private List<KQ_GuildListItemCtrl> Targets =>
        [.. m_vPlunderList.Rows<KQ_GuildListItemCtrl>().Where(vRow => vRow.a_iGuildNo != Plunder.OwnSide)];

    private void RequestPlunderInfo() =>
        StartRequest(
            Account.DoAPI_PLUNDER_DAILY_RANK(
                Account.a_lSerialNO,
                Plunder.Today,
                CreateEventDelegate(this, nameof(OnPlunderInfoResponse))
            )
        );

    /// <summary>Shows the rank, points and battles of the player's guild.</summary>
    private void ShowPlunderStanding(KQ_GuildPlunderDailyRankData vOwn)
    {
        Account.a_vGuild?.a_iTeam = vOwn.a_iTeam;
        ResetObject(IsTerritoryWar, Plunder.IsBronze);
        ResetFormatKEY(GetLabel(KQ_Label.LeagueRanking), PlainFormatKey, vOwn.a_iLeagueRank);
        ResetFormatKEY(GetLabel(KQ_Label.AllRanking), PlainFormatKey, vOwn.a_iTotalRank);
        ResetFormatKEY(GetLabel(KQ_Label.PlunderPoint), PlainFormatKey, vOwn.a_iPoint);
        ResetFormatKEY(GetLabel(KQ_Label.AttackSuccess), PlainFormatKey, vOwn.a_iAttack);
        ResetFormatKEY(GetLabel(KQ_Label.DefenseFail), PlainFormatKey, vOwn.a_iDefence);
        ResetFormatKEY(GetLabel(KQ_Label.Team), "text_key_format_team", vOwn.a_iTeam + 1);
    }

    /// <summary>Requests a room in which the player can fight at a side's core.</summary>
    private void RequestRoom(bool bAttack, int iSide) =>
        CurrentScreen?.PlunderReq(
            m_iTodayStage,
            iSide,
            new Callback(this, nameof(DoGuildPlunderStart), bAttack, iSide)
        );
}
