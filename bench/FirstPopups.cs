using System.Collections;
using Orvane.Desktop;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// The longest frame while a popup opens for the first and second time, and while it closes, in a real window. It must
/// need less than 16 ms of the main thread's processor time. The first opening is only measured correctly if this topic
/// runs alone.
/// </summary>
public sealed class FirstPopups : Topic
{
    private const int FramesPerAnimation = 15;
    private const int FramesUntilPrepared = 120;

    // Developer scenes, and their buttons that open popups.
    private static readonly (string Scene, string[] Buttons)[] Popups =
    [
        ("dev_options", ["menu", "page_game", "page_general", "language_list", "review"]),
        (
            "dev_rewards",
            ["letterGold", "buffHours", "soulResting", "forceMissing", "changeUp", "linkFame", "linkAll", "linkShop"]
        ),
    ];

    public override bool NeedsDisplay => true;

    /// <summary>Opens a window, prepares the game as the login does, and then opens the popups.</summary>
    public override void Run()
    {
        using var game = new BenchGame();
        Dev.DevContent.Open(Repository.BuiltContent);
        using var window = new GameWindow("Orvane", (1920, 1080), hidden: true);

        // Before a player can open one of these popups, the game has compiled its code and loaded the options. The
        // scenes prepare the popups in the same way as the login.
        CompileGame();
        KQ_ResMGR.a_inst.Initialize();
        KQ_ResMGR.a_inst.SaveLocalConfig(1);
        window.Run(OpenPopups().MoveNext);
    }

    /// <summary>
    /// Opens and closes each popup twice, and prints the longest frame of each time. The window runs this frame by
    /// frame.
    /// </summary>
    private static IEnumerator OpenPopups()
    {
        foreach (var (scene, buttons) in Popups)
        {
            Scenes.Load(scene);
            for (int frame = 0; frame < FramesUntilPrepared; frame++)
                yield return null;

            foreach (string name in buttons)
            {
                var opener = Scenes.FindAll<Button>().First(button => button.Owner.Name == name);
                var longestFrames = new List<double>();
                Action[] steps = [opener.OnClick, CloseTopmost, opener.OnClick, CloseTopmost];
                foreach (var step in steps)
                {
                    double frameStart = ProcessorTime();
                    double longestFrame = 0;
                    step();
                    for (int frame = 0; frame < FramesPerAnimation; frame++)
                    {
                        yield return null;
                        longestFrame = Math.Max(longestFrame, ProcessorTime() - frameStart);
                        frameStart = ProcessorTime();
                    }

                    longestFrames.Add(longestFrame);
                }

                Report(
                    $"{scene}: {name}",
                    $"first {longestFrames[0], 6:F2} ms, again {longestFrames[2], 6:F2} ms, closing "
                        + $"{longestFrames[1], 6:F2} ms"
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
