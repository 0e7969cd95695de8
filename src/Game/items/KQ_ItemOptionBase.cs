namespace Orvane.Game;

/// <summary>One random option of an item or a costume; it raises one stat.</summary>
public class KQ_ItemOptionBase : KQ_FormulaDB
{
    public float m_fOptionRating = 0.5f;
    public KQ_ItemOptionData? m_vItemOptionData;
    public KQ_ItemData? m_vItemData;
    public KQ_CostumeItemData? m_vCostumeItemData;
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

    /// <summary>A new option with a freshly drawn rating.</summary>
    public static T CreateOptionBase<T>(KQ_ItemOptionData? vOption, KQ_ItemData? vItem)
        where T : KQ_ItemOptionBase, new()
    {
        var vMade = new T();
        vMade.Initialize(vOption, vItem);
        return vMade;
    }

    public static T CopyOption<T>(KQ_ItemOptionData? vOption, KQ_ItemData? vItem, float fRating)
        where T : KQ_ItemOptionBase, new() =>
        new()
        {
            m_vItemOptionData = vOption,
            m_vItemData = vItem,
            m_fOptionRating = fRating,
        };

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

    public override float GetStatRate(KQ_FormulaData? vFormula)
    {
        if (vFormula == null || m_vItemOptionData == null)
            return 0;

        float fOwnerRate = m_vItemData switch
        {
            null => KQ_FormulaData.GetCostumeRate(),
            { a_eEquipPartID: < KQ_EquipPart.count and var ePart } => vFormula.a_vOptionRate[(int)ePart],
            _ => 0,
        };
        return fOwnerRate * m_vItemOptionData.a_fRate * m_fOptionRating;
    }

    public override float GetBASIC(KQ_StatType eType) =>
        KQ_FormulaData.GetFormulaData(eType) is { a_eBasicSTAT: >= 0 and < KQ_StatType.BasicCount and var eBasic }
            ? KQ_ItemGroupData.a_vOptionBasicSTATs[(int)eBasic]
            : base.GetBASIC(eType);

    public override int CalcSTAT(KQ_StatType eType) => CalcSTAT(eType, m_iItemCoreLevel);
}
