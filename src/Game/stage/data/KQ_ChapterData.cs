namespace Orvane.Game;

/// <summary>Chapter of the world map.</summary>
[ChartRow(KQ_ChartType.Chapter)]
public partial class KQ_ChapterData : KQ_ChartData
{
    private string? m_strSubTitleKey;
    private string? m_strTitleKey;
    private string? m_strStagesetPath;
    private string? m_strStageFxName;
    private string? m_strStageMaskName;

    /// <summary>Lowest and highest number of a chapter.</summary>
    public static int a_iChapterMIN => Client.State<Chapters>().m_iChapterMIN;
    public static int a_iChapterMAX => Client.State<Chapters>().m_iChapterMAX;

    public string? a_strSubTitleKey => m_strSubTitleKey;
    public string? a_strTitleKey => m_strTitleKey;
    public string? a_strStagesetPath => m_strStagesetPath;
    public string? a_strStageFxName => m_strStageFxName;
    public string? a_strStageMaskName => m_strStageMaskName;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        var vRange = Client.State<Chapters>();
        vRange.m_iChapterMIN = Math.Min(vRange.m_iChapterMIN, m_iID);
        vRange.m_iChapterMAX = Math.Max(vRange.m_iChapterMAX, m_iID);
    }

    private sealed class Chapters
    {
        public int m_iChapterMIN = 1;
        public int m_iChapterMAX = 1;
    }
}
