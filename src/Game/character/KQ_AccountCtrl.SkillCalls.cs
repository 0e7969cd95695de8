using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

/// <summary>Why the service refuses a skill call. After any other code the account counts as out of step.</summary>
public static class SkillErrorCode
{
    public const int HighestLevel = -21;
    public const int LacksGold = -19;
    public const int LacksOdin = -18;
}

// Learning, strengthening and equipping a skill.
public partial class KQ_AccountCtrl
{
    public const byte PayGold = 0;
    public const byte PayOdin = 1;

    public virtual IEnumerator DoAPI_SKILL_LEARN(KQ_CharSkillBase vSkillBase, byte btUseCost)
    {
        var vRow = vSkillBase.a_vCharSkillData!;
        long lCost = btUseCost == PayGold ? vRow.a_iUseGoldLearn : vRow.a_iUseOdinLearn;
        return SkillUpdate(API_SKILL_LEARN, vRow.a_iID, btUseCost, lCost);
    }

    /// <param name="bTutorial">Asks for the one free strengthening.</param>
    public virtual IEnumerator DoAPI_SKILL_STATUP(
        KQ_CharSkillBase vSkillBase,
        byte btStatIndex,
        byte btCostType,
        bool bTutorial
    )
    {
        int iCost = btCostType switch
        {
            PayGold when !bTutorial => vSkillBase.GetNeedGold(btStatIndex),
            PayOdin when !bTutorial => vSkillBase.GetNeedOdin(btStatIndex),
            _ => 0,
        };
        return SkillUpdate(API_SKILL_STATUP, vSkillBase.a_iID, (int)btStatIndex, btCostType, iCost);
    }

    public virtual IEnumerator DoAPI_SKILL_EQUIP(KQ_CharSkillBase vSkillBase, bool isEquip) =>
        SkillUpdate(API_SKILL_EQUIP, vSkillBase.a_iID, (byte)(isEquip ? 1 : 0), (byte)vSkillBase.GetSkillGROUP());

    public void OnAPI_SKILL_EQUIP(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SKILL_RESULT(vRESULT, bERROR, strERROR);

    public void OnAPI_SKILL_LEARN(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SKILL_RESULT(vRESULT, bERROR, strERROR);

    public void OnAPI_SKILL_STATUP(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SKILL_RESULT(vRESULT, bERROR, strERROR);

    public void OnAPI_SKILL_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        int iCode = IsValidReply(vRESULT, bERROR) ? GetResultCode(vRESULT, -1) : -1;
        if (iCode < 0)
        {
            EndSkillCallAsFailed(iCode);
            return;
        }

        Reply(vRESULT, bERROR)
            .TreatAsSuccess(iCode)
            .Apply(vReply =>
            {
                if (m_eSTEP == API_SKILL_EQUIP)
                {
                    OnAPI_SKILL_EQUIP_UPDATE(vReply["table1"]);
                    return;
                }

                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                if (m_eSTEP == API_SKILL_LEARN)
                    OnAPI_SKILL_LEARN_UPDATE(vReply["table2"]);
                else
                    OnAPI_SKILL_STATUP_UPDATE(vReply["table2"]);
            });
    }

    public bool OnAPI_SKILL_EQUIP_UPDATE(JsonNode? vRows) => ApplySkillRows(vRows, static (vOwner, vSkill, vRow) =>
        {
            var eGroup = vSkill.GetSkillGROUP();
            if (eGroup is < KQ_SkillGroup.TakeDown or > KQ_SkillGroup.Linked_Stun)
                return true;

            vOwner.EquipSkillOfGroup(KQ_JSONCtrl.GetBYTE(vRow, "isEquip") == 0 ? null : vSkill, eGroup);
            foreach (var vOther in vOwner.GetBySkillGroups(eGroup))
                vOther.a_IsEquip = vOwner.IsEquippedSkills(vOther);
            return true;
        });

    public bool OnAPI_SKILL_LEARN_UPDATE(JsonNode? vRows) => ApplySkillRows(vRows, static (_, vSkill, vRow) =>
        {
            bool bLearned = KQ_JSONCtrl.GetBYTE(vRow, "isLearn") == 1;
            vSkill.a_IsLearning |= bLearned;
            return bLearned;
        });

    /// <summary>A row names no level: each one is a raise by one.</summary>
    public bool OnAPI_SKILL_STATUP_UPDATE(JsonNode? vRows) => ApplySkillRows(vRows, static (vOwner, vSkill, vRow) =>
        {
            int iIndex = KQ_JSONCtrl.GetINT(vRow, "iStat Index");
            if (vSkill.a_iSkillLevel is not { } vLevels || (uint)iIndex >= vLevels.Length)
                return false;

            vLevels[iIndex]++;
            vSkill.UpdateSTATs();
            vOwner.UpdateSTATs();
            return true;
        });

    private IEnumerator SkillUpdate(STEP eSTEP, params object?[] vValues) =>
        APIUpdate(
            eSTEP,
            CompletionOf(eSTEP),
            [m_strGameDB, Device.Current.Id, m_lSerialNO, GetCharacterDB()?.a_lSerialNO ?? 0, .. vValues]
        );

    private bool ApplySkillRows(JsonNode? vRows, Func<KQ_CharacterDB, KQ_CharSkillBase, JsonNode, bool> onApply) =>
        PassOrRetry(
            vRows is { Count: > 0 }
                && vRows.All(vRow =>
                    FindOwner(vRow) is { } vOwner
                    && vOwner.a_lSerialNO == KQ_JSONCtrl.GetLONG(vRow, "CharNO")
                    && vOwner.FindSKILL(KQ_JSONCtrl.GetINT(vRow, "SkillID")) is KQ_CharSkillBase vSkill
                    && onApply(vOwner, vSkill, vRow)
                ),
            API_BEGIN_UPDATE
        );

    // The call ends here and not by a button, so that nothing depends on how the box goes away.
    private void EndSkillCallAsFailed(int iCode)
    {
        string? strReason = iCode switch
        {
            SkillErrorCode.HighestLevel => "text_key_ui_max_level_info",
            SkillErrorCode.LacksGold => "text_key_ui_gold_shortage",
            SkillErrorCode.LacksOdin => "text_key_ui_odin_shortage",
            _ => null,
        };
        m_bAPIResultFail = true;
        m_bDBSync &= strReason != null;
        ResetStepSkip();

        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        string strMSG = Localization.Get(strReason ?? "text_key_error_connect_instability");
        Callback?[] vFailed =
        [
            CreateEventDelegate(vScreen as KQ_SkillUI, nameof(KQ_SkillUI.OnAPI_SKILL_UPDATE_FAILED)),
        ];
        Callback?[] vToShop = [CreateEventDelegate(vScreen as KQ_SkillUI, nameof(KQ_SkillUI.OpenShopOdin))];
        Sounds.Play("ui_error");
        if (iCode == SkillErrorCode.LacksOdin)
        {
            vScreen?.MessageBox(
                KQ_MBType.TwoButton,
                strMSG,
                [m_strOkKEY, "text_key_ui_cancel"],
                [vToShop, vFailed, vFailed],
                true
            );
        }
        else
        {
            vScreen?.MessageBox(KQ_MBType.OneButton, strMSG, [m_strOkKEY], [vFailed, vFailed], true);
        }
    }
}
