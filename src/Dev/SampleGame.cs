namespace Orvane.Dev;

/// <summary>What the developers' scenes need of a game in progress, without login or service.</summary>
public static class SampleGame
{
    public static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    /// <summary>Reads the shipped tables unless they are there, and makes the first slot the current one.</summary>
    public static void Begin()
    {
        if (KQ_ResourceData.GetData(KQ_ResourceType.gold) == null)
            KQ_GlobalChartMGR.a_inst.LoadNow(KQ_ChartMGR.m_strBaseChartPath);

        Account.ResetSlotIndex(0);
    }
}
