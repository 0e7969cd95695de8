namespace Orvane.Art.Icons;

/// <summary>Icons by their sprite names, each with the recipe that draws it.</summary>
internal sealed class Recipes : Dictionary<string, Action<Pen>>;

internal sealed class IconGroup : ArtGroup
{
    public override string Name => "Icons";

    public override void Make(ArtOutput output)
    {
        Draw("item", [Gear.Plain, Jewellery.All, Weapons.All, Costumes.All]);
        Draw("set", [.. Influence.All.Select(Gear.Ancient)]);
        Draw("skill", [ClassSkills.All, Talents.All]);
        Draw("icon", [Wealth.All, Goods.All, Buffs.All, Ranks.All, Stats.All, Crafts.All, Dungeons.All]);
        Draw("icon", [Leagues.All]);
        Draw("mark", [Signs.All]);
        Draw("mark", [Diagrams.All], Diagrams.Size, Diagrams.Size);
        Draw("stage", [Vistas.All], Vistas.Width, Vistas.Height);
        Draw("shop", [Wares.Icons]);
        foreach (var (path, width, height, recipe) in Wares.Posters)
            Write(path, width, height, recipe);

        void Draw(string atlas, Recipes[] families, int width = 64, int height = 64)
        {
            foreach (var (name, recipe) in families.SelectMany(family => family))
                Write($"art/{atlas}/{name}", width, height, recipe);
        }

        void Write(string path, int width, int height, Action<Pen> recipe)
        {
            var sheet = new Sheet(width, height);
            recipe(sheet.Pen);
            output.Write($"{path}.svg", sheet.ToString());
        }
    }
}
