namespace Orvane.Engine;

/// <summary>The interface of a client: its widgets, and how pointers and keyboard act on them.</summary>
public sealed class Ui
{
    private readonly UiOverlay overlay = new();

    public Ui()
    {
        Scenes.Unloaded += () => IsFighting = HasFight = false;
        PressFilter = new PressFilter(this);
    }

    public static Ui Current => Client.State<Ui>();

    /// <summary>
    /// True during a fight. The keys for fighting are then for the hero, and click no button with a
    /// <see cref="MisclickGuard"/>.
    /// </summary>
    public bool IsFighting { get; internal set; }

    /// <summary>True in a scene with a fight, also after the fight. Space is only for the hero there.</summary>
    public bool HasFight { get; internal set; }

    /// <summary>
    /// True if widgets get touches and keys. Code can prevent that by disabling the scene's <see cref="UiCamera"/>.
    /// </summary>
    public bool TakesInput => Cameras.Count == 0 || Cameras.Exists(static camera => camera.IsShown);

    /// <summary>True while the player types in a text field.</summary>
    public bool IsTyping => Keyboard.Typing.ActiveField.Exists();

    /// <summary>The text field in which the player types, or null.</summary>
    public TextField? Typing => Keyboard.Typing.Field;

    public UiCanvas Canvas { get; } = new();

    public UiPreloader Preloader { get; } = new();

    /// <summary>Measures texts. The window replaces the estimate with exact values.</summary>
    public ITextMetrics Metrics { get; set; } = new EstimatedTextMetrics();

    /// <summary>The shape that the mouse pointer should have at its current position.</summary>
    public PointerShape PointerShape
    {
        get
        {
            var hovered = Pointers.Hovered.OrNull();
            if (hovered == null)
                return PointerShape.Arrow;

            if (hovered.Get<TextField>().Exists())
                return PointerShape.Text;

            return UiTargets.IsControl(hovered) || OffersClick(hovered) ? PointerShape.Hand : PointerShape.Arrow;
        }
    }

    private static bool OffersClick(SceneObject hovered)
    {
        foreach (var component in hovered.Components)
        {
            if (component is IPointerHint { OffersClick: true })
                return true;
        }

        return false;
    }

    /// <summary>Connects itself to the other parts. They work without it.</summary>
    internal PressFilter PressFilter { get; }

    internal UiPointers Pointers { get; } = new();

    internal UiKeyboard Keyboard { get; } = new();

    /// <summary>The input switches of the open scenes. Usually there is one.</summary>
    internal List<UiCamera> Cameras { get; } = [];

    /// <summary>The <see cref="FocusStart"/> components that are shown, newest first.</summary>
    internal List<FocusStart> FocusStarts { get; } = [];

    /// <summary>True while the player uses the keyboard and sees which control has the focus.</summary>
    public bool IsFocusVisible => Keyboard.FocusedControl != null;

    /// <summary>Returns whether an object gets touches and keys, see <see cref="AlwaysTakesInput"/>.</summary>
    public bool Reaches(SceneObject target) => TakesInput || target.FindAbove<AlwaysTakesInput>().Exists();

    /// <summary>Lays out the whole interface. Runs in each frame before drawing.</summary>
    public static void Layout()
    {
        var ui = Current;
        ui.overlay.Update(ui);
        ui.Canvas.Rebuild();
        ui.PressFilter.Update();
        ui.Canvas.Compose();
    }

    /// <summary>Handles the input that has arrived since the last frame.</summary>
    internal static void DispatchInput()
    {
        var ui = Current;
        Input.Advance(ui);
        ui.Pointers.UpdateHover();
        ui.Pointers.RepeatClick();
    }
}

public enum PointerShape
{
    Arrow,
    Hand,
    Text,
}
