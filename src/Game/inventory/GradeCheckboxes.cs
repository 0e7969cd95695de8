namespace Orvane.Game;

/// <summary>The boxes that choose whole grades from the list of items, by grade.</summary>
internal static class GradeCheckboxes
{
    public static List<KQ_ItemCtrl> SlotsOf(int iGrade) =>
        KQ_InventoryUI.Current?.a_vTabItemList.FindAll(vSlot => (int?)vSlot.a_vItem?.a_eGrade == iGrade) ?? [];

    /// <summary>Whoever gives items away begins with the least that he has.</summary>
    public static void Begin(Button[] vBoxes) =>
        FocusOrder.MoveFocusTo(
            vBoxes[Enumerable.Range(0, vBoxes.Length).FirstOrDefault(iGrade => SlotsOf(iGrade).Count > 0)].Owner
        );

    /// <summary>
    /// The grade that the player has ticked, be it for another tab's items, or whose tick he has taken away.
    /// </summary>
    public static int? Flip(Button[] vBoxes, SceneObject? vClicked)
    {
        if (Array.FindIndex(vBoxes, vBox => vBox.Owner == vClicked) is not (>= 0 and var iGrade))
            return null;

        vBoxes[iGrade].Chosen ^= true;
        return iGrade;
    }
}
