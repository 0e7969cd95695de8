namespace Orvane.Desktop;

/// <summary>
/// Packs rectangles of all sizes, in any order, onto a square page: each goes where it reaches down least.
/// </summary>
internal sealed class Skyline(int side)
{
    // How far down each column of pixels is taken.
    private readonly int[] taken = new int[side];

    public (int X, int Y)? Place(int width, int height)
    {
        var (best, top) = (-1, side - height + 1);
        for (int x = 0; x + width <= side && top > 0; x++)
        {
            int end = x,
                free = 0;
            while (end < x + width && free < top)
                free = Math.Max(free, taken[end++]);
            if (free < top)
                (best, top) = (x, free);
            else
                x = end - 1;
        }

        if (best < 0)
            return null;
        taken.AsSpan(best, width).Fill(top + height);
        return (best, top);
    }
}
