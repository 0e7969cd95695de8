namespace Orvane.Desktop.Tests;

/// <summary>
/// Tests which objects are culled. A picture cannot show this, because it looks the same if hidden objects are drawn.
/// </summary>
public sealed class CullingTests
{
    [Fact]
    public void Geometry_is_culled_by_its_triangles_and_not_only_by_its_bounding_box()
    {
        // The bounding box of the triangle contains the whole view, but the triangle itself is outside the view.
        Vector3[] corners = [new(9, -4, 0), new(9, 9, 0), new(-4, 9, 0)];
        var slope = new Geometry([.. corners.Select(corner => new Vertex { Position = corner })], [0, 1, 2]);
        var view = new ViewFrustum(Matrix4x4.Identity);
        Assert.True(view.Intersects(slope.Measure()));
        Assert.False(view.Intersects(slope, Matrix4x4.Identity, new byte[3]));
        Assert.True(view.Intersects(slope, Matrix4x4.CreateTranslation(-2, -2, 0), new byte[3]));
        Assert.False(view.Intersects(slope, Matrix4x4.CreateTranslation(-2, -2, 2), new byte[3]));
    }

    [Fact]
    public void Particle_outlines_contain_every_visible_pixel_and_little_else()
    {
        var sheet = BuiltInPictures.ParticleSheet();
        var (outlines, size) = (
            new ParticleOutlines(sheet, BuiltInPictures.Columns),
            sheet.Width / BuiltInPictures.Columns
        );
        foreach (var look in Enum.GetValues<ParticleLook>())
        {
            foreach (float alpha in (float[])[1, 0.3f, 0.03f])
            {
                var outline = outlines.Of(look, alpha, out float hole).ToArray();
                var inside = outline.Select(corner => corner * hole).ToArray();
                for (int i = 0; i < size * size; i++)
                {
                    var (x, y) = (i % size, i / size);
                    byte cover = sheet
                        .Pixels[
                            ((int)look / BuiltInPictures.Columns * size + y) * sheet.Width
                                + (int)look % BuiltInPictures.Columns * size
                                + x
                        ]
                        .W;
                    var place = (new Vector2(x, y) + new Vector2(0.5f)) * 2 / size - Vector2.One;
                    if (cover * alpha * 1.5f >= 0.5f && (!Holds(outline, place) || hole > 0 && Holds(inside, place)))
                        Assert.Fail($"{look} at {place} shows at an alpha of {alpha}, and is cut off.");
                }
            }
        }

        Assert.InRange(Area(outlines.Of(ParticleLook.Flame, 1, out _)), 1, 2);
        Assert.InRange(Area(outlines.Of(ParticleLook.Glow, 0.05f, out _)), 1, 2.8f);
        outlines.Of(ParticleLook.Ring, 1, out float ring);
        Assert.InRange(ring, 0.4f, 0.7f);
    }

    private static bool Holds(ReadOnlySpan<Vector2> outline, Vector2 place)
    {
        for (int i = 0; i < outline.Length; i++)
        {
            if (Cross(outline[(i + 1) % outline.Length] - outline[i], place - outline[i]) < 0)
                return false;
        }

        return outline.Length > 0;
    }

    private static float Area(ReadOnlySpan<Vector2> outline)
    {
        float sum = 0;
        for (int i = 0; i < outline.Length; i++)
            sum += Cross(outline[i], outline[(i + 1) % outline.Length]) / 2;
        return sum;
    }

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}
