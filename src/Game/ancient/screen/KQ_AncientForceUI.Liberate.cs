namespace Orvane.Game;

// Liberating a set, opening a passive, and changing the applied set.
public partial class KQ_AncientForceUI
{
    /// <summary>Each calls the operation that ends it.</summary>
    [Needed]
    public SceneObject m_vLiberateEffect = null!,
        m_vPassiveEffect = null!,
        m_vFinalEffect = null!;

    private static KQ_MissionMGR Missions => KQ_MissionMGR.a_inst;

    /// <summary>Opens what the page offers, or strengthens it if it is open.</summary>
    public void OnClickSpiritSkill()
    {
        bool bActive = m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_active;
        if (bActive ? ShownForce.a_bLiberate : Character.IsAncientPassive(ShownPassive))
            m_vAncientForceSkillCtrl.AncientSkillUpgrade();
        else if (bActive)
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

    public void OnAPI_SKILL_STATUP_COMPLETE() => m_vAncientForceSkillCtrl.OnAPI_SKILL_STATUP_COMPLETE();

    public void OnAncientForceChange()
    {
        if (CheckInfluence(m_eCurrentCategory, false) >= 0)
        {
            MessageBox(KQ_MBType.OneButton, Localization.Get("text_key_ui_ancient_set_aready"), null, bTimer: true);
        }
        else if (Account.a_lAncientTicket > 0)
        {
            AncientMessageBox(Localization.Get("text_key_ui_change_ancient_ask"), nameof(AncientForceChangeCheck));
        }
        else
        {
            AncientMessageBox(
                Localization.Get("text_key_ui_ancient_change_ticket_shortage"),
                nameof(OpenShopAncientTicket)
            );
        }
    }

    private static string SkillName(int iPanelID) =>
        Localization.Get(KQ_AncientForceSkillCtrl.GetSkillNameKey(iPanelID));

    private static string OpeningQuestion(int iPanelID) =>
        Localization.Format(
            "text_key_ui_ancient_skill_liberate",
            SkillName(iPanelID),
            AncientSets.FindLiberationCosts(iPanelID)?.a_lLiberateCost
        );

    /// <summary>The pieces that were collected for the former set do not count for the new one.</summary>
    private static void RestartCollecting()
    {
        var vOpen = Missions
            .Missions.Where(vMission =>
                !vMission.a_bRewarded && AncientSets.CollectsPieces(vMission.a_vMissionData, Account.a_btSlotIndex)
            )
            .ToList();
        foreach (var vMission in vOpen)
        {
            (vMission.a_bUpdate, vMission.a_bComplete) = (true, false);
            vMission.a_vProgressCondition?.a_iProgressValue = 0;
        }

        if (vOpen.Count > 0)
            Account.Start(Account.DoAPI_MISSIONS_UPDATE(null));
    }

    private bool CanPay(int iPanelID)
    {
        bool bEnough = Account.a_lGold >= AncientSets.FindLiberationCosts(iPanelID)?.a_lLiberateCost;
        if (!bEnough)
            AncientMessageBox(Localization.Get("text_key_ui_gold_shortage"));

        return bEnough;
    }

    private void SkillOpenCheck() => AncientMessageBox(OpeningQuestion(GetCurrentGroupID()), nameof(SkillOpen));

    private void SkillOpen()
    {
        int iGroupID = GetCurrentGroupID();
        if (ShownForce.a_bLiberate)
        {
            AncientMessageBox(Localization.Format("text_key_ui_ancient_already_open_skill", SkillName(iGroupID)));
        }
        else if (!ShownForce.CanBeLiberated())
        {
            AncientMessageBox(Localization.Format("text_key_ui_ancient_active_skill_not_item", SkillName(iGroupID)));
        }
        else if (CanPay(iGroupID))
        {
            StartWithInputLocked(
                Account.DoAPI_SAVE_LIBERATE_ANCIENT(iGroupID, CreateEventDelegate(this, nameof(LiberateNext)))
            );
        }
    }

    private void LiberateNext()
    {
        EquipItem();
        OnLiberateEffect();
    }

    private void OnLiberateEffect() => PlayLocked(m_vLiberateEffect);

    private void AncientPassiveOpen()
    {
        int iPassive = (int)ShownPassive;
        if (!Character.CanOpenAncientPassive(ShownPassive))
        {
            AncientMessageBox(KQ_AncientForceSkillCtrl.NotReadyText(ShownPassive));
        }
        else if (CanPay(iPassive))
        {
            AncientMessageBox(
                OpeningQuestion(iPassive),
                ShownPassive == KQ_InfluenceType.Final
                    ? nameof(OnAncientFinalPassiveOpen)
                    : nameof(OnAncientCategoryPassiveOpen)
            );
        }
    }

    private void OnAncientCategoryPassiveOpen() =>
        SendPassive(
            m_eCurrentCategory,
            AncientSets.IDsOf(Character, m_eCurrentCategory),
            nameof(CheckCategoryPassiveOpen)
        );

    private void OnAncientFinalPassiveOpen() =>
        SendPassive(KQ_InfluenceType.Final, new int[AncientSets.InACategory], nameof(CheckFinalPassiveOpen));

    private void SendPassive(KQ_InfluenceType ePassive, int[] iGroupIDs, string strResponse) =>
        StartWithInputLocked(
            Account.DoAPI_SAVE_PASSIVE_ANCIENT(
                Character.a_eAncientPassive | Character.AncientPassiveFlag(ePassive),
                iGroupIDs,
                ePassive,
                CreateEventDelegate(this, strResponse)
            )
        );

    private void CheckCategoryPassiveOpen() => PlayOnMap(m_vPassiveEffect, m_eCurrentCategory);

    private void CheckFinalPassiveOpen() => PlayOnMap(m_vFinalEffect, KQ_InfluenceType.Final);

    private void PlayOnMap(SceneObject vEffect, KQ_InfluenceType ePassive)
    {
        vEffect.Position = m_vMap.GlowTowards(ePassive);
        PlayLocked(vEffect);
    }

    private void AncientForceChangeCheck() =>
        StartWithInputLocked(
            Account.DoAPI_SAVE_CHAR_ANCIENT(
                GetCurrentGroupID(),
                true,
                CreateEventDelegate(this, nameof(ResetAncientForce))
            )
        );

    private void ResetAncientForce()
    {
        Sounds.Play("ui_equip");
        RestartCollecting();
        ResetInforMation();
    }
}
