namespace Orvane.Engine;

/// <summary>A client's interface: what is laid out, and what the pointer and the keyboard are doing with it.</summary>
public sealed class Ui
{
    private readonly UiOverlay overlay = new();

    public static Ui Current => Client.State<Ui>();

    /// <summary>
    /// Whether touches and keys reach the widgets: the scene's <see cref="UiCamera"/> is on, or it has none.
    /// </summary>
    public bool TakesInput => Cameras.Count == 0 || Cameras.Exists(static camera => camera.IsShown);

    /// <summary>Whether a text field has the keyboard.</summary>
    public bool IsTyping => Typing.Exists();

    /// <summary>The text field that has it.</summary>
    public TextField? Typing => Keyboard.Typing;

    public UiCanvas Canvas { get; } = new();

    public UiPreloader Preloader { get; } = new();

    public ITextMetrics Metrics { get; set; } = new EstimatedTextMetrics();

    /// <summary>What the mouse pointer should look like where it is.</summary>
    public PointerShape PointerShape =>
        Pointers.Hovered.OrNull() switch
        {
            { } over when over.Get<TextField>().Exists() => PointerShape.Text,
            { } over when UiTargets.IsControl(over) || OffersClick(over) => PointerShape.Hand,
            _ => PointerShape.Arrow,
        };

    private static bool OffersClick(SceneObject over)
    {
        foreach (var component in over.Components)
        {
            if (component is IPointerHint { OffersClick: true })
                return true;
        }

        return false;
    }

    internal PressFilter PressFilter { get; } = new();

    internal UiPointers Pointers { get; } = new();

    internal UiKeyboard Keyboard { get; } = new();

    internal List<UiCamera> Cameras { get; } = [];

    /// <summary>All that are shown, in the order in which they have appeared.</summary>
    internal List<FocusStart> FocusStarts { get; } = [];

    /// <summary>Whether the player goes by the focus frame, and sees it.</summary>
    public bool IsFocusVisible => Keyboard.Highlighted != null;

    /// <summary>
    /// Whether the mouse is on this object or on one below it, or the next arrow leads the player back there.
    /// </summary>
    public bool PointsAt(SceneObject target) =>
        Pointers.Hovered.OrNull()?.IsInside(target) == true || Keyboard.WouldReturnTo(target);

    /// <summary>Whether touches and keys may get to this object.</summary>
    public bool Reaches(SceneObject target) => TakesInput || target.FindAbove<AlwaysTakesInput>().Exists();

    /// <summary>Lays everything out. The frame does it before drawing.</summary>
    public static void Layout()
    {
        var ui = Current;
        ui.overlay.Update(ui);
        ui.Canvas.Rebuild();
        ui.Canvas.Compose();
    }

    internal static void DispatchInput()
    {
        var ui = Current;
        Input.Advance(ui);
        ui.Pointers.UpdateHover();
    }
}

public enum PointerShape
{
    Arrow,
    Hand,
    Text,
}
