/*
 * Sets up a client with the built content, goes through the start-up that the popups rely on, and
 * then times six of them on one showcase screen. Watch opens and closes each repeatedly through
 * WithFrame, so a time includes one step of the game, and reports the first opening apart from the
 * medians.
 */
using System.Diagnostics;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>Opening and closing the option screens, each with its frame. Run alone, "first" includes compiling their code.</summary>
public sealed class OptionPopups : Topic
{
    private const int Repeats = 31;

    public override void Run()
    {
        using var folder = new TempFolder();
        using var game = new TestClient();
        game.UseDevice(folder.Path, Repository.BuiltContent);
        game.OpenBuiltContent();
        KQ_ResMGR.a_inst.Initialize();

        // What the login has done before any of them can open.
        KQ_ResMGR.a_inst.SaveLocalConfig(1);
        SampleGame.Begin();
        game.Run(KQ_ResMGR.a_inst.InitGlobalOBJs());
        Scenes.Load(KQ_ResMGR.CharacterScene);
        game.Step(10);
        Scenes.Load("dev_options");
        game.Step(10);

        var screen = Scenes.Find<OptionsShowcase>()!;
        Watch("the menu", screen.OpenOptionSettingMenu);
        Watch("the game page", () => screen.ShowPage(KQ_UseOption.GameSetting));
        Watch("the general page", () => screen.ShowPage(KQ_UseOption.GeneralSettinge));
        Watch("the language list", screen.OpenLanguageSet);
        Watch("the review question", screen.ShowReviewQuestion);
        Watch("beside them: a message box", () => screen.MessageBox(KQ_MBType.OneButton, "Hello", ["text_key_ui_ok"]));

        void Watch(string what, Action open)
        {
            // Opening and closing alternate, so the topmost popup is the one just opened. ToList
            // runs the pairs once; without it, each later use of the query would open everything
            // again.
            var times = Enumerable.Range(0, Repeats).Select(_ => (Open: WithFrame(open), Close: WithFrame(CloseTopmost))).ToList();
            // The median of 31 sorted times is at index 15, with 15 on either side. A slow first
            // opening is among them but hardly moves it.
            double again = times.Select(time => time.Open).Order().ElementAt(Repeats / 2);
            double close = times.Select(time => time.Close).Order().ElementAt(Repeats / 2);
            Report(what, $"first {times[0].Open,6:F2} ms, again {again,6:F2} ms, closing {close,6:F2} ms");
        }

        void CloseTopmost() => screen.DestroyUI(screen.a_vPopupUIs!.Children[^1]);

        double WithFrame(Action action)
        {
            long start = Stopwatch.GetTimestamp();
            action();
            game.Step();
            return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }
    }
}
