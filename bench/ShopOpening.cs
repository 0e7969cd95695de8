using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;
using Orvane.Wire;

namespace Orvane.Bench;

/// <summary>The shop with 600 rows, without a window or a service. It must open in under half a second.</summary>
public sealed class ShopOpening : Topic
{
    private const int Rows = 600;

    public override void Run()
    {
        using var game = BenchGame.Offline();

        // A hundred cards on each of the six tabs that have cards.
        string reply = new Reply()
            .AddTable(
                Enumerable
                    .Range(0, Rows)
                    .Select(id => new ReplyRow
                    {
                        ["ID"] = id + 1,
                        ["TabIndex"] = id % 6 == 5 ? 7 : id % 6 + 1,
                        ["Name"] = "text_key_shop_gold",
                        ["Icon"] = "gold_2",
                        ["Count"] = id,
                        ["PriceValue"] = id,
                        ["PriceIcon"] = "icon_gold",
                        ["Enable"] = true,
                    })
            )
            .ToString();
        Measure(
            "read the catalogue and open at a tab",
            () =>
            {
                KQ_ShopMGR.a_inst.LoadShopData(JsonNode.Parse(reply)!["table1"]);
                KQ_ShopMGR.a_inst.a_eShopCallTabType = KQ_ShopTabType.gear;
                var before = KQ_UIBase.a_vCurrentUI;
                Scenes.Load(KQ_Constant.m_strSceneShop);
                game.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_ShopUI { IsOpen: true } shop && shop != before);
            },
            callsARound: 1
        );
        Measure("a frame", () => game.Step());
    }
}
