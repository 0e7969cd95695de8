namespace Orvane.Game;

/// <summary>A screen on which a set is picked by category, group and variant.</summary>
public interface ISetPickerScreen
{
    /// <param name="btType">0 category, 1 group, 2 set.</param>
    /// <param name="iSelect">The entry's place in its list.</param>
    void ResetSelectEquip(byte btType, int iSelect);

    bool CheckCurrentAncientCategory(int iCategory) => false;

    bool CheckCurrentAncientGroup(int iGroup) => false;
}

/// <summary>
/// The drop-down of categories, groups or sets. It tells the current <see cref="ISetPickerScreen"/> what was picked.
/// </summary>
public class KQ_SelectItemAtlasCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Common/popup_select_item_category";

    private DropDownList DropDown => Owner.Get<DropDownList>()!;

    public static void Open(
        SceneObject? vUnder,
        IReadOnlyList<string> strKEYs,
        byte btType,
        int iChosen,
        string strTemplate = Template
    )
    {
        if (
            vUnder.OrNull()?.Get<Widget>() is not { } vButton
            || CurrentScreen?.AddPopup<KQ_SelectItemAtlasCtrl>(strTemplate) is not { } vPicker
        )
        {
            return;
        }

        vPicker.DropDown.PlaceBelow(vButton.ScreenBounds, strKEYs.Count);
        vPicker.Init(strKEYs, btType, iChosen);
    }

    public void Init(IReadOnlyList<string> strKEYs, byte btType, int iChosen) =>
        DropDown.m_vList.Show(strKEYs.Count, (KQ_StatusButtonCtrl vEntry, int i) =>
        {
            (vEntry.a_iIndex, vEntry.a_btType, vEntry.a_vParent) = (i, btType, Owner);
            vEntry.Owner.Get<Button>()!.Chosen = i == iChosen;
            vEntry.ResetLabel(strKEYs[i]);
            vEntry.CheckAncientICON();
        });
}
