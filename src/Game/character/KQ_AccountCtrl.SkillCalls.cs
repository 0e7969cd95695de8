using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

/// <summary>
/// Error codes with which the service refuses to change a skill. After any other error code, the account is out of
/// sync.
/// </summary>
public static class SkillErrorCode
{
    public const int HighestLevel = -21;
    public const int NotEnoughGold = -19;
    public const int NotEnoughOdin = -18;
}

// Web calls that learn a skill, level it up or equip it.
public partial class KQ_AccountCtrl
{
    // Ways to pay for a skill, as the service knows them.
    public const byte PayGold = 0;
    public const byte PayOdin = 1;

    /// <param name="btUseCost"><see cref="PayGold"/> or <see cref="PayOdin"/>.</param>
    public virtual IEnumerator DoAPI_SKILL_LEARN(KQ_CharSkillBase vSkillBase, byte btUseCost)
    {
        var vRow = vSkillBase.a_vCharSkillData!;
        long lPrice = btUseCost == PayGold ? vRow.a_iUseGoldLearn : vRow.a_iUseOdinLearn;
        return SendSkillUpdate(API_SKILL_LEARN, vRow.a_iID, btUseCost, lPrice);
    }

    /// <summary>Raises one stat of a skill by a level.</summary>
    /// <param name="btStatIndex">Index of the stat among the stats of the skill.</param>
    /// <param name="btCostType"><see cref="PayGold"/> or <see cref="PayOdin"/>.</param>
    /// <param name="bTutorial">True for the level that is free in the tutorial.</param>
    public virtual IEnumerator DoAPI_SKILL_STATUP(
        KQ_CharSkillBase vSkillBase,
        byte btStatIndex,
        byte btCostType,
        bool bTutorial
    )
    {
        var iPrice = bTutorial ? 0 : GetPriceOfNextLevel(vSkillBase, btStatIndex, btCostType);
        return SendSkillUpdate(API_SKILL_STATUP, vSkillBase.a_iID, (int)btStatIndex, btCostType, iPrice);
    }

    /// <param name="isEquip">True to equip the skill, false to remove it from its slot.</param>
    public virtual IEnumerator DoAPI_SKILL_EQUIP(KQ_CharSkillBase vSkillBase, bool isEquip) =>
        SendSkillUpdate(API_SKILL_EQUIP, vSkillBase.a_iID, (byte)(isEquip ? 1 : 0), (byte)vSkillBase.GetSkillGROUP());

    public void OnAPI_SKILL_EQUIP(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SKILL_RESULT(vRESULT, bERROR, strERROR);

    public void OnAPI_SKILL_LEARN(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SKILL_RESULT(vRESULT, bERROR, strERROR);

    public void OnAPI_SKILL_STATUP(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_SKILL_RESULT(vRESULT, bERROR, strERROR);

    /// <summary>
    /// Handles the replies to all three skill calls: updates the skill and what it has cost, or tells the player why
    /// the service has refused.
    /// </summary>
    public void OnAPI_SKILL_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        var iCode = IsValidReply(vRESULT, bERROR) ? GetResultCode(vRESULT) : -1;
        if (iCode < 0)
        {
            EndSkillCallAsFailed(iCode);
            return;
        }

        // Positive result codes are successes, too.
        Reply(vRESULT, bERROR).TreatAsSuccess(iCode).Apply(ApplySkillReply);
    }

    /// <summary>Equips the skills in their slots, or empties the slots, as the service has replied.</summary>
    public bool OnAPI_SKILL_EQUIP_UPDATE(JsonNode? vRows) => ApplySkillRows(vRows, static (vHero, vSkill, vRow) =>
        {
            // Skills of other groups have no slot that the player can change.
            var eGroup = vSkill.GetSkillGROUP();
            if (eGroup is < KQ_SkillGroup.TakeDown or > KQ_SkillGroup.Linked_Stun)
                return true;

            var bEquip = KQ_JSONCtrl.GetBYTE(vRow, "isEquip") != 0;
            vHero.EquipSkillOfGroup(bEquip ? vSkill : null, eGroup);

            // The slot may have contained another skill of the group before.
            foreach (var vGroupSkill in vHero.GetBySkillGroups(eGroup))
                vGroupSkill.a_IsEquip = vHero.IsEquippedSkills(vGroupSkill);

            return true;
        });

    /// <summary>Marks the skills as learned that the service reports as such.</summary>
    public bool OnAPI_SKILL_LEARN_UPDATE(JsonNode? vRows) => ApplySkillRows(vRows, static (_, vSkill, vRow) =>
        {
            var bLearned = KQ_JSONCtrl.GetBYTE(vRow, "isLearn") == 1;
            if (bLearned)
                vSkill.a_IsLearning = true;

            return bLearned;
        });

    /// <summary>
    /// Raises stats of skills. The rows do not contain the new levels: each row raises its stat by one level.
    /// </summary>
    public bool OnAPI_SKILL_STATUP_UPDATE(JsonNode? vRows) => ApplySkillRows(vRows, static (vHero, vSkill, vRow) =>
        {
            var iStatIndex = KQ_JSONCtrl.GetINT(vRow, "iStat Index");
            var vLevels = vSkill.a_iSkillLevel ?? [];
            if (iStatIndex < 0 || iStatIndex >= vLevels.Length)
                return false;

            vLevels[iStatIndex]++;
            vSkill.UpdateSTATs();
            vHero.UpdateSTATs();
            return true;
        });

    private static int GetPriceOfNextLevel(KQ_CharSkillBase vSkill, byte btStatIndex, byte btCostType) =>
        btCostType switch
        {
            PayGold => vSkill.GetNeedGold(btStatIndex),
            PayOdin => vSkill.GetNeedOdin(btStatIndex),
            _ => 0,
        };

    /// <summary>Sends a change of a skill of the selected hero.</summary>
    /// <param name="vValues">The arguments that follow those that all three skill calls have in common.</param>
    private IEnumerator SendSkillUpdate(STEP eSTEP, params object?[] vValues)
    {
        var lHeroSerial = GetCharacterDB()?.a_lSerialNO ?? 0;
        return APIUpdate(
            eSTEP,
            CreateCompletionCallback(eSTEP),
            [m_strGameDB, Device.Current.Id, m_lSerialNO, lHeroSerial, .. vValues]
        );
    }

    /// <summary>
    /// Applies the reply to the last skill call. Learning and levelling up cost something, so the reply then also
    /// contains the player's gold and odin.
    /// </summary>
    private void ApplySkillReply(JsonNode vReply)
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
    }

    /// <summary>
    /// Applies the rows of a reply about skills. If one of them does not fit the account, asks the player whether to
    /// retry.
    /// </summary>
    /// <param name="onRow">Changes the hero's skill as the row says. Returns false if that is not possible.</param>
    private bool ApplySkillRows(JsonNode? vRows, Func<KQ_CharacterDB, KQ_CharSkillBase, JsonNode, bool> onRow) =>
        CheckOrOfferRetry(TryApplySkillRows(vRows, onRow));

    /// <summary>
    /// Applies the rows one after another. Returns false at the first one that does not fit the account.
    /// </summary>
    private bool TryApplySkillRows(JsonNode? vRows, Func<KQ_CharacterDB, KQ_CharSkillBase, JsonNode, bool> onRow)
    {
        if (vRows is not { Count: > 0 })
            return false;

        foreach (var vRow in vRows)
        {
            // The slot may have another hero by now.
            var vHero = FindOwner(vRow);
            if (vHero == null || vHero.a_lSerialNO != KQ_JSONCtrl.GetLONG(vRow, "CharNO"))
                return false;

            if (vHero.FindSKILL(KQ_JSONCtrl.GetINT(vRow, "SkillID")) is not KQ_CharSkillBase vSkill)
                return false;

            var bApplied = onRow(vHero, vSkill, vRow);
            if (!bApplied)
                return false;
        }

        return true;
    }

    /// <summary>
    /// Ends a skill call that the service has refused or not answered, and tells the player why. Without enough odin,
    /// the player can open the shop.
    /// </summary>
    private void EndSkillCallAsFailed(int iCode)
    {
        var strReasonKEY = iCode switch
        {
            SkillErrorCode.HighestLevel => "text_key_ui_max_level_info",
            SkillErrorCode.NotEnoughGold => "text_key_ui_gold_shortage",
            SkillErrorCode.NotEnoughOdin => "text_key_ui_odin_shortage",
            _ => null,
        };

        // After an unknown error, the service may have changed the skill or not. So the account must be loaded again.
        if (strReasonKEY == null)
            m_bDBSync = false;

        // This ends the call at once, because the message box may close without an answer.
        m_bAPIResultFail = true;
        ResetStepSkip();

        Sounds.Play("ui_error");
        var strMessage = Localization.Get(strReasonKEY ?? "text_key_error_connect_instability");
        ShowSkillError(strMessage, bOfferOdin: iCode == SkillErrorCode.NotEnoughOdin);
    }

    /// <summary>
    /// Shows why a skill call has failed. If the skill screen is open, its buttons work again after the answer. On
    /// other screens, the callbacks are null, and the answer only closes the message.
    /// </summary>
    /// <param name="bOfferOdin">True to offer to open the shop for odin.</param>
    private void ShowSkillError(string strMSG, bool bOfferOdin)
    {
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        var vSkillScreen = vScreen as KQ_SkillUI;

        Callback?[] vUnlock = [CreateEventDelegate(vSkillScreen, nameof(KQ_SkillUI.OnAPI_SKILL_UPDATE_FAILED))];

        if (!bOfferOdin)
        {
            // One callback is for the button, and one for closing without an answer.
            vScreen?.MessageBox(KQ_MBType.OneButton, strMSG, [m_strOkKEY], [vUnlock, vUnlock], bTimer: true);
            return;
        }

        // The callbacks are for OK, for Cancel, and for closing without an answer.
        Callback?[] vOpenShop = [CreateEventDelegate(vSkillScreen, nameof(KQ_SkillUI.OpenShopOdin))];
        vScreen?.MessageBox(
            KQ_MBType.TwoButton,
            strMSG,
            [m_strOkKEY, "text_key_ui_cancel"],
            [vOpenShop, vUnlock, vUnlock]
        );
    }
}
