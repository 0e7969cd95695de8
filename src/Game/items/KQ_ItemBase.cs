namespace Orvane.Game;

/// <summary>
/// An item with its own grade, level, reinforcement and random options. Its row in the item table says what kind of
/// item it is.
/// </summary>
public partial class KQ_ItemBase : KQ_FormulaDB
{
    /// <summary>The largest number of random options that an item can have.</summary>
    public const int OptionCount = 3;

    private const int LevelsPerTranscendence = 2;

    /// <summary>
    /// Ends the search for an option with a new stat. A search takes this long only if the item already has an option
    /// for each stat of the group.
    /// </summary>
    private const int MaxDrawsPerOption = 100;

    /// <summary>Serial number in the database. Items that are only samples have none.</summary>
    public long m_lGUID;
    public KQ_ItemGradeType m_eGrade;

    /// <summary>Experience towards the next level.</summary>
    public long m_lEXP;

    /// <summary>The level, from 1 to <see cref="a_iMaxUpgrade"/>.</summary>
    public int m_iUpgrade = 1;

    /// <summary>How often the item was transcended. Each time raises its highest level.</summary>
    public int m_iTranscendence;

    /// <summary>The reinforcement step, which the game shows as "+5".</summary>
    public int m_iReinforce;
    public int m_iPureMainSTAT;

    /// <summary>True until the player has seen the item in the inventory.</summary>
    public bool m_bNew;

    /// <summary>True if the player has locked the item against selling it or using it up.</summary>
    public bool m_bLock;
    public int m_iSavedIndex;
    public KQ_ItemData? m_vItemData;
    public KQ_ItemSkill? m_vItemSkill;

    /// <summary>The random options. The dictionary key is the stat that the option raises.</summary>
    public OrderedDictionary<KQ_StatType, KQ_ItemOptionBase> m_dicItemOptionBase = [];

    public long a_lGUID
    {
        get => m_lGUID;
        set => m_lGUID = value;
    }
    public KQ_ItemGradeType a_eGrade
    {
        get => m_eGrade;
        set => m_eGrade = value;
    }
    public long a_lEXP
    {
        get => m_lEXP;
        set => m_lEXP = value;
    }
    public int a_iUpgrade
    {
        get => m_iUpgrade;
        set => m_iUpgrade = value;
    }
    public int a_iTranscendence
    {
        get => m_iTranscendence;
        set => m_iTranscendence = value;
    }
    public int a_iReinforce
    {
        get => m_iReinforce;
        set => m_iReinforce = value;
    }
    public bool a_bNew
    {
        get => m_bNew;
        set => m_bNew = value;
    }
    public bool a_bLock
    {
        get => m_bLock;
        set => m_bLock = value;
    }

    /// <summary>
    /// Number of the request that reported this drop to the room server. 0 if the drop has not been reported.
    /// </summary>
    public int a_iSavedIndex
    {
        get => m_iSavedIndex;
        set => m_iSavedIndex = value;
    }

    /// <summary>
    /// True for a drop that exists only because a boost or a bonus event has multiplied another drop.
    /// </summary>
    public bool a_bCopyOfDrop { get; set; }

    public KQ_ItemSkill? a_vItemSkill
    {
        get => m_vItemSkill;
        set => m_vItemSkill = value;
    }
    public OrderedDictionary<KQ_StatType, KQ_ItemOptionBase> a_dicItemOptions
    {
        get => m_dicItemOptionBase;
        set => m_dicItemOptionBase = value;
    }

    public KQ_ItemData? a_vItemData => m_vItemData;

    /// <summary>Value of the item's main stat, without what its options add.</summary>
    public int a_iPureMainSTAT => m_iPureMainSTAT;

    /// <summary>The highest level that the item can reach before it is transcended again.</summary>
    public int a_iMaxUpgrade => Smithing.BaseMaxLevel + LevelsPerTranscendence * m_iTranscendence;

    /// <summary>Gold that the player gets for selling the item.</summary>
    public int SalePrice
    {
        get
        {
            var vCoreLevel = KQ_CoreLevelData.GetCoreLevelData(GetItemCoreLevel(bComplete: true));
            return (int)((vCoreLevel?.a_iSalePrice ?? 0) * (m_vItemData?.a_fCostRate ?? 0));
        }
    }

    protected static KQ_CharacterDB? CurrentCharacter => Account.GetCharacterDB();

    /// <summary>Creates a new item. Returns null if the row is missing or does not describe equipment.</summary>
    public static T? CreateItem<T>(KQ_ItemData? vItemData)
        where T : KQ_ItemBase
    {
        if (vItemData is not { a_eType: KQ_ItemType.gear })
            return null;

        var vItem = new KQ_GearItem();
        vItem.Initialize(vItemData);
        return vItem as T;
    }

    public virtual void Initialize(KQ_ItemData? vItemData) => m_vItemData = vItemData;

    /// <summary>Returns the factor of a stat for the part on which the item is equipped.</summary>
    public override float GetStatRate(KQ_FormulaData? vFormula)
    {
        if (vFormula == null || m_vItemData == null || m_vItemData.a_eEquipPartID >= KQ_EquipPart.count)
            return base.GetStatRate(vFormula);

        return vFormula.a_vEquipRate[(int)m_vItemData.a_eEquipPartID];
    }

    public override float GetBASIC(KQ_StatType eType)
    {
        bool isBasicStat = eType is >= 0 and < KQ_StatType.BasicCount;
        return m_vItemData != null && isBasicStat ? m_vItemData.a_vSTATs[(int)eType] : base.GetBASIC(eType);
    }

    /// <summary>Returns the core level, the value from which the item's stats and price are computed.</summary>
    public override int GetCoreLevel() =>
        GetCoreLevel(m_eGrade, m_iUpgrade, m_vItemData?.a_iCoreLevel ?? 0, m_iReinforce);

    /// <summary>Returns the core level that an item has with these values.</summary>
    /// <param name="iCoreLevel">The core level in the item's row of the item table.</param>
    public static int CalculateCoreLevel(KQ_ItemGradeType eGrade, int iUpgrade, int iCoreLevel, int iReinforce)
    {
        const int iLowest = 1;
        if (KQ_ItemGradeData.GetItemGradeData(eGrade) is not { } vGradeData)
            return iLowest;

        int iReinforceLevels = KQ_ReinforceData.GetData(iReinforce)?.a_btLevelInc ?? 0;
        return (int)(vGradeData.CoreLevelAt(iUpgrade, iCoreLevel) + iReinforceLevels);
    }

    /// <summary>Does the same as <see cref="CalculateCoreLevel"/>.</summary>
    public virtual int GetCoreLevel(KQ_ItemGradeType eGrade, int iUpgrade, int iCoreLevel, int iReinforce) =>
        CalculateCoreLevel(eGrade, iUpgrade, iCoreLevel, iReinforce);

    /// <summary>Returns the core level of the item.</summary>
    /// <param name="bComplete">
    /// False to count only the item's grade and level. The experience for the next level is computed from that.
    /// </param>
    public int GetItemCoreLevel(bool bComplete) =>
        bComplete ? GetCoreLevel() : GetCoreLevel(m_eGrade, m_iUpgrade, iCoreLevel: 1, iReinforce: 0);

    /// <summary>
    /// Computes a stat. The item's row lists up to three stats, and the grade decides how many of them the item has.
    /// All other stats are 0.
    /// </summary>
    public override int CalcSTAT(KQ_StatType eType, int iCoreLevel)
    {
        if (m_vItemData == null || KQ_ItemGradeData.GetItemGradeData(m_eGrade) is not { } vGradeData)
            return 0;

        int iPosition = Array.IndexOf(m_vItemData.a_vUseSTATs, eType);
        bool hasStat = iPosition >= 0 && iPosition < vGradeData.a_iStatCount;
        return hasStat ? base.CalcSTAT(eType, iCoreLevel) : 0;
    }

    /// <summary>Returns a stat of the item, without what its options add.</summary>
    public virtual int GetPureSTAT(KQ_StatType eType) => CalcSTAT(eType, GetCoreLevel());

    /// <summary>Returns what a stat would be if the item had another grade, level or reinforcement step.</summary>
    public virtual int GetItemVirtualSTAT(KQ_StatType eType, KQ_ItemGradeType eGrade, int iUpgrade, int iReinforce) =>
        CalcSTAT(eType, GetCoreLevel(eGrade, iUpgrade, m_vItemData?.a_iCoreLevel ?? 0, iReinforce));

    /// <summary>
    /// Computes the stats of the item, its options and its skill. Must be called after each change of the item.
    /// </summary>
    public override void UpdateSTATs()
    {
        base.UpdateSTATs();

        // The main stat without the options, which are added below.
        m_iPureMainSTAT = m_vItemData?.a_vUseSTATs is [var eMainStat, ..] ? GetSTAT(eMainStat) : 0;

        // The values of options and skills grow with the core level, which the item's grade, level and reinforcement
        // make up.
        int iCoreLevel = GetCoreLevel();
        foreach (var (_, vOption) in m_dicItemOptionBase)
        {
            if (vOption.a_vItemOptionData == null)
                continue;

            vOption.a_iItemCoreLevel = iCoreLevel;
            vOption.UpdateSTATs();
            var eStat = vOption.a_vItemOptionData.a_eStatType;
            if (IsStat(eStat))
                m_vSTAT[(int)eStat] += vOption.GetSTAT(eStat);
        }

        m_vItemSkill?.a_iItemCoreLevel = iCoreLevel;
        m_vItemSkill?.UpdateSTATs();
    }

    /// <summary>
    /// Draws the random options of a new item. If several classes can equip the item, a number of options is drawn for
    /// each class, and the item gets the highest of these numbers.
    /// </summary>
    public void CreateOption()
    {
        if (m_vItemData is not { a_eType: KQ_ItemType.gear } vItemData)
            return;

        for (var eClass = KQ_ClassType.burster; eClass < KQ_ClassType.count; eClass++)
        {
            bool isWearable = KQ_ClassData.GetClassData(eClass)?.CheckClassCode(vItemData.a_iClassCode) == true;
            if (isWearable)
                AddMissingOptions(eClass, vItemData.a_eKind);
        }
    }

    /// <summary>
    /// Draws a number of options for a class, one from each of several groups. If the item already has some, only adds
    /// as many as are missing.
    /// </summary>
    private void AddMissingOptions(KQ_ClassType eClass, KQ_ItemKind eKind)
    {
        int[] vGroupIds = KQ_GlobalChartMGR.a_inst.PickGroup(eClass, eKind) ?? [];
        for (int i = m_dicItemOptionBase.Count; i < vGroupIds.Length; i++)
            AddRandomOption(eClass, eKind, vGroupIds[i]);
    }

    /// <summary>Creates an option for this item, with a random rating.</summary>
    public KQ_ItemOptionBase CreateOptionBase(KQ_ItemOptionData? vOption) =>
        KQ_ItemOptionBase.CreateOptionBase<KQ_ItemOptionBase>(vOption, m_vItemData);

    /// <summary>
    /// Gives the item the skill of its row in the item table. Items below the grade "legend" get none.
    /// </summary>
    public virtual void CreateItemSkill()
    {
        bool hasSkill = m_eGrade >= KQ_ItemGradeType.legend && m_vItemData?.a_iSkillID > 0;
        if (!hasSkill)
            return;

        int iSkillId = m_vItemData!.a_iSkillID;
        var vSkillData = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iSkillId);
        m_vItemSkill = KQ_CharSkillBase.CreateSkill<KQ_ItemSkill>(vSkillData);
    }

    /// <summary>
    /// Returns the names of the classes that can equip the item, separated by commas, or a text for "all" or "none".
    /// </summary>
    public virtual string GetWearableClass()
    {
        const int ClassCount = KQ_ClassType.count - KQ_ClassType.burster;

        // While no hero is selected, there is nobody who could equip the item.
        if (CurrentCharacter == null)
            return Localization.Get("text_key_ui_notclass");

        int iClassCode = m_vItemData?.a_iClassCode ?? 0;
        var vNames = new List<string>();
        for (var eClass = KQ_ClassType.burster; eClass < KQ_ClassType.count; eClass++)
        {
            if (KQ_ClassData.GetClassData(eClass) is { } vClassData && vClassData.CheckClassCode(iClassCode))
                vNames.Add(Localization.Get(vClassData.a_strNameKey));
        }

        return vNames.Count switch
        {
            0 => Localization.Get("text_key_ui_notclass"),
            >= ClassCount => Localization.Get("text_key_ui_allclass"),
            _ => string.Join(',', vNames),
        };
    }

    /// <summary>Returns the item's element.</summary>
    /// <param name="bCostumeApplied">
    /// True to return the element that the hero's element costume gives to the item's part, if there is one.
    /// </param>
    /// <param name="vCharacter">The hero with the costume. Null for the current hero.</param>
    public virtual KQ_ElementType GetElementType(bool bCostumeApplied, KQ_CharacterDB? vCharacter = null)
    {
        if (m_vItemData == null)
            return KQ_ElementType.None;

        var eCostumeElement = KQ_ElementType.None;
        if (bCostumeApplied && (vCharacter ?? CurrentCharacter) is { } vWearer)
            eCostumeElement = vWearer.GetCostumeElement(m_vItemData.a_eEquipPartID);

        return eCostumeElement == KQ_ElementType.None ? m_vItemData.a_eElementType : eCostumeElement;
    }

    /// <summary>
    /// Compares how good two items are: by grade, then level, then reinforcement step, then the sum of the option
    /// ratings.
    /// </summary>
    /// <returns>1 if this item is better, -1 if the other one is better, otherwise 0.</returns>
    public int CompareTo(KQ_ItemBase vOther) => Math.Sign(GetQuality().CompareTo(vOther.GetQuality()));

    private (int Grade, int Level, int ReinforceStep, float OptionRatings) GetQuality()
    {
        float fOptionRatings = 0;
        foreach (var (_, vOption) in m_dicItemOptionBase)
            fOptionRatings += vOption.a_fOptionRating;
        return ((int)m_eGrade, m_iUpgrade, m_iReinforce, fOptionRatings);
    }

    /// <summary>Adds a random option of a group. It raises a stat for which the item has no option yet.</summary>
    private void AddRandomOption(KQ_ClassType eClass, KQ_ItemKind eKind, int iGroupId)
    {
        for (int iDraw = 0; iDraw < MaxDrawsPerOption; iDraw++)
        {
            var vOptionData = KQ_GlobalChartMGR.a_inst.PickOption(eClass, eKind, iGroupId);
            if (vOptionData != null && !m_dicItemOptionBase.ContainsKey(vOptionData.a_eStatType))
            {
                m_dicItemOptionBase.Add(vOptionData.a_eStatType, CreateOptionBase(vOptionData));
                return;
            }
        }
    }
}
