namespace Orvane.Game;

/// <summary>
/// Drop-down list of grades or levels in the item book. The highest one comes first. The list stays open after a click,
/// so that the player can try several entries.
/// </summary>
public class KQ_StatusScreenCtrl : KQ_SimpleComp
{
    public const int m_iGradeItemCount = (int)KQ_ItemGradeType.count;

    /// <summary>Fills the list.</summary>
    /// <param name="vUnder">The button below which the list opens.</param>
    public void ResetStatusScreenCtrl(KQ_ItemAtlasUI vBook, KQ_StatusType eType, Widget vUnder)
    {
        var vDropDown = Owner.Get<DropDownList>()!;
        bool isGrade = eType == KQ_StatusType.grade;
        int iCount = isGrade ? m_iGradeItemCount : vBook.a_iLevelItemCount;
        vDropDown.PlaceBelow(vUnder.ScreenBounds, iCount);
        vDropDown.m_vList.Show(iCount, (KQ_StatusButtonCtrl vEntry, int i) =>
        {
            // Grades and levels are counted from 1, and the highest one is the first entry.
            int iValue = iCount - i;
            vEntry.a_iIndex = iValue;
            vEntry.a_eStatusType = eType;
            vEntry.a_vParent = Owner;
            vEntry.Owner.Get<Button>()!.Chosen = iValue == GetSelected();
            vEntry.ResetFormatLabel(isGrade ? $"text_key_rarity{iValue}" : "text_key_ui_format_level", iValue);
            if (isGrade)
            {
                var vGradeColour = KQ_ResMGR.GetRatingColor((KQ_ItemGradeType)(iValue - 1));
                vEntry.m_vLabel.Colour = ColourTags.MakeReadable(vGradeColour);
            }
        });
        vDropDown.m_vList.ScrollIntoView(iCount - GetSelected());

        int GetSelected() => isGrade ? vBook.a_iCurrentSelectGrade : vBook.a_iCurrentSelectLevel;
    }
}
