using System.Text;

namespace Orvane.Engine;

/// <summary>
/// Content that many objects can share, such as a sound or model. Templates and scenes are also loaded like assets, but
/// their class is <see cref="SceneObject"/>.
/// </summary>
public abstract class Asset : EngineObject
{
    /// <summary>Last part of the path.</summary>
    public string Name { get; set; } = "";

    /// <summary>Path in the bundle, or empty if code has created the asset.</summary>
    public string Path { get; internal set; } = "";

    /// <summary>Destroys the asset at once. Objects that still refer to it then behave as if they had none.</summary>
    public void Destroy() => Lifecycle = Lifecycle.Destroyed;

    /// <summary>
    /// Finds an asset that is part of this one, such as a mesh of a model. Layouts refer to it as "path:name".
    /// </summary>
    public virtual EngineObject? FindPart(string name, Type type) => null;

    public override string ToString() => $"{GetType().Name} \"{(Path == "" ? Name : Path)}\"";
}

public sealed class TextAsset(byte[] bytes) : Asset
{
    public byte[] Bytes { get; } = bytes;

    public string Text => Encoding.UTF8.GetString(Bytes);
}
