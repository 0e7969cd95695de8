namespace Orvane.Content;

/// <summary>At run time a clip's event that nobody takes is silent, and the blow never lands.</summary>
public static class ClipEventCheck
{
    /// <summary>What is wrong with the events of the figures in a layout.</summary>
    public static IEnumerable<string> Faults(SceneObject layout) =>
        (
            from animator in layout.FindAll<Animator>(alsoInactive: true)
            from clip in animator.Model.OrNull()?.Clips ?? []
            from happening in clip.Events
            let fault = happening.Call.FaultOn(animator.Owner)
            where fault != null
            select $"The clip \"{clip.Name}\" of \"{animator.Owner.Name}\" calls {happening.Call}, but {fault}"
        ).Distinct();
}
