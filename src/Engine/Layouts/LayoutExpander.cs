using System.Xml;
using System.Xml.Linq;

namespace Orvane.Engine;

/// <summary>
/// Reads the XML of a layout, and inserts the content of other layouts that it uses: the base of a scene, and
/// templates. The result is a single tree of elements.
/// </summary>
internal sealed class LayoutExpander(Action<LayoutLocation, string> reportError)
{
    private const string BaseFolder = Scenes.Folder + "bases/";

    // Paths of the layouts that are being read now, the innermost last.
    private readonly List<string> openLayouts = [];

    /// <summary>Returns the root element, or null if the layout cannot be read.</summary>
    public LayoutNode? Expand(string path, byte[] bytes, LayoutScope scope)
    {
        LayoutNode root;
        try
        {
            var xml = XElement.Load(new MemoryStream(bytes), LoadOptions.SetLineInfo);
            root = LayoutNode.From(xml, path, scope);
        }
        catch (XmlException failure)
        {
            reportError(new LayoutLocation(path, failure.LineNumber), failure.Message);
            return null;
        }

        openLayouts.Add(path);
        var expandedRoot = ExpandNode(root);
        openLayouts.RemoveAt(openLayouts.Count - 1);
        return expandedRoot;
    }

    /// <summary>
    /// Expands an element and everything in it. Returns null if it uses a layout that cannot be read.
    /// </summary>
    /// <param name="isField">True if the element is the value of a component's field.</param>
    private LayoutNode? ExpandNode(LayoutNode node, bool isField = false)
    {
        var result = node;
        bool usesTemplate = node.Name == "use";
        if (usesTemplate)
        {
            result = IncludeTemplate(node);
        }
        else if (node.Name == "scene")
        {
            // The scene and its base share their ids, so that the scene can refer to everything in its base.
            var baseName = node.Take("base");
            if (baseName != null)
                result = Include(node, BaseFolder + baseName.Value, node.Scope);
        }

        if (result == null)
            return null;

        var id = node.Take("id");
        if (id != null)
            RegisterId(id, node, result, isField);
        MergeInto(result, node, changeableIds: usesTemplate ? result.Inner! : node.Scope);
        return result;
    }

    /// <summary>Returns the root of the template that a "use" element names, or null after an error.</summary>
    private LayoutNode? IncludeTemplate(LayoutNode node)
    {
        var ids = new LayoutScope();
        var root = Include(node, node.Take("template")?.Value ?? "", ids);
        if (root == null)
            return null;

        // If the root of the template also uses a template, the ids of that one can be reached in the same way.
        foreach (var (id, part) in root.Inner?.Nodes ?? [])
            ids.Nodes.TryAdd(id, part);
        root.Inner = ids;
        return root;
    }

    /// <summary>Makes an element known by its id. An object without a name is also named after its id.</summary>
    private void RegisterId(LayoutAttribute id, LayoutNode node, LayoutNode result, bool isField)
    {
        bool isNew = node.Scope.Nodes.TryAdd(id.Value, result);
        if (!isNew && node.Scope.Nodes[id.Value] != result)
            reportError(id.Place, $"The id \"{id.Value}\" is used twice");

        bool isObject = !result.IsComponent && !isField && node.Name is not ("entry" or "scene");
        if (isObject && !node.Has("name"))
            node.Set("name", id.Value);
    }

    /// <summary>
    /// Adds the attributes and children of one element to another. Attributes replace those with the same name, and
    /// "change" elements change elements that already exist.
    /// </summary>
    /// <param name="changeableIds">Ids to which "change" elements can refer.</param>
    private void MergeInto(LayoutNode target, LayoutNode source, LayoutScope changeableIds)
    {
        // Both can be the same element, so the lists are copied first.
        foreach (var attribute in source.Attributes.ToArray())
            target.Set(attribute);
        var children = source.Children.ToArray();
        source.Children.Clear();
        foreach (var child in children)
        {
            if (child.Name == "change")
            {
                ApplyChange(child, changeableIds);
                continue;
            }

            var expandedChild = ExpandNode(child, isField: target.IsComponent);
            if (expandedChild != null)
                target.Children.Add(expandedChild);
        }
    }

    /// <summary>Adds the content of a "change" element to the element that it refers to.</summary>
    private void ApplyChange(LayoutNode change, LayoutScope ids)
    {
        string reference = change.Take("of")?.Value ?? "";
        var target = reference.StartsWith('#') ? ids.Find(reference[1..]) : null;
        if (target != null)
        {
            MergeInto(target, change, ids);
            return;
        }

        reportError(
            change.Place,
            $"There is no \"{reference}\" to change: write of=\"#id\" with an id of the base or the used template"
        );
    }

    /// <summary>Returns the root element of another layout, or null after an error.</summary>
    /// <param name="node">The element that uses the layout, for the error.</param>
    private LayoutNode? Include(LayoutNode node, string path, LayoutScope scope)
    {
        if (openLayouts.Contains(path))
        {
            reportError(node.Place, $"\"{path}\" is placed inside itself");
            return null;
        }

        byte[]? bytes = Assets.FindBundle(path, typeof(SceneObject))?.ReadLayout(path);
        if (bytes == null)
        {
            reportError(node.Place, $"There is no layout \"{path}\" in the bundles that are open by then");
            return null;
        }

        return Expand(path, bytes, scope);
    }
}
