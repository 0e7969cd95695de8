/*
 * Collects the drawings below banners/, fills in the missing English names, and then renders and
 * publishes the pictures in parallel. Each picture becomes a bundle of its own with a single
 * asset. Painting is passed on as a function, so it costs nothing until that function is called.
 */
using System.Runtime.InteropServices;
using Orvane.Game;
using SkiaSharp;
using Svg.Skia;

namespace Orvane.Content;

/// <summary>
/// Converts the SVG drawings of adverts (banners) into pictures. NAME.svg becomes the Korean picture NAME, and
/// NAME_EN.svg becomes the English picture NAME_EN. If there is no NAME_EN.svg, both pictures show NAME.svg.
/// </summary>
internal sealed class BannerStep : ContentStep
{
    private const string EnglishSuffix = "_EN";
    private const float PixelsPerUnit = 3.5f;

    public override ContentPhase Phase => ContentPhase.Write;

    public override void Run(ContentBuild build)
    {
        // The key is the file name without folder and extension. Two drawings with the same name
        // in different subfolders make ToDictionary throw.
        var filesByName = build
            .Sources.Where(source => source.Name.StartsWith("banners/", StringComparison.Ordinal))
            .ToDictionary(source => Path.GetFileNameWithoutExtension(source.Name), source => source.FullPath);
        // ToList takes a snapshot, because adding to a dictionary while enumerating it throws.
        // TryAdd leaves an existing English drawing in place.
        foreach (var (name, file) in filesByName.ToList())
        {
            if (!name.EndsWith(EnglishSuffix, StringComparison.Ordinal))
                filesByName.TryAdd(name + EnglishSuffix, file);
        }

        Parallel.ForEach(filesByName, entry => PublishBanner(build, name: entry.Key, file: entry.Value));
    }

    private static void PublishBanner(ContentBuild build, string name, string file)
    {
        string svg = File.ReadAllText(file);
        // The fingerprint comes from the text of the drawing, so it is known before anything is
        // painted.
        string fingerprint = ContentBuild.FingerprintOf([svg]);
        var picture = new PackedAsset(name, "texture", file, fingerprint, Read: () => Paint(svg));
        build.Publish(KQ_WebDownData.Folder + name, fingerprint, () => BundleStep.Zip([picture]));
    }

    private static byte[] Paint(string svg)
    {
        using var reader = new SKSvg();
        var picture = reader.FromSvg(svg) ?? throw new InvalidDataException("A banner must be an SVG drawing");
        // The cast drops the fraction: a width of 101 units gives 353.5, so 353 pixels.
        int width = (int)(picture.CullRect.Width * PixelsPerUnit);
        int height = (int)(picture.CullRect.Height * PixelsPerUnit);
        using var bitmap = new SKBitmap(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque);
        using var canvas = new SKCanvas(bitmap);
        // The bitmap has no transparency, so black shows wherever the drawing leaves a gap.
        canvas.Clear(SKColors.Black);
        // The scale affects only later drawing calls, so it must come before DrawPicture.
        canvas.Scale(PixelsPerUnit);
        canvas.DrawPicture(picture);
        return new Texture(width, height, MemoryMarshal.Cast<byte, Bytes4>(bitmap.GetPixelSpan()).ToArray()).ToBytes();
    }
}
