namespace Orvane.Engine;

/// <summary>
/// Finds the overlapping volumes of a fixed step by a sweep along x, and tells their objects what changed since the
/// last.
/// </summary>
internal sealed class Contacts
{
    private readonly HashSet<Contact> before = new(256);
    private readonly List<Contact> earlier = new(256);
    private readonly List<Contact> found = new(256);
    private ColliderShape[] solids = [];
    private float[] leftEdges = [];
    private int[] order = [];

    public void Step()
    {
        Sweep(ComponentRegistry<Collider>.Shown);
        foreach (var contact in found)
            before.Remove(contact);

        // What is left has ended. Exits come first: a volume that was switched off and on leaves before it enters
        // again.
        foreach (var contact in earlier)
        {
            if (before.Contains(contact))
                Tell(contact, WorldHook.ContactExit);
        }

        Remember(earlier);
        earlier.Clear();
        foreach (var contact in found)
        {
            // An earlier hook of this step may have switched one of them off.
            bool known = before.Contains(contact);
            bool holds = contact.First.IsShown && contact.Second.IsShown;
            if (holds || known)
                earlier.Add(contact);
            if (holds)
                Tell(contact, known ? WorldHook.ContactStay : WorldHook.ContactEnter);
        }

        Remember(earlier);
    }

    private static void Tell(in Contact contact, WorldHook hook)
    {
        if (contact.Second.Exists())
            contact.First.Owner.Tell(hook, contact.Second);
        if (contact.First.Exists())
            contact.Second.Owner.Tell(hook, contact.First);
    }

    private void Remember(List<Contact> contacts)
    {
        before.Clear();
        foreach (var contact in contacts)
            before.Add(contact);
    }

    private void Sweep(ReadOnlySpan<Collider> volumes)
    {
        if (solids.Length < volumes.Length)
        {
            (solids, leftEdges, order) = (
                new ColliderShape[volumes.Length * 2],
                new float[volumes.Length * 2],
                new int[volumes.Length * 2]
            );
        }
        for (int i = 0; i < volumes.Length; i++)
        {
            solids[i] = volumes[i].InWorld();
            (leftEdges[i], order[i]) = (solids[i].Bounds.Min.X, i);
        }

        Array.Sort(leftEdges, order, 0, volumes.Length);
        found.Clear();
        for (int i = 0; i < volumes.Length; i++)
        {
            ref readonly var solid = ref solids[order[i]];
            for (int k = i + 1; k < volumes.Length && leftEdges[k] <= solid.Bounds.Max.X; k++)
            {
                ref readonly var other = ref solids[order[k]];
                if (!solid.Bounds.Overlaps(other.Bounds))
                    continue;
                var (first, second) = (volumes[order[i]], volumes[order[k]]);
                if (first.Sweeps || second.Sweeps)
                    continue;
                if ((first.IsTrigger || second.IsTrigger) && first.Owner != second.Owner && solid.Touches(other))
                {
                    found.Add(
                        first.InstanceId < second.InstanceId ? new Contact(first, second) : new Contact(second, first)
                    );
                }
            }
        }
    }

    private readonly record struct Contact(Collider First, Collider Second)
    {
        private readonly int firstShowing = First.Showing;
        private readonly int secondShowing = Second.Showing;

        public bool Equals(Contact other) =>
            First == other.First
            && Second == other.Second
            && firstShowing == other.firstShowing
            && secondShowing == other.secondShowing;

        public override int GetHashCode() => First.InstanceId * 7919 + Second.InstanceId;
    }
}
