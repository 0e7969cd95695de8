namespace Orvane.Game;

/// <summary>
/// A step of a message that explains a part of the game. All rows with the same message id are the steps of one
/// message, in the order of the table.
/// </summary>
[ChartRow(KQ_ChartType.Message)]
public partial class KQ_MessageData : KQ_ChartData
{
    private int m_iMessageID;
    private int m_iNpcIndex;

    /// <summary>1 if the player has seen the message. It is saved in the configuration.</summary>
    [NoColumn]
    private int m_iReuse;

    /// <summary>Name under which the configuration saves <see cref="m_iReuse"/>.</summary>
    private string? m_strConfigKEY = "";
    private string? m_strTitleKEY = "";
    private string? m_strExplanationKEY = "";

    /// <summary>Template that is shown above the text, or an empty text.</summary>
    [Column("strPrefabs")]
    private string? m_strPrefab = "";

    /// <summary>The steps of all messages. The dictionary key is the message id.</summary>
    public static OrderedDictionary<int, List<KQ_MessageData>> a_dicMessageDATA => RowIndex<int, KQ_MessageData>.Lists;

    public int a_iMessageID => m_iMessageID;
    public int a_iNpcIndex => m_iNpcIndex;

    /// <summary>In the first step of a message: 1 if the player has seen the message, otherwise 0.</summary>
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
