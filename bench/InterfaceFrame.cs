using System.Text;

namespace Orvane.Bench;

/// <summary>
/// A screen with 120 item slots, as in a full inventory: laying it out, finding the control under a touch, and
/// measuring a new text.
/// </summary>
public sealed class InterfaceFrame : Topic
{
    private const int SlotCount = 120;

    private const string SlotLayout = """
        <button style="plain" size="80">
          <sprite size="58" /><sprite at="5 5" size="24" /><label at="bottom-left 6 -6" text="45" />
          <label at="bottom-right" text="+9" />
        </button>
        """;

    /// <summary>Creates the screen from a layout, and measures frames, touches and texts.</summary>
    public override void Run()
    {
        using var client = new Client();
        string slots = string.Concat(Enumerable.Repeat(SlotLayout, SlotCount));
        string layout = $"""<ui><scroll size="900 600"><grid cell="88" columns="10">{slots}</grid></scroll></ui>""";
        var screen = Bundle
            .FromEntries("bench", [("screen.layout", () => Encoding.UTF8.GetBytes(layout))])
            .Load<SceneObject>("screen")!
            .Clone();
        var widgets = screen.FindAll<Widget>();

        // Using the results prevents the compiler from leaving out the calculations.
        var sum = Vector2.Zero;
        Measure($"a frame with {widgets.Count} widgets in a scroll view", () => client.Frame(1f / 60));
        Measure("for comparison: a loop that reads where they are on the screen", () =>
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
        int next = 0;
        Measure("a label gets a new text and tells its width", () =>
        {
            label.Text = texts[next++ % texts.Length];
            sum += label.Size;
        });
    }
}
