using Silk.NET.OpenGL;
using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>A picture of the game, in main memory.</summary>
public sealed class Screenshot : IDisposable
{
    private const int Gap = 8;
    private const int CaptionHeight = 24;

    private readonly SKBitmap bitmap;

    private Screenshot(int width, int height) =>
        bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));

    /// <summary>Counted from the top left.</summary>
    public Colour this[int x, int y]
    {
        get
        {
            var pixel = bitmap.GetPixelSpan(x, y);
            return Colour.FromBytes(pixel[0], pixel[1], pixel[2]);
        }
    }

    /// <summary>The pictures in these files, small and side by side, each over its name.</summary>
    public static Screenshot ContactSheet(
        IReadOnlyList<string> files,
        int columns = 4,
        int width = 480,
        int height = 270
    )
    {
        var cell = new SKSizeI(width + Gap, height + Gap + CaptionHeight);
        var sheet = new Screenshot(
            Math.Min(files.Count, columns) * cell.Width + Gap,
            (files.Count + columns - 1) / columns * cell.Height + Gap
        );
        using var canvas = new SKCanvas(sheet.bitmap);
        using var fonts = new FontLibrary();
        using var font = new SKFont(fonts.For('a', new FontFace(600, false)).Typeface, 15);
        using var ink = new SKPaint { Color = SKColors.White, IsAntialias = true };
        canvas.Clear(SKColors.Black);
        for (int i = 0; i < files.Count; i++)
        {
            var place = SKRect.Create(Gap + i % columns * cell.Width, Gap + i / columns * cell.Height, width, height);
            using var picture = SKImage.FromEncodedData(files[i]);
            canvas.DrawImage(
                picture,
                place.AspectFit(picture.Info.Size),
                new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear)
            );
            canvas.DrawText(
                Path.GetFileNameWithoutExtension(files[i]),
                place.Left,
                place.Bottom + font.Size + 3,
                SKTextAlign.Left,
                font,
                ink
            );
        }

        return sheet;
    }

    public void Save(string file)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
        using var pixels = bitmap.PeekPixels();
        using var png = pixels.Encode(new SKPngEncoderOptions(SKPngEncoderFilterFlags.Sub, zLibLevel: 2))!;
        File.WriteAllBytes(file, png.ToArray());
    }

    public void Dispose() => bitmap.Dispose();

    /// <summary>Of the framebuffer that is bound.</summary>
    internal static unsafe Screenshot Of(Gl gl, int width, int height)
    {
        const uint opaque = 0xFF000000;
        var snapshot = new Screenshot(width, height);
        var pixels = new Span<uint>((void*)snapshot.bitmap.GetPixels(), width * height);
        gl.ReadPixels(0, 0, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);

        // OpenGL's rows run upwards, and a window shows its pixels whatever their alpha.
        for (int low = 0, high = (height - 1) * width; low <= high; high -= 2 * width)
        {
            for (int x = 0; x < width; x++, low++, high++)
                (pixels[low], pixels[high]) = (pixels[high] | opaque, pixels[low] | opaque);
        }

        return snapshot;
    }
}
