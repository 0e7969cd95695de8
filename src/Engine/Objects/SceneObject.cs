using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>
/// An object of the scene: it has a name, a place in the tree of objects, a position, and components that do the work.
/// </summary>
public sealed partial class SceneObject : EngineObject
{
    private readonly List<SceneObject> children = [];
    private readonly List<Component> components = [];

    /// <summary>
    /// Creates an active object without components. It is a root if it gets no parent, and a template if its parent is
    /// one.
    /// </summary>
    public SceneObject(string name, SceneObject? parent = null)
        : this(name, parent.OrNull(), parent?.Lifecycle == Lifecycle.Template ? Lifecycle.Template : Lifecycle.Alive)
    { }

    internal SceneObject(string name, SceneObject? parent, Lifecycle lifecycle)
    {
        Name = name;
        Lifecycle = lifecycle;
        Attach(parent);
        ActiveInTree = ShouldBeActiveInTree;
    }

    public string Name { get; set; }

    /// <summary>Name of the render layer. Each camera draws only some layers.</summary>
    public string Layer { get; set; } = "Default";

    public SceneObject? Parent { get; private set; }

    /// <summary>
    /// The list of children itself, not a copy. Copy it before a loop that adds or moves children or destroys them at
    /// once.
    /// </summary>
    public ReadOnlySpan<SceneObject> ChildSpan => CollectionsMarshal.AsSpan(children);

    public IReadOnlyList<SceneObject> Children => children;

    public ReadOnlySpan<Component> Components => CollectionsMarshal.AsSpan(components);

    /// <summary>
    /// Whether the object itself is switched on. It can still be hidden because a parent is inactive: see
    /// <see cref="ActiveInTree"/>.
    /// </summary>
    public bool Active { get; private set; } = true;

    /// <summary>True if the object and all its parents are active. Always false for a template.</summary>
    public bool ActiveInTree { get; private set; }

    /// <summary>True if the object or one of its parents will be destroyed at the end of this frame.</summary>
    public bool IsPendingDestroy => Lifecycle >= Lifecycle.PendingDestroy || Parent is { IsPendingDestroy: true };

    /// <summary>Layout file and line that describe this object, or null if code has created it.</summary>
    public LayoutLocation? Source { get; internal set; }

    /// <summary>Names of all parents and of the object, separated by "/".</summary>
    public string Path => Parent == null ? Name : $"{Parent.Path}/{Name}";

    /// <summary>True for a root that stays when another scene is loaded.</summary>
    internal bool IsKept { get; private set; }

    private bool ShouldBeActiveInTree
    {
        get
        {
            bool isAlive = Lifecycle is Lifecycle.Alive or Lifecycle.PendingDestroy;
            return Active && isAlive && Parent is not { ActiveInTree: false };
        }
    }

    /// <summary>Creates an empty template, for templates that are built by code instead of a layout.</summary>
    public static SceneObject NewTemplate(string name) => new(name, parent: null, Lifecycle.Template);

    public void SetActive(bool active)
    {
        if (active == Active)
            return;
        Active = active;
        RefreshActive();
    }

    /// <summary>Sets the render layer of this object and of everything below it.</summary>
    public void SetLayerOfTree(string layer)
    {
        Layer = layer;
        foreach (var child in children)
            child.SetLayerOfTree(layer);
    }

    /// <summary>
    /// Makes this object the last child of another one, or a root if <paramref name="parent"/> is
    /// null.
    /// </summary>
    /// <param name="keepWorldPlacement">
    /// True to leave the object where it is in the world. Otherwise its local position stays the same, so that it moves
    /// to the new parent.
    /// </param>
    public void SetParent(SceneObject? parent, bool keepWorldPlacement = false)
    {
        parent = parent.OrNull();
        if (parent == Parent || Lifecycle >= Lifecycle.Dying)
            return;
        if (parent != null && parent.IsInside(this))
            throw new InvalidOperationException($"{this} can't become a child of {parent}, which lies inside it");

        var worldPosition = Position;
        var worldRotation = Rotation;
        var worldScale = WorldScale;
        Detach();
        Attach(parent);
        MarkMoved();
        if (keepWorldPlacement)
            PlaceInWorld(worldPosition, worldRotation, worldScale);
        RefreshActive();
    }

    /// <summary>
    /// Makes this object the last child of its parent. Widgets are drawn in this order, so the last one covers the
    /// others and gets the clicks.
    /// </summary>
    public void MoveToFront()
    {
        if (Parent == null || Lifecycle >= Lifecycle.Dying || Parent.children[^1] == this)
            return;

        Detach();
        Attach(Parent);
    }

    /// <summary>Returns true if this is <paramref name="ancestor"/> itself or is somewhere below it.</summary>
    public bool IsInside(SceneObject ancestor) => this == ancestor || Parent != null && Parent.IsInside(ancestor);

    /// <summary>Makes this object a root that stays when another scene is loaded.</summary>
    public void KeepAcrossScenes()
    {
        SetParent(null, keepWorldPlacement: true);
        IsKept = true;
    }

    /// <summary>
    /// Adds a new component. If the object is active, the component's OnCreate runs inside this call.
    /// </summary>
    public T Add<T>()
        where T : Component, new() => Add(new T());

    /// <summary>
    /// Adds a component whose fields the caller has already set. If the object is active, the component's OnCreate runs
    /// inside this call.
    /// </summary>
    public T Add<T>(T component)
        where T : Component
    {
        AddToList(component);
        component.Create();
        component.RefreshShown();
        return component;
    }

    public T GetOrAdd<T>()
        where T : Component, new() => Get<T>() ?? Add<T>();

    /// <summary>
    /// Creates a living copy of this object or template, with the same local position. The OnCreate hooks of its
    /// components run inside this call.
    /// </summary>
    public SceneObject Clone(SceneObject? parent = null)
    {
        var copy = new Cloner().Copy(this);
        copy.SetLifecycleOfTree(Lifecycle.Alive);
        copy.Attach(parent.OrNull());
        copy.RefreshActive();
        return copy;
    }

    /// <summary>Destroys the object at the end of this frame. Until then it works as before.</summary>
    public void Destroy()
    {
        if (Lifecycle != Lifecycle.Alive)
            return;
        Lifecycle = Lifecycle.PendingDestroy;
        Client.Current.World.DestroyAtEndOfFrame(this);
    }

    /// <summary>Destroys the object after this many game seconds, even if it is inactive by then.</summary>
    public void DestroyAfter(float seconds)
    {
        var client = Client.Current;
        client.World.DestroyAt(this, client.Clock.Now + seconds);
    }

    /// <summary>Destroys the object with all its components and children inside this call.</summary>
    public void DestroyNow()
    {
        if (Lifecycle >= Lifecycle.Dying)
            return;
        BeginDestroy();
        Detach();
        FinishDestroy();
    }

    public override string ToString() => $"\"{Path}\" #{InstanceId}";

    /// <summary>Adds a component without running its hooks.</summary>
    internal void AddToList(Component component)
    {
        component.Owner = this;

        // Only the object waits for its end. The new component can still be removed on its own before that.
        component.Lifecycle = Lifecycle == Lifecycle.PendingDestroy ? Lifecycle.Alive : Lifecycle;
        components.Add(component);
    }

    /// <summary>Destroys one component of this object inside this call.</summary>
    internal void RemoveNow(Component component)
    {
        component.BeginDestroy();
        component.Lifecycle = Lifecycle.Destroyed;
        components.Remove(component);
    }

    /// <summary>Adds this object to the children of its new parent, or to the roots of the client.</summary>
    private void Attach(SceneObject? parent)
    {
        Parent = parent;
        if (parent != null)
            parent.children.Add(this);
        else if (Lifecycle != Lifecycle.Template)
            Client.Current.World.Roots.Add(this);
    }

    /// <summary>Removes this object from the children of its parent, or from the roots of the client.</summary>
    private void Detach()
    {
        if (Parent != null)
            Parent.children.Remove(this);
        else if (Lifecycle != Lifecycle.Template)
            Client.Current.World.Roots.Remove(this);
    }

    private void SetLifecycleOfTree(Lifecycle lifecycle)
    {
        Lifecycle = lifecycle;
        foreach (var component in components)
            component.Lifecycle = lifecycle;
        foreach (var child in children)
            child.SetLifecycleOfTree(lifecycle);
    }

    /// <summary>
    /// Updates <see cref="ActiveInTree"/> of this object and everything below it, and then runs the hooks that follow
    /// from the change. All flags are set first, so that no hook sees a tree that is only half updated.
    /// </summary>
    private void RefreshActive()
    {
        if (ActiveInTree == ShouldBeActiveInTree)
            return;
        RefreshActiveFlags();
        if (ActiveInTree)
            VisitComponents(static component => component.Create());
        VisitComponents(static component => component.RefreshShown());
    }

    private void RefreshActiveFlags()
    {
        ActiveInTree = ShouldBeActiveInTree;
        foreach (var child in children)
            child.RefreshActiveFlags();
    }

    /// <summary>
    /// Calls the action for each component of this object and of everything below it. If a hook moves or destroys
    /// children meanwhile, some components are visited again, so the action must do nothing the second time.
    /// </summary>
    private void VisitComponents(Action<Component> visit)
    {
        for (int i = 0; i < components.Count; i++)
            visit(components[i]);

        for (int i = 0; i < children.Count; i++)
        {
            var child = children[i];
            child.VisitComponents(visit);

            // If the list has changed, begin again with the first child, because another one may have been skipped.
            bool hasListChanged = i >= children.Count || children[i] != child;
            if (hasListChanged)
                i = -1;
        }
    }

    /// <summary>
    /// Runs the last hooks of all components: first of everything below this object, then of its own.
    /// </summary>
    private void BeginDestroy()
    {
        Lifecycle = Lifecycle.Dying;
        BeginDestroyOfChildren();
        for (int i = 0; i < components.Count; i++)
            components[i].BeginDestroy();

        // The last hooks may have added new children.
        BeginDestroyOfChildren();
    }

    private void BeginDestroyOfChildren()
    {
        // Searches again each time, because the last hooks of a child may add or remove others.
        while (children.FindLast(static child => child.Lifecycle < Lifecycle.Dying) is { } child)
            child.BeginDestroy();
    }

    /// <summary>Marks this object and everything below it as destroyed. No hook runs after that.</summary>
    private void FinishDestroy()
    {
        Lifecycle = Lifecycle.Destroyed;
        ActiveInTree = false;
        for (int i = 0; i < components.Count; i++)
        {
            // Only components that were added during the last hooks have not run theirs yet.
            components[i].BeginDestroy();
            components[i].Lifecycle = Lifecycle.Destroyed;
        }

        for (int i = 0; i < children.Count; i++)
            children[i].FinishDestroy();
    }
}
