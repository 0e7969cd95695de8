using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// What the wyrm has carried together beside its crater: a nest with its clutch, a hoard, and whoever came for it.
/// </summary>
internal static class Roost
{
    public static byte[] Model()
    {
        var site = new Site("roost", Palette.Ember, Polygon.Regular(4, 1), seed: 31);
        site.PutFacing(-34, 15.9f, () => Nest(site));
        site.PutFacing(33, 16.1f, () => Hoard(site));
        site.PutFacing(53, 17.8f, site.Ribs, 2.1f);
        site.PutFacing(-54, 16.9f, site.Ribs, 1.6f);
        foreach (float bearing in (float[])[-44, -24, 24, 43])
            site.PutFacing(bearing, 14.9f, site.Bones, 1.3f);

        var file = new GlbFile();
        file.AddNode("roost", flags: new() { ["shadow"] = true }).Mesh = file.AddMesh(
            "roost",
            site.Brush,
            material: file.AddMaterial("roost", extras: new() { ["_Rim"] = 0.35 })
        );
        return file.ToBytes();
    }

    private static void Nest(Site site)
    {
        foreach (float bearing in Around(26))
        {
            float height = site.Roll(0.1f, 0.6f);
            site.Brush.With(((Paint)0x4C3C34) * site.Roll(0.8f, 1.3f))
                .Rod(
                    Polar(bearing, 1.9f - height * 0.4f).Lifted(height),
                    Polar(bearing + site.Roll(35, 60), 2.2f).Lifted(height + site.Roll(-0.1f, 0.35f)),
                    0.13f,
                    0.05f,
                    5
                );
        }

        foreach (var (x, z, size) in new[] { (-0.6f, 0.2f, 0.62f), (0.55f, 0.3f, 0.7f), (0, -0.6f, 0.55f) })
        {
            site.Brush.Shaded(
                () => site.Brush.Ball(new(x, size, z), new(size * 0.8f, size * 1.15f, size * 0.8f), 10, 7),
                (point, _) =>
                    Blend(0x6C2420, 0xC89878, Ramp(0.3f, 1.3f, point.Y + Noise(point.Spot() * 4, 1, 3) * 0.5f))
            );
        }
    }

    private static void Hoard(Site site)
    {
        foreach (var (x, z, size) in new[] { (0f, 0f, 1.5f), (-1.2f, -0.3f, 0.9f), (1.3f, 0.1f, 1) })
        {
            site.Brush.With(Gold * site.Roll(0.85f, 1))
                .Ball(new(x, -0.1f, z), new(size, size * 0.62f, size * 0.8f), 11, 4, lowest: 0);
        }
        foreach (float bearing in Around(34))
        {
            var spot = Polar(bearing, site.Roll(1.2f, 2.5f)).Lifted(0.05f);
            site.Brush.Placed(spot, Turns.Euler(site.Roll(-25, 25), bearing), 1, () =>
                site.Brush.With(Gold).Lathe(default, 7, (0.14f, -0.025f), (0.14f, 0.025f), (0, 0.025f))
            );
        }

        site.Crate(new(-1.5f, 0, 0.7f), 24, 0.8f);
        site.At(new(0.5f, 0.6f, -0.5f), 20, () => site.Sword(Steel, Gold), 0.9f);
        site.At(new(-0.7f, 0.25f, -0.75f), -35, () => site.Sword(0x9C7C60, Iron), 0.8f);
    }
}
