namespace Orvane.Engine;

/// <summary>
/// Sorts controls as they are read: what belongs together stays together, and the way out comes last.
/// </summary>
internal static class ReadingOrder
{
    /// <summary>Neighbours may reach into each other a little and are still read one after the other.</summary>
    private const float Slack = 8;

    public static List<Spot> Of(IEnumerable<Spot> controls) =>
        [
            .. controls
                .GroupBy(static spot => spot.Source.Owner.FindAbove<UiRoot>())
                .OrderByDescending(static root => root.Key?.Depth ?? 0)
                .SelectMany(static root => Read(root.Key.OrNull()?.Owner, [.. root]))
                .OrderBy(static spot => FocusOrder.Of(spot))
                .ThenBy(static spot => spot.Source.Owner.Get<Button>().OrNull()?.Shortcut == Key.Escape),
        ];

    private static IEnumerable<Spot> Read(SceneObject? holder, List<Spot> controls)
    {
        if (controls.Count < 2 || holder.OrNull()?.Get<FocusOrder>() is { IsPath: true })
            return controls;
        var parts = controls
            .Where(spot => spot.Source.Owner != holder)
            .GroupBy(spot => ChildAround(spot.Source.Owner, holder))
            .Select(static part => new Part(part.Key, [.. part]))
            .ToList();
        return controls
            .Where(spot => spot.Source.Owner == holder)
            .Concat(Cut(parts, 1, 0).SelectMany(static part => Read(part.Holder, part.Controls)));
    }

    private static SceneObject ChildAround(SceneObject control, SceneObject? holder)
    {
        while (control.Parent != holder && control.Parent != null)
            control = control.Parent;
        return control;
    }

    /// <summary>
    /// Splits into rows where a gap runs right across, otherwise into columns, and so on. What overlaps keeps its
    /// order.
    /// </summary>
    private static IEnumerable<Part> Cut(List<Part> parts, int axis, int failures)
    {
        if (parts.Count < 2 || failures == 2)
            return parts;
        List<List<Part>> bands = [];
        float end = 0;
        foreach (var part in parts.OrderBy(part => part.Start(axis)))
        {
            if (bands.Count == 0 || part.Start(axis) > end - Slack)
                bands.Add([]);
            bands[^1].Add(part);
            end = bands[^1].Count == 1 ? part.End(axis) : MathF.Max(end, part.End(axis));
        }

        return bands.Count == 1
            ? Cut(parts, 1 - axis, failures + 1)
            : bands.SelectMany(band => Cut([.. parts.Where(band.Contains)], 1 - axis, 0));
    }

    private sealed class Part(SceneObject holder, List<Spot> controls)
    {
        private readonly Rect bounds = controls
            .Select(static spot => spot.ScreenBounds)
            .Aggregate(static (all, one) => all.Union(one));

        public SceneObject Holder => holder;

        public List<Spot> Controls => controls;

        /// <summary>From the left, or from the top.</summary>
        public float Start(int axis) => axis == 0 ? bounds.X : -bounds.Max.Y;

        public float End(int axis) => axis == 0 ? bounds.Max.X : -bounds.Y;
    }
}
