using System.Text;

namespace Orvane.Bench;

/// <summary>
/// A full inventory screen: laying it out, finding what a touch hits, and measuring a label's new text.
/// </summary>
public sealed class InterfaceFrame : Topic
{
    private const int Slots = 120;

    private const string Slot = """
        <button style="plain" size="80">
          <sprite size="58" /><sprite at="5 5" size="24" /><label at="bottom-left 6 -6" text="45" />
          <label at="bottom-right" text="+9" />
        </button>
        """;

    public override void Run()
    {
        using var client = new Client();
        string slots = string.Concat(Enumerable.Repeat(Slot, Slots));
        string layout = $"""<ui><scroll size="900 600"><grid cell="88" columns="10">{slots}</grid></scroll></ui>""";
        var screen = Bundle
            .FromEntries("bench", [("screen.layout", () => Encoding.UTF8.GetBytes(layout))])
            .Load<SceneObject>("screen")!
            .Clone();
        var widgets = screen.FindAll<Widget>();
        var sum = Vector2.Zero;
        Measure($"a frame with {widgets.Count} widgets in a scroll view", () => client.Frame(1f / 60));
        Measure("beside it: a bare loop that reads their places on screen", () =>
        {
            foreach (var widget in widgets)
                sum += widget.ScreenBounds.Centre;
        });
        Measure("a touch that misses them all", () => Ui.Current.Canvas.AreaAt(new Vector2(600, 0)));

        var label = screen.Find<Label>()!;
        string[] texts =
        [
            "[FFEB00]Dawnbreaker[-] +9 was sold for 12,480 gold",
            "[185DFF]Iron helmet[-] +2 was sold for 310 gold",
        ];
        int turn = 0;
        Measure("a label gets a new text and tells its width", () =>
        {
            label.Text = texts[turn++ % texts.Length];
            sum += label.Size;
        });
    }
}
