namespace Orvane.Engine;

/// <summary>
/// An element of a layout together with its object, for a <see cref="Shorthand"/> that builds it. The object is part of
/// a template, so no hooks run on it.
/// </summary>
public sealed class LayoutElement
{
    private readonly LayoutReader reader;

    internal LayoutElement(LayoutReader reader, LayoutNode node, SceneObject sceneObject)
    {
        this.reader = reader;
        Node = node;
        Object = sceneObject;
    }

    public LayoutNode Node { get; }

    public SceneObject Object { get; }

    /// <summary>
    /// Adds a component to the object, and sets its content fields from the attributes with the same names.
    /// </summary>
    public T Add<T>()
        where T : Component, new() => Fill(Object.Add<T>());

    /// <summary>
    /// Sets the content fields of a component from the attributes with the same names. Fields that refer to other
    /// objects are set later, when all objects of the layout exist.
    /// </summary>
    public T Fill<T>(T component)
        where T : Component
    {
        reader.Fill(component, Node);
        return component;
    }

    /// <summary>
    /// Removes an attribute from the element and returns its value. Returns <paramref name="otherwise"/> if the
    /// attribute is missing or has a wrong value, which is reported as an error. The value cannot refer to other
    /// objects of the layout.
    /// </summary>
    public T Take<T>(string name, T otherwise)
    {
        var attribute = Node.Take(name);
        return attribute == null ? otherwise : Read(attribute, otherwise);
    }

    /// <summary>
    /// Returns the value of an attribute, or <paramref name="otherwise"/> if it is wrong, which is reported as an
    /// error. The value can only refer to other objects of the layout within <see cref="RunWhenBuilt"/>.
    /// </summary>
    public T Read<T>(LayoutAttribute attribute, T otherwise) =>
        reader.TryRead(attribute, typeof(T), out object? value) && value is T result ? result : otherwise;

    /// <summary>Runs an action when all objects of the layout exist.</summary>
    public void RunWhenBuilt(Action action) => reader.RunWhenBuilt(Node.Place, action);

    public void ReportError(string message) => reader.ReportError(Node.Place, message);

    public void ReportError(LayoutAttribute attribute, string message) => reader.ReportError(attribute.Place, message);
}
