namespace Orvane.Engine;

/// <summary>
/// Turns the events of fingers and the mouse into presses, drags, clicks and hovering of the objects under them.
/// </summary>
internal sealed class UiPointers
{
    /// <summary>
    /// How far a finger must move before it scrolls, in units of the interface. Fingers always move a little in a
    /// click.
    /// </summary>
    private const float MinScrollMovement = 10;

    /// <summary>How long the player holds a button until it is clicked again.</summary>
    private const float SecondsBeforeRepeat = 0.4f;

    private const float SecondsBetweenRepeats = 0.1f;

    private readonly List<Touch> touches = [];

    /// <summary>
    /// The positions of fingers that went down where there was nothing to press, by the number of the finger.
    /// </summary>
    private readonly Dictionary<int, Vector2> touchesOnNothing = [];

    // Null while the player uses fingers or the keyboard.
    private Vector2? mousePosition;

    // Parts of notches of the mouse wheel that do not yet make a whole one.
    private float pendingNotches;

    /// <summary>
    /// Decides whether a finger or mouse button may press the object at a point. If not, it can still scroll.
    /// </summary>
    public Func<Vector2, SceneObject?, bool> MayPress { get; set; } = static (_, _) => true;

    /// <summary>The object under the mouse. Null if there is none, or if the player does not use the mouse.</summary>
    public SceneObject? Hovered { get; private set; }

    /// <summary>
    /// The position of the mouse. Null while a button is pressed or the player does not use the mouse.
    /// </summary>
    public Vector2? RestingPoint => touches.Count == 0 ? mousePosition : null;

    /// <summary>True after a click, until the pointer moves. The player is watching what the click does.</summary>
    public bool HasJustClicked { get; private set; }

    private static Ui Ui => Ui.Current;

    /// <summary>Returns whether the object is pressed in such a way that it would be clicked on release.</summary>
    public bool IsHolding(SceneObject target)
    {
        foreach (var touch in touches)
        {
            bool wouldClick = touch.IsAccepted && touch.IsOverTarget && !touch.Scrolling.Exists();
            if (touch.Target == target && wouldClick)
                return true;
        }

        return false;
    }

    /// <summary>
    /// Presses an object if a finger is already on it, even if the object could not be touched when the finger went
    /// down.
    /// </summary>
    public void PressIfHeld(SceneObject target)
    {
        foreach (var touch in touches)
        {
            if (touch.Target == target && touch.IsAccepted)
            {
                Touches.Press(target, pressed: true);
                return;
            }
        }

        foreach (var (finger, point) in touchesOnNothing)
        {
            if (TargetAt(point) == target)
            {
                BeginTouch(finger, target, point, isAccepted: true);
                return;
            }
        }
    }

    /// <summary>
    /// Called when the player uses the keyboard. The object under the mouse then no longer counts as hovered.
    /// </summary>
    public void ForgetMouse() => mousePosition = null;

    /// <summary>Handles an event of a finger or the mouse. The mouse has the finger number 0.</summary>
    public void Take(in InputEvent input)
    {
        mousePosition = input.Finger == 0 ? input.Position : null;
        HasJustClicked &= input.Kind != InputKind.PointerMove;
        Ui.Keyboard.Focus.Hide();
        switch (input.Kind)
        {
            case InputKind.TouchDown:
                OnDown(input.Finger, input.Position);
                break;
            case InputKind.PointerMove:
                if (touchesOnNothing.ContainsKey(input.Finger))
                    touchesOnNothing[input.Finger] = input.Position;

                OnMove(FindTouch(input.Finger), input.Position);
                break;
            case InputKind.TouchUp:
                OnUp(input.Finger, input.Position);
                break;
            case InputKind.Details:
                Touches.Details(TargetAt(input.Position));
                break;
            case InputKind.Wheel:
                OnWheel(TargetAt(input.Position), input.Notches);
                break;
        }
    }

    /// <summary>
    /// Tells objects that the mouse has entered or left them. Runs in every frame, because objects also move.
    /// </summary>
    public void UpdateHover()
    {
        var target = mousePosition is { } point ? TargetAt(point) : null;
        if (target == Hovered)
            return;

        Touches.Hover(Hovered, over: false);
        Hovered = target;
        Touches.Hover(target, over: true);
    }

    /// <summary>Clicks held buttons again if they allow it. Runs in every frame.</summary>
    public void RepeatClick()
    {
        var touch = touches.Find(static touch => touch.NextClickAt <= Time.UnscaledNow && touch.Repeats);
        if (touch == null || !IsHolding(touch.Target) || TargetAt(touch.LastPoint) != touch.Target)
            return;

        touch.NextClickAt = Time.UnscaledNow + SecondsBetweenRepeats;
        touch.HasClicked = true;
        Touches.Click(touch.Target);
    }

    /// <summary>Returns the active scroll view that contains an object, or null.</summary>
    internal static ScrollView? ScrollViewOf(SceneObject? target)
    {
        var view = target.OrNull()?.FindAbove<ScrollView>().OrNull();
        return view is { IsShown: true } ? view : null;
    }

    /// <summary>
    /// Returns the object that a touch at this point would press: a control of the interface, or a 3D object behind it.
    /// </summary>
    private static SceneObject? TargetAt(Vector2 point)
    {
        var area = Ui.Canvas.AreaAt(point).OrNull();
        if (area != null)
            return Ui.Reaches(area.Owner) ? area.Owner : null;

        return Ui.TakesInput ? Physics.ListenerAt(Screen.ToViewport(point)) : null;
    }

    /// <summary>
    /// Scrolls with the mouse wheel. Touchpads report parts of a notch. Lists follow each part, but whatever moves in
    /// steps waits for a whole notch.
    /// </summary>
    private void OnWheel(SceneObject? target, float notches)
    {
        pendingNotches += notches;
        int steps = (int)pendingNotches;
        pendingNotches -= steps;

        var picker = target.OrNull()?.Get<WheelPicker>().OrNull();
        if (picker != null)
            picker.TurnBy(-steps);
        else
            ScrollViewOf(target).OrNull()?.Wheel(notches, steps);
    }

    private Touch? FindTouch(int finger)
    {
        foreach (var touch in touches)
        {
            if (touch.Finger == finger)
                return touch;
        }

        return null;
    }

    /// <summary>Presses what is under the pointer: a control, or a 3D object.</summary>
    private void OnDown(int finger, Vector2 point)
    {
        // The release of the previous touch can get lost, for example when the player switches to another window.
        var previousTouch = FindTouch(finger);
        if (previousTouch != null)
            EndTouch(previousTouch);

        bool isAccepted = MayPress(point, TargetAt(point));
        Ui.Keyboard.OnTouch(TargetAt(point));
        if (Ui.TakesInput && !Ui.Canvas.AreaAt(point).Exists())
            Physics.Touch(Screen.ToViewport(point));

        // The calls above can change the interface, so the target is looked up again.
        var target = TargetAt(point).OrNull();
        if (target != null)
            BeginTouch(finger, target, point, isAccepted);
        else
            touchesOnNothing[finger] = point;
    }

    private void BeginTouch(int finger, SceneObject target, Vector2 point, bool isAccepted)
    {
        touchesOnNothing.Remove(finger);
        touches.Add(new Touch(finger, target, point) { IsAccepted = isAccepted });
        if (isAccepted)
            Touches.Press(target, pressed: true);
    }

    /// <summary>
    /// Drags the pressed object. Once the pointer has moved far enough, also scrolls the list that contains the object.
    /// </summary>
    private static void OnMove(Touch? touch, Vector2 point)
    {
        if (touch == null || point == touch.LastPoint)
            return;

        var delta = point - touch.LastPoint;
        touch.LastPoint = point;
        touch.IsOverTarget = TargetAt(point) == touch.Target;

        bool canScroll = !touch.Scrolling.Exists() && Vector2.Distance(point, touch.Start) > MinScrollMovement;
        if (canScroll && touch.Target.Get<TouchArea>().OrNull() is { KeepsDrag: false })
        {
            var view = ScrollViewOf(touch.Target).OrNull();
            if (view != null)
            {
                touch.Scrolling = view;

                // Includes the movement before scrolling began, so that the content stays under the finger.
                delta = point - touch.Start;
                view.BeginDrag();
            }
        }

        touch.Scrolling.OrNull()?.Drag(delta);
        if (touch.IsAccepted)
            Touches.Drag(touch.Target, delta);
    }

    /// <summary>
    /// Releases the pressed object, and clicks it if the pointer is still on it and has not scrolled.
    /// </summary>
    private void OnUp(int finger, Vector2 point)
    {
        touchesOnNothing.Remove(finger);
        var touch = FindTouch(finger);
        if (touch == null)
            return;

        OnMove(touch, point);
        var target = touch.Target;
        bool isClick = touch.IsAccepted && !touch.HasClicked && !touch.Scrolling.Exists() && TargetAt(point) == target;
        EndTouch(touch);
        if (!isClick || !target.Exists())
            return;

        HasJustClicked = true;
        Touches.Click(target);

        // The click may have opened a popup. A second click in the same frame must hit that popup and not what is below
        // it.
        Ui.Canvas.Rebuild();
        Ui.Keyboard.Typing.OnClick(target);
    }

    private void EndTouch(Touch touch)
    {
        touches.Remove(touch);
        touch.Scrolling.OrNull()?.EndDrag();
        if (touch.IsAccepted)
            Touches.Press(touch.Target, pressed: false);
    }

    /// <summary>A finger or mouse button that is down.</summary>
    /// <param name="Finger">The number of the finger, or 0 for the mouse.</param>
    /// <param name="Target">The object that was under the pointer when it went down.</param>
    /// <param name="Start">Where the pointer went down.</param>
    private sealed record Touch(int Finger, SceneObject Target, Vector2 Start)
    {
        public Vector2 LastPoint { get; set; } = Start;

        public bool IsOverTarget { get; set; } = true;

        /// <summary>False if <see cref="MayPress"/> has forbidden the press. The touch can still scroll.</summary>
        public bool IsAccepted { get; init; }

        public bool Repeats => Target.Get<Button>().OrNull() is { Repeats: true };

        public float NextClickAt { get; set; } = Time.UnscaledNow + SecondsBeforeRepeat;

        /// <summary>True if the target was clicked while it was held. The release then clicks nothing.</summary>
        public bool HasClicked { get; set; }

        /// <summary>The list that this touch scrolls. Null if it has not moved far enough.</summary>
        public ScrollView? Scrolling { get; set; }
    }
}
