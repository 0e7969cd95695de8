namespace Orvane.Art.Places;

/// <summary>People who watch from afar: a coat, a face and hair, seen as one of many.</summary>
internal static class Onlookers
{
    private static readonly Paint[] Hair = [0x3A2A20, 0xB88A48, 0x6A4028];

    /// <summary>One in each colour.</summary>
    public static Prop[] Crowd(this Site site, params Paint[] clothes) =>
        [.. clothes.Select((cloth, index) => site.Prop($"spectator{index}", () =>
        {
            site.Brush.With(cloth).Lathe(default, 6, (0.27f, 0), (0.25f, 0.45f), (0.1f, 0.62f));
            site.Brush.With(0xE0B08C).Lathe(default, 6, (0.08f, 0.58f), (0.17f, 0.7f), (0.17f, 0.82f));
            site.Brush.With(Hair[index % Hair.Length]).Lathe(default, 6, (0.19f, 0.8f), (0.14f, 0.93f), (0, 0.97f));
        }))];
}
