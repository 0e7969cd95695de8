using Orvane.Art.Icons;
using SkiaSharp;
using Svg.Skia;

namespace Orvane.Tools.Tests;

public sealed class IconTests
{
    [Fact]
    public void An_icon_drawn_too_large_and_off_centre_is_fitted_including_its_outline()
    {
        var sheet = new SvgSheet();
        sheet.Pen.At(40, -25).RoundedPart(Outline.Box(-50, -50, 100, 100), IconMaterial.Gold);

        using var picture = Paint(sheet.ToString(), 64);

        Assert.All([(0, 32), (63, 32), (32, 0), (32, 63)], edge =>
            Assert.Equal(0, picture.GetPixel(edge.Item1, edge.Item2).Alpha)
        );
        Assert.All([(2, 32), (61, 32), (32, 2), (32, 61)], rim =>
            Assert.True(picture.GetPixel(rim.Item1, rim.Item2) is { Alpha: > 200, Red: < 40 })
        );
    }

    [Theory]
    [InlineData(1, 0)]
    [InlineData(-1, 0)]
    [InlineData(1, 180)]
    public void The_dark_side_of_an_icon_part_is_on_the_right_however_it_is_placed(float wide, float turn)
    {
        var sheet = new SvgSheet();
        sheet.Pen.Turned(turn).Scaled(wide, 1).FacetedPart(Outline.Box(-20, -20, 40, 40), IconMaterial.Steel);

        using var picture = Paint(sheet.ToString(), 64);

        Assert.True(picture.GetPixel(30, 32).Red > picture.GetPixel(33, 32).Red + 25);
    }

    [Fact]
    public void Every_icon_shows_and_differs_from_all_others_at_half_size()
    {
        var icons = new[] { "item", "skill", "icon" }
            .SelectMany(atlas => Directory.GetFiles(Path.Combine(Repository.Root, "content/generated/art", atlas)))
            .Select(file =>
            {
                using var picture = Paint(File.ReadAllText(file), 32);
                return (Name: Path.GetFileName(file), picture.Pixels);
            })
            .ToList();

        Assert.NotEmpty(icons);
        Assert.Empty(
            icons.Where(icon => icon.Pixels.Count(pixel => pixel.Alpha > 128) < 200).Select(icon => icon.Name)
        );
        Assert.Empty(
            from pair in icons.Index()
            from other in icons.Take(pair.Index)
            where pair.Item.Pixels.Zip(other.Pixels, Differ).Count(differs => differs) < 100
            select (pair.Item.Name, other.Name)
        );
    }

    private static bool Differ(SKColor one, SKColor other) =>
        Math.Abs(one.Red - other.Red) + Math.Abs(one.Green - other.Green) + Math.Abs(one.Blue - other.Blue) > 90;

    private static SKBitmap Paint(string text, int size)
    {
        using var svg = new SKSvg();
        var drawing = svg.FromSvg(text)!;
        var picture = new SKBitmap(size, size);
        using var canvas = new SKCanvas(picture);
        canvas.Clear();
        canvas.Scale(size / drawing.CullRect.Width);
        canvas.DrawPicture(drawing);
        return picture;
    }
}
