namespace Orvane.Game;

// Unlocking the skill of a set, unlocking a passive skill, and selecting another set.
public partial class KQ_AncientForceUI
{
    /// <summary>Effect for an unlocked skill. It calls <see cref="OnLiberateEffectEnd"/> when it ends.</summary>
    [Needed]
    public SceneObject m_vLiberateEffect = null!;

    /// <summary>
    /// Effect for the passive skill of a lineage. It calls <see cref="OnCategoryPassiveOpenEnd"/> when it ends.
    /// </summary>
    [Needed]
    public SceneObject m_vPassiveEffect = null!;

    /// <summary>
    /// Effect for the final passive skill. It calls <see cref="OnFinalPassiveOpenEnd"/> when it ends.
    /// </summary>
    [Needed]
    public SceneObject m_vFinalEffect = null!;

    private static KQ_MissionMGR Missions => KQ_MissionMGR.a_inst;

    /// <summary>Called by the button of the skill panel. Unlocks the shown skill, or levels it up.</summary>
    public void OnClickSpiritSkill()
    {
        var isActiveSkill = m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_active;
        var isUnlocked = isActiveSkill ? ShownProgress.a_bLiberate : Hero.IsAncientPassive(ShownPassive);
        if (isUnlocked)
            m_vAncientForceSkillCtrl.AncientSkillUpgrade();
        else if (isActiveSkill)
            SkillOpenCheck();
        else
            AncientPassiveOpen();
    }

    public void OnLiberateEffectEnd()
    {
        ResetInforMation();
        CheckAncientResponse();
    }

    public void OnCategoryPassiveOpenEnd() => OnSkillInfo(KQ_SkillInfoType.skill_category_passive);

    public void OnFinalPassiveOpenEnd() => OnSkillInfo(KQ_SkillInfoType.skill_final_passive);

    /// <summary>Called when the service has levelled up a skill.</summary>
    public void OnAPI_SKILL_STATUP_COMPLETE() => m_vAncientForceSkillCtrl.OnAPI_SKILL_STATUP_COMPLETE();

    /// <summary>Called by the button that selects the shown set. Asks whether to use a ticket for that.</summary>
    public void OnAncientForceChange()
    {
        var isSelected = CheckCurrentAncientGroup(m_iCurrentSelectGroup);
        if (isSelected)
        {
            ShowBriefMessage(Localization.Get("text_key_ui_ancient_set_aready"));
        }
        else if (Account.a_lAncientTicket > 0)
        {
            AncientMessageBox(Localization.Get("text_key_ui_change_ancient_ask"), nameof(AncientForceChangeCheck));
        }
        else
        {
            AncientMessageBox(
                Localization.Get("text_key_ui_ancient_change_ticket_shortage"),
                nameof(OpenShopUpgradeStone)
            );
        }
    }

    // The parameter of the following methods is the id of a set, or a KQ_InfluenceType for a passive skill.
    private static string SkillName(int iPanelID) =>
        Localization.Get(KQ_AncientForceSkillCtrl.GetSkillNameKey(iPanelID));

    private static string GetUnlockQuestion(int iPanelID) =>
        Localization.Format(
            "text_key_ui_ancient_skill_liberate",
            SkillName(iPanelID),
            AncientSets.FindLiberationCosts(iPanelID)?.a_lLiberateCost
        );

    /// <summary>
    /// Sets the hero's missions back that count the registered items of the selected set, because those of the old set
    /// do not count for the new one.
    /// </summary>
    private static void ResetCollectingMissions()
    {
        var hasReset = false;
        foreach (var vMission in Missions.Missions)
        {
            var isAffected = AncientSets.CountsRegisteredItems(vMission.a_vMissionData, iSlot: Account.a_btSlotIndex);
            if (vMission.a_bRewarded || !isAffected)
                continue;

            vMission.a_bComplete = false;
            vMission.a_vProgressCondition?.a_iProgressValue = 0;

            // Send this mission with the next update.
            vMission.a_bUpdate = true;
            hasReset = true;
        }

        if (hasReset)
            Account.Start(Account.DoAPI_MISSIONS_UPDATE(onFinish: null));
    }

    /// <summary>Returns true if the player has enough gold to unlock the skill. Otherwise tells them so.</summary>
    private bool CanPayOrTell(int iPanelID)
    {
        var hasEnoughGold = Account.a_lGold >= AncientSets.FindLiberationCosts(iPanelID)?.a_lLiberateCost;
        if (!hasEnoughGold)
            AncientMessageBox(Localization.Get("text_key_ui_gold_shortage"));

        return hasEnoughGold;
    }

    /// <summary>Asks whether to unlock the skill of the shown set.</summary>
    private void SkillOpenCheck() => AncientMessageBox(GetUnlockQuestion(GetCurrentGroupID()), nameof(SkillOpen));

    /// <summary>Unlocks the skill of the shown set, or tells why that is not possible.</summary>
    private void SkillOpen()
    {
        var iGroupID = GetCurrentGroupID();
        if (ShownProgress.a_bLiberate)
        {
            AncientMessageBox(Localization.Format("text_key_ui_ancient_already_open_skill", SkillName(iGroupID)));
            return;
        }

        if (!ShownProgress.CanBeLiberated())
        {
            AncientMessageBox(Localization.Format("text_key_ui_ancient_active_skill_not_item", SkillName(iGroupID)));
            return;
        }

        if (CanPayOrTell(iGroupID))
        {
            var onUnlocked = CreateEventDelegate(this, nameof(LiberateNext));
            StartWithInputLocked(Account.DoAPI_SAVE_LIBERATE_ANCIENT(iGroupID, onUnlocked));
        }
    }

    /// <summary>Called when the service has unlocked the skill.</summary>
    private void LiberateNext()
    {
        EquipItem();
        OnLiberateEffect();
    }

    private void OnLiberateEffect() => PlayWithInputOff(m_vLiberateEffect);

    /// <summary>Asks whether to unlock the shown passive skill, or tells why that is not possible.</summary>
    private void AncientPassiveOpen()
    {
        if (!Hero.CanOpenAncientPassive(ShownPassive))
        {
            AncientMessageBox(KQ_AncientForceSkillCtrl.GetUnlockConditionText(ShownPassive));
            return;
        }

        // The skills of sets and the passive skills are in the same table of prices.
        var iPassive = (int)ShownPassive;
        if (!CanPayOrTell(iPassive))
            return;

        var isFinal = ShownPassive == KQ_InfluenceType.Final;
        var strOperation = isFinal ? nameof(OnAncientFinalPassiveOpen) : nameof(OnAncientCategoryPassiveOpen);
        AncientMessageBox(GetUnlockQuestion(iPassive), strOperation);
    }

    private void OnAncientCategoryPassiveOpen() =>
        UnlockPassive(
            m_eCurrentCategory,
            AncientSets.GetSetIDs(Hero, m_eCurrentCategory),
            nameof(CheckCategoryPassiveOpen)
        );

    private void OnAncientFinalPassiveOpen() =>
        UnlockPassive(KQ_InfluenceType.Final, new int[AncientSets.SetsPerLineage], nameof(CheckFinalPassiveOpen));

    /// <summary>Unlocks a passive skill.</summary>
    /// <param name="strResponse">Name of the method that runs when the skill is unlocked.</param>
    private void UnlockPassive(KQ_InfluenceType ePassive, int[] iGroupIDs, string strResponse)
    {
        var eUnlocked = Hero.a_eAncientPassive | Hero.AncientPassiveFlag(ePassive);
        var onUnlocked = CreateEventDelegate(this, strResponse);
        StartWithInputLocked(Account.DoAPI_SAVE_PASSIVE_ANCIENT(eUnlocked, iGroupIDs, ePassive, onUnlocked));
    }

    private void CheckCategoryPassiveOpen() => PlayOnMap(m_vPassiveEffect, m_eCurrentCategory);

    private void CheckFinalPassiveOpen() => PlayOnMap(m_vFinalEffect, KQ_InfluenceType.Final);

    /// <summary>Plays an effect at a passive skill on the map.</summary>
    private void PlayOnMap(SceneObject vEffect, KQ_InfluenceType ePassive)
    {
        vEffect.Position = m_vMap.PlayLightsTo(ePassive);
        PlayWithInputOff(vEffect);
    }

    /// <summary>Selects the shown set for the hero, which costs a ticket.</summary>
    private void AncientForceChangeCheck()
    {
        var onSelected = CreateEventDelegate(this, nameof(ResetAncientForce));
        StartWithInputLocked(Account.DoAPI_SAVE_CHAR_ANCIENT(GetCurrentGroupID(), useTicket: true, onSelected));
    }

    /// <summary>Called when the service has selected the set.</summary>
    private void ResetAncientForce()
    {
        Sounds.Play("ui_equip");
        ResetCollectingMissions();
        ResetInforMation();
    }
}
