/*
 * Turns source files into assets: .glb models, pictures, and XML for materials and animators. An
 * importer claims files by name in CanImport, and its Convert starts from the bytes that the base
 * class returns. Models and textures are encoded anew, while XML is only parsed as a check and
 * then passed on unchanged.
 */
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Orvane.Content;

internal sealed class ModelImporter : Importer
{
    public override string Extension => "model";

    public override bool CanImport(string name) => Path.GetExtension(name) == ".glb";

    public override byte[] Convert(SourceFile source) => ModelFile.Write(GltfReader.Read(base.Convert(source)));
}

internal sealed class TextureImporter : Importer
{
    public override string Extension => "texture";

    public static Texture Decode(ReadOnlySpan<byte> file)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data) ?? throw new InvalidDataException("A texture must be PNG or JPEG");
        // The codec converts to this format, so the pixels arrive as four bytes in the order R, G,
        // B, A, whatever layout the file uses.
        var format = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        if (codec.GetPixels(format, out byte[] pixels) != SKCodecResult.Success)
            throw new InvalidDataException("The texture is damaged");
        return new Texture(format.Width, format.Height, MemoryMarshal.Cast<byte, Bytes4>(pixels).ToArray());
    }

    /// <summary>
    /// The "or" belongs to the pattern, so the folder is required for both extensions. The
    /// comparison is case-sensitive: "textures/a.PNG" is not accepted.
    /// </summary>
    public override bool CanImport(string name) =>
        name.StartsWith("textures/", StringComparison.Ordinal) && Path.GetExtension(name) is ".png" or ".jpg";

    public override byte[] Convert(SourceFile source) => Decode(base.Convert(source)).ToBytes();
}

internal abstract class XmlAssetImporter(string folder, string extension) : Importer
{
    public override string Extension => extension;

    public override bool CanImport(string name) =>
        name.StartsWith(folder, StringComparison.Ordinal) && Path.GetExtension(name) == ".xml";

    public override byte[] Convert(SourceFile source)
    {
        byte[] bytes = base.Convert(source);
        ThrowIfInvalid(bytes);
        return bytes;
    }

    private void ThrowIfInvalid(byte[] bytes)
    {
        var kind = AssetKind.All.First(kind => kind.Extension == Extension);
        // The result is dropped because only an exception from the reader matters here.
        _ = kind.Read!(bytes);
    }
}

internal sealed class MaterialImporter() : XmlAssetImporter("materials/", "material")
{
    public override string AssetPathOf(string name) =>
        base.AssetPathOf(name.Replace("materials/Prefabs/", "Prefabs/", StringComparison.Ordinal));
}

internal sealed class GraphImporter() : XmlAssetImporter("animators/", "graph");
