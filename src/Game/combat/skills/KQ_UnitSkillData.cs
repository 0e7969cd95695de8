namespace Orvane.Game;

/// <summary>A monster skill; its stats are fixed values.</summary>
[ChartRow(KQ_ChartType.UnitSkill)]
public partial class KQ_UnitSkillData : KQ_SkillBaseData
{
    private int[] m_iUseSTATVALUEs = [];

    public int[] a_iUseSTATVALUEs => m_iUseSTATVALUEs;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_iUseSTATVALUEs = ReadInts(vData, "iStatValue", a_iUseStatCount);
    }
}
