using System.Xml;
using System.Xml.Linq;

namespace Orvane.Engine;

/// <summary>
/// Turns a layout's text into one tree of elements, with its base and the templates that it uses put in.
/// </summary>
internal sealed class LayoutExpander(Action<LayoutLocation, string> fail)
{
    private const string BaseFolder = Scenes.Folder + "bases/";

    private readonly List<string> reading = [];

    public LayoutNode? Expand(string path, byte[] bytes, LayoutScope scope)
    {
        LayoutNode root;
        try
        {
            root = LayoutNode.From(XElement.Load(new MemoryStream(bytes), LoadOptions.SetLineInfo), path, scope);
        }
        catch (XmlException broken)
        {
            fail(new LayoutLocation(path, broken.LineNumber), broken.Message);
            return null;
        }

        reading.Add(path);
        var expanded = ExpandNode(root);
        reading.RemoveAt(reading.Count - 1);
        return expanded;
    }

    private LayoutNode? ExpandNode(LayoutNode node, bool isField = false)
    {
        var placed = node;
        if (node.Name == "use")
        {
            var inner = new LayoutScope();
            placed = Include(node, node.Take("template")?.Value ?? "", inner);

            // A template that is itself a use passes on the ids of the one that it varies.
            foreach (var (name, part) in placed?.Inner?.Nodes ?? [])
                inner.Nodes.TryAdd(name, part);
            placed?.Inner = inner;
        }
        else if (node.Name == "scene" && node.Take("base") is { } basis)
        {
            // A scene and its base share their ids: the base is there to be referred to.
            placed = Include(node, BaseFolder + basis.Value, node.Scope);
        }

        if (placed == null)
            return null;
        if (node.Take("id") is { } id)
        {
            if (!node.Scope.Nodes.TryAdd(id.Value, placed) && node.Scope.Nodes[id.Value] != placed)
                fail(id.Place, $"The id \"{id.Value}\" is used twice");
            if (!node.Has("name") && !placed.IsComponent && !isField && node.Name is not ("entry" or "scene"))
                node.Set("name", id.Value);
        }

        MergeInto(placed, node, node.Name == "use" ? placed.Inner! : node.Scope);
        return placed;
    }

    private void MergeInto(LayoutNode target, LayoutNode source, LayoutScope ids)
    {
        foreach (var attribute in source.Attributes.ToArray())
            target.Set(attribute);
        var children = source.Children.ToArray();
        source.Children.Clear();
        foreach (var child in children)
        {
            if (child.Name == "change")
                Change(child, ids);
            else if (ExpandNode(child, target.IsComponent) is { } expanded)
                target.Children.Add(expanded);
        }
    }

    private void Change(LayoutNode change, LayoutScope ids)
    {
        string of = change.Take("of")?.Value ?? "";
        if (of.StartsWith('#') && ids.Find(of[1..]) is { } target)
        {
            MergeInto(target, change, ids);
        }
        else
        {
            fail(
                change.Place,
                $"There is no \"{of}\" to change: write of=\"#id\" with an id of the base or the used template"
            );
        }
    }

    private LayoutNode? Include(LayoutNode node, string path, LayoutScope scope)
    {
        if (reading.Contains(path))
            fail(node.Place, $"\"{path}\" is placed inside itself");
        else if (Assets.FindBundle(path, typeof(SceneObject))?.ReadLayout(path) is { } bytes)
            return Expand(path, bytes, scope);
        else
            fail(node.Place, $"There is no layout \"{path}\" in the bundles that are open by then");
        return null;
    }
}
