namespace Orvane.Game;

/// <summary>
/// Ends the sequence on its object as soon as the player presses anything, which does its own work all the same.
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
