/*
 * Draws the game's icons and posters as SVG text and hands them to the ArtOutput. Generate goes
 * through the recipe tables atlas by atlas; its local function Draw makes a path from atlas and
 * name, and Write runs the recipe on a new sheet.
 */
namespace Orvane.Art.Icons;

/// <summary>Maps the sprite name of each icon to the function that draws it.</summary>
internal sealed class IconRecipes : Dictionary<string, Action<Pen>>;

internal sealed class IconGroup : ArtGroup
{
    public override string Name => "Icons";

    public override void Generate(ArtOutput output)
    {
        Draw("item", [EquipmentIcons.Ordinary, JewelleryIcons.All, WeaponIcons.All, CostumeIcons.All]);
        Draw("set", [.. AncientInfluence.All.Select(EquipmentIcons.AncientSet)]);
        Draw("skill", [ClassSkillIcons.All, TalentIcons.All]);
        Draw(
            "icon",
            [
                CurrencyIcons.All,
                ItemIcons.All,
                BuffIcons.All,
                RankIcons.All,
                StatIcons.All,
                SmithIcons.All,
                DungeonIcons.All,
            ]
        );
        Draw("icon", [LeagueIcons.All]);
        Draw("mark", [AncientSigns.All]);
        // Needs a call of its own because a size holds for a whole Draw call, and the other marks
        // are 64 by 64.
        Draw("mark", families: [ClassDiagrams.All], width: ClassDiagrams.Size, height: ClassDiagrams.Size);
        Draw("stage", families: [StagePictures.All], StagePictures.Width, StagePictures.Height);
        Draw("shop", [ShopArt.Icons]);
        foreach (var (path, width, height, recipe) in ShopArt.Posters)
            Write(path, width, height, recipe);

        // Names are unique within one family only: the same name in two families of one atlas
        // gives the same path.
        void Draw(string atlas, IconRecipes[] families, int width = 64, int height = 64)
        {
            foreach (var (name, recipe) in families.SelectMany(family => family))
                Write(path: $"art/{atlas}/{name}", width, height, recipe);
        }

        void Write(string path, int width, int height, Action<Pen> recipe)
        {
            // A new sheet for each picture keeps the shapes of one recipe out of the next.
            var sheet = new SvgSheet(width, height);
            recipe(sheet.Pen);
            output.Write($"{path}.svg", sheet.ToString());
        }
    }
}
