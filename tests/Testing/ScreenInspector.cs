using System.Text.RegularExpressions;

namespace Orvane.Testing;

/// <summary>
/// Finds layout problems on the current screen that are easy to overlook. Some of them are intended, so they do not
/// fail a test by themselves.
/// </summary>
public static partial class ScreenInspector
{
    // Plates have soft edges, and letters do not fill the height of their line.
    private const float Tolerance = 3;
    private const float Faint = 0.3f;
    private const float CaptionGap = 12;

    /// <summary>Points where the mouse may still reach a button whose centre is covered.</summary>
    private static readonly Vector2[] Rim = [new(0.2f, 0.5f), new(0.8f, 0.5f), new(0.5f, 0.2f), new(0.5f, 0.8f)];

    /// <summary>Icons that need no caption.</summary>
    private static readonly string?[] Plain =
    [
        "icon_prev",
        "icon_next",
        "icon_plus",
        "icon_minus",
        "btn_close",
        "btn_back",
        "btn_home",
    ];

    public static List<string> Faults()
    {
        var shown = Foremost();
        return [.. TextFaults(shown).Concat(Overlaps(shown)).Concat(ControlFaults(shown)).Distinct()];
    }

    /// <summary>
    /// Returns the widgets in front of the last full-screen sprite, except widgets that follow objects in the world.
    /// </summary>
    internal static List<PlacedWidget> Foremost()
    {
        List<PlacedWidget> all =
        [
            .. Ui
                .Current.Canvas.Widgets.ToArray()
                .Where(placed =>
                    placed.Alpha > Faint && placed.Widget.Owner.FindAbove<UiRoot>() is not { Pinned: true }
                ),
        ];
        return all[(all.FindLastIndex(placed => placed.Widget is Sprite && Holds(BoxOf(placed), Screen.Bounds)) + 1)..];
    }

    internal static string PathOf(SceneObject owner)
    {
        List<string> names = [];
        for (var above = owner; above != null; above = above.Parent)
            names.Insert(0, above.Name);
        return string.Join('/', names.Skip(names.Count > 2 ? 1 : 0).Where(name => name is not ("face" or "popups")));
    }

    [GeneratedRegex(@"[a-z]+_[a-z0-9]+_|\{\d|\[-\]|\\n")]
    private static partial Regex Raw();

    private static IEnumerable<string> TextFaults(List<PlacedWidget> shown)
    {
        foreach (var placed in shown)
        {
            if (
                placed.Widget is not Label label
                || InkOf(placed) is not { IsEmpty: false } ink
                || ink.Intersect(placed.Clip).IsEmpty
            )
            {
                continue;
            }
            if (label.Block.IsCut)
                yield return $"cut: {Describe(label)}";
            else if (BreaksAWord(label.Block))
                yield return $"broken word: {Describe(label)}";
            if (Raw().IsMatch(label.PlainText))
                yield return $"raw: {Describe(label)}";
            if (placed.Clip == Screen.Bounds && !Holds(Screen.Bounds, ink))
            {
                yield return $"off screen: {Describe(label)}";
            }
            else if (
                label.Owner.Parent?.FindAbove<Sprite>() is { } plate
                && placed.Clip == Screen.Bounds
                && Meet(plate.ScreenBounds, ink)
                && !Holds(plate.ScreenBounds, ink)
                && plate.Width > 2 * label.FontSize
            )
            {
                yield return $"spills: {Describe(label)}";
            }
        }
    }

    private static bool BreaksAWord(TextBlock block)
    {
        foreach (var line in block.Lines[1..])
        {
            if (
                line.Length > 0
                && char.IsAsciiLetterOrDigit(block.Letters[line.Start])
                && block.Letters[line.Start - 1] > ' '
            )
            {
                return true;
            }
        }

        return false;
    }

    private static IEnumerable<string> Overlaps(List<PlacedWidget> shown)
    {
        var things = shown
            .Select(
                (placed, place) =>
                    (
                        placed.Widget,
                        Place: place,
                        Box: (placed.Widget is Label ? InkOf(placed) : BoxOf(placed).Grown(-Tolerance)).Intersect(
                            placed.Clip
                        )
                    )
            )
            .Where(thing => thing.Widget is Label || thing.Widget is Sprite && UiTargets.IsControl(thing.Widget.Owner))
            .ToList();
        return from lower in things
            from upper in things
            where
                lower.Place < upper.Place
                && Meet(lower.Box, upper.Box)
                && !upper.Widget.Owner.IsInside(lower.Widget.Owner)
            where lower.Widget is Label || !Holds(lower.Box, upper.Box)
            let common = lower.Box.Intersect(upper.Box)
            where
                !shown[(lower.Place + 1)..upper.Place]
                    .Exists(between =>
                        between.Widget is Sprite
                        && Holds(BoxOf(between), common)
                        && upper.Widget.Owner.IsInside(between.Widget.Owner.Parent!)
                        && !lower.Widget.Owner.IsInside(between.Widget.Owner.Parent!)
                    )
            select $"overlap: {Describe(lower.Widget)} and {Describe(upper.Widget)}";
    }

    private static IEnumerable<string> ControlFaults(List<PlacedWidget> shown)
    {
        var canvas = Ui.Current.Canvas;
        foreach (var spot in canvas.Spots.ToArray())
        {
            var owner = spot.Source.Owner;
            if (spot.Source is not TouchArea area || !shown.Exists(placed => placed.Widget.Owner.IsInside(owner)))
                continue;
            var button = owner.Get<Button>();
            bool isControl = UiTargets.IsControl(owner);
            bool explained = owner.FindAbove<Tooltip>() is { Text.Length: > 0 };
            if (isControl && spot.Clip == Screen.Bounds && !Holds(Screen.Bounds, spot.ScreenBounds))
                yield return $"off screen: {PathOf(owner)}";
            bool forKeys = isControl
                ? UiTargets.IsReachable(spot)
                : button is not { Clicked.Count: > 0, Shortcut: Key.None }
                    || owner.Get<IPointerHint>() is { OffersClick: false };
            if (
                !forKeys
                && Ui.Current.Reaches(owner)
                && Rim.Any(share => canvas.AreaAt(spot.ScreenBounds.At(share)) == area)
            )
            {
                yield return $"no keys: {PathOf(owner)}";
            }
            if (
                button is { Style: not null, Chosen: false }
                && !area.Enabled
                && !explained
                && !Plain.Contains(button.Icon?.SpriteName)
            )
            {
                yield return $"disabled without a reason: {PathOf(owner)}";
            }
            if (
                button is { Style: "icon" or "mini", Shortcut: not Key.Escape }
                && !explained
                && !Plain.Contains(button.Icon?.SpriteName)
                && !shown.Exists(placed =>
                    placed.Widget is Label && Meet(InkOf(placed), spot.ScreenBounds.Grown(CaptionGap))
                )
            )
            {
                yield return $"unlabelled: {PathOf(owner)}";
            }
        }
    }

    private static string Describe(Widget widget) =>
        widget is Label label
            ? $"\"{label.PlainText.ReplaceLineEndings(" ")}\" in {PathOf(label.Owner)}"
            : PathOf(widget.Owner);

    private static Rect BoxOf(PlacedWidget placed) => placed.Widget.Bounds.Transformed(placed.ToScreen);

    private static Rect InkOf(PlacedWidget placed)
    {
        var label = (Label)placed.Widget;
        var lines = label.Block.Lines.ToArray();
        return lines
            .Select((line, i) => new Rect(0, 0, line.Width, label.FontSize * 0.75f).Moved(label.BaselineStart(i)))
            .Aggregate((all, line) => all.Union(line))
            .Transformed(placed.ToScreen);
    }

    private static bool Meet(Rect one, Rect other) => one.Intersect(other) is { Width: > 1, Height: > 1 };

    private static bool Holds(Rect outer, Rect inner) =>
        outer.Grown(Tolerance) is var room && room.Contains(inner.Min) && room.Contains(inner.Max);
}
