namespace Orvane.Game;

/// <summary>The keys that a lesson's picture shows. Whoever presses one has understood, and need not confirm it.</summary>
public sealed class TaughtKeys : Component
{
    public Key[] Keys = [];

    public bool WentDown => Array.Exists(Keys, static eKey => Input.WentDown(eKey));
}
