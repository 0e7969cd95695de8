namespace Orvane.Engine;

/// <summary>Turns fingers and the mouse into presses, drags, clicks and hovering on touch areas.</summary>
internal sealed class UiPointers
{
    /// <summary>How far a finger may slip before it scrolls.</summary>
    private const float DragDistance = 10;

    private readonly List<Grip> grips = [];

    /// <summary>The fingers that have come down where there was nothing to touch, and where they are.</summary>
    private readonly Dictionary<int, Vector2> idle = [];

    private Vector2? mouse;
    private float rolled;

    public SceneObject? Hovered { get; private set; }

    /// <summary>Where the mouse rests; none while a button is down or the keyboard is in use.</summary>
    public Vector2? RestingPoint => grips.Count == 0 ? mouse : null;

    private static Ui Ui => Ui.Current;

    /// <summary>Whether letting go now would click the object.</summary>
    public bool IsHolding(SceneObject target)
    {
        foreach (var grip in grips)
        {
            if (grip.Target == target && grip is { IsMeant: true, IsOver: true } && !grip.Scrolling.Exists())
                return true;
        }

        return false;
    }

    /// <summary>See <see cref="Touches.TakeUp"/>.</summary>
    public void TakeUp(SceneObject target)
    {
        foreach (var grip in grips)
        {
            if (grip.Target == target && grip.IsMeant)
            {
                Touches.Press(target, true);
                return;
            }
        }

        foreach (var (finger, point) in idle)
        {
            if (TargetAt(point) == target)
            {
                Grasp(finger, target, point, isMeant: true);
                return;
            }
        }
    }

    public void ForgetMouse() => mouse = null;

    public void Take(in InputEvent input)
    {
        mouse = input.Finger == 0 ? input.Position : null;
        Ui.Keyboard.HideFocus();
        switch (input.Kind)
        {
            case InputKind.TouchDown:
                Press(input.Finger, input.Position);
                break;
            case InputKind.PointerMove:
                if (idle.ContainsKey(input.Finger))
                    idle[input.Finger] = input.Position;
                Move(GripOf(input.Finger), input.Position);
                break;
            case InputKind.TouchUp:
                Release(input.Finger, input.Position);
                break;
            case InputKind.Details:
                Touches.Details(TargetAt(input.Position));
                break;
            case InputKind.Wheel:
                Roll(TargetAt(input.Position), input.Notches);
                break;
        }
    }

    // A touchpad tells parts of a notch. A list follows each, and what turns in steps takes them once they add up.
    private void Roll(SceneObject? target, float notches)
    {
        rolled += notches;
        int steps = (int)rolled;
        rolled -= steps;
        if (target.OrNull()?.Get<WheelPicker>().OrNull() is { } wheel)
            wheel.TurnBy(-steps);
        else
            ScrollViewOf(target).OrNull()?.Wheel(notches, steps);
    }

    public void UpdateHover()
    {
        var over = mouse is { } point ? TargetAt(point) : null;
        if (over == Hovered)
            return;
        Touches.Hover(Hovered, false);
        Hovered = over;
        Touches.Hover(over, true);
    }

    internal static ScrollView? ScrollViewOf(SceneObject? target) =>
        target.OrNull()?.FindAbove<ScrollView>().OrNull() is { IsShown: true } view ? view : null;

    private static SceneObject? TargetAt(Vector2 point)
    {
        if (Ui.Canvas.AreaAt(point).OrNull() is { } area)
            return Ui.Reaches(area.Owner) ? area.Owner : null;
        return Ui.TakesInput ? Physics.ListenerAt(Screen.ToViewport(point)) : null;
    }

    private Grip? GripOf(int finger)
    {
        foreach (var grip in grips)
        {
            if (grip.Finger == finger)
                return grip;
        }

        return null;
    }

    private void Press(int finger, Vector2 point)
    {
        if (GripOf(finger) is { } stale)
            LetGo(stale);
        bool isMeant = Ui.PressFilter.PressPointer(point, TargetAt(point));
        Ui.Keyboard.OnTouch(TargetAt(point));
        if (Ui.TakesInput && !Ui.Canvas.AreaAt(point).Exists())
            Physics.Touch(Screen.ToViewport(point));
        if (TargetAt(point).OrNull() is { } target)
            Grasp(finger, target, point, isMeant);
        else
            idle[finger] = point;
    }

    private void Grasp(int finger, SceneObject target, Vector2 point, bool isMeant)
    {
        idle.Remove(finger);
        grips.Add(new Grip(finger, target, point) { IsMeant = isMeant });
        if (isMeant)
            Touches.Press(target, true);
    }

    private static void Move(Grip? grip, Vector2 point)
    {
        if (grip == null || point == grip.Last)
            return;
        var delta = point - grip.Last;
        grip.Last = point;
        grip.IsOver = TargetAt(point) == grip.Target;
        if (
            !grip.Scrolling.Exists()
            && Vector2.Distance(point, grip.Start) > DragDistance
            && grip.Target.Get<TouchArea>().OrNull() is { KeepsDrag: false }
            && ScrollViewOf(grip.Target).OrNull() is { } view
        )
        {
            (grip.Scrolling, delta) = (view, point - grip.Start);
            view.BeginDrag();
        }

        grip.Scrolling.OrNull()?.Drag(delta);
        if (grip.IsMeant)
            Touches.Drag(grip.Target, delta);
    }

    private void Release(int finger, Vector2 point)
    {
        Ui.PressFilter.Release();
        idle.Remove(finger);
        var grip = GripOf(finger);
        Move(grip, point);
        var clicked =
            grip is { IsMeant: true } && !grip.Scrolling.Exists() && TargetAt(point) == grip.Target
                ? grip.Target
                : null;
        if (grip != null)
            LetGo(grip);
        if (!clicked.Exists() || Ui.PressFilter.BlockIfMashing(clicked))
            return;
        Touches.Click(clicked);

        // The click may have opened a popup, which a second click in the same frame must not slip under.
        Ui.Canvas.Rebuild();
        Ui.Keyboard.OnClick(clicked);
    }

    private void LetGo(Grip grip)
    {
        grips.Remove(grip);
        grip.Scrolling.OrNull()?.EndDrag();
        if (grip.IsMeant)
            Touches.Press(grip.Target, false);
    }

    /// <summary>A finger that is down, and the object it came down on.</summary>
    private sealed record Grip(int Finger, SceneObject Target, Vector2 Start)
    {
        public Vector2 Last { get; set; } = Start;

        public bool IsOver { get; set; } = true;

        /// <summary>If not, it presses nothing, but a list can still be dragged by it.</summary>
        public bool IsMeant { get; init; }

        public ScrollView? Scrolling { get; set; }
    }
}
