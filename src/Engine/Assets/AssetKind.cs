namespace Orvane.Engine;

/// <summary>
/// One form that a bundle's entries take: the ending of their names, and how their bytes become an asset.
/// </summary>
public sealed record AssetKind(string Extension, Type Type, Func<byte[], Asset>? Read)
{
    /// <summary>Scenes and templates, which the layout reader makes.</summary>
    public static readonly AssetKind Layout = new("layout", typeof(SceneObject), null);

    /// <summary>Readers may run on a pool thread, so they look at nothing but their bytes.</summary>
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
