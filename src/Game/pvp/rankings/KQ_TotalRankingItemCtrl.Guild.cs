using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

// The row of a guild. Players without a guild can join it from here.
public partial class KQ_TotalRankingItemCtrl
{
    /// <summary>Texts of the join button, by <see cref="KQ_GuildRecruitType"/>.</summary>
    private static readonly string[] m_strJoinKEYs =
    [
        "text_key_ui_guild_join_now",
        "text_key_ui_guild_request",
        "text_key_ui_recruit_type_03",
    ];

    /// <summary>[0] the guild's values, [1] note in the player's own row if they have no guild.</summary>
    [Needed]
    public SceneObject?[] m_vGuildState = [];

    /// <summary>The guild's symbol: [0] mark, [1] frame.</summary>
    [Needed]
    public Sprite?[] m_vGuildSymbol = [];

    [Needed]
    public Label m_vGuildName = null!,
        m_vGuildGrade = null!,
        m_vGuildHonor = null!,
        m_vHonorPer = null!;

    [Needed]
    public Label m_vMemberCount = null!,
        m_vMyHonor = null!;

    [Needed]
    public ProgressBar m_vHonorGauge = null!;

    [Needed]
    public Button m_vJoinButton = null!;

    [Needed]
    public LocalizedLabel m_vJoinLabel = null!;

    private KQ_GuildRankingDATA? m_vGuildRankingDATA;

    /// <summary>Shows a guild.</summary>
    /// <param name="bMyGuild">Whether this is the player's own row below the list.</param>
    /// <param name="iMyHonor">Honour that the player has earned for their own guild.</param>
    public void ResetGuildRankInfo(KQ_GuildRankingDATA? vDATA, bool bMyGuild, int iMyHonor)
    {
        const int ValuesOfGuild = 0;
        const int NoteWithoutGuild = 1;
        if (vDATA == null)
            return;

        // Players without a guild also have a row of their own, with a note in place of the values.
        bool bHasNoGuild = bMyGuild && Account.a_vGuild == null;
        m_vGuildRankingDATA = vDATA;
        OnSelectRankType(KQ_RankStateType.Guild, vDATA.a_iRank);
        m_vRank.Owner.SetActive(!bHasNoGuild);
        m_vGuildState.ShowOnly(bHasNoGuild ? NoteWithoutGuild : ValuesOfGuild);
        if (bHasNoGuild)
            return;

        ShowJoinButton(vDATA, bMyGuild);
        ShowGuildValues(vDATA);

        m_vMyHonor.Owner.Parent!.SetActive(bMyGuild);
        ResetWealth(m_vMyHonor, iMyHonor);
    }

    private void ShowJoinButton(KQ_GuildRankingDATA vGuild, bool bMyGuild)
    {
        m_vJoinButton.Owner.SetActive(!bMyGuild);
        m_vJoinButton.Usable = Account.a_vGuild == null && vGuild.a_btRecruitType < (byte)KQ_GuildRecruitType.invite;
        ResetLocalizeKEY(m_vJoinLabel, m_strJoinKEYs[Math.Min(vGuild.a_btRecruitType, m_strJoinKEYs.Length - 1)]);
    }

    /// <summary>Shows the guild's name, members and grade, and how close it is to the next grade.</summary>
    private void ShowGuildValues(KQ_GuildRankingDATA vGuild)
    {
        const string CountOfMaximumKey = "text_key_ui_format_chapter_star_count";

        int iGrade = GetGrade(vGuild.a_iGuildHonor);
        int iMaxMembers = Basic(KQ_GuildBasicType.MaxinumMember);
        ResetFormatKEY(m_vGuildName, PlainFormatKey, vGuild.a_strGuildName);
        ResetFormatKEY(m_vGuildGrade, "text_key_ui_guild_grade", iGrade);
        ResetWealth(m_vGuildHonor, vGuild.a_iGuildHonor);
        ResetFormatKEY(m_vMemberCount, CountOfMaximumKey, vGuild.a_iMemberCount, iMaxMembers);
        ResetGauge(m_vHonorGauge, m_vHonorPer, vGuild.a_iGuildHonor, HonorOfNextGrade(iGrade));
        ShowSymbol(vGuild.a_iSymbolID, m_vGuildSymbol);
    }

    /// <summary>Returns the honor that the next grade requires, or 0 if this is the highest grade.</summary>
    private static int HonorOfNextGrade(int iGrade)
    {
        // Grades begin at 1 and indices at 0, so the number of a grade is the index of the next one.
        return m_vGuildGradeDATA.ElementAtOrDefault(iGrade)?.a_iHonor ?? 0;
    }

    public void OnGuildDetailInfoResponse(KQ_GuildListDATA vGUILDSEARCH) =>
        CurrentScreen?.CreateGuildInfoPopup(vGUILDSEARCH);

    /// <summary>
    /// Asks the guild to accept the player. A message tells players what they still have to reach before they can join.
    /// </summary>
    public void OnClickSendEnterGuild()
    {
        var vGuild = m_vGuildRankingDATA;
        var vScreen = CurrentScreen;
        if (vGuild == null || vScreen == null)
            return;

        // If the stage is still locked, this shows a message.
        const int FirstStageOfThirdChapter = 30100;
        bool bIsUnlocked = vScreen.GetClearStage(FirstStageOfThirdChapter, onTold: _ => { });
        if (!bIsUnlocked || !CheckRequiredLevel(vGuild))
            return;

        // The callback keeps the guild's number, because this row may show another guild when the reply arrives. The
        // reply replaces UnknownStatus with the player's new status.
        const int UnknownStatus = 0;
        int iGuildNo = vGuild.a_iGuildNo;
        var onAnswer = CreateEventDelegate(this, nameof(OnSignupRequestResponse), iGuildNo, UnknownStatus);
        vScreen.StartWithInputLocked(Account.DoAPI_GUILD_SAVE_INVITE(GuildInviteAction.Ask, iGuildNo, onAnswer));
    }

    /// <summary>
    /// Returns true if the hero has the level that the guild requires. If it is too low, a message says which level the
    /// guild requires.
    /// </summary>
    private bool CheckRequiredLevel(KQ_GuildRankingDATA vGuild)
    {
        // The guild stores the index of a row. Without this row, the level is unknown, so nobody can join.
        var vRequirement = GetRecruiteConditionData<KQ_GuildRecruitLevelData>(
            KQ_GuildRecruitCondition.Recruit_Level,
            vGuild.a_iRecruitLevel
        );
        if (vRequirement == null)
            return false;

        bool bLevelReached = Account.GetCharacterDB()?.a_iLevel >= vRequirement.a_iLevel;
        if (!bLevelReached)
            ShowMessage("text_key_ui_guild_join_condition_001", vGuild.a_strGuildName, vRequirement.a_iLevel);

        return bLevelReached;
    }

    /// <summary>
    /// Says whether the player has joined the guild or has only sent a request. This does not follow from what the row
    /// says about the guild, because the guild may have changed how it accepts members.
    /// </summary>
    public void OnSignupRequestResponse(int iGuildNo, int iStatus)
    {
        ShowMessage(iStatus == JoinedStatus ? "text_key_ui_enter_guild_success" : "text_key_ui_send_guild_enter_msg");
        if (iStatus != JoinedStatus)
            return;

        AnnounceEntry(iGuildNo);
        if (CurrentScreen is KQ_SquareUI)
            StartRequest(Account.DoAPI_GUILD_LOAD(CreateEventDelegate(this, nameof(OnResetGuildInfo))));
    }

    /// <summary>Tells the other players in the town about the hero's new guild.</summary>
    public void OnResetGuildInfo() => Town?.SendCC_GUILD_LEAGUE(KQ_OBJBase.EveryoneInRoom);
}
