namespace Orvane.Game;

/// <summary>
/// The ancient force screen. It keeps only the shown set and the page; all else is drawn anew from the records.
/// </summary>
public partial class KQ_AncientForceUI : KQ_UIBaseEx, ISetPickerScreen
{
    /// <summary>The weapon with its slots, and the map that takes its place on the inner pages.</summary>
    [Needed]
    public SceneObject m_vCharacterInfo = null!,
        m_vSkillOpenTab = null!;

    /// <summary>Holds the skill panel and the candidates.</summary>
    [Needed]
    public SceneObject m_vInventoryItemlistObj = null!;

    /// <summary>Shown while that is hidden.</summary>
    public SceneObject[] m_vHideSetting = [];

    [Needed]
    public KQ_AncientForceSkillCtrl m_vAncientForceSkillCtrl = null!;

    [Needed]
    public KQ_AncientForecResourceSliderCtrl m_vResourceSliderCtrl = null!;

    [Needed]
    public AncientMap m_vMap = null!;

    [Needed]
    public LocalizedLabel m_vCategoryName = null!,
        m_vGroupName = null!;

    [Needed]
    public Sprite m_vBackSprite = null!,
        m_vBackGlow = null!;

    [Needed]
    public SceneObject m_vChangeButton = null!;

    /// <summary>The marks of the applied set, on the category's button and on the set's.</summary>
    public Sprite[] m_vButtonSetSpriet = [];

    private KQ_InfluenceType m_eCurrentCategory = KQ_InfluenceType.Andarasa;
    private int m_iCurrentSelectGroup;

    /// <summary>The place of the hero's class in each category's list of sets.</summary>
    private int m_iCurrentCharacterIndex;

    private KQ_SkillInfoType m_eSkillInfoButtonTyep;

    public enum KQ_SkillInfoType
    {
        skill_active,
        skill_category_passive,
        skill_final_passive,
    }

    public enum KQ_AncientForceResourcesBtnType
    {
        Resources_regist,
        ancient_skill,
    }

    public static KQ_AncientForceUI? Current => a_vCurrentUI.OrNull() as KQ_AncientForceUI;

    public KQ_InfluenceType a_eCurrentCategory => m_eCurrentCategory;
    public int a_iCurrentSelectGroup => m_iCurrentSelectGroup;
    public bool a_bShowsInnerView => !m_vInventoryItemlistObj.Active || !m_vAncientForceSkillCtrl.a_bActive;

    // Never kept: loading the account anew replaces what it holds.
    private static KQ_CharacterDB Character => Account.GetCharacterDB()!;

    private KQ_AncientForce ShownForce => Character.AncientOrEmpty(GetCurrentGroupID());

    private KQ_InfluenceType ShownPassive =>
        m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_final_passive ? KQ_InfluenceType.Final : m_eCurrentCategory;

    public static KQ_ItemGroupData? GetCurrentAncientGroupData() =>
        KQ_ItemGroupData.GetItemGroupData(Character.a_vAncientForce?.a_iSetGroupID ?? 0);

    public int GetCurrentGroupID() =>
        AncientSets.At(m_iCurrentCharacterIndex, m_eCurrentCategory, m_iCurrentSelectGroup).a_iID;

    public bool CheckCurrentAncientCategory(int iCategory) =>
        (int?)GetCurrentAncientGroupData()?.a_eCategoryID == iCategory;

    public bool CheckCurrentAncientGroup(int iGroup) => CheckInfluence(m_eCurrentCategory, true) == iGroup;

    /// <summary>As <see cref="CheckElement"/> for the category of the applied set, and -1 for any other.</summary>
    public int CheckInfluence(KQ_InfluenceType eCategory, bool bStart) =>
        CheckCurrentAncientCategory((int)eCategory) ? CheckElement(bStart) : -1;

    /// <param name="bStart">Asks for the applied set's position; else 0 tells that it is the shown one, and -1 that it
    /// is not.</param>
    public int CheckElement(bool bStart)
    {
        int iApplied = (int?)GetCurrentAncientGroupData()?.a_eElement ?? -1;
        return bStart ? iApplied
            : iApplied == m_iCurrentSelectGroup ? 0
            : -1;
    }

    public void CategoryLeftButtonUpdate() => ResetGroupUpdate(0);

    public void CategoryRightButtonUpdate() => ResetGroupUpdate(1);

    /// <param name="vIndex">0 offers the categories, 1 the sets of the shown one.</param>
    public void OnClickCategoryGroupSet(SceneObject vAnchor, KQ_IndexCtrl vIndex)
    {
        bool bSets = vIndex.a_iIndex == 1;
        var strKEYs = bSets
            ? Enumerable
                .Range(0, AncientSets.InACategory)
                .Select(i => AncientSets.GetAncientNameKEY(m_eCurrentCategory, i))
            : Enumerable.Range(1, AncientSets.Categories).Select(i => AncientSets.CategoryKey((KQ_InfluenceType)i));
        KQ_SelectItemAtlasCtrl.Open(
            vAnchor,
            [.. strKEYs],
            (byte)vIndex.a_iIndex,
            bSets ? m_iCurrentSelectGroup : (int)m_eCurrentCategory - 1,
            KQ_Constant.m_strSelectAtlasAncinetCategoryPopupUI
        );
    }

    public void ResetSelectEquip(byte btType, int iSelect)
    {
        var vPicked =
            btType == 1 ? (m_eCurrentCategory, iSelect) : ((KQ_InfluenceType)(iSelect + 1), m_iCurrentSelectGroup);
        if (vPicked == (m_eCurrentCategory, m_iCurrentSelectGroup))
            return;

        (m_eCurrentCategory, m_iCurrentSelectGroup) = vPicked;
        ResetInforMation();
    }

    /// <summary>A set's icon on the map: 0 to 19, or 0 to 4 while the map shows one category.</summary>
    public void OnPointClick(KQ_IndexCtrl vIndex)
    {
        if (Character.a_eAncientPassive != KQ_AncientPassiveFlag.none)
            m_eCurrentCategory = (KQ_InfluenceType)(vIndex.a_iIndex / AncientSets.InACategory + 1);

        m_iCurrentSelectGroup = vIndex.a_iIndex % AncientSets.InACategory;
        if (m_vResourceSliderCtrl.a_iGurrentGroupID != GetCurrentGroupID())
            OnResourceRegist();
    }

    /// <summary>A passive's icon on the map, 1 to 5.</summary>
    public void OnPassiveClick(KQ_IndexCtrl vIndex)
    {
        bool bFinal = vIndex.a_iIndex == (int)KQ_InfluenceType.Final;
        m_eCurrentCategory = bFinal ? m_eCurrentCategory : (KQ_InfluenceType)vIndex.a_iIndex;
        OnSkillInfo(bFinal ? KQ_SkillInfoType.skill_final_passive : KQ_SkillInfoType.skill_category_passive);
    }

    public void OnSkillInfoButton(KQ_IndexCtrl vIndex) => OnSkillInfo((KQ_SkillInfoType)vIndex.a_iIndex);

    public void OnSkillInfo(KQ_SkillInfoType eType)
    {
        m_eSkillInfoButtonTyep = eType;
        ActiveDefaultMenu(true);
        if (eType == KQ_SkillInfoType.skill_active)
        {
            m_vCharacterInfo.SetActive(true);
            m_vSkillOpenTab.SetActive(false);
            a_vTopMenu.OrNull()?.SetAncientButtonType(true);
            ResetButtonSet();
            CheckAncientChangeButton();
            ResetInventoryItem();
            EquipItem();
            m_bAutoRot = true;
        }
        else
        {
            CheckAncientResponse();
        }

        ResetSkillInfo();
        SetBackSpriteName();
        SetBackSpriteColor();
    }

    /// <summary>Puts the map in the weapon's place.</summary>
    public void OnRegistComplete()
    {
        m_vCharacterInfo.SetActive(false);
        m_vSkillOpenTab.SetActive(true);
        ActiveDefaultMenu(false);
    }

    public void OnResourceRegist() => OnSubPage(KQ_AncientForceResourcesBtnType.Resources_regist);

    public void OnPassiveSkillInfo() => OnSubPage(KQ_AncientForceResourcesBtnType.ancient_skill);

    /// <summary>Draws the map anew, with its marks.</summary>
    public void CheckAncientResponse() =>
        SubPageCheck(
            m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_active
                ? KQ_AncientForceResourcesBtnType.Resources_regist
                : KQ_AncientForceResourcesBtnType.ancient_skill
        );

    public void OnOpenMaterialStorage() =>
        AddPopup<KQ_AncientMaterialStorageCtrl>(KQ_Constant.m_strAncientMaterialStoragePopupUI)
            .OrNull()
            ?.ResetCTRL(GetCurrentGroupID());

    /// <summary>Back to the first page, and to the set that it showed last.</summary>
    public void CheckBackButton()
    {
        if (!a_bShowsInnerView)
            return;

        m_eCurrentCategory = m_vAncientForceSkillCtrl.a_eSaveActiveCategory;
        m_iCurrentSelectGroup = m_vAncientForceSkillCtrl.a_iSaveActiveCurrentSelectGroup;
        int iCameBy = m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_active ? 0 : 1;
        ResetInforMation();
        FocusOrder.MoveFocusTo(m_vAncientForceSkillCtrl.m_vSkillInfoButtons.Children[iCameBy]);
    }

    public override void OnTouchBackButton()
    {
        if (Input.Back && a_bShowsInnerView && m_vUICamera.OrNull() is not { Enabled: false })
            CheckBackButton();
        else
            base.OnTouchBackButton();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        if (Account.GetCharacterDB() == null)
            return;

        m_iCurrentCharacterIndex = Character.a_iID - 1;
        if (GetCurrentAncientGroupData() is { } vSet)
            (m_eCurrentCategory, m_iCurrentSelectGroup) = (vSet.a_eCategoryID, CheckElement(true));

        InItChar();
        ResetInforMation();
        Start(WaeponAutoRot());
        Start(CheckSoulBuffActive());
        a_vTopMenu.OrNull()?.SetNewSkillMARK(a_bHasNewSKILL, a_bNewSkillCheckAtOnce);
        CreateBuffRoot(a_vTopMenu.OrNull()?.a_vBuffUI);
    }

    protected override void OnReloaded()
    {
        base.OnReloaded();
        if (!m_vInventoryItemlistObj.Active)
        {
            CheckAncientResponse();
            return;
        }

        KQ_GearItem?[] vMarked = [.. m_vSaveReadyItem];
        int iStat = m_vAncientForceSkillCtrl.a_iStat;
        OnSkillInfo(m_eSkillInfoButtonTyep);
        if (m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_active)
            m_vAncientForceSkillCtrl.ResetActive(GetCurrentGroupID(), iStat);
        MarkAgain(vMarked);
    }

    /// <param name="iSelect">1 steps to the next of the twenty sets, 0 to the one before.</param>
    private void ResetGroupUpdate(int iSelect)
    {
        int iStep = iSelect == 1 ? 1 : -1;
        const int iSets = AncientSets.Categories * AncientSets.InACategory;
        int iNext = (AncientMap.GetPointIndex(m_eCurrentCategory, m_iCurrentSelectGroup) + iStep + iSets) % iSets;
        (m_eCurrentCategory, m_iCurrentSelectGroup) = (
            (KQ_InfluenceType)(iNext / AncientSets.InACategory + 1),
            iNext % AncientSets.InACategory
        );
        ResetInforMation();
    }

    private void ResetInforMation() => OnSkillInfo(KQ_SkillInfoType.skill_active);

    private void OnSubPage(KQ_AncientForceResourcesBtnType ePage)
    {
        a_vTopMenu.OrNull()?.SetAncientButtonType(false);
        if (ePage == KQ_AncientForceResourcesBtnType.ancient_skill)
        {
            OnSkillInfo(KQ_SkillInfoType.skill_category_passive);
            return;
        }

        ActiveDefaultMenu(false);
        m_vResourceSliderCtrl.ResetCTRL(GetCurrentGroupID());
        CheckAncientResponse();
        SetBackSpriteName();
        SetBackSpriteColor();
    }

    /// <summary>On the tributes' page the sets take taps, on the other the passives.</summary>
    private void SubPageCheck(KQ_AncientForceResourcesBtnType ePage) =>
        m_vMap.Show(
            Character,
            m_eCurrentCategory,
            m_iCurrentSelectGroup,
            ePage == KQ_AncientForceResourcesBtnType.ancient_skill ? ShownPassive : null
        );

    private void ActiveDefaultMenu(bool bShown)
    {
        m_vInventoryItemlistObj.SetActive(bShown);
        foreach (var vOBJ in m_vHideSetting)
            vOBJ.SetActive(!bShown);
    }

    private void ResetSkillInfo()
    {
        if (m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_active)
            m_vAncientForceSkillCtrl.ResetActive(GetCurrentGroupID(), 0);
        else
            m_vAncientForceSkillCtrl.ResetPassive((int)ShownPassive);
    }

    private void ResetButtonSet()
    {
        ResetCategoryButtonSet();
        ResetGorupButtonSet();
        ResetButtonSetSpriet();
    }

    private void ResetCategoryButtonSet()
    {
        ResetLocalizeKEY(m_vCategoryName, AncientSets.CategoryKey(m_eCurrentCategory));
        m_vButtonSetSpriet[0].Owner.SetActive(CheckCurrentAncientCategory((int)m_eCurrentCategory));
    }

    private void ResetGorupButtonSet()
    {
        ResetLocalizeKEY(m_vGroupName, AncientSets.GetAncientNameKEY(m_eCurrentCategory, m_iCurrentSelectGroup));
        m_vButtonSetSpriet[1].Owner.SetActive(CheckCurrentAncientGroup(m_iCurrentSelectGroup));
    }

    private void ResetButtonSetSpriet()
    {
        if (GetCurrentAncientGroupData() is not { } vSet)
            return;

        foreach (var vMark in m_vButtonSetSpriet)
        {
            (vMark.SpriteName, vMark.Colour) = (
                KQ_ResMGR.GetSimpleAncientMarkICOM((int)vSet.a_eCategoryID - 1),
                AncientSets.ColourOf(vSet.a_eElement)
            );
        }
    }

    private void CheckAncientChangeButton()
    {
        m_vChangeButton.SetActive(!ShownForce.a_bApplying);
        AncientChangeBuff();
    }

    private void SetBackSpriteName()
    {
        bool bWholeMap = Character.a_eAncientPassive != KQ_AncientPassiveFlag.none;
        m_vBackSprite.SpriteName = AncientSets.SignOf(bWholeMap ? ShownPassive : m_eCurrentCategory);
    }

    private void SetBackSpriteColor() =>
        m_vBackSprite.Colour = m_vBackGlow.Colour =
            m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_active
                ? AncientSets.ColourOf((KQ_ElementType)m_iCurrentSelectGroup)
                : Theme.Colours["off"];
}
