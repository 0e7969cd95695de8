namespace Orvane.Dev;

/// <summary>Lets developer scenes use the game's code without a login and without a service.</summary>
public static class SampleGame
{
    /// <summary>The account of the sample game. Nothing of it is saved.</summary>
    public static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    /// <summary>Loads the game's tables if necessary, and selects the first hero.</summary>
    public static void Begin()
    {
        if (KQ_ResourceData.GetData(KQ_ResourceType.gold) == null)
            KQ_GlobalChartMGR.a_inst.LoadNow(KQ_ChartMGR.m_strBaseChartPath);

        Account.ResetSlotIndex(0);
    }

    /// <summary>Creates a row of a table. Columns that are not given are empty.</summary>
    public static JsonNode CreateRow(params (string Column, int Value)[] cells)
    {
        var row = JsonNode.Object();
        foreach (var (column, value) in cells)
            KQ_JSONCtrl.Set(row, column, value);

        return row;
    }
}
