namespace Orvane.Game;

/// <summary>
/// The screen for ancient sets. The first page shows a set with its items and its active skill. From there, the player
/// gets to the map of all sets, where they offer tributes and unlock passive skills.
/// </summary>
public partial class KQ_AncientForceUI : KQ_UIBaseEx, ISetPickerScreen
{
    /// <summary>Parent of the weapon and its slots, which the page of the active skill shows.</summary>
    [Needed]
    public SceneObject m_vCharacterInfo = null!;

    /// <summary>
    /// Parent of the map, which the pages for tributes and passive skills show instead of the weapon.
    /// </summary>
    [Needed]
    public SceneObject m_vSkillOpenTab = null!;

    /// <summary>Parent of the skill panel. Hidden while the player offers tributes.</summary>
    [Needed]
    public SceneObject m_vInventoryItemlistObj = null!;

    /// <summary>Objects that are shown while the player offers tributes.</summary>
    public SceneObject[] m_vHideSetting = [];

    /// <summary>Panel of the shown skill.</summary>
    [Needed]
    public KQ_AncientForceSkillCtrl m_vAncientForceSkillCtrl = null!;

    /// <summary>Panel for offering tributes.</summary>
    [Needed]
    public KQ_AncientForecResourceSliderCtrl m_vResourceSliderCtrl = null!;

    [Needed]
    public AncientMap m_vMap = null!;

    /// <summary>Caption of the button that selects a lineage.</summary>
    [Needed]
    public LocalizedLabel m_vCategoryName = null!;

    /// <summary>Caption of the button that selects a set of the lineage.</summary>
    [Needed]
    public LocalizedLabel m_vGroupName = null!;

    /// <summary>The sign of the lineage in the background.</summary>
    [Needed]
    public Sprite m_vBackSprite = null!;

    [Needed]
    public Sprite m_vBackGlow = null!;

    /// <summary>Button that selects the shown set for the hero.</summary>
    [Needed]
    public SceneObject m_vChangeButton = null!;

    /// <summary>
    /// Marks that are shown if the hero has selected the shown set: [0] on the button of the lineage, [1] on that of
    /// the set.
    /// </summary>
    public Sprite[] m_vButtonSetSpriet = [];

    /// <summary>
    /// Index of the button that lists the sets of the shown lineage. The other button lists the lineages.
    /// </summary>
    private const int SetList = 1;

    // Lineage and element of the shown set.
    private KQ_InfluenceType m_eCurrentCategory = KQ_InfluenceType.Andarasa;
    private int m_iCurrentSelectGroup;

    /// <summary>The id of the hero's class minus 1.</summary>
    private int m_iCurrentCharacterIndex;

    // The kind of skill that is shown.
    private KQ_SkillInfoType m_eSkillInfoButtonTyep;

    public enum KQ_SkillInfoType
    {
        /// <summary>The active skill of a set. This is the first page.</summary>
        skill_active,

        /// <summary>The passive skill of a lineage.</summary>
        skill_category_passive,
        skill_final_passive,
    }

    /// <summary>Pages with the map: for offering tributes, and for passive skills.</summary>
    public enum KQ_AncientForceResourcesBtnType
    {
        Resources_regist,
        ancient_skill,
    }

    /// <summary>The current screen, if it is this one.</summary>
    public static KQ_AncientForceUI? Current => a_vCurrentUI.OrNull() as KQ_AncientForceUI;

    public KQ_InfluenceType a_eCurrentCategory => m_eCurrentCategory;
    public int a_iCurrentSelectGroup => m_iCurrentSelectGroup;

    /// <summary>True on all pages but the first one.</summary>
    public bool a_bShowsInnerView => !m_vInventoryItemlistObj.Active || !m_vAncientForceSkillCtrl.a_bActive;

    /// <summary>The selected hero.</summary>
    private static KQ_CharacterDB Hero => Account.GetCharacterDB()!;

    /// <summary>The hero's progress with the shown set.</summary>
    private KQ_AncientForce ShownProgress => Hero.GetAncientProgress(GetCurrentGroupID());

    /// <summary>The passive skill that is shown, or that of the shown lineage.</summary>
    private KQ_InfluenceType ShownPassive =>
        m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_final_passive ? KQ_InfluenceType.Final : m_eCurrentCategory;

    /// <summary>Returns the row of the set that the player has selected for the hero, or null.</summary>
    public static KQ_ItemGroupData? GetCurrentAncientGroupData() =>
        KQ_ItemGroupData.GetItemGroupData(Hero.a_vAncientForce?.a_iSetGroupID ?? 0);

    /// <summary>Returns the id of the shown set.</summary>
    public int GetCurrentGroupID() =>
        AncientSets.GetSetRow(m_iCurrentCharacterIndex, m_eCurrentCategory, m_iCurrentSelectGroup).a_iID;

    /// <summary>Returns true if the selected set belongs to the lineage.</summary>
    public bool CheckCurrentAncientCategory(int iCategory) =>
        (int?)GetCurrentAncientGroupData()?.a_eCategoryID == iCategory;

    /// <summary>Returns true if the selected set is that of the shown lineage with this element.</summary>
    public bool CheckCurrentAncientGroup(int iGroup) => CheckInfluence(m_eCurrentCategory, bStart: true) == iGroup;

    /// <summary>
    /// Like <see cref="CheckElement"/>, but returns -1 if the selected set belongs to another lineage.
    /// </summary>
    public int CheckInfluence(KQ_InfluenceType eCategory, bool bStart) =>
        CheckCurrentAncientCategory((int)eCategory) ? CheckElement(bStart) : -1;

    /// <summary>Returns the element of the selected set, or compares it with that of the shown set.</summary>
    /// <param name="bStart">
    /// True to return the element, or -1 if no set is selected. False to return 0 if both have the same element, and
    /// otherwise -1.
    /// </param>
    public int CheckElement(bool bStart)
    {
        var iSelected = (int?)GetCurrentAncientGroupData()?.a_eElement ?? -1;
        if (bStart)
            return iSelected;

        return iSelected == m_iCurrentSelectGroup ? 0 : -1;
    }

    /// <summary>Shows the set before this one.</summary>
    public void CategoryLeftButtonUpdate() => ResetGroupUpdate(iSelect: 0);

    /// <summary>Shows the next set.</summary>
    public void CategoryRightButtonUpdate() => ResetGroupUpdate(iSelect: 1);

    /// <summary>Opens a list, in which the player selects a lineage or a set of the shown lineage.</summary>
    /// <param name="vAnchor">The button at which the list appears.</param>
    /// <param name="vIndex">Has the index 0 for lineages, or 1 for sets.</param>
    public void OnClickCategoryGroupSet(SceneObject vAnchor, KQ_IndexCtrl vIndex)
    {
        var isSetList = vIndex.a_iIndex == SetList;
        KQ_SelectItemAtlasCtrl.Open(
            vAnchor,
            isSetList ? GetSetNameKeys() : GetLineageNameKeys(),
            (byte)vIndex.a_iIndex,
            isSetList ? m_iCurrentSelectGroup : (int)m_eCurrentCategory - 1,
            KQ_Constant.m_strSelectAtlasAncinetCategoryPopupUI
        );
    }

    private string[] GetSetNameKeys()
    {
        var vSets = Enumerable.Range(0, AncientSets.SetsPerLineage);
        return [.. vSets.Select(iSet => AncientSets.GetAncientNameKEY(m_eCurrentCategory, iSet))];
    }

    private static string[] GetLineageNameKeys()
    {
        var vLineages = Enumerable.Range(1, AncientSets.LineageCount);
        return [.. vLineages.Select(iLineage => AncientSets.GetLineageNameKey((KQ_InfluenceType)iLineage))];
    }

    /// <summary>Called when the player has selected a lineage or a set in the list.</summary>
    /// <param name="btType">0 for a lineage, 1 for a set.</param>
    /// <param name="iSelect">Index in the list.</param>
    public void ResetSelectEquip(byte btType, int iSelect)
    {
        var eCategory = btType == SetList ? m_eCurrentCategory : (KQ_InfluenceType)(iSelect + 1);
        var iElement = btType == SetList ? iSelect : m_iCurrentSelectGroup;
        if (eCategory == m_eCurrentCategory && iElement == m_iCurrentSelectGroup)
            return;

        m_eCurrentCategory = eCategory;
        m_iCurrentSelectGroup = iElement;
        ResetInforMation();
    }

    /// <summary>Called when the player selects a set on the map. Shows the tributes that it needs.</summary>
    /// <param name="vIndex">
    /// Its index is 0 to 19. While the map only shows one lineage, it is 0 to 4.
    /// </param>
    public void OnPointClick(KQ_IndexCtrl vIndex)
    {
        var isMapComplete = Hero.a_eAncientPassive != KQ_AncientPassiveFlag.none;
        if (isMapComplete)
            m_eCurrentCategory = (KQ_InfluenceType)(vIndex.a_iIndex / AncientSets.SetsPerLineage + 1);

        m_iCurrentSelectGroup = vIndex.a_iIndex % AncientSets.SetsPerLineage;
        if (m_vResourceSliderCtrl.a_iGurrentGroupID != GetCurrentGroupID())
            OnResourceRegist();
    }

    /// <summary>Called when the player selects a passive skill on the map.</summary>
    /// <param name="vIndex">Its index is the <see cref="KQ_InfluenceType"/>.</param>
    public void OnPassiveClick(KQ_IndexCtrl vIndex)
    {
        var ePassive = (KQ_InfluenceType)vIndex.a_iIndex;
        if (ePassive == KQ_InfluenceType.Final)
        {
            OnSkillInfo(KQ_SkillInfoType.skill_final_passive);
            return;
        }

        m_eCurrentCategory = ePassive;
        OnSkillInfo(KQ_SkillInfoType.skill_category_passive);
    }

    public void OnSkillInfoButton(KQ_IndexCtrl vIndex) => OnSkillInfo((KQ_SkillInfoType)vIndex.a_iIndex);

    /// <summary>
    /// Shows a skill. For an active skill, this is the first page. Passive skills are shown with the map.
    /// </summary>
    public void OnSkillInfo(KQ_SkillInfoType eType)
    {
        m_eSkillInfoButtonTyep = eType;
        ShowSkillPanel();
        if (eType == KQ_SkillInfoType.skill_active)
            ShowFirstPage();
        else
            CheckAncientResponse();

        ResetSkillInfo();
        UpdateBackground();
    }

    /// <summary>Shows the weapon of the set and its items instead of the map.</summary>
    private void ShowFirstPage()
    {
        m_vCharacterInfo.SetActive(true);
        m_vSkillOpenTab.SetActive(false);
        a_vTopMenu.OrNull()?.SetAncientButtonType(bHome: true);
        ResetButtonSet();
        CheckAncientChangeButton();
        ResetInventoryItem();
        EquipItem();
        m_bAutoRot = true;
    }

    /// <summary>Shows the map instead of the weapon.</summary>
    public void OnRegistComplete()
    {
        m_vCharacterInfo.SetActive(false);
        m_vSkillOpenTab.SetActive(true);
        ShowTributePanel();
    }

    /// <summary>Opens the page where the player offers tributes.</summary>
    public void OnResourceRegist() => OnSubPage(KQ_AncientForceResourcesBtnType.Resources_regist);

    /// <summary>Opens the page for passive skills.</summary>
    public void OnPassiveSkillInfo() => OnSubPage(KQ_AncientForceResourcesBtnType.ancient_skill);

    /// <summary>Updates the map, for example when the progress with a set has changed.</summary>
    public void CheckAncientResponse()
    {
        var isForTributes = m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_active;
        SubPageCheck(
            isForTributes
                ? KQ_AncientForceResourcesBtnType.Resources_regist
                : KQ_AncientForceResourcesBtnType.ancient_skill
        );
    }

    /// <summary>Opens the popup where the player offers tributes.</summary>
    public void OnOpenMaterialStorage() =>
        AddPopup<KQ_AncientMaterialStorageCtrl>(KQ_Constant.m_strAncientMaterialStoragePopupUI)
            .OrNull()
            ?.ResetCTRL(GetCurrentGroupID());

    /// <summary>Goes back to the first page, and to the set that it has shown last.</summary>
    public void CheckBackButton()
    {
        if (!a_bShowsInnerView)
            return;

        // The keyboard focus returns to the button that has opened the page.
        var iOpenedBy = m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_active ? 0 : 1;
        m_eCurrentCategory = m_vAncientForceSkillCtrl.a_eSaveActiveCategory;
        m_iCurrentSelectGroup = m_vAncientForceSkillCtrl.a_iSaveActiveCurrentSelectGroup;
        ResetInforMation();
        FocusOrder.MoveFocusTo(m_vAncientForceSkillCtrl.m_vSkillInfoButtons.Children[iOpenedBy]);
    }

    /// <summary>Handles the back key. It leads to the first page, and from there out of the screen.</summary>
    public override void OnTouchBackButton()
    {
        var isInputOff = m_vUICamera.OrNull() is { Enabled: false };
        if (Input.Back && a_bShowsInnerView && !isInputOff)
            CheckBackButton();
        else
            base.OnTouchBackButton();
    }

    /// <summary>Opens the first page with the set that the player has selected for the hero.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        if (Account.GetCharacterDB() == null)
            return;

        // The ids of the classes begin at 1.
        m_iCurrentCharacterIndex = Hero.a_iID - 1;

        // A category has one set for each element, in the same order. So the element is also the index of the set.
        if (GetCurrentAncientGroupData() is { } vSelectedSet)
        {
            m_eCurrentCategory = vSelectedSet.a_eCategoryID;
            m_iCurrentSelectGroup = (int)vSelectedSet.a_eElement;
        }

        InItChar();
        ResetInforMation();
        Start(WaeponAutoRot());
        Start(CheckSoulBuffActive());
        a_vTopMenu.OrNull()?.SetNewSkillMARK(a_bHasNewSKILL);
        CreateBuffRoot(a_vTopMenu.OrNull()?.a_vBuffUI);
    }

    /// <summary>Shows the next or the previous one of the twenty sets. The first one follows after the last.</summary>
    /// <param name="iSelect">1 for the next set, 0 for the previous one.</param>
    private void ResetGroupUpdate(int iSelect)
    {
        const int SetCount = AncientSets.LineageCount * AncientSets.SetsPerLineage;
        var iStep = iSelect == 1 ? 1 : -1;
        var iShown = AncientMap.GetPointIndex(m_eCurrentCategory, m_iCurrentSelectGroup);
        var iNext = (iShown + iStep + SetCount) % SetCount;
        m_eCurrentCategory = (KQ_InfluenceType)(iNext / AncientSets.SetsPerLineage + 1);
        m_iCurrentSelectGroup = iNext % AncientSets.SetsPerLineage;
        ResetInforMation();
    }

    /// <summary>Opens the first page with the shown set.</summary>
    private void ResetInforMation() => OnSkillInfo(KQ_SkillInfoType.skill_active);

    /// <summary>
    /// Opens one of the pages with the map of all ancient sets: for offering resources to them, or for passive skills.
    /// </summary>
    private void OnSubPage(KQ_AncientForceResourcesBtnType ePage)
    {
        // The back button leads to the first page, and not out of the screen.
        a_vTopMenu.OrNull()?.SetAncientButtonType(bHome: false);
        if (ePage == KQ_AncientForceResourcesBtnType.ancient_skill)
        {
            OnSkillInfo(KQ_SkillInfoType.skill_category_passive);
            return;
        }

        ShowTributePanel();
        m_vResourceSliderCtrl.ResetCTRL(GetCurrentGroupID());

        // Update the map of the sets.
        CheckAncientResponse();
        UpdateBackground();
    }

    /// <summary>
    /// Updates the map. The player can select sets on the page for tributes, and otherwise passive skills.
    /// </summary>
    private void SubPageCheck(KQ_AncientForceResourcesBtnType ePage)
    {
        KQ_InfluenceType? ePassive = ePage == KQ_AncientForceResourcesBtnType.ancient_skill ? ShownPassive : null;
        m_vMap.Show(Hero, m_eCurrentCategory, m_iCurrentSelectGroup, ePassive);
    }

    private void ShowSkillPanel() => ActiveDefaultMenu(true);

    private void ShowTributePanel() => ActiveDefaultMenu(false);

    /// <summary>Shows the skill panel, or the panel for tributes.</summary>
    /// <param name="bShown">False for the panel for tributes.</param>
    private void ActiveDefaultMenu(bool bShown)
    {
        m_vInventoryItemlistObj.SetActive(bShown);
        foreach (var vPart in m_vHideSetting)
            vPart.SetActive(!bShown);
    }

    /// <summary>Shows the skill on its panel.</summary>
    private void ResetSkillInfo()
    {
        if (m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_active)
            m_vAncientForceSkillCtrl.ResetActive(GetCurrentGroupID(), iStat: 0);
        else
            m_vAncientForceSkillCtrl.ResetPassive((int)ShownPassive);
    }

    /// <summary>Updates the buttons that select a lineage and a set.</summary>
    private void ResetButtonSet()
    {
        ResetCategoryButtonSet();
        ResetGorupButtonSet();
        ResetButtonSetSpriet();
    }

    /// <summary>Updates the button that selects a lineage.</summary>
    private void ResetCategoryButtonSet()
    {
        ResetLocalizeKEY(m_vCategoryName, AncientSets.GetLineageNameKey(m_eCurrentCategory));
        m_vButtonSetSpriet[0].Owner.SetActive(CheckCurrentAncientCategory((int)m_eCurrentCategory));
    }

    /// <summary>Updates the button that selects a set of the lineage.</summary>
    private void ResetGorupButtonSet()
    {
        ResetLocalizeKEY(m_vGroupName, AncientSets.GetAncientNameKEY(m_eCurrentCategory, m_iCurrentSelectGroup));
        m_vButtonSetSpriet[1].Owner.SetActive(CheckCurrentAncientGroup(m_iCurrentSelectGroup));
    }

    /// <summary>Shows the sign of the selected set on both buttons.</summary>
    private void ResetButtonSetSpriet()
    {
        if (GetCurrentAncientGroupData() is not { } vSelectedSet)
            return;

        foreach (var vMark in m_vButtonSetSpriet)
        {
            vMark.SpriteName = KQ_ResMGR.GetSimpleAncientMarkICOM((int)vSelectedSet.a_eCategoryID - 1);
            vMark.Colour = AncientSets.ColourOf(vSelectedSet.a_eElement);
        }
    }

    /// <summary>Shows the button that selects the set, if it is not selected yet.</summary>
    private void CheckAncientChangeButton()
    {
        m_vChangeButton.SetActive(!ShownProgress.a_bApplying);
        AncientChangeBuff();
    }

    /// <summary>Shows the sign that belongs to the skill in the background.</summary>
    private void UpdateBackground()
    {
        SetBackSpriteName();
        SetBackSpriteColor();
    }

    /// <summary>Shows the sign of the lineage, or that of the final passive skill, in the background.</summary>
    private void SetBackSpriteName()
    {
        var isMapComplete = Hero.a_eAncientPassive != KQ_AncientPassiveFlag.none;
        m_vBackSprite.SpriteName = AncientSets.GetLineageSign(isMapComplete ? ShownPassive : m_eCurrentCategory);
    }

    /// <summary>Gives the sign the colour of the shown set's element. It is grey for passive skills.</summary>
    private void SetBackSpriteColor()
    {
        var isActiveSkill = m_eSkillInfoButtonTyep == KQ_SkillInfoType.skill_active;
        var vColour = isActiveSkill
            ? AncientSets.ColourOf((KQ_ElementType)m_iCurrentSelectGroup)
            : Theme.Colours["off"];
        m_vBackSprite.Colour = vColour;
        m_vBackGlow.Colour = vColour;
    }
}
