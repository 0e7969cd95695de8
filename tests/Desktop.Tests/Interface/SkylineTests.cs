namespace Orvane.Desktop.Tests;

public sealed class SkylineTests
{
    [Fact]
    public void Rectangles_of_any_size_are_packed_tightly_without_overlap()
    {
        const int Side = 512;
        var (random, room, taken) = (new Random(7), new Skyline(Side), new bool[Side, Side]);
        int covered = 0;
        while (true)
        {
            int width = random.Next(1, random.Next(2, 90)),
                height = random.Next(1, random.Next(2, 60));
            if (room.Place(width, height) is not var (left, top))
                break;
            covered += width * height;
            for (int x = left; x < left + width; x++)
            {
                for (int y = top; y < top + height; y++)
                {
                    Assert.False(taken[x, y]);
                    taken[x, y] = true;
                }
            }
        }

        Assert.InRange(covered, Side * Side * 3 / 4, Side * Side);
    }

    [Fact]
    public void Rectangles_larger_than_the_page_are_refused()
    {
        Assert.Null(new Skyline(0).Place(1, 1));
        Assert.Null(new Skyline(8).Place(9, 1));
        Assert.Null(new Skyline(8).Place(1, 9));
        Assert.Equal((0, 0), new Skyline(8).Place(8, 8));
    }
}
