namespace Orvane.Engine.Tests;

/// <summary>
/// Tests to which control an arrow key moves the focus. Each test draws a map of the screen, in which every letter is a
/// control that covers all cells with this letter. S is the start, which has the focus, and T is the target to which
/// the arrow must lead. If there is no T, the focus must stay.
/// </summary>
public class ArrowNavigationTests
{
    private const float CellSize = 40;

    private static readonly Vector2 Left = -Vector2.UnitX;
    private static readonly Vector2 Right = Vector2.UnitX;
    private static readonly Vector2 Up = Vector2.UnitY;
    private static readonly Vector2 Down = -Vector2.UnitY;

    [Fact]
    public void In_a_grid_an_arrow_leads_to_the_nearest_control()
    {
        AssertLeadsFromSToT(
            Down,
            """
            a.S.b
            .....
            c.T.d
            """
        );
    }

    [Fact]
    public void At_the_edge_the_focus_stays()
    {
        AssertLeadsFromSToT(
            Right,
            """
            a.b.S
            .....
            c.d.e
            """
        );
    }

    [Fact]
    public void An_arrow_leads_straight_ahead_rather_than_to_a_nearer_control_at_the_side()
    {
        // "a" is nearer, but only T is straight below.
        AssertLeadsFromSToT(
            Down,
            """
            SS...
            ...aa
            .....
            TT...
            """
        );

        // Here, "b" is nearer, but only T is straight above.
        AssertLeadsFromSToT(
            Up,
            """
            T...a
            .....
            ..b..
            .....
            S...c
            """
        );
    }

    [Fact]
    public void Down_leads_to_a_lower_control_at_the_side_if_nothing_is_straight_below()
    {
        AssertLeadsFromSToT(
            Down,
            """
            SS...
            .....
            ...TT
            """
        );
    }

    [Fact]
    public void Right_leads_along_the_row_even_if_another_row_is_nearer()
    {
        AssertLeadsFromSToT(
            Right,
            """
            S......T
            ........
            .a......
            """
        );
    }

    [Fact]
    public void Right_leads_to_a_lower_control_if_nothing_is_at_the_same_height()
    {
        AssertLeadsFromSToT(
            Right,
            """
            S.....
            ......
            ...TTT
            """
        );
    }

    [Fact]
    public void Right_does_not_lead_to_a_control_far_above()
    {
        // "a" is more than twice as far up as to the right, so players who want to go there would press Up.
        AssertLeadsFromSToT(
            Right,
            """
            ..a
            ...
            ...
            ...
            ...
            ...
            S..
            """
        );
    }

    [Fact]
    public void Right_does_not_lead_to_what_is_below()
    {
        // "a" reaches further to the right, but only Down leads there.
        AssertLeadsFromSToT(
            Right,
            """
            SS...
            .....
            .aaa.
            """
        );
    }

    [Fact]
    public void Up_leads_to_a_control_above_rather_than_far_to_the_side()
    {
        // "a" is a little higher than the centre of S, but only T is really above.
        AssertLeadsFromSToT(
            Up,
            """
            ..T........
            ...........
            S.........a
            S..........
            """
        );
    }

    [Fact]
    public void Right_leads_from_a_row_to_the_first_button_on_it()
    {
        // The row S has the button T on it.
        AssertLeadsFromSToT(Right, "SSSTTS");

        // This row has two buttons, T and "a".
        AssertLeadsFromSToT(Right, "SSTSaSS");
    }

    [Fact]
    public void Left_leads_from_the_second_button_on_a_row_to_the_first_one()
    {
        // The row "r" has the buttons T and S on it.
        AssertLeadsFromSToT(Left, "rrTrSrr");
    }

    [Fact]
    public void Left_leads_from_the_first_button_on_a_row_to_the_row_itself()
    {
        // The row T has the buttons S and "a" on it.
        AssertLeadsFromSToT(Left, "TTSTaTT");
    }

    [Fact]
    public void Down_leads_from_a_row_to_the_next_row_rather_than_to_the_button_on_it()
    {
        // The row S has the button "a" on it, and T is the next row.
        AssertLeadsFromSToT(
            Down,
            """
            SSSaaS
            ......
            TTTTTT
            """
        );
    }

    [Fact]
    public void Down_leads_to_the_last_row_of_a_list_even_if_nothing_there_is_straight_below()
    {
        // T is the only control in the last row of the list. "x" is below the list, which Down must not leave yet.
        AssertLeadsFromSToT(
            Down,
            """
            a.b.S
            .....
            T....
            .....
            ..x..
            """,
            inList: "abST"
        );
    }

    [Fact]
    public void Down_leads_to_the_nearest_control_below_a_list_even_if_it_is_not_below_the_focused_button()
    {
        // S is the only button of a list, and a list is always as wide as the map. "x" is straight below S, but T is
        // nearer to the list.
        AssertLeadsFromSToT(
            Down,
            """
            ....S
            .....
            T....
            .....
            ....x
            """,
            inList: "S"
        );
    }

    [Fact]
    public void Down_leads_to_what_is_below_the_focused_button_rather_than_below_the_middle_of_its_row()
    {
        // The row of the list has the wide control "a" and the button S. "x" is below the middle of the row, but only
        // T is below S.
        AssertLeadsFromSToT(
            Down,
            """
            aaaaS
            .....
            ..x.T
            """,
            inList: "aS"
        );
    }

    [Fact]
    public void Right_leads_from_a_list_to_the_panel_beside_it_and_not_to_the_next_row()
    {
        // S and "a" are rows of a list, and T is beside it.
        AssertLeadsFromSToT(
            Right,
            """
            S....
            ....T
            a....
            """,
            inList: "Sa"
        );
    }

    [Fact]
    public void Up_enters_a_list_at_the_nearest_button_of_its_last_row()
    {
        // The last row of the list has the buttons "a" and T.
        AssertLeadsFromSToT(
            Up,
            """
            a...T
            .....
            ....S
            """,
            inList: "aT"
        );
    }

    /// <summary>Players want to go on where they were in the list.</summary>
    [Fact]
    public void Arrows_enter_a_list_at_its_selected_row()
    {
        // The row "a" is nearer, but T is selected.
        AssertLeadsFromSToT(
            Down,
            """
            ..S..
            .....
            a....
            T....
            """,
            inList: "aT",
            selected: 'T'
        );

        // Here, both rows are equally near.
        AssertLeadsFromSToT(
            Left,
            """
            a...
            ...S
            T...
            """,
            inList: "aT",
            selected: 'T'
        );
    }

    [Fact]
    public void Up_does_not_enter_a_list_at_its_selected_row_if_this_row_is_lower_than_the_focus()
    {
        // The selected row "b" is lower, and "a" is at the same height. So only T is above S.
        AssertLeadsFromSToT(
            Up,
            """
            T.....
            a....S
            b.....
            """,
            inList: "Tab",
            selected: 'b'
        );
    }

    [Fact]
    public void Within_a_list_Down_leads_to_the_next_row_and_not_to_the_selected_one()
    {
        // The row "a" is selected, but T comes first.
        AssertLeadsFromSToT(
            Down,
            """
            S
            .
            T
            .
            a
            """,
            inList: "STa",
            selected: 'a'
        );
    }

    [Fact]
    public void Down_passes_an_advert_but_Up_leads_to_it()
    {
        // Down passes by the advert "x" on the way to the next button, because players seldom want it. Up must lead to
        // it, because they could not reach it otherwise.
        AssertLeadsFromSToT(
            Down,
            """
            S..
            ...
            xxx
            ...
            T..
            """,
            advert: 'x'
        );
        AssertLeadsFromSToT(
            Up,
            """
            a..
            ...
            TTT
            ...
            S..
            """,
            advert: 'T'
        );
    }

    /// <summary>Rounding errors at positions such as 123.37 must not change which button is on a row.</summary>
    [Fact]
    public void Right_leads_from_a_row_to_the_button_on_it_at_any_scroll_position()
    {
        for (int step = 0; step < 1000; step++)
        {
            float scrolled = step * 0.37f;
            var row = new Rect(X: -300.1f, Y: 200 - scrolled, Width: 740.3f, Height: 68);
            // The button is inside the row, near its right end.
            var button = new ArrowTarget(new Rect(X: 320.7f, Y: row.Y + 12, Width: 44, Height: 44));

            var target = ArrowNavigation.ChooseTarget(new ArrowTarget(row), [button], Right);

            Assert.True(target == button, $"Wrong target for a row at {row}");
        }
    }

    /// <summary>Checks that the arrow leads from S to T, or nowhere if the map has no T.</summary>
    /// <param name="inList">The controls that are in a list. The list is as wide as the map.</param>
    /// <param name="selected">The selected row of the list.</param>
    /// <param name="advert">A control that players seldom want.</param>
    private static void AssertLeadsFromSToT(
        Vector2 arrow,
        string map,
        string inList = "",
        char? selected = null,
        char? advert = null
    )
    {
        string[] rows = map.Split('\n');
        Rect? listArea =
            inList == "" ? null : UnionOf(inList.Select(BoundsOf)) with { X = 0, Width = rows[0].Length * CellSize };
        var controls = map.Where(char.IsLetter).Distinct().ToDictionary(letter => letter, CreateControl);
        var start = controls['S'];
        List<ArrowTarget> otherControls = [.. controls.Values.Where(control => control != start)];

        var target = ArrowNavigation.ChooseTarget(start, otherControls, arrow);

        char? letterOfTarget = target == null ? null : controls.Single(control => control.Value == target).Key;
        char? expectedLetter = controls.ContainsKey('T') ? 'T' : null;
        Assert.True(letterOfTarget == expectedLetter, $"The arrow leads to \"{letterOfTarget}\" in\n{map}");

        ArrowTarget CreateControl(char letter)
        {
            bool isInList = inList.Contains(letter);
            return new ArrowTarget(
                BoundsOf(letter),
                Group: isInList ? 1 : 0,
                IsGroupStart: letter == selected,
                IsSeldomWanted: letter == advert,
                ListArea: isInList ? listArea : null
            );
        }

        Rect BoundsOf(char letter)
        {
            List<Rect> cells = [];
            for (int y = 0; y < rows.Length; y++)
            {
                for (int x = 0; x < rows[y].Length; x++)
                {
                    if (rows[y][x] == letter)
                        cells.Add(new Rect(x * CellSize, -y * CellSize, CellSize, CellSize));
                }
            }

            return UnionOf(cells);
        }

        static Rect UnionOf(IEnumerable<Rect> areas) => areas.Aggregate((all, area) => all.Union(area));
    }
}
