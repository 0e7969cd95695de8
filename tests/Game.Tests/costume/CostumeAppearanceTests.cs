using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

public sealed class CostumeAppearanceTests : IDisposable
{
    private const int FestivalGarb = 1010,
        RoyalGarb = 1020,
        EmberArmour = 2110101,
        DawnfireArmour = 2310101;

    private readonly GameClient client = new();

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(true, "burster_armor_4", false)]
    [InlineData(false, "burster_armor_1", true)]
    public void A_costume_preview_is_replaced_by_the_equipped_costume_or_gear(
        bool wearsGarb,
        string armour,
        bool helmetShows
    )
    {
        Load();
        var hero = KQ_CharacterDB.CreateDB(
            null,
            null,
            [Costume(FestivalGarb, wearsGarb)],
            null,
            0,
            1,
            KQ_GearSetType.set_0
        );
        var unit = FigureOf(hero);
        hero.EquipCOSTUME(Costume(RoyalGarb, worn: false));
        unit.ResetGEARs();
        Assert.Same(MeshOf("burster_armor_5"), unit.m_vMeshParts[1]!.Get<Renderer>()!.Mesh);

        new SceneObject("screen").Add<KQ_UIBase>().ResetEquipCostume(unit);

        Assert.Same(MeshOf(armour), unit.m_vMeshParts[1]!.Get<Renderer>()!.Mesh);
        Assert.Equal(helmetShows, unit.m_vMeshParts[2]!.Active);
    }

    [Fact]
    public void Ancient_armour_has_its_set_colours_and_a_costume_over_it_keeps_its_own()
    {
        Load();
        var hero = KQ_CharacterDB.CreateDB(null, null, null, null, 0, 1, KQ_GearSetType.set_0);
        var unit = FigureOf(hero);
        Assert.Null(Dye());

        hero.EquipGEAR(
            KQ_ItemBase.CreateItem<KQ_GearItem>(Charts.GetData<KQ_ItemData>(KQ_ChartType.Item, EmberArmour))
        );
        unit.ResetGEARs();
        var ember = Dye();
        hero.EquipGEAR(
            KQ_ItemBase.CreateItem<KQ_GearItem>(Charts.GetData<KQ_ItemData>(KQ_ChartType.Item, DawnfireArmour))
        );
        unit.ResetGEARs();
        Assert.True(ember != null && Dye() != null && Dye() != ember);

        hero.EquipCOSTUME(Costume(RoyalGarb, worn: false));
        unit.ResetGEARs();
        Assert.Null(Dye());

        Dye? Dye() => unit.m_vMeshParts[1]!.Get<Renderer>()!.Dye;
    }

    private static KQ_CharacterCtrl FigureOf(KQ_CharacterDB hero)
    {
        var figure = KQ_ResMGR.a_inst.Instantiate<SceneObject>(hero.a_strModel)!;
        var unit = figure.GetOrAdd<KQ_CharacterCtrl>();
        unit.m_vMeshParts =
        [
            figure.FindDescendant("part_weapon"),
            figure.FindDescendant("part_armor"),
            figure.FindDescendant("part_helmet"),
        ];
        unit.ResetDB(hero, null, default, default, default, 0, 0);
        return unit;
    }

    private static Mesh? MeshOf(string pack) =>
        KQ_ResMGR.a_inst.Load<SceneObject>("Prefabs/MeshPacks/" + pack)!.Get<KQ_MeshPackCtrl>()!.a_vMeshPack.a_vMesh;

    private static KQ_CostumeItem Costume(int id, bool worn)
    {
        var costume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(
            Charts.GetData<KQ_CostumeItemData>(KQ_ChartType.CostumeItem, id)
        )!;
        costume.a_bGearSet[0] = worn;
        return costume;
    }
}
