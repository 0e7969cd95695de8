namespace Orvane.Engine;

/// <summary>
/// Moves everything that is animated by one frame. At time scale 0 all animations stand still, except cutscenes in real
/// time.
/// </summary>
internal static class Animation
{
    /// <summary>Plays all cutscenes, figures and single clips for this frame.</summary>
    public static void Step()
    {
        // A component earlier in a list can hide a later one through an event of its clip, so each loop checks IsShown.
        float seconds = Time.Delta;
        foreach (var sequencer in ComponentRegistry<Sequencer>.Shown)
        {
            if (sequencer.IsShown)
                sequencer.Step(sequencer.RealTime ? Time.UnscaledDelta : seconds);
        }

        foreach (var animator in ComponentRegistry<Animator>.Shown)
        {
            if (animator.IsShown)
                animator.Step(seconds);
        }

        foreach (var player in ComponentRegistry<ClipPlayer>.Shown)
        {
            if (player.IsShown)
                player.Step(seconds);
        }
    }
}
