namespace Orvane.Engine;

public sealed partial class SceneObject
{
    /// <summary>The first such component on this object.</summary>
    public T? Get<T>()
        where T : class
    {
        foreach (var component in components)
        {
            if (component is T found && component.Lifecycle != Lifecycle.Destroyed)
                return found;
        }

        return null;
    }

    /// <summary>
    /// The first such component on this object or below it. Inactive objects below are passed over unless asked for.
    /// </summary>
    public T? Find<T>(bool alsoInactive = false)
        where T : class
    {
        if (Get<T>() is { } own)
            return own;
        foreach (var child in children)
        {
            if ((alsoInactive || child.Active) && child.Find<T>(alsoInactive) is { } found)
                return found;
        }

        return null;
    }

    /// <summary>The first such component on this object or above it.</summary>
    public T? FindAbove<T>()
        where T : class => Get<T>() ?? Parent?.FindAbove<T>();

    public List<T> FindAll<T>(bool alsoInactive = false)
        where T : class
    {
        var found = new List<T>();
        FindAll(found, alsoInactive);
        return found;
    }

    /// <summary>Adds them to a list that the caller keeps, in the tree's order.</summary>
    public void FindAll<T>(List<T> found, bool alsoInactive = false)
        where T : class
    {
        foreach (var component in components)
        {
            if (component is T match && component.Lifecycle != Lifecycle.Destroyed)
                found.Add(match);
        }

        foreach (var child in children)
        {
            if (alsoInactive || child.Active)
                child.FindAll(found, alsoInactive);
        }
    }

    public SceneObject? FindChild(string name)
    {
        foreach (var child in children)
        {
            if (child.Name == name)
                return child;
        }

        return null;
    }

    /// <summary>The first object of that name at any depth below this one, inactive or not.</summary>
    public SceneObject? FindDescendant(string name)
    {
        foreach (var child in children)
        {
            if ((child.Name == name ? child : child.FindDescendant(name)) is { } found)
                return found;
        }

        return null;
    }
}
