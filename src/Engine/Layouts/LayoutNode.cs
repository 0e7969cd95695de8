using System.Xml;
using System.Xml.Linq;

namespace Orvane.Engine;

/// <summary>A line of a layout, which is named by its asset path.</summary>
public readonly record struct LayoutLocation(string Layout, int Line)
{
    public override string ToString() => $"{Layout}({Line})";
}

/// <summary>The ids of one file. Those of a template placed by <c>use</c> are reached as "#useId/innerId".</summary>
internal sealed class LayoutScope
{
    public Dictionary<string, LayoutNode> Nodes { get; } = [];

    public LayoutNode? Find(string path)
    {
        string[] parts = path.Split('/', 2);
        var node = Nodes.GetValueOrDefault(parts[0]);
        return parts.Length == 1 ? node : node?.Inner?.Find(parts[1]);
    }
}

/// <summary>
/// An attribute keeps the file it was written in, since that is where its "#id" and its errors belong.
/// </summary>
public sealed record LayoutAttribute(string Name, string Value, LayoutLocation Place)
{
    internal LayoutScope Scope { get; init; } = null!;
}

/// <summary>
/// An element of a layout. Whoever understands an attribute takes it away; one that is left over is an error.
/// </summary>
public sealed class LayoutNode
{
    private readonly List<LayoutAttribute> attributes = [];

    private LayoutNode(string name, LayoutLocation place, LayoutScope scope) =>
        (Name, Place, Scope) = (name, place, scope);

    public string Name { get; internal set; }

    public LayoutLocation Place { get; }

    /// <summary>What has not been taken yet.</summary>
    public IReadOnlyList<LayoutAttribute> Attributes => attributes;

    /// <summary>Built after the element's shorthand has run, so the shorthand may add, wrap and reorder them.</summary>
    public List<LayoutNode> Children { get; } = [];

    /// <summary>The object or component made from this element; for use in <see cref="LayoutElement.Later"/>.</summary>
    public EngineObject? Made { get; internal set; }

    /// <summary>Components are capitalised, but for a few scripts whose classes are not.</summary>
    internal bool IsComponent => char.IsUpper(Name[0]) || LayoutTypes.IsLowerCaseComponent(Name);

    internal LayoutScope Scope { get; }

    internal LayoutScope? Inner { get; set; }

    public bool Has(string name) => Find(name) != null;

    public string? Peek(string name) => Find(name)?.Value;

    public LayoutAttribute? Take(string name)
    {
        var attribute = Find(name);
        attributes.RemoveAll(other => other.Name == name);
        return attribute;
    }

    public LayoutNode Set(string name, string value) => Set(new LayoutAttribute(name, value, Place) { Scope = Scope });

    public LayoutNode Set(LayoutAttribute attribute)
    {
        Take(attribute.Name);
        attributes.Add(attribute);
        return this;
    }

    /// <summary>Gives the attribute this value unless the layout has given it one.</summary>
    public LayoutNode Default(string name, string value) => Has(name) ? this : Set(name, value);

    /// <summary>Hands an attribute, if it is there, to another element or to this one under another name.</summary>
    public LayoutNode Move(string name, LayoutNode to, string? newName = null)
    {
        if (Take(name) is { } attribute)
            to.Set(attribute with { Name = newName ?? name });
        return this;
    }

    /// <summary>Adds an element as if the layout had it: last, or at that index.</summary>
    public LayoutNode AddChild(string name, int? index = null)
    {
        var child = new LayoutNode(name, Place, Scope);
        Children.Insert(index ?? Children.Count, child);
        return child;
    }

    internal static LayoutNode From(XElement element, string layout, LayoutScope scope)
    {
        var node = new LayoutNode(element.Name.LocalName, PlaceOf(element, layout), scope);
        foreach (var attribute in element.Attributes())
        {
            node.attributes.Add(
                new LayoutAttribute(attribute.Name.LocalName, attribute.Value, PlaceOf(attribute, layout))
                {
                    Scope = scope,
                }
            );
        }
        foreach (var child in element.Elements())
            node.Children.Add(From(child, layout, scope));
        return node;
    }

    private static LayoutLocation PlaceOf(IXmlLineInfo part, string layout) => new(layout, part.LineNumber);

    private LayoutAttribute? Find(string name) => attributes.Find(attribute => attribute.Name == name);
}
