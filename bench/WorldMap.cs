using System.Collections;
using System.Diagnostics;
using Orvane.Desktop;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// The world map in a real window, without a service. It must open in under 0.5 s, and turn a chapter without a frame
/// of over 16 ms of the main thread's time on the processor.
/// </summary>
public sealed class WorldMap : Topic
{
    private const int FramesOfATurn = 60;

    public override void Run()
    {
        if (WindowSystem.UnavailableReason != null)
        {
            Report("needs a display", "try xvfb-run");
            return;
        }

        using var game = new BenchGame();
        using var window = new GameWindow("Orvane", (1920, 1080), hidden: true);
        var compiling = Precompiler.Start(
            typeof(Client).Assembly,
            typeof(GameWindow).Assembly,
            typeof(KQ_UIBase).Assembly
        );
        KQ_ResMGR.a_inst.Initialize();
        KQ_ResMGR.a_inst.a_bOFFLINE = true;
        Dev.SampleGame.Begin();
        Dev.SampleGame.Account.GetCharacterDB()!.GetStageDB(KQ_TutorialMGR.IntroStageID)!.a_eResult =
            KQ_StageResult.Perfect;
        compiling.Join();
        window.Run(Visit().MoveNext);
    }

    private static IEnumerator Visit()
    {
        // The way there leads through the town.
        Scenes.Load(KQ_Constant.m_strSceneTown);
        for (int frame = 0; frame < FramesOfATurn; frame++)
            yield return null;
        foreach (string visit in (string[])["first", "second"])
        {
            var (watch, before) = (Stopwatch.StartNew(), ProcessorTime());
            Scenes.Load(KQ_Constant.m_strSceneStage);
            yield return null;
            yield return null;
            Report(
                $"{visit} visit, until the chapter is drawn",
                $"{watch.ElapsedMilliseconds, 6} ms, main thread {ProcessorTime() - before:F0} ms"
            );
        }

        var map = (KQ_StageUI)KQ_UIBase.a_vCurrentUI!;
        foreach (
            var (what, step) in new (string, Action)[]
            {
                ("arriving", () => { }),
                ("next", map.OnNEXT),
                ("previous", map.OnPREV),
            }
        )
        {
            var (before, most) = (ProcessorTime(), 0.0);
            step();
            for (int frame = 0; frame < FramesOfATurn; frame++)
            {
                yield return null;
                (before, most) = (ProcessorTime(), Math.Max(most, ProcessorTime() - before));
            }

            Report($"longest frame: {what}", $"{most, 6:F1} ms");
        }
    }
}
