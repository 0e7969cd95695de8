namespace Orvane.Game;

/// <summary>
/// The item book's drop-down of grades or levels, the highest first. It stays open, so that each can be tried.
/// </summary>
public class KQ_StatusScreenCtrl : KQ_SimpleComp
{
    public const int m_iGradeItemCount = (int)KQ_ItemGradeType.count;

    public void ResetStatusScreenCtrl(KQ_ItemAtlasUI vBook, KQ_StatusType eType, Widget vUnder)
    {
        var vDropDown = Owner.Get<DropDownList>()!;
        bool bGrades = eType == KQ_StatusType.grade;
        int iCount = bGrades ? m_iGradeItemCount : vBook.a_iLevelItemCount;
        vDropDown.PlaceBelow(vUnder.ScreenBounds, iCount);
        vDropDown.m_vList.Show(iCount, (KQ_StatusButtonCtrl vEntry, int i) =>
        {
            (vEntry.a_iIndex, vEntry.a_eStatusType, vEntry.a_vParent) = (iCount - i, eType, Owner);
            vEntry.Owner.Get<Button>()!.Chosen = vEntry.a_iIndex == Chosen();
            vEntry.ResetFormatLabel(
                bGrades ? $"text_key_rarity{vEntry.a_iIndex}" : "text_key_ui_format_level",
                vEntry.a_iIndex
            );
            if (bGrades)
            {
                vEntry.m_vLabel.Colour = ColourTags.MakeReadable(
                    KQ_ResMGR.GetRatingColor((KQ_ItemGradeType)(vEntry.a_iIndex - 1))
                );
            }
        });
        vDropDown.m_vList.ScrollIntoView(iCount - Chosen());

        int Chosen() => bGrades ? vBook.a_iCurrentSelectGrade : vBook.a_iCurrentSelectLevel;
    }
}
