using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class ShopSamples
{
    [Sample(KQ_API.kq_shop_purchase)]
    public static object Buy(Caller caller) => new { iShopID = 1001 };

    [Sample(KQ_API.kq_mystery_reward)]
    public static object OpenBox(Caller caller) => new { iShopID = 5102 };
}
