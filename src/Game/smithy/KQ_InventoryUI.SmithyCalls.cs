using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Game;

// The smith's work from its start button to its result. Input is off from the call until the result is shown.
public partial class KQ_InventoryUI
{
    public void OnItemGrowthStartBtnClick()
    {
        if (GrowPanel is { a_vGrowItemList.Count: > 0 } vPanel)
        {
            string strQuestion = Localization.Get(
                vPanel.RaisesStats ? "text_key_ui_ask_do_upgrade" : "text_key_smith_ask_no_rise"
            );
            AskAboutGrowth(SmithyTexts.AskAboutLoss(vPanel.Materials, strQuestion), nameof(StartGrowth));
        }
    }

    public void OnFastGrowth()
    {
        if (GrowPanel is { a_vGrowItemList.Count: > 0 } vPanel)
        {
            AskAboutGrowth(
                Localization
                    .Get("text_key_ui_rapid_growth_use_odin")
                    .Replace("%1", SmithyTexts.Amount(vPanel.a_iRequireGrowCash)),
                nameof(OnFastGrowthOK)
            );
        }
    }

    public void OnFastGrowthOK()
    {
        GrowPanel?.a_bFastGrowth = true;
        OnItemGrowthStartBtnClick();
    }

    public void StartGrowth()
    {
        if (!IsPopup())
            DoAPI_ITEM_GROW(false);
    }

    public bool IsGrowItemRare() =>
        m_eInvenType == KQ_InventoryType.grow
        && GrowPanel?.Materials.Any(vItem => vItem.a_eGrade > m_vTargetItem?.a_eGrade) == true;

    // Nobody expects a second question where the first has just been.
    public void OnPopupRareItem() =>
        AskAboutGrowth(Localization.Get("text_key_ui_rare_material"), nameof(OnPopupRareItemOK))
            .OrNull()
            ?.Add<MisclickGuard>();

    public void OnPopupRareItemOK() => DoAPI_ITEM_GROW(false);

    public void OnTutorialItemGrow() => DoAPI_ITEM_GROW(true);

    public void DoAPI_ITEM_GROW(bool bTutorial)
    {
        if (
            m_eInvenType != KQ_InventoryType.grow
            || GrowPanel is not { a_vGrowItemList.Count: > 0 } vPanel
            || m_vTargetItem == null
        )
        {
            return;
        }

        long[] vSerials = new long[Growth.MostMaterials];
        foreach (var (i, vSlot) in vPanel.a_vGrowItemList.Index())
            vSerials[i] = vSlot.a_vItem?.a_lGUID ?? 0;
        StartWithInputLocked(
            Grow(
                Account.DoAPI_ITEM_GROW(
                    vPanel.a_bFastGrowth,
                    bTutorial,
                    m_vTargetItem.a_lGUID,
                    vPanel.a_vGrowItemList.Count,
                    vSerials
                )
            )
        );
    }

    public void OnItemMixStartBtnClick()
    {
        if (MixPanel?.Chosen != null && !IsPopup())
            DoAPI_ITEM_MIX();
    }

    public void DoAPI_ITEM_MIX()
    {
        if (m_vTargetItem != null && MixPanel?.a_vMatItem is { } vMaterial)
            StartWithInputLocked(Account.DoAPI_ITEM_MIX(m_vTargetItem.a_lGUID, vMaterial.a_lGUID));
    }

    public void OnItemAdvancementStartBtnClick()
    {
        if (m_vTargetItem != null && AdvancementPanel?.a_iRequireElementalStone >= 0 && !IsPopup())
            StartWithInputLocked(Account.DoAPI_ITEM_ADVANCE(m_vTargetItem.a_lGUID));
    }

    public void OnItemTranscendStartBtnClick()
    {
        if (TranscendPanel?.Chosen != null && !IsPopup())
            DoAPI_ITEM_TRANS();
    }

    public void DoAPI_ITEM_TRANS()
    {
        if (m_vTargetItem != null && TranscendPanel?.a_vMatItem is { } vMaterial)
            StartWithInputLocked(Account.DoAPI_ITEM_TRANS(m_vTargetItem.a_lGUID, vMaterial.a_lGUID));
    }

    public void OnAPI_ITEM_GROW_COMPLETE()
    {
        if (GrowPanel is not { a_vItem: { } vItem })
            return;

        KQ_MissionMGR.a_inst.AddMissionValue(
            new() { [gear_levelup] = 1, [KQ_MissionMGR.LevelConditionOf(vItem)] = vItem.a_iUpgrade }
        );
        Conclude(KQ_InventoryTabType.grow);
    }

    public void OnAPI_ITEM_MIX_COMPLETE() => Conclude(KQ_InventoryTabType.mix);

    public void OnAPI_ITEM_ADVANCE_COMPLETE() => Conclude(KQ_InventoryTabType.advancement);

    public void OnAPI_ITEM_TRANS_COMPLETE() => Conclude(KQ_InventoryTabType.transcend);

    /// <summary>The reply has changed the item's step by so much.</summary>
    public void CompleteReinforceUI(int iChange)
    {
        if (m_eInvenType != KQ_InventoryType.reinforce || ReinforcePanel is not { a_vItem: { } vItem } vPanel)
            return;

        OnDisableUICamera();
        if (vPanel.a_eCostType != KQ_ReinforceCostType.back)
            a_vReinforceDirectCtrl = AddPopup<KQ_ReinforceDirectCtrl>(KQ_Constant.m_strReinforceDirectPopupUI);
        if (a_vReinforceDirectCtrl is { } vNumbers)
        {
            vNumbers.ResetCtrl(vPanel, iChange, vPanel.a_eCostType == KQ_ReinforceCostType.premium);
            return;
        }

        vPanel.ResetINFO(true, iChange);
        if (iChange > 0)
        {
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Item,
                SHOW_KIND.Reinforce_level,
                SHOW_ACTION_TYPE.None,
                vItem.a_iReinforce,
                vItem
            );
        }
    }

    public void ReceiveOptionChangeResult(int iResult, KQ_GearItem? vITEM)
    {
        if (vITEM != null && m_eInvenType == KQ_InventoryType.option_change)
            OptionPanel?.MoveResult(iResult, vITEM);
    }

    /// <summary>Fills a result popup, which stays hidden until <see cref="ShowItemResult"/>.</summary>
    public void OnItemResultPopup(KQ_GearItem? vItem, KQ_GearItem? vAfterItem, bool bMixCheck, KQ_PopupDetailType eType)
    {
        if (vItem == null || vAfterItem == null || ResultOf(eType) is not { } vResult)
            return;

        (vResult.a_vItem, vResult.a_vAfterItem) = (vItem, vAfterItem);
        vResult.ResetINFO(bMixCheck);
        if (vItem.a_iUpgrade != vAfterItem.a_iUpgrade)
        {
            int iGradeAndLevel = vAfterItem.a_iUpgrade + (int)vAfterItem.a_eGrade * 1000;
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Item,
                SHOW_KIND.Level,
                SHOW_ACTION_TYPE.None,
                iGradeAndLevel,
                vAfterItem
            );
        }

        if (vItem.a_eGrade != vAfterItem.a_eGrade)
        {
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Item,
                SHOW_KIND.Grade,
                SHOW_ACTION_TYPE.Advancement,
                (int)vAfterItem.a_eGrade,
                vAfterItem
            );
        }
    }

    public void ShowItemResult()
    {
        OnEnableUICamera();
        FilledResult?.m_vView.Present();
    }

    public void OnCloseItemResultPopup()
    {
        var vAfter = FilledResult?.a_vAfterItem;
        HideItemResults();
        m_eTabType = TabOf(vAfter) ?? m_eTabType;

        // With nothing left to feed, the smith's list would be a dead end.
        if (
            vAfter != null
            && Growth.CanGrow(vAfter)
            && m_eInvenType == KQ_InventoryType.grow
            && ItemsOfTab.Any(vItem => IsListed(KQ_InventoryType.grow, vItem, vAfter))
        )
        {
            GrowPanel!.a_vItem = vAfter;
            Start(InitScrollView(CreateEventDelegate(this, nameof(BeginList))));
        }
        else
        {
            ReturnToBag(nameof(OpenItem));
        }
    }

    public void OnCloseMixResultPopup()
    {
        MixPanel?.m_vMixResultCtrl.OrNull()?.Owner.SetActive(false);
        m_vTargetItem = Account.GetItem(KQ_MixItemCtrl.a_lResultNewSerialNo) as KQ_GearItem ?? m_vTargetItem;
        ReturnToBag(nameof(OpenItem));
    }

    public void OnCloseOptionChangeResult()
    {
        GetInventoryObject(KQ_InventoryObjectType.ui_inventory_option_change_result)?.SetActive(false);
        if (m_eInvenType == KQ_InventoryType.option_change)
        {
            OpenOptionChange(
                CreateEventDelegate(this, nameof(FollowItem), OptionPanel?.a_vResultDATA.a_vITEM?.a_lGUID ?? 0)
            );
        }
    }

    private IEnumerable<KQ_ItemResultCtrl> Results =>
        new[]
        {
            ResultOf(KQ_PopupDetailType.result),
            ResultOf(KQ_PopupDetailType.transcend),
        }.OfType<KQ_ItemResultCtrl>();

    private KQ_ItemResultCtrl? FilledResult => Results.FirstOrDefault(vResult => vResult.a_vAfterItem != null);

    private KQ_ItemResultCtrl? ResultOf(KQ_PopupDetailType eType) =>
        GetPopupDetail(eType)?.Get<KQ_ItemResultCtrl>().OrNull();

    private void HideItemResults()
    {
        foreach (var vResult in Results)
        {
            (vResult.a_vItem, vResult.a_vAfterItem) = (null, null);
            vResult.Owner.SetActive(false);
        }
    }

    // A growth that was meant to be fast and did not happen must not make the gold button spend odin.
    private SceneObject? AskAboutGrowth(string strMSG, string strOnConfirm) =>
        SmithyTexts.Ask(
            strMSG,
            CreateEventDelegate(this, strOnConfirm),
            CreateEventDelegate(this, nameof(GiveUpFastGrowth))
        );

    private void GiveUpFastGrowth() => GrowPanel?.a_bFastGrowth = false;

    private IEnumerator Grow(IEnumerator vCall)
    {
        OnGrowthCollider(false);
        yield return vCall;
        OnGrowthCollider(true);
        GiveUpFastGrowth();

        // The smith takes his scrap back, which nobody owns, if nothing came of the lesson.
        if (
            (Account.m_bAPIResultFail || !Account.a_bDBSync)
            && GrowPanel?.Materials.Any(vItem => vItem.a_lGUID == 0) == true
        )
        {
            GrowPanel.Forget();
        }
    }

    private void Conclude(KQ_InventoryTabType ePanel)
    {
        KQ_MissionMGR.a_inst.ProgressMission();
        if (PanelOf(m_eInvenType) != ePanel)
            return;

        OnDisableUICamera();
        Start(OnAPI_MISSION_UPDATE(ePanel));
    }
}
