/*
 * Lays the stones and planks of clearings and passages, and builds the walls, platforms, gate
 * posts and rails around them. PaveClearing thins out flagstones that were laid around the origin,
 * fits them to one clearing and paves its centre, then adds platforms above the clouds and walls
 * in walled styles. BuildPassage builds a gate, and then a base, rails and paving or steps, unless
 * the passage is a plain path without walls. The methods add their pieces to the shared site,
 * whose BuildAt and BuildRaised put locally described pieces in place.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Ways;

internal sealed partial class RouteScenery
{
    /// <summary>
    /// The flagstones stay centred on the origin until AddFlagstone moves them. Until then, the
    /// length of stone.Centre is the distance from the centre of the clearing.
    /// </summary>
    private void PaveClearing(Clearing clearing, List<Polygon> flagstonesAroundOrigin)
    {
        bool isLast = clearing == route.Clearings[^1];
        float centreRadius = isLast ? 4.8f : 2.4f;
        AddCentrePaving(clearing.Centre, isLast, centreRadius);

        // Stones may reach 0.7 m beyond the edge of the clearing, which brings them close to the
        // walls at 0.8 m.
        var outline = Polygon.Regular(sides: 8, radius: clearing.Radius + 0.7f, clearing.Centre);
        foreach (var stone in flagstonesAroundOrigin)
        {
            if (StillExists(stone, clearing, centreRadius))
                AddFlagstone(stone, clearing.Centre, outline, centreRadius);
        }

        if (IsAboveClouds)
            AddPlatforms(clearing);
        if (style.IsWalled)
            AddWallsAround(clearing);
    }

    private bool StillExists(Polygon stone, Clearing clearing, float centreRadius)
    {
        float distance = stone.Centre.Length();
        bool isPartOfCentre = style.CentrePaving == CentrePaving.Slabs && distance < centreRadius;
        if (style.IsWalled || isPartOfCentre)
            return true;

        // Paving gets sparser towards the edge. In a clearing with a radius of 7 m, the chance of
        // a stone is PavedShare up to 2.4 m from the centre, and falls to 0 at 8 m.
        float share = style.PavedShare * SmoothStep(clearing.Radius + 1, centreRadius, distance);
        return site.RandomFloat() < share;
    }

    private void AddFlagstone(Polygon stone, Vector2 clearingCentre, Polygon outline, float centreRadius)
    {
        bool coversCentre = style.CentrePaving == CentrePaving.Slabs;
        // Unless slabs cover the centre, cut off the part of the stone that lies in the centre
        // paving, except for an overlap of 0.05 m. The direction of the cut is measured from the
        // origin, so this must happen before the stone is moved.
        var fitted = coversCentre
            ? stone.Inset(0.03f)
            : stone.Clip(-Vector2.Normalize(stone.Centre), limit: 0.05f - centreRadius);
        fitted = new Polygon([.. fitted.Corners.Select(corner => corner + clearingCentre)])
            .Intersect(outline)
            .WithoutShortEdges(0.12f);
        // Drops slivers at the outline, and stones of which the centre paving left little or
        // nothing.
        if (fitted.Area <= 0.25f)
            return;

        // Uses the stone from before the move, because the centre of the fitted one is no longer
        // relative to the clearing.
        bool isBelowEmblem = coversCentre && stone.Centre.Length() < 1.7f;
        var paint = FlagstonePaint(fitted) * (isBelowEmblem ? 0.55f : 0.88f);
        float overgrownShare = SmoothStep(0.52f, 0.75f, Noise(fitted.Centre, size: 4, seed: 3)) * 0.6f;
        site.AddPavingStone(fitted, paint.MixedWith(site.Palette.Cover, overgrownShare));
    }

    private Paint FlagstonePaint(Polygon stone)
    {
        var paint = site.RandomStonePaint();
        // The noise depends on the position, so neighbouring stones tend to get the inlay colour
        // together. Styles without an InlayPaint keep the plain stone.
        bool isInPatch = Noise(stone.Centre, size: 2.4f, seed: 45) > 0.6f;
        return style.InlayPaint is { } inlayPaint && isInPatch ? paint.MixedWith(inlayPaint, 0.6f) : paint;
    }

    private void AddCentrePaving(Vector2 centre, bool isLast, float radius)
    {
        switch (style.CentrePaving)
        {
            case CentrePaving.Cobbles:
                AddCobbles(centre, isLast, radius);
                break;
            case CentrePaving.Planks:
                AddPlanks(centre, isLast, radius);
                break;
            case CentrePaving.Rings:
                AddRings(centre, isLast, radius);
                break;
            case CentrePaving.Slabs:
                // Nothing to add, because the flagstones of the clearing also cover its centre.
                break;
        }
    }

    private void AddCobbles(Vector2 centre, bool isLast, float radius)
    {
        // The last clearing gets rings at 1.9, 2.4, 3, 3.6, 4.2 and 4.8 m, and the others at 1.5,
        // 1.95 and 2.4 m. The first radius leaves a larger middle in the last clearing.
        float[] ringRadii = isLast
            ? [1.9f, .. EvenlySpaced(first: 2.4f, last: radius, count: 5)]
            : [1.5f, .. EvenlySpaced(first: 1.95f, last: radius, count: 2)];
        site.AddPavingRings(
            ringRadii,
            length: 0.75f,
            (ring, _) => site.RandomStonePaint() * (ring == 0 ? 0.55f : site.RandomFloat(0.66f, 0.92f)),
            centre
        );
    }

    private void AddPlanks(Vector2 centre, bool isLast, float radius)
    {
        var outline = Polygon.Regular(sides: 14, radius, centre);
        foreach (var (near, far) in DivideEvenly(-radius, radius, size: 0.5f))
        {
            // Each row starts at a random distance before the outline, so that the joints of
            // neighbouring rows do not line up. The intersection below cuts off what sticks out.
            float start = -radius - site.RandomFloat(0, 1.4f);
            foreach (var (left, right) in DivideEvenly(start, radius, size: 2.6f))
            {
                var plank = Polygon
                    .Rectangle(centre + new Vector2(left, near), centre + new Vector2(right, far))
                    .Intersect(outline);
                if (plank.Area > 0.08f)
                    site.AddPavingStone(plank, Palette.Wood * site.RandomFloat(0.6f, 0.82f), bevel: 0.03f);
            }
        }

        // A flat, dark disc in the middle of the planks, which takes the role that the darker
        // stones have in the other kinds of paving.
        site.Floor.With(Palette.Wood * 0.4f)
            .Lathe(centre.AtHeight(0.027f), sides: 24, (isLast ? 1.75f : 1.35f, 0), (0, 0));
    }

    private void AddRings(Vector2 centre, bool isLast, float radius)
    {
        float[] ringRadii = isLast ? [1.9f, 2.6f, 3.7f, radius] : [1.5f, radius];
        site.AddPavingRings(ringRadii, length: 1.4f, (ring, _) => RingPaint(ring), centre);
        if (!isLast)
            return;

        site.BuildInto(site.Floor, () =>
        {
            // AddRune takes no paint, so the glow is set first. The runes stand at 2.25 m, midway
            // between the ring radii 1.9 and 2.6 m.
            site.Floor.With(site.Palette.Glow * 0.8f);
            foreach (float bearing in EvenBearings(14))
                site.AddRune((centre + Polar(bearing, 2.25f)).AtHeight(Land.InlayHeight), bearing, size: 0.55f);
        });

        Paint RingPaint(int ring)
        {
            // Ring 0 is even, so it never gets the inlay and stays dark. Without an InlayPaint,
            // odd rings are darker stone instead, which keeps the rings distinct.
            bool isOdd = ring % 2 == 1;
            if (isOdd && style.InlayPaint is { } inlayPaint)
                return inlayPaint * site.RandomFloat(0.85f, 1.05f);

            float brightness = isOdd ? 0.7f : 0.88f;
            return site.RandomStonePaint() * (ring == 0 ? 0.55f : brightness);
        }
    }

    private void AddWallsAround(Clearing clearing)
    {
        foreach (float bearing in EvenBearings(8))
        {
            var edge = clearing.Centre + Polar(bearing, clearing.Radius);
            bool isAtCliff = Vector2.Distance(edge, route.CliffEdge) <= 1;
            // The middle of an edge where a passage starts or ends is at a distance of about 0.
            // With a radius of 7 m, the middle of the next edge is about 3.15 m outside the
            // passage, so that edge keeps its wall.
            bool isAtPassage = route.Passages.Any(passage => passage.DistanceOutside(edge) <= 1);
            bool isAtLandmark = Array.Exists(route.LandmarkSpots, landmark =>
                landmark.Clearing == clearing && landmark.Bearing == bearing
            );
            if (isAtCliff || isAtPassage || isAtLandmark)
                continue;

            // The side of an octagon is 2 * tan(22.5°), or 0.828, times the distance from its
            // centre to an edge. The wall stands 0.8 m further out, so for a radius of 7 m it is
            // 7.8 * 0.828, about 6.5 m long.
            const float octagonSidePerRadius = 0.828f;
            float length = (clearing.Radius + 0.8f) * octagonSidePerRadius;
            var position = (edge + Polar(bearing, 0.8f)).AtHeight(0);
            site.BuildAt(position, bearing, () => AddWallOrRailing(length, bearing));
        }
    }

    private void AddWallOrRailing(float length, float outwardBearing)
    {
        // Between the camera and the players, only add a low wall, which does not hide the players.
        bool isTowardsCamera = Polar(outwardBearing, 1).Y < -0.1f;
        // The limit of -0.1 instead of 0 keeps walls that face due east or west at full height,
        // even if rounding makes their Y slightly negative.
        if (isTowardsCamera)
            site.AddWall(length, height: 0.4f, course: 0.4f, thickness: 0.6f);
        else if (IsAboveClouds)
            site.AddBalustrade(length);
        else
            site.AddWall(length, height: 1.1f, ruin: 0.5f, course: 0.55f);
    }

    private void AddPlatforms(Clearing clearing)
    {
        AddPlatform(clearing.Centre, clearing.Radius);
        foreach (var landmark in route.LandmarkSpots.Where(landmark => landmark.Clearing == clearing))
            AddPlatform(landmark.Centre, LandmarkSpot.Radius - 1.2f);
    }

    /// <summary>
    /// Builds an octagonal rock that narrows downwards. For a radius of 7 m, the top extends to 8.5
    /// m, and from 4 m below the ground the rock is 0.62 * 8.5, about 5.3 m, in radius. The top
    /// lies at -0.07 m, below the paving.
    /// </summary>
    private void AddPlatform(Vector2 centre, float radius)
    {
        (float RadiusShare, float Height)[] profile =
        [
            (0, -0.07f),
            (1, -0.07f),
            (1, -0.8f),
            (0.8f, -2.4f),
            (0.62f, -4),
            (0.62f, -19),
        ];
        foreach (var (from, to) in Polygon.Regular(sides: 8, radius: radius + 1.5f).Edges)
        {
            foreach (var (upper, lower) in profile.Zip(profile.Skip(1)))
            {
                // The first pair of levels runs from the centre to the rim at one height, so its
                // faces form the top and belong to the floor. At the centre, two corners coincide
                // and each face becomes a triangle.
                bool isTop = upper.RadiusShare == 0;
                var shape = isTop ? site.Floor : site.Shape;
                var paint = site.Palette.OtherStone * (isTop ? 0.7f : site.RandomFloat(0.85f, 1));
                shape
                    .With(paint)
                    .Face(PointAt(from, lower), PointAt(to, lower), PointAt(to, upper), PointAt(from, upper));
            }
        }

        Vector3 PointAt(Vector2 corner, (float RadiusShare, float Height) level) =>
            (centre + corner * level.RadiusShare).AtHeight(level.Height);
    }

    private void BuildPassage(Passage passage)
    {
        foreach (int side in BothSides)
        {
            // The posts stand 1.2 m along the passage, in the middle of the gap, and 2.7 m to each
            // side of its middle line.
            var position = passage.PointAt((Passage.GapStart + Passage.GapEnd) / 2, side * (Passage.HalfWidth + 0.9f));
            site.BuildAt(position.AtHeight(passage.StartHeight - 0.05f), passage.Bearing, AddGatePost);
        }

        site.AddLamp(
            passage.GatePosition.AtHeight(passage.StartHeight + 2.2f),
            colour: 0xFFC880,
            range: 8,
            intensity: 0.6f,
            halo: 0
        );
        // A level path without walls stays bare, and just the painted track of the land marks it.
        bool isPaved = passage.IsBridge || passage.Rise != 0 || style.IsWalled;
        if (!isPaved)
            return;

        bool isWooden = passage.IsBridge && route.Place is "fields" or "ice";
        // The base, rails and paving are described around height 0, and BuildRaised lifts them to
        // the slope or arch.
        site.BuildRaised(HeightAt, () => AddBaseAndRails(passage, isWooden));
        PaveSection(0.7f, Passage.SlopeStart);
        PaveSection(passage.SlopeEnd, passage.Length - 0.7f);
        // Steps are not wrapped in BuildRaised, because AddSteps already includes the height of
        // the slope. Wrapping them as well would count it twice.
        if (passage.Rise == 0)
            PaveSection(Passage.SlopeStart, passage.SlopeEnd);
        else
            AddSteps(passage);

        float HeightAt(Vector2 spot) => passage.HeightAt(passage.DistanceAlong(spot));
        void PaveSection(float from, float to) =>
            site.BuildRaised(HeightAt, () => PavePassage(passage, from, to, isWooden));
    }

    private void AddGatePost()
    {
        site.AddStone(Up(0.3f), new(0.9f, 1.6f, 0.9f), askew: 0.5f);
        site.AddStone(Up(1.2f), new(1.05f, 0.22f, 1.05f), askew: 0.5f);
        site.Shape.BuildFaceted(() =>
            site.Shape.With(site.Palette.Glow).Lathe(Up(1.35f), sides: 6, (0, 0), (0.24f, 0.25f), (0, 0.65f))
        );
    }

    private void AddBaseAndRails(Passage passage, bool isWooden)
    {
        var basePaint = isWooden ? Palette.Timber : site.Palette.OtherStone * 0.7f;
        // Short pieces let the base follow the slope of stairs and the arch of a bridge.
        foreach (var (from, to) in DivideEvenly(0.5f, passage.Length - 0.5f, size: 0.7f))
        {
            site.BuildAt(passage.PointAt((from + to) / 2).AtHeight(0), passage.Bearing, () =>
                site.Shape.With(basePaint).Box(Up(-0.44f), new(5.3f, 0.6f, to - from))
            );
        }

        // With 9 m, each side gets a single piece, because no passage has more than 6.7 m of rail.
        // With 2.4 m, a bridge gets three balustrades of about 2.2 m.
        float railSize = isWooden || !IsAboveClouds ? 9 : 2.4f;
        foreach (var (from, to) in DivideEvenly(Passage.SlopeStart - 0.2f, passage.Length - 0.8f, railSize))
        {
            foreach (int side in BothSides)
            {
                var position = passage.PointAt((from + to) / 2, side * (Passage.HalfWidth + 0.6f));
                float outwardBearing = passage.Bearing + 90 * side;
                // The length of a wall runs across its bearing, so a quarter turn lays the rail
                // along the passage. Both sides turn the same way, so AddRail gets the outward
                // direction separately to find out which side faces the camera.
                site.BuildAt(position.AtHeight(0), passage.Bearing + 90, () => AddRail(to - from, outwardBearing));
            }
        }

        void AddRail(float length, float outwardBearing)
        {
            if (isWooden)
                site.AddFence(length);
            else if (style.IsWalled)
                AddWallOrRailing(length, outwardBearing);
            else
                site.AddWall(length, height: 0.55f, ruin: 0.1f, course: 0.55f, thickness: 0.6f);
        }
    }

    private void PavePassage(Passage passage, float start, float end, bool isWooden)
    {
        // Planks span the full width of 5 m and are about 0.5 m deep. Stone paving has four slabs
        // of 1.25 m side by side.
        foreach (var (from, to) in DivideEvenly(start, end, size: isWooden ? 0.5f : 1))
        {
            foreach (var (left, right) in DivideEvenly(-2.5f, 2.5f, size: isWooden ? 5 : 1.25f))
            {
                site.AddPavingStone(
                    new(
                        passage.PointAt(from, left),
                        passage.PointAt(to, left),
                        passage.PointAt(to, right),
                        passage.PointAt(from, right)
                    ),
                    isWooden ? Palette.Wood * site.RandomFloat(0.8f, 1.05f) : site.RandomStonePaint() * 0.9f
                );
            }
        }
    }

    /// <summary>
    /// Adds the steps of stairs. Players do not walk on them, but on an invisible slope, so each step is placed at the
    /// height of the slope.
    /// </summary>
    private void AddSteps(Passage passage)
    {
        // Stairs of 8.5 m have 5.1 m of slope. 5.1 / 0.55 rounds to 9 steps of about 0.57 m, so a
        // rise of 2 m gives about 0.22 m per step.
        foreach (var (step, (from, to)) in DivideEvenly(Passage.SlopeStart, passage.SlopeEnd, size: 0.55f).Index())
        {
            float middle = (from + to) / 2;
            // Steps alternate between three and four stones, so that most joints do not continue
            // from step to step.
            float stoneWidth = step % 2 == 0 ? 1.6f : 1.2f;
            foreach (var (left, right) in DivideEvenly(-2.4f, 2.4f, stoneWidth))
            {
                var position = passage.PointAt(middle, (left + right) / 2).AtHeight(passage.HeightAt(middle));
                // Each stone is 0.08 m deeper than its step, so that neighbouring steps overlap
                // and leave no gap.
                site.BuildAt(position, passage.Bearing, () =>
                    site.AddStone(Up(-0.22f), new(right - left, 0.5f, to - from + 0.08f), askew: 0.3f)
                );
            }
        }
    }

    private static IEnumerable<(float From, float To)> DivideEvenly(float start, float end, float size)
    {
        // The size is a wish: the pieces are stretched or shrunk to fill the length exactly. A
        // length below half the size would round to 0 pieces, so there is at least one. One more
        // cut than pieces is needed, because both ends count.
        int count = Math.Max(1, (int)MathF.Round((end - start) / size));
        float[] cuts = [.. EvenlySpaced(start, end, count + 1)];
        return cuts.Zip(cuts.Skip(1));
    }
}
