namespace Orvane.Game;

/// <summary>Columns that the tables of monsters and hero classes have in common.</summary>
public partial class KQ_UnitBaseData : KQ_ChartData
{
    private string? m_strUIIcon;
    private string? m_strNameKey;
    private string? m_strDetailInfoKey = "";
    private string? m_strModel;
    private string? m_strSculptureModel;
    private float m_fRecoverDelay = -1;
    private float m_fRange;
    private float m_fScale = 1;

    public virtual float a_fLowHP => 0;
    public string? a_strUIIcon => m_strUIIcon;
    public string? a_strNameKey => m_strNameKey;
    public string? a_strDetailInfoKey => m_strDetailInfoKey;
    public string? a_strModel => m_strModel;
    public string? a_strSculptureModel => m_strSculptureModel;

    /// <summary>Seconds between two recoveries of health. The unit doesn't recover if it is 0 or less.</summary>
    public float a_fRecoverDelay => m_fRecoverDelay;

    /// <summary>Distance in metres within which the unit looks for enemies.</summary>
    public float a_fRange
    {
        get => m_fRange;
        set => m_fRange = value;
    }
    public float a_fScale => m_fScale;
}
