namespace Orvane.Engine;

/// <summary>
/// What a shorthand works with: one element and the object made for it, which is part of a template, so no hook runs.
/// </summary>
public sealed class LayoutElement
{
    private readonly LayoutReader reader;

    internal LayoutElement(LayoutReader reader, LayoutNode node, SceneObject made) =>
        (this.reader, Node, Object) = (reader, node, made);

    public LayoutNode Node { get; }

    public SceneObject Object { get; }

    /// <summary>Adds a component and fills it from the attributes that are named like its content fields.</summary>
    public T Add<T>()
        where T : Component, new() => Fill(Object.Add<T>());

    /// <summary>
    /// Takes the attributes that are named like the component's content fields. References are set when the whole
    /// layout stands.
    /// </summary>
    public T Fill<T>(T component)
        where T : Component
    {
        reader.Fill(component, Node);
        return component;
    }

    /// <summary>
    /// Takes an attribute as a value that needs no other object. A wrong one is reported and counts as absent.
    /// </summary>
    public T Take<T>(string name, T otherwise) =>
        Node.Take(name) is { } attribute ? Read(attribute, otherwise) : otherwise;

    /// <summary>Inside <see cref="Later"/>, references and callbacks can be read too.</summary>
    public T Read<T>(LayoutAttribute attribute, T otherwise) =>
        reader.TryRead(attribute, typeof(T), out object? value) && value is T read ? read : otherwise;

    /// <summary>Runs when all objects of the layout exist.</summary>
    public void Later(Action action) => reader.Later(Node.Place, action);

    public void Fail(string message) => reader.Fail(Node.Place, message);

    public void Fail(LayoutAttribute attribute, string message) => reader.Fail(attribute.Place, message);
}
