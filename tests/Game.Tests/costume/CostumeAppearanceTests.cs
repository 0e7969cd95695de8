using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>Tests what the figure of a hero wears.</summary>
public sealed class CostumeAppearanceTests : IDisposable
{
    private const int FestivalGarb = 1010;
    private const int RoyalGarb = 1020;

    private const string ModelOfFestivalGarb = "burster_armor_4";
    private const string ModelOfRoyalGarb = "burster_armor_5";
    private const string ModelOfOwnArmour = "burster_armor_1";

    // Armour of two ancient sets.
    private const int EmberArmour = 2110101;
    private const int DawnfireArmour = 2310101;

    // Indexes of the parts of a figure.
    private const int Armour = 1;
    private const int Helmet = 2;

    private readonly GameClient client = new();

    public CostumeAppearanceTests() => Load();

    public void Dispose() => client.Dispose();

    [Fact]
    public void After_a_costume_preview_the_hero_wears_the_equipped_costume_again()
    {
        var figure = CreateFigure(out var hero, CreateCostume(FestivalGarb, isEquipped: true));
        PreviewCostume(figure, hero, RoyalGarb);
        Assert.Same(MeshOf(ModelOfRoyalGarb), ArmourMeshOf(figure));

        EndPreview(figure);
        Assert.Same(MeshOf(ModelOfFestivalGarb), ArmourMeshOf(figure));

        // The festival garb hides the helmet.
        Assert.False(figure.m_vMeshParts[Helmet]!.Active);
    }

    [Fact]
    public void After_a_costume_preview_a_hero_without_an_equipped_costume_wears_their_gear_again()
    {
        var figure = CreateFigure(out var hero, CreateCostume(FestivalGarb, isEquipped: false));
        PreviewCostume(figure, hero, RoyalGarb);

        EndPreview(figure);

        Assert.Same(MeshOf(ModelOfOwnArmour), ArmourMeshOf(figure));

        // The festival garb hides the helmet only while it is equipped.
        Assert.True(figure.m_vMeshParts[Helmet]!.Active);
    }

    [Fact]
    public void Only_ancient_armour_is_dyed_and_each_ancient_set_has_its_own_colours()
    {
        var figure = CreateFigure(out var hero);

        // At first, the hero wears ordinary armour.
        Assert.Null(DyeOfArmour(figure));

        EquipArmour(figure, hero, EmberArmour);
        var emberColours = DyeOfArmour(figure);
        Assert.NotNull(emberColours);

        EquipArmour(figure, hero, DawnfireArmour);
        var dawnfireColours = DyeOfArmour(figure);
        Assert.NotNull(dawnfireColours);
        Assert.NotEqual(emberColours, dawnfireColours);
    }

    [Fact]
    public void A_costume_over_ancient_armour_is_not_dyed()
    {
        var figure = CreateFigure(out var hero);
        EquipArmour(figure, hero, EmberArmour);

        PreviewCostume(figure, hero, RoyalGarb);

        Assert.Null(DyeOfArmour(figure));
    }

    /// <summary>Creates a burster with these costumes, and the burster's figure.</summary>
    private static KQ_CharacterCtrl CreateFigure(out KQ_CharacterDB hero, params KQ_CostumeItem[] costumes)
    {
        const byte burster = 1;
        hero = KQ_CharacterDB.CreateDB(null, null, [.. costumes], null, lEXP: 0, burster, KQ_GearSetType.set_0);
        var model = KQ_ResMGR.a_inst.Instantiate<SceneObject>(hero.a_strModel)!;
        var figure = model.GetOrAdd<KQ_CharacterCtrl>();
        figure.m_vMeshParts =
        [
            model.FindDescendant("part_weapon"),
            model.FindDescendant("part_armor"),
            model.FindDescendant("part_helmet"),
        ];
        figure.ResetDB(hero, vSpawn: null, default, default, default, 0, 0);
        return figure;
    }

    private static void EquipArmour(KQ_CharacterCtrl figure, KQ_CharacterDB hero, int armour)
    {
        var row = Charts.GetData<KQ_ItemData>(KQ_ChartType.Item, armour);
        hero.EquipGEAR(KQ_ItemBase.CreateItem<KQ_GearItem>(row));
        figure.ResetGEARs();
    }

    private static void PreviewCostume(KQ_CharacterCtrl figure, KQ_CharacterDB hero, int costume)
    {
        hero.EquipCOSTUME(CreateCostume(costume, isEquipped: false));
        figure.ResetGEARs();
    }

    private static void EndPreview(KQ_CharacterCtrl figure) =>
        new SceneObject("screen").Add<KQ_UIBase>().ResetEquipCostume(figure);

    private static Mesh? ArmourMeshOf(KQ_CharacterCtrl figure) => figure.m_vMeshParts[Armour]!.Get<Renderer>()!.Mesh;

    /// <summary>The colours of the visible armour or costume, or null if it keeps the colours of its model.</summary>
    private static Dye? DyeOfArmour(KQ_CharacterCtrl figure) => figure.m_vMeshParts[Armour]!.Get<Renderer>()!.Dye;

    private static Mesh? MeshOf(string model) =>
        KQ_ResMGR.a_inst.Load<SceneObject>($"Prefabs/MeshPacks/{model}")!.Get<KQ_MeshPackCtrl>()!.a_vMeshPack.a_vMesh;

    private static KQ_CostumeItem CreateCostume(int id, bool isEquipped)
    {
        var row = Charts.GetData<KQ_CostumeItemData>(KQ_ChartType.CostumeItem, id);
        var costume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(row)!;
        costume.a_bGearSet[0] = isEquipped;
        return costume;
    }
}
