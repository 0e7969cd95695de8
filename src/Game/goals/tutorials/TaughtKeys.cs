namespace Orvane.Game;

/// <summary>
/// The keys that a lesson's picture shows. Whoever presses one has understood, and need not confirm it.
/// </summary>
public sealed class TaughtKeys : Component
{
    public Key[] Keys = [];

    /// <summary>Whether the gamepad's stick does the same.</summary>
    public bool Stick;

    public bool WentDown =>
        Array.Exists(Keys, static eKey => Input.WasPressed(eKey)) || Stick && InputQueue.Current.Stick != Vector2.Zero;
}
