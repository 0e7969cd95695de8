namespace Orvane.Desktop;

/// <summary>
/// Finds places for rectangles on a square page, without overlaps. It remembers how far down each column is filled, and
/// puts each rectangle as high as possible.
/// </summary>
/// <param name="side">Width and height of the page in pixels.</param>
internal sealed class Skyline(int side)
{
    /// <summary>Number of filled rows in each column of the page, from the top.</summary>
    private readonly int[] filledRows = new int[side];

    /// <summary>Reserves the highest free place. Returns its top left corner, or null if there is none.</summary>
    public (int X, int Y)? Place(int width, int height)
    {
        int bestX = -1;

        // A place is only better if it begins above this row. At first, this is the highest row without enough space.
        int bestTop = side - height + 1;
        for (int x = 0; x + width <= side && bestTop > 0; x++)
        {
            int top = 0;
            int column = x;
            while (column < x + width && top < bestTop)
            {
                top = Math.Max(top, filledRows[column]);
                column++;
            }

            if (top < bestTop)
            {
                bestX = x;
                bestTop = top;
            }
            else
            {
                // The last column that was checked is too full, so the search continues after it.
                x = column - 1;
            }
        }

        if (bestX < 0)
            return null;
        filledRows.AsSpan(bestX, width).Fill(bestTop + height);
        return (bestX, bestTop);
    }
}
