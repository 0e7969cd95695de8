namespace Orvane.Game;

// The inventory's costume tab.
public partial class KQ_InventoryUI
{
    /// <summary>What the idle column asks for, which depends on the tab.</summary>
    [Needed]
    public LocalizedLabel m_vChooseHint = null!;

    protected override KQ_CharacterCtrl? Wearer => m_vMainChar;

    protected override string EmptyCostumesKey => "text_key_ui_costume_none_in_bag";

    public override void CostumeSelectNotify(KQ_CostumeItem? vItem)
    {
        CloseItemPopups();
        base.CostumeSelectNotify(vItem);
    }

    protected override void RedrawWearer()
    {
        InitEquipSlot();
        ResetChemistrySet();
        InitCharInfo();
        ResetCharacterInfo();
    }

    protected override void ShowWearerSheet(bool bShown)
    {
        if (bShown)
            OnShowOnlyDetailInfo();
        else
            OnCloseCharacterDetailInfo();
    }

    private IEnumerator FillCostumeList()
    {
        ResetGridOffset(KQ_CostumeSortType.Descending);
        yield break;
    }

    private void CloseCostumeDetail() => CostumeDetailInfoClose(PopupOf<KQ_CostumeDetailInfoCtrl>()?.Owner);
}
