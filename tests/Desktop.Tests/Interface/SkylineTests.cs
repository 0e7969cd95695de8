namespace Orvane.Desktop.Tests;

/// <summary>Tests where pictures are placed on a square page, so that few pages are needed.</summary>
public sealed class SkylineTests
{
    [Fact]
    public void Rectangles_of_any_size_fill_most_of_a_page_and_never_overlap()
    {
        const int PageSize = 512;
        var random = new Random(7);
        var page = new Skyline(PageSize);
        bool[,] isCovered = new bool[PageSize, PageSize];

        int coveredPixels = 0;
        bool isFull = false;
        while (!isFull)
        {
            // Small rectangles are more frequent than large ones.
            int width = random.Next(1, random.Next(2, 90));
            int height = random.Next(1, random.Next(2, 60));
            // The page returns a free place, or null if it has none.
            if (page.Place(width, height) is var (left, top))
            {
                Cover(left, top, width, height);
                coveredPixels += width * height;
            }
            else
            {
                isFull = true;
            }
        }

        // At least three quarters of the page are covered when a rectangle finds no place for the first time.
        Assert.InRange(coveredPixels, PageSize * PageSize * 3 / 4, PageSize * PageSize);

        void Cover(int left, int top, int width, int height)
        {
            for (int x = left; x < left + width; x++)
            {
                for (int y = top; y < top + height; y++)
                {
                    Assert.False(isCovered[x, y]);
                    isCovered[x, y] = true;
                }
            }
        }
    }

    [Fact]
    public void A_rectangle_can_be_as_large_as_the_page_but_not_larger()
    {
        // These pages have sides of 8 pixels, except for the last one, which is empty. Null means that there is no
        // place.
        Assert.Equal((0, 0), new Skyline(8).Place(width: 8, height: 8));
        Assert.Null(new Skyline(8).Place(width: 9, height: 1));
        Assert.Null(new Skyline(8).Place(width: 1, height: 9));
        Assert.Null(new Skyline(0).Place(width: 1, height: 1));
    }
}
