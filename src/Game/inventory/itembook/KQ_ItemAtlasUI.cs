namespace Orvane.Game;

/// <summary>What the screen of the item book shows.</summary>
public enum KQ_AtlasType
{
    /// <summary>The item book with all sets.</summary>
    basic = 0,

    /// <summary>The package view: the sets whose items can be drawn in the shop.</summary>
    package = 1,
}

/// <summary>
/// The screen of the item book. It shows one ancient set at a time on a sample hero. The player can select the class,
/// the grade and the level.
/// <para>
/// A set is found by its category (such as "Andarasa"), its group within the category, and its variant. Each group has
/// two variants, and the code calls a variant "set".
/// </para>
/// </summary>
public partial class KQ_ItemAtlasUI : KQ_UIBaseEx, ISetPickerScreen
{
    private const int m_iCharacterClassCount = 3;
    private const int VariantsPerGroup = 2;

    [TextKey]
    private static readonly IReadOnlyList<string> m_strCategoryKEYs =
    [
        "text_key_item_category_01",
        "text_key_item_category_02",
        "text_key_item_category_03",
        "text_key_item_category_04",
    ];

    [TextKey]
    private static readonly IReadOnlyList<string> m_vCharacterClassTypeKey =
    [
        "text_key_berserker",
        "text_key_assassin",
        "text_key_warlock",
    ];

    /// <summary>Objects that are shown only in the item book.</summary>
    public SceneObject[] m_vBasicObjects = [];

    /// <summary>Objects that are shown only in the package view.</summary>
    public SceneObject[] m_vPackageObjects = [];

    [Needed]
    public Label m_vCategoryName = null!;

    [Needed]
    public Label m_vGroupName = null!;

    /// <summary>Name of the variant.</summary>
    [Needed]
    public Label m_vSetName = null!;

    /// <summary>The current page and the number of pages. Each variant has one page.</summary>
    [Needed]
    public Label m_vPage = null!;

    private int m_iCurrentSelectGrade;
    private int m_iCurrentSelectLevel;
    private int m_iCurrentSelectCharacter;
    private KQ_InfluenceType m_eCurrentSelectCategory = KQ_InfluenceType.Andarasa;
    private int m_iCurrentSelectGroup;
    private int m_iCurrentSelectSet;

    /// <summary>The three lists from which the player selects a set. Layouts use the numbers.</summary>
    private enum Picker : byte
    {
        Category,
        Group,
        Variant,
    }

    /// <summary>What the screen shows. Set this before the screen is opened.</summary>
    public static KQ_AtlasType a_eAtlasType
    {
        get => Client.State<Opening>().Type;
        set => Client.State<Opening>().Type = value;
    }

    /// <summary>The selected grade, counted from 1. An item's own grade is counted from 0.</summary>
    public int a_iCurrentSelectGrade => m_iCurrentSelectGrade;

    public int a_iCurrentSelectLevel => m_iCurrentSelectLevel;

    public KQ_InfluenceType a_eCurrentSelectCategory => m_eCurrentSelectCategory;

    public int a_iCurrentSelectGroup => m_iCurrentSelectGroup;

    public int a_iCurrentSelectSet => m_iCurrentSelectSet;

    private static bool IsPackage => a_eAtlasType == KQ_AtlasType.package;

    /// <summary>The player's current hero, in contrast to the sample hero.</summary>
    private static KQ_CharacterDB? OwnHero => Account.GetCharacterDB();

    /// <summary>Class of the player's hero, counted from 0.</summary>
    private static int OwnClass => Math.Clamp((OwnHero?.a_iID ?? 1) - 1, 0, m_iCharacterClassCount - 1);

    /// <summary>
    /// Number of groups that a category has for each class. The content build ensures that all categories have the
    /// same.
    /// </summary>
    private static int GroupCount =>
        KQ_ItemGroupData.a_dicCategoryDATA[KQ_InfluenceType.Andarasa].Count / m_iCharacterClassCount;

    /// <summary>Index of the selected category in lists. The enum counts the categories from 1.</summary>
    private int CategoryIndex => (int)m_eCurrentSelectCategory - 1;

    private static int PageCount => m_strCategoryKEYs.Count * GroupCount * VariantsPerGroup;

    /// <summary>Index of the current page. The pages are sorted by category, then group, then variant.</summary>
    private int Page
    {
        get
        {
            int iGroup = CategoryIndex * GroupCount + m_iCurrentSelectGroup;
            return iGroup * VariantsPerGroup + m_iCurrentSelectSet;
        }
    }

    /// <summary>The row with the texts of the selected group. All classes use the texts of the first class.</summary>
    private KQ_ItemGroupData SetTexts => GetSetRow(iClass: 0, m_iCurrentSelectGroup);

    private string VariantKey => m_iCurrentSelectSet == 0 ? SetTexts.a_strSetElementKey1 : SetTexts.a_strSetElementKey2;

    /// <summary>Shows a random set.</summary>
    public void PickSET()
    {
        PickCurrentVAR(bRandom: true);
        ShowSet();
    }

    /// <summary>Turns back one page. The last page follows the first one.</summary>
    public void CategoryLeftButtonUpdate() => ShowPage(Page + PageCount - 1);

    public void CategoryRightButtonUpdate() => ShowPage(Page + 1);

    /// <summary>Opens the list of categories, groups or variants.</summary>
    /// <param name="vOBJ">The button below which the list opens.</param>
    /// <param name="vCtrl">Its index is a <see cref="Picker"/>.</param>
    public void OnClickCategoryGroupSet(SceneObject? vOBJ, KQ_IndexCtrl? vCtrl)
    {
        switch ((Picker?)vCtrl.OrNull()?.a_iIndex)
        {
            case Picker.Category:
                KQ_SelectItemAtlasCtrl.Open(vOBJ, m_strCategoryKEYs, (byte)Picker.Category, CategoryIndex);
                break;
            case Picker.Group:
                // The groups of all classes have the same names.
                var vNames = Enumerable
                    .Range(0, GroupCount)
                    .Select(iGroup => GetSetRow(iClass: 0, iGroup).a_strNameSetKey);
                KQ_SelectItemAtlasCtrl.Open(vOBJ, [.. vNames], (byte)Picker.Group, m_iCurrentSelectGroup);
                break;
            case Picker.Variant:
                // Each set has one variant for attack and one for defence.
                string[] vVariants = [SetTexts.a_strSetElementKey1, SetTexts.a_strSetElementKey2];
                KQ_SelectItemAtlasCtrl.Open(vOBJ, vVariants, (byte)Picker.Variant, m_iCurrentSelectSet);
                break;
        }
    }

    /// <summary>Called when the player has selected a category, group or variant in its list.</summary>
    public void ResetSelectEquip(byte btType, int iSelect)
    {
        switch ((Picker)btType)
        {
            case Picker.Category:
                m_eCurrentSelectCategory = (KQ_InfluenceType)(iSelect + 1);
                break;
            case Picker.Group:
                m_iCurrentSelectGroup = iSelect;
                break;
            case Picker.Variant:
                m_iCurrentSelectSet = iSelect;
                break;
        }

        ShowSet();
    }

    /// <summary>Explains the category or the group.</summary>
    public void OnClickQuestionMark(KQ_IndexCtrl vCtrl)
    {
        bool isGroup = (Picker)vCtrl.a_iIndex == Picker.Group;
        ShowMessage(Localization.Get(isGroup ? SetTexts.a_strGroupKey : SetTexts.a_strCategoryKey));
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        m_iCurrentSelectCharacter = OwnClass;
        InitAtlasType();
        InitWebData();
        InitChar();
        SetVisibleCharacter();
        ShowSet();
        ShowOwnAncientForce();
        a_vTopMenu.OrNull()?.SetNewSkillMARK(a_bHasNewSKILL, a_bNewSkillCheckAtOnce);
    }

    /// <summary>Returns the row of a set for a class. A category lists all groups of the first class first.</summary>
    private KQ_ItemGroupData GetSetRow(int iClass, int iGroup) =>
        KQ_ItemGroupData.a_dicCategoryDATA[m_eCurrentSelectCategory][iClass * GroupCount + iGroup];

    /// <summary>Prepares the screen for the item book or the package view.</summary>
    private void InitAtlasType()
    {
        foreach (var vPart in m_vBasicObjects)
            vPart.SetActive(!IsPackage);
        foreach (var vPart in m_vPackageObjects)
            vPart.SetActive(IsPackage);

        // This field counts the grades from 1, but the enum counts them from 0.
        var eGrade = IsPackage ? KQ_ItemGradeType.hero : KQ_ItemGradeType.ancient;
        m_iCurrentSelectGrade = (int)eGrade + 1;
        m_iCurrentSelectLevel = IsPackage ? 1 : Smithing.BaseMaxLevel;

        // The package view begins with the set that the player's hero has as their ancient force. Only if they have
        // none, the set is random.
        if (IsPackage)
            PickCurrentVAR(bRandom: false);

        // Only the title is updated. ResetMenuStyle would hide the "Back" button in the package view.
        a_vTopMenu.OrNull()?.a_eMenuType = IsPackage ? KQ_MenuStyle.ChemiPackage : KQ_MenuStyle.Book;
        a_vTopMenu.OrNull()?.ResetTitleText();
    }

    /// <summary>Selects a random set. Does not show it yet.</summary>
    /// <param name="bRandom">
    /// False to prefer the set that the player's hero has as their ancient force. Then only its variant is random.
    /// </param>
    private void PickCurrentVAR(bool bRandom)
    {
        SelectPage(KQ_Util.Random(PageCount));
        if (!bRandom)
            SelectOwnSet();
    }

    /// <summary>
    /// Selects the set that the player's hero has as their ancient force, if there is one. The selected variant stays.
    /// </summary>
    private void SelectOwnSet()
    {
        var vOwnSet = KQ_ItemGroupData.GetItemGroupData(OwnHero?.a_vAncientForce?.a_iSetGroupID ?? 0);
        if (vOwnSet == null || vOwnSet.a_eCategoryID <= 0)
            return;

        // The sets of a category are listed class by class. All classes have the same number of groups.
        int iSet = KQ_ItemGroupData.a_dicCategoryDATA[vOwnSet.a_eCategoryID].IndexOf(vOwnSet);
        m_eCurrentSelectCategory = vOwnSet.a_eCategoryID;
        m_iCurrentSelectGroup = iSet % GroupCount;
    }

    /// <summary>Selects the set that an advertisement has named, if the player comes from one.</summary>
    private void InitWebData()
    {
        if (a_vWebPopupData is { } vLink && IsValid(vLink))
        {
            m_eCurrentSelectCategory = (KQ_InfluenceType)vLink.a_iCategory;
            m_iCurrentSelectGroup = vLink.a_iGroupID;
            m_iCurrentSelectSet = vLink.a_iSetID;
        }

        a_vWebPopupData = null;
    }

    private static bool IsValid(KQ_WebPopupData vLink)
    {
        bool hasCategory = vLink.a_iCategory >= 1 && vLink.a_iCategory <= m_strCategoryKEYs.Count;
        bool hasGroup = vLink.a_iGroupID >= 0 && vLink.a_iGroupID < GroupCount;
        bool hasVariant = vLink.a_iSetID is >= 0 and < VariantsPerGroup;
        return hasCategory && hasGroup && hasVariant;
    }

    /// <summary>Selects the set of a page. This is the reverse of <see cref="Page"/>.</summary>
    /// <param name="iPage">Index of the page. After the last page it continues with the first one.</param>
    private void SelectPage(int iPage)
    {
        iPage %= PageCount;
        int iGroup = iPage / VariantsPerGroup;
        m_iCurrentSelectSet = iPage % VariantsPerGroup;
        m_iCurrentSelectGroup = iGroup % GroupCount;
        m_eCurrentSelectCategory = (KQ_InfluenceType)(iGroup / GroupCount + 1);
    }

    private void ShowPage(int iPage)
    {
        SelectPage(iPage);
        ShowSet();
    }

    /// <summary>Shows the selected set: its names, its items on the hero, and its bonuses.</summary>
    private void ShowSet()
    {
        ResetFormatKEY(m_vCategoryName, m_strCategoryKEYs[CategoryIndex]);
        ResetFormatKEY(m_vGroupName, SetTexts.a_strNameSetKey);
        ResetFormatKEY(m_vSetName, VariantKey);
        ResetFormatKEY(m_vPage, "text_key_ui_format_val_per_val", Page + 1, PageCount);
        GetUseItem();
        EquipItem();
    }

    /// <summary>Keeps <see cref="a_eAtlasType"/> until the screen is open.</summary>
    private sealed class Opening
    {
        public KQ_AtlasType Type;
    }
}
