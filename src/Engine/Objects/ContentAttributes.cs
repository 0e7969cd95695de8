namespace Orvane.Engine;

/// <summary>
/// Marks a field that is not public as a content field. Layouts can set content fields, and clones copy them. Public
/// fields and properties with a public setter are content fields without this attribute.
/// </summary>
/// <remarks>
/// A content field can have one of these types, or be an array or list of them: numbers, texts and other plain values,
/// engine objects, callbacks, and classes marked with <see cref="LayoutRecordAttribute"/>. Fields of other types keep
/// the value that the constructor has set.
/// </remarks>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class ContentAttribute : Attribute;

/// <summary>Excludes a public field or property from layouts and clones.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class NotContentAttribute : Attribute;

/// <summary>
/// Marks a small class or struct that layouts write as a nested element. Every clone gets its own copy of it.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct)]
public sealed class LayoutRecordAttribute : Attribute;

/// <summary>
/// Marks a field that every layout must set, because the component does not work without it. The content build checks
/// this.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class NeededAttribute : Attribute;

/// <summary>Marks a field or constant that contains a text key. The content build checks that the key exists.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class TextKeyAttribute : Attribute;

/// <summary>
/// Marks a field or constant that contains the name of a template, sprite or sound. The content build checks that the
/// asset exists.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class AssetNameAttribute(Type kind) : Attribute
{
    /// <summary>Type of the asset, for example <see cref="SceneObject"/> for a template.</summary>
    public Type Kind { get; } = kind;
}
