using System.Xml;
using System.Xml.Linq;

namespace Orvane.Engine;

/// <summary>A line of a layout file.</summary>
/// <param name="Layout">Asset path of the layout.</param>
public readonly record struct LayoutLocation(string Layout, int Line)
{
    public override string ToString() => $"{Layout}({Line})";
}

/// <summary>The elements of one layout file that have an id.</summary>
internal sealed class LayoutScope
{
    public Dictionary<string, LayoutNode> Nodes { get; } = [];

    /// <summary>
    /// Returns the element with an id, or null if there is none. "useId/innerId" is an element of a template that this
    /// file uses.
    /// </summary>
    public LayoutNode? Find(string path)
    {
        string[] parts = path.Split('/', 2);
        var node = Nodes.GetValueOrDefault(parts[0]);
        bool isInTemplate = parts.Length > 1;
        return isInTemplate ? node?.Inner?.Find(parts[1]) : node;
    }
}

/// <summary>
/// An attribute of a layout element. It remembers its own file, because it can be moved to an element of another one.
/// Its "#id" and its errors still belong to the file in which it was written.
/// </summary>
public sealed record LayoutAttribute(string Name, string Value, LayoutLocation Place)
{
    internal LayoutScope Scope { get; init; } = null!;
}

/// <summary>
/// An element of a layout. Code that handles an attribute or child element removes it. Those that are left at the end
/// are reported as errors.
/// </summary>
public sealed class LayoutNode
{
    private readonly List<LayoutAttribute> attributes = [];

    private LayoutNode(string name, LayoutLocation place, LayoutScope scope)
    {
        Name = name;
        Place = place;
        Scope = scope;
    }

    public string Name { get; internal set; }

    /// <summary>File and line of the element.</summary>
    public LayoutLocation Place { get; }

    /// <summary>Attributes that have not been handled yet.</summary>
    public IReadOnlyList<LayoutAttribute> Attributes => attributes;

    /// <summary>
    /// Child elements that have not been handled yet. They are built after the shorthand of this element has run, so it
    /// can add, wrap and sort them.
    /// </summary>
    public List<LayoutNode> Children { get; } = [];

    /// <summary>
    /// The object or component that was built from this element. Always set within
    /// <see cref="LayoutElement.RunWhenBuilt"/>.
    /// </summary>
    public EngineObject? Made { get; internal set; }

    /// <summary>
    /// True if the element is a component, and false if it is an object. The names of component classes begin with a
    /// capital letter, except for a few.
    /// </summary>
    internal bool IsComponent => char.IsUpper(Name[0]) || LayoutTypes.IsLowerCaseComponent(Name);

    /// <summary>The ids of the element's file.</summary>
    internal LayoutScope Scope { get; }

    /// <summary>For the root of a template that was inserted here, the ids of the template. Otherwise null.</summary>
    internal LayoutScope? Inner { get; set; }

    public bool Has(string name) => Find(name) != null;

    /// <summary>Returns the value of an attribute without removing it, or null if it is missing.</summary>
    public string? Peek(string name) => Find(name)?.Value;

    /// <summary>Removes an attribute and returns it, or null if it is missing.</summary>
    public LayoutAttribute? Take(string name, StringComparison comparison = StringComparison.Ordinal)
    {
        // PERF: Each object of a layout asks for dozens of attributes, so this loop creates no delegates.
        for (int i = 0; i < attributes.Count; i++)
        {
            var attribute = attributes[i];
            if (attribute.Name.Equals(name, comparison))
            {
                attributes.RemoveAt(i);
                return attribute;
            }
        }

        return null;
    }

    /// <summary>Adds an attribute, or replaces the one with the same name.</summary>
    public LayoutNode Set(string name, string value) => Set(new LayoutAttribute(name, value, Place) { Scope = Scope });

    public LayoutNode Set(LayoutAttribute attribute)
    {
        Take(attribute.Name);
        attributes.Add(attribute);
        return this;
    }

    /// <summary>Adds an attribute, unless the element already has one with the same name.</summary>
    public LayoutNode Default(string name, string value) => Has(name) ? this : Set(name, value);

    /// <summary>Moves an attribute, if the element has it, to another element.</summary>
    /// <param name="to">The other element. It can also be this one, to rename the attribute.</param>
    public LayoutNode Move(string name, LayoutNode to, string? newName = null)
    {
        var attribute = Take(name);
        if (attribute != null)
            to.Set(attribute with { Name = newName ?? name });
        return this;
    }

    /// <summary>Adds a child element as if it were written in the layout.</summary>
    /// <param name="index">Position among the children, or null for the end.</param>
    public LayoutNode AddChild(string name, int? index = null)
    {
        var child = new LayoutNode(name, Place, Scope);
        Children.Insert(index ?? Children.Count, child);
        return child;
    }

    /// <summary>Converts an XML element with all its children.</summary>
    internal static LayoutNode From(XElement element, string layout, LayoutScope scope)
    {
        var node = new LayoutNode(element.Name.LocalName, GetLocation(element, layout), scope);
        foreach (var xmlAttribute in element.Attributes())
        {
            string name = xmlAttribute.Name.LocalName;
            var attribute = new LayoutAttribute(name, xmlAttribute.Value, GetLocation(xmlAttribute, layout))
            {
                Scope = scope,
            };
            node.attributes.Add(attribute);
        }

        foreach (var child in element.Elements())
            node.Children.Add(From(child, layout, scope));
        return node;
    }

    private static LayoutLocation GetLocation(IXmlLineInfo part, string layout) => new(layout, part.LineNumber);

    private LayoutAttribute? Find(string name) => attributes.Find(attribute => attribute.Name == name);
}
