using System.Diagnostics;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>Opening the shared popups, with the frame that lays them out. Run alone, "first" includes compiling their code.</summary>
public sealed class WidgetPopups : Topic
{
    private const string Menu = """<scene base="menu"><KQ_UIBase /><KQ_LinkResourceCtrl m_eResourceType="fame" /></scene>""";

    public override void Run()
    {
        using var folder = new TempFolder();
        using var game = new TestClient();
        game.UseDevice(folder.Path, Repository.BuiltContent);
        game.OpenBuiltContent();
        KQ_ResMGR.a_inst.Initialize();

        // As far as every player has come before one of these can open: through the login and the choice of a character, to a menu.
        SampleGame.Begin();
        game.Run(KQ_ResMGR.a_inst.InitGlobalOBJs());
        Scenes.Load("ui_scene_character");
        game.Step(10);
        game.AddLayouts(("scenes/menu", Menu));
        Scenes.Load("menu");
        game.Step(10);

        var screen = KQ_UIBase.a_vCurrentUI!;
        var link = Scenes.Find<KQ_LinkResourceCtrl>()!;
        SampleGame.Account.GetCharacterDB()!.a_vBuffCMD.AddBuff(3, 100_000, 0);
        screen.a_vDirectValueData.a_lAfterValue = 1250;
        Open("a reward", () => screen.OpenRewardInfoCTRL()!.ResetLetterReward(KQ_ResourceType.gold, 0, 2500));
        Open("a buff", () => screen.OpenRewardInfoCTRL()!.InitBuff(3));
        Open("a changed value", () => screen.AddDirectValueCtrl(KQ_DirectShowType.count));
        Open("where to get a resource", link.OnActivate);
        Open("beside them: a message box", () => screen.MessageBox(KQ_MBType.OneButton, "Hello", ["text_key_ui_ok"]));

        void Open(string what, Action open)
        {
            var watch = Stopwatch.StartNew();
            OpenAndClose(open);
            Report($"{what}, first", $"{watch.Elapsed.TotalMilliseconds,9:F3} ms");
            Measure($"{what}, again", () => OpenAndClose(open), 10);
        }

        void OpenAndClose(Action open)
        {
            open();
            game.Step();
            screen.DestroyUI(screen.a_vPopupUIs!.Children[^1]);
            game.Step();
        }
    }
}
