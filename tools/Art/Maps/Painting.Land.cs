/*
 * Places rivers, lakes, landmarks, buildings and trees on the painting without covering the road
 * or the stages. PaintWaters has to run before PaintWhatStands, because it fills "taken" with the
 * circles around road, stages and landmarks and adds the waters to them. PaintWhatStands then
 * tries random spots, keeps those that IsFree accepts and adds circles for the buildings and trees
 * it places. Standing things are collected first and painted at the end from back to front.
 */
using Orvane.Art.Icons;
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Maps.Region;

namespace Orvane.Art.Maps;

// Waters, woods and buildings, each where the road and the stages leave it room.
public sealed partial class Painting
{
    /// <summary>
    /// Indexes into Route.Road where a river crosses, in the order of the borders.
    /// </summary>
    private readonly List<int> bridges = [];
    /// <summary>
    /// Circles that are occupied. Only additions happen here, so whatever is placed earlier has
    /// priority.
    /// </summary>
    private readonly List<(Vector2 Middle, float Radius)> taken = [];
    /// <summary>
    /// Postponed painting, with the y of each foot as the sort key.
    /// </summary>
    private readonly List<(float Y, Action Paint)> standing = [];

    /// <summary>The foot of a boss's landmark, and its size. The last is the largest.</summary>
    public (Vector2 Foot, float Scale) Landmark(int third) =>
        (Route.Boss(third) + new Vector2(third == 2 ? 14 : -18, third == 2 ? -62 : -56), third == 2 ? 1.2f : 0.86f);

    /// <summary>
    /// Heights count 1.5 times, so an occupied circle acts as a flat ellipse: with radius 52 and no
    /// room, a spot is free beyond 52 units sideways but already beyond about 35 up or down.
    /// </summary>
    private bool IsFree(Vector2 spot, float room) =>
        taken.TrueForAll(other => ((spot - other.Middle) * new Vector2(1, 1.5f)).Length() > other.Radius + room);

    /// <summary>Whether a tree there would hide the road, a stage or the front of a landmark.</summary>
    private bool WouldHide(Vector2 foot, float scale)
    {
        // The middle of the crown, not the foot, is tested, since that is the part that covers
        // things. At scale 1 it must stay 30 units from each road point and 44 from each stage.
        // Landmarks matter only for trees further down the picture, which are painted in front of
        // them.
        var crown = foot - new Vector2(0, 30 * scale);
        return Route.Road.Exists(point => Vector2.Distance(point, crown) < 10 + 20 * scale)
            || Route.Stages.Any(stage => Vector2.Distance(stage, crown) < 44)
            || Enumerable
                .Range(0, 3)
                .Select(Landmark)
                .Any(mark => foot.Y > mark.Foot.Y && Vector2.Distance(mark.Foot, crown) < 66 * mark.Scale);
    }

    private void PaintWaters()
    {
        // The circles sit 10 units below the road and the stages, so more room is kept in front of
        // them than behind.
        taken.AddRange(Route.Road.Select(point => (point + new Vector2(0, 10), 26f)));
        taken.AddRange(Route.Stages.Select(stage => (stage + new Vector2(0, 10), 52f)));
        for (int third = 0; third < 3; third++)
        {
            var (foot, scale) = Landmark(third);
            // Two circles side by side cover the broad foot of the landmark.
            taken.AddRange([
                (foot + new Vector2(-44, -14) * scale, 58 * scale),
                (foot + new Vector2(44, -14) * scale, 58 * scale),
            ]);
            // Two more, one above the other, keep its height clear; for the last landmark the
            // upper one is centred 156 units above the foot.
            taken.AddRange([
                (foot + new Vector2(0, -70) * scale, 50 * scale),
                (foot + new Vector2(0, -130) * scale, 50 * scale),
            ]);
        }

        // If the middle region's water glows, both rivers take its colours; otherwise each river
        // takes those of the outer region beside it.
        River(0, Chapter[1].WaterGlows ? Chapter[1] : Chapter[0]);
        River(1, Chapter[1].WaterGlows ? Chapter[1] : Chapter[2]);
        // The first lake goes to the left and the second to the right. The right side is tried
        // only once the left lake is placed, and after 200 tries the map makes do with fewer.
        for (int tries = 0, lakes = 0; tries < 200 && lakes < 2; tries++)
        {
            var spot = new Vector2(lakes == 0 ? Between(-620, -380) : Between(420, 640), Between(-60, 250));
            if (IsFree(spot, 84 * ScaleAt(spot.Y)))
                Lake(spot, ++lakes);
        }
    }

    private void River(int border, Region land)
    {
        bridges.Add(Route.Border(border));
        // The road point at the border. The course is built around it so that river and road meet
        // there.
        var ford = Route.Road[bridges[^1]];
        var (sway, course) = (Between(0, 1) < 0.5f ? -1 : 1, new List<Vector2>());
        for (float y = Horizon + 4; y < Bottom + 20; y += 3 + 6 * ScaleAt(y))
        {
            // The sine is 0 at the ford's height, so the course passes through the ford. Square
            // roots make the bends short near the horizon and longer towards the viewer. Both y
            // values must lie at or below the horizon, or the root is not a number.
            float bends = MathF.Sin((MathF.Sqrt(y - Horizon) - MathF.Sqrt(ford.Y - Horizon)) * 0.85f);
            course.Add(new(ford.X + sway * bends * (y < -50 ? 34 : 20), y));
        }

        // Starts at 3 and grows by 1.3 per point until the limit set by the distance below the
        // horizon takes over, for example 18 at 240 units, plus a wobble of up to 1.2.
        float HalfWidth(int i) =>
            MathF.Min(3 + i * 1.3f, 8 + (course[i].Y - Horizon) / 24) + MathF.Sin(i * 0.7f) * 1.2f;
        if (land.WaterGlows)
        {
            // Halos at every fifth point, painted before the ribbons so that the glow lies under
            // the water.
            foreach (var point in course.Where((_, i) => i % 5 == 2))
                pen.Halo(point.X, point.Y, 84 * ScaleAt(point.Y), land.Light, 0.35f);
        }

        // Four ribbons from wide to narrow: bank, dark water, a middle tone and a bright streak
        // that varies between 0.14 and 0.46 of the half width.
        pen.Flat(Ribbon(course, i => HalfWidth(i) * 1.2f + 2), land.Water.Top, 0.85f)
            .Flat(Ribbon(course, HalfWidth), land.Water.Shade)
            .Flat(Ribbon(course, i => HalfWidth(i) * 0.72f), Mix(land.Water.Shade, land.Water.Lit, 0.5f))
            .Flat(Ribbon(course, i => HalfWidth(i) * (0.3f + 0.16f * MathF.Sin(i * 0.45f))), land.Water.Lit);
        foreach (var (i, point) in course.Index())
        {
            taken.Add((point, HalfWidth(i) + 6));
            // Every third point from the ninth on gets a ripple. Only even ones more than 40 units
            // from the ford may glint, which leaves 12, 18, 24 and so on.
            if (i % 3 == 0 && i > 6)
            {
                Ripple(
                    point + new Vector2(Between(-0.5f, 0.5f) * HalfWidth(i), 0),
                    Vector2.Distance(point, ford) > 40 && i % 2 == 0
                );
            }
        }
    }

    private void Lake(Vector2 spot, int number)
    {
        var (land, size) = (RegionAt(spot.X), 76 * ScaleAt(spot.Y));
        // Eighteen points, 20 degrees apart, on an ellipse flattened to 0.42. The radius varies
        // between about 0.82 and 1.08 of the size, and the lake's number shifts the wave so that
        // the two shores differ.
        var shore = Polygon(
            Enumerable
                .Range(0, 18)
                .Select(i =>
                    new Vector2(float.CosPi(i / 9f), float.SinPi(i / 9f) * 0.42f)
                    * size
                    * (0.92f + 0.1f * MathF.Sin(i * 1.05f + number) + Between(0, 0.06f))
                )
        );
        var at = pen.At(spot.X, spot.Y);
        if (land.WaterGlows)
            at.Stretched(1, 0.6f).Halo(0, 0, size * 1.8f, land.Light, 0.6f);
        // The same outline enlarged by 1.14 forms the bank, so it must come before the water.
        at.At(0, 0, 1.14f).Flat(shore, land.Water.Top, 0.85f);
        at.Wash(shore, land.Water.Shade, land.Water.Lit);
        taken.Add((spot, size));
        // These offsets stay inside the shore even where it is narrowest. Three of the six ripples
        // may glint.
        for (int i = 0; i < 6; i++)
            Ripple(spot + new Vector2(Between(-0.55f, 0.55f), Between(-0.22f, 0.22f)) * size, i % 2 == 0);
    }

    private void Ripple(Vector2 spot, bool glints)
    {
        pen.At(spot.X, spot.Y, ScaleAt(spot.Y)).Line("M-6 0H6", Stuff.White, 1.8f, 0.55f);
        // Ripples from y 280 downwards are still drawn but add no glint.
        if (glints && spot.Y < 280)
            Glints.Add(spot);
    }

    private void PaintWhatStands()
    {
        for (int third = 0; third < 3; third++)
        {
            // Of two bosses in the same kind of place, the second holds a keep; the last has always its own lair.
            var (land, (foot, scale)) = (Chapter[third], Landmark(third));
            // With the same region three times, the first two become keeps and only the last shows
            // its lair. With A, B, A, the first is the keep.
            bool repeats = third == 1 && (land == Chapter[0] || land == Chapter[2]) || third == 0 && land == Chapter[2];
            Stand(foot, scale, repeats ? Landmarks.Keep : land.Lair, land);
        }

        // Buildings go first, while there is still room, and only outside the woods. The second
        // IsFree call checks the space the walls rise into, not just the foot.
        for (int tries = 0; tries < 420; tries++)
        {
            var spot = new Vector2(Between(-Right, Right), Between(-70, 300));
            var (land, scale) = (RegionAt(spot.X), ScaleAt(spot.Y));
            if (!IsFree(spot, 30 * scale) || !IsFree(spot - new Vector2(0, 30 * scale), 16) || Woodiness(spot) > 0.1f)
                continue;
            // While there are fewer than two, every accepted spot in a sunny region that meets
            // these limits becomes a mill. The last test keeps the space for the turning sails
            // clear.
            bool isMill =
                land.HasSun
                && Sails.Count < 2
                && MathF.Abs(spot.X) < 580
                && spot.Y < 230
                && IsFree(spot - new Vector2(0, 44), 30);
            Stand(spot, scale, isMill ? Props.Mill : land.Scenery[dice.Next(land.Scenery.Length)], land);
            taken.Add((spot, 40 * scale));
            if (isMill)
                Sails.Add((spot - new Vector2(0, 42 * scale), scale));
        }

        for (int tries = 0; tries < 4200; tries++)
        {
            // The power crowds spots towards the horizon: a draw of 0.5 lands 176 units below the
            // starting line instead of 225.
            var spot = new Vector2(Between(-Right, Right), Horizon + 14 + 450 * MathF.Pow(dice.NextSingle(), 1.35f));
            var (land, scale) = (RegionAt(spot.X), ScaleAt(spot.Y) * Between(0.8f, 1.15f));
            if (!IsFree(spot, 6 * scale) || WouldHide(spot, scale))
                continue;
            // Woods take every accepted spot; open land takes about one in 30.
            if (Woodiness(spot) > 0.1f || dice.Next(30) == 0)
            {
                // A slow wave over the map picks the kind, so neighbours tend to match, and the
                // random part blurs the edges. The value runs from -0.25 to 1.25, hence the clamp.
                // The order of land.Trees matters, as adjacent entries mix.
                float kind = (MathF.Sin(spot.X / 90 + spot.Y / 70) + 1) / 2 + Between(-0.25f, 0.25f);
                Stand(
                    spot,
                    scale,
                    land.Trees[Math.Clamp((int)(kind * land.Trees.Length), 0, land.Trees.Length - 1)],
                    land
                );
                taken.Add(
                    (
                        spot,
                        (
                            land.WaterGlows ? 34
                            : land.HasMoon ? 18
                            : 14
                        ) * scale
                    )
                );
            }
            else if (tries % 4 == 0)
            {
                // Painted at once, so tufts lie beneath everything that stands, and they occupy no
                // room.
                Tuft(pen.At(spot.X, spot.Y, scale), land);
            }
        }

        // A lower foot is nearer to the viewer and must cover what is behind it. Things with equal
        // y keep the order in which they were added.
        foreach (var (_, paint) in standing.OrderBy(thing => thing.Y))
            paint();
    }

    /// <summary>Above 0 where trees close up to woods, as they do towards the edges of the picture.</summary>
    private float Woodiness(Vector2 spot) =>
        MathF.Sin(spot.X / 83 + Chapter.Seed) * MathF.Sin(spot.Y / 47 + spot.X / 190 + Chapter.Seed * 2)
        - 0.15f
        + MathF.Max(0, MathF.Abs(spot.X) - 540) / 260
        + MathF.Max(0, spot.Y - 240) / 120;

    private void Tuft(Pen at, Region land)
    {
        // The dice are rolled only in sunny regions, so changing HasSun also shifts the later
        // random choices.
        if (land.HasSun && dice.Next(2) == 0)
        {
            at.Flat(
                Circle(0, 0, 1.8f) + Circle(7, 3, 1.6f) + Circle(-4, 5, 1.5f),
                dice.Next(2) == 0 ? 0xFFF8E8 : 0xFFD84C
            );
        }
        else
        {
            at.Flat("M-6 0 -7 -6 -3 -2 0 -9 2 -2 6 -6 5 0Z", land.Ground.Top, 0.25f);
        }
    }

    /// <summary>
    /// Nothing is drawn yet; the pen is positioned only when PaintWhatStands runs the sorted list,
    /// so call this before that loop.
    /// </summary>
    private void Stand(Vector2 foot, float scale, Action<Pen, Region> draw, Region land) =>
        standing.Add((foot.Y, () => draw(pen.At(foot.X, foot.Y, scale), land)));
}
