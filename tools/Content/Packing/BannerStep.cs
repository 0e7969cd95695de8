using System.Runtime.InteropServices;
using Orvane.Game;
using SkiaSharp;
using Svg.Skia;

namespace Orvane.Content;

/// <summary>
/// Packs each drawing of banners/ as a bundle of one picture for the service to hand out: NAME for Korean and NAME_EN
/// for English. The game writes the captions, so one drawing serves both unless there is a NAME_EN.svg.
/// </summary>
internal sealed class BannerStep : ContentStep
{
    private const string English = "_EN";
    private const float Zoom = 3.5f;

    public override ContentPhase Phase => ContentPhase.Write;

    public override void Run(ContentBuild build)
    {
        var files = build
            .Sources.Where(source => source.Name.StartsWith("banners/", StringComparison.Ordinal))
            .ToDictionary(source => Path.GetFileNameWithoutExtension(source.Name), source => source.FullPath);
        foreach (
            var (name, file) in files.Where(pair => !pair.Key.EndsWith(English, StringComparison.Ordinal)).ToList()
        )
        {
            files.TryAdd(name + English, file);
        }

        Parallel.ForEach(files, pair =>
        {
            string drawing = File.ReadAllText(pair.Value);
            var asset = new PackedAsset(pair.Key, "texture", pair.Value, ContentBuild.FingerprintOf([drawing]), () =>
                Paint(drawing)
            );
            build.Publish(KQ_WebDownData.Folder + pair.Key, asset.Fingerprint, () => BundleStep.Zip([asset]));
        });
    }

    private static byte[] Paint(string drawing)
    {
        using var svg = new SKSvg();
        var picture = svg.FromSvg(drawing) ?? throw new InvalidDataException("A banner must be a drawing");
        var (width, height) = ((int)(picture.CullRect.Width * Zoom), (int)(picture.CullRect.Height * Zoom));
        using var bitmap = new SKBitmap(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque);
        using var canvas = new SKCanvas(bitmap);
        canvas.Clear(SKColors.Black);
        canvas.Scale(Zoom);
        canvas.DrawPicture(picture);
        return new Texture(width, height, MemoryMarshal.Cast<byte, Bytes4>(bitmap.GetPixelSpan()).ToArray()).ToBytes();
    }
}
