namespace Orvane.Game;

// The sample hero in the shown set, and what the set gives him. Nothing here belongs to the account.
public partial class KQ_ItemAtlasUI
{
    private const int MenuPose = 110;
    private const int PreviousClass = 0;
    private const int NextClass = 2;

    /// <summary>Where the sample of each class stands.</summary>
    [Needed]
    public SceneObject[] m_vCharSLOTs = [];

    /// <summary>The arrows to the previous and the next class.</summary>
    [Needed]
    public Button[] m_vCharacterSelectButton = [];

    [Needed]
    public Label m_vClassName = null!;

    /// <summary>The ten slots, by <see cref="KQ_EquipPart"/>.</summary>
    [Needed]
    public KQ_ItemCtrl[] m_vItemCtrl = [];

    [Needed]
    public KQ_ChemistrySetEffectCtrl m_vChemiLine = null!;

    [Needed]
    public SheetSection m_vChemistry = null!;

    [Needed]
    public SheetSection m_vEquipState = null!;

    [Needed]
    public Label[] m_vGradeNames = [];

    [Needed]
    public Label m_vLevelName = null!;

    [Needed]
    public Label m_vGroupExplain = null!;

    [Needed]
    public Sprite[] m_vSetMarks = [];

    /// <summary>
    /// The package view's lines: the set, its variant, what it gives, its ancient bonus, and whether that is the
    /// hero's.
    /// </summary>
    [Needed]
    public Label m_vPackageName = null!,
        m_vPackageVariant = null!,
        m_vItemExplain = null!,
        m_vAncientEffect = null!,
        m_vCurrentAncientforce = null!;

    /// <summary>Pulses behind the mark of the hero's own set.</summary>
    [Needed]
    public SceneObject m_vCurrentAncientforceEffect = null!;

    private readonly KQ_CharacterCtrl?[] m_vMainChar = new KQ_CharacterCtrl?[m_iCharacterClassCount];

    /// <summary>By class, the stats without gear.</summary>
    private readonly int[][] m_iBaseStat = new int[m_iCharacterClassCount][];

    private List<KQ_ItemData> m_vClassItem = [];
    private List<KQ_GearItem> m_vGEARs = [];

    /// <summary>Items of the highest grade transcend to twice the usual level.</summary>
    public int a_iLevelItemCount => m_iCurrentSelectGrade == (int)KQ_ItemGradeType.count ? 40 : 20;

    private KQ_CharacterCtrl? Sample => m_vMainChar[m_iCurrentSelectCharacter].OrNull();

    public void GetUseItem()
    {
        int iGroup = GroupRow(m_iCurrentSelectCharacter, m_iCurrentSelectGroup).a_iID;
        m_vClassItem = IsPackage ? KQ_ItemData.a_vSpecialItemData.FindAll(Belongs) : [];
        if (m_vClassItem.Count < m_vItemCtrl.Length)
            m_vClassItem = KQ_ItemData.a_vBookItemData.FindAll(Belongs);

        bool Belongs(KQ_ItemData vRow) => vRow.a_iSetGroup == iGroup && vRow.a_btSetID == m_iCurrentSelectSet;
    }

    public void EquipItem()
    {
        m_vGEARs = m_vClassItem.ConvertAll(MakeSample);
        SettingGradeLevelUpgradeLocalize();
        ItemEquipCharacterInfo();
        ChangeItem();
    }

    public void ItemEquipCharacterInfo()
    {
        if (Sample is not { a_vCharacterDB: { } vDB } vUnit)
            return;

        m_vGEARs.ForEach(vGear => vDB.EquipGEAR(vGear));
        vDB.UpdateSTATs();
        vUnit.ResetGEARs();
        foreach (var (vSlot, vGear) in m_vItemCtrl.Zip(m_vGEARs))
            vSlot.ResetITEM(vGear, KQ_InventoryIconType.small);
        m_vChemiLine.ResetChemiLine(m_vGEARs, vUnit);

        var eElement = m_vClassItem[0].a_eElementType;
        ResetFormatKEY(m_vGroupExplain, Texts.a_strSetKey1);
        foreach (var vMark in m_vSetMarks)
        {
            vMark.SpriteName = KQ_ResMGR.GetAncientMarkICOM((int)m_eCurrentSelectCategory - 1);
            vMark.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetElementColor(eElement));
        }

        ResetChemiMainLabel(vDB, eElement);
        ResetChemiSubLabel(vDB, eElement);
        ResetCurrentStat(vDB, eElement);
        if (IsPackage)
            PackageExplain();
    }

    /// <summary>The package view shows the set of the hero's own ancient force.</summary>
    public bool CheckCurrentAncient() =>
        IsPackage && OwnHero?.a_vAncientForce?.a_iSetGroupID == GroupRow(OwnClass, m_iCurrentSelectGroup).a_iID;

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

    public void OnClickStatusMenu(SceneObject vParent, KQ_IndexCtrl vCtrl) =>
        AddPopup<KQ_StatusScreenCtrl>(
                IsPackage ? KQ_Constant.m_strSelectAtlasScreenPackagePopupUI : KQ_Constant.m_strSelectAtlasScreenPopupUI
            )
            .OrNull()
            ?.ResetStatusScreenCtrl(this, (KQ_StatusType)vCtrl.a_iIndex, vParent.Get<Widget>()!);

    public void SelectStatusButton(int iIndex, KQ_StatusType eType)
    {
        if (eType == KQ_StatusType.grade)
            UpdateGradeButton(iIndex);
        else if (eType == KQ_StatusType.level)
            UpdateLevelButton(iIndex);
    }

    public void UpdateGradeButton(int iIndex)
    {
        m_iCurrentSelectGrade = iIndex;
        UpdateLevelButton(m_iCurrentSelectLevel > Smithing.BaseMaxLevel ? a_iLevelItemCount : m_iCurrentSelectLevel);
    }

    public void UpdateLevelButton(int iIndex)
    {
        m_iCurrentSelectLevel = iIndex;
        EquipItem();
    }

    public void OnClickSelectCharClass(KQ_IndexCtrl vCtrl)
    {
        int iStep = vCtrl.a_iIndex switch
        {
            PreviousClass => -1,
            NextClass => 1,
            _ => 0,
        };
        m_iCurrentSelectCharacter = Math.Clamp(m_iCurrentSelectCharacter + iStep, 0, m_iCharacterClassCount - 1);
        ActiveDefaultMenu(false);
        SetVisibleCharacter();
        ShowSet();
    }

    private static SheetRow AddRow(SheetSection vSection, KQ_StatType eStat, KQ_ElementType eElement, int iValue)
    {
        if (eStat is not (KQ_StatType.ElementAP or KQ_StatType.ElementDP))
            return vSection.Add(KQ_FormulaData.GetStatIcon(eStat)).Show(eStat, iValue);

        var vRow = vSection.Add(KQ_ResMGR.GetElementIconName(eElement)).Show(eStat, iValue);
        vRow.m_vName.SetFormat(KQ_ResMGR.GetElementStatName(eElement, eStat));
        vRow.m_vName.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetElementColor(eElement));
        return vRow;
    }

    private KQ_GearItem MakeSample(KQ_ItemData vRow)
    {
        var vGear = KQ_ItemBase.CreateItem<KQ_GearItem>(vRow)!;
        (vGear.a_eGrade, vGear.a_iUpgrade) = ((KQ_ItemGradeType)(m_iCurrentSelectGrade - 1), m_iCurrentSelectLevel);
        vGear.CreateItemSkill();
        vGear.UpdateSTATs();
        return vGear;
    }

    private void InitChar()
    {
        m_iSpawnAnimID = MenuPose;
        for (int i = 0; i < m_iCharacterClassCount; i++)
        {
            var vDB = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(
                KQ_ClassData.GetClassData(KQ_ClassType.burster + (byte)i)
            );
            vDB.UpdateSTATs();
            m_iBaseStat[i] =
            [
                .. Enumerable.Range(0, (int)KQ_StatType.Count).Select(iStat => vDB.GetSTAT((KQ_StatType)iStat)),
            ];
            m_vMainChar[i] =
                CreateUnit(vDB, null, KQ_UnitType.Char, default, default, default, true, 0) as KQ_CharacterCtrl;
        }

        foreach (var vSlot in m_vItemCtrl)
        {
            vSlot.a_eUIType = KQ_EventUIType.detailinfo;
            vSlot.Owner.Get<Button>()?.Clicked.Add(new Callback(this, nameof(OnClickEquipItem), vSlot, Owner));
        }
    }

    private void SetVisibleCharacter()
    {
        foreach (var (i, vUnit) in m_vMainChar.Index())
        {
            FigureRotator.PlaceFigure(vUnit, m_vCharSLOTs[i]);
            m_vCharSLOTs[i].SetActive(i == m_iCurrentSelectCharacter);
        }

        m_vCharacterSelectButton[0].Usable = m_iCurrentSelectCharacter > 0;
        m_vCharacterSelectButton[1].Usable = m_iCurrentSelectCharacter < m_iCharacterClassCount - 1;
        ResetFormatKEY(m_vClassName, m_vCharacterClassTypeKey[m_iCurrentSelectCharacter]);
    }

    /// <summary>What chemistry gives with the set's element.</summary>
    private void ResetChemiMainLabel(KQ_CharacterDB vDB, KQ_ElementType eElement)
    {
        m_vChemistry.Clear();
        foreach (var eStat in (ReadOnlySpan<KQ_StatType>)[KQ_StatType.ElementAP, KQ_StatType.ElementDP])
            AddChemistry(eStat, eElement, vDB.GetCharChemiElementSTAT(eStat, eElement));
    }

    /// <summary>What wearing the whole set adds to that.</summary>
    private void ResetChemiSubLabel(KQ_CharacterDB vDB, KQ_ElementType eElement)
    {
        foreach (var (eStat, iValue) in vDB.a_dicChemiSetSTATs)
            AddChemistry(eStat, eElement, iValue);
    }

    private void AddChemistry(KQ_StatType eStat, KQ_ElementType eElement, int iValue)
    {
        bool bAncient = CheckCurrentAncient();
        int iBonus = bAncient ? (int)(iValue * KQ_FormulaData.GetChemiStatByAncientForce(1)) : 0;
        AddRow(m_vChemistry, eStat, eElement, iValue + iBonus).m_vValue.Colour = Theme.Colours[
            bAncient ? "success" : "text1"
        ];
    }

    private void ResetCurrentStat(KQ_CharacterDB vDB, KQ_ElementType eElement)
    {
        m_vEquipState.Clear();
        foreach (var eStat in m_vClassItem.SelectMany(vRow => vRow.a_vUseSTATs).Distinct())
        {
            int iGain =
                vDB.GetSTAT(eStat)
                - vDB.GetCharChemiSetSTAT(eStat)
                - m_iBaseStat[m_iCurrentSelectCharacter][(int)eStat];
            AddRow(m_vEquipState, eStat, eElement, Math.Abs(iGain));
        }
    }

    private void PackageExplain()
    {
        bool bAncient = CheckCurrentAncient();
        string strGroup = Localization.Get(Texts.a_strNameSetKey);
        string strCategory = Localization.Get(m_strCategoryKEYs[(int)m_eCurrentSelectCategory - 1]);
        ResetFormatKEY(m_vPackageName, Texts.a_strNameSetKey);
        ResetFormatKEY(m_vPackageVariant, VariantKey);
        ResetFormatKEY(
            m_vItemExplain,
            "text_key_ui_setshop_information_format",
            strGroup,
            new LocalizedText(KQ_FormulaData.GetStatTypename(Texts.a_eSetStat1)),
            new LocalizedText(KQ_FormulaData.GetStatTypename(Texts.a_eSetStat2)),
            new LocalizedText(Texts.a_strSetKey2)
        );
        bool bWorn = bAncient && OwnHero!.AncientForceCheck(OwnHero);
        ResetFormatKEY(
            m_vAncientEffect,
            bWorn ? "text_key_ui_ancient_force_buff_apply" : "text_key_ui_create_char_ancient_info",
            strGroup,
            KQ_FormulaData.GetChemiStatByAncientForce(0)
        );
        m_vCurrentAncientforceEffect.SetActive(bAncient);
        m_vCurrentAncientforce.Owner.SetActive(bAncient || OwnHero?.a_vAncientForce == null);
        ResetFormatKEY(
            m_vCurrentAncientforce,
            bAncient ? "text_key_setshop_my_mark" : "text_key_setshop_no_mark",
            strCategory,
            strGroup
        );
    }
}
