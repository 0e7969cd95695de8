namespace Orvane.Engine;

/// <summary>
/// Runs callbacks when a key is pressed, as long as nothing covers the touch area on its object. Other controls do not
/// get this key, even if there are no callbacks.
/// </summary>
public sealed class KeyBinding : Component
{
    public Key Key { get; set; } = Key.Escape;

    public List<Callback> Pressed { get; } = [];
}
