namespace Orvane.Engine;

/// <summary>
/// Content fields are those that layouts set and clones copy: public fields, the storage of properties with a public
/// setter (automatic, or a field of the same name), and any other field that carries this mark. Values, texts,
/// references to engine objects, callbacks, plain records, and arrays and lists of these are copied; fields of other
/// types stay as the constructor made them.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class ContentAttribute : Attribute;

/// <summary>Keeps a public field or property out of layouts and clones.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class NotContentAttribute : Attribute;

/// <summary>
/// A small class or struct that layouts write as a nested element, and of which every clone gets its own copy.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct)]
public sealed class LayoutRecordAttribute : Attribute;

/// <summary>
/// The component can't work without this field: the content build refuses a layout that leaves it out.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class NeededAttribute : Attribute;

/// <summary>The field or constant holds a text key, which the content build checks.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class TextKeyAttribute : Attribute;

/// <summary>
/// The field or constant holds the path or name of a template, sprite or sound, which the content build checks.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class AssetNameAttribute(Type kind) : Attribute
{
    public Type Kind { get; } = kind;
}
