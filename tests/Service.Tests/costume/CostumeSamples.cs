/*
 * Builds the request values for costume calls. Apart from buying, each call needs a costume that
 * the hero already owns, so its sample gets one from AddCostume and puts the returned serial into
 * the field that the call reads. Samples that need a costume in a special state pass a callback to
 * AddCostume.
 */
using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class CostumeSamples
{
    /// <summary>Gives the hero a costume, and returns its serial number.</summary>
    public static long AddCostume(this Caller caller, Action<KQ_CostumeItem>? change = null) =>
        caller.ChangeAccount(
            (hero, _) =>
            {
                var costume = Costumes.Grant(hero, Costumes.KindsFor(hero)[0]);
                // The callback runs within the same account change as the grant, so the costume is
                // already adjusted when the caller gets its serial.
                change?.Invoke(costume);
                return costume.a_lGUID;
            }
        );

    [Sample(KQ_API.kq_costume_purchase)]
    public static object Buy(Caller caller) => new { iShopID = 10001 };

    [Sample(KQ_API.kq_costume_equip)]
    public static object Equip(Caller caller) => new { lEquipSerialNo = caller.AddCostume() };

    [Sample(KQ_API.kq_costume_select)]
    public static object Select(Caller caller) => new { lSelectSerialNo = caller.AddCostume() };

    [Sample(KQ_API.kq_costume_grow)]
    public static object Grow(Caller caller) => new { iUpgrade = 2, lBaseSerialNo = caller.AddCostume() };

    /// <summary>
    /// The costume is raised to MaxLevel before the request is built.
    /// </summary>
    [Sample(KQ_API.kq_costume_advance)]
    public static object Advance(Caller caller) =>
        new { lBaseSerialNo = caller.AddCostume(costume => costume.a_iUpgrade = KQ_CostumeItem.MaxLevel) };

    [Sample(KQ_API.kq_costume_modify)]
    public static object Modify(Caller caller) => new { lTargetID = caller.AddCostume() };

    [Sample(KQ_API.kq_costume_modify_rollback)]
    public static object RollBack(Caller caller)
    {
        // The order matters: the costume gets the part IDs 4, 5 and 6, then a modify call is sent
        // for it, and only then does the rollback name the same three IDs.
        long costume = caller.AddCostume(item => item.SetIDs(KQ_CostumeModifyType.Part, [4, 5, 6]));
        caller.Send(KQ_API.kq_costume_modify, new { lTargetID = costume });
        return new
        {
            lTargetID = costume,
            ID1 = 4,
            ID2 = 5,
            ID3 = 6,
        };
    }

    [Sample(KQ_API.kq_costume_sell)]
    public static object Sell(Caller caller) =>
        new { DATA = Caller.Rows(new { v2 = caller.Account, v3 = caller.AddCostume() }) };

    [Sample(KQ_API.kq_costume_lock)]
    public static object Lock(Caller caller) => new { lGUID = caller.AddCostume(), btLock = 1 };

    /// <summary>
    /// Each AddCostume call grants a separate costume, so base and material have different serials.
    /// </summary>
    [Sample(KQ_API.kq_costume_mix, ChangesNothing = true)]
    public static object Mix(Caller caller) =>
        new { lBaseSerialNo = caller.AddCostume(), lMatSerialNo = caller.AddCostume() };
}
