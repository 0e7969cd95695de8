namespace Orvane.Desktop.Tests;

/// <summary>
/// Tests what is not drawn because it is invisible. A picture cannot show this, because it would look the same if
/// everything was drawn.
/// </summary>
public sealed class CullingTests
{
    private static readonly Texture Sheet = BuiltInPictures.ParticleSheet();
    private static readonly ParticleOutlines Outlines = new(Sheet, BuiltInPictures.Columns);

    [Fact]
    public void A_mesh_is_culled_if_its_bounding_box_is_visible_but_none_of_its_triangles()
    {
        // This camera sees everything whose x, y and z are between -1 and 1.
        var view = new ViewFrustum(Matrix4x4.Identity);

        // The triangle covers everything above the line x + y = 5, up to 9.
        Vector3[] corners = [new(9, -4, 0), new(9, 9, 0), new(-4, 9, 0)];
        var triangle = new Geometry([.. corners.Select(corner => new Vertex { Position = corner })], [0, 1, 2]);

        // Its bounding box reaches into the view, but the triangle itself does not.
        Assert.True(view.Intersects(triangle.Measure()));
        Assert.False(IsVisibleAt(Vector3.Zero));

        // Here the triangle begins at x + y = 1, so it covers a corner of the picture.
        Assert.True(IsVisibleAt(new Vector3(-2, -2, 0)));

        // This is too far away.
        Assert.False(IsVisibleAt(new Vector3(-2, -2, 2)));

        bool IsVisibleAt(Vector3 position) =>
            view.Intersects(triangle, Matrix4x4.CreateTranslation(position), new byte[corners.Length]);
    }

    /// <summary>
    /// Only the area inside the outline is drawn. Some outlines also have a hole, where nothing is drawn.
    /// </summary>
    [Fact]
    public void The_outline_of_a_particle_contains_all_its_visible_pixels()
    {
        foreach (var look in Enum.GetValues<ParticleLook>())
        {
            foreach (float alpha in (float[])[1, 0.3f, 0.03f])
            {
                var outline = Outlines.Of(look, alpha, out float hole);
                var outlineOfHole = outline.ToArray().Select(corner => corner * hole).ToArray();
                foreach (var (position, pixelAlpha) in PixelsOf(look))
                {
                    // Light can be one and a half times as strong as its alpha. Less than half a step of 255 is
                    // invisible.
                    bool isVisible = pixelAlpha * alpha * 1.5f >= 0.5f;
                    bool isInHole = hole > 0 && Contains(outlineOfHole, position);
                    bool isDrawn = Contains(outline, position) && !isInHole;
                    if (isVisible && !isDrawn)
                        Assert.Fail($"{look} is visible at {position} with an alpha of {alpha}, but cut off there.");
                }
            }
        }
    }

    /// <summary>Drawing invisible pixels takes time. The whole cell of a particle has an area of 4.</summary>
    [Fact]
    public void The_outline_of_a_particle_contains_little_else()
    {
        // The outline of a flame covers less than half of the cell, and that of a faint glow less than three quarters.
        Assert.InRange(AreaOf(Outlines.Of(ParticleLook.Flame, alpha: 1, out _)), 1, 2);
        Assert.InRange(AreaOf(Outlines.Of(ParticleLook.Glow, alpha: 0.05f, out _)), 1, 2.8f);

        // A ring has a hole, which is not drawn either. Its size is a share of the outline.
        Outlines.Of(ParticleLook.Ring, alpha: 1, out float hole);
        Assert.InRange(hole, 0.4f, 0.7f);
    }

    /// <summary>
    /// Returns the alpha of each pixel of a particle, from 0 to 255. The positions are from (-1, -1) to (1, 1).
    /// </summary>
    private static IEnumerable<(Vector2 Position, byte Alpha)> PixelsOf(ParticleLook look)
    {
        int cellSize = Sheet.Width / BuiltInPictures.Columns;
        int left = (int)look % BuiltInPictures.Columns * cellSize;
        int top = (int)look / BuiltInPictures.Columns * cellSize;
        for (int y = 0; y < cellSize; y++)
        {
            for (int x = 0; x < cellSize; x++)
            {
                var middleOfPixel = new Vector2(x + 0.5f, y + 0.5f);
                byte alpha = Sheet.Pixels[(top + y) * Sheet.Width + left + x].W;
                yield return (middleOfPixel * 2 / cellSize - Vector2.One, alpha);
            }
        }
    }

    private static bool Contains(ReadOnlySpan<Vector2> outline, Vector2 position)
    {
        for (int i = 0; i < outline.Length; i++)
        {
            var side = outline[(i + 1) % outline.Length] - outline[i];
            if (Cross(side, position - outline[i]) < 0)
                return false;
        }

        return outline.Length > 0;
    }

    private static float AreaOf(ReadOnlySpan<Vector2> outline)
    {
        float area = 0;
        for (int i = 0; i < outline.Length; i++)
            area += Cross(outline[i], outline[(i + 1) % outline.Length]) / 2;
        return area;
    }

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}
