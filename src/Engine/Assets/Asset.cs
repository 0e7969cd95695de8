using System.Text;

namespace Orvane.Engine;

/// <summary>
/// Something that objects share and bundles hold. Templates are assets too, but of the class <see cref="SceneObject"/>.
/// </summary>
public abstract class Asset : EngineObject
{
    /// <summary>The last part of its path.</summary>
    public string Name { get; set; } = "";

    /// <summary>Where it was loaded from; empty for one made in code.</summary>
    public string Path { get; internal set; } = "";

    /// <summary>At once: from now on references to it read as none.</summary>
    public void Destroy() => Lifecycle = Lifecycle.Destroyed;

    /// <summary>What "path:name" stands for, in an asset that holds others, as a model holds its meshes.</summary>
    public virtual EngineObject? FindPart(string name, Type type) => null;

    public override string ToString() => $"{GetType().Name} \"{(Path == "" ? Name : Path)}\"";
}

public sealed class TextAsset(byte[] bytes) : Asset
{
    public byte[] Bytes { get; } = bytes;

    public string Text => Encoding.UTF8.GetString(Bytes);
}
