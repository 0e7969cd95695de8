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
        // The camera sees a cube around the origin, from -1 to 1 on each axis.
        var view = new ViewFrustum(Matrix4x4.Identity);

        // The triangle is to the upper right of this cube. Its longest side is a diagonal, which passes the cube.
        Vector3[] corners = [new(9, -4, 0), new(9, 9, 0), new(-4, 9, 0)];
        var triangle = new Geometry([.. corners.Select(corner => new Vertex { Position = corner })], [0, 1, 2]);

        // The bounding box reaches into the cube, but the triangle does not.
        var boundingBox = triangle.Measure();
        Assert.True(view.Intersects(boundingBox));
        Assert.False(IsVisibleAfterMove(0, 0, 0));

        // When it is moved to the lower left, it reaches into the cube.
        Assert.True(IsVisibleAfterMove(-2, -2, 0));

        // Now it is behind the cube.
        Assert.False(IsVisibleAfterMove(-2, -2, 2));

        bool IsVisibleAfterMove(float x, float y, float z) =>
            view.Intersects(triangle, Matrix4x4.CreateTranslation(x, y, z), outsidePlanes: new byte[corners.Length]);
    }

    /// <summary>To save time, only the pixels inside the outline of a particle are drawn.</summary>
    [Theory]
    // The fainter a particle is, the fewer of its pixels are visible, so its outline gets smaller.
    [InlineData(1)]
    [InlineData(0.3f)]
    [InlineData(0.03f)]
    public void The_outline_of_a_particle_contains_all_its_visible_pixels(float alpha)
    {
        foreach (var look in Enum.GetValues<ParticleLook>())
        {
            foreach (var pixel in PixelsOf(look))
            {
                bool isMissing = IsVisible(pixel.Alpha, alpha) && !IsDrawn(look, alpha, pixel.Position);
                if (isMissing)
                    Assert.Fail($"The pixel of {look} at {pixel.Position} is visible, but outside the outline.");
            }
        }
    }

    /// <summary>Each particle has a square picture. Drawing its invisible pixels would only take time.</summary>
    [Fact]
    public void Only_a_part_of_the_picture_of_a_particle_is_drawn()
    {
        // A flame covers less than half of its picture, and a faint glow less than 70 %. If less than a quarter were
        // drawn, a visible part would be missing.
        Assert.InRange(ShareInOutline(ParticleLook.Flame, alpha: 1), 0.25f, 0.5f);
        Assert.InRange(ShareInOutline(ParticleLook.Glow, alpha: 0.05f), 0.25f, 0.7f);

        // A ring has a hole, which is not drawn either. It is about half as wide as the ring.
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

    /// <summary>
    /// Returns true if a pixel changes the picture by at least half a step of 255. Light can be one and a half times as
    /// strong as its alpha.
    /// </summary>
    private static bool IsVisible(byte pixelAlpha, float particleAlpha) => pixelAlpha * particleAlpha * 1.5f >= 0.5f;

    /// <summary>Returns true if a position is inside the outline of a particle, and not in its hole.</summary>
    private static bool IsDrawn(ParticleLook look, float alpha, Vector2 position)
    {
        // The hole has the same shape as the outline, but is smaller.
        var outline = Outlines.Of(look, alpha, out float hole);
        bool isInHole = hole > 0 && Contains(outline, position / hole);
        return Contains(outline, position) && !isInHole;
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

    /// <summary>Returns how much of a particle's picture is inside its outline, from 0 to 1.</summary>
    private static float ShareInOutline(ParticleLook look, float alpha)
    {
        // The sides of the picture have a length of 2.
        const float AreaOfPicture = 4;
        var outline = Outlines.Of(look, alpha, out _);
        float area = 0;
        for (int i = 0; i < outline.Length; i++)
            area += Cross(outline[i], outline[(i + 1) % outline.Length]) / 2;
        return area / AreaOfPicture;
    }

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}
