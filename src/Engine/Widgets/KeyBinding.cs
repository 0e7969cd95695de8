namespace Orvane.Engine;

/// <summary>
/// Runs callbacks when the player presses a key, as long as nothing covers the touch area on the same object. Controls
/// behind the object do not get this key, even if there are no callbacks.
/// </summary>
public sealed class KeyBinding : Component
{
    public Key Key { get; set; } = Key.Escape;

    public List<Callback> Pressed { get; } = [];
}
