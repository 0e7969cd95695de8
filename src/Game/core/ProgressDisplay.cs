namespace Orvane.Game;

/// <summary>Shows the same progress on a bar and on its label.</summary>
public static class ProgressDisplay
{
    // PERF: progress bars are updated in every frame, so the texts are created only once.
    private static readonly IReadOnlyList<string> Percentages =
    [
        .. Enumerable.Range(0, 101).Select(iPercent => $"{iPercent}%"),
    ];

    /// <summary>Shows the progress.</summary>
    /// <param name="value">The progress from 0 to 1. Other values are clamped, and NaN counts as 0.</param>
    public static void Show(ProgressBar? bar, Label? percentage, float value)
    {
        value = value > 0 ? MathF.Min(value, 1) : 0;
        bar.OrNull()?.Value = value;
        percentage.OrNull()?.Text = Percentages[(int)(value * 100)];
    }
}
