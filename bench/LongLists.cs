/*
 * Times two ways of showing the same thousand names: a list that gets the names and a callback for
 * its rows, and a grid that gets one cloned button per name. Both screens come from layouts
 * bundled in memory. MeasureScreen treats them alike, first opening and closing, then scrolling,
 * so only the layout and the fill callback differ.
 */
using System.Text;

namespace Orvane.Bench;

/// <summary>
/// A thousand records in a <see cref="ListView"/>, which must open within 16 ms. For comparison, a grid creates a row
/// for each record.
/// </summary>
public sealed class LongLists : Topic
{
    private const int RecordCount = 1000;
    private const float FrameSeconds = 1f / 60;

    private const string RowLayout = """
        <button style="row" size="560 64">
          <sprite at="left 8 0" size="48" /><label at="left 72 -10" text="?" />
          <label at="left 72 14" style="small" text="Lv. 45" />
          <button at="right -8 0" size="120 48" text="Receive" />
        </button>
        """;

    /// <summary>Measures opening and scrolling a list and a grid with the same rows.</summary>
    public override void Run()
    {
        using var client = new Client();
        var bundle = Bundle.FromEntries(
            "bench",
            [
                Layout("row", RowLayout),
                Layout("list", """<ui><list size="600 560" row="row" cell="0 72" /></ui>"""),
                Layout("grid", """<ui><scroll size="600 560"><grid cell="0 72" /></scroll></ui>"""),
            ]
        );
        string[] names = [.. Enumerable.Range(0, RecordCount).Select(number => $"Player {number}")];
        MeasureScreen("list", screen => screen.Find<ListView>()!.Show<Button, string>(names, FillRow));
        MeasureScreen("grid", screen =>
        {
            var rowTemplate = bundle.Load<SceneObject>("row")!;
            var grid = screen.Find<Grid>()!;
            foreach (string name in names)
                FillRow(rowTemplate.Clone(grid.Owner).Get<Button>()!, name);
        });

        void MeasureScreen(string kind, Action<SceneObject> fill)
        {
            Measure(
                $"{RecordCount:N0} rows in a {kind}: opening, the first frame, and closing",
                () => Open().DestroyNow(),
                callsPerRound: 1
            );
            var view = Open().Find<ScrollView>()!;
            Measure("   a frame while it scrolls", callsPerRound: 20, action: () =>
            {
                // Moves 30 units per frame and wraps to the top after 2,000 frames. At 72 units
                // per row the content is 72,000 high and the view 560, so offsets end at 71,440;
                // staying below 60,000 keeps each measured frame a real move.
                view.ScrollTo((view.Offset + 30) % 60_000);
                client.Frame(FrameSeconds);
            });
            // Both layouts put the scrolled element directly under the root, so its parent is the
            // whole screen. Left open, it would still be there while the other kind is measured.
            view.Owner.Parent!.DestroyNow();

            SceneObject Open()
            {
                var screen = bundle.Load<SceneObject>(kind)!.Clone();
                fill(screen);
                client.Frame(FrameSeconds);
                return screen;
            }
        }
    }

    private static void FillRow(Button row, string name) => row.Owner.Find<Label>()!.Text = name;

    private static (string, Func<byte[]>) Layout(string path, string xml) =>
        ($"{path}.layout", () => Encoding.UTF8.GetBytes(xml));
}
