namespace Orvane.Engine;

/// <summary>
/// Raises touches on an object's listeners: the pointer does, and so may code that passes a touch on.
/// </summary>
public static class Touches
{
    public static void Press(SceneObject? target, bool pressed) =>
        Send(target, pressed, static (to, down) => to.OnPress(down));

    public static void Drag(SceneObject? target, Vector2 delta) =>
        Send(target, delta, static (to, moved) => to.OnDrag(moved));

    public static void Click(SceneObject? target) => Send(target, 0, static (to, _) => to.OnClick());

    /// <summary>
    /// For what was out of reach for a while: presses it if a finger has stayed on it, or has come down there
    /// meanwhile.
    /// </summary>
    public static void TakeUp(SceneObject target) => Ui.Current.Pointers.TakeUp(target);

    internal static void Hover(SceneObject? target, bool over) =>
        Send(target, over, static (to, inside) => to.OnHover(inside));

    internal static void Details(SceneObject? target) => Send(target, 0, static (to, _) => to.OnDetails());

    private static void Send<T>(SceneObject? target, T value, Action<ITouchListener, T> send)
    {
        for (int i = 0; target.Exists() && i < target.Components.Length; i++)
        {
            var component = target.Components[i];
            try
            {
                if (component is ITouchListener listener && component.Enabled)
                    send(listener, value);
            }
            catch (Exception failure)
            {
                Log.Error($"A touch on {component} failed", failure);
            }
        }
    }
}
