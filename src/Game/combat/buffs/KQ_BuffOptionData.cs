namespace Orvane.Game;

/// <summary>One bonus of a buff, in whole per cent.</summary>
[ChartRow(KQ_ChartType.BuffOption)]
public partial class KQ_BuffOptionData : KQ_ChartData
{
    private KQ_BuffOptionType m_eBuffOptionType;
    private KQ_StatType m_btStatType;

    [NoColumn]
    private float m_fRate;

    [Column("strOptionKey")]
    private string? m_strOptionKEY = "";

    public KQ_BuffOptionType a_eBuffOptionType => m_eBuffOptionType;
    public KQ_StatType a_btStatType => m_btStatType;
    public float a_fRate => m_fRate;
    public string? a_strOptionKEY => m_strOptionKEY;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_fRate = KQ_JSONCtrl.GetINT(vData, "fRate", 0);
        if (m_eBuffOptionType == KQ_BuffOptionType.stat)
            m_btStatType--;
    }

    public static int GetKey(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) =>
        (int)eOptionType * 100 + (int)eStatType;

    public int GetKey() => GetKey(m_eBuffOptionType, m_btStatType);
}
