using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// Coroutines that send the guild calls. The callbacks are run by the methods that handle the replies, after they have
// set the callback's values.
public partial class KQ_AccountCtrl
{
    /// <summary>
    /// The guild whose members' heroes the running update loads next, and the callback that runs after that.
    /// </summary>
    internal (int GuildNo, Callback? Then) GuildHeroesAsked { get; private set; }

    /// <summary>Loads the player's own guild.</summary>
    public IEnumerator DoAPI_GUILD_LOAD(Callback? vResult) =>
        APIUpdate(API_GUILD_LOAD, onFinish: null, m_strGameDB, m_lSerialNO, vResult);

    /// <summary>Loads the guilds for the search tab.</summary>
    /// <param name="vResult">
    /// Gets the guilds. Guilds that have invited the player come first. Does not run if there are no guilds.
    /// </param>
    public IEnumerator DoAPI_GUILD_RECOMMEND([CallbackArguments(typeof(KQ_GuildListDATA[]))] Callback? vResult) =>
        APIUpdate(API_GUILD_RECOMMEND, onFinish: null, m_strGameDB, m_lSerialNO, vResult);

    public IEnumerator DoAPI_GUILD_SEARCH(
        string strGuildName,
        [CallbackArguments(typeof(KQ_GuildListDATA))] Callback? vResult
    ) => APIUpdate(API_GUILD_SEARCH, onFinish: null, m_strGameDB, Uri.EscapeDataString(strGuildName), vResult);

    /// <summary>Loads the guilds that the player has asked to join.</summary>
    public IEnumerator DoAPI_GUILD_LOAD_INVITE([CallbackArguments(typeof(KQ_GuildListDATA[]))] Callback? vResult) =>
        APIUpdate(API_GUILD_LOAD_INVITE, onFinish: null, m_strGameDB, m_lSerialNO, vResult);

    public IEnumerator DoAPI_GUILD_SAVE_INVITE(GuildInviteAction eAction, int iGuildNo, Callback? vResult) =>
        DoAPI_GUILD_SAVE_INVITE(eAction, m_lSerialNO, iGuildNo, vResult);

    /// <summary>Sends, answers or withdraws a join request or an invitation.</summary>
    /// <param name="lAccNo">The player who joins or wants to join.</param>
    /// <param name="vResult">
    /// Its last value is set to a status, which is <see cref="GuildUiHelper.JoinedStatus"/> if the player is a member
    /// now.
    /// </param>
    public IEnumerator DoAPI_GUILD_SAVE_INVITE(
        GuildInviteAction eAction,
        long lAccNo,
        int iGuildNo,
        Callback? vResult
    ) => APIUpdate(API_GUILD_SAVE_INVITE, onFinish: null, m_strGameDB, (byte)eAction, lAccNo, iGuildNo, vResult);

    /// <summary>Creates a guild, with the player as its owner. Its description is empty at first.</summary>
    public IEnumerator DoAPI_CREATE_GUILD(
        int iGold,
        string strGuildName,
        KQ_GuildType eGuildType,
        int iSymbol,
        int iCountry,
        byte btRecruitType,
        byte btRecruitLevel
    ) =>
        APIUpdate(
            API_GUILD_CREATE,
            onFinish: null,
            m_strGameDB,
            m_lSerialNO,
            iGold,
            Uri.EscapeDataString(strGuildName),
            (byte)eGuildType,
            iSymbol,
            iCountry,
            btRecruitType,
            btRecruitLevel,
            ""
        );

    /// <summary>Loads the members of the player's own guild with their heroes.</summary>
    public IEnumerator LoadOwnGuildMembers([CallbackArguments(typeof(KQ_GuildMember[]))] Callback? vResult) =>
        DoAPI_GUILD_LOAD_MEMBER(
            m_vGuildPersonalInfo.a_iGuildNo,
            m_lSerialNO,
            iGuildHonor: 0,
            vResult,
            vSkillResult: null
        );

    /// <summary>Loads the members of a guild with their heroes.</summary>
    /// <param name="lAccountNo">The player's account number if it is their own guild, otherwise 0.</param>
    /// <param name="iGuildHonor">Only needed for the skills.</param>
    /// <param name="vSkillResult">Gets the guild's skills. If null, they are not loaded.</param>
    public IEnumerator DoAPI_GUILD_LOAD_MEMBER(
        int iGuildNo,
        long lAccountNo,
        int iGuildHonor,
        [CallbackArguments(typeof(KQ_GuildMember[]))] Callback? vResult,
        [CallbackArguments(typeof(KQ_GuildSkill[]))] Callback? vSkillResult
    )
    {
        yield return APIUpdate(API_GUILD_LOAD_MEMBER, onFinish: null, m_strGameDB, iGuildNo, lAccountNo, vResult);

        // If the first call has failed, the second one would only show the same message again.
        if (vSkillResult != null && m_bDBSync)
            yield return APIUpdate(API_GUILD_LOAD_SKILL, null, m_strGameDB, iGuildNo, iGuildHonor, vSkillResult);
    }

    /// <summary>
    /// Makes the running update load the heroes of a guild's members as its next step. Only for methods that handle a
    /// reply.
    /// </summary>
    /// <param name="vResult">Its first value is the list of members, which get their heroes.</param>
    public void DoAPI_GUILD_LOAD_MEMBERINFO(int iGuildNo, Callback? vResult)
    {
        GuildHeroesAsked = (iGuildNo, vResult);
        m_eSTEP = API_GUILD_LOAD_CHARINFO;
    }

    /// <summary>
    /// Changes a member's position, removes a member, raises or resets the guild's skills, or makes the player the
    /// owner.
    /// </summary>
    public IEnumerator DoAPI_GUILD_SAVE_MEMBER(
        GuildMemberAction eAction,
        int iGuildNo,
        long lAccNo,
        byte btGrade,
        int iSkillID,
        Callback? vResult
    ) =>
        APIUpdate(
            API_GUILD_SAVE_MEMBER,
            onFinish: null,
            m_strGameDB,
            (byte)eAction,
            iGuildNo,
            lAccNo,
            btGrade,
            iSkillID,
            vResult
        );

    /// <summary>Loads a page of the ranking by honour.</summary>
    /// <param name="vResult">
    /// Gets the page, the rank and honour of the player's guild, the player's own honour, the seconds until the ranking
    /// is updated, and the number of members.
    /// </param>
    public IEnumerator DoAPI_GUILD_LOAD_RANK(
        int iPage,
        [CallbackArguments(
            typeof(KQ_GuildRankingDATA[]),
            typeof(int),
            typeof(int),
            typeof(int),
            typeof(int),
            typeof(int)
        )]
            Callback? vResult
    ) => APIUpdate(API_GUILD_LOAD_RANK, onFinish: null, m_strGameDB, m_lSerialNO, iPage, vResult);

    /// <summary>Loads the players who have asked to join a guild, with their heroes.</summary>
    /// <param name="vResult">Gets the players. Does not run if there are none.</param>
    public IEnumerator DoAPI_GUILD_LOAD_ASK(
        int iGuildNo,
        [CallbackArguments(typeof(KQ_GuildUserDATA[]))] Callback? vResult
    ) => APIUpdate(API_GUILD_LOAD_ASK, onFinish: null, m_strGameDB, iGuildNo, vResult);

    /// <summary>
    /// Loads the heroes of the players in the callback's first value, who have asked to join the guild.
    /// </summary>
    public IEnumerator DoAPI_GUILD_LOAD_REQUESTUSERINFO(Callback vResult) =>
        LoadHeroesFromEachDatabase(
            API_GUILD_LOAD_REQUESTUSERINFO,
            vGuildOrPlayer: m_vGuildPersonalInfo.a_iGuildNo,
            btType: 1,
            vResult
        );

    public IEnumerator DoAPI_GUILD_LOAD_INVITE_FRIEND(
        [CallbackArguments(typeof(KQ_GuildUserDATA[]))] Callback? vResult
    ) => APIUpdate(API_GUILD_LOAD_INVITE_FRIEND, onFinish: null, m_strGameDB, m_lSerialNO, vResult);

    /// <summary>Loads the heroes of the friends in the callback's first value, whom the player can invite.</summary>
    public IEnumerator DoAPI_GUILD_LOAD_INVITE_FIRENDINFO(Callback vResult) =>
        LoadHeroesFromEachDatabase(API_GUILD_LOAD_INVITE_FRIENDINFO, vGuildOrPlayer: m_lSerialNO, btType: 0, vResult);

    /// <summary>Loads a player's hero for their profile.</summary>
    /// <param name="vResult">Gets experience, class, gear, skills, costumes, ancient sets and gear set.</param>
    public IEnumerator DoAPI_GUILD_LOAD_USERINFO(
        byte btGameDB,
        long lAccNo,
        [CallbackArguments(
            typeof(long),
            typeof(KQ_ClassType),
            typeof(KQ_GearItem[]),
            typeof(KQ_CharSkillBase[]),
            typeof(KQ_CostumeItem[]),
            typeof(KQ_AncientForce[]),
            typeof(KQ_GearSetType)
        )]
            Callback? vResult
    ) => APIUpdate(API_GUILD_LOAD_USERINFO, onFinish: null, $"{btGameDB}", lAccNo, vResult);

    /// <summary>
    /// Saves the guild's conditions for new members and its description. If the service accepts them, they are also
    /// copied into the player's guild.
    /// </summary>
    public IEnumerator DoAPI_GUILD_SAVE_INFORMATION(
        int iRecruitRegion,
        byte btRecruitType,
        byte btRecruitLevel,
        string strDescription
    ) =>
        APIUpdate(
            API_GUILD_SAVE_INFORMATION,
            CreateEventDelegate(
                this,
                nameof(KeepGuildSettings),
                iRecruitRegion,
                btRecruitType,
                btRecruitLevel,
                strDescription
            ),
            m_strGameDB,
            m_lSerialNO,
            iRecruitRegion,
            btRecruitType,
            btRecruitLevel,
            EscapeLines(strDescription)
        );

    /// <summary>Adds a post to the guild's board, or deletes one.</summary>
    /// <param name="vResult">Gets the newest page of the board.</param>
    public IEnumerator DoAPI_SAVE_GUILD_NOTICE(
        KQ_GuildNotice vNotice,
        KQ_GuildNoticeAction eAction,
        [CallbackArguments(typeof(KQ_GuildNotice[]))] Callback? vResult
    ) =>
        LoadFromAPI(
            API_SAVE_GUILD_NOTICE,
            vWaitUI: null,
            m_strGameDB,
            vNotice.a_lAccNo,
            (byte)eAction,
            vNotice.a_iSeqNo,
            (byte)vNotice.a_eType,
            EscapeLines(vNotice.a_strTitle),
            EscapeLines(vNotice.a_strBody),
            vResult
        );

    /// <summary>Loads a page of the guild's board.</summary>
    /// <param name="iRequestNo">The page contains the newest posts with lower numbers than this.</param>
    /// <param name="vResult">Gets the page as its second value.</param>
    public IEnumerator DoAPI_LOAD_GUILD_NOTICE(int iRequestNo, Callback? vResult) =>
        LoadFromAPI(API_LOAD_GUILD_NOTICE, vWaitUI: null, m_strGameDB, m_lSerialNO, iRequestNo, vResult);

    /// <summary>
    /// Escapes a text for a URL. Line breaks become the two characters "\n", as the service stores them.
    /// </summary>
    private static string EscapeLines(string strText) =>
        Uri.EscapeDataString(strText.Replace("\r", "").Replace("\n", "\\n"));

    /// <summary>
    /// Loads the heroes of several players. Their accounts can be in different game databases, and each database needs
    /// a call of its own. The callback runs once, after all calls have succeeded.
    /// </summary>
    /// <param name="vResult">Its first value is the list of players, who get their heroes.</param>
    private IEnumerator LoadHeroesFromEachDatabase(STEP eSTEP, object vGuildOrPlayer, byte btType, Callback vResult)
    {
        if (vResult.Values is not [KQ_GuildUserDATA[] vPlayers, ..])
            yield break;

        var vDatabases = vPlayers.Select(vPlayer => vPlayer.a_btGameDB).Distinct();
        foreach (var btGameDB in vDatabases)
            yield return APIUpdate(eSTEP, onFinish: null, $"{btGameDB}", vGuildOrPlayer, btType, vResult);

        if (m_bDBSync && !m_bAPIResultFail)
            ExecDelegate(vResult);
    }

    /// <summary>Copies the settings that the service has just accepted into the player's guild.</summary>
    private void KeepGuildSettings(int iRegion, byte btType, byte btLevel, string strDescription)
    {
        if (m_vGuild == null)
            return;

        m_vGuild.a_iGuildRecruitRegion = iRegion;
        m_vGuild.a_eGuildRecruitType = (KQ_GuildRecruitType)btType;
        m_vGuild.a_btGuildRecruitLevel = btLevel;
        m_vGuild.a_strDescription = strDescription;
        KQ_GuildUI.Current?.OnSettingsSaved();
    }
}
