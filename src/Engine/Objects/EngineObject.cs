namespace Orvane.Engine;

/// <summary>The stages that an engine object passes, in order.</summary>
public enum Life
{
    /// <summary>Part of a template: it is only ever copied, and no hook runs on it.</summary>
    Template,
    Alive,

    /// <summary>Still present, and gone at the end of this frame.</summary>
    Doomed,

    /// <summary>Still present while the last hooks run.</summary>
    Dying,
    Destroyed,
}

/// <summary>Something that can be destroyed while others still refer to it: read such references through <c>OrNone()</c>.</summary>
public abstract class EngineObject
{
    [ProcessWide] private static int lastId;

    public int InstanceId { get; } = Interlocked.Increment(ref lastId);

    /// <summary>What has begun to go never comes back.</summary>
    public Life Life
    {
        get;
        internal set => field = field <= Life.Alive || value >= field
            ? value
            : throw new InvalidOperationException($"{this} is {field} and can't become {value}");
    } = Life.Alive;
}
