namespace Orvane.Engine;

/// <summary>
/// Finds out in every fixed step which colliders overlap, and calls the contact hooks of their objects when that
/// changes.
/// </summary>
internal sealed class Contacts
{
    // Contacts of the previous step: as a list for the order, and as a set for quick searches.
    private readonly List<Contact> previousContacts = new(256);
    private readonly HashSet<Contact> previousSet = new(256);
    private readonly List<Contact> currentContacts = new(256);

    // The shapes of all colliders. The other two arrays have the left edges of the colliders and their indexes, both
    // sorted by the left edge.
    private ColliderShape[] shapes = [];
    private float[] sortedLeftEdges = [];
    private int[] sortedIndexes = [];

    public void Step()
    {
        FindContacts(ComponentRegistry<Collider>.Shown);

        // Exits come first. A collider that was hidden and shown again leaves before it enters again.
        ReportExits();
        ReportEntersAndStays();
    }

    /// <summary>
    /// Calls a hook of both objects with the collider of the other one, unless that collider has been destroyed.
    /// </summary>
    private static void CallHooks(in Contact contact, WorldHook hook)
    {
        if (contact.Second.Exists())
            contact.First.Owner.CallWorldHook(hook, contact.Second);
        if (contact.First.Exists())
            contact.Second.Owner.CallWorldHook(hook, contact.First);
    }

    /// <summary>Calls OnContactExit for all contacts of the previous step that have ended.</summary>
    private void ReportExits()
    {
        // Afterwards, the set contains only the contacts that have ended.
        foreach (var contact in currentContacts)
            previousSet.Remove(contact);
        foreach (var contact in previousContacts)
        {
            if (previousSet.Contains(contact))
                CallHooks(contact, WorldHook.ContactExit);
        }

        RebuildPreviousSet();
    }

    /// <summary>Calls OnContactEnter for new contacts and OnContactStay for all others.</summary>
    private void ReportEntersAndStays()
    {
        previousContacts.Clear();
        foreach (var contact in currentContacts)
        {
            // A hook of this step may have hidden one of the colliders. An old contact is then kept, so that its exit
            // is reported in the next step.
            bool isOld = previousSet.Contains(contact);
            bool areBothShown = contact.First.IsShown && contact.Second.IsShown;
            if (areBothShown || isOld)
                previousContacts.Add(contact);
            if (areBothShown)
                CallHooks(contact, isOld ? WorldHook.ContactStay : WorldHook.ContactEnter);
        }

        RebuildPreviousSet();
    }

    private void RebuildPreviousSet()
    {
        previousSet.Clear();
        foreach (var contact in previousContacts)
            previousSet.Add(contact);
    }

    /// <summary>
    /// Fills the list of current contacts. Sorts the colliders by their left edges, so that each one is only compared
    /// with those that begin before its right edge.
    /// </summary>
    private void FindContacts(ReadOnlySpan<Collider> colliders)
    {
        currentContacts.Clear();
        SortByLeftEdge(colliders);
        for (int i = 0; i < colliders.Length; i++)
        {
            int index = sortedIndexes[i];
            float rightEdge = shapes[index].Bounds.Max.X;
            for (int k = i + 1; k < colliders.Length && sortedLeftEdges[k] <= rightEdge; k++)
            {
                int otherIndex = sortedIndexes[k];
                var collider = colliders[index];
                var other = colliders[otherIndex];
                if (CanTouch(collider, other) && AreTouching(shapes[index], shapes[otherIndex]))
                    currentContacts.Add(Contact.Between(collider, other));
            }
        }
    }

    /// <summary>Calculates the shapes of all colliders, and sorts them by their left edges.</summary>
    private void SortByLeftEdge(ReadOnlySpan<Collider> colliders)
    {
        if (shapes.Length < colliders.Length)
        {
            int capacity = colliders.Length * 2;
            shapes = new ColliderShape[capacity];
            sortedLeftEdges = new float[capacity];
            sortedIndexes = new int[capacity];
        }

        for (int i = 0; i < colliders.Length; i++)
        {
            shapes[i] = colliders[i].GetWorldShape();
            sortedLeftEdges[i] = shapes[i].Bounds.Min.X;
            sortedIndexes[i] = i;
        }

        Array.Sort(sortedLeftEdges, sortedIndexes, 0, colliders.Length);
    }

    /// <summary>
    /// Returns true if an overlap of these colliders is reported. <see cref="ContinuousCollisions"/> tests those that
    /// sweep.
    /// </summary>
    private static bool CanTouch(Collider first, Collider second)
    {
        if (first.Sweeps || second.Sweeps)
            return false;
        bool isAnyTrigger = first.IsTrigger || second.IsTrigger;
        return isAnyTrigger && first.Owner != second.Owner;
    }

    private static bool AreTouching(in ColliderShape first, in ColliderShape second) =>
        first.Bounds.Overlaps(second.Bounds) && first.Touches(second);

    /// <summary>
    /// Two colliders that overlap. The contact is a different one after either of them was hidden and shown again.
    /// </summary>
    private readonly record struct Contact(Collider First, Collider Second)
    {
        private readonly int firstShownCount = First.ShownCount;
        private readonly int secondShownCount = Second.ShownCount;

        /// <summary>Returns the same contact whatever the order of the colliders is.</summary>
        public static Contact Between(Collider one, Collider other) =>
            one.InstanceId < other.InstanceId ? new Contact(one, other) : new Contact(other, one);

        public bool Equals(Contact other) =>
            First == other.First
            && Second == other.Second
            && firstShownCount == other.firstShownCount
            && secondShownCount == other.secondShownCount;

        public override int GetHashCode() => First.InstanceId * 7919 + Second.InstanceId;
    }
}
