namespace Orvane.Game;

/// <summary>What the inventory needs to know about the open panel of the smithy.</summary>
public interface ISmithyPanel
{
    /// <summary>
    /// Gold that the work costs with the current settings. It is 0 for a fast level-up, which costs odin, and for
    /// reinforcing, which checks its price itself.
    /// </summary>
    int GoldNeeded => 0;

    /// <summary>Odin that the work costs with the current settings.</summary>
    int OdinNeeded => 0;

    /// <summary>Number of halcons that the work costs. They must have the element of the target item.</summary>
    int StonesNeeded => 0;

    /// <summary>Called if the player has not enough odin. The next attempt then costs gold instead.</summary>
    void UseGoldInstead() { }

    /// <summary>Called when the work is done and the missions are saved. Shows the result.</summary>
    void PlayResult();
}

// Larger inventories, and what happens before and after the smithy's work: the price is checked, and missions are
// saved.
public partial class KQ_InventoryUI
{
    private ISmithyPanel? CurrentSmithyPanel => FindSmithyPanel(GetPanelType(m_eInvenType));

    /// <summary>Called by the button that extends the inventory. Asks whether to pay the price.</summary>
    public void OnInventoryLevelup()
    {
        if (a_vCharacterDB is not { } vDB)
            return;

        bool isLargest = vDB.a_iInvenNeedOdin < 1;
        if (isLargest)
        {
            ShowMessage(Localization.Get("text_key_ui_inven_levelup_error_max"));
        }
        else if (IsLowOdin(vDB.a_iInvenNeedOdin))
        {
            OnPopupLowOdin();
        }
        else
        {
            InventoryMessageBox(
                Localization.Format("text_key_ui_inven_levelup", vDB.a_iInvenNeedOdin, vDB.a_iInvenNextCount),
                CreateEventDelegate(this, nameof(OnInvenLevelupAPI))
            );
        }
    }

    public void OnInvenLevelupAPI() =>
        Start(Account.DoAPI_INVEN_LEVELUP(CreateEventDelegate(this, nameof(OnInvenLevelupAPIComplete))));

    public void OnInvenLevelupAPIComplete()
    {
        Sounds.Play("ui_reward");
        ResetInvenCount();
        ShowMessage(Localization.Format("text_key_ui_inven_levelup_complete", a_vCharacterDB?.a_iInvenCountMAX ?? 0));
    }

    /// <summary>Returns true if the player has less odin than this.</summary>
    public bool IsLowOdin(int iAmount) => Account.a_lOdin < iAmount;

    /// <summary>Returns true if the player has not enough gold for the current work of the smithy.</summary>
    public bool IsLowGold() => Account.a_lGold < CurrentSmithyPanel?.GoldNeeded;

    /// <summary>Returns true if the player has not enough halcons for the current work of the smithy.</summary>
    public bool IsLowResource()
    {
        if (m_vTargetItem == null || CurrentSmithyPanel is not { } vPanel)
            return false;

        var eElement = m_vTargetItem.GetElementType(bCostumeApplied: false);
        return Account.GetElementalHalcon(eElement) < vPanel.StonesNeeded;
    }

    /// <summary>
    /// Called before the smithy's work starts. Shows a message if something is missing, or if a material is valuable.
    /// If odin is missing, the next attempt costs gold instead.
    /// </summary>
    /// <returns>True if a message was shown. The work must not start then.</returns>
    public bool IsPopup()
    {
        if (IsLowGold())
            OnPopupLowGold();
        else if (CurrentSmithyPanel is { } vPanel && IsLowOdin(vPanel.OdinNeeded))
            TellAndSwitchToGold(vPanel);
        else if (IsLowResource())
            OnPopupLowResource();
        else if (IsGrowItemRare())
            OnPopupRareItem();
        else
            return false;

        return true;
    }

    /// <summary>Tells the player that they lack odin. If they try again, the work costs gold.</summary>
    private void TellAndSwitchToGold(ISmithyPanel vPanel)
    {
        vPanel.UseGoldInstead();
        OnPopupLowOdin();
    }

    public void OnPopupLowGold() =>
        ShowShortage("text_key_ui_gold_shortage", KQ_ShopTabType.upgrade_stone, bOfferShop: false);

    public void OnPopupLowOdin() => ShowShortage("text_key_ui_odin_shortage", KQ_ShopTabType.jewel, bOfferShop: true);

    public void OnPopupLowResource() =>
        ShowShortage("text_key_ui_elemental_shortage", KQ_ShopTabType.package, bOfferShop: true);

    public void OnPopupGoShop() => KQ_ResMGR.a_inst.LoadScene("ui_scene_shop");

    /// <summary>
    /// Saves what missions have counted during a sale or the smithy's work, and then shows the result.
    /// </summary>
    /// <param name="eType">The panel that started the work. If the player has left it, no result is shown.</param>
    public IEnumerator OnAPI_MISSION_UPDATE(KQ_InventoryTabType eType)
    {
        yield return Account.DoAPI_MISSIONS_UPDATE(onFinish: null);
        if (eType == KQ_InventoryTabType.sell_all)
            OnAPIItemSellComplete();
        else if (eType == GetPanelType(m_eInvenType))
            CurrentSmithyPanel?.PlayResult();
    }

    private ISmithyPanel? FindSmithyPanel(KQ_InventoryTabType eType) =>
        GetInventoryTabList(eType)?.FindAll<Component>(alsoInactive: true).OfType<ISmithyPanel>().FirstOrDefault();

    /// <summary>Tells the player what is missing.</summary>
    /// <param name="eTab">The tab that the shop shows when it opens next.</param>
    /// <param name="bOfferShop">True to open the shop when the player clicks OK.</param>
    private void ShowShortage(string strKEY, KQ_ShopTabType eTab, bool bOfferShop)
    {
        var onConfirm = bOfferShop ? CreateEventDelegate(this, nameof(OnPopupGoShop)) : null;
        InventoryMessageBox(Localization.Get(strKEY), onConfirm);
        KQ_ShopMGR.a_inst.a_eShopCallTabType = eTab;
    }
}
