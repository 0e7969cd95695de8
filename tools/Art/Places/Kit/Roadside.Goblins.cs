/*
 * Builds goblin camp and lair props in a Site: a palisade, a hide tent, a totem, a watchtower, a
 * cave and a ribcage. Methods add geometry to site.Shape around the local origin and use
 * site.BuildAt to place parts that are easier to build at their own origin, such as skulls, rocks
 * and roof sides. A paint set by With stays in force for the calls after it, and several steps
 * count on that. The front details, such as skulls, banner and cave mouth, lie towards negative Z.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Roadside
{
    /// <summary>The palisade runs from west to east.</summary>
    public static void AddPalisade(this Site site, float length)
    {
        var shape = site.Shape;
        // The count is cut to a whole number: a length of 5 gives 11 posts.
        foreach (float x in EvenlySpaced(first: -length / 2, last: length / 2, count: (int)(length / 0.42f)))
        {
            var foot = new Vector3(x, -0.3f, 0);
            var top = new Vector3(
                x + site.RandomFloat(-0.08f, 0.08f),
                site.RandomFloat(1.9f, 2.5f),
                site.RandomFloat(-0.1f, 0.1f)
            );
            // The point starts at the same top as the post, so it follows the random lean and
            // height. Its paler wood looks freshly cut.
            shape.With(Wood * site.RandomFloat(0.65f, 0.85f)).Rod(foot, top, radius: 0.2f, endRadius: 0.18f);
            shape.With(Wood * 1.25f).Rod(top, top + Up(0.42f), radius: 0.18f, endRadius: 0.01f);
        }

        // The rails lie below 1.9, the lowest a post can be, so they do not show above the posts.
        // They run 0.15 past the length at both ends.
        foreach (float height in (float[])[0.75f, 1.5f])
            shape.With(Timber * 0.8f).Box(new(0, height, -0.2f), new(length + 0.3f, 0.13f, 0.12f));
    }

    public static void AddHideTent(this Site site, Paint? patch = null)
    {
        const int panels = 9;
        var shape = site.Shape;
        foreach (var (panel, bearing) in EvenBearings(panels, first: 180f / panels).Index())
        {
            // A turn is a share of one panel, 40 degrees. Turn 1 of one panel is turn 0 of the
            // next, so neighbouring hides share their edge without a gap.
            Vector3 PointAt(float turn, float reach, float height) =>
                Polar(bearing + turn * 360 / panels, reach).AtHeight(height);
            var hide = Hide * site.RandomFloat(0.75f, 1.05f);
            // Panels 1 and 5 of the nine get the patch, or the site's cloth if none is given.
            // Panel 4 is painted Soot below, which overrides this and looks like a dark doorway.
            var lower = panel % 4 == 1 ? patch ?? site.Palette.Cloth : hide * 0.95f;

            shape
                .With(hide)
                .Face(
                    PointAt(turn: 0, reach: 0.22f, height: 2.9f),
                    PointAt(turn: 1, reach: 0.22f, height: 2.9f),
                    PointAt(turn: 1, reach: 1.05f, height: 1.5f),
                    PointAt(turn: 0, reach: 1.05f, height: 1.5f)
                );
            shape
                .With(panel == panels / 2 ? Soot : lower)
                .Face(
                    PointAt(turn: 0, reach: 1.05f, height: 1.5f),
                    PointAt(turn: 1, reach: 1.05f, height: 1.5f),
                    PointAt(turn: 1, reach: 1.9f, height: -0.15f),
                    PointAt(turn: 0, reach: 1.9f, height: -0.15f)
                );
            // The negative reach takes the pole through the tent's axis to the other side. The
            // poles cross at a height of about 3.05, just above the hides, which end at 2.9, and
            // their tips fan out above.
            shape
                .With(Timber)
                .Rod(
                    PointAt(turn: 0, reach: 1.95f, height: -0.1f),
                    PointAt(turn: 0, reach: -0.4f, height: 3.7f),
                    radius: 0.065f,
                    endRadius: 0.04f,
                    sides: 4
                );
        }

        site.BuildAt(
            new(0, 1.55f, -1.25f),
            bearing: 0,
            () => site.AddSkull(Paint.Glowing(0xE8600C, glow: 0.4f), isHorned: true),
            scale: 0.5f
        );
    }

    public static void AddTotem(this Site site)
    {
        var shape = site.Shape;
        shape.With(Timber).Rod(Up(-0.2f), Up(2.9f), radius: 0.13f, endRadius: 0.09f);
        shape.With(Timber * 1.2f).Rod(new(-0.8f, 2.05f, 0), new(0.8f, 2.15f, 0), radius: 0.07f);
        site.BuildAt(
            new(0, 2.5f, -0.05f),
            bearing: 0,
            () => site.AddSkull(Paint.Glowing(0xE8600C, glow: 0.4f), isHorned: true),
            scale: 0.75f
        );
        site.BuildAt(new(0, 1.35f, -0.1f), bearing: 6, () => site.AddSkull(Soot, isHorned: false), scale: 0.5f);
        foreach (var (index, x) in EvenlySpaced(first: -0.7f, last: 0.7f, count: 4).Index())
        {
            // Even strips use the site's cloth and odd ones a fixed yellow. The sway makes them
            // move like hanging cloth.
            var paint = (index % 2 == 0 ? site.Palette.Cloth : 0xD8A038) with { SwayOrDye = 0.6f };
            shape.With(paint).Face(new(x - 0.11f, 2.05f, -0.1f), new(x + 0.11f, 2.05f, -0.1f), new(x, 1.3f, -0.16f));
            // The same triangle with its corners in reverse order, so that the strip also shows
            // from behind. It uses the paint set one line above.
            shape.Face(new(x, 1.3f, -0.16f), new(x + 0.11f, 2.05f, -0.1f), new(x - 0.11f, 2.05f, -0.1f));
        }
    }

    public static void AddWatchtower(this Site site)
    {
        var shape = site.Shape;
        // Sets the paint for the legs and beams in the loop below, which choose none themselves.
        shape.With(Timber);

        // Legs and diagonal beams.
        foreach (float bearing in EvenBearings(count: 4, first: 45))
        {
            shape.Rod(
                Polar(bearing, 1.9f).AtHeight(-0.4f),
                Polar(bearing, 1.3f).AtHeight(5.2f),
                radius: 0.15f,
                endRadius: 0.11f
            );
            // A beam goes from one leg at 0.6 up to the next leg at 2.8. The reaches of 1.75 and
            // 1.5 follow the inward slope of the legs, about 1.79 and 1.56 there, so change them
            // together with the legs.
            shape.Rod(
                Polar(bearing, 1.75f).AtHeight(0.6f),
                Polar(bearing + 90, 1.5f).AtHeight(2.8f),
                radius: 0.07f,
                sides: 4
            );
        }

        // Platform with low walls.
        shape.With(Wood).Box(Up(3.1f), new(2.6f, 0.2f, 2.6f));
        foreach (float bearing in EvenBearings(4))
        {
            // The wall is built at the origin and turned by its bearing, so one box serves four
            // sides. It spans 3.3 to 3.8, a little above the platform's top at 3.2.
            site.BuildAt(Polar(bearing, 1.2f).AtHeight(3.55f), bearing, () =>
                site.Shape.With(Wood * 0.85f).Box(Vector3.Zero, new(2.5f, 0.5f, 0.1f))
            );
        }

        // Roof.
        foreach (float bearing in EvenBearings(4))
        {
            // Four turned triangles form a pyramid from 4.9 to 6.5. The legs end at 5.2, where the
            // roof above them is about 5.6 high, so their tips stay under it.
            site.BuildAt(Up(5), bearing, () =>
                site
                    .Shape.With(Hide * site.RandomFloat(0.8f, 1))
                    .Face(new(-1.7f, -0.1f, -1.7f), Up(1.5f), new(1.7f, -0.1f, -1.7f))
            );
        }
        site.BuildAt(new(0, 3.3f, -1.35f), bearing: 0, () => site.AddBannerCloth());
    }

    public static void AddCave(this Site site)
    {
        // AddRock reaches at most 1.05 along Z, so this scale brings the rock to about 2.2. The
        // opening at -2.5 therefore stands in front of it and is not buried; a larger scale needs
        // the opening moved out.
        site.BuildAt(Up(0.3f), bearing: 0, () => site.AddRock(1.6f), scale: 2.1f);
        foreach (int side in BothSides)
            site.BuildAt(new(side * 2.2f, 0, -0.9f), bearing: side * 50, () => site.AddRock(1.3f), scale: 1.1f);
        site.Shape.With(0x14181C).ArchedOpening(new(0, -0.3f, -2.5f), radius: 1, straightHeight: 1.1f);
        // Two glowing eyes, made as one and its mirror image. They lie 0.05 in front of the dark
        // opening so that it does not cover them.
        site.Shape.AddMirrored(() =>
            site
                .Shape.With(Paint.Glowing(0xE8C040, glow: 0.8f))
                .Ball(new(0.17f, 0.85f, -2.55f), new(0.07f, 0.045f, 0.02f), sides: 5, bands: 2)
        );
        site.BuildAt(new(1, 0, -3), bearing: 30, site.AddBones, scale: 1.4f);
    }

    public static void AddRibcage(this Site site)
    {
        site.Shape.With(Ivory * 0.85f).Rod(new(0, 0.14f, -1), new(0, 0.1f, 1.1f), radius: 0.09f, endRadius: 0.05f);
        foreach (float z in EvenlySpaced(first: -0.75f, last: 0.75f, count: 5))
        {
            // One rib is built on the positive X side and mirrored. It swings out to 0.72 and back
            // to 0.32, and its tip is lower towards the ends of the spine: 1.05 in the middle,
            // about 0.83 at Z 0.75.
            site.Shape.AddMirrored(() =>
                site
                    .Shape.With(Ivory * 0.9f)
                    .Spike(
                        new(0.02f, 0.1f, z),
                        new(0.72f, 0.5f, z),
                        new(0.32f, 1.05f - MathF.Abs(z) * 0.3f, z + 0.05f),
                        width: 0.085f,
                        thickness: 0.085f,
                        steps: 4,
                        sides: 5
                    )
            );
        }
        site.BuildAt(new(0, 0, -1.45f), bearing: 0, () => site.AddSkull(0x1C1620, isHorned: true), scale: 0.6f);
    }
}
