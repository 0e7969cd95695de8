namespace Orvane.Game;

/// <summary>A random option of an item or a costume. It raises one stat.</summary>
public class KQ_ItemOptionBase : KQ_FormulaDB
{
    /// <summary>How good the option is: a factor of its value. Players see it as a letter from C to S.</summary>
    public float m_fOptionRating = 0.5f;
    public KQ_ItemOptionData? m_vItemOptionData;

    /// <summary>The kind of item that has the option, or null if a costume has it.</summary>
    public KQ_ItemData? m_vItemData;

    /// <summary>The costume that has the option, or null if an item has it.</summary>
    public KQ_CostumeItemData? m_vCostumeItemData;

    /// <summary>Core level of the item or costume. The option's value grows with it.</summary>
    public int m_iItemCoreLevel;

    public float a_fOptionRating
    {
        get => m_fOptionRating;
        set => m_fOptionRating = value;
    }
    public KQ_ItemOptionData? a_vItemOptionData
    {
        get => m_vItemOptionData;
        set => m_vItemOptionData = value;
    }
    public KQ_ItemData? a_vItemData
    {
        get => m_vItemData;
        set => m_vItemData = value;
    }
    public KQ_CostumeItemData? a_vCostumeItemData
    {
        get => m_vCostumeItemData;
        set => m_vCostumeItemData = value;
    }
    public int a_iItemCoreLevel
    {
        get => m_iItemCoreLevel;
        set => m_iItemCoreLevel = value;
    }

    /// <summary>Creates an option with a random rating.</summary>
    public static T CreateOptionBase<T>(KQ_ItemOptionData? vOption, KQ_ItemData? vItem)
        where T : KQ_ItemOptionBase, new()
    {
        var vNewOption = new T();
        vNewOption.Initialize(vOption, vItem);
        return vNewOption;
    }

    /// <summary>Creates an option of an item with a known rating.</summary>
    public static T CopyOption<T>(KQ_ItemOptionData? vOption, KQ_ItemData? vItem, float fRating)
        where T : KQ_ItemOptionBase, new() =>
        new()
        {
            m_vItemOptionData = vOption,
            m_vItemData = vItem,
            m_fOptionRating = fRating,
        };

    /// <summary>Creates an option of a costume with a known rating.</summary>
    public static T CopyOption<T>(KQ_ItemOptionData? vOption, KQ_CostumeItemData? vCostume, float fRating)
        where T : KQ_ItemOptionBase, new() =>
        new()
        {
            m_vItemOptionData = vOption,
            m_vCostumeItemData = vCostume,
            m_fOptionRating = fRating,
        };

    public virtual void Initialize(KQ_ItemOptionData? vOption, KQ_ItemData? vItem)
    {
        m_vItemOptionData = vOption;
        m_vItemData = vItem;
        m_fOptionRating = KQ_FormulaData.GetOptionPerformanceRate();
    }

    /// <summary>
    /// An option is a random bonus on a stat. Returns the factor of its value, which depends on the part of the gear
    /// (or on the costume), on the option's row and on its rating.
    /// </summary>
    public override float GetStatRate(KQ_FormulaData? vFormula)
    {
        if (vFormula == null || m_vItemOptionData == null)
            return 0;

        // An option without item data belongs to a costume.
        float fOwnerRate = 0;
        if (m_vItemData == null)
            fOwnerRate = KQ_FormulaData.GetCostumeRate();
        else if (m_vItemData.a_eEquipPartID < KQ_EquipPart.count)
            fOwnerRate = vFormula.a_vOptionRate[(int)m_vItemData.a_eEquipPartID];

        return fOwnerRate * m_vItemOptionData.a_fRate * m_fOptionRating;
    }

    /// <summary>Returns the basic value that the formula of a stat uses. It is the same for all options.</summary>
    public override float GetBASIC(KQ_StatType eType)
    {
        var eBasicStat = KQ_FormulaData.GetFormulaData(eType)?.a_eBasicSTAT ?? KQ_StatType.None;
        bool isBasicStat = eBasicStat is >= 0 and < KQ_StatType.BasicCount;
        return isBasicStat ? KQ_ItemGroupData.a_vOptionBasicSTATs[(int)eBasicStat] : base.GetBASIC(eType);
    }

    public override int CalcSTAT(KQ_StatType eType) => CalcSTAT(eType, m_iItemCoreLevel);
}
