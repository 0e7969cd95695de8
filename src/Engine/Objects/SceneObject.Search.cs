namespace Orvane.Engine;

// Finds components by type and objects by name.
public sealed partial class SceneObject
{
    /// <summary>Returns the first component of this type on this object, or null if there is none.</summary>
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
    /// Returns the first component of this type on this object or below it, or null if there is none.
    /// </summary>
    /// <param name="alsoInactive">False to skip inactive children and everything below them.</param>
    public T? Find<T>(bool alsoInactive = false)
        where T : class
    {
        var found = Get<T>();
        if (found != null)
            return found;

        foreach (var child in children)
        {
            if (!alsoInactive && !child.Active)
                continue;
            found = child.Find<T>(alsoInactive);
            if (found != null)
                return found;
        }

        return null;
    }

    /// <summary>
    /// Returns the first component of this type on this object or the nearest parent that has one, or null if there is
    /// none.
    /// </summary>
    public T? FindAbove<T>()
        where T : class => Get<T>() ?? Parent?.FindAbove<T>();

    /// <summary>Returns all components of this type on this object and below it.</summary>
    /// <param name="alsoInactive">False to skip inactive children and everything below them.</param>
    public List<T> FindAll<T>(bool alsoInactive = false)
        where T : class
    {
        var found = new List<T>();
        FindAll(found, alsoInactive);
        return found;
    }

    /// <summary>
    /// Adds all components of this type on this object and below it to a list. Parents come before their children.
    /// Callers that search in every frame reuse their list, so that nothing is allocated.
    /// </summary>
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

    /// <summary>Returns the first direct child with this name, or null if there is none.</summary>
    public SceneObject? FindChild(string name)
    {
        foreach (var child in children)
        {
            if (child.Name == name)
                return child;
        }

        return null;
    }

    /// <summary>
    /// Returns the first object with this name at any depth below this one, also if it is inactive, or null if there is
    /// none.
    /// </summary>
    public SceneObject? FindDescendant(string name)
    {
        foreach (var child in children)
        {
            if (child.Name == name)
                return child;
            var found = child.FindDescendant(name);
            if (found != null)
                return found;
        }

        return null;
    }
}
