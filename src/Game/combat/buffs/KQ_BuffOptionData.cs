namespace Orvane.Game;

/// <summary>Table row of a bonus that buffs can give.</summary>
[ChartRow(KQ_ChartType.BuffOption)]
[EnumColumn("btStatType", typeof(KQ_StatType), IsPlusOne = true)]
public partial class KQ_BuffOptionData : KQ_ChartData
{
    private KQ_BuffOptionType m_eBuffOptionType;

    [NoColumn]
    private KQ_StatType m_btStatType;

    [NoColumn]
    private float m_fRate;

    [Column("strOptionKey")]
    private string? m_strOptionKEY = "";

    public KQ_BuffOptionType a_eBuffOptionType => m_eBuffOptionType;

    /// <summary>Stat that the bonus raises. Only for options of the type <c>stat</c>.</summary>
    public KQ_StatType a_btStatType => m_btStatType;

    /// <summary>Bonus in whole percent.</summary>
    public float a_fRate => m_fRate;
    public string? a_strOptionKEY => m_strOptionKEY;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_fRate = KQ_JSONCtrl.GetINT(vData, "fRate", 0);
        m_btStatType = (KQ_StatType)KQ_JSONCtrl.GetBYTE(vData, "btStatType");

        // Only rows of this type count the stats from 1.
        if (m_eBuffOptionType == KQ_BuffOptionType.stat)
            m_btStatType--;
    }

    /// <summary>Returns one number for an option type and stat. Bonuses with the same number are added up.</summary>
    public static int GetKey(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) =>
        (int)eOptionType * 100 + (int)eStatType;

    public int GetKey() => GetKey(m_eBuffOptionType, m_btStatType);
}
