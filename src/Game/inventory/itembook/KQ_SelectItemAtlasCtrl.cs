namespace Orvane.Game;

/// <summary>
/// A screen on which the player selects an ancient set from three lists: its category, its group within the category,
/// and its variant.
/// </summary>
public interface ISetPickerScreen
{
    /// <summary>Called when the player has selected an entry of a list.</summary>
    /// <param name="btType">The list: 0 categories, 1 groups, 2 variants.</param>
    /// <param name="iSelect">Index of the entry.</param>
    void ResetSelectEquip(byte btType, int iSelect);

    /// <summary>Returns true if the hero's ancient force belongs to this category.</summary>
    /// <param name="iCategory">Counted from 1.</param>
    bool CheckCurrentAncientCategory(int iCategory) => false;

    /// <summary>Returns true if the hero's ancient force is this group of the selected category.</summary>
    /// <param name="iGroup">Counted from 0.</param>
    bool CheckCurrentAncientGroup(int iGroup) => false;
}

/// <summary>
/// Drop-down list of categories, groups or variants of ancient sets. The current screen, an
/// <see cref="ISetPickerScreen"/>, gets the entry that the player selects.
/// </summary>
public class KQ_SelectItemAtlasCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Common/popup_select_item_category";

    private DropDownList DropDown => Owner.Get<DropDownList>()!;

    /// <summary>Opens a list below a button.</summary>
    /// <param name="strKEYs">Text keys of the entries.</param>
    /// <param name="btType">The list: 0 categories, 1 groups, 2 variants.</param>
    /// <param name="iChosen">Index of the selected entry.</param>
    public static void Open(
        SceneObject? vUnder,
        IReadOnlyList<string> strKEYs,
        byte btType,
        int iChosen,
        string strTemplate = Template
    )
    {
        if (vUnder.OrNull()?.Get<Widget>() is not { } vButton)
            return;

        var vPopup = CurrentScreen?.AddPopup<KQ_SelectItemAtlasCtrl>(strTemplate);
        if (vPopup == null)
            return;

        vPopup.DropDown.PlaceBelow(vButton.ScreenBounds, strKEYs.Count);
        vPopup.Init(strKEYs, btType, iChosen);
    }

    public void Init(IReadOnlyList<string> strKEYs, byte btType, int iChosen) =>
        DropDown.m_vList.Show(strKEYs.Count, (KQ_StatusButtonCtrl vEntry, int i) =>
        {
            vEntry.a_iIndex = i;
            vEntry.a_btType = btType;
            vEntry.a_vParent = Owner;
            vEntry.Owner.Get<Button>()!.Chosen = i == iChosen;
            vEntry.ResetLabel(strKEYs[i]);
            vEntry.CheckAncientICON();
        });
}
