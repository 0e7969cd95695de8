namespace Orvane.Game;

/// <summary>
/// Stops the sequence on its object as soon as the player presses any key. The key still has its usual effect.
/// </summary>
public sealed class EndsAtAnyPress : Component
{
    protected override void OnFrame()
    {
        base.OnFrame();
        if (Input.WasAnyPressed)
            Owner.Get<Sequencer>().OrNull()?.Stop();
    }
}
