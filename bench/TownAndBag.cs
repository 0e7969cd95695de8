using System.Numerics;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// Without a window or a service. A frame of the town with 30 walkers may take 3 ms; a profile, and an inventory with
/// 200 items on one tab, must open in under half a second.
/// </summary>
public sealed class TownAndBag : Topic
{
    public override void Run()
    {
        using var game = BenchGame.Offline();
        MeasureTown(game);
        MeasureBag(game);
    }

    private static void MeasureTown(TestClient game)
    {
        Scenes.Load(KQ_Constant.m_strSceneTown);
        game.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI { a_vMainChar: not null });
        var town = (KQ_SquareUI)KQ_UIBase.a_vCurrentUI!;
        var walkers = Enumerable
            .Range(0, 29)
            .Select(i =>
            {
                var record = KQ_CharacterDB.CreateDB(
                    null,
                    null,
                    null,
                    null,
                    0,
                    (byte)(1 + i % 3),
                    KQ_GearSetType.set_0
                );
                var spot = new Vector3(i % 10 - 5, 0, i / 10 - 4);
                var walker = (KQ_CharacterCtrl)
                    town.CreateUnit(record, null, KQ_UnitType.Char, spot, spot, default, false, 0)!;
                walker.m_lUnitID = 9000 + i;
                town.RegCHAR(walker, 0, false);
                return walker;
            })
            .ToArray();

        int frame = 0;
        Measure("a frame of the town, in which a walker is sent on", () =>
        {
            walkers[frame % walkers.Length].RunTO((KQ_AnimatableUnit)town.m_vSceneUNITs![frame++ / 300 % 8]!);
            game.Step();
        });
        Measure(
            "a profile, opened and closed",
            () =>
            {
                town.UserInfoBEGIN(town.a_vMainChar);
                game.Step();
                town.UserInfoEnd();
                game.Step();
            },
            callsARound: 2
        );
    }

    private static void MeasureBag(TestClient game)
    {
        var hero = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB()!;
        var weapons = KQ_ItemData.a_vBookItemData.FindAll(row => row.a_eKind == KQ_ItemKind.weapon);
        for (int i = 0; i < 200; i++)
        {
            var item = KQ_ItemBase.CreateItem<KQ_GearItem>(weapons[i % weapons.Count])!;
            (item.a_lGUID, item.a_eGrade, item.a_iUpgrade) = (9000 + i, (KQ_ItemGradeType)(i % 8), 1 + i % 20);
            hero.AddITEM(item, false);
        }

        Measure(
            "open the inventory with 200 weapons",
            () =>
            {
                var before = KQ_InventoryUI.Current;
                Scenes.Load(KQ_Constant.m_strSceneInven);
                game.WaitFor(() =>
                    KQ_InventoryUI.Current is { a_vTabItemList.Count: >= 200, a_bShowsPopup: false } bag
                    && bag != before
                );
            },
            callsARound: 1
        );
        Measure("a frame of it", () => game.Step());
    }
}
