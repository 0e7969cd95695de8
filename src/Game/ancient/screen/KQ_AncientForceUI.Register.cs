namespace Orvane.Game;

// Giving up pieces of the shown set.
public partial class KQ_AncientForceUI
{
    [Needed]
    public ListView m_vCandidates = null!;

    /// <summary>By part, the flash on its slot.</summary>
    public SceneObject[] m_vRegistItemEffect = [];

    /// <summary>Plays with them, and calls <see cref="OnSaveItemEnd"/>.</summary>
    [Needed]
    public SceneObject m_vRegistEffect = null!;

    // Items and not their slots, which the list hands out again as it scrolls.
    private readonly KQ_GearItem?[] m_vSaveReadyItem = new KQ_GearItem?[(int)KQ_EquipPart.count];

    /// <summary>The pieces that the shown set still takes.</summary>
    private IEnumerable<KQ_GearItem> Offerings
    {
        get
        {
            var (vCharacter, vForce) = (Character, ShownForce);
            return vCharacter
                .a_vITEMs.OfType<KQ_GearItem>()
                .Where(vItem =>
                    AncientSets.IsOffering(vCharacter, vItem, vForce.a_iSetGroupID)
                    && !KQ_AncientForce.IsRegPart((KQ_EquipPart)PartOf(vItem), vForce.a_eRegPart)
                );
        }
    }

    /// <summary>Marks a candidate in place of any other of its part, or takes its mark away.</summary>
    public void ResetItemInfo(KQ_ItemCtrl vCtrl)
    {
        if (vCtrl.a_vItem is not KQ_GearItem vItem)
            return;

        m_vSaveReadyItem[PartOf(vItem)] = m_vSaveReadyItem[PartOf(vItem)] == vItem ? null : vItem;
        ShowMarks();
    }

    public void SaveReadyItemClear()
    {
        Array.Clear(m_vSaveReadyItem);
        m_bAutoRot = false;
    }

    public void AncientItemSave()
    {
        if (Array.Exists(m_vSaveReadyItem, vReady => vReady != null))
            AncientMessageBox(Localization.Get("text_key_ui_reg_skill_open_item"), nameof(OnRegistItem));
        else
            AncientMessageBox(Localization.Get("text_key_ui_reg_skill_open_item_shortage"));
    }

    public void OnSaveItemEnd()
    {
        ResetInforMation();
        OnEnableUICamera();
    }

    private static int PartOf(KQ_GearItem vItem) => (int)vItem.a_vItemData!.a_eEquipPartID;

    private static int CompareITEM(KQ_GearItem vOne, KQ_GearItem vTwo) =>
        (PartOf(vOne), vTwo.a_iUpgrade).CompareTo((PartOf(vTwo), vOne.a_iUpgrade)) is not 0 and var iOrder
            ? iOrder
            : KQ_ShiftItemMGR.a_inst.CompareITEM(vTwo, vOne);

    private void ResetInventoryItem()
    {
        var vItems = Offerings.Order(Comparer<KQ_GearItem>.Create(CompareITEM)).ToList();
        Array.Clear(m_vSaveReadyItem);
        m_vAncientForceSkillCtrl.a_bAncentItme = vItems.Count > 0;
        m_vCandidates.Show(vItems, (KQ_ItemCtrl vSlot, KQ_GearItem vItem) => AddItemList(vSlot, vItem));
        m_vCandidates.Scroll.ResetToStart();
    }

    /// <summary>Marks of these what can still be given up.</summary>
    private void MarkAgain(KQ_GearItem?[] vMarked)
    {
        foreach (var vItem in Offerings.Intersect(vMarked.OfType<KQ_GearItem>()))
            m_vSaveReadyItem[PartOf(vItem)] = vItem;
        ShowMarks();
    }

    private void ShowMarks()
    {
        m_vCandidates.Refresh();
        m_vAncientForceSkillCtrl.ResetAncientName(m_vSaveReadyItem.Count(vReady => vReady != null));
        EquipItem();
    }

    private void AddItemList(KQ_ItemCtrl vSlot, KQ_GearItem vItem)
    {
        vSlot.ResetToEmpty();
        vSlot.a_eUIType = KQ_EventUIType.ancientforce;
        vSlot.ResetITEM(vItem, KQ_InventoryIconType.small);
        vSlot.AncientForceEquipItem(m_vSaveReadyItem[PartOf(vItem)] == vItem);
    }

    private void OnRegistItem()
    {
        var eParts = m_vSaveReadyItem
            .OfType<KQ_GearItem>()
            .Aggregate(ShownForce.a_eRegPart, (eSoFar, vItem) =>
                eSoFar | KQ_AncientForce.EquipPartToAncientPartFlag((KQ_EquipPart)PartOf(vItem))
            );
        long[] lSerials = Array.ConvertAll(m_vSaveReadyItem, vItem => vItem?.a_lGUID ?? 0);
        StartWithInputLocked(
            Account.DoAPI_SAVE_ITEM_ANCIENT(
                GetCurrentGroupID(),
                eParts,
                lSerials,
                CreateEventDelegate(this, nameof(ItemRegistCheck))
            )
        );
    }

    private void ItemRegistCheck()
    {
        EquipItem();
        ResetRegistItemEffect();
        PlayRegistItemEffect();
    }

    private void ResetRegistItemEffect() => m_vRegistItemEffect.ShowOnly(-1);

    private void PlayRegistItemEffect()
    {
        foreach (var (i, vItem) in m_vSaveReadyItem.Index())
        {
            if (vItem != null)
                m_vRegistItemEffect[i].SetActive(true);
        }

        PlayLocked(m_vRegistEffect);
    }

    /// <summary>The effect hides itself at its end, and gives the input back.</summary>
    private void PlayLocked(SceneObject vEffect)
    {
        OnDisableUICamera();
        vEffect.SetActive(false);
        vEffect.SetActive(true);
    }

    /// <summary>With an operation it is a question, whose OK runs that.</summary>
    private void AncientMessageBox(string strText, string? strOperation = null)
    {
        if (strOperation == null)
            ShowMessage(strText);
        else
            AskToConfirm(strText, CreateEventDelegate(this, strOperation));
    }
}
