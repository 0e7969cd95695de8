namespace Orvane.Service;

/// <summary>
/// The tables of a stage's level. The service plays no level, but holds against them what players say of a fight.
/// </summary>
internal static class LevelTables
{
    /// <summary>What each boss of a stage is, by its spawn.</summary>
    public static Dictionary<int, KQ_UnitData> Bosses(LocalService service, KQ_StageData stage)
    {
        var units = Rows(service, stage, KQ_ChartType.Unit).ToDictionary(row => KQ_JSONCtrl.GetINT(row, "iID"));
        return Rows(service, stage, KQ_ChartType.Spawn)
            .Where(row => stage.a_vBossID.Contains(KQ_JSONCtrl.GetINT(row, "iID")))
            .ToDictionary(
                row => KQ_JSONCtrl.GetINT(row, "iID"),
                row =>
                {
                    var unit = new KQ_UnitData();
                    unit.Load(units[KQ_JSONCtrl.GetINT(row, "iUnitID")]);
                    return unit;
                }
            );
    }

    /// <summary>None for a stage without a level.</summary>
    public static IEnumerable<JsonNode> Rows(LocalService service, KQ_StageData stage, KQ_ChartType type)
    {
        var level = KQ_ChartFILE.OfLevel(stage.a_strChartPath ?? "");
        string file = Path.Combine(service.ContentFolder, "Charts", level.m_strFileName + KQ_ChartMGR.m_strChartExt);
        return File.Exists(file)
            ? KQ_JSONCtrl.LoadFromFile(file).Rows(level.m_vChartNames[Array.IndexOf(level.m_vChartTypes, type)])
            : [];
    }
}
