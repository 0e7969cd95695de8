namespace Orvane.Engine;

// Objects that appear again and again in a fight, such as damage numbers and effects, are reused instead of destroyed.
// This saves the time to create them, and produces no garbage.
public sealed partial class SceneObject
{
    private SceneObject? spawnedFrom;
    private CopyPool? pool;

    /// <summary>
    /// Returns a copy of this template, like <see cref="Clone"/>, but reuses one that was given back with
    /// <see cref="Recycle"/> if possible. All its objects have the positions and active flags of the template.
    /// Components must reset everything else themselves, in OnShown or OnHidden.
    /// </summary>
    /// <param name="relativeTo">
    /// Places the copy as if it were a child of this object, although it becomes a child of <paramref name="parent"/>.
    /// </param>
    public SceneObject Spawn(SceneObject? parent, SceneObject? relativeTo = null)
    {
        var copy = TakeSpareCopy();
        copy.ResetPlacement(template: this);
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
    /// Hides an object that was created with <see cref="Spawn"/>, and keeps it for the next call of that method. Any
    /// other object is destroyed. The caller must not use the object afterwards.
    /// </summary>
    public void Recycle()
    {
        if (!spawnedFrom.Exists() || IsPendingDestroy)
        {
            Destroy();
            return;
        }

        var holder = Client.State<CopyPools>().Holder;
        bool isAlreadySpare = Parent == holder;
        if (isAlreadySpare)
            return;
        SetActive(false);
        SetParent(holder);
        spawnedFrom.pool!.SpareCopies.Push(this);
    }

    /// <summary>
    /// Makes <see cref="Recycle"/> destroy this object instead of keeping it. Call this after changes that would be
    /// wrong for the next user.
    /// </summary>
    public void UseOnce() => spawnedFrom = null;

    /// <summary>
    /// Reserves memory for this many children, so that nothing is allocated when copies are spawned on this object.
    /// </summary>
    public void MakeRoomForChildren(int count) => children.EnsureCapacity(count);

    /// <summary>
    /// Creates copies of this template in advance, so that this many more can be spawned at the same time.
    /// </summary>
    /// <param name="count">A negative number cancels an earlier reservation.</param>
    internal void Reserve(int count)
    {
        pool ??= new CopyPool();
        pool.ReservedCount += count;
        pool.ForgetDestroyedCopies();
        if (count <= 0)
            return;

        while (pool.AllCopies.Count < pool.ReservedCount)
        {
            var copy = CreateSpareCopy();
            copy.CreateHidden();
            pool.SpareCopies.Push(copy);
        }
    }

    private SceneObject TakeSpareCopy()
    {
        while (pool != null && pool.SpareCopies.TryPop(out var spareCopy))
        {
            if (spareCopy.Exists() && !spareCopy.IsPendingDestroy)
                return spareCopy;
        }

        return CreateSpareCopy();
    }

    /// <summary>Creates an inactive copy of this template and registers it in the pool.</summary>
    private SceneObject CreateSpareCopy()
    {
        var copyPools = Client.State<CopyPools>();
        var copy = Clone(copyPools.Holder);
        copy.spawnedFrom = this;
        copy.SetActive(false);

        pool ??= new CopyPool();
        pool.ForgetDestroyedCopies();
        pool.AllCopies.Add(copy);
        copyPools.Pools.Add(pool);

        // Recycle must not allocate memory in the middle of a fight.
        pool.SpareCopies.EnsureCapacity(pool.AllCopies.Count);
        return copy;
    }

    /// <summary>
    /// Runs the OnCreate hooks of a copy in advance, without showing it or playing its sounds. Otherwise they would run
    /// when the copy is first spawned, and take their time in the middle of a fight.
    /// </summary>
    private void CreateHidden()
    {
        // Components are only created on active objects, so this one counts as active for a moment.
        ActiveInTree = true;
        for (int i = 0; i < components.Count; i++)
            components[i].Create();
        for (int i = 0; i < children.Count; i++)
            children[i].CreateHidden();
        ActiveInTree = false;

        // Hides components that an OnCreate hook has shown by enabling them.
        for (int i = 0; i < components.Count; i++)
            components[i].RefreshShown();
    }

    /// <summary>Gives this copy and its children the positions and active flags of the template.</summary>
    private void ResetPlacement(SceneObject template)
    {
        SetLocal(template.localPosition, template.localRotation, template.localScale);
        for (int i = 0; i < children.Count && i < template.children.Count; i++)
        {
            children[i].SetActive(template.children[i].Active);
            children[i].ResetPlacement(template.children[i]);
        }
    }

    /// <summary>The copies of one template.</summary>
    private sealed class CopyPool
    {
        /// <summary>Number of copies that should exist, as requested with <see cref="Reserve"/>.</summary>
        public int ReservedCount { get; set; }

        /// <summary>All copies that exist, both those in use and the spare ones.</summary>
        public List<SceneObject> AllCopies { get; } = [];

        public Stack<SceneObject> SpareCopies { get; } = new();

        public void ForgetDestroyedCopies() => AllCopies.RemoveAll(static copy => !copy.Exists());
    }

    /// <summary>The spare copies of all templates. They are destroyed together with their scene.</summary>
    private sealed class CopyPools
    {
        private SceneObject? holder;

        public CopyPools() => Scenes.Unloaded += ForgetCopies;

        public HashSet<CopyPool> Pools { get; } = [];

        /// <summary>The inactive parent of all spare copies.</summary>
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

        /// <summary>
        /// Releases the copies that were destroyed with their scene, so that their memory becomes free.
        /// </summary>
        private void ForgetCopies()
        {
            holder = null;
            foreach (var pool in Pools)
            {
                pool.SpareCopies.Clear();
                pool.ForgetDestroyedCopies();
            }

            Pools.RemoveWhere(static pool => pool.AllCopies.Count == 0);
        }
    }
}
