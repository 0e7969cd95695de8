namespace Orvane.Engine;

/// <summary>The stages that an engine object passes, in order.</summary>
public enum Lifecycle
{
    /// <summary>Part of a template: it is only ever copied, and no hook runs on it.</summary>
    Template,
    Alive,

    /// <summary>Still present, and gone at the end of this frame.</summary>
    PendingDestroy,

    /// <summary>Still present while the last hooks run.</summary>
    Dying,
    Destroyed,
}

/// <summary>
/// Something that can be destroyed while others still refer to it: read such references through <c>OrNull()</c>.
/// </summary>
public abstract class EngineObject
{
    [ProcessWide]
    private static int lastId;

    public int InstanceId { get; } = Interlocked.Increment(ref lastId);

    /// <summary>What has begun to go never comes back.</summary>
    public Lifecycle Lifecycle
    {
        get;
        internal set =>
            field =
                field <= Lifecycle.Alive || value >= field
                    ? value
                    : throw new InvalidOperationException($"{this} is {field} and can't become {value}");
    } = Lifecycle.Alive;
}
