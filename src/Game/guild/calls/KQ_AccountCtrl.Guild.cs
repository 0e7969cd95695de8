namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    private KQ_Guild? m_vGuild;
    private KQ_GuildPersonalInfomation m_vGuildPersonalInfo = new();
    private int m_iTerritoryWeeklyTime;
    private double m_dTerritoryWeekTold;

    public KQ_Guild? a_vGuild
    {
        get => m_vGuild;
        set => m_vGuild = value;
    }

    public KQ_GuildPersonalInfomation a_vGuildPersonalInfo => m_vGuildPersonalInfo;

    /// <summary>
    /// Of the own guild. Empty until they are loaded, and again whenever they have to be loaded anew.
    /// </summary>
    public List<KQ_GuildMember> a_vGuildMembers { get; } = [];

    /// <summary>Grows when another member has come or gone; the guild's screen then loads them anew.</summary>
    public int a_iGuildMemberNews { get; private set; }

    public KQ_GuildMember? a_vMyGuildMember => GetGuildMember(a_lSerialNO);

    public byte a_btSelectedTerritoryID { get; set; }

    public long a_lPlunderGuildID { get; set; }

    /// <summary>The seconds until the week's rewards, counted down from the value last written.</summary>
    public int a_iTerritoryWeeklyTime
    {
        get => Math.Max(0, m_iTerritoryWeeklyTime - (int)(a_dServerSeconds - m_dTerritoryWeekTold));
        set => (m_iTerritoryWeeklyTime, m_dTerritoryWeekTold) = (value, a_dServerSeconds);
    }

    /// <summary>
    /// How many players wait to be taken into the own guild. For whoever has none: whether one has invited him since he
    /// last looked.
    /// </summary>
    public int a_iGuildRequests { get; private set; }

    /// <summary>
    /// Grows when somebody has asked to join, or has been answered; an open list of them is then loaded anew.
    /// </summary>
    public int a_iGuildRequestNews { get; private set; }

    /// <summary>
    /// Grows when another member has posted on the board, or deleted there; an open board is then loaded anew.
    /// </summary>
    public int a_iGuildPostNews { get; private set; }

    /// <summary>Somebody waits for an answer that the player may give.</summary>
    public bool a_bHasGuildRequests =>
        a_iGuildRequests > 0
        && (
            m_vGuild == null
            || KQ_GuildChartDataMgr.HasRight(m_vGuildPersonalInfo.a_ePosition, KQ_GuildAuthorityType.AccpetOrRefuse)
        );

    public void NoteGuildRequests(int iCount) =>
        (a_iGuildRequests, a_iGuildRequestNews) = (iCount, a_iGuildRequestNews + 1);

    public void NoteGuildPosts() => a_iGuildPostNews++;

    /// <summary>The members stay in the order in which the service lists them.</summary>
    public void NoteGuildHonour(KQ_Guild vGuild, int iGuildHonor, long lMember, int iHonor)
    {
        vGuild.a_iHonor = iGuildHonor;
        if (GetGuildMember(lMember) is not { } vMember)
            return;

        vMember.a_iHonor = iHonor;
        KQ_GuildMember[] vOrdered =
        [
            .. a_vGuildMembers
                .OrderByDescending(vOne => vOne.a_eMemberPosition)
                .ThenByDescending(vOne => vOne.a_iHonor)
                .ThenByDescending(vOne => vOne.a_iJoinTime),
        ];
        a_vGuildMembers.Clear();
        a_vGuildMembers.AddRange(vOrdered);
    }

    /// <summary>
    /// Loads the guild without a word, as its skills count everywhere, and an open hall then its members.
    /// </summary>
    public IEnumerator CatchUpWithGuild()
    {
        yield return LoadFromAPI(STEP.API_GUILD_LOAD, null);
        ForgetGuildMembers();
    }

    public void ForgetGuildMembers()
    {
        a_vGuildMembers.Clear();
        a_iGuildMemberNews++;
    }

    /// <summary>Serves the account load as well as the update bracket.</summary>
    public void OnAPI_GUILD_LOAD(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse)
    {
        if (!OnAPI_WWWRESULT_CHECK(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE))
            return;

        if (vRESULT["table0"]?[0] is { } vMembership)
            m_vGuildPersonalInfo.FromJSON(vMembership);

        m_vGuild = m_vGuildPersonalInfo.a_iGuildNo >= 1 ? ReadGuild(vRESULT) : null;
        if (m_vGuild != null)
            KQ_MissionMGR.a_inst.AddMissionCheck(KQ_MissionType.challenge, KQ_MissionConditionType.guild_join, 1);

        FollowGuildWithChat();
        m_eSTEP = STEP.Completed;
        ExecDelegate(vResponse);
    }

    public KQ_GuildMember? GetGuildMember(long lAccountNo) =>
        a_vGuildMembers.Find(vMember => vMember.a_lMemberID == lAccountNo);

    private static KQ_Guild? ReadGuild(JsonNode vRESULT)
    {
        if (vRESULT["table1"]?[0] is not { } vRow)
            return null;

        var vGuild = new KQ_Guild();
        vGuild.FromJSON(vRow);
        vGuild.a_vSKILLs = ReadGuildSkills(vRESULT.Rows("table2"), vGuild.a_iHonor);
        return vGuild;
    }

    private static KQ_GuildSkill[] ReadGuildSkills(IEnumerable<JsonNode> vRows, int iHonor) =>
        [
            .. vRows.Select(vRow =>
            {
                var vSkill = new KQ_GuildSkill();
                vSkill.FromJSON(vRow);
                vSkill.CalcSkillLevel(iHonor);
                return vSkill;
            }),
        ];

    private void FollowGuildWithChat()
    {
        var vNetwork = KQ_ResMGR.a_inst.a_vNetworkCtrl;
        var vSession = vNetwork.GetHost(GROUP_TYPE.CHAT_GUILD);
        var iGuildNo = m_vGuildPersonalInfo.a_iGuildNo;
        if (vSession == null || vSession.a_iGroupID == iGuildNo)
            return;

        vSession.a_iGroupID = iGuildNo;
        if (iGuildNo > 0 && vSession.a_bConnect)
        {
            // A session that is still closing would turn the reconnect down, and nothing would try again.
            vSession.Connect();
            return;
        }

        vSession.ShutDown(false);
        if (iGuildNo > 0)
            vNetwork.Start(vNetwork.DelayReconnect(vSession, 0));
    }

    private void ForgetGuild()
    {
        m_vGuild = null;
        a_vGuildMembers.Clear();
        m_vGuildPersonalInfo = new();
        (a_iGuildRequests, a_bPlunderCall) = (0, false);
    }
}
