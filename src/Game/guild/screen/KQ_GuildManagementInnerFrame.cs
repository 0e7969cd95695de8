using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>The own guild's facts and members, and the way to its settings, skills and invitations.</summary>
public class KQ_GuildManagementInnerFrame : KQ_GuildViewInnerFrameBase, ILiveView
{
    [AssetName(typeof(SceneObject))]
    public const string m_strGuildListItem = "Prefabs/UI/Guild/ui_guild_member_item";

    [AssetName(typeof(SceneObject))]
    public const string m_strGuildPersonalRankItem = "Prefabs/UI/Guild/ui_guild_personal_rank_item";

    private static readonly string[] m_strCategoryKey =
    [
        "text_key_ui_guild_list_001",
        "text_key_ui_guild_list_002",
        "text_key_ui_guild_personal_rank_status",
    ];

    private static readonly string[] m_strEmptyKey =
    [
        "text_key_guild_no_members",
        "text_key_guild_no_last_week",
        "text_key_guild_no_war_ranking",
    ];

    private static readonly string[] m_strCalculateDays = ["", "text_key_renewal_days", "text_key_reset_days"];

    [Needed]
    public GuildList m_vList = null!;

    [Needed]
    public GuildFacts m_vFacts = null!;

    [Needed]
    public Label m_vCategoryTitle = null!,
        m_vCalculateDays = null!;

    [Needed]
    public SceneObject m_vRewardButton = null!;

    private KQ_Category m_eCurrentCategory;
    private int m_iMemberCount;

    /// <summary>The lists that the tab can show.</summary>
    public enum KQ_Category
    {
        basic,
        lastweekrank,
        rankstate,
        count,
    }

    // Their heroes come with a call of their own, which may have failed.
    private static bool HasMembers =>
        Account.a_vGuildMembers is [_, ..] vMembers && vMembers.TrueForAll(vMember => vMember.a_vCharInfo != null);

    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView == null || a_vGUILD == null)
            return;

        ResetLabels();
        ShowCategory(KQ_Category.basic);
    }

    public void AddShownValues(ref StateHash hash) => hash.AddServerDate();

    /// <summary>This week's fighters have become last week's. The members are loaded anew with their guild.</summary>
    public void Redraw()
    {
        if (m_eCurrentCategory != KQ_Category.basic)
            ResetList();
    }

    /// <summary>The list that is shown stays.</summary>
    public void LoadMembers() =>
        Request(
            Account.DoAPI_GUILD_LOAD_MEMBER(
                OwnGuildNo,
                Account.a_lSerialNO,
                a_vGUILD?.a_iHonor ?? 0,
                CreateEventDelegate(this, nameof(OnMemberResponse)),
                null
            )
        );

    public void ResetLabels() => m_vFacts.Show(a_vGUILD, m_iMemberCount);

    public void FollowHonour()
    {
        ResetLabels();
        if (m_eCurrentCategory == KQ_Category.basic && HasMembers)
            ResetList();
    }

    public void OnNextCategory() => StepCategory(1);

    public void OnPrevCategory() => StepCategory(-1);

    public void OnMemberResponse(KQ_GuildMember[] vMembers)
    {
        var vOwn = Array.Find(vMembers, vMember => vMember.a_lMemberID == Account.a_lSerialNO);
        Account.a_vGuildPersonalInfo.a_ePosition = vOwn?.a_eMemberPosition ?? OwnPosition;
        m_iMemberCount = vMembers.Length;
        ResetLabels();
        m_vParentView.OrNull()?.a_vGuildMemberCTRL.OrNull()?.Follow(vMembers);
        if (m_eCurrentCategory == KQ_Category.basic)
            EntryGuildMemberList(vMembers, vOwn);
    }

    public void OnLastWeekRankResponse(KQ_GuildTerriRankMemberData[]? vFighters) =>
        EntryRankList(KQ_Category.lastweekrank, vFighters);

    public void OnRankStateResponse(KQ_GuildTerriRankMemberData[]? vFighters) =>
        EntryRankList(KQ_Category.rankstate, vFighters);

    public void OnMemberItemReaction(KQ_GuildMember vMember) =>
        m_vParentView.OrNull()?.a_vGuildMemberCTRL.OrNull()?.ResetCTRL(vMember);

    public void OnGuildManagement() => m_vParentView.OrNull()?.a_vGuildSettingCTRL.OrNull()?.ResetCTRL();

    public void OnGuildSkillManagement() => m_vParentView.OrNull()?.a_vGuildSkillCTRL.OrNull()?.ResetCTRL();

    public void OnGuildInviteManagement() => m_vParentView.OrNull()?.a_vGuildInviteCTRL.OrNull()?.ResetCTRL();

    /// <summary>Nobody manages himself.</summary>
    private void EntryGuildMemberList(KQ_GuildMember[] vMembers, KQ_GuildMember? vOwn) =>
        m_vList.Show(
            m_strGuildListItem,
            vMembers,
            (KQ_GuildMemberItemCtrl vRow, KQ_GuildMember vMember) =>
                vRow.ResetITEM(
                    vMember,
                    a_vGUILD,
                    vMember == vOwn ? null : CreateEventDelegate(this, nameof(OnMemberItemReaction), vMember)
                ),
            bSameList: true
        );

    private void LoadRanking(byte btWeek, string strResponse) =>
        Request(Account.DoAPI_GUILD_LOAD_TERRIMEMBERRANK(btWeek, CreateEventDelegate(this, strResponse)));

    private void EntryRankList(KQ_Category eCategory, KQ_GuildTerriRankMemberData[]? vFighters)
    {
        if (eCategory == m_eCurrentCategory)
        {
            m_vList.Show(
                m_strGuildPersonalRankItem,
                vFighters,
                (KQ_PersonalRankItemCtrl vRow, KQ_GuildTerriRankMemberData vFighter) => vRow.ResetCTRL(vFighter),
                bSameList: true
            );
        }
    }

    private void StepCategory(int iStep)
    {
        const int iCount = (int)KQ_Category.count;
        ShowCategory((KQ_Category)(((int)m_eCurrentCategory + iStep + iCount) % iCount));
    }

    private void ShowCategory(KQ_Category eCategory)
    {
        if (eCategory != m_eCurrentCategory)
            m_vList.Clear();
        m_eCurrentCategory = eCategory;
        ResetCategoryTitle((int)eCategory);
        ResetList();
    }

    private void ResetCategoryTitle(int iCategory)
    {
        ResetFormatKEY(m_vCategoryTitle, m_strCategoryKey[iCategory]);
        m_vCalculateDays.Owner.SetActive(m_strCalculateDays[iCategory] != "");
        ResetFormatKEY(m_vCalculateDays, m_strCalculateDays[iCategory]);
        m_vRewardButton.SetActive(m_eCurrentCategory != KQ_Category.basic);
        ResetLocalizeKEY(m_vList.m_vEmpty, m_strEmptyKey[iCategory]);
    }

    private void ResetList()
    {
        if (m_eCurrentCategory == KQ_Category.lastweekrank)
            LoadRanking(KQ_GuildTerriRankMemberData.LastWeek, nameof(OnLastWeekRankResponse));
        else if (m_eCurrentCategory == KQ_Category.rankstate)
            LoadRanking(KQ_GuildTerriRankMemberData.ThisWeek, nameof(OnRankStateResponse));
        else if (HasMembers)
            OnMemberResponse([.. Account.a_vGuildMembers]);
        else
            LoadMembers();
    }
}
