namespace Orvane.Engine;

/// <summary>The states of an engine object, in the order in which it goes through them.</summary>
public enum Lifecycle
{
    /// <summary>Part of a template. Templates are only cloned, and none of their hooks run.</summary>
    Template,
    Alive,

    /// <summary>Will be destroyed at the end of this frame. Until then it works as before.</summary>
    PendingDestroy,

    /// <summary>Runs its last hooks.</summary>
    Dying,
    Destroyed,
}

/// <summary>
/// An object or component that can be destroyed while other objects still refer to it. Read such references through
/// <c>OrNull()</c> or <c>Exists()</c>.
/// </summary>
public abstract class EngineObject
{
    [ProcessWide]
    private static int lastId;

    public int InstanceId { get; } = Interlocked.Increment(ref lastId);

    /// <summary>Current state. An object whose destruction has begun cannot return to an earlier state.</summary>
    public Lifecycle Lifecycle
    {
        get;
        internal set
        {
            bool isAllowed = field <= Lifecycle.Alive || value >= field;
            if (!isAllowed)
                throw new InvalidOperationException($"{this} is {field} and can't become {value}");
            field = value;
        }
    } = Lifecycle.Alive;
}
