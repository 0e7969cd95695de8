namespace Orvane.Game;

// The tab of the inventory that lists costumes.
public partial class KQ_InventoryUI
{
    /// <summary>Tells the player to choose an item or a costume, which depends on the tab.</summary>
    [Needed]
    public LocalizedLabel m_vChooseHint = null!;

    protected override KQ_CharacterCtrl? ShownFigure => m_vMainChar;

    protected override string EmptyCostumesKey => "text_key_ui_costume_none_in_bag";

    protected override void RedrawHero()
    {
        InitEquipSlot();
        ResetChemistrySet();
        InitCharInfo();
        ResetCharacterInfo();
    }

    protected override void ShowCharacterSheet(bool bShown)
    {
        if (bShown)
            OnShowOnlyDetailInfo();
        else
            OnCloseCharacterDetailInfo();
    }

    /// <summary>Fills the list at once, unlike that of items, which takes several frames.</summary>
    private IEnumerator FillCostumeList()
    {
        ResetGridOffset(KQ_CostumeSortType.Descending);
        yield break;
    }

    private void CloseCostumeDetail() => CostumeDetailInfoClose(FindCostumePopup<KQ_CostumeDetailInfoCtrl>()?.Owner);
}
