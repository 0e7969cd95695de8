namespace Orvane.Game;

/// <summary>Table row of a monster skill.</summary>
[ChartRow(KQ_ChartType.UnitSkill)]
public partial class KQ_UnitSkillData : KQ_SkillBaseData
{
    private int[] m_iUseSTATVALUEs = [];

    /// <summary>Values of the stats in <see cref="KQ_SkillBaseData.a_eUseSTATs"/>, in the same order.</summary>
    public int[] a_iUseSTATVALUEs => m_iUseSTATVALUEs;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_iUseSTATVALUEs = ReadInts(vData, "iStatValue", a_iUseStatCount);
    }
}
