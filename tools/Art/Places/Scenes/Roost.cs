/*
 * Builds the nest as one GLB model and returns its bytes. CreateModel makes a site, sets the nest,
 * the hoard, ribcages and bones on it by bearing and distance, and then hands the finished shape
 * to a GLB file. AddNest and AddHoard work around their own zero, because the call that places
 * them moves and turns what they add. What reaches the file is site.Shape, so a part added to
 * site.Floor would be missing.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// A dragon's nest in the crater that <see cref="Ember"/> builds. The nest is not part of the crater's model, because
/// the game only shows the nest in raids.
/// </summary>
internal static class Roost
{
    public static byte[] CreateModel()
    {
        var site = new Site("roost", Palette.Ember, Polygon.Regular(sides: 4, radius: 1), seed: 31);
        site.BuildObstacleFacingCentre(bearing: -34, distance: 15.9f, () => AddNest(site));
        site.BuildObstacleFacingCentre(bearing: 33, distance: 16.1f, () => AddHoard(site));
        site.BuildObstacleFacingCentre(bearing: 53, distance: 17.8f, site.AddRibcage, scale: 2.1f);
        site.BuildObstacleFacingCentre(bearing: -54, distance: 16.9f, site.AddRibcage, scale: 1.6f);
        foreach (float bearing in (float[])[-44, -24, 24, 43])
            site.BuildObstacleFacingCentre(bearing, distance: 14.9f, site.AddBones, scale: 1.3f);

        var file = new GlbFile();
        file.AddNode("roost", flags: new() { ["shadow"] = true }).Mesh = file.AddMesh(
            "roost",
            site.Shape,
            material: file.AddMaterial("roost", extras: new() { ["_Rim"] = 0.35 })
        );
        return file.ToBytes();
    }

    private static void AddNest(Site site)
    {
        foreach (float bearing in EvenBearings(26))
        {
            float height = site.RandomFloat(0.1f, 0.6f);
            // A stick ends 35 to 60 degrees further round than it starts, while neighbours are
            // about 14 degrees apart, so the sticks cross and look woven. Higher sticks start
            // closer in: 1.86 from the middle at height 0.1, 1.66 at 0.6.
            site.Shape.With(((Paint)0x4C3C34) * site.RandomFloat(0.8f, 1.3f))
                .Rod(
                    Polar(bearing, 1.9f - height * 0.4f).AtHeight(height),
                    Polar(bearing + site.RandomFloat(35, 60), 2.2f).AtHeight(height + site.RandomFloat(-0.1f, 0.35f)),
                    radius: 0.13f,
                    endRadius: 0.05f,
                    sides: 5
                );
        }

        foreach (var (x, z, size) in new[] { (-0.6f, 0.2f, 0.62f), (0.55f, 0.3f, 0.7f), (0, -0.6f, 0.55f) })
        {
            // An egg's half height is 1.15 times the height of its centre, so its base sinks into
            // the ground. The paint goes by height and not by egg: dark up to 0.3, pale from 1.3,
            // with noise to make the border uneven.
            site.Shape.BuildPainted(
                () =>
                    site.Shape.Ball(new(x, size, z), new(size * 0.8f, size * 1.15f, size * 0.8f), sides: 10, bands: 7),
                (point, _) =>
                    Blend(
                        0x6C2420,
                        0xC89878,
                        SmoothStep(0.3f, 1.3f, point.Y + Noise(point.XZ() * 4, size: 1, seed: 3) * 0.5f)
                    )
            );
        }
    }

    private static void AddHoard(Site site)
    {
        foreach (var (x, z, size) in new[] { (0f, 0f, 1.5f), (-1.2f, -0.3f, 0.9f), (1.3f, 0.1f, 1) })
        {
            site.Shape.With(Gold * site.RandomFloat(0.85f, 1))
                .Ball(new(x, -0.1f, z), new(size, size * 0.62f, size * 0.8f), sides: 11, bands: 4, lowest: 0);
        }
        foreach (float bearing in EvenBearings(34))
        {
            var spot = Polar(bearing, site.RandomFloat(1.2f, 2.5f)).AtHeight(0.05f);
            site.Shape.AddPlaced(spot, Turns.Euler(pitch: site.RandomFloat(-25, 25), yaw: bearing), scale: 1, () =>
                site.Shape.With(Gold).Lathe(Vector3.Zero, sides: 7, (0.14f, -0.025f), (0.14f, 0.025f), (0, 0.025f))
            );
        }

        site.AddCrate(new(-1.5f, 0, 0.7f), bearing: 24, size: 0.8f);
        // A sword's origin is the point of its blade. The big heap is about 0.69 high here, so an
        // origin at 0.6 leaves the point stuck in the gold.
        site.BuildAt(new(0.5f, 0.6f, -0.5f), bearing: 20, () => site.AddSword(Steel, Gold), scale: 0.9f);
        site.BuildAt(new(-0.7f, 0.25f, -0.75f), bearing: -35, () => site.AddSword(0x9C7C60, Iron), scale: 0.8f);
    }
}
