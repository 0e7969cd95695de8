using static Orvane.Game.GuildDialogs;

namespace Orvane.Game;

/// <summary>The own guild's facts and members, and the way to its settings, skills and invitations.</summary>
public class KQ_GuildManagementInnerFrame : KQ_GuildViewInnerFrameBase
{
    [AssetName(typeof(SceneObject))] public const string m_strGuildListItem = "Prefabs/UI/Guild/ui_guild_member_item";

    private const int MemberCategory = 0;

    private static readonly string[] m_strCategoryKey =
        ["text_key_ui_guild_list_001", "text_key_ui_guild_list_002", "text_key_ui_guild_personal_rank_status"];

    private static readonly string[] m_strCalculateDays = ["", "text_key_renewal_days", "text_key_reset_days"];

    [Needed] public GuildList m_vList = null!;
    [Needed] public GuildFacts m_vFacts = null!;
    [Needed] public Label m_vCategoryTitle = null!, m_vCalculateDays = null!;

    private int m_iCurrentCategory;
    private int m_iMemberCount;

    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView == null || a_vGUILD == null)
            return;

        ResetLabels();
        ShowCategory(MemberCategory);
    }

    public void ResetLabels() => m_vFacts.Show(a_vGUILD, m_iMemberCount);

    public void OnNextCategory() => ShowCategory((m_iCurrentCategory + 1) % m_strCategoryKey.Length);

    public void OnPrevCategory() => ShowCategory((m_iCurrentCategory + m_strCategoryKey.Length - 1) % m_strCategoryKey.Length);

    public void OnMemberResponse(KQ_GuildMember[] vMembers)
    {
        var vOwn = Array.Find(vMembers, vMember => vMember.a_lMemberID == Account.a_lSerialNO);
        Account.a_vGuildPersonalInfo.a_ePosition = vOwn?.a_eMemberPosition ?? OwnPosition;
        m_iMemberCount = vMembers.Length;
        ResetLabels();
        m_vParentView.OrNone()?.a_vGuildMemberCTRL.OrNone()?.Follow(vMembers);
        if (m_iCurrentCategory == MemberCategory)
        {
            m_vList.Show(m_strGuildListItem, vMembers, (KQ_GuildMemberItemCtrl vRow, KQ_GuildMember vMember) =>
                vRow.ResetITEM(
                    vMember, a_vGUILD, vMember == vOwn ? null : CreateEventDelegate(this, nameof(OnMemberItemReaction), vMember)));
        }
    }

    public void OnMemberItemReaction(KQ_GuildMember vMember) => m_vParentView.OrNone()?.a_vGuildMemberCTRL.OrNone()?.ResetCTRL(vMember);

    public void OnGuildManagement() => m_vParentView.OrNone()?.a_vGuildSettingCTRL.OrNone()?.ResetCTRL();

    public void OnGuildSkillManagement() => m_vParentView.OrNone()?.a_vGuildSkillCTRL.OrNone()?.ResetCTRL();

    public void OnGuildInviteManagement() => m_vParentView.OrNone()?.a_vGuildInviteCTRL.OrNone()?.ResetCTRL();

    private void ShowCategory(int iCategory)
    {
        if (iCategory != m_iCurrentCategory)
            m_vList.Clear();
        m_iCurrentCategory = iCategory;
        ResetFormatKEY(m_vCategoryTitle, m_strCategoryKey[iCategory]);
        m_vCalculateDays.Owner.SetActive(m_strCalculateDays[iCategory] != "");
        ResetFormatKEY(m_vCalculateDays, m_strCalculateDays[iCategory]);

        // The two personal rankings are of the guild wars, and have no rows before those are fought.
        ResetLocalizeKEY(m_vList.m_vEmpty, iCategory == MemberCategory ? "text_key_guild_no_members" : "text_key_guild_no_war_ranking");
        if (iCategory == MemberCategory && Account.a_vGuildMembers.Count > 0)
            OnMemberResponse([.. Account.a_vGuildMembers]);
        else if (iCategory == MemberCategory)
        {
            Request(Account.DoAPI_GUILD_LOAD_MEMBER(
                OwnGuildNo, Account.a_lSerialNO, a_vGUILD?.a_iHonor ?? 0, CreateEventDelegate(this, nameof(OnMemberResponse)), null));
        }
    }
}
