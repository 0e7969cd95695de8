using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

/// <summary>
/// The guild's four skills, which its owner raises and resets. The levels change with the notice, not with the reply.
/// </summary>
public class KQ_GuildSkillMgrCtrl : KQ_SimpleComp, ILiveView
{
    [Needed]
    public Label m_vGrade = null!,
        m_vSkillPoint = null!,
        m_vWeaponNotice = null!;

    /// <summary>In the order of the skills' kinds.</summary>
    [Needed]
    public Label[] m_vLevels = [],
        m_vPercents = [];

    [Needed]
    public ProgressBar[] m_vGauges = [];

    /// <summary>Shown to the owner alone.</summary>
    [Needed]
    public SceneObject[] m_vOnOffUIs = [];

    [Needed]
    public PriceButton m_vReset = null!;

    private static bool IsOwner => OwnPosition == KQ_GuildMemberPositionType.owner;

    private static int ResetPrice => Basic(KQ_GuildBasicType.GuildSkillResetPrice);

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

    public void ResetLabel()
    {
        if (Account.a_vGuild is not { } vGuild)
            return;

        ResetFormatKEY(m_vGrade, PlainFormatKey, GetGrade(vGuild.a_iHonor));
        ResetFormatKEY(m_vSkillPoint, PlainFormatKey, vGuild.a_btSkillPoint);
        foreach (var (iPlace, vSkill) in vGuild.a_vSKILLs.Take(m_vLevels.Length).Index())
        {
            ResetFormatKEY(m_vLevels[iPlace], "text_key_ui_format_level", vSkill.a_btLevel);
            ResetFormatKEY(
                m_vPercents[iPlace],
                "text_key_ui_guild_buffskill_percent_applied",
                vSkill.a_btLevel * PercentOf(vSkill)
            );
            m_vGauges[iPlace].Value = (float)vSkill.a_btLevel / Math.Max(1, vSkill.Row?.a_iMaxlevel ?? 0);
        }

        ResetFormatKEY(
            m_vWeaponNotice,
            "text_key_ui_guild_skill_weapon_buff_explanation",
            PercentOf(vGuild.SkillOf(KQ_GuildSkillKind.SubWeaponBuff))
        );
        m_vReset.Show(ResetPrice, HasLevelsToReset);
    }

    public void OnUpgradeSubWeaponBuff() =>
        OfferUpgrade(KQ_GuildSkillKind.SubWeaponBuff, nameof(DoUpgradeSubWeaponBuff));

    public void OnUpgradeArmorBuff() => OfferUpgrade(KQ_GuildSkillKind.ArmorBuff, nameof(DoUpgradeArmorBuff));

    public void OnUpgradeAccessoryBuff() =>
        OfferUpgrade(KQ_GuildSkillKind.AccessoryBuff, nameof(DoUpgradeAccessoryBuff));

    public void DoUpgradeSubWeaponBuff(int iNextLevel) =>
        Upgrade(KQ_GuildSkillKind.SubWeaponBuff, iNextLevel, nameof(OnUpgradeSubWeaponResponse));

    public void DoUpgradeArmorBuff(int iNextLevel) =>
        Upgrade(KQ_GuildSkillKind.ArmorBuff, iNextLevel, nameof(OnUpgradeArmorResponse));

    public void DoUpgradeAccessoryBuff(int iNextLevel) =>
        Upgrade(KQ_GuildSkillKind.AccessoryBuff, iNextLevel, nameof(OnUpgradeAccessoryResponse));

    public void OnUpgradeSubWeaponResponse(int iLevel) => AnnounceLevel(KQ_GuildSkillKind.SubWeaponBuff, iLevel);

    public void OnUpgradeArmorResponse(int iLevel) => AnnounceLevel(KQ_GuildSkillKind.ArmorBuff, iLevel);

    public void OnUpgradeAccessoryResponse(int iLevel) => AnnounceLevel(KQ_GuildSkillKind.AccessoryBuff, iLevel);

    public void OnResetETCbuff()
    {
        if (IsOwner && HasLevelsToReset && Account.GetResources(KQ_ResourceType.odin) >= ResetPrice)
        {
            SkillMgrMessage(
                Localization.Format("text_key_ui_guild_msg_002", ResetPrice),
                CreateEventDelegate(this, nameof(DoSkillReset))
            );
        }
    }

    public void DoSkillReset() =>
        Request(
            Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.ResetSkills,
                OwnGuildNo,
                Account.a_lSerialNO,
                0,
                0,
                CreateEventDelegate(this, nameof(OnSkillResetResponse))
            )
        );

    public void OnSkillResetResponse()
    {
        Sounds.Play("ui_coin");
        KQ_GuildUI.SendCS_GUILD_REQ(KQ_GuildCSAction.skillreset, 0, 0, "");
    }

    private static void NotEnoughSkillPoint() => ShowMessage("text_key_ui_guild_skill_error_001");

    private static void MaximumSkillLevel() => ShowMessage("text_key_ui_guild_skill_error_002");

    private static void AnnounceLevel(KQ_GuildSkillKind eKind, int iLevel)
    {
        Sounds.Play("ui_levelup");
        KQ_GuildUI.SendCS_GUILD_REQ(KQ_GuildCSAction.skillup, (int)eKind, iLevel, "");
    }

    private static int PercentOf(KQ_GuildSkill? vSkill) => (int)(vSkill?.Row?.a_fPerLevel ?? 0);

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

    private void OfferUpgrade(KQ_GuildSkillKind eKind, string strConfirmation)
    {
        if (
            !IsOwner
            || Account.a_vGuild is not { } vGuild
            || vGuild.SkillOf(eKind) is not { Row: { } vRow, a_btLevel: var btLevel } vSkill
        )
        {
            return;
        }

        if (vGuild.a_btSkillPoint == 0)
        {
            NotEnoughSkillPoint();
        }
        else if (btLevel >= vRow.a_iMaxlevel)
        {
            MaximumSkillLevel();
        }
        else
        {
            var iPercent = PercentOf(vSkill);
            SkillMgrMessage(
                Localization.Format(
                    "text_key_ui_guild_msg_001",
                    vRow.a_iNeedSkillPoint,
                    vRow.a_strNoun,
                    btLevel * iPercent,
                    (btLevel + 1) * iPercent
                ),
                CreateEventDelegate(this, strConfirmation, btLevel + 1)
            );
        }
    }

    private void Upgrade(KQ_GuildSkillKind eKind, int iLevel, string strCompletion) =>
        Request(
            Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.RaiseSkill,
                OwnGuildNo,
                Account.a_lSerialNO,
                0,
                (int)eKind,
                CreateEventDelegate(this, strCompletion, iLevel)
            )
        );
}
