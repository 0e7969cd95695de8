namespace Orvane.Engine;

// What comes and goes all through a fight is kept and used again, so that a blow makes no garbage.
public sealed partial class SceneObject
{
    private SceneObject? spawnedFrom;
    private Store? store;

    /// <summary>
    /// Like <see cref="Clone"/>, but it may be a copy that was given back by <see cref="Recycle"/>. Its objects are
    /// placed and active as in the template; whatever else its components remember, they reset when they are hidden or
    /// shown.
    /// </summary>
    /// <param name="relativeTo">Placed as if it were a child of this one.</param>
    public SceneObject Spawn(SceneObject? parent, SceneObject? relativeTo = null)
    {
        var copy = TakeSpare();
        copy.ArrangeLike(this);
        if (relativeTo.Exists())
        {
            copy.SetParent(relativeTo);
            copy.SetParent(parent, keepWorldPlacement: true);
        }
        else
        {
            copy.SetParent(parent);
        }
        copy.SetActive(Active);
        return copy;
    }

    /// <summary>
    /// Hides a spawned object at once and keeps it for the next time; any other is destroyed. Let go of it afterwards.
    /// </summary>
    public void Recycle()
    {
        if (!spawnedFrom.Exists() || IsPendingDestroy)
        {
            Destroy();
            return;
        }

        var shelf = Client.State<Shelf>().Holder;
        if (Parent == shelf)
            return;
        SetActive(false);
        SetParent(shelf);
        spawnedFrom.store!.Spares.Push(this);
    }

    /// <summary>For a spawned object that was changed for good: nobody else must get it.</summary>
    public void UseOnce() => spawnedFrom = null;

    /// <summary>For an object on which copies will be spawned.</summary>
    public void MakeRoomForChildren(int count) => children.EnsureCapacity(count);

    /// <summary>
    /// Sees to it that so many more copies of this template are there to be spawned. A negative count lets go of them.
    /// </summary>
    internal void Reserve(int count)
    {
        (store ??= new Store()).Reserved += count;
        store.Copies.RemoveAll(static copy => !copy.Exists());
        while (count > 0 && store.Copies.Count < store.Reserved)
        {
            var copy = MakeSpare();
            copy.CreateUnseen();
            store.Spares.Push(copy);
        }
    }

    private SceneObject TakeSpare()
    {
        while (store != null && store.Spares.TryPop(out var spare))
        {
            if (spare.Exists() && !spare.IsPendingDestroy)
                return spare;
        }

        return MakeSpare();
    }

    private SceneObject MakeSpare()
    {
        var copy = Clone(Client.State<Shelf>().Holder);
        copy.spawnedFrom = this;
        copy.SetActive(false);
        (store ??= new Store()).Copies.RemoveAll(static other => !other.Exists());
        store.Copies.Add(copy);
        Client.State<Shelf>().Stores.Add(store);
        store.Spares.EnsureCapacity(store.Copies.Count);
        return copy;
    }

    /// <summary>
    /// Runs the creation hooks, which make what a component needs, without showing or sounding anything.
    /// </summary>
    private void CreateUnseen()
    {
        ActiveInTree = true;
        for (int i = 0; i < components.Count; i++)
            components[i].Create();
        for (int i = 0; i < children.Count; i++)
            children[i].CreateUnseen();
        ActiveInTree = false;
        for (int i = 0; i < components.Count; i++)
            components[i].RefreshShown();
    }

    private void ArrangeLike(SceneObject model)
    {
        SetLocal(model.localPosition, model.localRotation, model.localScale);
        for (int i = 0; i < children.Count && i < model.children.Count; i++)
        {
            children[i].SetActive(model.children[i].Active);
            children[i].ArrangeLike(model.children[i]);
        }
    }

    private sealed class Store
    {
        public int Reserved { get; set; }

        public List<SceneObject> Copies { get; } = [];

        public Stack<SceneObject> Spares { get; } = new();
    }

    private sealed class Shelf
    {
        private SceneObject? holder;

        public Shelf() => Scenes.Unloaded += LetGo;

        public HashSet<Store> Stores { get; } = [];

        public SceneObject Holder
        {
            get
            {
                if (!holder.Exists())
                {
                    holder = new SceneObject("spares");
                    holder.SetActive(false);
                }

                return holder;
            }
        }

        private void LetGo()
        {
            holder = null;
            foreach (var store in Stores)
            {
                store.Spares.Clear();
                store.Copies.RemoveAll(static copy => !copy.Exists());
            }

            Stores.RemoveWhere(static store => store.Copies.Count == 0);
        }
    }
}
