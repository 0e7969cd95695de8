namespace Orvane.Game;

/// <summary>One step of a guided explanation; the rows of one message id are its steps, in table order.</summary>
[ChartRow(KQ_ChartType.Message)]
public class KQ_MessageData : KQ_ChartData
{
    private int m_iMessageID;
    private int m_iNpcIndex;
    private int m_iReuse;
    private string? m_strConfigKEY = "";
    private string? m_strTitleKEY = "";
    private string? m_strExplanationKEY = "";
    private string? m_strPrefab = "";

    public static OrderedDictionary<int, List<KQ_MessageData>> a_dicMessageDATA => RowIndex<int, KQ_MessageData>.Lists;

    public int a_iMessageID => m_iMessageID;
    public int a_iNpcIndex => m_iNpcIndex;
    public int a_iReuse { get => m_iReuse; set => m_iReuse = value; }
    public string? a_strConfigKEY => m_strConfigKEY;
    public string? a_strTitleKEY => m_strTitleKEY;
    public string? a_strExplanationKEY => m_strExplanationKEY;
    public string? a_strPrefab => m_strPrefab;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_iMessageID = KQ_JSONCtrl.GetINT(vData, "iMessageID", 0);
        m_iNpcIndex = KQ_JSONCtrl.GetINT(vData, "iNpcIndex", 0);
        m_strConfigKEY = KQ_JSONCtrl.Get(vData, "strConfigKEY");
        m_strTitleKEY = KQ_JSONCtrl.Get(vData, "strTitleKEY");
        m_strExplanationKEY = KQ_JSONCtrl.Get(vData, "strExplanationKEY");
        m_strPrefab = KQ_JSONCtrl.Get(vData, "strPrefabs");
    }
}
