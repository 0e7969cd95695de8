using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

// The row of a guild, which can be joined from here.
public partial class KQ_TotalRankingItemCtrl
{
    private static readonly string[] m_strJoinKEYs =
    [
        "text_key_ui_guild_join_now",
        "text_key_ui_guild_request",
        "text_key_ui_recruit_type_03",
    ];

    /// <summary>A guild's facts, and what the own row says without a guild.</summary>
    [Needed]
    public SceneObject?[] m_vGuildState = [];

    /// <summary>Mark and frame.</summary>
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

    public void ResetGuildRankInfo(KQ_GuildRankingDATA? vDATA, bool bMyGuild, int iMyHonor)
    {
        if (vDATA == null)
            return;

        var bNone = bMyGuild && Account.a_vGuild == null;
        m_vGuildRankingDATA = vDATA;
        OnSelectRankType(KQ_RankStateType.Guild, vDATA.a_iRank);
        m_vRank.Owner.SetActive(!bNone);
        m_vGuildState.ShowOnly(bNone ? 1 : 0);
        if (bNone)
            return;

        m_vMyHonor.Owner.Parent!.SetActive(bMyGuild);
        ResetWealth(m_vMyHonor, iMyHonor);
        m_vJoinButton.Owner.SetActive(!bMyGuild);
        m_vJoinButton.Usable = Account.a_vGuild == null && vDATA.a_btRecruitType < (byte)KQ_GuildRecruitType.invite;
        ResetLocalizeKEY(m_vJoinLabel, m_strJoinKEYs[Math.Min(vDATA.a_btRecruitType, m_strJoinKEYs.Length - 1)]);

        // Grades count from 1, so the list's entry at a grade is the next threshold.
        var iGrade = GetGrade(vDATA.a_iGuildHonor);
        ResetFormatKEY(m_vGuildName, PlainFormatKey, vDATA.a_strGuildName);
        ResetFormatKEY(m_vGuildGrade, "text_key_ui_guild_grade", iGrade);
        ResetWealth(m_vGuildHonor, vDATA.a_iGuildHonor);
        ResetFormatKEY(
            m_vMemberCount,
            "text_key_ui_format_chapter_star_count",
            vDATA.a_iMemberCount,
            Basic(KQ_GuildBasicType.MaxinumMember)
        );
        ResetGauge(
            m_vHonorGauge,
            m_vHonorPer,
            vDATA.a_iGuildHonor,
            m_vGuildGradeDATA.ElementAtOrDefault(iGrade)?.a_iHonor ?? 0
        );
        DrawSymbol(vDATA.a_iSymbolID, m_vGuildSymbol);
    }

    public void OnGuildDetailInfoResponse(KQ_GuildListDATA vGUILDSEARCH) =>
        CurrentScreen?.CreateGuildInfoPopup(vGUILDSEARCH);

    public void OnClickSendEnterGuild()
    {
        if (
            m_vGuildRankingDATA is not { } vGuild
            || CurrentScreen is not { } vScreen
            || !KQ_GuildListItemCtrl.IsRequireStageClear()
            || GetRecruiteConditionData<KQ_GuildRecruitLevelData>(
                KQ_GuildRecruitCondition.Recruit_Level,
                vGuild.a_iRecruitLevel
            )
                is not { } vLeast
        )
        {
            return;
        }

        // The row may show another guild by the time of the answer.
        var onAnswer = CreateEventDelegate(this, nameof(OnSignupRequestResponse), vGuild.a_iGuildNo, 0);
        if (Account.GetCharacterDB()?.a_iLevel >= vLeast.a_iLevel)
        {
            vScreen.StartWithInputLocked(
                Account.DoAPI_GUILD_SAVE_INVITE(GuildInviteAction.Ask, vGuild.a_iGuildNo, onAnswer)
            );
        }
        else
        {
            ShowMessage("text_key_ui_guild_join_condition_001", vGuild.a_strGuildName, vLeast.a_iLevel);
        }
    }

    /// <summary>
    /// The status alone says whether he is in: the guild may have changed its ways since it was listed.
    /// </summary>
    public void OnSignupRequestResponse(int iGuildNo, int iStatus)
    {
        ShowMessage(iStatus == NowAMember ? "text_key_ui_enter_guild_success" : "text_key_ui_send_guild_enter_msg");
        if (iStatus != NowAMember)
            return;

        AnnounceEntry(iGuildNo);
        if (CurrentScreen is KQ_SquareUI)
            Request(Account.DoAPI_GUILD_LOAD(CreateEventDelegate(this, nameof(OnResetGuildInfo))));
    }

    public void OnResetGuildInfo()
    {
        // The others in the town learn of it too.
        Town?.SendCC_GUILD_LEAGUE(0);
    }
}
