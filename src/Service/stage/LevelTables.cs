namespace Orvane.Service;

/// <summary>
/// Reads the tables of a stage's level. The service does not play levels, but it checks by these tables what clients
/// report about a fight.
/// </summary>
internal static class LevelTables
{
    /// <summary>Returns the unit of each boss of a stage, by the id of its spawn point.</summary>
    public static Dictionary<int, KQ_UnitData> GetBosses(LocalService service, KQ_StageData stage)
    {
        var unitRowsById = Rows(service, stage, KQ_ChartType.Unit).ToDictionary(row => KQ_JSONCtrl.GetINT(row, "iID"));
        var bosses = new Dictionary<int, KQ_UnitData>();
        foreach (var spawnRow in Rows(service, stage, KQ_ChartType.Spawn))
        {
            int spawnId = KQ_JSONCtrl.GetINT(spawnRow, "iID");
            if (!stage.a_vBossID.Contains(spawnId))
                continue;

            var unit = new KQ_UnitData();
            unit.Load(unitRowsById[KQ_JSONCtrl.GetINT(spawnRow, "iUnitID")]);
            bosses.Add(spawnId, unit);
        }

        return bosses;
    }

    /// <summary>Returns the rows of one table of a stage's level, or nothing if the stage has no level.</summary>
    public static IEnumerable<JsonNode> Rows(LocalService service, KQ_StageData stage, KQ_ChartType type)
    {
        var level = KQ_ChartFILE.OfLevel(stage.a_strChartPath ?? "");
        string file = Path.Combine(service.ContentFolder, "Charts", level.m_strFileName + KQ_ChartMGR.m_strChartExt);
        if (!File.Exists(file))
            return [];

        string tableName = level.m_vChartNames[Array.IndexOf(level.m_vChartTypes, type)];
        return KQ_JSONCtrl.LoadFromFile(file).Rows(tableName);
    }
}
