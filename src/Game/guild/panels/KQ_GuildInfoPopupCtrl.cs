namespace Orvane.Game;

/// <summary>Popup with the details, skills and members of any guild.</summary>
public partial class KQ_GuildInfoPopupCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string m_strGuildListItem = "Prefabs/UI/Guild/ui_guild_member_item2";

    [Needed]
    public GuildFacts m_vFacts = null!;

    [Needed]
    public GuildList m_vList = null!;

    /// <summary>Levels of the guild's skills, in the order of <see cref="KQ_GuildSkillKind"/>.</summary>
    [Needed]
    public Label[] m_vSkillLevels = [];

    /// <summary>Shows the guild, and loads its members and skills.</summary>
    public void ResetCTRL(KQ_GuildListDATA? vGuild)
    {
        if (vGuild == null)
            return;

        m_vFacts.Show(vGuild, vGuild.a_iMemberCount);

        GuildUiHelper.StartRequest(
            Account.DoAPI_GUILD_LOAD_MEMBER(
                vGuild.a_iGuildNo,
                lAccountNo: 0, // Only sent when members load their own guild.
                iGuildHonor: vGuild.a_iGuildHonor, // One of the guild's skills rises with it.
                vResult: CreateEventDelegate(this, nameof(OnMemberResponse)),
                vSkillResult: CreateEventDelegate(this, nameof(OnSkillResponse))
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
            // The kinds of skills begin with 1.
            var vLevel = m_vSkillLevels.ElementAtOrDefault((int)vSkill.a_eSkillKind - 1);
            ResetFormatKEY(vLevel, "text_key_ui_format_level", vSkill.a_btLevel);
        }
    }

    public void DoClose() => GuildUiHelper.DestroyObjectOf(this);
}
