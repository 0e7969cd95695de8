namespace Orvane.Game;

/// <summary>
/// An owned item: a row of the item table with a serial, grade, level, reinforcement and up to three options.
/// </summary>
public partial class KQ_ItemBase : KQ_FormulaDB
{
    public const int OptionCount = 3;

    // A group may hold only stats that the item has already; any other gives a new one long before this.
    private const int MaxDrawsPerOption = 100;

    public long m_lGUID;
    public KQ_ItemGradeType m_eGrade;
    public long m_lEXP;
    public int m_iUpgrade = 1;
    public int m_iTranscendence;
    public int m_iReinforce;
    public int m_iPureMainSTAT;
    public bool m_bNew;
    public bool m_bLock;
    public int m_iSavedIndex;
    public KQ_ItemData? m_vItemData;
    public KQ_ItemSkill? m_vItemSkill;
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

    /// <summary>The number under which a stage drop was reported to the room; 0 until then.</summary>
    public int a_iSavedIndex
    {
        get => m_iSavedIndex;
        set => m_iSavedIndex = value;
    }

    /// <summary>A boost or a hot time has added it to a drop.</summary>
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

    /// <summary>The main stat without what options add to it.</summary>
    public int a_iPureMainSTAT => m_iPureMainSTAT;

    public int a_iMaxUpgrade => 20 + 2 * m_iTranscendence;

    /// <summary>The gold that selling the item brings.</summary>
    public int SalePrice =>
        (int)(
            (KQ_CoreLevelData.GetCoreLevelData(GetItemCoreLevel(true))?.a_iSalePrice ?? 0)
            * (m_vItemData?.a_fCostRate ?? 0)
        );

    protected static KQ_CharacterDB? CurrentCharacter => Account.GetCharacterDB();

    /// <summary>A new item of that row; none unless the row is gear.</summary>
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

    public override float GetStatRate(KQ_FormulaData? vFormula) =>
        vFormula != null && m_vItemData is { a_eEquipPartID: < KQ_EquipPart.count and var ePart }
            ? vFormula.a_vEquipRate[(int)ePart]
            : base.GetStatRate(vFormula);

    public override float GetBASIC(KQ_StatType eType) =>
        m_vItemData != null && eType is >= 0 and < KQ_StatType.BasicCount
            ? m_vItemData.a_vSTATs[(int)eType]
            : base.GetBASIC(eType);

    public override int GetCoreLevel() =>
        GetCoreLevel(m_eGrade, m_iUpgrade, m_vItemData?.a_iCoreLevel ?? 0, m_iReinforce);

    public virtual int GetCoreLevel(KQ_ItemGradeType eGrade, int iUpgrade, int iCoreLevel, int iReinforce)
    {
        if (KQ_ItemGradeData.GetItemGradeData(eGrade) is not { } vGrade)
            return base.GetCoreLevel();

        return (int)(
            vGrade.CoreLevelAt(iUpgrade, iCoreLevel) + (KQ_ReinforceData.GetData(iReinforce)?.a_btLevelInc ?? 0)
        );
    }

    /// <summary>
    /// With false, the core level that grade and level alone give: prices and growth experience go by it.
    /// </summary>
    public int GetItemCoreLevel(bool bWithRowAndReinforce) =>
        bWithRowAndReinforce ? GetCoreLevel() : GetCoreLevel(m_eGrade, m_iUpgrade, 1, 0);

    /// <summary>An item has values only in its row's used stats, and in as many of them as its grade allows.</summary>
    public override int CalcSTAT(KQ_StatType eType, int iCoreLevel)
    {
        int iPosition = m_vItemData == null ? -1 : Array.IndexOf(m_vItemData.a_vUseSTATs, eType);
        return iPosition >= 0 && iPosition < KQ_ItemGradeData.GetItemGradeData(m_eGrade)?.a_iStatCount
            ? base.CalcSTAT(eType, iCoreLevel)
            : 0;
    }

    public virtual int GetPureSTAT(KQ_StatType eType) => CalcSTAT(eType, GetCoreLevel());

    /// <summary>What a stat would be at another grade, level or reinforcement step.</summary>
    public virtual int GetItemVirtualSTAT(KQ_StatType eType, KQ_ItemGradeType eGrade, int iUpgrade, int iReinforce) =>
        CalcSTAT(eType, GetCoreLevel(eGrade, iUpgrade, m_vItemData?.a_iCoreLevel ?? 0, iReinforce));

    public override void UpdateSTATs()
    {
        base.UpdateSTATs();
        m_iPureMainSTAT = m_vItemData?.a_vUseSTATs is [var eMainStat, ..] ? GetSTAT(eMainStat) : 0;

        int iCoreLevel = GetCoreLevel();
        foreach (var (_, vOption) in m_dicItemOptionBase)
        {
            if (vOption.a_vItemOptionData is not { a_eStatType: var eStat })
                continue;

            vOption.a_iItemCoreLevel = iCoreLevel;
            vOption.UpdateSTATs();
            if (eStat is >= 0 and < KQ_StatType.Count)
                m_vSTAT[(int)eStat] += vOption.GetSTAT(eStat);
        }

        m_vItemSkill?.a_iItemCoreLevel = iCoreLevel;
        m_vItemSkill?.UpdateSTATs();
    }

    /// <summary>Draws the options of a new item, once for each class that may wear it.</summary>
    public void CreateOption()
    {
        if (m_vItemData is not { a_eType: KQ_ItemType.gear } vRow)
            return;

        for (var eType = KQ_ClassType.burster; eType < KQ_ClassType.count; eType++)
        {
            if (KQ_ClassData.GetClassData(eType)?.CheckClassCode(vRow.a_iClassCode) != true)
                continue;

            int[] vGroups = KQ_GlobalChartMGR.a_inst.PickGroup(eType, vRow.a_eKind) ?? [];
            for (int i = m_dicItemOptionBase.Count; i < vGroups.Length; i++)
                DrawOption(eType, vRow.a_eKind, vGroups[i]);
        }
    }

    public KQ_ItemOptionBase CreateOptionBase(KQ_ItemOptionData? vOption) =>
        KQ_ItemOptionBase.CreateOptionBase<KQ_ItemOptionBase>(vOption, m_vItemData);

    /// <summary>From the legend grade on, an item whose row names a skill carries it.</summary>
    public virtual void CreateItemSkill()
    {
        if (m_eGrade < KQ_ItemGradeType.legend || m_vItemData is not { a_iSkillID: > 0 and var iSkillId })
            return;

        var vSkillRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iSkillId);
        m_vItemSkill = KQ_CharSkillBase.CreateSkill<KQ_ItemSkill>(vSkillRow);
    }

    /// <summary>The classes that may wear the item, as the player reads them.</summary>
    public virtual string GetWearableClass()
    {
        int iClassCode = CurrentCharacter == null ? 0 : m_vItemData?.a_iClassCode ?? 0;
        var vNames = new List<string>();
        for (var eType = KQ_ClassType.burster; eType < KQ_ClassType.count; eType++)
        {
            if (KQ_ClassData.GetClassData(eType) is { } vRow && vRow.CheckClassCode(iClassCode))
                vNames.Add(Localization.Get(vRow.a_strNameKey));
        }

        return vNames.Count switch
        {
            0 => Localization.Get("text_key_ui_notclass"),
            > 2 => Localization.Get("text_key_ui_allclass"),
            _ => string.Join(',', vNames),
        };
    }

    /// <summary>
    /// The row's element, or the one that a character's element costume gives this part (none: the current character).
    /// </summary>
    public virtual KQ_ElementType GetElementType(bool bCostumeApplied, KQ_CharacterDB? vCharacter = null)
    {
        if (m_vItemData == null)
            return KQ_ElementType.None;

        var eLent = bCostumeApplied
            ? (vCharacter ?? CurrentCharacter)?.GetCostumeElement(m_vItemData.a_eEquipPartID)
            : null;
        return eLent is null or KQ_ElementType.None ? m_vItemData.a_eElementType : eLent.Value;
    }

    /// <summary>Orders by grade, then level, then reinforcement step, then the sum of the option ratings.</summary>
    public int CompareTo(KQ_ItemBase vOther) => Math.Sign(Worth().CompareTo(vOther.Worth()));

    private (int Grade, int Level, int Step, float Ratings) Worth()
    {
        float fRatings = 0;
        foreach (var (_, vOption) in m_dicItemOptionBase)
            fRatings += vOption.a_fOptionRating;
        return ((int)m_eGrade, m_iUpgrade, m_iReinforce, fRatings);
    }

    private void DrawOption(KQ_ClassType eType, KQ_ItemKind eKind, int iGroupId)
    {
        for (int iDraw = 0; iDraw < MaxDrawsPerOption; iDraw++)
        {
            if (
                KQ_GlobalChartMGR.a_inst.PickOption(eType, eKind, iGroupId) is { } vRow
                && !m_dicItemOptionBase.ContainsKey(vRow.a_eStatType)
            )
            {
                m_dicItemOptionBase.Add(vRow.a_eStatType, CreateOptionBase(vRow));
                return;
            }
        }
    }
}
