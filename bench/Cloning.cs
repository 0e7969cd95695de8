using System.Text;

namespace Orvane.Bench;

/// <summary>
/// A copy of a template of 100 objects, which must take under 0.5 ms, beside the same objects made by hand.
/// </summary>
public sealed class Cloning : Topic
{
    private const int Rows = 33;

    public override void Run()
    {
        using var client = new Client();
        string rows = string.Concat(
            Enumerable
                .Range(0, Rows)
                .Select(row =>
                    $"""
                        <sprite at="top 0 {row * 40}" size="400 32" sprite="row" click="#name{row}.UpdateAnchor()">
                          <sprite at="left 8 0" size="24" sprite="icon_gold" />
                          <label id="name{row}" at="left 40 0" text="Aldric" />
                        </sprite>
                        """
                )
        );
        var template = Bundle
            .FromEntries(
                "bench",
                [("list.layout", () => Encoding.UTF8.GetBytes($"<object size='400'>{rows}</object>"))]
            )
            .Load<SceneObject>("list")!;

        double cloned = Measure("100 widgets with 33 inner references: cloned and destroyed", () =>
            template.Clone().DestroyNow()
        );
        double made = Measure("the same made by hand and destroyed", () => MakeByHand().DestroyNow());
        Report("cloning to making", $"{cloned / made, 9:F1} x");
    }

    private static SceneObject MakeByHand()
    {
        var list = new SceneObject("list");
        list.Add(new Widget { Size = new Vector2(400) });
        for (int i = 0; i < Rows; i++)
        {
            var row = new SceneObject("row", list);
            row.Add(
                new Sprite
                {
                    SpriteName = "row",
                    Size = new Vector2(400, 32),
                    Anchor = new Vector2(0.5f, 1),
                }
            );
            row.Add<TouchArea>();
            new SceneObject("icon", row).Add(
                new Sprite
                {
                    SpriteName = "icon_gold",
                    Size = new Vector2(24),
                    Anchor = new Vector2(0, 0.5f),
                }
            );
            var name = new SceneObject("name", row).Add(new Label { Text = "Aldric", Anchor = new Vector2(0, 0.5f) });
            name.Owner.Add<LocalizedLabel>();
            row.Add<Button>().Clicked.Add(new Callback(name, nameof(Widget.UpdateAnchor)));
        }

        return list;
    }
}
