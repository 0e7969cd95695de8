using Orvane.Art.Icons;
using SkiaSharp;
using Svg.Skia;

namespace Orvane.Tools.Tests;

/// <summary>Paints generated icons, and checks their pixels.</summary>
public sealed class IconTests
{
    [Fact]
    public void An_icon_that_was_drawn_too_large_and_off_centre_is_fitted_into_its_picture_with_its_outline()
    {
        var sheet = new SvgSheet();
        // A golden square with sides of 100 units, whose middle is not at (0, 0).
        sheet.Pen.At(40, -25).RoundedPart(Outline.Box(-50, -50, 100, 100), IconMaterial.Gold);

        // The picture is smaller than the square.
        using var picture = Paint(sheet.ToString(), size: 64);

        // The middle of each edge is empty.
        Assert.Equal(0, picture.GetPixel(0, 32).Alpha);
        Assert.Equal(0, picture.GetPixel(63, 32).Alpha);
        Assert.Equal(0, picture.GetPixel(32, 0).Alpha);
        Assert.Equal(0, picture.GetPixel(32, 63).Alpha);

        // Two pixels further inside is the dark outline.
        AssertDark(picture.GetPixel(2, 32));
        AssertDark(picture.GetPixel(61, 32));
        AssertDark(picture.GetPixel(32, 2));
        AssertDark(picture.GetPixel(32, 61));

        static void AssertDark(SKColor colour)
        {
            Assert.InRange(colour.Alpha, 200, 255);
            Assert.InRange(colour.Red, 0, 40);
        }
    }

    /// <summary>In all icons, the light comes from the left.</summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(-1, 0)] // Mirrored.
    [InlineData(1, 180)]
    public void The_right_side_of_an_icon_is_darker_even_if_its_parts_are_mirrored_or_turned(float width, float degrees)
    {
        var sheet = new SvgSheet();
        sheet.Pen.Turned(degrees).Scaled(width, 1).FacetedPart(Outline.Box(-20, -20, 40, 40), IconMaterial.Steel);

        using var picture = Paint(sheet.ToString(), size: 64);

        // Compare two points near the middle, which is at 32.
        var left = picture.GetPixel(30, 32);
        var right = picture.GetPixel(33, 32);
        Assert.True(left.Red > right.Red + 25);
    }

    [Fact]
    public void Players_can_tell_all_icons_apart_even_at_half_size()
    {
        // A picture of this size has 1024 pixels.
        const int HalfSize = 32;
        const int MinVisiblePixels = 200;
        const int MinDifferentPixels = 100;
        var icons = new List<(string File, SKColor[] Pixels)>();
        // Paint all icons of the game.
        foreach (string atlas in (string[])["item", "skill", "icon"])
        {
            string folder = Path.Combine(Repository.Root, "content", "generated", "art", atlas);
            foreach (string file in Directory.GetFiles(folder))
            {
                using var picture = Paint(File.ReadAllText(file), HalfSize);
                icons.Add((file, picture.Pixels));
            }
        }

        Assert.NotEmpty(icons);
        for (int i = 0; i < icons.Count; i++)
        {
            var icon = icons[i];
            int visiblePixels = icon.Pixels.Count(pixel => pixel.Alpha > 128);
            Assert.True(visiblePixels >= MinVisiblePixels, $"{icon.File} is nearly empty.");

            // Compare each icon with all those before it.
            foreach (var other in icons.Take(i))
            {
                int differentPixels = icon.Pixels.Zip(other.Pixels, AreDifferent).Count(isDifferent => isDifferent);
                if (differentPixels < MinDifferentPixels)
                    Assert.Fail($"{icon.File} looks like {other.File}.");
            }
        }
    }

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
}
