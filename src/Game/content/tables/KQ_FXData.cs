namespace Orvane.Game;

/// <summary>An effect template that belongs to a character class.</summary>
[ChartRow(KQ_ChartType.FX)]
public class KQ_FXData : KQ_ChartData
{
    private KQ_ClassType m_eClassType;
    private string? m_strPrefabsName;

    public KQ_ClassType a_eClassType => m_eClassType;
    public string? a_strPrefabsName => m_strPrefabsName;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_eClassType = (KQ_ClassType)KQ_JSONCtrl.GetINT(vData, "classID", (int)m_eClassType);
        m_strPrefabsName = KQ_JSONCtrl.Get(vData, "strPrefabName");
    }
}
