namespace Orvane.Engine;

/// <summary>
/// Copies an object with its components and children. References between copied objects lead to their copies, and all
/// other references stay the same.
/// </summary>
internal sealed class Cloner
{
    private readonly Dictionary<EngineObject, EngineObject> copies = [];
    private readonly List<(Component From, Component To)> components = [];

    /// <summary>
    /// Returns a copy that is still a template, so that no hook runs before the copy is complete. The caller brings it
    /// to life.
    /// </summary>
    public SceneObject Copy(SceneObject root)
    {
        var copy = CopyTree(root, parent: null);

        // Fields come last, because they can refer to any object of the tree, and all copies exist by now.
        foreach (var (from, to) in components)
            CopyFields(from, to);
        return copy;
    }

    /// <summary>Copies an object with its children and components, but not yet the fields of the components.</summary>
    private SceneObject CopyTree(SceneObject from, SceneObject? parent)
    {
        var to = new SceneObject(from.Name, parent, Lifecycle.Template) { Layer = from.Layer, Source = from.Source };
        to.SetActive(from.Active);
        to.SetLocal(from.LocalPosition, from.LocalRotation, from.LocalScale);
        copies[from] = to;

        foreach (var component in from.Components)
        {
            var copy = (Component)Activator.CreateInstance(component.GetType(), nonPublic: true)!;
            to.AddToList(copy);
            copy.Enabled = component.Enabled;
            copies[component] = copy;
            components.Add((component, copy));
        }

        foreach (var child in from.ChildSpan)
            CopyTree(child, to);
        return to;
    }

    private void CopyFields(object from, object to)
    {
        foreach (var field in ContentField.Of(from.GetType()))
        {
            object? value = field.Get(from);
            field.Set(to, field.IsPlainValue ? value : CopyValue(value));
        }
    }

    /// <summary>Returns the value that a field of the copy gets.</summary>
    private object? CopyValue(object? value)
    {
        switch (value)
        {
            case EngineObject reference:
                return copies.GetValueOrDefault(reference, reference);
            case Callback callback:
                return callback.WithReplacedObjects(copies);
            case IList list:
                return CopyList(list);
            case not null when ContentField.IsRecord(value.GetType()):
                object record = Activator.CreateInstance(value.GetType(), nonPublic: true)!;
                CopyFields(value, record);
                return record;
            default:
                return value;
        }
    }

    private IList CopyList(IList from)
    {
        if (from is Array array)
            return CopyArray(array);

        var list = (IList)Activator.CreateInstance(from.GetType())!;
        foreach (object? item in from)
            list.Add(CopyValue(item));
        return list;
    }

    private IList CopyArray(Array from)
    {
        IList copy = (Array)from.Clone();
        if (ContentField.IsPlain(from.GetType().GetElementType()!))
            return copy;

        for (int i = 0; i < copy.Count; i++)
            copy[i] = CopyValue(copy[i]);
        return copy;
    }
}
