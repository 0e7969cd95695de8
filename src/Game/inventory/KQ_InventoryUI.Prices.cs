namespace Orvane.Game;

/// <summary>What the inventory asks of the controller on a smithy mode's panel.</summary>
public interface ISmithyPanel
{
    /// <summary>
    /// What starting costs as things stand. A fast growth costs odin and no gold; reinforcing checks its own price.
    /// </summary>
    int GoldNeeded => 0;

    int OdinNeeded => 0;

    /// <summary>Halcons of the target's element.</summary>
    int StonesNeeded => 0;

    /// <summary>The odin does not suffice, so the next start is an ordinary one.</summary>
    void GiveUpOdin() { }

    /// <summary>
    /// The account has been loaded anew, and the target may have changed. What has been chosen stays.
    /// </summary>
    void Follow();

    /// <summary>The call has been answered and the missions are saved.</summary>
    void PlayResult();
}

// Buying room, and what comes before and after the smith's work: the checks of its price, and saving the missions.
public partial class KQ_InventoryUI
{
    private ISmithyPanel? CurrentSmithyPanel => SmithyPanelOn(PanelOf(m_eInvenType));

    public void OnInventoryLevelup()
    {
        if (a_vCharacterDB is not { } vDB)
            return;

        if (vDB.a_iInvenNeedOdin < 1)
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

    public bool IsLowOdin(int iAmount) => Account.a_lOdin < iAmount;

    public bool IsLowGold() => Account.a_lGold < CurrentSmithyPanel?.GoldNeeded;

    public bool IsLowResource() =>
        m_vTargetItem != null
        && Account.GetElementalHalcon(m_vTargetItem.GetElementType(false)) < CurrentSmithyPanel?.StonesNeeded;

    /// <summary>True when something speaks against starting the smith's work; the player has then been told.</summary>
    public bool IsPopup()
    {
        if (IsLowGold())
        {
            OnPopupLowGold();
        }
        else if (CurrentSmithyPanel is { } vPanel && IsLowOdin(vPanel.OdinNeeded))
        {
            vPanel.GiveUpOdin();
            OnPopupLowOdin();
        }
        else if (IsLowResource())
        {
            OnPopupLowResource();
        }
        else if (IsGrowItemRare())
        {
            OnPopupRareItem();
        }
        else
        {
            return false;
        }

        return true;
    }

    public void OnPopupLowGold() =>
        TellShortage("text_key_ui_gold_shortage", KQ_ShopTabType.upgrade_stone, bToShop: false);

    public void OnPopupLowOdin() => TellShortage("text_key_ui_odin_shortage", KQ_ShopTabType.jewel, bToShop: true);

    public void OnPopupLowResource() =>
        TellShortage("text_key_ui_elemental_shortage", KQ_ShopTabType.package, bToShop: true);

    [Harmless]
    public void OnPopupGoShop() => KQ_ResMGR.a_inst.LoadScene("ui_scene_shop");

    public IEnumerator OnAPI_MISSION_UPDATE(KQ_InventoryTabType eType)
    {
        yield return Account.DoAPI_MISSIONS_UPDATE(null);
        if (eType == KQ_InventoryTabType.sell_all)
            OnAPIItemSellComplete();
        else if (eType == PanelOf(m_eInvenType))
            CurrentSmithyPanel?.PlayResult();
    }

    private ISmithyPanel? SmithyPanelOn(KQ_InventoryTabType eType) =>
        GetInventoryTabList(eType)?.FindAll<Component>(alsoInactive: true).OfType<ISmithyPanel>().FirstOrDefault();

    private void TellShortage(string strKEY, KQ_ShopTabType eTab, bool bToShop)
    {
        InventoryMessageBox(
            Localization.Get(strKEY),
            bToShop ? CreateEventDelegate(this, nameof(OnPopupGoShop)) : null
        );
        KQ_ShopMGR.a_inst.a_eShopCallTabType = eTab;
    }
}
