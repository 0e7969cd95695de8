namespace Orvane.Engine;

/// <summary>Copies one tree. References into the tree lead into the copy, references to anything else stay.</summary>
internal sealed class Cloner
{
    private readonly Dictionary<EngineObject, EngineObject> copies = [];
    private readonly List<(Component From, Component To)> components = [];

    /// <summary>The copy is a template still, so that no hook sees it half made.</summary>
    public SceneObject Copy(SceneObject root)
    {
        var copy = CopyTree(root, null);
        foreach (var (from, to) in components)
            CopyFields(from, to);
        return copy;
    }

    private SceneObject CopyTree(SceneObject from, SceneObject? parent)
    {
        var to = new SceneObject(from.Name, parent, Lifecycle.Template) { Layer = from.Layer, Source = from.Source };
        to.SetActive(from.Active);
        to.SetLocal(from.LocalPosition, from.LocalRotation, from.LocalScale);
        copies[from] = to;
        foreach (var component in from.Components)
        {
            var copy = (Component)Activator.CreateInstance(component.GetType(), nonPublic: true)!;
            to.Hold(copy);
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
            field.Set(to, field.IsPlainValue ? field.Get(from) : CopyValue(field.Get(from)));
    }

    private object? CopyValue(object? value)
    {
        switch (value)
        {
            case EngineObject reference:
                return copies.GetValueOrDefault(reference, reference);
            case Callback callback:
                return callback.Repointed(part => part is EngineObject ? CopyValue(part) : part);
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
        {
            IList copy = (Array)array.Clone();
            if (!ContentField.IsPlain(array.GetType().GetElementType()!))
            {
                for (int i = 0; i < copy.Count; i++)
                    copy[i] = CopyValue(copy[i]);
            }

            return copy;
        }

        var list = (IList)Activator.CreateInstance(from.GetType())!;
        foreach (object? item in from)
            list.Add(CopyValue(item));
        return list;
    }
}
