namespace Orvane.Art.Places;

/// <summary>
/// Where the middle of a figure may be: an outline, less the footprint of everything that was put in the way.
/// </summary>
internal sealed class WalkableGround(Polygon outline)
{
    private const float Clearance = 0.5f;

    /// <summary>What is lower than this is stepped over, and what begins above the head is walked under.</summary>
    private const float Ankle = 0.25f;

    private const float Head = 1.9f;

    private readonly List<Polygon> footprints = [];
    private readonly List<Polygon> islands = [];

    /// <summary>Ground that is kept although no way may lead to it yet.</summary>
    public void Add(Polygon island) => islands.Add(island);

    public void Block(Polygon footprint) => footprints.Add(footprint);

    /// <summary>
    /// Takes out the box round these triangles, turned by the bearing; for round things its corners are given back.
    /// </summary>
    public void Block(ReadOnlySpan<Corner> triangles, float floor, float bearing)
    {
        var spots = triangles
            .ToArray()
            .Select(corner => corner.Position)
            .Chunk(3)
            .Where(three => three.Max(point => point.Y) > floor + Ankle && three.Min(point => point.Y) < floor + Head)
            .SelectMany(three => three)
            .Select(point => point.Spot())
            .ToList();
        if (spots.Count == 0)
            return;

        var footprint = Polygon.Regular(4, 60, spots[0]);
        foreach (var direction in Around(4, bearing).Concat(Around(4, bearing + 45)).Select(each => Polar(each, 1)))
        {
            var tighter = footprint.Cut(direction, spots.Max(spot => Vector2.Dot(spot, direction)) + Clearance);
            if (footprint.Area - tighter.Area > 0.3f)
                footprint = tighter;
        }

        footprints.Add(footprint);
    }

    public bool IsFree(Vector2 spot, float radius) =>
        footprints.TrueForAll(footprint => footprint.Outside(spot) > radius - Clearance);

    /// <summary>The convex pieces that can be reached from a spot; nooks behind obstacles are left out.</summary>
    public List<Polygon> ReachedFrom(Vector2 start)
    {
        List<Polygon> pieces = [outline, .. islands];
        foreach (var footprint in footprints)
            pieces = [.. pieces.SelectMany(piece => piece.Without(footprint))];

        List<Polygon> reached =
        [
            .. islands
                .Select(island => island.Middle)
                .Prepend(start)
                .Select(spot => pieces.MinBy(piece => piece.Outside(spot))!)
                .Distinct(),
        ];
        for (int i = 0; i < reached.Count; i++)
            reached.AddRange([.. pieces.Except(reached).Where(reached[i].Borders)]);
        return reached;
    }
}
