/*
 * Builds a tilted wooden shipwreck with crystals and lamps around it. BuildWreck opens a tilted
 * frame in which the helpers work in the ship's own coordinates, while the crystals and the last
 * light stay outside it, in those of the site. Planks, ribs and deck take their points from
 * Rib.PointAt, so a change to the table of ribs moves them together. The mast, lamps and lanterns
 * have fixed coordinates and must be moved by hand.
 */
using Orvane.Art.Places;
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Landmarks;

internal static class WreckLandmark
{
    /// <summary>
    /// Also sets the plank width: each plank spans a fifth of the way from keel to deck.
    /// </summary>
    private const int PlanksFromKeelToDeck = 5;

    private static readonly Paint Plank = 0x4C5C58;
    private static readonly Paint Frost = 0x8CC4C0;
    private static readonly Paint LampGlow = Paint.Glowing(0x58FFD8, glow: 0.9f);

    /// <summary>Cross-sections of the hull, from the stern to the bow.</summary>
    private static readonly Rib[] Ribs =
    [
        new(X: -2.7f, HalfWidth: 0.95f, Keel: 0.1f, Deck: 2.3f),
        new(X: -1.7f, HalfWidth: 1.15f, Keel: -0.35f, Deck: 1.75f),
        new(X: -0.4f, HalfWidth: 1.2f, Keel: -0.5f, Deck: 1.45f),
        new(X: 0.9f, HalfWidth: 1.1f, Keel: -0.45f, Deck: 1.5f),
        new(X: 2, HalfWidth: 0.75f, Keel: -0.2f, Deck: 1.8f),
        new(X: 3, HalfWidth: 0.06f, Keel: 0.5f, Deck: 2.35f),
    ];

    public static void BuildWreck(this Site site)
    {
        site.Shape.AddPlaced(new(0.1f, 0.35f, 0.5f), Turns.Euler(pitch: -16, yaw: 8, roll: 9), scale: 1, () =>
        {
            foreach (int side in BothSides)
            {
                AddPlanks(site, side);
                AddRibs(site, side);
            }

            AddDeck(site);
            AddMastAndBow(site);
            AddLamps(site);
        });
        foreach (var (x, z, size) in new[] { (2.4f, -1.1f, 0.8f), (-3, -0.6f, 0.7f), (0.9f, -1.5f, 0.45f) })
        {
            site.BuildAt(
                new(x, -0.1f, z),
                bearing: 0,
                () => site.AddCrystals(root: 0x245C60, Paint.Glowing(0x70E8D8, glow: 0.25f), count: 5),
                size
            );
        }

        site.AddLamp(new(-0.8f, 1.4f, -2), colour: 0x60FFE0, range: 7, intensity: 1, halo: 0);
    }

    private static void AddPlanks(Site site, int side)
    {
        // Six ribs give five sections, numbered 0 to 4 from the stern, each between two
        // neighbouring ribs.
        foreach (var (section, (from, to)) in Ribs.Zip(Ribs.Skip(1)).Index())
        {
            for (int plank = 0; plank < PlanksFromKeelToDeck; plank++)
            {
                bool isFrontSide = side < 0;
                // The hole is two planks high and one section long, between the ribs at X 0.9 and
                // 2, on the south side only.
                bool isHole = isFrontSide && section == 3 && plank is 1 or 2;
                if (!isHole)
                    AddPlank(site, from, to, plank, side);
            }
        }
    }

    private static void AddPlank(Site site, Rib from, Rib to, int plank, int side)
    {
        float low = plank / (float)PlanksFromKeelToDeck;
        // Stopping at 0.94 of a plank leaves a thin gap below the next one. Plank 1 runs from
        // share 0.2 to 0.388, and plank 2 starts at 0.4.
        float high = (plank + 0.94f) / PlanksFromKeelToDeck;
        Vector3[] corners =
        [
            from.PointAt(low, side),
            from.PointAt(high, side),
            to.PointAt(high, side),
            to.PointAt(low, side),
        ];
        bool isHighest = plank == PlanksFromKeelToDeck - 1;
        var paint = (Plank * site.RandomFloat(0.75f, 1.15f)).MixedWith(Frost, isHighest ? 0.5f : 0);
        site.Shape.With(paint).Face(corners);
        // The same corners in reverse order make a face that looks the other way, so the inside of
        // the hull shows too, in a darker tone.
        site.Shape.With(Plank * 0.35f).Face([.. corners.Reverse()]);
    }

    private static void AddRibs(Site site, int side)
    {
        // The last rib is left out because the hull is only 0.06 wide to each side there.
        foreach (var rib in Ribs[..^1])
        {
            var rings = EvenlySpaced(first: 0.1f, last: 1.12f, count: 5).Select(share => RingAt(rib, share));
            site.Shape.With(Timber * 0.6f).Tube([.. rings], sides: 5);
        }

        Ring RingAt(Rib rib, float share)
        {
            // Shares above 1 leave the curve of the hull and go straight up: the last ring, at
            // 1.12, sits 0.24 above the deck edge.
            float aboveDeck = MathF.Max(share - 1, 0) * 2;
            return new Ring(rib.PointAt(MathF.Min(share, 1), side) + Up(aboveDeck), radius: 0.09f);
        }
    }

    private static void AddDeck(Site site)
    {
        // A share of the way from keel to deck, not a length. It equals the lower edge of the
        // highest plank, so that plank stands above the floor like a rail.
        const float height = 0.8f;
        foreach (var (from, to) in Ribs.Zip(Ribs.Skip(1)))
        {
            site.Shape.With(Plank * 0.8f)
                .Face(
                    from.PointAt(height, side: -1),
                    from.PointAt(height, side: 1),
                    to.PointAt(height, side: 1),
                    to.PointAt(height, side: -1)
                );
        }
    }

    private static void AddMastAndBow(Site site)
    {
        site.Shape.With(Timber)
            .Rod(new(0.2f, 0.6f, 0), new(0.75f, 4.4f, 0.1f), radius: 0.2f, endRadius: 0.13f, sides: 8);
        site.Shape.Rod(new(-0.9f, 3.05f, -0.1f), new(1.9f, 2.7f, -0.1f), radius: 0.09f);
        site.Shape.With(Gold * 0.8f)
            .Spike(
                root: new(2.9f, 2.1f, 0),
                bend: new(3.5f, 2.5f, 0),
                tip: new(3.4f, 3.2f, 0),
                width: 0.2f,
                thickness: 0.2f,
                steps: 4
            );
    }

    private static void AddLamps(Site site)
    {
        foreach (float x in (float[])[-2.1f, -1.05f, 0.25f])
        {
            site.Shape.BuildUpright(new(x, 0.95f, -1.17f), () =>
            {
                site.Shape.With(Gold * 0.7f).Lathe(Vector3.Zero, sides: 12, (0.3f, 0), (0.28f, 0.1f), (0.2f, 0.06f));
                // Starts at radius 0.21, just outside the frame's inner radius of 0.2, so no gap
                // shows between them, and closes at radius 0.
                site.Shape.With(LampGlow).Lathe(Vector3.Zero, sides: 12, (0.21f, 0.05f), (0, 0.08f));
            });
        }

        site.AddHangingLantern(new(-2.7f, 3.1f, -0.7f), cord: 0.1f, size: 0.6f, LampGlow);
        // The pole's tip lies just beyond the point where the lantern above hangs, so move both
        // together.
        site.Shape.With(Timber).Rod(new(-2.65f, 2, 0), new(-2.7f, 3.1f, -0.75f), radius: 0.07f);
        // Hangs near the forward end of the yard that AddMastAndBow puts at height 2.7.
        site.AddHangingLantern(new(1.8f, 2.7f, -0.1f), cord: 0.15f, size: 0.45f, LampGlow);
    }

    private sealed record Rib(float X, float HalfWidth, float Keel, float Deck)
    {
        /// <summary>
        /// Returns a point on the edge of this cross-section. "share" is 0 at the keel and 1 at the deck. "side" is -1
        /// for the south side of the ship, and 1 for the north side.
        /// </summary>
        public Vector3 PointAt(float share, int side) =>
            new(X, float.Lerp(Keel, Deck, share), side * HalfWidth * MathF.Sqrt(MathF.Sin(share * 1.75f)));
    }
}
