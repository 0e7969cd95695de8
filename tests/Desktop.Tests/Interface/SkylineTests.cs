namespace Orvane.Desktop.Tests;

/// <summary>Tests where pictures are placed on a square page, so that few pages are needed.</summary>
public sealed class SkylineTests
{
    /// <summary>
    /// Many small pictures are stored together on a large square page. A skyline finds a free place for each of them.
    /// </summary>
    [Fact]
    public void Rectangles_of_any_size_fill_most_of_a_page_and_never_overlap()
    {
        const int PageSize = 512;
        var page = new Skyline(PageSize);
        var random = new Random(7);
        var coveredPixels = new HashSet<(int X, int Y)>();

        // Place rectangles until one of them finds no place any more.
        var size = NextSize();
        while (page.Place(size.Width, size.Height) is { } corner)
        {
            Assert.InRange(corner.X, 0, PageSize - size.Width);
            Assert.InRange(corner.Y, 0, PageSize - size.Height);
            CoverFreePixels(coveredPixels, corner, size);
            size = NextSize();
        }

        // At least three quarters of the page are covered.
        Assert.InRange(coveredPixels.Count, PageSize * PageSize * 3 / 4, PageSize * PageSize);

        // The upper limit is random, too, so small rectangles are more frequent than large ones.
        (int Width, int Height) NextSize() => (random.Next(1, random.Next(2, 90)), random.Next(1, random.Next(2, 60)));
    }

    /// <summary>
    /// A skyline finds places for rectangles on a square page. It returns their upper left corner, or null if there is
    /// no place.
    /// </summary>
    [Fact]
    public void A_rectangle_can_be_as_large_as_the_page_but_not_larger()
    {
        const int PageSize = 8;
        Assert.Equal((0, 0), new Skyline(PageSize).Place(width: PageSize, height: PageSize));
        Assert.Null(new Skyline(PageSize).Place(width: PageSize + 1, height: 1));
        Assert.Null(new Skyline(PageSize).Place(width: 1, height: PageSize + 1));

        // Nothing fits on a page without any pixels.
        Assert.Null(new Skyline(0).Place(width: 1, height: 1));
    }

    /// <summary>Covers all pixels of a rectangle, and checks that none of them was covered before.</summary>
    private static void CoverFreePixels(
        HashSet<(int X, int Y)> coveredPixels,
        (int X, int Y) corner,
        (int Width, int Height) size
    )
    {
        for (int x = 0; x < size.Width; x++)
        {
            for (int y = 0; y < size.Height; y++)
            {
                bool isFree = coveredPixels.Add((corner.X + x, corner.Y + y));
                Assert.True(isFree);
            }
        }
    }
}
