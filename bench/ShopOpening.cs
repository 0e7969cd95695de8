using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>
/// The shop with 600 offers, without a window and without a service. It must open within half a second.
/// </summary>
public sealed class ShopOpening : Topic
{
    private const int OfferCount = 600;

    /// <summary>Measures reading the offers and opening the shop, and then a frame.</summary>
    public override void Run()
    {
        using var game = BenchGame.Offline();

        string reply = new Reply().AddTable(Enumerable.Range(0, OfferCount).Select(CreateOffer)).ToString();
        Measure(
            "read the catalogue and open at a tab",
            () =>
            {
                KQ_ShopMGR.a_inst.LoadShopData(JsonNode.Parse(reply)!["table1"]);
                KQ_ShopMGR.a_inst.a_eShopCallTabType = KQ_ShopTabType.gear;
                var previousScreen = KQ_UIBase.a_vCurrentUI;
                Scenes.Load(KQ_Constant.m_strSceneShop);
                game.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_ShopUI { IsOpen: true } shop && shop != previousScreen);
            },
            callsPerRound: 1
        );
        Measure("a frame", () => game.Step());
    }

    /// <summary>Creates the row of an offer. The offers are divided equally among the tabs.</summary>
    private static ReplyRow CreateOffer(int index)
    {
        // These tabs of the shop list offers. The others show something else.
        int[] tabs = [1, 2, 3, 4, 5, 7];
        return new ReplyRow
        {
            ["ID"] = index + 1,
            ["TabIndex"] = tabs[index % tabs.Length],
            ["Name"] = "text_key_shop_gold",
            ["Icon"] = "gold_2",
            ["Count"] = index,
            ["PriceValue"] = index,
            ["PriceIcon"] = "icon_gold",
            ["Enable"] = true,
        };
    }
}
