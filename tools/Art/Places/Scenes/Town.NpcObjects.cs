/*
 * Draws the objects that stand behind the town's NPCs. The Npcs table pairs each object with an
 * NPC, and Build calls its method inside BuildObstacle. The coordinates here are therefore local:
 * the origin is the object's foot, and -Z is its front. Where a box names no paint, it takes the
 * one that the last With left on the shape, so the order of the calls matters.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Town
{
    private static void AddTrophy(Site site)
    {
        site.AddStone(Up(0.2f), new(2.4f, 0.5f, 2), askew: 0);
        site.AddStone(Up(0.7f), new(1.7f, 0.6f, 1.4f), askew: 0);
        site.BuildAt(Up(1), bearing: 0, () => site.AddSkull(Paint.Glowing(0xFF5A28), isHorned: true), scale: 1.4f);
    }

    private static void AddWarTent(Site site) =>
        site.BuildAt(new(0, 0, 0.6f), bearing: 0, () => site.AddTent(site.Palette.Cloth, 0xE0D2B0));

    private static void AddWeaponRack(Site site)
    {
        var shape = site.Shape;
        shape.With(Wood).Box(Up(1.2f), new(2.6f, 0.14f, 0.14f));
        shape.Box(Up(0.15f), new(2.6f, 0.3f, 0.6f));
        shape.With(Timber).AddMirrored(() => shape.Beam(new(1.25f, 0, 0.05f), new(1.25f, 2.5f, 0.05f), width: 0.18f));
        shape.Box(new(0, 2.35f, 0.05f), new(2.9f, 0.16f, 0.16f));
        foreach (float x in EvenlySpaced(first: -0.8f, last: 0.8f, count: 3))
            site.BuildAt(new(x, 0.2f, -0.15f), bearing: 0, () => site.AddSword(Steel, Gold));
        // The shield is built lying flat and then stood upright, so heights in its profile point
        // to the front. The star at 0.17 clears the cloth, which bulges to 0.16 in the middle.
        shape.BuildUpright(new(0, 2.55f, -0.06f), () =>
        {
            shape.With(Gold).Lathe(Vector3.Zero, sides: 12, (0, 0), (0.55f, 0), (0.55f, 0.08f), (0.46f, 0.08f));
            shape.With(site.Palette.Cloth).Lathe(Vector3.Zero, sides: 12, (0.46f, 0.08f), (0, 0.16f));
            shape.With(Gold).FlatStar(Up(0.17f), rays: 4, outer: 0.4f, inner: 0.13f);
        });
    }

    private static void AddSignpost(Site site)
    {
        site.BuildAt(new(0.6f, 0, 0.9f), bearing: 15, site.AddCart);
        site.Shape.With(Timber).Beam(new(-1.2f, 0, -0.4f), new(-1.2f, 3, -0.4f), width: 0.18f);
        foreach (var (height, bearing) in new[] { (2.65f, 10), (2.2f, 165), (1.75f, -25) })
        {
            site.BuildAt(new(-1.2f, height, -0.4f), bearing, () =>
            {
                site.Shape.With(Wood * 1.3f).Box(new(0.3f, 0, 0), new(1.1f, 0.32f, 0.22f));
                // The arrow's tip is a square turned by 45°. Its half diagonal is 0.21, so the
                // arrow ends at x = 1.06. It is slightly thinner than the board, so that their
                // faces don't coincide.
                site.Shape.Box(new(0.85f, 0, 0), new(0.3f, 0.3f, 0.21f), Turns.Euler(pitch: 0, yaw: 0, roll: 45));
            });
        }
    }

    private static void AddGuildBanners(Site site)
    {
        Paint[] cloths = [0x2B4E92, site.Palette.Cloth, 0x2E7048];
        // The middle banner is recognised by x == 0, so the range must stay symmetric and the
        // count odd. Zip stops at the shorter list, so a further cloth also needs a higher count.
        foreach (var (cloth, x) in cloths.Zip(EvenlySpaced(first: -1.35f, last: 1.35f, count: 3)))
        {
            site.BuildAt(
                new(x, 0, x == 0 ? 0.4f : 0),
                bearing: 0,
                () => site.AddBanner(cloth),
                scale: x == 0 ? 1.05f : 0.85f
            );
        }
    }

    private static void AddNoticeBoard(Site site)
    {
        var shape = site.Shape;
        shape.With(Timber).AddMirrored(() => shape.Beam(new(1.2f, 0, 0), new(1.2f, 2.6f, 0), width: 0.2f));
        shape.With(Wood).Box(Up(1.6f), new(2.4f, 1.5f, 0.1f));
        foreach (int side in BothSides)
        {
            shape
                .With(Houses.BlueRoof)
                .Box(new(0, 2.68f, side * 0.28f), new(3, 0.09f, 0.75f), Turns.Euler(pitch: side * 35));
        }
        for (int note = 0; note < 7; note++)
        {
            // Integer division splits the notes into two rows. Notes 0 to 3 hang at height 1.92,
            // from x = -0.78 to 0.78. Notes 4 to 6 hang at 1.28 and are shifted by 0.26 to -0.52,
            // 0 and 0.52, below the gaps of the upper row.
            var centre = new Vector3(note % 4 * 0.52f - 0.78f + note / 4 * 0.26f, 1.92f - note / 4 * 0.64f, -0.08f);
            shape
                .With(site.PickRandom<Paint>(0xE8DCBC, 0xD8C090))
                .Box(centre, new(0.4f, 0.52f, 0.02f), Turns.Euler(pitch: 0, yaw: 0, roll: site.RandomFloat(-9, 9)));
        }
    }

    private static void AddRuneStone(Site site)
    {
        site.AddObelisk(Palette.Tower.Glow);
        site.BuildTurningPart("rune_ring", Up(3), new(0, 360, 0), seconds: 9, () =>
        {
            foreach (float bearing in EvenBearings(5))
            {
                site.Shape.With(Palette.Tower.Glow)
                    .Lathe(Polar(bearing, 1.05f).AtHeight(0), sides: 4, (0, -0.28f), (0.14f, 0), (0, 0.28f));
            }
        });
    }

    private static void AddPortal(Site site)
    {
        foreach (int side in BothSides)
        {
            site.BuildAt(new(side * 1.3f, 0, 0), bearing: 0, () =>
                site.AddWall(length: 0.62f, height: 1.8f, thickness: 0.8f)
            );
        }
        site.AddArch(Up(1.75f), radius: 1, thickness: 0.6f, depth: 0.8f, stones: 7);
        // The bearings 0 and 180 give the opening a front and a back, so that it looks filled from
        // both sides. Its radius of 1.05 exceeds the arch's 1, so that the stones cover its edge.
        foreach (float bearing in EvenBearings(2))
        {
            site.BuildAt(Vector3.Zero, bearing, () =>
                site
                    .Shape.With(Paint.Glowing(0x301C60, glow: 0.4f))
                    .ArchedOpening(new(0, 0, -0.02f), radius: 1.05f, straightHeight: 1.75f)
            );
        }
        site.AddAmbience("portal", Up(1.4f));
    }
}
