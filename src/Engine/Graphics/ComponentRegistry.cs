using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>The client's shown components of one kind, in the order in which they came.</summary>
public sealed class ComponentRegistry<T>
    where T : Component
{
    private readonly HashSet<T> known = [];
    private List<T> members = [];
    private int hidden;
    private int keptLast;

    public ComponentRegistry() => Scenes.Unloaded += SweepCopy;

    /// <summary>A loop that calls hooks must still ask each member whether it is shown.</summary>
    public static ReadOnlySpan<T> Shown
    {
        get
        {
            var roster = Client.State<ComponentRegistry<T>>();
            if (roster.hidden > 0)
                roster.Sweep();
            return CollectionsMarshal.AsSpan(roster.members);
        }
    }

    internal static void Join(T member)
    {
        var roster = Client.State<ComponentRegistry<T>>();

        // Without a window nobody reads some rosters.
        if (
            roster.hidden > Math.Max(256, roster.members.Count)
            || roster.members.Count > 2 * Math.Max(256, roster.keptLast)
        )
        {
            roster.SweepCopy();
        }

        if (roster.known.Add(member))
            roster.members.Add(member);
    }

    internal static void NoteHidden() => Client.State<ComponentRegistry<T>>().hidden++;

    // The copy spares a loop that may be running over the old list.
    private void SweepCopy()
    {
        members = [.. members];
        Sweep();
    }

    private void Sweep()
    {
        int kept = 0;
        for (int i = 0; i < members.Count; i++)
        {
            if (members[i].IsShown)
                members[kept++] = members[i];
            else
                known.Remove(members[i]);
        }

        members.RemoveRange(kept, members.Count - kept);
        (hidden, keptLast) = (0, kept);
    }
}

/// <summary>A component that stands in the <see cref="ComponentRegistry{T}"/> of its kind while it is shown.</summary>
public abstract class RegisteredComponent<T> : Component
    where T : RegisteredComponent<T>
{
    protected override void OnShown()
    {
        base.OnShown();
        ComponentRegistry<T>.Join((T)this);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        ComponentRegistry<T>.NoteHidden();
    }
}
