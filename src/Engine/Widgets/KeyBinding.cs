namespace Orvane.Engine;

/// <summary>
/// Takes a key while nothing covers the touch area on its object. With no callbacks it only swallows the key.
/// </summary>
public sealed class KeyBinding : Component
{
    public Key Key { get; set; } = Key.Escape;

    public List<Callback> Pressed { get; } = [];
}
