using System.Text;

namespace Orvane.Bench;

/// <summary>
/// Copying a template with 100 objects, which must take less than 0.5 ms. For comparison, code creates the same objects
/// one by one.
/// </summary>
public sealed class Cloning : Topic
{
    // Each row has three objects.
    private const int RowCount = 33;

    /// <summary>Measures the copy of a template, and the same objects created with code.</summary>
    public override void Run()
    {
        using var client = new Client();
        string rows = string.Concat(
            Enumerable
                .Range(0, RowCount)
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

        double cloneMilliseconds = Measure("clone and destroy a template of 100 objects", () =>
            template.Clone().DestroyNow()
        );
        double codeMilliseconds = Measure("for comparison: create and destroy them with code", () =>
            CreateWithCode().DestroyNow()
        );
        Report("time of cloning, compared with code", $"{cloneMilliseconds / codeMilliseconds, 9:F1} x");
    }

    /// <summary>Creates the objects of the template one by one.</summary>
    private static SceneObject CreateWithCode()
    {
        var list = new SceneObject("list");
        list.Add(new Widget { Size = new Vector2(400) });
        for (int i = 0; i < RowCount; i++)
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
