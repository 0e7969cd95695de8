namespace Orvane.Engine;

/// <summary>
/// Sends touches to the components of an object that listen to them. The engine does this for the player's touches, and
/// code can do it to pass a touch on to another object.
/// </summary>
public static class Touches
{
    public static void Press(SceneObject? target, bool pressed) =>
        Send(target, pressed, static (listener, isPressed) => listener.OnPress(isPressed));

    public static void Drag(SceneObject? target, Vector2 delta) =>
        Send(target, delta, static (listener, movement) => listener.OnDrag(movement));

    public static void Click(SceneObject? target) => Send(target, 0, static (listener, _) => listener.OnClick());

    /// <summary>
    /// Presses an object if a finger is already on it. Call this when an object can be touched again, so that the
    /// player does not have to lift the finger first.
    /// </summary>
    public static void PressIfHeld(SceneObject target) => Ui.Current.Pointers.PressIfHeld(target);

    internal static void Hover(SceneObject? target, bool over) =>
        Send(target, over, static (listener, isOver) => listener.OnHover(isOver));

    internal static void Details(SceneObject? target) => Send(target, 0, static (listener, _) => listener.OnDetails());

    /// <summary>
    /// Calls a method of all enabled listeners of an object. If one of them fails, this logs the error and the others
    /// are still called.
    /// </summary>
    private static void Send<T>(SceneObject? target, T value, Action<ITouchListener, T> call)
    {
        // A listener can destroy the object or change its components, so both are read again for each call.
        for (int i = 0; target.Exists() && i < target.Components.Length; i++)
        {
            var component = target.Components[i];
            try
            {
                if (component is ITouchListener listener && component.Enabled)
                    call(listener, value);
            }
            catch (Exception failure)
            {
                Log.Error($"A touch on {component} failed", failure);
            }
        }
    }
}
