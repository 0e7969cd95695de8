using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class CostumeSamples
{
    public static long Costume(this Caller caller, Action<KQ_CostumeItem>? change = null) =>
        caller.Arrange(
            (hero, _) =>
            {
                var costume = Costumes.Grant(hero, Costumes.KindsFor(hero)[0]);
                change?.Invoke(costume);
                return costume.a_lGUID;
            }
        );

    [Sample(KQ_API.kq_costume_purchase)]
    public static object Buy(Caller caller) => new { iShopID = 10001 };

    [Sample(KQ_API.kq_costume_equip)]
    public static object Wear(Caller caller) => new { lEquipSerialNo = caller.Costume() };

    [Sample(KQ_API.kq_costume_select)]
    public static object Select(Caller caller) => new { lSelectSerialNo = caller.Costume() };

    [Sample(KQ_API.kq_costume_grow)]
    public static object Grow(Caller caller) => new { iUpgrade = 2, lBaseSerialNo = caller.Costume() };

    [Sample(KQ_API.kq_costume_advance)]
    public static object Advance(Caller caller) =>
        new { lBaseSerialNo = caller.Costume(one => one.a_iUpgrade = KQ_CostumeItem.MaxLevel) };

    [Sample(KQ_API.kq_costume_modify)]
    public static object Remodel(Caller caller) => new { lTargetID = caller.Costume() };

    [Sample(KQ_API.kq_costume_modify_rollback)]
    public static object RollBack(Caller caller)
    {
        long guid = caller.Costume(one => one.SetIDs(KQ_CostumeModifyType.Part, [4, 5, 6]));
        caller.Send(KQ_API.kq_costume_modify, new { lTargetID = guid });
        return new
        {
            lTargetID = guid,
            ID1 = 4,
            ID2 = 5,
            ID3 = 6,
        };
    }

    [Sample(KQ_API.kq_costume_sell)]
    public static object Sell(Caller caller) =>
        new { DATA = Caller.Rows(new { v2 = caller.Account, v3 = caller.Costume() }) };

    [Sample(KQ_API.kq_costume_lock)]
    public static object Lock(Caller caller) => new { lGUID = caller.Costume(), btLock = 1 };

    [Sample(KQ_API.kq_costume_mix, ChangesNothing = true)]
    public static object Mix(Caller caller) =>
        new { lBaseSerialNo = caller.Costume(), lMatSerialNo = caller.Costume() };
}
