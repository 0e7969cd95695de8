using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>
/// Lists the client's shown components of one class, in the order in which they were shown. The engine goes through
/// these lists in every frame instead of searching all objects.
/// </summary>
public sealed class ComponentRegistry<T>
    where T : Component
{
    private const int MinCountToCleanUp = 256;

    // Hidden components stay in the list until it is read the next time.
    private readonly HashSet<T> listed = [];
    private List<T> components = [];
    private int hiddenCount;
    private int countAfterCleanup;

    public ComponentRegistry() => Scenes.Unloaded += CleanUpCopy;

    /// <summary>
    /// The shown components. A loop that runs hooks must still check <see cref="Component.IsShown"/>, because a hook
    /// can hide components that come later in the list.
    /// </summary>
    public static ReadOnlySpan<T> Shown
    {
        get
        {
            var registry = Client.State<ComponentRegistry<T>>();
            if (registry.hiddenCount > 0)
                registry.CleanUp();
            return CollectionsMarshal.AsSpan(registry.components);
        }
    }

    /// <summary>Adds a component that is now shown.</summary>
    internal static void Add(T component)
    {
        var registry = Client.State<ComponentRegistry<T>>();

        // Some lists are only read when the game is drawn. Without a window, as in tests, they would grow for ever.
        int count = registry.components.Count;
        bool hasManyHidden = registry.hiddenCount > Math.Max(MinCountToCleanUp, count);
        bool hasGrownMuch = count > 2 * Math.Max(MinCountToCleanUp, registry.countAfterCleanup);
        if (hasManyHidden || hasGrownMuch)
            registry.CleanUpCopy();

        if (registry.listed.Add(component))
            registry.components.Add(component);
    }

    /// <summary>
    /// Must be called for each component that is hidden, so that it is removed before the list is read.
    /// </summary>
    internal static void CountHidden() => Client.State<ComponentRegistry<T>>().hiddenCount++;

    /// <summary>
    /// Like <see cref="CleanUp"/>, but leaves the old list as it is, because a loop may be going through it.
    /// </summary>
    private void CleanUpCopy()
    {
        components = [.. components];
        CleanUp();
    }

    /// <summary>Removes hidden components from the list.</summary>
    private void CleanUp()
    {
        int keptCount = 0;
        for (int i = 0; i < components.Count; i++)
        {
            var component = components[i];
            if (component.IsShown)
            {
                components[keptCount] = component;
                keptCount++;
            }
            else
            {
                listed.Remove(component);
            }
        }

        components.RemoveRange(keptCount, components.Count - keptCount);
        hiddenCount = 0;
        countAfterCleanup = keptCount;
    }
}

/// <summary>A component that is in the <see cref="ComponentRegistry{T}"/> of its class while it is shown.</summary>
public abstract class RegisteredComponent<T> : Component
    where T : RegisteredComponent<T>
{
    protected override void OnShown()
    {
        base.OnShown();
        ComponentRegistry<T>.Add((T)this);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        ComponentRegistry<T>.CountHidden();
    }
}
