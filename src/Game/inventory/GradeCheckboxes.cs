namespace Orvane.Game;

/// <summary>
/// Checkboxes that select all items of a grade in the inventory's list, for a sale or as material. There is one box for
/// each grade, and its index is the grade.
/// </summary>
internal static class GradeCheckboxes
{
    /// <summary>Returns the slots of the inventory's list that show an item of a grade.</summary>
    public static List<KQ_ItemCtrl> FindSlotsOfGrade(int iGrade) =>
        KQ_InventoryUI.Current?.a_vTabItemList.FindAll(vSlot => (int?)vSlot.a_vItem?.a_eGrade == iGrade) ?? [];

    /// <summary>
    /// Moves the keyboard focus to the lowest grade that the list has items of. Players usually part with those first.
    /// </summary>
    public static void FocusLowestGrade(Button[] vBoxes)
    {
        int iLowestGrade = Enumerable
            .Range(0, vBoxes.Length)
            .FirstOrDefault(iGrade => FindSlotsOfGrade(iGrade).Count > 0);
        FocusOrder.MoveFocusTo(vBoxes[iLowestGrade].Owner);
    }

    /// <summary>Ticks or unticks the box that the player has clicked.</summary>
    /// <returns>The grade of the box, or null if the clicked object is none of the boxes.</returns>
    public static int? ToggleGrade(Button[] vBoxes, SceneObject? vClicked)
    {
        int iGrade = Array.FindIndex(vBoxes, vBox => vBox.Owner == vClicked);
        if (iGrade < 0)
            return null;

        vBoxes[iGrade].Chosen = !vBoxes[iGrade].Chosen;
        return iGrade;
    }
}
