using System.Diagnostics;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// A stage without window or service. From the switch to the first playable frame must stay under 1.5 s, and the frame
/// in which a wave of ten appears under 16 ms. "First" is true only when this topic runs alone.
/// </summary>
public sealed class StagePlay : Topic
{
    private const int Wave = 10,
        FramesOfAnEntrance = 120;

    public override void Run()
    {
        using var game = BenchGame.Offline();
        Desktop.Precompiler.Start(typeof(Client).Assembly, typeof(KQ_UIBase).Assembly).Join();
        foreach (var (what, stageID) in new[] { ("first", 10300), ("same place", 10500), ("another place", 21100) })
        {
            Enter(game, what, stageID);
            Spawn(game, what);
        }

        var panel = ((KQ_PlayUI)KQ_UIBase.a_vCurrentUI!).a_vGamePanel!;
        game.Step(1, 0);
        Measure("the panel's frame between two seconds", panel.UpdateUI);
    }

    private static void Enter(TestClient game, string what, int stageID)
    {
        var (door, before, watch) = (new SceneObject("door"), KQ_UIBase.a_vCurrentUI, Stopwatch.StartNew());
        door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>() }).LoadStage(stageID);
        StartUp.Watch(game, $"{what}: loading", () =>
            KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage && stage != before
        );
        Report($"{what}: to the first playable frame", $"{watch.Elapsed.TotalMilliseconds, 9:F1} ms");
    }

    private static void Spawn(TestClient game, string what)
    {
        var stage = (KQ_PlayUI)KQ_UIBase.a_vCurrentUI!;
        var rows = KQ_GameMGR
            .a_inst.GetRows<KQ_SpawnData>(KQ_ChartType.Spawn)
            .Where(row => row.a_eRelationType == KQ_RelationType.enemy);
        foreach (var row in rows.Take(Wave))
            stage.SpawnUnit(row, Vector3.Zero);

        double longest = 0;
        for (int frame = 0; frame < FramesOfAnEntrance; frame++)
        {
            double start = ProcessorTime();
            game.Client.Frame(TestClient.FrameSeconds);
            longest = Math.Max(longest, ProcessorTime() - start);
        }

        Report($"{what}: longest frame as {stage.a_dicUNIT.Count - 1} monsters appear", $"{longest, 9:F2} ms");
    }
}
