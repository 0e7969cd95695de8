using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class ItemSamples
{
    [Sample(KQ_API.kq_item_sell)]
    public static object Sell(Caller caller)
    {
        var batch = new Dictionary<string, string> { ["v3"] = $"{caller.Account}" };
        for (int place = 0; place < KQ_AccountCtrl.ItemsPerSaleBatch; place++)
            batch[$"v{KQ_AccountCtrl.FirstSerialMember + place}"] = $"{caller.Spares.ElementAtOrDefault(place)}";
        return new { DATA = Caller.Rows([batch]) };
    }

    [Sample(KQ_API.kq_item_equip_auto)]
    public static object UnequipEverything(Caller caller) => new { strItemIDs = "0,0,0,0,0,0,0,0,0,0" };

    [Sample(KQ_API.kq_gearset_change)]
    public static object ChangeGearSet(Caller caller) => new { btSetID = 1 };
}
