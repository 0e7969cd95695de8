namespace Orvane.Game;

// The sample hero, who is equipped with the shown set, and the bonuses of the set. Nothing here changes the account.
public partial class KQ_ItemAtlasUI
{
    /// <summary>Id of the animation that the sample heroes play.</summary>
    private const int MenuPose = 110;
    private const int MaxLevelOfHighestGrade = 40;
    private const int PreviousClass = 0;
    private const int NextClass = 2;

    /// <summary>Parents of the sample heroes, one for each class.</summary>
    [Needed]
    public SceneObject[] m_vCharSLOTs = [];

    /// <summary>Buttons that change the class: [0] previous, [1] next.</summary>
    [Needed]
    public Button[] m_vCharacterSelectButton = [];

    [Needed]
    public Label m_vClassName = null!;

    /// <summary>The ten slots around the hero. The index is a <see cref="KQ_EquipPart"/>.</summary>
    [Needed]
    public KQ_ItemCtrl[] m_vItemCtrl = [];

    /// <summary>Lines between slots whose items form chemistry.</summary>
    [Needed]
    public KQ_ChemistrySetEffectCtrl m_vChemiLine = null!;

    /// <summary>Stats that the set raises through chemistry.</summary>
    [Needed]
    public SheetSection m_vChemistry = null!;

    /// <summary>Stats that the items of the set raise.</summary>
    [Needed]
    public SheetSection m_vEquipState = null!;

    /// <summary>Name of the selected grade: [0] in the item book, [1] in the package view.</summary>
    [Needed]
    public Label[] m_vGradeNames = [];

    [Needed]
    public Label m_vLevelName = null!;

    [Needed]
    public Label m_vGroupExplain = null!;

    /// <summary>Mark of the ancient category: [0] in the item book, [1] in the package view.</summary>
    [Needed]
    public Sprite[] m_vSetMarks = [];

    /// <summary>Package view: name of the set.</summary>
    [Needed]
    public Label m_vPackageName = null!;

    /// <summary>Package view: name of the set's variant.</summary>
    [Needed]
    public Label m_vPackageVariant = null!;

    /// <summary>Package view: what the set does.</summary>
    [Needed]
    public Label m_vItemExplain = null!;

    /// <summary>Package view: the bonus of the complete set for heroes who have it as their ancient force.</summary>
    [Needed]
    public Label m_vAncientEffect = null!;

    /// <summary>Package view: the ancient force of the player's hero.</summary>
    [Needed]
    public Label m_vAncientForceText = null!;

    /// <summary>Package view: a glow behind the mark, if the set is the ancient force of the player's hero.</summary>
    [Needed]
    public SceneObject m_vCurrentAncientforceEffect = null!;

    /// <summary>The sample heroes, one for each class. Only one of them is shown.</summary>
    private readonly KQ_CharacterCtrl?[] m_vMainChar = new KQ_CharacterCtrl?[m_iCharacterClassCount];

    /// <summary>The stats of each class without equipment. The second index is a <see cref="KQ_StatType"/>.</summary>
    private readonly int[][] m_iBaseStat = new int[m_iCharacterClassCount][];

    /// <summary>The ten rows of the item table that make up the shown set.</summary>
    private List<KQ_ItemData> m_vClassItem = [];

    /// <summary>Samples of <see cref="m_vClassItem"/> at the selected grade and level.</summary>
    private List<KQ_GearItem> m_vGEARs = [];

    /// <summary>
    /// The highest level that the player can select. Items of the highest grade can be transcended to 40.
    /// </summary>
    public int a_iLevelItemCount
    {
        get
        {
            // The selected grade is counted from 1, so "count" is the highest grade.
            bool isHighestGrade = m_iCurrentSelectGrade == (int)KQ_ItemGradeType.count;
            return isHighestGrade ? MaxLevelOfHighestGrade : Smithing.BaseMaxLevel;
        }
    }

    private KQ_CharacterCtrl? ShownHero => m_vMainChar[m_iCurrentSelectCharacter].OrNull();

    /// <summary>
    /// Finds the ten items of the selected set. Some packages sell items that the item book does not list. These are
    /// preferred in the package view if the set is complete.
    /// </summary>
    public void GetUseItem()
    {
        int iSetGroup = GetSetRow(m_iCurrentSelectCharacter, m_iCurrentSelectGroup).a_iID;
        m_vClassItem = IsPackage ? KQ_ItemData.a_vSpecialItemData.FindAll(IsOfSelectedSet) : [];
        if (m_vClassItem.Count < m_vItemCtrl.Length)
            m_vClassItem = KQ_ItemData.a_vBookItemData.FindAll(IsOfSelectedSet);

        bool IsOfSelectedSet(KQ_ItemData vRow) =>
            vRow.a_iSetGroup == iSetGroup && vRow.a_btSetID == m_iCurrentSelectSet;
    }

    /// <summary>Equips the sample hero with the set at the selected grade and level, and updates the preview.</summary>
    public void EquipItem()
    {
        m_vGEARs = m_vClassItem.ConvertAll(CreateSample);
        SettingGradeLevelUpgradeLocalize();
        ItemEquipCharacterInfo();
        ChangeItem();
        m_vKindList.Scroll.ResetToStart();
    }

    /// <summary>Puts the samples on the hero and into the slots, and lists the bonuses of the set.</summary>
    public void ItemEquipCharacterInfo()
    {
        if (ShownHero is not { a_vCharacterDB: { } vDB } vFigure)
            return;

        EquipSamples(vDB, vFigure);

        // All items of a set have the same element.
        var eElement = m_vClassItem[0].a_eElementType;
        ShowSetMarks(eElement);
        ListBonuses(vDB, eElement);
        ResetFormatKEY(m_vGroupExplain, SetTexts.EffectKey);
        if (IsPackage)
            PackageExplain();
    }

    private void EquipSamples(KQ_CharacterDB vHero, KQ_CharacterCtrl vFigure)
    {
        foreach (var vGear in m_vGEARs)
            vHero.EquipGEAR(vGear);
        vHero.UpdateSTATs();
        vFigure.ResetGEARs();
        foreach (var (vSlot, vGear) in m_vItemCtrl.Zip(m_vGEARs))
            vSlot.ResetITEM(vGear, KQ_InventoryIconType.small);

        m_vChemiLine.ResetChemiLine(m_vGEARs, vFigure);
    }

    /// <summary>Shows the mark of the selected category in the colour of the set's element.</summary>
    private void ShowSetMarks(KQ_ElementType eElement)
    {
        foreach (var vMark in m_vSetMarks)
        {
            vMark.SpriteName = KQ_ResMGR.GetAncientMarkICOM(CategoryIndex);
            vMark.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetElementColor(eElement));
        }
    }

    /// <summary>
    /// Lists what the items raise because they have the same element, because they belong to one set, and by
    /// themselves.
    /// </summary>
    private void ListBonuses(KQ_CharacterDB vHero, KQ_ElementType eElement)
    {
        ResetChemiMainLabel(vHero, eElement);
        ResetChemiSubLabel(vHero, eElement);
        ResetCurrentStat(vHero, eElement);
    }

    /// <summary>
    /// Returns true if the package view shows the set that the player's hero has as their ancient force.
    /// </summary>
    public bool CheckCurrentAncient()
    {
        if (!IsPackage)
            return false;

        int iShownSet = GetSetRow(OwnClass, m_iCurrentSelectGroup).a_iID;
        return OwnHero?.a_vAncientForce?.a_iSetGroupID == iShownSet;
    }

    /// <summary>Shows the names of the selected grade and level.</summary>
    public void SettingGradeLevelUpgradeLocalize()
    {
        var eGrade = (KQ_ItemGradeType)(m_iCurrentSelectGrade - 1);
        ResetFormatKEY(m_vLevelName, "text_key_ui_format_level", m_iCurrentSelectLevel);
        foreach (var vName in m_vGradeNames)
        {
            ResetFormatKEY(vName, KQ_ResMGR.GetGradeName(eGrade));
            vName.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetRatingColor(eGrade));
        }
    }

    /// <summary>Opens the drop-down list of grades or levels.</summary>
    /// <param name="vParent">The button below which the list opens.</param>
    /// <param name="vCtrl">Its index is a <see cref="KQ_StatusType"/>.</param>
    public void OnClickStatusMenu(SceneObject vParent, KQ_IndexCtrl vCtrl)
    {
        string strTemplate = IsPackage
            ? KQ_Constant.m_strSelectAtlasScreenPackagePopupUI
            : KQ_Constant.m_strSelectAtlasScreenPopupUI;
        AddPopup<KQ_StatusScreenCtrl>(strTemplate)
            .OrNull()
            ?.ResetStatusScreenCtrl(this, (KQ_StatusType)vCtrl.a_iIndex, vParent.Get<Widget>()!);
    }

    /// <summary>Called when the player has selected a grade or level in the drop-down list.</summary>
    public void SelectStatusButton(int iIndex, KQ_StatusType eType)
    {
        if (eType == KQ_StatusType.grade)
            UpdateGradeButton(iIndex);
        else if (eType == KQ_StatusType.level)
            UpdateLevelButton(iIndex);
    }

    /// <summary>Selects a grade, counted from 1. Lowers the level if it is too high for the grade.</summary>
    public void UpdateGradeButton(int iIndex)
    {
        m_iCurrentSelectGrade = iIndex;
        bool isTranscendedLevel = m_iCurrentSelectLevel > Smithing.BaseMaxLevel;
        UpdateLevelButton(isTranscendedLevel ? a_iLevelItemCount : m_iCurrentSelectLevel);
    }

    public void UpdateLevelButton(int iIndex)
    {
        m_iCurrentSelectLevel = iIndex;
        EquipItem();
    }

    /// <summary>Called by the buttons that show the set on the previous or next class.</summary>
    public void OnClickSelectCharClass(KQ_IndexCtrl vCtrl)
    {
        int iStep = vCtrl.a_iIndex switch
        {
            PreviousClass => -1,
            NextClass => 1,
            _ => 0,
        };
        m_iCurrentSelectCharacter = Math.Clamp(m_iCurrentSelectCharacter + iStep, 0, m_iCharacterClassCount - 1);

        // The preview may show an item of the previous class, so close it.
        ActiveDefaultMenu(false);
        SetVisibleCharacter();
        ShowSet();
    }

    private static SheetRow AddStatRow(SheetSection vSection, KQ_StatType eStat, KQ_ElementType eElement, int iValue)
    {
        bool isElementStat = eStat is KQ_StatType.ElementAP or KQ_StatType.ElementDP;
        if (!isElementStat)
            return vSection.Add(KQ_FormulaData.GetStatIcon(eStat)).Show(eStat, iValue);

        var vRow = vSection.Add(KQ_ResMGR.GetElementIconName(eElement)).Show(eStat, iValue);
        vRow.m_vName.SetFormat(KQ_ResMGR.GetElementStatName(eElement, eStat));
        vRow.m_vName.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetElementColor(eElement));
        return vRow;
    }

    /// <summary>Creates an item of the selected grade and level that belongs to nobody.</summary>
    private KQ_GearItem CreateSample(KQ_ItemData vRow)
    {
        var vSample = KQ_ItemBase.CreateItem<KQ_GearItem>(vRow)!;
        vSample.a_eGrade = (KQ_ItemGradeType)(m_iCurrentSelectGrade - 1);
        vSample.a_iUpgrade = m_iCurrentSelectLevel;
        vSample.CreateItemSkill();
        vSample.UpdateSTATs();
        return vSample;
    }

    /// <summary>Creates the sample heroes, and makes the slots open the preview.</summary>
    private void InitChar()
    {
        m_iSpawnAnimID = MenuPose;
        const KQ_ClassType FirstClass = KQ_ClassType.burster;
        for (int i = 0; i < m_iCharacterClassCount; i++)
        {
            var vClassData = KQ_ClassData.GetClassData(FirstClass + (byte)i);
            var vHero = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(vClassData);
            vHero.UpdateSTATs();

            // Keep the stats without equipment, to show later how much a set raises them.
            m_iBaseStat[i] =
            [
                .. Enumerable.Range(0, (int)KQ_StatType.Count).Select(iStat => vHero.GetSTAT((KQ_StatType)iStat)),
            ];
            m_vMainChar[i] = CreateMenuFigure(vHero);
        }

        foreach (var vSlot in m_vItemCtrl)
        {
            vSlot.a_eUIType = KQ_EventUIType.detailinfo;
            vSlot.Owner.Get<Button>()?.Clicked.Add(new Callback(this, nameof(OnClickEquipItem), vSlot, Owner));
        }
    }

    /// <summary>Shows the hero of the selected class, and disables the button that has no further class.</summary>
    private void SetVisibleCharacter()
    {
        foreach (var (i, vFigure) in m_vMainChar.Index())
        {
            FigureRotator.PlaceFigure(vFigure, m_vCharSLOTs[i]);
            m_vCharSLOTs[i].SetActive(i == m_iCurrentSelectCharacter);
        }

        m_vCharacterSelectButton[0].Usable = m_iCurrentSelectCharacter > 0;
        m_vCharacterSelectButton[1].Usable = m_iCurrentSelectCharacter < m_iCharacterClassCount - 1;
        ResetFormatKEY(m_vClassName, m_vCharacterClassTypeKey[m_iCurrentSelectCharacter]);
    }

    /// <summary>Lists the element stats that chemistry raises.</summary>
    private void ResetChemiMainLabel(KQ_CharacterDB vHero, KQ_ElementType eElement)
    {
        m_vChemistry.Clear();
        foreach (var eStat in (ReadOnlySpan<KQ_StatType>)[KQ_StatType.ElementAP, KQ_StatType.ElementDP])
            AddChemistryRow(eStat, eElement, vHero.GetCharChemiElementSTAT(eStat, eElement));
    }

    /// <summary>Lists the two stats that equipping items of the same set raises.</summary>
    private void ResetChemiSubLabel(KQ_CharacterDB vHero, KQ_ElementType eElement)
    {
        foreach (var (eStat, iValue) in vHero.a_dicChemiSetSTATs)
            AddChemistryRow(eStat, eElement, iValue);
    }

    /// <summary>
    /// Adds a stat that chemistry raises. It is higher, and shown in green, if the set is the ancient force of the
    /// player's hero.
    /// </summary>
    private void AddChemistryRow(KQ_StatType eStat, KQ_ElementType eElement, int iValue)
    {
        bool isAncientForce = CheckCurrentAncient();
        int iBonus = isAncientForce ? (int)(iValue * KQ_FormulaData.GetChemiStatByAncientForce(iIndex: 1)) : 0;
        var vRow = AddStatRow(m_vChemistry, eStat, eElement, iValue + iBonus);
        vRow.m_vValue.Colour = Theme.Colours[isAncientForce ? "success" : "text1"];
    }

    /// <summary>Lists the stats that the items raise, without what chemistry adds.</summary>
    private void ResetCurrentStat(KQ_CharacterDB vHero, KQ_ElementType eElement)
    {
        m_vEquipState.Clear();
        int[] vBaseStats = m_iBaseStat[m_iCurrentSelectCharacter];
        foreach (var eStat in m_vClassItem.SelectMany(vRow => vRow.a_vUseSTATs).Distinct())
        {
            int iGain = vHero.GetSTAT(eStat) - vHero.GetCharChemiSetSTAT(eStat) - vBaseStats[(int)eStat];
            AddStatRow(m_vEquipState, eStat, eElement, Math.Abs(iGain));
        }
    }

    /// <summary>
    /// Fills the texts of the package view: the shown set, its bonuses, and whether the hero has selected it as their
    /// ancient force.
    /// </summary>
    private void PackageExplain()
    {
        string strSet = Localization.Get(SetTexts.a_strNameSetKey);
        ResetFormatKEY(m_vPackageName, SetTexts.a_strNameSetKey);
        ResetFormatKEY(m_vPackageVariant, VariantKey);
        ResetFormatKEY(
            m_vItemExplain,
            "text_key_ui_setshop_information_format",
            strSet,
            new LocalizedText(KQ_FormulaData.GetStatTypename(SetTexts.a_eSetStat1)),
            new LocalizedText(KQ_FormulaData.GetStatTypename(SetTexts.a_eSetStat2)),
            new LocalizedText(SetTexts.ShopEffectKey)
        );

        ShowSetBonus(strSet);
    }

    /// <summary>
    /// Names the ancient force of the player's hero, with which the package view begins. The text stays when the player
    /// turns to other sets.
    /// </summary>
    private void ShowOwnAncientForce()
    {
        if (CheckCurrentAncient())
        {
            var vCategory = new LocalizedText(m_strCategoryKEYs[CategoryIndex]);
            var vSet = new LocalizedText(SetTexts.a_strNameSetKey);
            ResetFormatKEY(m_vAncientForceText, "text_key_setshop_my_mark", vCategory, vSet);
        }
        else if (OwnHero?.a_vAncientForce == null)
        {
            ResetFormatKEY(m_vAncientForceText, "text_key_setshop_no_mark");
        }
    }

    /// <summary>
    /// Shows the bonus of the whole set. The shown stats include it if the set is the ancient force of the player's
    /// hero. This is the one set that the player has selected for a bonus.
    /// </summary>
    private void ShowSetBonus(string strSet)
    {
        bool isAncientForce = CheckCurrentAncient();
        ResetFormatKEY(
            m_vAncientEffect,
            isAncientForce ? "text_key_ui_ancient_force_buff_apply" : "text_key_ui_create_char_ancient_info",
            strSet,
            KQ_FormulaData.GetChemiStatByAncientForce(iIndex: 0)
        );

        // This is a glow behind the mark of the set.
        m_vCurrentAncientforceEffect.SetActive(isAncientForce);
    }
}
