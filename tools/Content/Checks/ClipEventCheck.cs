namespace Orvane.Content;

/// <summary>
/// Finds animation events that call a missing method. The game would ignore such an event, so an attack might never
/// hit.
/// </summary>
public static class ClipEventCheck
{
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
