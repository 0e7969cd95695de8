using Silk.NET.OpenGL;
using SkiaSharp;

namespace Orvane.Desktop;

/// <summary>A picture of the game in main memory. It can be saved as a PNG file.</summary>
public sealed class Screenshot : IDisposable
{
    /// <summary>Distance between the pictures of a contact sheet, in pixels.</summary>
    private const int Gap = 8;

    private const int CaptionHeight = 24;

    private readonly SKBitmap bitmap;

    private Screenshot(int width, int height) =>
        bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));

    /// <summary>Colour of a pixel. (0, 0) is the top left corner.</summary>
    public Colour this[int x, int y]
    {
        get
        {
            var pixel = bitmap.GetPixelSpan(x, y);
            return Colour.FromBytes(pixel[0], pixel[1], pixel[2]);
        }
    }

    /// <summary>
    /// Creates an overview of picture files: small versions in rows, with the name of each file below.
    /// </summary>
    /// <param name="width">The most pixels that a picture can be wide on the sheet.</param>
    /// <param name="height">The most pixels that a picture can be high on the sheet.</param>
    public static Screenshot ContactSheet(
        IReadOnlyList<string> files,
        int columns = 4,
        int width = 480,
        int height = 270
    )
    {
        int cellWidth = width + Gap;
        int cellHeight = height + Gap + CaptionHeight;
        int rows = (files.Count + columns - 1) / columns;
        var sheet = new Screenshot(Math.Min(files.Count, columns) * cellWidth + Gap, rows * cellHeight + Gap);
        using var canvas = new SKCanvas(sheet.bitmap);
        using var fonts = new FontLibrary();
        using var font = new SKFont(fonts.GetFont('a', new FontFace(Weight: 600, Condensed: false)).Typeface, size: 15);
        using var captionPaint = new SKPaint { Color = SKColors.White, IsAntialias = true };
        canvas.Clear(SKColors.Black);
        for (int i = 0; i < files.Count; i++)
        {
            int left = Gap + i % columns * cellWidth;
            int top = Gap + i / columns * cellHeight;
            var cell = SKRect.Create(left, top, width, height);
            using var picture = SKImage.FromEncodedData(files[i]);
            var smoothScaling = new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);
            canvas.DrawImage(picture, cell.AspectFit(picture.Info.Size), smoothScaling);

            string caption = Path.GetFileNameWithoutExtension(files[i]);
            float baseline = cell.Bottom + font.Size + 3;
            canvas.DrawText(caption, cell.Left, baseline, SKTextAlign.Left, font, captionPaint);
        }

        return sheet;
    }

    /// <summary>Saves the picture as a PNG file. Creates the folder if necessary.</summary>
    public void Save(string file)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
        using var pixels = bitmap.PeekPixels();
        using var png = pixels.Encode(new SKPngEncoderOptions(SKPngEncoderFilterFlags.Sub, zLibLevel: 2))!;
        File.WriteAllBytes(file, png.ToArray());
    }

    public void Dispose() => bitmap.Dispose();

    /// <summary>Reads the framebuffer that is bound.</summary>
    internal static unsafe Screenshot OfFramebuffer(Gl gl, int width, int height)
    {
        const uint opaque = 0xFF000000;
        var screenshot = new Screenshot(width, height);
        var pixels = new Span<uint>((void*)screenshot.bitmap.GetPixels(), width * height);
        gl.ReadPixels(0, 0, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);

        // A window ignores the alpha of its pixels, so the picture does the same.
        foreach (ref uint pixel in pixels)
            pixel |= opaque;

        // OpenGL begins with the bottom row, and the picture with the top row.
        for (int row = 0; row < height / 2; row++)
        {
            var upperRow = pixels.Slice(row * width, width);
            var lowerRow = pixels.Slice((height - 1 - row) * width, width);
            for (int x = 0; x < width; x++)
            {
                uint upperPixel = upperRow[x];
                upperRow[x] = lowerRow[x];
                lowerRow[x] = upperPixel;
            }
        }

        return screenshot;
    }
}
