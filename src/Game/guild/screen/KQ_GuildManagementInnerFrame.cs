using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// Tab with the player's guild and a list of its members or of their ranks in the territory war. Its buttons open the
/// guild's settings, skills and invitations.
/// </summary>
public class KQ_GuildManagementInnerFrame : KQ_GuildViewInnerFrameBase, ILiveView
{
    [AssetName(typeof(SceneObject))]
    public const string m_strGuildListItem = "Prefabs/UI/Guild/ui_guild_member_item";

    [AssetName(typeof(SceneObject))]
    public const string m_strGuildPersonalRankItem = "Prefabs/UI/Guild/ui_guild_personal_rank_item";

    // Title, text for an empty list, and text below the title. The index is a KQ_Category.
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

    /// <summary>Lists that the tab can show: members, last week's ranks, and this week's ranks.</summary>
    public enum KQ_Category
    {
        basic,
        lastweekrank,
        rankstate,
        count,
    }

    /// <summary>
    /// True if all members have been loaded with their heroes. The heroes are loaded by a second call, which can fail.
    /// </summary>
    private static bool HasMembers
    {
        get
        {
            var vMembers = Account.a_vGuildMembers;
            return vMembers.Count > 0 && vMembers.TrueForAll(vMember => vMember.a_vCharInfo != null);
        }
    }

    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView == null || a_vGUILD == null)
            return;

        ResetLabels();
        ShowCategory(KQ_Category.basic);
    }

    public void AddShownValues(ref StateHash hash) => hash.AddServerDate();

    /// <summary>
    /// Loads the shown ranking again when a new day has begun, because a new week may have begun with it. The list of
    /// members is updated together with the guild.
    /// </summary>
    public void Redraw()
    {
        if (m_eCurrentCategory != KQ_Category.basic)
            ResetList();
    }

    /// <summary>Loads the members. The old list stays until the reply has come.</summary>
    public void LoadMembers() =>
        StartRequest(Account.LoadOwnGuildMembers(CreateEventDelegate(this, nameof(OnMemberResponse))));

    /// <summary>Shows the details of the guild.</summary>
    public void ResetLabels() => m_vFacts.Show(a_vGUILD, m_iMemberCount);

    /// <summary>Shows the new honour of the guild and, if they are listed, of its members.</summary>
    public void UpdateHonour()
    {
        ResetLabels();
        if (m_eCurrentCategory == KQ_Category.basic && HasMembers)
            ResetList();
    }

    public void OnNextCategory() => SwitchCategory(1);

    public void OnPrevCategory() => SwitchCategory(-1);

    /// <summary>
    /// Updates everything that depends on the members: the player's own position, the number of members, the open panel
    /// of a member, and the list.
    /// </summary>
    public void OnMemberResponse(KQ_GuildMember[] vMembers)
    {
        var vOwn = Array.Find(vMembers, vMember => vMember.a_lMemberID == Account.a_lSerialNO);
        if (vOwn != null)
            Account.a_vGuildPersonalInfo.a_ePosition = vOwn.a_eMemberPosition;

        m_iMemberCount = vMembers.Length;
        ResetLabels();
        m_vParentView.OrNull()?.a_vGuildMemberCTRL.OrNull()?.UpdateMember(vMembers);
        if (m_eCurrentCategory == KQ_Category.basic)
            EntryGuildMemberList(vMembers, vOwn);
    }

    public void OnLastWeekRankResponse(KQ_GuildTerriRankMemberData[]? vMembers) =>
        EntryRankList(KQ_Category.lastweekrank, vMembers);

    public void OnRankStateResponse(KQ_GuildTerriRankMemberData[]? vMembers) =>
        EntryRankList(KQ_Category.rankstate, vMembers);

    /// <summary>Opens the panel in which the player can promote, demote or expel a member.</summary>
    public void OnMemberItemReaction(KQ_GuildMember vMember) =>
        m_vParentView.OrNull()?.a_vGuildMemberCTRL.OrNull()?.ResetCTRL(vMember);

    public void OnGuildManagement() => m_vParentView.OrNull()?.a_vGuildSettingCTRL.OrNull()?.ResetCTRL();

    public void OnGuildSkillManagement() => m_vParentView.OrNull()?.a_vGuildSkillCTRL.OrNull()?.ResetCTRL();

    public void OnGuildInviteManagement() => m_vParentView.OrNull()?.a_vGuildInviteCTRL.OrNull()?.ResetCTRL();

    /// <summary>Lists the members. Only the player's own row cannot be clicked.</summary>
    private void EntryGuildMemberList(KQ_GuildMember[] vMembers, KQ_GuildMember? vOwn)
    {
        m_vList.Show<KQ_GuildMemberItemCtrl, KQ_GuildMember>(
            m_strGuildListItem,
            vMembers,
            FillRow,
            bStaysScrolled: true
        );

        void FillRow(KQ_GuildMemberItemCtrl vRow, KQ_GuildMember vMember)
        {
            var onClick = vMember == vOwn ? null : CreateEventDelegate(this, nameof(OnMemberItemReaction), vMember);
            vRow.ResetITEM(vMember, a_vGUILD, onClick);
        }
    }

    private void LoadRanking(byte btWeek, string strResponse) =>
        StartRequest(Account.DoAPI_GUILD_LOAD_TERRIMEMBERRANK(btWeek, CreateEventDelegate(this, strResponse)));

    /// <summary>Lists the members' ranks, unless the player has switched to another list meanwhile.</summary>
    private void EntryRankList(KQ_Category eCategory, KQ_GuildTerriRankMemberData[]? vMembers)
    {
        if (eCategory != m_eCurrentCategory)
            return;

        m_vList.Show(
            m_strGuildPersonalRankItem,
            vMembers,
            (KQ_PersonalRankItemCtrl vRow, KQ_GuildTerriRankMemberData vMember) => vRow.ResetCTRL(vMember),
            bStaysScrolled: true
        );
    }

    /// <summary>Shows the next or previous list. After the last list comes the first one.</summary>
    /// <param name="iStep">1 for the next list, -1 for the previous one.</param>
    private void SwitchCategory(int iStep)
    {
        const int iCount = (int)KQ_Category.count;
        var iCategory = ((int)m_eCurrentCategory + iStep + iCount) % iCount;
        ShowCategory((KQ_Category)iCategory);
    }

    private void ShowCategory(KQ_Category eCategory)
    {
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

    /// <summary>Fills the list. Members that are known already are shown at once, everything else is loaded.</summary>
    private void ResetList()
    {
        switch (m_eCurrentCategory)
        {
            case KQ_Category.lastweekrank:
                LoadRanking(KQ_GuildTerriRankMemberData.LastWeek, nameof(OnLastWeekRankResponse));
                break;
            case KQ_Category.rankstate:
                LoadRanking(KQ_GuildTerriRankMemberData.ThisWeek, nameof(OnRankStateResponse));
                break;
            default:
                if (HasMembers)
                    OnMemberResponse([.. Account.a_vGuildMembers]);
                else
                    LoadMembers();
                break;
        }
    }
}
