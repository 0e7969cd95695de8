namespace Orvane.Testing;

// Methods for the rows of lists, which are found by a text that they show. A row is a record's row in a list, or a
// child of a grid or table.
public partial class TestClient
{
    private const int FramesOfAGlide = 40;

    /// <summary>
    /// Scrolls until a row with this text, or with a text that contains it, is visible. Uses the topmost list with such
    /// a row.
    /// </summary>
    public SceneObject ScrollToRow(string text)
    {
        Client.MakeCurrent();
        Ui.Layout();
        var views = Scenes.FindAll<ScrollView>().Where(view => Obstacle(view.Owner) == null).Reverse().ToList();
        foreach (var says in (Func<string, bool>[])[shown => shown == text, shown => shown.Contains(text)])
        {
            foreach (var view in views)
            {
                if (
                    (view.Owner.Get<ListView>() is { } list ? SearchList(list, says) : SearchChildren(view, says)) is
                    { } row
                )
                {
                    return row;
                }
            }
        }

        Fail($"No row of a list that can be touched says \"{text}\"");
        return null!;
    }

    /// <summary>
    /// Scrolls to the row that shows the text, and taps the row's button with this name or caption. Without a button
    /// name, taps the row itself.
    /// </summary>
    public void TapInRow(string text, string? button = null)
    {
        var row = ScrollToRow(text);
        var target =
            button == null
                ? row
                : ActiveBelow(row).FirstOrDefault(part => part.Name == button || Says(part, button.Equals));
        if (target == null)
            Fail($"Nothing in the row \"{text}\" is named or says \"{button}\"");
        Tap(target!);
    }

    private static bool Says(SceneObject part, Func<string, bool> says) =>
        part.Get<Label>() is { } label && says(label.PlainText);

    private static SceneObject? RowThatSays(ScrollView view, Func<string, bool> says, Func<SceneObject, bool> isRow)
    {
        var row = ActiveBelow(view.Owner).FirstOrDefault(part => Says(part, says));
        while (row != null && row != view.Owner && !isRow(row))
            row = row.Parent;
        return row == view.Owner ? null : row;
    }

    private static SceneObject? SearchList(ListView list, Func<string, bool> says)
    {
        float before = list.Scroll.Offset;
        for (int index = -1; index < list.Count; index++)
        {
            if (index >= 0)
                list.ScrollIntoView(index);
            if (RowThatSays(list.Scroll, says, part => part.Parent?.Parent == list.Extent!.Owner) is { } row)
            {
                list.ScrollIntoView(list.IndexOf(row));
                return row;
            }
        }

        list.Scroll.ScrollTo(before);
        return null;
    }

    private SceneObject? SearchChildren(ScrollView view, Func<string, bool> says)
    {
        if (FindRow()?.Find<Widget>() is not { } widget)
            return null;

        // The game can replace the rows while the view glides.
        view.ScrollIntoView(widget.ScreenBounds);
        Step(FramesOfAGlide);
        return FindRow();

        SceneObject? FindRow() => RowThatSays(view, says, part => part.Parent!.Get<ChildLayout>() != null);
    }
}
