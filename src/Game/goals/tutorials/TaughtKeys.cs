namespace Orvane.Game;

/// <summary>
/// Keys that a picture in a tutorial shows. Pressing one of them also closes the explanation, because the player has
/// understood it then.
/// </summary>
public sealed class TaughtKeys : Component
{
    public Key[] Keys = [];

    /// <summary>True if moving the gamepad's stick has the same effect.</summary>
    public bool Stick;

    /// <summary>True if the player has pressed one of the keys in this frame, or is moving the stick.</summary>
    public bool WentDown
    {
        get
        {
            if (Array.Exists(Keys, static eKey => Input.WasPressed(eKey)))
                return true;

            return Stick && InputQueue.Current.Stick != Vector2.Zero;
        }
    }
}
