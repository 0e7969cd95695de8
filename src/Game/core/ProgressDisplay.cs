namespace Orvane.Game;

/// <summary>Keeps a bar and its percentage in step.</summary>
public static class ProgressDisplay
{
    // PERF: bars are set in every frame, so their texts are made once.
    private static readonly IReadOnlyList<string> Percentages =
    [
        .. Enumerable.Range(0, 101).Select(iPercent => $"{iPercent}%"),
    ];

    public static void Show(ProgressBar? bar, Label? percentage, float value)
    {
        value = value > 0 ? MathF.Min(value, 1) : 0;
        bar.OrNull()?.Value = value;
        percentage.OrNull()?.Text = Percentages[(int)(value * 100)];
    }
}
