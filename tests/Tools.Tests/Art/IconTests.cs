using Orvane.Art.Icons;
using SkiaSharp;
using Svg.Skia;

namespace Orvane.Tools.Tests;

/// <summary>Paints generated icons, and checks their pixels.</summary>
public sealed class IconTests
{
    [Fact]
    public void An_icon_fills_its_picture_even_if_it_was_drawn_too_large_and_off_centre()
    {
        // A golden square with sides of 100 units, whose middle is not at (0, 0).
        var sheet = new SvgSheet();
        sheet.Pen.At(40, -25).RoundedPart(Outline.Box(-50, -50, 100, 100), IconMaterial.Gold);

        // The picture is smaller than the square.
        using var picture = Paint(sheet.ToString(), size: 64);

        // The outermost pixel of each side is empty. Two pixels further inside is the dark outline of the square.
        Assert.All(MiddlesOfSides(picture, inset: 0), pixel => Assert.Equal(0, pixel.Alpha));
        Assert.All(MiddlesOfSides(picture, inset: 2), pixel => Assert.True(IsDark(pixel)));
    }

    /// <summary>In all icons, the light comes from the left.</summary>
    [Theory]
    [InlineData(1, 0)] // As drawn.
    [InlineData(-1, 0)] // Mirrored.
    [InlineData(1, 180)] // Upside down.
    public void The_right_side_of_an_icon_is_darker_even_if_its_parts_are_mirrored_or_turned(
        float scaleX,
        float degrees
    )
    {
        var sheet = new SvgSheet();
        sheet.Pen.Turned(degrees).Scaled(scaleX, 1).FacetedPart(Outline.Box(-20, -20, 40, 40), IconMaterial.Steel);

        using var picture = Paint(sheet.ToString(), size: 64);

        // Compare two points on both sides of the middle, which is at 32. Steel is grey, so one colour is enough.
        int brightnessOnLeft = picture.GetPixel(30, 32).Red;
        int brightnessOnRight = picture.GetPixel(33, 32).Red;
        Assert.True(brightnessOnLeft > brightnessOnRight + 25);
    }

    [Fact]
    public void Players_can_tell_all_icons_apart_even_at_half_size()
    {
        var icons = PaintAllIcons(size: 32);
        Assert.NotEmpty(icons);

        foreach (var icon in icons)
        {
            // Each picture has 1024 pixels.
            Assert.True(CountVisiblePixels(icon) >= 200, $"{icon.File} is nearly empty.");

            var iconsBefore = icons.TakeWhile(other => other != icon);
            var similarIcon = iconsBefore.FirstOrDefault(other => CountDifferentPixels(icon, other) < 100);
            Assert.True(similarIcon == null, $"{icon.File} looks like {similarIcon?.File}.");
        }
    }

    /// <summary>Returns the pixel in the middle of each side, or further inside.</summary>
    private static SKColor[] MiddlesOfSides(SKBitmap picture, int inset)
    {
        int middle = picture.Width / 2;
        int oppositeSide = picture.Width - 1 - inset;
        return
        [
            picture.GetPixel(inset, middle),
            picture.GetPixel(oppositeSide, middle),
            picture.GetPixel(middle, inset),
            picture.GetPixel(middle, oppositeSide),
        ];
    }

    private static bool IsDark(SKColor pixel) => pixel is { Alpha: >= 200, Red: <= 40 };

    private static List<PaintedIcon> PaintAllIcons(int size)
    {
        var icons = new List<PaintedIcon>();
        foreach (string atlas in (string[])["item", "skill", "icon"])
        {
            string folder = Path.Combine(Repository.Root, "content", "generated", "art", atlas);
            foreach (string file in Directory.GetFiles(folder))
            {
                using var picture = Paint(File.ReadAllText(file), size);
                icons.Add(new PaintedIcon(file, picture.Pixels));
            }
        }

        return icons;
    }

    private static int CountVisiblePixels(PaintedIcon icon) => icon.Pixels.Count(pixel => pixel.Alpha > 128);

    private static int CountDifferentPixels(PaintedIcon one, PaintedIcon other) =>
        one.Pixels.Zip(other.Pixels, AreDifferent).Count(isDifferent => isDifferent);

    private static bool AreDifferent(SKColor one, SKColor other)
    {
        int difference =
            Math.Abs(one.Red - other.Red) + Math.Abs(one.Green - other.Green) + Math.Abs(one.Blue - other.Blue);
        return difference > 90;
    }

    private static SKBitmap Paint(string svgText, int size)
    {
        using var svg = new SKSvg();
        var drawing = svg.FromSvg(svgText)!;
        var picture = new SKBitmap(size, size);
        using var canvas = new SKCanvas(picture);
        canvas.Clear();
        canvas.Scale(size / drawing.CullRect.Width);
        canvas.DrawPicture(drawing);
        return picture;
    }

    private sealed record PaintedIcon(string File, SKColor[] Pixels);
}
