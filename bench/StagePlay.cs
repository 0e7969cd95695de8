using System.Diagnostics;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// Entering a stage, without a window and without a service. It must take less than 1.5 s until the player can play. No
/// frame must take longer than 16 ms when ten monsters appear. The first stage is only measured correctly if this topic
/// runs alone.
/// </summary>
public sealed class StagePlay : Topic
{
    private const int MonsterCount = 10;

    // Number of frames until the monsters have fully appeared.
    private const int SpawnFrames = 120;

    /// <summary>Enters three stages: the first one, one at the same place, and one at another place.</summary>
    public override void Run()
    {
        using var game = BenchGame.Offline();
        CompileGame();
        foreach (var (what, stageID) in new[] { ("first", 10300), ("same place", 10500), ("another place", 21100) })
        {
            EnterStage(game, what, stageID);
            SpawnMonsters(game, what);
        }

        var panel = ((KQ_PlayUI)KQ_UIBase.a_vCurrentUI!).a_vGamePanel!;
        game.Step(1, 0);
        Measure("the panel's frame between two seconds", panel.UpdateUI);
    }

    private static void EnterStage(TestClient game, string what, int stageID)
    {
        var previousScreen = KQ_UIBase.a_vCurrentUI;
        var watch = Stopwatch.StartNew();
        var door = new SceneObject("door");
        door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>() }).LoadStage(stageID);
        StartUp.MeasureWait(game, $"{what}: loading", () =>
            KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage && stage != previousScreen
        );
        Report($"{what}: to the first playable frame", $"{watch.Elapsed.TotalMilliseconds, 9:F1} ms");
    }

    /// <summary>Lets monsters appear, and prints the longest frame.</summary>
    private static void SpawnMonsters(TestClient game, string what)
    {
        var stage = (KQ_PlayUI)KQ_UIBase.a_vCurrentUI!;
        var rows = KQ_GameMGR
            .a_inst.GetRows<KQ_SpawnData>(KQ_ChartType.Spawn)
            .Where(row => row.a_eRelationType == KQ_RelationType.enemy);
        foreach (var row in rows.Take(MonsterCount))
            stage.SpawnUnit(row, Vector3.Zero);

        double longestFrame = 0;
        for (int frame = 0; frame < SpawnFrames; frame++)
        {
            double start = ProcessorTime();
            game.Client.Frame(TestClient.FrameSeconds);
            longestFrame = Math.Max(longestFrame, ProcessorTime() - start);
        }

        Report($"{what}: longest frame as {stage.a_dicUNIT.Count - 1} monsters appear", $"{longestFrame, 9:F2} ms");
    }
}
