namespace Orvane.Game;

// The player's guild, and counters that tell open views about changes in it.
public partial class KQ_AccountCtrl
{
    private KQ_Guild? m_vGuild;
    private KQ_GuildPersonalInfomation m_vGuildPersonalInfo = new();
    private int m_iTerritoryWeeklyTime;
    private double m_dTerritoryWeeklyTimeSetAt;

    public KQ_Guild? a_vGuild
    {
        get => m_vGuild;
        set => m_vGuild = value;
    }

    public KQ_GuildPersonalInfomation a_vGuildPersonalInfo => m_vGuildPersonalInfo;

    /// <summary>
    /// Members of the player's guild. Empty until they have been loaded, and after a change that makes it necessary to
    /// load them again.
    /// </summary>
    public List<KQ_GuildMember> a_vGuildMembers { get; } = [];

    /// <summary>
    /// Increases when another member has joined or left. An open guild screen then loads the members again.
    /// </summary>
    public int a_iGuildMemberVersion { get; private set; }

    public KQ_GuildMember? a_vMyGuildMember => GetGuildMember(a_lSerialNO);

    public byte a_btSelectedTerritoryID { get; set; }

    public long a_lPlunderGuildID { get; set; }

    /// <summary>Seconds until the weekly rewards of the territory war. The value counts down by itself.</summary>
    public int a_iTerritoryWeeklyTime
    {
        get => Math.Max(0, m_iTerritoryWeeklyTime - (int)(a_dServerSeconds - m_dTerritoryWeeklyTimeSetAt));
        set
        {
            m_iTerritoryWeeklyTime = value;
            m_dTerritoryWeeklyTimeSetAt = a_dServerSeconds;
        }
    }

    /// <summary>
    /// Number of players who have asked to join the player's guild and wait for an answer. If the player has no guild,
    /// this is 1 after a guild has invited them, until they look at the search tab.
    /// </summary>
    public int a_iGuildRequests { get; private set; }

    /// <summary>Increases when the join requests have changed. An open list of them is then loaded again.</summary>
    public int a_iGuildRequestVersion { get; private set; }

    /// <summary>
    /// Increases when another member has added or deleted a post. An open board is then loaded again.
    /// </summary>
    public int a_iGuildPostVersion { get; private set; }

    /// <summary>True if a join request or an invitation is waiting for an answer that the player may give.</summary>
    public bool a_bHasGuildRequests
    {
        get
        {
            if (a_iGuildRequests <= 0)
                return false;

            // Invitations are for the player alone, who has no guild then.
            if (m_vGuild == null)
                return true;

            var ePosition = m_vGuildPersonalInfo.a_ePosition;
            return KQ_GuildChartDataMgr.HasRight(ePosition, KQ_GuildAuthorityType.AccpetOrRefuse);
        }
    }

    public void NoteGuildRequests(int iCount)
    {
        a_iGuildRequests = iCount;
        a_iGuildRequestVersion++;
    }

    public void NoteGuildPosts() => a_iGuildPostVersion++;

    /// <summary>
    /// Updates the honour of the guild and of the member who has earned it. The members are then sorted again, in the
    /// order in which the service lists them.
    /// </summary>
    public void NoteGuildHonour(KQ_Guild vGuild, int iGuildHonor, long lMember, int iHonor)
    {
        vGuild.a_iHonor = iGuildHonor;
        if (GetGuildMember(lMember) is not { } vEarner)
            return;

        vEarner.a_iHonor = iHonor;
        var vSorted = a_vGuildMembers
            .OrderByDescending(vMember => vMember.a_eMemberPosition)
            .ThenByDescending(vMember => vMember.a_iHonor)
            .ThenByDescending(vMember => vMember.a_iJoinTime)
            .ToArray();
        a_vGuildMembers.Clear();
        a_vGuildMembers.AddRange(vSorted);
    }

    /// <summary>
    /// Loads the guild again without a wait popup, because its skills count everywhere. An open guild screen then also
    /// loads the members.
    /// </summary>
    public IEnumerator ReloadGuildInBackground()
    {
        yield return LoadFromAPI(STEP.API_GUILD_LOAD, vWaitUI: null);
        ForgetGuildMembers();
    }

    /// <summary>Removes all members from the account, and makes an open guild screen load them again.</summary>
    public void ForgetGuildMembers()
    {
        a_vGuildMembers.Clear();
        a_iGuildMemberVersion++;
    }

    /// <summary>
    /// Handles the reply with the player's guild. This is a step of signing in, but also runs when only the guild is
    /// loaded.
    /// </summary>
    public void OnAPI_GUILD_LOAD(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse)
    {
        if (!CheckUpdate(vRESULT, bERROR))
            return;

        if (vRESULT["table0"]?[0] is { } vMembership)
            m_vGuildPersonalInfo.FromJSON(vMembership);

        var bIsMember = m_vGuildPersonalInfo.a_iGuildNo >= 1;
        m_vGuild = bIsMember ? ReadGuild(vRESULT) : null;

        // The player may have been accepted while they were offline. A complete mission does not count this again.
        if (m_vGuild != null)
            KQ_MissionMGR.a_inst.AddMissionCheck(KQ_MissionType.challenge, KQ_MissionConditionType.guild_join, 1);

        ConnectToGuildChat();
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

    /// <summary>Reads the skills of a guild. Automatic skills get their level from the guild's honour.</summary>
    private static KQ_GuildSkill[] ReadGuildSkills(IEnumerable<JsonNode> vRows, int iHonor)
    {
        var vSkills = new List<KQ_GuildSkill>();
        foreach (var vRow in vRows)
        {
            var vSkill = new KQ_GuildSkill();
            vSkill.FromJSON(vRow);
            vSkill.CalcSkillLevel(iHonor);
            vSkills.Add(vSkill);
        }

        return [.. vSkills];
    }

    /// <summary>
    /// Connects the guild's chat to the player's current guild, or disconnects it if the player has none. Does nothing
    /// if the session already belongs to that guild.
    /// </summary>
    private void ConnectToGuildChat()
    {
        var vNetwork = KQ_ResMGR.a_inst.a_vNetworkCtrl;
        var vSession = vNetwork.GetHost(GROUP_TYPE.CHAT_GUILD);
        var iGuildNo = m_vGuildPersonalInfo.a_iGuildNo;
        if (vSession == null || vSession.a_iGroupID == iGuildNo)
            return;

        vSession.a_iGroupID = iGuildNo;
        var bHasLeftGuild = iGuildNo == 0;
        if (bHasLeftGuild)
        {
            vSession.ShutDown(bAtOnce: false);
        }
        else if (vSession.a_bConnect)
        {
            // Replace the connection to the old guild.
            vSession.Connect();
        }
        else
        {
            // Connect without delay, if the channel's chat is connected already. The guild's chat has to wait for that.
            vNetwork.Start(vNetwork.DelayReconnect(vSession, iWaitForSeconds: 0));
        }
    }

    /// <summary>Removes everything about the guild, because another account is being loaded.</summary>
    private void ForgetGuild()
    {
        m_vGuild = null;
        a_vGuildMembers.Clear();
        m_vGuildPersonalInfo = new();
        a_iGuildRequests = 0;
    }
}
