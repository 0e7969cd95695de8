namespace Orvane.Game;

/// <summary>
/// Drop-down list of grades or levels in the item book. The highest one comes first. The list stays open after a click,
/// so that the player can try several entries.
/// </summary>
public class KQ_StatusScreenCtrl : KQ_SimpleComp
{
    public const int m_iGradeItemCount = (int)KQ_ItemGradeType.count;

    /// <summary>Lists all grades or all levels that the item book can show. The highest one comes first.</summary>
    /// <param name="vUnder">The button below which the list opens.</param>
    public void ResetStatusScreenCtrl(KQ_ItemAtlasUI vBook, KQ_StatusType eType, Widget vUnder)
    {
        var vDropDown = Owner.Get<DropDownList>()!;
        bool isGrade = eType == KQ_StatusType.grade;
        int iCount = isGrade ? m_iGradeItemCount : vBook.a_iLevelItemCount;
        vDropDown.PlaceBelow(vUnder.ScreenBounds, iCount);
        vDropDown.m_vList.Show(iCount, (KQ_StatusButtonCtrl vEntry, int iIndex) =>
        {
            int iValue = iCount - iIndex;
            vEntry.Owner.Get<Button>()!.Chosen = iValue == GetSelected();
            FillEntry(vEntry, eType, iValue);
        });
        vDropDown.m_vList.ScrollIntoView(iCount - GetSelected());

        // The list is updated after each click, so its rows ask for the current selection.
        int GetSelected() => isGrade ? vBook.a_iCurrentSelectGrade : vBook.a_iCurrentSelectLevel;
    }

    /// <param name="iValue">The grade or level, counted from 1.</param>
    private void FillEntry(KQ_StatusButtonCtrl vEntry, KQ_StatusType eType, int iValue)
    {
        vEntry.a_iIndex = iValue;
        vEntry.a_eStatusType = eType;
        vEntry.a_vParent = Owner;
        if (eType != KQ_StatusType.grade)
        {
            vEntry.ResetFormatLabel("text_key_ui_format_level", iValue);
            return;
        }

        var vGradeColour = KQ_ResMGR.GetRatingColor((KQ_ItemGradeType)(iValue - 1));
        vEntry.ResetFormatLabel($"text_key_rarity{iValue}", iValue);
        vEntry.m_vLabel.Colour = ColourTags.MakeReadable(vGradeColour);
    }
}
