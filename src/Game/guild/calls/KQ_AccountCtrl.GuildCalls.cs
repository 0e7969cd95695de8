using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// The routines that start the guild calls. None runs its callback: the handler does, after it has filled in the values.
public partial class KQ_AccountCtrl
{
    /// <summary>Whose heroes the running update goes on to load, and what follows that.</summary>
    internal (int GuildNo, Callback? Then) GuildHeroesAsked { get; private set; }

    public IEnumerator DoAPI_GUILD_LOAD(Callback? vResult) =>
        APIUpdate(API_GUILD_LOAD, null, m_strGameDB, m_lSerialNO, vResult);

    /// <param name="vResult">Gets the guilds, those that have invited first. It does not run for none.</param>
    public IEnumerator DoAPI_GUILD_RECOMMEND([CallbackArguments(typeof(KQ_GuildListDATA[]))] Callback? vResult) =>
        APIUpdate(API_GUILD_RECOMMEND, null, m_strGameDB, m_lSerialNO, vResult);

    public IEnumerator DoAPI_GUILD_SEARCH(
        string strGuildName,
        [CallbackArguments(typeof(KQ_GuildListDATA))] Callback? vResult
    ) => APIUpdate(API_GUILD_SEARCH, null, m_strGameDB, Uri.EscapeDataString(strGuildName), vResult);

    /// <param name="vResult">Gets the guilds that the player has asked.</param>
    public IEnumerator DoAPI_GUILD_LOAD_INVITE([CallbackArguments(typeof(KQ_GuildListDATA[]))] Callback? vResult) =>
        APIUpdate(API_GUILD_LOAD_INVITE, null, m_strGameDB, m_lSerialNO, vResult);

    public IEnumerator DoAPI_GUILD_SAVE_INVITE(GuildInviteAction eAction, int iGuildNo, Callback? vResult) =>
        DoAPI_GUILD_SAVE_INVITE(eAction, m_lSerialNO, iGuildNo, vResult);

    /// <param name="vResult">Its last value becomes 1 when the player is a member now.</param>
    public IEnumerator DoAPI_GUILD_SAVE_INVITE(
        GuildInviteAction eAction,
        long lAccNo,
        int iGuildNo,
        Callback? vResult
    ) => APIUpdate(API_GUILD_SAVE_INVITE, null, m_strGameDB, (byte)eAction, lAccNo, iGuildNo, vResult);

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
            null,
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

    /// <param name="vSkillResult">With it the guild's skills are loaded too.</param>
    public IEnumerator DoAPI_GUILD_LOAD_MEMBER(
        int iGuildNo,
        long lAccountNo,
        int iGuildHonor,
        [CallbackArguments(typeof(KQ_GuildMember[]))] Callback? vResult,
        [CallbackArguments(typeof(KQ_GuildSkill[]))] Callback? vSkillResult
    )
    {
        yield return APIUpdate(API_GUILD_LOAD_MEMBER, null, m_strGameDB, iGuildNo, lAccountNo, vResult);

        // Whatever has barred the first call would open its box a second time.
        if (vSkillResult != null && m_bDBSync)
            yield return APIUpdate(API_GUILD_LOAD_SKILL, null, m_strGameDB, iGuildNo, iGuildHonor, vSkillResult);
    }

    /// <summary>
    /// For a handler inside an update, which then goes on to load the heroes of the callback's first value.
    /// </summary>
    public void DoAPI_GUILD_LOAD_MEMBERINFO(int iGuildNo, Callback? vResult) =>
        (GuildHeroesAsked, m_eSTEP) = ((iGuildNo, vResult), API_GUILD_LOAD_CHARINFO);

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
            null,
            m_strGameDB,
            (byte)eAction,
            iGuildNo,
            lAccNo,
            btGrade,
            iSkillID,
            vResult
        );

    /// <param name="vResult">Gets the page, the own guild's rank and honour, the own honour, seconds to the next look,
    /// members.</param>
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
    ) => APIUpdate(API_GUILD_LOAD_RANK, null, m_strGameDB, m_lSerialNO, iPage, vResult);

    /// <param name="vResult">Gets the players who have asked to join. It does not run for none.</param>
    public IEnumerator DoAPI_GUILD_LOAD_ASK(
        int iGuildNo,
        [CallbackArguments(typeof(KQ_GuildUserDATA[]))] Callback? vResult
    ) => APIUpdate(API_GUILD_LOAD_ASK, null, m_strGameDB, iGuildNo, vResult);

    public IEnumerator DoAPI_GUILD_LOAD_REQUESTUSERINFO(Callback vResult) =>
        LoadByShard(API_GUILD_LOAD_REQUESTUSERINFO, m_vGuildPersonalInfo.a_iGuildNo, 1, vResult);

    public IEnumerator DoAPI_GUILD_LOAD_INVITE_FRIEND(
        [CallbackArguments(typeof(KQ_GuildUserDATA[]))] Callback? vResult
    ) => APIUpdate(API_GUILD_LOAD_INVITE_FRIEND, null, m_strGameDB, m_lSerialNO, vResult);

    public IEnumerator DoAPI_GUILD_LOAD_INVITE_FIRENDINFO(Callback vResult) =>
        LoadByShard(API_GUILD_LOAD_INVITE_FRIENDINFO, m_lSerialNO, 0, vResult);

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
    ) => APIUpdate(API_GUILD_LOAD_USERINFO, null, $"{btGameDB}", lAccNo, vResult);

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

    /// <param name="vResult">Gets the newest page.</param>
    public IEnumerator DoAPI_SAVE_GUILD_NOTICE(
        KQ_GuildNotice vNotice,
        KQ_GuildNoticeAction eAction,
        [CallbackArguments(typeof(KQ_GuildNotice[]))] Callback? vResult
    ) =>
        LoadFromAPI(
            API_SAVE_GUILD_NOTICE,
            null,
            m_strGameDB,
            vNotice.a_lAccNo,
            (byte)eAction,
            vNotice.a_iSeqNo,
            (byte)vNotice.a_eType,
            EscapeLines(vNotice.a_strTitle),
            EscapeLines(vNotice.a_strBody),
            vResult
        );

    /// <param name="vResult">Gets the page as its second value.</param>
    public IEnumerator DoAPI_LOAD_GUILD_NOTICE(int iRequestNo, Callback? vResult) =>
        LoadFromAPI(API_LOAD_GUILD_NOTICE, null, m_strGameDB, m_lSerialNO, iRequestNo, vResult);

    private static string EscapeLines(string strText) =>
        Uri.EscapeDataString(strText.Replace("\r", "").Replace("\n", "\\n"));

    private IEnumerator LoadByShard(STEP eSTEP, object vWhose, byte btType, Callback vResult)
    {
        if (vResult.Values is not [KQ_GuildUserDATA[] vPlayers, ..])
            yield break;

        foreach (var btShard in vPlayers.Select(vPlayer => vPlayer.a_btGameDB).Distinct())
            yield return APIUpdate(eSTEP, null, $"{btShard}", vWhose, btType, vResult);
        if (m_bDBSync && !m_bAPIResultFail)
            ExecDelegate(vResult);
    }

    private void KeepGuildSettings(int iRegion, byte btType, byte btLevel, string strDescription)
    {
        if (m_vGuild == null)
            return;

        (m_vGuild.a_iGuildRecruitRegion, m_vGuild.a_eGuildRecruitType) = (iRegion, (KQ_GuildRecruitType)btType);
        (m_vGuild.a_btGuildRecruitLevel, m_vGuild.a_strDescription) = (btLevel, strDescription);
        KQ_GuildUI.Current?.OnSettingsSaved();
    }
}
