namespace Orvane.Engine;

/// <summary>Takes a key for the touch area on its object, as long as nothing covers that. With no callbacks it only swallows the key.</summary>
public sealed class KeyBinding : Component
{
    public Key Key { get; set; } = Key.Escape;

    public List<Callback> Pressed { get; } = [];
}
