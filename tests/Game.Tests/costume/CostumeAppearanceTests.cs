using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>Tests what the figure of a hero wears.</summary>
public sealed class CostumeAppearanceTests : IDisposable
{
    private const int FestivalGarb = 1010;
    private const int RoyalGarb = 1020;
    private const int EmberArmour = 2110101;
    private const int DawnfireArmour = 2310101;

    // Indexes of the parts of a figure.
    private const int Armour = 1;
    private const int Helmet = 2;

    private readonly GameClient client = new();

    public CostumeAppearanceTests() => Load();

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_costume_preview_ends_with_the_equipped_costume()
    {
        var figure = CreateFigure(out var hero, CreateCostume(FestivalGarb, isEquipped: true));
        PreviewCostume(figure, hero, RoyalGarb);

        // This is the royal garb.
        Assert.Same(MeshOf("burster_armor_5"), ArmourMeshOf(figure));

        EndPreview(figure);

        // This is the festival garb, which hides the helmet.
        Assert.Same(MeshOf("burster_armor_4"), ArmourMeshOf(figure));
        Assert.False(figure.m_vMeshParts[Helmet]!.Active);
    }

    [Fact]
    public void A_costume_preview_ends_with_the_gear_if_no_costume_is_equipped()
    {
        var figure = CreateFigure(out var hero, CreateCostume(FestivalGarb, isEquipped: false));
        PreviewCostume(figure, hero, RoyalGarb);

        EndPreview(figure);

        // This is the armour of the hero, which leaves the helmet visible.
        Assert.Same(MeshOf("burster_armor_1"), ArmourMeshOf(figure));
        Assert.True(figure.m_vMeshParts[Helmet]!.Active);
    }

    [Fact]
    public void Ancient_armour_has_the_colours_of_its_set_but_a_costume_over_it_keeps_its_own()
    {
        var figure = CreateFigure(out var hero);

        // At first, the hero wears ordinary armour.
        Assert.Null(DyeOfArmour());

        Equip(EmberArmour);
        var emberColours = DyeOfArmour();
        Assert.NotNull(emberColours);

        // This armour belongs to another ancient set.
        Equip(DawnfireArmour);
        Assert.NotNull(DyeOfArmour());
        Assert.NotEqual(emberColours, DyeOfArmour());

        // The costume is not dyed.
        PreviewCostume(figure, hero, RoyalGarb);
        Assert.Null(DyeOfArmour());

        void Equip(int item)
        {
            var row = Charts.GetData<KQ_ItemData>(KQ_ChartType.Item, item);
            hero.EquipGEAR(KQ_ItemBase.CreateItem<KQ_GearItem>(row));
            figure.ResetGEARs();
        }

        Dye? DyeOfArmour() => figure.m_vMeshParts[Armour]!.Get<Renderer>()!.Dye;
    }

    /// <summary>Creates a burster with these costumes, and the burster's figure.</summary>
    private static KQ_CharacterCtrl CreateFigure(out KQ_CharacterDB hero, params KQ_CostumeItem[] costumes)
    {
        const byte burster = 1;
        hero = KQ_CharacterDB.CreateDB(null, null, [.. costumes], null, 0, burster, KQ_GearSetType.set_0);
        var model = KQ_ResMGR.a_inst.Instantiate<SceneObject>(hero.a_strModel)!;
        var figure = model.GetOrAdd<KQ_CharacterCtrl>();
        figure.m_vMeshParts =
        [
            model.FindDescendant("part_weapon"),
            model.FindDescendant("part_armor"),
            model.FindDescendant("part_helmet"),
        ];
        figure.ResetDB(hero, null, default, default, default, 0, 0);
        return figure;
    }

    private static void PreviewCostume(KQ_CharacterCtrl figure, KQ_CharacterDB hero, int costume)
    {
        hero.EquipCOSTUME(CreateCostume(costume, isEquipped: false));
        figure.ResetGEARs();
    }

    private static void EndPreview(KQ_CharacterCtrl figure) =>
        new SceneObject("screen").Add<KQ_UIBase>().ResetEquipCostume(figure);

    private static Mesh? ArmourMeshOf(KQ_CharacterCtrl figure) => figure.m_vMeshParts[Armour]!.Get<Renderer>()!.Mesh;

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
