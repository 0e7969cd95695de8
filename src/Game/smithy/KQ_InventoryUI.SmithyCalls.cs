using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Game;

// The work of the smithy, from the start button to the result. The input is off from the web call until the result is
// shown.
public partial class KQ_InventoryUI
{
    /// <summary>Factor of the grade in the number that stands for a grade and a level.</summary>
    private const int GradeFactor = 1000;

    private IEnumerable<KQ_ItemResultCtrl> ResultWindows
    {
        get
        {
            KQ_ItemResultCtrl?[] vWindows =
            [
                GetResultWindow(KQ_PopupDetailType.result),
                GetResultWindow(KQ_PopupDetailType.transcend),
            ];
            return vWindows.OfType<KQ_ItemResultCtrl>();
        }
    }

    /// <summary>The window that contains the result of the last work, or null.</summary>
    private KQ_ItemResultCtrl? FilledResult => ResultWindows.FirstOrDefault(vWindow => vWindow.a_vAfterItem != null);

    /// <summary>
    /// Asks whether to level up the item. Warns the player if a material is better than their equipped item.
    /// </summary>
    public void OnItemGrowthStartBtnClick()
    {
        if (GrowPanel is not { a_vGrowItemList.Count: > 0 } vPanel)
            return;

        var strQuestion = Localization.Get("text_key_ui_ask_do_upgrade");
        AskAboutGrowth(SmithyTexts.AskAboutLoss(vPanel.Materials, strQuestion), nameof(StartGrowth));
    }

    /// <summary>Asks whether to level up the item for odin instead of gold.</summary>
    public void OnFastGrowth()
    {
        if (GrowPanel is not { a_vGrowItemList.Count: > 0 } vPanel)
            return;

        var strPrice = SmithyTexts.FormatAmount(vPanel.a_iRequireGrowCash);
        var strQuestion = Localization.Get("text_key_ui_rapid_growth_use_odin").Replace("%1", strPrice);
        AskAboutGrowth(strQuestion, nameof(OnFastGrowthOK));
    }

    /// <summary>Asks the next question. Costs nothing yet.</summary>
    public void OnFastGrowthOK()
    {
        GrowPanel?.a_bFastGrowth = true;
        OnItemGrowthStartBtnClick();
    }

    /// <summary>Levels up the item, unless the player cannot pay or has to answer another question.</summary>
    public void StartGrowth()
    {
        if (!IsPopup())
            DoAPI_ITEM_GROW(bTutorial: false);
    }

    /// <summary>Returns true if one of the materials has a higher grade than the item that is levelled up.</summary>
    public bool IsGrowItemRare()
    {
        if (m_eInvenType != KQ_InventoryType.grow || GrowPanel == null)
            return false;

        return GrowPanel.Materials.Any(vMaterial => vMaterial.a_eGrade > m_vTargetItem?.a_eGrade);
    }

    /// <summary>Asks whether to use a material that has a higher grade than the item.</summary>
    public void OnPopupRareItem() =>
        AskAboutGrowth(Localization.Get("text_key_ui_rare_material"), nameof(OnPopupRareItemOK));

    public void OnPopupRareItemOK() => DoAPI_ITEM_GROW(bTutorial: false);

    public void OnTutorialItemGrow() => DoAPI_ITEM_GROW(bTutorial: true);

    /// <summary>Levels up the selected item with the selected materials.</summary>
    /// <param name="bTutorial">True for the level-up that is free in the tutorial.</param>
    public void DoAPI_ITEM_GROW(bool bTutorial)
    {
        if (m_eInvenType != KQ_InventoryType.grow || m_vTargetItem == null)
            return;

        if (GrowPanel is not { a_vGrowItemList.Count: > 0 } vPanel)
            return;

        var vSerials = new long[Growth.MaxMaterials];
        for (var i = 0; i < vPanel.a_vGrowItemList.Count; i++)
            vSerials[i] = vPanel.a_vGrowItemList[i].a_vItem?.a_lGUID ?? 0;

        // Fast growth costs odin instead of gold.
        var vCall = Account.DoAPI_ITEM_GROW(
            bCash: vPanel.a_bFastGrowth,
            bTutorial,
            m_vTargetItem.a_lGUID,
            vPanel.a_vGrowItemList.Count,
            vSerials
        );
        StartWithInputLocked(SendGrowth(vCall));
    }

    public void OnItemMixStartBtnClick()
    {
        if (MixPanel?.SelectedMaterial != null && !IsPopup())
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
        if (TranscendPanel?.SelectedMaterial != null && !IsPopup())
            DoAPI_ITEM_TRANS();
    }

    public void DoAPI_ITEM_TRANS()
    {
        if (m_vTargetItem != null && TranscendPanel?.a_vMatItem is { } vMaterial)
            StartWithInputLocked(Account.DoAPI_ITEM_TRANS(m_vTargetItem.a_lGUID, vMaterial.a_lGUID));
    }

    // The account calls the following methods when the service has done the work.

    public void OnAPI_ITEM_GROW_COMPLETE()
    {
        if (GrowPanel is not { a_vItem: { } vItem })
            return;

        KQ_MissionMGR.a_inst.AddMissionValue(
            new() { [gear_levelup] = 1, [KQ_MissionMGR.LevelConditionOf(vItem)] = vItem.a_iUpgrade }
        );
        SaveMissionsAndShowResult(KQ_InventoryTabType.grow);
    }

    public void OnAPI_ITEM_MIX_COMPLETE() => SaveMissionsAndShowResult(KQ_InventoryTabType.mix);

    public void OnAPI_ITEM_ADVANCE_COMPLETE() => SaveMissionsAndShowResult(KQ_InventoryTabType.advancement);

    public void OnAPI_ITEM_TRANS_COMPLETE() => SaveMissionsAndShowResult(KQ_InventoryTabType.transcend);

    /// <summary>
    /// Shows the result of a reinforcement. Before it appears, numbers fly over the screen. The result of "Reforge",
    /// with which an item gains or loses steps at random, appears at once.
    /// </summary>
    /// <param name="iChange">Number of steps that the item has gained. Negative if it has lost steps.</param>
    public void CompleteReinforceUI(int iChange)
    {
        if (m_eInvenType != KQ_InventoryType.reinforce || ReinforcePanel is not { a_vItem: { } vItem } vPanel)
            return;

        // The popup with the result switches the input on again when it closes.
        OnDisableUICamera();

        var isReforge = vPanel.a_eCostType == KQ_ReinforceCostType.back;
        if (isReforge)
        {
            vPanel.ResetINFO(bEffect: true, iChange);
            if (iChange > 0)
                KQ_ReinforceDirectCtrl.AnnounceInChat(vItem);

            return;
        }

        var isPremium = vPanel.a_eCostType == KQ_ReinforceCostType.premium;
        a_vReinforceDirectCtrl = AddPopup<KQ_ReinforceDirectCtrl>(KQ_Constant.m_strReinforceDirectPopupUI);
        a_vReinforceDirectCtrl?.ResetCtrl(vPanel, iChange, isPremium);
    }

    /// <summary>Called when the service has tried to move an option.</summary>
    /// <param name="iResult">The result code, see <see cref="OptionTransferResult"/>.</param>
    public void ReceiveOptionChangeResult(int iResult, KQ_GearItem? vITEM)
    {
        if (vITEM != null && m_eInvenType == KQ_InventoryType.option_change)
            OptionPanel?.MoveResult(iResult, vITEM);
    }

    /// <summary>
    /// Fills the result window, which <see cref="ShowItemResult"/> shows later. Announces a new level or grade in the
    /// chat.
    /// </summary>
    /// <param name="vItem">The item before the work, which is a copy.</param>
    /// <param name="vAfterItem">The item after the work.</param>
    /// <param name="bMixCheck">
    /// True to compare the item before and after the work, false to show only the result.
    /// </param>
    /// <param name="eType">The window to fill.</param>
    public void OnItemResultPopup(KQ_GearItem? vItem, KQ_GearItem? vAfterItem, bool bMixCheck, KQ_PopupDetailType eType)
    {
        if (vItem == null || vAfterItem == null || GetResultWindow(eType) is not { } vWindow)
            return;

        vWindow.a_vItem = vItem;
        vWindow.a_vAfterItem = vAfterItem;
        vWindow.ResetINFO(bMixCheck);

        if (vItem.a_iUpgrade != vAfterItem.a_iUpgrade)
            AnnounceLevel(vAfterItem);

        if (vItem.a_eGrade != vAfterItem.a_eGrade)
            AnnounceGrade(vAfterItem);
    }

    private static void AnnounceLevel(KQ_GearItem vItem)
    {
        // Which levels are worth an announcement depends on the grade. So the table has both in one number.
        var iGradeAndLevel = vItem.a_iUpgrade + (int)vItem.a_eGrade * GradeFactor;
        KQ_ChatCtrl.CheckShowoff(SHOW_TYPE.Item, SHOW_KIND.Level, SHOW_ACTION_TYPE.None, iGradeAndLevel, vItem);
    }

    private static void AnnounceGrade(KQ_GearItem vItem) =>
        KQ_ChatCtrl.CheckShowoff(
            SHOW_TYPE.Item,
            SHOW_KIND.Grade,
            SHOW_ACTION_TYPE.Advancement,
            (int)vItem.a_eGrade,
            vItem
        );

    /// <summary>Called when the animation of the work has ended. Opens the result window.</summary>
    public void ShowItemResult()
    {
        OnEnableUICamera();
        FilledResult?.m_vView.Present();
    }

    /// <summary>
    /// Called when the player closes the result window. After a level-up, the panel stays open if the item can be
    /// levelled up again.
    /// </summary>
    public void OnCloseItemResultPopup()
    {
        var vItem = FilledResult?.a_vAfterItem;
        HideItemResults();
        m_eTabType = TabOf(vItem) ?? m_eTabType;
        if (vItem == null || m_eInvenType != KQ_InventoryType.grow || !Growth.CanGrow(vItem))
        {
            OnReturnInventoryEquip();
            return;
        }

        // The panel is still open. It shows the item's new level, and the list shows which materials are left.
        GrowPanel!.a_vItem = vItem;
        Start(InitScrollView(CreateEventDelegate(this, nameof(SetInitialFocus))));
    }

    /// <summary>Closes the result of combining two items, and moves the keyboard focus to the new item.</summary>
    public void OnCloseMixResultPopup()
    {
        MixPanel?.m_vMixResultCtrl.OrNull()?.Owner.SetActive(false);
        m_vTargetItem = Account.GetItem(KQ_MixItemCtrl.a_lResultNewSerialNo) as KQ_GearItem ?? m_vTargetItem;
        OnReturnInventoryEquip();
    }

    /// <summary>Closes the result of moving an option, and lets the player choose two items again.</summary>
    public void OnCloseOptionChangeResult()
    {
        GetInventoryObject(KQ_InventoryObjectType.ui_inventory_option_change_result)?.SetActive(false);
        if (m_eInvenType != KQ_InventoryType.option_change)
            return;

        var lChangedItem = OptionPanel?.a_vResultDATA.a_vITEM?.a_lGUID ?? 0;
        OpenOptionChange(onFinish: CreateEventDelegate(this, nameof(FocusItem), lChangedItem));
    }

    private KQ_ItemResultCtrl? GetResultWindow(KQ_PopupDetailType eType) =>
        GetPopupDetail(eType)?.Get<KQ_ItemResultCtrl>().OrNull();

    private void HideItemResults()
    {
        foreach (var vWindow in ResultWindows)
        {
            vWindow.a_vItem = null;
            vWindow.a_vAfterItem = null;
            vWindow.Owner.SetActive(false);
        }
    }

    /// <summary>
    /// Asks a question about levelling up the item. If the answer is no, the next level-up costs gold again, even if
    /// the player has chosen odin before.
    /// </summary>
    /// <param name="strOnConfirm">Name of the method that runs if the answer is yes.</param>
    private void AskAboutGrowth(string strMSG, string strOnConfirm) =>
        SmithyTexts.Ask(
            strMSG,
            onYes: CreateEventDelegate(this, strOnConfirm),
            onNo: CreateEventDelegate(this, nameof(UseGoldInstead))
        );

    private void UseGoldInstead() => GrowPanel?.a_bFastGrowth = false;

    /// <summary>Sends the call that levels up an item. The player cannot select materials meanwhile.</summary>
    private IEnumerator SendGrowth(IEnumerator vCall)
    {
        OnGrowthCollider(bActive: false);
        yield return vCall;
        OnGrowthCollider(bActive: true);

        // If the player has paid with odin, that was for this level-up only.
        UseGoldInstead();

        // The tutorial lends materials, which are in no inventory and have no serial number. If the call has failed,
        // they must disappear from the panel.
        var hasFailed = Account.m_bAPIResultFail || !Account.a_bDBSync;
        if (hasFailed && GrowPanel?.Materials.Any(vItem => vItem.a_lGUID == 0) == true)
            GrowPanel.DeselectMaterials();
    }

    /// <summary>
    /// Saves the progress of missions, and then shows the result. If the player has left the panel meanwhile, the
    /// result is not shown.
    /// </summary>
    private void SaveMissionsAndShowResult(KQ_InventoryTabType ePanel)
    {
        KQ_MissionMGR.a_inst.ProgressMission();
        if (GetPanelType(m_eInvenType) != ePanel)
            return;

        OnDisableUICamera();
        Start(OnAPI_MISSION_UPDATE(ePanel));
    }
}
