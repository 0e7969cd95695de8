using System.Runtime.InteropServices;
using SkiaSharp;

namespace Orvane.Content;

internal sealed class ModelImporter : Importer
{
    public override string Ending => "model";

    public override bool Takes(string name) => Path.GetExtension(name) == ".glb";

    public override byte[] Convert(SourceFile source) => ModelFile.Write(GltfReader.Read(base.Convert(source)));
}

internal sealed class TextureImporter : Importer
{
    public override string Ending => "texture";

    public static Texture Decode(ReadOnlySpan<byte> file)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data) ?? throw new InvalidDataException("A texture must be PNG or JPEG");
        var form = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        return codec.GetPixels(form, out byte[] pixels) == SKCodecResult.Success
            ? new Texture(form.Width, form.Height, MemoryMarshal.Cast<byte, Bytes4>(pixels).ToArray())
            : throw new InvalidDataException("The texture is damaged");
    }

    public override bool Takes(string name) =>
        name.StartsWith("textures/", StringComparison.Ordinal) && Path.GetExtension(name) is ".png" or ".jpg";

    public override byte[] Convert(SourceFile source) => Decode(base.Convert(source)).ToBytes();
}

/// <summary>
/// XML files of one folder that travel as they are, after the engine has read them once without complaint.
/// </summary>
internal abstract class XmlAssetImporter(string folder, string ending) : Importer
{
    public override string Ending => ending;

    public override bool Takes(string name) =>
        name.StartsWith(folder, StringComparison.Ordinal) && Path.GetExtension(name) == ".xml";

    public override byte[] Convert(SourceFile source)
    {
        byte[] bytes = base.Convert(source);
        AssetKind.All.First(kind => kind.Extension == Ending).Read!(bytes);
        return bytes;
    }
}

internal sealed class MaterialImporter() : XmlAssetImporter("materials/", "material")
{
    /// <summary>The game asks for a few materials by a path among the templates'.</summary>
    public override string PathOf(string name) =>
        base.PathOf(name.Replace("materials/Prefabs/", "Prefabs/", StringComparison.Ordinal));
}

internal sealed class GraphImporter() : XmlAssetImporter("animators/", "graph");
