namespace Orvane.Content;

/// <summary>
/// Finds events of animations that call an operation which no component has. The game ignores such an event, so for
/// example an attack would never hit.
/// </summary>
public static class ClipEventCheck
{
    /// <summary>Returns a message for each wrong event of the figures in a layout.</summary>
    public static IEnumerable<string> FindMistakes(SceneObject layout)
    {
        var mistakes = new HashSet<string>();
        foreach (var animator in layout.FindAll<Animator>(alsoInactive: true))
        {
            foreach (var clip in animator.Model.OrNull()?.Clips ?? [])
            {
                foreach (var clipEvent in clip.Events)
                {
                    if (clipEvent.Call.FaultOn(animator.Owner) is { } reason)
                    {
                        mistakes.Add(
                            $"The clip \"{clip.Name}\" of \"{animator.Owner.Name}\" calls {clipEvent.Call}, but "
                                + $"{reason}"
                        );
                    }
                }
            }
        }

        return mistakes;
    }
}
