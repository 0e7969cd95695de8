using System.Numerics;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// The town and the inventory, without a window and without a service. A frame of the town with 30 heroes must take
/// less than 3 ms. The profile of a hero, and an inventory with 200 items on one tab, must each open within half a
/// second.
/// </summary>
public sealed class TownAndBag : Topic
{
    private const int OtherHeroCount = 29;
    private const int ItemCount = 200;

    // Ids that no unit or item of the sample game has.
    private const int FirstId = 9000;

    public override void Run()
    {
        using var game = BenchGame.Offline();
        MeasureTown(game);
        MeasureBag(game);
    }

    /// <summary>Fills the town with heroes, and measures a frame and the opening of a profile.</summary>
    private static void MeasureTown(TestClient game)
    {
        Scenes.Load(KQ_Constant.m_strSceneTown);
        game.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI { a_vMainChar: not null });
        var town = (KQ_SquareUI)KQ_UIBase.a_vCurrentUI!;
        var otherHeroes = Enumerable.Range(0, OtherHeroCount).Select(i => AddHero(town, i)).ToArray();

        const int destinationCount = 8;

        // In each frame, one hero gets a new destination. The destination changes every 300 frames.
        int frame = 0;
        Measure("a frame of the town, in which a hero gets a new destination", () =>
        {
            var destination = (KQ_AnimatableUnit)town.m_vSceneUNITs![frame / 300 % destinationCount]!;
            otherHeroes[frame % otherHeroes.Length].RunTO(destination);
            frame++;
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
            callsPerRound: 2
        );
    }

    /// <summary>Adds another player's hero to the town. The heroes stand in rows of ten.</summary>
    private static KQ_CharacterCtrl AddHero(KQ_SquareUI town, int index)
    {
        var record = KQ_CharacterDB.CreateDB(KQ_ClassType.burster + (byte)(index % 3));
        var place = new Vector3(index % 10 - 5, 0, index / 10 - 4);
        var unit = town.CreateUnit(record, null, KQ_UnitType.Char, place, place, default, bDoSpawnANI: false, 0);
        var hero = (KQ_CharacterCtrl)unit!;
        hero.m_lUnitID = FirstId + index;
        town.RegCHAR(hero, lHostID: 0, bMercenarySkill: false);
        return hero;
    }

    /// <summary>Gives the hero many weapons, and measures the opening of the inventory and a frame.</summary>
    private static void MeasureBag(TestClient game)
    {
        var hero = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB()!;
        var weapons = KQ_ItemData.a_vBookItemData.FindAll(row => row.a_eKind == KQ_ItemKind.weapon);
        for (int i = 0; i < ItemCount; i++)
        {
            var item = KQ_ItemBase.CreateItem<KQ_GearItem>(weapons[i % weapons.Count])!;
            item.a_lGUID = FirstId + i;
            item.a_eGrade = (KQ_ItemGradeType)(i % 8);
            item.a_iUpgrade = 1 + i % 20;
            hero.AddITEM(item, bNew: false);
        }

        Measure(
            "open the inventory with 200 weapons",
            () =>
            {
                var previousScreen = KQ_InventoryUI.Current;
                Scenes.Load(KQ_Constant.m_strSceneInven);
                game.WaitFor(() =>
                    KQ_InventoryUI.Current is { a_vTabItemList.Count: >= ItemCount, a_bShowsPopup: false } screen
                    && screen != previousScreen
                );
            },
            callsPerRound: 1
        );
        Measure("a frame of it", () => game.Step());
    }
}
