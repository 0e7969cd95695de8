namespace Orvane.Game;

/// <summary>The book of all sets, or the view of one package's set.</summary>
public enum KQ_AtlasType
{
    basic = 0,
    package = 1,
}

/// <summary>The item book's screen: one set at a time, on a sample hero of any class, at any grade and level.</summary>
public partial class KQ_ItemAtlasUI : KQ_UIBaseEx, ISetPickerScreen
{
    private const int m_iCharacterClassCount = 3;
    private const int SetsInAGroup = 2;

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

    /// <summary>What only the book shows.</summary>
    public SceneObject[] m_vBasicObjects = [];

    /// <summary>What only the package view shows.</summary>
    public SceneObject[] m_vPackageObjects = [];

    [Needed]
    public Label m_vCategoryName = null!;

    [Needed]
    public Label m_vGroupName = null!;

    [Needed]
    public Label m_vSetName = null!;

    /// <summary>Which of all the sets this is.</summary>
    [Needed]
    public Label m_vPage = null!;

    private int m_iCurrentSelectGrade;
    private int m_iCurrentSelectLevel;
    private int m_iCurrentSelectCharacter;
    private KQ_InfluenceType m_eCurrentSelectCategory = KQ_InfluenceType.Andarasa;
    private int m_iCurrentSelectGroup;
    private int m_iCurrentSelectSet;

    private enum Picker : byte
    {
        Category,
        Group,
        Set,
    }

    /// <summary>What the book shows when it next opens.</summary>
    public static KQ_AtlasType a_eAtlasType
    {
        get => Client.State<Opening>().Type;
        set => Client.State<Opening>().Type = value;
    }

    /// <summary>Counted from 1, unlike an item's.</summary>
    public int a_iCurrentSelectGrade => m_iCurrentSelectGrade;

    public int a_iCurrentSelectLevel => m_iCurrentSelectLevel;

    public KQ_InfluenceType a_eCurrentSelectCategory => m_eCurrentSelectCategory;

    public int a_iCurrentSelectGroup => m_iCurrentSelectGroup;

    public int a_iCurrentSelectSet => m_iCurrentSelectSet;

    private static bool IsPackage => a_eAtlasType == KQ_AtlasType.package;

    private static KQ_CharacterDB? OwnHero => Account.GetCharacterDB();

    private static int OwnClass => Math.Clamp((OwnHero?.a_iID ?? 1) - 1, 0, m_iCharacterClassCount - 1);

    /// <summary>Of one class in one category. A table rule keeps it the same for all.</summary>
    private static int GroupCount =>
        KQ_ItemGroupData.a_dicCategoryDATA[KQ_InfluenceType.Andarasa].Count / m_iCharacterClassCount;

    private static int PageCount => m_strCategoryKEYs.Count * GroupCount * SetsInAGroup;

    private int Page =>
        (((int)m_eCurrentSelectCategory - 1) * GroupCount + m_iCurrentSelectGroup) * SetsInAGroup + m_iCurrentSelectSet;

    /// <summary>The first class's row, which has the texts of all three.</summary>
    private KQ_ItemGroupData Texts => GroupRow(0, m_iCurrentSelectGroup);

    private string VariantKey => m_iCurrentSelectSet == 0 ? Texts.a_strSetElementKey1 : Texts.a_strSetElementKey2;

    public void PickSET()
    {
        PickCurrentVAR(true);
        ShowSet();
    }

    public void CategoryLeftButtonUpdate() => TurnTo(Page + PageCount - 1);

    public void CategoryRightButtonUpdate() => TurnTo(Page + 1);

    public void OnClickCategoryGroupSet(SceneObject? vOBJ, KQ_IndexCtrl? vCtrl)
    {
        switch ((Picker?)vCtrl.OrNull()?.a_iIndex)
        {
            case Picker.Category:
                KQ_SelectItemAtlasCtrl.Open(
                    vOBJ,
                    m_strCategoryKEYs,
                    (byte)Picker.Category,
                    (int)m_eCurrentSelectCategory - 1
                );
                break;
            case Picker.Group:
                string[] vNames =
                [
                    .. Enumerable.Range(0, GroupCount).Select(iGroup => GroupRow(0, iGroup).a_strNameSetKey),
                ];
                KQ_SelectItemAtlasCtrl.Open(vOBJ, vNames, (byte)Picker.Group, m_iCurrentSelectGroup);
                break;
            case Picker.Set:
                string[] vVariants = [Texts.a_strSetElementKey1, Texts.a_strSetElementKey2];
                KQ_SelectItemAtlasCtrl.Open(vOBJ, vVariants, (byte)Picker.Set, m_iCurrentSelectSet);
                break;
        }
    }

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
            case Picker.Set:
                m_iCurrentSelectSet = iSelect;
                break;
        }

        ShowSet();
    }

    public void OnClickQuestionMark(KQ_IndexCtrl vCtrl) =>
        ShowMessage(
            Localization.Get((Picker)vCtrl.a_iIndex == Picker.Group ? Texts.a_strGroupKey : Texts.a_strCategoryKey)
        );

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        m_iCurrentSelectCharacter = OwnClass;
        InitAtlasType();
        InitWebData();
        InitChar();
        SetVisibleCharacter();
        ShowSet();
        a_vTopMenu.OrNull()?.SetNewSkillMARK(a_bHasNewSKILL, a_bNewSkillCheckAtOnce);
    }

    private KQ_ItemGroupData GroupRow(int iClass, int iGroup) =>
        KQ_ItemGroupData.a_dicCategoryDATA[m_eCurrentSelectCategory][iClass * GroupCount + iGroup];

    private void InitAtlasType()
    {
        Array.ForEach(m_vBasicObjects, vOBJ => vOBJ.SetActive(!IsPackage));
        Array.ForEach(m_vPackageObjects, vOBJ => vOBJ.SetActive(IsPackage));
        (m_iCurrentSelectGrade, m_iCurrentSelectLevel) = IsPackage ? (4, 1) : (5, 20);
        if (IsPackage)
            PickCurrentVAR(false);

        // Only the title follows: applying the package's style would hide Back.
        a_vTopMenu.OrNull()?.a_eMenuType = IsPackage ? KQ_MenuStyle.ChemiPackage : KQ_MenuStyle.Book;
        a_vTopMenu.OrNull()?.ResetTitleText();
    }

    /// <param name="bRandom">Any set, and not either variant of the hero's own ancient set if he has one.</param>
    private void PickCurrentVAR(bool bRandom)
    {
        Select(KQ_Util.Random(PageCount));
        if (
            bRandom
            || KQ_ItemGroupData.GetItemGroupData(OwnHero?.a_vAncientForce?.a_iSetGroupID ?? 0)
                is not { a_eCategoryID: > 0 } vOwn
        )
        {
            return;
        }

        m_eCurrentSelectCategory = vOwn.a_eCategoryID;
        m_iCurrentSelectGroup = KQ_ItemGroupData.a_dicCategoryDATA[vOwn.a_eCategoryID].IndexOf(vOwn) % GroupCount;
    }

    private void InitWebData()
    {
        if (
            a_vWebPopupData is { a_iCategory: >= 1, a_iGroupID: >= 0, a_iSetID: >= 0 and < SetsInAGroup } vLink
            && vLink.a_iCategory <= m_strCategoryKEYs.Count
            && vLink.a_iGroupID < GroupCount
        )
        {
            m_eCurrentSelectCategory = (KQ_InfluenceType)vLink.a_iCategory;
            (m_iCurrentSelectGroup, m_iCurrentSelectSet) = (vLink.a_iGroupID, vLink.a_iSetID);
        }

        a_vWebPopupData = null;
    }

    private void Select(int iPage)
    {
        (int iGroup, m_iCurrentSelectSet) = Math.DivRem(iPage % PageCount, SetsInAGroup);
        (m_eCurrentSelectCategory, m_iCurrentSelectGroup) = (
            (KQ_InfluenceType)(iGroup / GroupCount + 1),
            iGroup % GroupCount
        );
    }

    private void TurnTo(int iPage)
    {
        Select(iPage);
        ShowSet();
    }

    private void ShowSet()
    {
        ResetFormatKEY(m_vCategoryName, m_strCategoryKEYs[(int)m_eCurrentSelectCategory - 1]);
        ResetFormatKEY(m_vGroupName, Texts.a_strNameSetKey);
        ResetFormatKEY(m_vSetName, VariantKey);
        ResetFormatKEY(m_vPage, "text_key_ui_format_val_per_val", Page + 1, PageCount);
        GetUseItem();
        EquipItem();
    }

    private sealed class Opening
    {
        public KQ_AtlasType Type;
    }
}
