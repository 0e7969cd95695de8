namespace Orvane.Game;

/// <summary>What the player selects in a drop-down list of the item book.</summary>
public enum KQ_StatusType
{
    grade,
    level,
    upgrade,
    count,
}

/// <summary>
/// An entry of a drop-down list. Its layout calls the method that fits the list: <see cref="Onclick"/> for grades and
/// levels, <see cref="OnClickCategoryGroupSet"/> for ancient sets, or a method in another part of this class.
/// </summary>
public partial class KQ_StatusButtonCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vLabel = null!;

    /// <summary>Mark of the hero's ancient force.</summary>
    public Sprite? m_vSprite;

    private const byte CategoryList = 0;

    private string m_vstrKEY = "";

    /// <summary>Index of the entry. For grades and levels, the grade or level itself.</summary>
    [NotContent]
    public int a_iIndex { get; set; }

    [NotContent]
    public KQ_StatusType a_eStatusType { get; set; } = KQ_StatusType.count;

    /// <summary>In a list of <see cref="KQ_SelectItemAtlasCtrl"/>: 0 categories, 1 groups, 2 variants.</summary>
    [NotContent]
    public byte a_btType { get; set; }

    /// <summary>The popup with the list.</summary>
    [NotContent]
    public SceneObject? a_vParent { get; set; }

    public Sprite? a_vSprite => m_vSprite;

    public void ResetLabel(string strFormat)
    {
        m_vstrKEY = strFormat;
        ResetFormatKEY(m_vLabel, strFormat);
    }

    public void ResetFormatLabel(string strFormat, int iIndex)
    {
        m_vstrKEY = strFormat;
        ResetFormatKEY(m_vLabel, strFormat, iIndex);
    }

    public void ResetText(string strKey, params object?[] args) => ResetFormatKEY(m_vLabel, strKey, args);

    /// <summary>
    /// Selects a grade or level in the item book. The list stays open, so that the player can try others.
    /// </summary>
    public void Onclick()
    {
        (CurrentScreen as KQ_ItemAtlasUI)?.SelectStatusButton(a_iIndex, a_eStatusType);
        a_vParent.OrNull()?.Find<ListView>().OrNull()?.Refresh();
    }

    /// <summary>Selects a category, group or variant of the ancient sets, and closes the list.</summary>
    public void OnClickCategoryGroupSet()
    {
        if (CurrentScreen is not ISetPickerScreen vScreen)
            return;

        vScreen.ResetSelectEquip(a_btType, a_iIndex);
        CurrentScreen?.DestroyUI(a_vParent);
    }

    /// <summary>
    /// Marks the entry if it is the category or group of the hero's ancient force. This is the set of items that the
    /// player has selected for a bonus.
    /// </summary>
    public void CheckAncientICON()
    {
        if (!m_vSprite.Exists() || CurrentScreen is not ISetPickerScreen vScreen)
            return;

        // Categories are counted from 1, and groups from 0.
        bool isCategory = a_btType == CategoryList;
        bool isOwn = isCategory
            ? vScreen.CheckCurrentAncientCategory(a_iIndex + 1)
            : vScreen.CheckCurrentAncientGroup(a_iIndex);
        m_vSprite.Owner.SetActive(isOwn);
        if (!isOwn)
            return;

        // The shape of the mark shows the category of the hero's set, and its colour the element.
        int iOwnSet = Account.GetCharacterDB()?.a_vAncientForce?.a_iSetGroupID ?? 0;
        if (KQ_ItemGroupData.GetItemGroupData(iOwnSet) is not { a_eElement: < KQ_ElementType.Count } vOwnSet)
            return;

        m_vSprite.SpriteName = KQ_ResMGR.GetSimpleAncientMarkICOM((int)vOwnSet.a_eCategoryID - 1);
        m_vSprite.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetElementColor(vOwnSet.a_eElement));
    }
}
