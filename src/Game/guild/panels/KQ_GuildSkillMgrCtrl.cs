using static Orvane.Game.GuildDialogs;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

/// <summary>The guild's four skills, which its owner raises and resets. The levels change with the notice, not with the reply.</summary>
public class KQ_GuildSkillMgrCtrl : KQ_SimpleComp
{
    [Needed] public Label m_vGrade = null!, m_vSkillPoint = null!, m_vWeaponNotice = null!;

    /// <summary>In the order of the skills' kinds.</summary>
    [Needed] public Label[] m_vLevels = [], m_vPercents = [];

    [Needed] public ProgressBar[] m_vGauges = [];

    /// <summary>Shown to the owner alone.</summary>
    [Needed] public SceneObject[] m_vOnOffUIs = [];

    [Needed] public PriceButton m_vReset = null!;

    private static bool IsOwner => OwnPosition == KQ_GuildMemberPositionType.owner;

    private static int ResetPrice => Basic(KQ_GuildBasicType.GuildSkillResetPrice);

    private static bool HasLevelsToReset => Account.a_vGuild?.a_vSKILLs.Skip(1).Any(vSkill => vSkill.a_btLevel > 0) == true;

    public void ResetCTRL()
    {
        Owner.SetActive(true);
        ResetLabel();
        Array.ForEach(m_vOnOffUIs, vButton => vButton.SetActive(IsOwner));
    }

    public void ResetLabel()
    {
        if (Account.a_vGuild is not { } vGuild)
            return;

        ResetFormatKEY(m_vGrade, Plain, GetGrade(vGuild.a_iHonor));
        ResetFormatKEY(m_vSkillPoint, Plain, vGuild.a_btSkillPoint);
        foreach (var (iPlace, vSkill) in vGuild.a_vSKILLs.Take(m_vLevels.Length).Index())
        {
            ResetFormatKEY(m_vLevels[iPlace], "text_key_ui_format_level", vSkill.a_btLevel);
            ResetFormatKEY(m_vPercents[iPlace], "text_key_ui_guild_buffskill_percent_applied", vSkill.a_btLevel * PercentOf(vSkill));
            m_vGauges[iPlace].Value = (float)vSkill.a_btLevel / Math.Max(1, vSkill.Row?.a_iMaxlevel ?? 0);
        }

        ResetFormatKEY(
            m_vWeaponNotice, "text_key_ui_guild_skill_weapon_buff_explanation", PercentOf(vGuild.SkillOf(KQ_GuildSkillKind.SubWeaponBuff)));
        m_vReset.Show(ResetPrice, HasLevelsToReset);
    }

    public void OnUpgradeSubWeaponBuff() => OfferUpgrade(KQ_GuildSkillKind.SubWeaponBuff);

    public void OnUpgradeArmorBuff() => OfferUpgrade(KQ_GuildSkillKind.ArmorBuff);

    public void OnUpgradeAccessoryBuff() => OfferUpgrade(KQ_GuildSkillKind.AccessoryBuff);

    public void OnResetETCbuff()
    {
        if (IsOwner && HasLevelsToReset && Account.GetResources(KQ_ResourceType.odin) >= ResetPrice)
            SkillMgrMessage(Localization.Format("text_key_ui_guild_msg_002", ResetPrice), CreateEventDelegate(this, nameof(DoSkillReset)));
    }

    public void DoSkillReset() => Send(GuildMemberAction.ResetSkills, KQ_GuildCSAction.skillreset, 0, 0);

    private static int PercentOf(KQ_GuildSkill? vSkill) => (int)(vSkill?.Row?.a_fPerLevel ?? 0);

    private static void SkillMgrMessage(string strMsg, Callback? vYesDelegate) => KQ_UIBase.a_vCurrentUI.OrNone()?.MessageBox(
        KQ_MBType.TwoButton, strMsg, ["text_key_ui_yes", "text_key_ui_no"], [[vYesDelegate], []]);

    private void OfferUpgrade(KQ_GuildSkillKind eKind)
    {
        if (!IsOwner || Account.a_vGuild is not { } vGuild || vGuild.SkillOf(eKind) is not { Row: { } vRow, a_btLevel: var btLevel } vSkill)
            return;

        if (vGuild.a_btSkillPoint == 0)
            Tell("text_key_ui_guild_skill_error_001");
        else if (btLevel >= vRow.a_iMaxlevel)
            Tell("text_key_ui_guild_skill_error_002");
        else
        {
            var iPercent = PercentOf(vSkill);
            SkillMgrMessage(
                Localization.Format(
                    "text_key_ui_guild_msg_001", vRow.a_iNeedSkillPoint, vRow.a_strNoun, btLevel * iPercent, (btLevel + 1) * iPercent),
                CreateEventDelegate(this, nameof(Send), GuildMemberAction.RaiseSkill, KQ_GuildCSAction.skillup, (int)eKind, btLevel + 1));
        }
    }

    private void Send(GuildMemberAction eAction, KQ_GuildCSAction eNotice, int iKind, int iLevel) =>
        Request(Account.DoAPI_GUILD_SAVE_MEMBER(
            eAction, OwnGuildNo, Account.a_lSerialNO, 0, iKind, CreateEventDelegate(
                this, nameof(OnSkillResponse), eNotice, iKind, iLevel)));

    private void OnSkillResponse(KQ_GuildCSAction eNotice, int iKind, int iLevel)
    {
        Sounds.Play(eNotice == KQ_GuildCSAction.skillup ? "ui_levelup" : "ui_coin");
        KQ_GuildUI.SendCS_GUILD_REQ(eNotice, iKind, iLevel, "");
    }
}
