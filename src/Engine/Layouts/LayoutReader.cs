namespace Orvane.Engine;

/// <summary>
/// Builds a template from a layout. What is wrong is reported with its place and left out; the rest is built.
/// </summary>
internal sealed class LayoutReader
{
    private readonly LayoutChecks checks = LayoutChecks.Current;
    private readonly Queue<(LayoutLocation Place, Action Action)> later = new();
    private readonly List<(Type For, LayoutNode Node)> defaults = [];

    public static void ReadInto(SceneObject root, string path, byte[] bytes)
    {
        var reader = new LayoutReader();
        if (new LayoutExpander(reader.Fail).Expand(path, bytes, new LayoutScope()) is not { } node)
            return;
        if (node.IsComponent)
        {
            reader.Fail(node.Place, "A layout begins with an object, not with a component");
            return;
        }

        reader.BuildObject(node, root);
        while (reader.later.TryDequeue(out var step))
            reader.Try(step.Place, step.Action);
    }

    public void Fail(LayoutLocation place, string message) => checks.Report(place, message);

    public void Later(LayoutLocation place, Action action) => later.Enqueue((place, action));

    public bool TryRead(LayoutAttribute attribute, Type type, out object? value)
    {
        try
        {
            value = LayoutValues.Read(attribute.Value, type, attribute.Scope);
            return true;
        }
        catch (Exception wrong) when (wrong is FormatException or OverflowException)
        {
            Fail(attribute.Place, $"{attribute.Name}=\"{attribute.Value}\": {wrong.Message}");
            value = null;
            return false;
        }
    }

    public void Fill(object holder, LayoutNode node)
    {
        foreach (var field in ContentField.Of(holder.GetType()))
        {
            if (
                node.Attributes.FirstOrDefault(given =>
                    given.Name.Equals(field.Name, StringComparison.OrdinalIgnoreCase)
                ) is
                { } attribute
            )
            {
                node.Take(attribute.Name);
                SetField(holder, field, attribute);
            }
            else if (node.Children.Find(child => child.Name == field.Name) is { } nested && CanBeNested(field.Type))
            {
                node.Children.Remove(nested);
                Later(nested.Place, () => field.Set(holder, ReadNested(nested, field.Type)));
            }
            else if (checks.CheckTextKey != null && field.Mark<NeededAttribute>() != null)
            {
                Later(node.Place, () => RequireValue(holder, field, node.Place));
            }
        }
    }

    private static bool CanBeNested(Type type) => ContentField.IsRecord(type) || ContentField.ElementOf(type) != null;

    private void RequireValue(object holder, ContentField field, LayoutLocation place)
    {
        if (field.Get(holder) is null or "" or ICollection { Count: 0 })
            Fail(place, $"{holder.GetType().Name} can't work without {field.Name}");
    }

    private void SetField(object holder, ContentField field, LayoutAttribute attribute)
    {
        if (field.IsPlainValue)
            Set();
        else
            Later(attribute.Place, Set);

        void Set()
        {
            if (!TryRead(attribute, field.Type, out object? value))
                return;
            field.Set(holder, value);
            if (checks.CheckTextKey != null)
                CheckNames(field, value, attribute.Place);
        }
    }

    private void CheckNames(ContentField field, object? value, LayoutLocation place)
    {
        foreach (
            string name in (value as IEnumerable<string?> ?? [value as string])
                .OfType<string>()
                .Where(name => name != "")
        )
        {
            if (field.Mark<TextKeyAttribute>() != null)
                checks.CheckTextKey?.Invoke(place, name);
            if (field.Mark<AssetNameAttribute>() is { } mark)
                checks.CheckAssetName?.Invoke(place, name, mark.Kind);
        }
    }

    // Runs when all objects exist, so a record's references can be set before a struct is copied into its place.
    private object? ReadNested(LayoutNode node, Type type)
    {
        object? value = null;
        if (node.Take("value") is { } whole)
        {
            TryRead(whole, type, out value);
        }
        else if (ContentField.ElementOf(type) is { } elementType)
        {
            value = LayoutValues.Collect(type, node.Children.ConvertAll(entry => ReadNested(entry, elementType)));
            node.Children.Clear();
        }
        else if (ContentField.IsRecord(type))
        {
            value = Activator.CreateInstance(type, nonPublic: true)!;
            var inner = new LayoutReader();
            inner.Fill(value, node);
            while (inner.later.TryDequeue(out var step))
                Try(step.Place, step.Action);
        }

        RefuseRest(node, type.Name, alsoChildren: true);
        return value;
    }

    private void BuildObject(LayoutNode node, SceneObject made)
    {
        node.Made = made;
        made.Source = node.Place;
        var element = new LayoutElement(this, node, made);
        made.Name = element.Take("name", made.Name);
        made.Layer = element.Take("layer", made.Parent?.Layer ?? made.Layer);
        made.SetActive(element.Take("active", true));
        made.SetLocal(
            element.Take("position", Vector3.Zero),
            element.Take("rotation", Quaternion.Identity),
            element.Take("scale", Vector3.One)
        );

        if (
            LayoutTypes.Find($"{char.ToUpperInvariant(node.Name[0])}{node.Name[1..]}Shorthand", typeof(Shorthand)) is
            { } shorthand
        )
        {
            // After a mistake, what had yet to be read is no second one.
            if (
                Try(node.Place, () => ((Shorthand)Activator.CreateInstance(shorthand, nonPublic: true)!).Build(element))
            )
            {
                RefuseRest(node, $"<{node.Name}>", alsoChildren: false);
            }
        }
        else
        {
            Fail(node.Place, $"There is no element <{node.Name}>");
        }

        foreach (var child in node.Children)
        {
            if (child.Name == "defaults")
                NoteDefaults(child);
            else if (child.IsComponent)
                BuildComponent(child, made);
            else
                BuildObject(child, new SceneObject(child.Name, made));
        }
    }

    private void NoteDefaults(LayoutNode node)
    {
        string name = node.Take("for")?.Value ?? "";
        if (LayoutTypes.Find(name, typeof(Component)) is { } type)
            defaults.Add((type, node));
        else
            Fail(node.Place, $"There is no component \"{name}\" to give defaults for");
    }

    private void BuildComponent(LayoutNode node, SceneObject owner)
    {
        if (LayoutTypes.Find(node.Name, typeof(Component)) is not { IsAbstract: false } type)
        {
            Fail(node.Place, $"There is no component {node.Name}");
            return;
        }

        // The defaults given last hold, as those of a base that builds on another.
        foreach (var (_, given) in defaults.Where(entry => type.IsAssignableTo(entry.For)).Reverse())
        {
            foreach (var attribute in given.Attributes.Where(attribute => !node.Has(attribute.Name)))
                node.Set(attribute);
        }

        Try(node.Place, () =>
        {
            var component = owner.Add((Component)Activator.CreateInstance(type, nonPublic: true)!);
            node.Made = component;
            component.Enabled = new LayoutElement(this, node, owner).Take("enabled", true);
            Fill(component, node);
            RefuseRest(node, type.Name, alsoChildren: true);
        });
    }

    private void RefuseRest(LayoutNode node, string what, bool alsoChildren)
    {
        foreach (var attribute in node.Attributes)
            Fail(attribute.Place, $"{what} has no \"{attribute.Name}\"");
        foreach (var child in alsoChildren ? node.Children : [])
            Fail(child.Place, $"{what} has no <{child.Name}>");
    }

    private bool Try(LayoutLocation place, Action action)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception failure)
        {
            Fail(place, failure is FormatException ? failure.Message : failure.ToString());
            return false;
        }
    }
}
