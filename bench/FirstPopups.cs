using System.Collections;
using Orvane.Desktop;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// The longest frame of a popup's first and second opening and of its closing, in a real window, in the main thread's
/// time on the processor. It must stay below 16 ms. "First" is true only when this topic runs alone.
/// </summary>
public sealed class FirstPopups : Topic
{
    private const int FramesOfAMotion = 15;
    private const int FramesOfALogin = 120;

    private static readonly (string Scene, string[] Buttons)[] Popups =
    [
        ("dev_options", ["menu", "page_game", "page_general", "language_list", "review"]),
        (
            "dev_rewards",
            ["letterGold", "buffHours", "soulResting", "forceMissing", "changeUp", "linkFame", "linkAll", "linkShop"]
        ),
    ];

    public override void Run()
    {
        if (WindowSystem.UnavailableReason != null)
        {
            Report("needs a display", "try xvfb-run");
            return;
        }

        using var game = new BenchGame();
        Dev.DevContent.Open(Repository.BuiltContent);
        using var window = new GameWindow("Orvane", (1920, 1080), hidden: true);

        // What every player has been through before one of these can open. The scenes prepare the popups as the login
        // does.
        var compiling = Precompiler.Start(
            typeof(Client).Assembly,
            typeof(GameWindow).Assembly,
            typeof(KQ_UIBase).Assembly
        );
        KQ_ResMGR.a_inst.Initialize();
        KQ_ResMGR.a_inst.SaveLocalConfig(1);
        compiling.Join();
        window.Run(Visit().MoveNext);
    }

    private static IEnumerator Visit()
    {
        foreach (var (scene, buttons) in Popups)
        {
            Scenes.Load(scene);
            for (int frame = 0; frame < FramesOfALogin; frame++)
                yield return null;
            foreach (string name in buttons)
            {
                var opener = Scenes.FindAll<Button>().First(button => button.Owner.Name == name);
                var longest = new List<double>();
                foreach (var step in new Action[] { opener.OnClick, CloseTopmost, opener.OnClick, CloseTopmost })
                {
                    var (before, most) = (ProcessorTime(), 0.0);
                    step();
                    for (int frame = 0; frame < FramesOfAMotion; frame++)
                    {
                        yield return null;
                        (before, most) = (ProcessorTime(), Math.Max(most, ProcessorTime() - before));
                    }

                    longest.Add(most);
                }

                Report(
                    $"{scene}: {name}",
                    $"first {longest[0], 6:F2} ms, again {longest[2], 6:F2} ms, closing {longest[1], 6:F2} ms"
                );
            }
        }
    }

    private static void CloseTopmost()
    {
        var screen = KQ_UIBase.a_vCurrentUI!;
        screen.DestroyUI(screen.a_vPopupUIs!.Children.LastOrDefault());
    }
}
