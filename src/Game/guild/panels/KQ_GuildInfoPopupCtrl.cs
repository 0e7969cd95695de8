namespace Orvane.Game;

/// <summary>The facts, skills and members of any guild.</summary>
public partial class KQ_GuildInfoPopupCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string m_strGuildListItem = "Prefabs/UI/Guild/ui_guild_member_item2";

    [Needed]
    public GuildFacts m_vFacts = null!;

    [Needed]
    public GuildList m_vList = null!;

    /// <summary>In the order of the skills' kinds.</summary>
    [Needed]
    public Label[] m_vSkillLevels = [];

    public void ResetCTRL(KQ_GuildListDATA? vGuild)
    {
        if (vGuild == null)
            return;

        m_vFacts.Show(vGuild, vGuild.a_iMemberCount);
        GuildUiHelper.Request(
            Account.DoAPI_GUILD_LOAD_MEMBER(
                vGuild.a_iGuildNo,
                0,
                vGuild.a_iGuildHonor,
                CreateEventDelegate(this, nameof(OnMemberResponse)),
                CreateEventDelegate(this, nameof(OnSkillResponse))
            )
        );
    }

    public void OnMemberResponse(KQ_GuildMember[] vMembers) =>
        m_vList.Show(m_strGuildListItem, vMembers, (KQ_GuildMemberItem2Ctrl vRow, KQ_GuildMember vMember) =>
            vRow.ResetITEM(vMember)
        );

    public void OnSkillResponse(KQ_GuildSkill[]? vSkills)
    {
        foreach (var vSkill in vSkills ?? [])
        {
            ResetFormatKEY(
                m_vSkillLevels.ElementAtOrDefault((int)vSkill.a_eSkillKind - 1),
                "text_key_ui_format_level",
                vSkill.a_btLevel
            );
        }
    }

    public void DoClose() => GuildUiHelper.Discard(this);
}
