using System.Collections;
using System.Diagnostics;
using Orvane.Desktop;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// The world map in a real window, without a service. It must open within half a second. While the player changes the
/// chapter, no frame must need more than 16 ms of the main thread's processor time.
/// </summary>
public sealed class WorldMap : Topic
{
    private const int FramesPerAnimation = 60;

    public override bool NeedsDisplay => true;

    /// <summary>Opens a window, prepares the game, and visits the map.</summary>
    public override void Run()
    {
        using var game = BenchGame.Offline();
        using var window = new GameWindow("Orvane", (1920, 1080), hidden: true);
        CompileGame();

        // Otherwise the map would open at the intro.
        var intro = Dev.SampleGame.Account.GetCharacterDB()!.GetStageDB(KQ_TutorialMGR.IntroStageID)!;
        intro.a_eResult = KQ_StageResult.Perfect;
        window.Run(VisitMap().MoveNext);
    }

    /// <summary>Opens the map twice and changes the chapter. The window runs this frame by frame.</summary>
    private static IEnumerator VisitMap()
    {
        // Players come from the town, which has already loaded a part of what the map needs.
        Scenes.Load(KQ_Constant.m_strSceneTown);
        for (int frame = 0; frame < FramesPerAnimation; frame++)
            yield return null;

        foreach (string visit in (string[])["first", "second"])
        {
            var watch = Stopwatch.StartNew();
            double processorStart = ProcessorTime();
            Scenes.Load(KQ_Constant.m_strSceneStage);
            yield return null;
            yield return null;
            Report(
                $"{visit} visit, until the chapter is drawn",
                $"{watch.ElapsedMilliseconds, 6} ms, main thread {ProcessorTime() - processorStart:F0} ms"
            );
        }

        var map = (KQ_StageUI)KQ_UIBase.a_vCurrentUI!;
        (string What, Action Step)[] steps = [("arriving", () => { }), ("next", map.OnNEXT), ("previous", map.OnPREV)];
        foreach (var (what, step) in steps)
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

            Report($"longest frame: {what}", $"{longestFrame, 6:F1} ms");
        }
    }
}
