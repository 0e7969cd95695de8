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
        // Each letter is a control. S has the focus, and the arrow must lead to T.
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
        // The map has no target T, so the focus must stay at S.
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
        // Each letter is a control. S has the focus, and the arrow must lead to T.
        AssertLeadsFromSToT(
            Down,
            """
            SS...
            ...aa
            .....
            TT...
            """
        );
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
    public void An_arrow_leads_to_the_side_if_nothing_is_straight_ahead()
    {
        // Each letter is a control. S has the focus, and the arrow must lead to T.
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
        // Each letter is a control. S has the focus, and the arrow must lead to T.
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
    public void Right_leads_to_another_panel_at_a_different_height()
    {
        // Each letter is a control. S has the focus, and the arrow must lead to T.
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
    public void Right_does_not_lead_steeply_up_to_a_corner()
    {
        // The map has no target T, so the focus must stay at S.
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
        // The map has no target T, so the focus must stay at S.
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
        // Each letter is a control. S has the focus, and the arrow must lead to T.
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
    public void Left_and_Right_lead_from_a_row_through_the_buttons_on_it()
    {
        // The row is a control itself, and the buttons are in front of it. Right leads to its first button.
        AssertLeadsFromSToT(Right, "SSSTTS");
        AssertLeadsFromSToT(Right, "SSTSaSS");

        // Left leads from the second button to the first, and from there back to the row.
        AssertLeadsFromSToT(Left, "rrTrSrr");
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
    public void Down_leads_to_the_last_short_row_of_a_grid_before_it_leaves_the_grid()
    {
        // T is the only control in the last row of the grid. The control "x" does not belong to the grid.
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
    public void Down_leads_from_a_list_to_what_is_below_wherever_the_buttons_of_the_list_are()
    {
        // The list is as wide as the map, so it does not matter that S is on the right.
        AssertLeadsFromSToT(
            Down,
            """
            ....S
            .....
            T....
            """,
            inList: "S"
        );
    }

    [Fact]
    public void Down_leads_from_a_button_on_a_row_to_what_is_below_this_button()
    {
        // The control "x" is below the middle of the row, but not below S.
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

    [Fact]
    public void Arrows_enter_a_list_at_its_selected_row()
    {
        // The first row is nearer, but the second one is selected.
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
    public void Arrows_do_not_enter_a_list_at_a_selected_row_that_is_behind_the_focus()
    {
        // The selected row "b" is below the start, but the arrow points up.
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

    /// <summary>Rows have such positions while a list scrolls or a window slides in.</summary>
    [Fact]
    public void Right_leads_from_a_row_to_its_button_at_any_fraction_of_a_unit()
    {
        for (int step = 0; step < 1000; step++)
        {
            var row = new Rect(-300.1f, 200 - step * 0.37f, 740.3f, 68);
            var button = new ArrowTarget(new Rect(320.7f, row.Y + 12, 44, 44));

            var target = ArrowNavigation.ChooseTarget(new ArrowTarget(row), [button], Right);

            Assert.True(target == button, $"Wrong target for a row at {row}");
        }
    }

    /// <summary>Checks that the arrow leads from S to T, or nowhere if the map has no T.</summary>
    /// <param name="inList">The controls that are in a list. The list covers the whole map.</param>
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
        var listArea = new Rect(0, (1 - rows.Length) * CellSize, rows[0].Length * CellSize, rows.Length * CellSize);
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

            return cells.Aggregate((all, cell) => all.Union(cell));
        }
    }
}
