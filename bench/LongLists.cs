using System.Text;

namespace Orvane.Bench;

/// <summary>A thousand records in the list widget, which is to open within 16 ms, and in a plain grid.</summary>
public sealed class LongLists : Topic
{
    private const int Records = 1000;

    private const string Row = """
        <button style="row" size="560 64">
          <sprite at="left 8 0" size="48" /><label at="left 72 -10" text="?" />
          <label at="left 72 14" style="small" text="Lv. 45" />
          <button at="right -8 0" size="120 48" text="Receive" />
        </button>
        """;

    public override void Run()
    {
        using var client = new Client();
        var bundle = Bundle.FromEntries(
            "bench",
            [
                Layout("row", Row),
                Layout("list", """<ui><list size="600 560" row="row" cell="0 72" /></ui>"""),
                Layout("grid", """<ui><scroll size="600 560"><grid cell="0 72" /></scroll></ui>"""),
            ]
        );
        string[] names = [.. Enumerable.Range(0, Records).Select(number => $"Player {number}")];
        void Fill(Button row, string name) => row.Owner.Find<Label>()!.Text = name;

        Compare("list", screen => screen.Find<ListView>()!.Show<Button, string>(names, Fill));
        Compare("grid", screen =>
        {
            var (row, grid) = (bundle.Load<SceneObject>("row")!, screen.Find<Grid>()!);
            Array.ForEach(names, name => Fill(row.Clone(grid.Owner).Get<Button>()!, name));
        });

        void Compare(string kind, Action<SceneObject> fill)
        {
            SceneObject Open()
            {
                var opened = bundle.Load<SceneObject>(kind)!.Clone();
                fill(opened);
                client.Frame(1f / 60);
                return opened;
            }

            Measure(
                $"{Records:N0} rows in a {kind}: opening, the first frame, and closing",
                () => Open().DestroyNow(),
                callsARound: 1
            );
            var view = Open().Find<ScrollView>()!;
            Measure("   a frame while it scrolls", callsARound: 20, action: () =>
            {
                view.ScrollTo((view.Offset + 30) % 60_000);
                client.Frame(1f / 60);
            });
            view.Owner.Parent!.DestroyNow();
        }
    }

    private static (string, Func<byte[]>) Layout(string path, string xml) =>
        ($"{path}.layout", () => Encoding.UTF8.GetBytes(xml));
}
