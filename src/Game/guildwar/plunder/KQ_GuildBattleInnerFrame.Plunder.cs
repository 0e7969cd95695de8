using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

// The own guild's standing in the plunder, and the sides of its league.
public partial class KQ_GuildBattleInnerFrame
{
    [Needed]
    public GuildList m_vPlunderList = null!;

    private int m_iTodayStage;
    private KQ_GuildListItemCtrl? m_vCurrSelectGuild;
    private string? m_strTarget;

    /// <summary>The side that the player has chosen stays chosen for as long as it is among the others.</summary>
    public void OnPlunderInfoResponse(KQ_GuildPlunderDailyRankData[]? vRows, int iMapID)
    {
        var iChosen = m_vCurrSelectGuild.OrNull()?.a_iGuildNo;
        m_vPlunderList.Clear();
        m_vCurrSelectGuild = null;
        if (vRows == null || iMapID == 0)
            return;

        m_iTodayStage = iMapID;
        if (Array.Find(vRows, vRow => vRow.a_iGuildNo == OwnGuildNo) is { } vOwn)
            ShowPlunderStanding(vOwn);

        var onTap = CreateEventDelegate(this, nameof(OnTerritoryListSelectNotify), [null]);
        if (Plunder.IsBronze)
        {
            m_vPlunderList.Show(
                KQ_Constant.m_strGuildListItem,
                Plunder.Teams(vRows),
                (KQ_GuildListItemCtrl vRow, (int Side, List<KQ_GuildPlunderDailyRankData> Guilds) vTeam) =>
                {
                    vRow.a_vGuildPlunderDailyRankDATAs = vTeam.Guilds;
                    vRow.ResetITEM(KQ_GuildListItemType.PlunderBronze, vTeam.Side, m_vParentView, onTap);
                }
            );
        }
        else
        {
            KQ_GuildPlunderResultFrame.Fill(
                m_vPlunderList,
                vRows.Where(vRow => KQ_Guild.GetLeague(vRow.a_iTeam) == KQ_GuildLeague.Master),
                KQ_GuildListItemType.PlunderMaster,
                onTap
            );
        }

        OnTerritoryListSelectNotify(Targets.Find(vRow => vRow.a_iGuildNo == iChosen) ?? Targets.FirstOrDefault());
        Plunder.AskForBattles();
    }

    public void OnTerritoryListSelectNotify(KQ_GuildListItemCtrl? vRow)
    {
        if (vRow == null || vRow == m_vCurrSelectGuild)
            return;

        m_vCurrSelectGuild = vRow;
        foreach (var vOne in m_vPlunderList.Rows<KQ_GuildListItemCtrl>())
            vOne.OnNotify(vOne == vRow);
    }

    /// <summary>For the arrow keys.</summary>
    public void StepTarget(int iBy) =>
        OnTerritoryListSelectNotify(Targets.ElementAtOrDefault(Targets.IndexOf(m_vCurrSelectGuild!) + iBy));

    public void OnGuildBattleInfo(CS_GUILDBATTLEINFO_ACK vMSG)
    {
        KQ_ResMGR.a_inst.a_iMyGuildCoreTime = Plunder.BattleOf(vMSG, Plunder.OwnSide).Seconds;
        foreach (var vRow in Plunder.IsBronze ? m_vPlunderList.Rows<KQ_GuildListItemCtrl>() : [])
        {
            var (iAttackers, iDefenders, _) = Plunder.BattleOf(vMSG, vRow.a_iGuildNo);
            vRow.ResetBronzeInGameMember(iAttackers, iDefenders);
        }
    }

    public void OnButtonStart()
    {
        if (m_vCurrSelectGuild.OrNull() is not { } vRow)
            return;

        m_strTarget = vRow.a_vGuildPlunderDailyRankData?.a_strGuildName;
        AskForRoom(bAttack: true, vRow.a_iGuildNo);
    }

    public void OnButtonDefense() => AskForRoom(bAttack: false, Plunder.OwnSide);

    public void DoGuildPlunderStart(bool bAttack, int iGuildNo) =>
        Plunder.Start(m_iTodayStage, bAttack, iGuildNo, new Callback(this, nameof(OnPlunderStart), bAttack));

    public void OnPlunderStart(bool bAttack) => Plunder.Enter(m_vStageCtrl, m_iTodayStage, bAttack, m_strTarget);

    public void OnButtonExchange() =>
        CurrentScreen?.AddPopup<KQ_GuildExchangeCtrl>(KQ_GuildExchangeCtrl.Template).OrNull()?.ResetInfo();

    private List<KQ_GuildListItemCtrl> Targets =>
        [.. m_vPlunderList.Rows<KQ_GuildListItemCtrl>().Where(vRow => vRow.a_iGuildNo != Plunder.OwnSide)];

    private void RequestPlunderInfo() =>
        Request(
            Account.DoAPI_PLUNDER_DAILY_RANK(
                Account.a_lSerialNO,
                Plunder.Today,
                CreateEventDelegate(this, nameof(OnPlunderInfoResponse))
            )
        );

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

    private void AskForRoom(bool bAttack, int iSide) =>
        CurrentScreen?.PlunderReq(
            m_iTodayStage,
            iSide,
            new Callback(this, nameof(DoGuildPlunderStart), bAttack, iSide)
        );
}
