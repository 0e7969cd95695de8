namespace Orvane.Engine;

/// <summary>
/// Builds a template from a layout. Everything that is wrong is reported as an error with file and line, and left out.
/// The rest is built.
/// </summary>
internal sealed class LayoutReader
{
    private readonly LayoutChecks checks = LayoutChecks.Current;
    private readonly Queue<(LayoutLocation Place, Action Action)> actionsWhenBuilt = new();

    // Attributes that a "defaults" element gives to all components of a class.
    private readonly List<(Type ComponentType, LayoutNode Node)> defaults = [];

    private bool ChecksEverything => checks.CheckTextKey != null;

    /// <summary>Builds the layout into an empty template.</summary>
    public static void ReadInto(SceneObject root, string path, byte[] bytes)
    {
        var reader = new LayoutReader();
        var rootNode = new LayoutExpander(reader.ReportError).Expand(path, bytes, new LayoutScope());
        if (rootNode == null)
            return;
        if (rootNode.IsComponent)
        {
            reader.ReportError(rootNode.Place, "A layout begins with an object, not with a component");
            return;
        }

        reader.BuildObject(rootNode, root);
        while (reader.actionsWhenBuilt.TryDequeue(out var next))
            reader.Try(next.Place, next.Action);
    }

    public void ReportError(LayoutLocation place, string message) => checks.Report(place, message);

    /// <summary>Runs an action when all objects of the layout exist, so that it can refer to any of them.</summary>
    /// <param name="place">File and line for errors.</param>
    public void RunWhenBuilt(LayoutLocation place, Action action) => actionsWhenBuilt.Enqueue((place, action));

    /// <summary>
    /// Converts the value of an attribute. Reports an error and returns false if that is not possible.
    /// </summary>
    public bool TryRead(LayoutAttribute attribute, Type type, out object? value)
    {
        try
        {
            value = LayoutValues.Read(attribute.Value, type, attribute.Scope);
            return true;
        }
        catch (Exception failure) when (failure is FormatException or OverflowException)
        {
            ReportError(attribute.Place, $"{attribute.Name}=\"{attribute.Value}\": {failure.Message}");
            value = null;
            return false;
        }
    }

    /// <summary>
    /// Sets the content fields of a component or record from the attributes and child elements with the same names, and
    /// removes these from the element.
    /// </summary>
    public void Fill(object holder, LayoutNode node)
    {
        foreach (var field in ContentField.Of(holder.GetType()))
        {
            var attribute = node.Take(field.Name, StringComparison.OrdinalIgnoreCase);
            if (attribute != null)
            {
                SetField(holder, field, attribute);
                continue;
            }

            bool isNested = node.Children.Count > 0 && TakeNestedValue(holder, field, node);
            bool isNeeded = !isNested && ChecksEverything && field.Mark<NeededAttribute>() != null;
            if (isNeeded)
                RequireValue(holder, field, node.Place);
        }
    }

    /// <summary>
    /// Sets a field from the child element with its name, and removes the element. Returns false if there is none.
    /// </summary>
    private bool TakeNestedValue(object holder, ContentField field, LayoutNode node)
    {
        var nestedNode = node.Children.Find(child => child.Name == field.Name);
        if (nestedNode == null || !CanBeNested(field.Type))
            return false;

        node.Children.Remove(nestedNode);
        RunWhenBuilt(nestedNode.Place, () => field.Set(holder, ReadNested(nestedNode, field.Type)));
        return true;
    }

    private static bool CanBeNested(Type type) => ContentField.IsRecord(type) || ContentField.ElementOf(type) != null;

    /// <summary>
    /// Reports an error if a needed field is still empty when the layout is built. A shorthand may set it without an
    /// attribute.
    /// </summary>
    private void RequireValue(object holder, ContentField field, LayoutLocation place)
    {
        RunWhenBuilt(place, ReportIfEmpty);

        void ReportIfEmpty()
        {
            if (field.Get(holder) is null or "" or ICollection { Count: 0 })
                ReportError(place, $"{holder.GetType().Name} can't work without {field.Name}");
        }
    }

    /// <summary>
    /// Sets a field from an attribute: at once, or when all objects exist if the field can refer to one.
    /// </summary>
    private void SetField(object holder, ContentField field, LayoutAttribute attribute)
    {
        if (field.IsPlainValue)
            SetFieldNow(holder, field, attribute);
        else
            RunWhenBuilt(attribute.Place, () => SetFieldNow(holder, field, attribute));
    }

    private void SetFieldNow(object holder, ContentField field, LayoutAttribute attribute)
    {
        if (!TryRead(attribute, field.Type, out object? value))
            return;
        field.Set(holder, value);
        if (ChecksEverything)
            CheckNames(field, value, attribute.Place);
    }

    /// <summary>Checks that the text keys or assets which a field names exist.</summary>
    private void CheckNames(ContentField field, object? value, LayoutLocation place)
    {
        bool isTextKey = field.Mark<TextKeyAttribute>() != null;
        var assetKind = field.Mark<AssetNameAttribute>()?.Kind;
        var names = value as IEnumerable<string?> ?? [value as string];
        foreach (string? name in names)
        {
            if (string.IsNullOrEmpty(name))
                continue;
            if (isTextKey)
                checks.CheckTextKey?.Invoke(place, name);
            if (assetKind != null)
                checks.CheckAssetName?.Invoke(place, name, assetKind);
        }
    }

    /// <summary>
    /// Reads the value of a field that is written as a child element: a record, or a list with an element for each
    /// item. All objects of the layout must exist already.
    /// </summary>
    private object? ReadNested(LayoutNode node, Type type)
    {
        object? value = null;
        var valueAttribute = node.Take("value");
        if (valueAttribute != null)
            TryRead(valueAttribute, type, out value);
        else if (ContentField.ElementOf(type) is { } itemType)
            value = ReadNestedItems(node, type, itemType);
        else if (ContentField.IsRecord(type))
            value = ReadNestedRecord(node, type);

        ReportUnknownParts(node, type.Name, alsoChildren: true);
        return value;
    }

    private IList ReadNestedItems(LayoutNode node, Type listType, Type itemType)
    {
        var items = node.Children.ConvertAll(child => ReadNested(child, itemType));
        node.Children.Clear();
        return LayoutValues.CreateList(listType, items);
    }

    private object ReadNestedRecord(LayoutNode node, Type type)
    {
        // The fields are set at once, because a struct is copied when the caller uses the result.
        object record = Activator.CreateInstance(type, nonPublic: true)!;
        var reader = new LayoutReader();
        reader.Fill(record, node);
        while (reader.actionsWhenBuilt.TryDequeue(out var next))
            Try(next.Place, next.Action);
        return record;
    }

    /// <summary>Builds an object with its components and children.</summary>
    private void BuildObject(LayoutNode node, SceneObject sceneObject)
    {
        node.Made = sceneObject;
        sceneObject.Source = node.Place;
        var element = new LayoutElement(this, node, sceneObject);
        ApplyObjectAttributes(element);
        RunShorthand(element);
        foreach (var child in node.Children)
        {
            if (child.Name == "defaults")
                AddDefaults(child);
            else if (child.IsComponent)
                BuildComponent(child, sceneObject);
            else
                BuildObject(child, new SceneObject(child.Name, sceneObject));
        }
    }

    /// <summary>Handles the attributes that every object can have.</summary>
    private static void ApplyObjectAttributes(LayoutElement element)
    {
        var sceneObject = element.Object;
        sceneObject.Name = element.Take("name", sceneObject.Name);
        sceneObject.Layer = element.Take("layer", sceneObject.Parent?.Layer ?? sceneObject.Layer);
        sceneObject.SetActive(element.Take("active", otherwise: true));
        sceneObject.SetLocal(
            position: element.Take("position", Vector3.Zero),
            rotation: element.Take("rotation", Quaternion.Identity),
            scale: element.Take("scale", Vector3.One)
        );
    }

    /// <summary>Runs the <see cref="Shorthand"/> class that belongs to the element's name.</summary>
    private void RunShorthand(LayoutElement element)
    {
        var node = element.Node;
        string typeName = $"{char.ToUpperInvariant(node.Name[0])}{node.Name[1..]}Shorthand";
        var type = LayoutTypes.Find(typeName, typeof(Shorthand));
        if (type == null)
        {
            ReportError(node.Place, $"There is no element <{node.Name}>");
            return;
        }

        bool isBuilt = Try(node.Place, () =>
        {
            var shorthand = (Shorthand)Activator.CreateInstance(type, nonPublic: true)!;
            shorthand.Build(element);
        });

        // After an error, the shorthand has not read all attributes. They are not wrong, so they are not reported.
        if (isBuilt)
            ReportUnknownParts(node, $"<{node.Name}>", alsoChildren: false);
    }

    private void AddDefaults(LayoutNode node)
    {
        string typeName = node.Take("for")?.Value ?? "";
        var type = LayoutTypes.Find(typeName, typeof(Component));
        if (type != null)
            defaults.Add((type, node));
        else
            ReportError(node.Place, $"There is no component \"{typeName}\" to give defaults for");
    }

    /// <summary>Adds the component that an element describes.</summary>
    private void BuildComponent(LayoutNode node, SceneObject owner)
    {
        var type = LayoutTypes.Find(node.Name, typeof(Component));
        if (type == null || type.IsAbstract)
        {
            ReportError(node.Place, $"There is no component {node.Name}");
            return;
        }

        ApplyDefaults(node, type);
        Try(node.Place, () =>
        {
            var component = owner.Add((Component)Activator.CreateInstance(type, nonPublic: true)!);
            node.Made = component;
            component.Enabled = new LayoutElement(this, node, owner).Take("enabled", otherwise: true);
            Fill(component, node);
            ReportUnknownParts(node, type.Name, alsoChildren: true);
        });
    }

    /// <summary>Adds the default attributes for a component class, unless the element has its own.</summary>
    private void ApplyDefaults(LayoutNode node, Type type)
    {
        // Later defaults win over earlier ones, so they are applied first. A base layout can then change those of its
        // own base.
        for (int i = defaults.Count - 1; i >= 0; i--)
        {
            if (!type.IsAssignableTo(defaults[i].ComponentType))
                continue;
            foreach (var attribute in defaults[i].Node.Attributes)
            {
                if (!node.Has(attribute.Name))
                    node.Set(attribute);
            }
        }
    }

    /// <summary>Reports all attributes that nothing has handled, and child elements if wanted.</summary>
    private void ReportUnknownParts(LayoutNode node, string what, bool alsoChildren)
    {
        foreach (var attribute in node.Attributes)
            ReportError(attribute.Place, $"{what} has no \"{attribute.Name}\"");
        if (!alsoChildren)
            return;
        foreach (var child in node.Children)
            ReportError(child.Place, $"{what} has no <{child.Name}>");
    }

    /// <summary>Runs an action. Reports its exception as an error and returns false, if it throws one.</summary>
    private bool Try(LayoutLocation place, Action action)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception failure)
        {
            // A FormatException describes a mistake in the layout. All others are faults of the program, and need their
            // stack trace.
            ReportError(place, failure is FormatException ? failure.Message : failure.ToString());
            return false;
        }
    }
}
