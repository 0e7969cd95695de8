namespace Orvane.Service;

/// <summary>The tables of a stage's level. The service plays no level, but holds against them what players say of a fight.</summary>
internal static class LevelTables
{
    /// <summary>None for a stage without a level.</summary>
    public static IEnumerable<JsonNode> Rows(LocalService service, KQ_StageData stage, KQ_ChartType type)
    {
        var level = KQ_ChartFILE.OfLevel(stage.a_strChartPath ?? "");
        string file = Path.Combine(service.ContentFolder, "Charts", level.m_strFileName + KQ_ChartMGR.m_strChartExt);
        return File.Exists(file) ? KQ_JSONCtrl.LoadFromFile(file).Rows(level.m_vChartNames[Array.IndexOf(level.m_vChartTypes, type)]) : [];
    }
}
