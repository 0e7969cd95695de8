namespace Orvane.Engine;

/// <summary>A kind of file in a bundle: its extension, and how an asset is created from its bytes.</summary>
/// <param name="Read">
/// Creates the asset. This can run on any thread, so it uses nothing but the bytes. Null for layouts, which
/// <see cref="LayoutReader"/> reads.
/// </param>
public sealed record AssetKind(string Extension, Type Type, Func<byte[], Asset>? Read)
{
    /// <summary>Scenes and templates.</summary>
    public static readonly AssetKind Layout = new("layout", typeof(SceneObject), Read: null);

    public static readonly IReadOnlyList<AssetKind> All =
    [
        Layout,
        new("text", typeof(TextAsset), bytes => new TextAsset(bytes)),
        new("sound", typeof(SoundClip), bytes => new SoundClip(bytes)),
        new("drawing", typeof(Drawing), Drawing.FromBytes),
        new("model", typeof(Model), ModelFile.Read),
        new("material", typeof(Material), Material.FromXml),
        new("texture", typeof(Texture), Texture.FromBytes),
        new("graph", typeof(AnimatorGraph), AnimatorGraph.FromXml),
    ];
}
