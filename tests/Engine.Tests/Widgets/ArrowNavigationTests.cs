namespace Orvane.Engine.Tests;

public class ArrowNavigationTests
{
    private const float CellSize = 40;

    private static readonly Dictionary<char, Vector2> Arrows = new()
    {
        ['>'] = Vector2.UnitX,
        ['<'] = -Vector2.UnitX,
        ['^'] = Vector2.UnitY,
        ['v'] = -Vector2.UnitY,
    };

    /// <param name="map">Rows of cells. Each letter is a control, which covers all its cells.</param>
    /// <param name="way">Starting control, arrow keys, and the control that gets the focus, or "-" for none.</param>
    /// <param name="list">Controls in a list that is as wide as the map.</param>
    /// <param name="entry">Selected row, or default button of the list.</param>
    /// <param name="minor">Controls that players seldom want.</param>
    [Theory]
    [InlineData("the nearest one in a grid", "a.b.c/...../d.e.f", "b v e")]
    [InlineData("no further than the edge", "a.b.c/...../d.e.f", "c > -")]
    [InlineData("straight ahead rather than nearer at the side", "aa.../...bb/...../cc...", "a v c")]
    [InlineData("to the side if nothing is straight ahead", "aa.../...../...bb", "a v b")]
    [InlineData("between two groups of buttons, not past the middle", "a...b/...../..m../...../c...d", "c ^ a")]
    [InlineData("the same row, though another row is nearer", "a......b/......../.c......", "a > b")]
    [InlineData("another panel at a different height", "a...../....../...bbb", "a > b")]
    [InlineData("not steeply up to the corner", "..b/.../.../.../.../.../a..", "a > -")]
    [InlineData("a button on the row", "aaabba", "a > b")]
    [InlineData("from a row to the first button on it", "aabacaa", "a > b")]
    [InlineData("from a button on a row to the one before", "aabacaa", "c < b")]
    [InlineData("from the first button on a row to the row", "aabacaa", "b < a")]
    [InlineData("not to what is below", "aa.../...../.bbb.", "a > -")]
    [InlineData("up rather than far to the side", "..b......../.........../a.........c/a..........", "a ^ b")]
    [InlineData("the next row, not the button on the row", "aaabba/....../cccccc", "a v c")]
    [InlineData("the last short row of a grid before what is below", "a.b.c/...../d..../...../..x..", "c v d", "abcd")]
    [InlineData("from a list to what is below, wherever its buttons are", "....a/...../x....", "a v x", "a")]
    [InlineData("from a list to what is below the button, not the middle", "aaaab/...../..x.y", "b v y", "ab")]
    [InlineData("from a list to the panel beside, not to the next row", "a..../....x/b....", "a > x", "ab")]
    [InlineData("to the nearest button on the row", "a...b/...../....x", "x ^ b", "ab")]
    [InlineData("to the selected row", "..x../...../a..../b....", "x v b", "ab", "b")]
    [InlineData("to the selected row from the side, too", "a.../...x/b...", "x < b", "ab", "b")]
    [InlineData("but not to a selected row behind", "a...../b....x/c.....", "x ^ a", "abc", "c")]
    [InlineData("but within a list to the next row", "a/./b/./c", "a v b", "abc", "c")]
    [InlineData("past an advert", "a../.../xxx/.../b..", "a v b", "", "", "x")]
    [InlineData("but up to it", "a../.../xxx/.../b..", "b ^ x", "", "", "x")]
    public void An_arrow_leads_to(
        string what,
        string map,
        string way,
        string list = "",
        string entry = "",
        string minor = ""
    )
    {
        string[] rows = map.Split('/');
        var letters = map.Where(char.IsLetter).Distinct().ToList();
        string[] parts = way.Split(' ');
        letters.Remove(parts[0][0]);

        var from = Read(parts[0][0]);
        var targets = letters.ConvertAll(Read);
        var target = ArrowNavigation.ChooseTarget(from, targets, Arrows[parts[1][0]]);
        Assert.Equal((what, parts[2]), (what, target == null ? "-" : $"{letters[targets.IndexOf(target)]}"));

        ArrowTarget Read(char letter)
        {
            var cells =
                from y in Enumerable.Range(0, rows.Length)
                from x in Enumerable.Range(0, rows[y].Length)
                where rows[y][x] == letter
                select new Rect(x * CellSize, -y * CellSize, CellSize, CellSize);
            var bounds = cells.Aggregate((all, cell) => all.Union(cell));
            bool isInList = list.Contains(letter);
            var view = Rect.Between(new Vector2(0, -rows.Length), new Vector2(rows[0].Length, 1));
            return new ArrowTarget(
                bounds,
                isInList ? 1 : 0,
                entry.Contains(letter),
                minor.Contains(letter),
                isInList ? new Rect(view.X, view.Y * CellSize, view.Width * CellSize, view.Height * CellSize) : null
            );
        }
    }

    /// <summary>Rows have such positions while a list scrolls or a window slides in.</summary>
    [Fact]
    public void Right_leads_from_a_row_to_its_button_at_any_fraction_of_a_unit()
    {
        for (int step = 0; step < 1000; step++)
        {
            var row = new Rect(-300.1f, 200 - step * 0.37f, 740.3f, 68);
            var button = new Rect(320.7f, row.Y + 12, 44, 44);
            var target = ArrowNavigation.ChooseTarget(new ArrowTarget(row), [new ArrowTarget(button)], Vector2.UnitX);
            Assert.Equal((step, button), (step, target?.Bounds));
        }
    }
}
