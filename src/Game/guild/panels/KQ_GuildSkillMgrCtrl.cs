using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

/// <summary>
/// Side panel with the guild's four skills. The owner can raise and reset them. The shown levels change when the
/// service notifies all members, and not with the reply to the owner's request.
/// </summary>
public class KQ_GuildSkillMgrCtrl : KQ_SimpleComp, ILiveView
{
    [Needed]
    public Label m_vGrade = null!,
        m_vSkillPoint = null!,
        m_vWeaponNotice = null!;

    /// <summary>Level and bonus of each skill, in the order of <see cref="KQ_GuildSkillKind"/>.</summary>
    [Needed]
    public Label[] m_vLevels = [],
        m_vPercents = [];

    /// <summary>
    /// Level of each skill compared with its highest level, in the same order as <see cref="m_vLevels"/>.
    /// </summary>
    [Needed]
    public ProgressBar[] m_vGauges = [];

    /// <summary>Buttons that only the owner sees.</summary>
    [Needed]
    public SceneObject[] m_vOnOffUIs = [];

    [Needed]
    public PriceButton m_vReset = null!;

    private static bool IsOwner => OwnPosition == KQ_GuildMemberPositionType.owner;

    private static int ResetPrice => Basic(KQ_GuildBasicType.GuildSkillResetPrice);

    // The first skill rises with the guild's grade and cannot be reset.
    private static bool HasLevelsToReset =>
        Account.a_vGuild?.a_vSKILLs.Skip(1).Any(vSkill => vSkill.a_btLevel > 0) == true;

    public void ResetCTRL()
    {
        Owner.SetActive(true);
        Redraw();
    }

    public void AddShownValues(ref StateHash hash)
    {
        if (Account.a_vGuild is not { } vGuild)
            return;

        hash.Add((long)OwnPosition);
        hash.Add(vGuild.a_iHonor);
        hash.Add(vGuild.a_btSkillPoint);
        foreach (var vSkill in vGuild.a_vSKILLs)
            hash.Add(vSkill.a_btLevel);
    }

    public void Redraw()
    {
        ResetLabel();
        Array.ForEach(m_vOnOffUIs, vButton => vButton.SetActive(IsOwner));
    }

    /// <summary>Shows the guild's grade and skill points, and the level and bonus of each skill.</summary>
    public void ResetLabel()
    {
        if (Account.a_vGuild is not { } vGuild)
            return;

        ResetFormatKEY(m_vGrade, PlainFormatKey, GetGrade(vGuild.a_iHonor));
        ResetFormatKEY(m_vSkillPoint, PlainFormatKey, vGuild.a_btSkillPoint);
        for (var i = 0; i < Math.Min(vGuild.a_vSKILLs.Length, m_vLevels.Length); i++)
            ShowSkill(i, vGuild.a_vSKILLs[i]);

        // The weapon skill gives the same percentage with each guild grade as the off-hand skill with each level.
        var iWeaponPercentPerGrade = PercentPerLevel(vGuild.SkillOf(KQ_GuildSkillKind.SubWeaponBuff));
        ResetFormatKEY(m_vWeaponNotice, "text_key_ui_guild_skill_weapon_buff_explanation", iWeaponPercentPerGrade);
        m_vReset.Show(ResetPrice, HasLevelsToReset);
    }

    private void ShowSkill(int iIndex, KQ_GuildSkill vSkill)
    {
        var iBonus = vSkill.a_btLevel * PercentPerLevel(vSkill);
        var iMaxLevel = Math.Max(1, vSkill.Row?.a_iMaxlevel ?? 0);
        ResetFormatKEY(m_vLevels[iIndex], "text_key_ui_format_level", vSkill.a_btLevel);
        ResetFormatKEY(m_vPercents[iIndex], "text_key_ui_guild_buffskill_percent_applied", iBonus);
        m_vGauges[iIndex].Value = (float)vSkill.a_btLevel / iMaxLevel;
    }

    public void OnUpgradeSubWeaponBuff() =>
        AskToUpgrade(KQ_GuildSkillKind.SubWeaponBuff, nameof(DoUpgradeSubWeaponBuff));

    public void OnUpgradeArmorBuff() => AskToUpgrade(KQ_GuildSkillKind.ArmorBuff, nameof(DoUpgradeArmorBuff));

    public void OnUpgradeAccessoryBuff() =>
        AskToUpgrade(KQ_GuildSkillKind.AccessoryBuff, nameof(DoUpgradeAccessoryBuff));

    public void DoUpgradeSubWeaponBuff(int iNextLevel) =>
        SendUpgrade(KQ_GuildSkillKind.SubWeaponBuff, iNextLevel, nameof(OnUpgradeSubWeaponResponse));

    public void DoUpgradeArmorBuff(int iNextLevel) =>
        SendUpgrade(KQ_GuildSkillKind.ArmorBuff, iNextLevel, nameof(OnUpgradeArmorResponse));

    public void DoUpgradeAccessoryBuff(int iNextLevel) =>
        SendUpgrade(KQ_GuildSkillKind.AccessoryBuff, iNextLevel, nameof(OnUpgradeAccessoryResponse));

    public void OnUpgradeSubWeaponResponse(int iLevel) => AnnounceLevel(KQ_GuildSkillKind.SubWeaponBuff, iLevel);

    public void OnUpgradeArmorResponse(int iLevel) => AnnounceLevel(KQ_GuildSkillKind.ArmorBuff, iLevel);

    public void OnUpgradeAccessoryResponse(int iLevel) => AnnounceLevel(KQ_GuildSkillKind.AccessoryBuff, iLevel);

    /// <summary>Asks the owner whether to reset the skills for odin.</summary>
    public void OnResetETCbuff()
    {
        var bCanPay = Account.GetResources(KQ_ResourceType.odin) >= ResetPrice;
        if (!IsOwner || !HasLevelsToReset || !bCanPay)
            return;

        SkillMgrMessage(
            Localization.Format("text_key_ui_guild_msg_002", ResetPrice),
            CreateEventDelegate(this, nameof(DoSkillReset))
        );
    }

    public void DoSkillReset() =>
        StartRequest(
            Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.ResetSkills,
                OwnGuildNo,
                Account.a_lSerialNO,
                btGrade: 0,
                iSkillID: 0,
                CreateEventDelegate(this, nameof(OnSkillResetResponse))
            )
        );

    public void OnSkillResetResponse()
    {
        Sounds.Play("ui_coin");
        KQ_GuildUI.SendCS_GUILD_REQ(KQ_GuildCSAction.skillreset, lTarget: 0, iValue: 0, "");
    }

    private static void NotEnoughSkillPoint() => ShowMessage("text_key_ui_guild_skill_error_001");

    private static void MaximumSkillLevel() => ShowMessage("text_key_ui_guild_skill_error_002");

    /// <summary>Tells all members, including the owner, that a skill has a new level.</summary>
    private static void AnnounceLevel(KQ_GuildSkillKind eKind, int iLevel)
    {
        Sounds.Play("ui_levelup");
        var strSkill = Account.a_vGuild?.SkillOf(eKind)?.Row?.a_strNoun ?? "";
        KQ_GuildUI.SendCS_GUILD_REQ(KQ_GuildCSAction.skillup, (int)eKind, iLevel, strSkill);
    }

    private static int PercentPerLevel(KQ_GuildSkill? vSkill) => (int)(vSkill?.Row?.a_fPerLevel ?? 0);

    /// <summary>Asks a question with the answers yes and no.</summary>
    private static void SkillMgrMessage(string strMsg, Callback? vYesDelegate) =>
        CurrentScreen?.MessageBox(
            KQ_MBType.TwoButton,
            strMsg,
            ["text_key_ui_yes", "text_key_ui_no"],
            [
                [vYesDelegate],
                [],
            ]
        );

    /// <summary>
    /// Asks the owner whether to raise a skill, or tells them that the guild has no skill points or the skill has its
    /// highest level.
    /// </summary>
    /// <param name="strOnYes">Method of this panel that raises the skill. It gets the next level.</param>
    private void AskToUpgrade(KQ_GuildSkillKind eKind, string strOnYes)
    {
        if (!IsOwner || Account.a_vGuild is not { } vGuild)
            return;

        var vSkill = vGuild.SkillOf(eKind);
        if (vSkill?.Row is not { } vRow)
            return;

        if (vGuild.a_btSkillPoint == 0)
        {
            NotEnoughSkillPoint();
            return;
        }

        if (vSkill.a_btLevel >= vRow.a_iMaxlevel)
        {
            MaximumSkillLevel();
            return;
        }

        var iNextLevel = vSkill.a_btLevel + 1;
        var iPercent = PercentPerLevel(vSkill);
        var strSkillName = vRow.a_strNoun;
        SkillMgrMessage(
            Localization.Format(
                "text_key_ui_guild_msg_001",
                vRow.a_iNeedSkillPoint,
                strSkillName,
                vSkill.a_btLevel * iPercent,
                iNextLevel * iPercent
            ),
            CreateEventDelegate(this, strOnYes, iNextLevel)
        );
    }

    /// <param name="strOnSuccess">Method of this panel that runs after the service has raised the skill.</param>
    private void SendUpgrade(KQ_GuildSkillKind eKind, int iLevel, string strOnSuccess) =>
        StartRequest(
            Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.RaiseSkill,
                OwnGuildNo,
                Account.a_lSerialNO,
                btGrade: 0,
                (int)eKind,
                CreateEventDelegate(this, strOnSuccess, iLevel)
            )
        );
}
