namespace Orvane.Game;

/// <summary>One step of a guided explanation; the rows of one message id are its steps, in table order.</summary>
[ChartRow(KQ_ChartType.Message)]
public partial class KQ_MessageData : KQ_ChartData
{
    private int m_iMessageID;
    private int m_iNpcIndex;

    [NoColumn]
    private int m_iReuse;
    private string? m_strConfigKEY = "";
    private string? m_strTitleKEY = "";
    private string? m_strExplanationKEY = "";

    [Column("strPrefabs")]
    private string? m_strPrefab = "";

    public static OrderedDictionary<int, List<KQ_MessageData>> a_dicMessageDATA => RowIndex<int, KQ_MessageData>.Lists;

    public int a_iMessageID => m_iMessageID;
    public int a_iNpcIndex => m_iNpcIndex;
    public int a_iReuse
    {
        get => m_iReuse;
        set => m_iReuse = value;
    }
    public string? a_strConfigKEY => m_strConfigKEY;
    public string? a_strTitleKEY => m_strTitleKEY;
    public string? a_strExplanationKEY => m_strExplanationKEY;
    public string? a_strPrefab => m_strPrefab;
}
