namespace Orvane.Engine;

/// <summary>
/// The frame's step for all that plays along a time line. Time scale 0 stops it, except for sequences on real time.
/// </summary>
internal static class Animation
{
    public static void Step()
    {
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
