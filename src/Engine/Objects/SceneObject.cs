using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>A node of the scene's tree: a name, an active flag, a placement and components.</summary>
public sealed partial class SceneObject : EngineObject
{
    private readonly List<SceneObject> children = [];
    private readonly List<Component> components = [];

    /// <summary>Makes a living, active, empty object.</summary>
    public SceneObject(string name, SceneObject? parent = null)
        : this(name, parent.OrNull(), parent?.Lifecycle == Lifecycle.Template ? Lifecycle.Template : Lifecycle.Alive)
    { }

    internal SceneObject(string name, SceneObject? parent, Lifecycle life)
    {
        Name = name;
        Lifecycle = life;
        Attach(parent);
        ActiveInTree = IsActiveByTree;
    }

    public string Name { get; set; }

    /// <summary>The render layer by name, which cameras pick from.</summary>
    public string Layer { get; set; } = "Default";

    public SceneObject? Parent { get; private set; }

    /// <summary>The living list: copy it before a loop that adds, moves or at once destroys children.</summary>
    public ReadOnlySpan<SceneObject> ChildSpan => CollectionsMarshal.AsSpan(children);

    public IReadOnlyList<SceneObject> Children => children;

    public ReadOnlySpan<Component> Components => CollectionsMarshal.AsSpan(components);

    /// <summary>The object's own flag.</summary>
    public bool Active { get; private set; } = true;

    /// <summary>Whether it and all above it are active. Never for a template.</summary>
    public bool ActiveInTree { get; private set; }

    /// <summary>Whether it or one above it goes at the end of this frame.</summary>
    public bool IsPendingDestroy => Lifecycle >= Lifecycle.PendingDestroy || Parent is { IsPendingDestroy: true };

    /// <summary>The line of the layout that it was built from. None for what code has made.</summary>
    public LayoutLocation? Source { get; internal set; }

    public string Path => Parent == null ? Name : $"{Parent.Path}/{Name}";

    internal bool IsKept { get; private set; }

    private bool IsActiveByTree =>
        Active && Lifecycle is (Lifecycle.Alive or Lifecycle.PendingDestroy) && Parent is not { ActiveInTree: false };

    /// <summary>An empty template, for those made in code.</summary>
    public static SceneObject NewTemplate(string name) => new(name, null, Lifecycle.Template);

    public void SetActive(bool active)
    {
        if (active == Active)
            return;
        Active = active;
        RefreshActive();
    }

    public void SetLayerOfTree(string layer)
    {
        Layer = layer;
        foreach (var child in children)
            child.SetLayerOfTree(layer);
    }

    /// <summary>Becomes the last child of <paramref name="parent"/>, or a root.</summary>
    public void SetParent(SceneObject? parent, bool keepWorldPlacement = false)
    {
        parent = parent.OrNull();
        if (parent == Parent || Lifecycle >= Lifecycle.Dying)
            return;
        if (parent != null && parent.IsInside(this))
            throw new InvalidOperationException($"{this} can't become a child of {parent}, which lies inside it");

        var (position, rotation, scale) = (Position, Rotation, WorldScale);
        Detach();
        Attach(parent);
        MarkMoved();
        if (keepWorldPlacement)
            PlaceInWorld(position, rotation, scale);
        RefreshActive();
    }

    /// <summary>Becomes the last child again, which is drawn over the others and gets their touches.</summary>
    public void MoveToFront()
    {
        if (Parent == null || Lifecycle >= Lifecycle.Dying || Parent.children[^1] == this)
            return;

        Detach();
        Attach(Parent);
    }

    /// <summary>Whether this is <paramref name="ancestor"/> or lies below it.</summary>
    public bool IsInside(SceneObject ancestor) => this == ancestor || Parent != null && Parent.IsInside(ancestor);

    /// <summary>Makes it a root that outlives scene loads.</summary>
    public void KeepAcrossScenes()
    {
        SetParent(null, keepWorldPlacement: true);
        IsKept = true;
    }

    /// <summary>
    /// Adds a component. It can be found before its creation hook runs, which happens inside this call if the object is
    /// active.
    /// </summary>
    public T Add<T>()
        where T : Component, new() => Add(new T());

    /// <summary>Adds a component that the caller has made and filled.</summary>
    public T Add<T>(T component)
        where T : Component
    {
        Hold(component);
        component.Create();
        component.RefreshShown();
        return component;
    }

    public T GetOrAdd<T>()
        where T : Component, new() => Get<T>() ?? Add<T>();

    /// <summary>
    /// A living copy under <paramref name="parent"/> with the same local placement. Its creation hooks run inside this
    /// call.
    /// </summary>
    public SceneObject Clone(SceneObject? parent = null)
    {
        var copy = new Cloner().Copy(this);
        copy.Attach(parent.OrNull(), Lifecycle.Alive);
        copy.RefreshActive();
        return copy;
    }

    /// <summary>Takes effect at the end of the frame; until then the object counts as present.</summary>
    public void Destroy()
    {
        if (Lifecycle != Lifecycle.Alive)
            return;
        Lifecycle = Lifecycle.PendingDestroy;
        Client.Current.World.Doom(this);
    }

    /// <summary>After so many scaled seconds, whether it is active meanwhile or not.</summary>
    public void DestroyAfter(float seconds) => Client.Current.World.DoomAt(this, Client.Current.Clock.Now + seconds);

    public void DestroyNow()
    {
        if (Lifecycle >= Lifecycle.Dying)
            return;
        Die();
        Detach();
        MarkDestroyed();
    }

    public override string ToString() => $"\"{Path}\" #{InstanceId}";

    internal void Hold(Component component)
    {
        component.Owner = this;
        component.Lifecycle = Lifecycle == Lifecycle.PendingDestroy ? Lifecycle.Alive : Lifecycle;
        components.Add(component);
    }

    internal void RemoveNow(Component component)
    {
        component.Die();
        component.Lifecycle = Lifecycle.Destroyed;
        components.Remove(component);
    }

    private void Attach(SceneObject? parent, Lifecycle? newLife = null)
    {
        if (newLife is { } life)
            SetLife(life);
        Parent = parent;
        if (parent != null)
            parent.children.Add(this);
        else if (Lifecycle != Lifecycle.Template)
            Client.Current.World.Roots.Add(this);
    }

    private void Detach()
    {
        if (Parent != null)
            Parent.children.Remove(this);
        else if (Lifecycle != Lifecycle.Template)
            Client.Current.World.Roots.Remove(this);
    }

    private void SetLife(Lifecycle life)
    {
        Lifecycle = life;
        foreach (var component in components)
            component.Lifecycle = life;
        foreach (var child in children)
            child.SetLife(life);
    }

    // All flags first, then all creation hooks, then the rest: a hook finds the whole tree in its new state.
    private void RefreshActive()
    {
        if (ActiveInTree == IsActiveByTree)
            return;
        SpreadActive();
        if (ActiveInTree)
            Walk(static component => component.Create());
        Walk(static component => component.RefreshShown());
    }

    private void SpreadActive()
    {
        ActiveInTree = IsActiveByTree;
        foreach (var child in children)
            child.SpreadActive();
    }

    private void Walk(Action<Component> visit)
    {
        for (int i = 0; i < components.Count; i++)
            visit(components[i]);
        for (int i = 0; i < children.Count; i++)
        {
            var child = children[i];
            child.Walk(visit);

            // A hook has moved or destroyed children. Visiting twice does no harm, skipping one would.
            if (i >= children.Count || children[i] != child)
                i = -1;
        }
    }

    private void Die()
    {
        Lifecycle = Lifecycle.Dying;
        DieBelow();
        for (int i = 0; i < components.Count; i++)
            components[i].Die();
        DieBelow();
    }

    // Last hooks may add children, which have to go as well.
    private void DieBelow()
    {
        while (children.FindLast(static child => child.Lifecycle < Lifecycle.Dying) is { } child)
            child.Die();
    }

    private void MarkDestroyed()
    {
        Lifecycle = Lifecycle.Destroyed;
        ActiveInTree = false;
        for (int i = 0; i < components.Count; i++)
        {
            components[i].Die();
            components[i].Lifecycle = Lifecycle.Destroyed;
        }

        for (int i = 0; i < children.Count; i++)
            children[i].MarkDestroyed();
    }
}
