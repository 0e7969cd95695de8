using Orvane.Dev;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// A hero who fights automatically against many monsters, without a window. With 40 monsters, a frame must take less
/// than 3 ms on average, and never more than 8 ms.
/// </summary>
public sealed class Melee : Topic
{
    private const int WarmUpFrames = 600;
    private const int MeasuredFrames = 1800;

    // Number of monsters in the layout of the scene.
    private const int MonstersInLayout = 40;

    public override void Run() => Array.ForEach([10, 40, 160], Fight);

    /// <summary>
    /// Measures frames of a fight against a number of monsters, and counts frames that allocate memory.
    /// </summary>
    private static void Fight(int monsters)
    {
        using var game = new BenchGame();
        DevContent.Open(Repository.BuiltContent);
        KQ_ResMGR.a_inst.Initialize();
        Scenes.Loaded += () => SetMonsterCount(monsters);
        KQ_ResMGR.a_inst.LoadScene("dev_crowd");
        game.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching);
        CompileGame();
        var collector = new GarbageCollector();
        for (int frame = 0; frame < WarmUpFrames; frame++)
        {
            game.Step();
            collector.AfterFrame();
        }

        var times = new double[MeasuredFrames];
        int uneventfulFrames = 0;
        int uneventfulFramesWithGarbage = 0;
        for (int frame = 0; frame < MeasuredFrames; frame++)
        {
            var unitsBefore = SummarizeUnits();
            double start = ProcessorTime();
            long bytesBefore = GC.GetAllocatedBytesForCurrentThread();
            game.Client.Frame(TestClient.FrameSeconds);
            bool hasAllocated = GC.GetAllocatedBytesForCurrentThread() > bytesBefore;
            collector.AfterFrame();
            times[frame] = ProcessorTime() - start;

            // Frames in which a monster appears or dies may allocate memory.
            bool isUneventful = unitsBefore == SummarizeUnits();
            if (isUneventful)
            {
                uneventfulFrames++;
                if (hasAllocated)
                    uneventfulFramesWithGarbage++;
            }
        }

        Report(
            $"{KQ_UIBaseEx.a_vCurrent3D!.a_dicUNIT.Count - 1} monsters: mean, worst frame, plain frames with garbage",
            $"{times.Average(), 9:F3} ms {times.Max(), 7:F2} ms {uneventfulFramesWithGarbage, 4} of {uneventfulFrames}"
        );
    }

    /// <summary>Returns numbers that change when a unit appears, loses its last health or disappears.</summary>
    private static (int Units, int Dying, int Dead) SummarizeUnits()
    {
        var units = KQ_UIBaseEx.a_vCurrent3D!.a_dicUNIT.Values;
        return (
            units.Sum(unit => unit.InstanceId % 1009),
            units.Count(unit => unit.IsDie()),
            units.Count(unit => unit.IsDead())
        );
    }

    /// <summary>Changes the size of each pack so that there are as many monsters as wanted.</summary>
    private static void SetMonsterCount(int wantedCount)
    {
        var brawl = Scenes.Find<Brawl>().OrNull();
        if (brawl == null)
            return;

        // Rounds the sum of all packs so far, and not each pack, so that the total is exact.
        int layoutCount = 0;
        int newCount = 0;
        foreach (var pack in brawl.Packs)
        {
            layoutCount += pack.Count;
            int newSum = layoutCount * wantedCount / MonstersInLayout;
            pack.Count = newSum - newCount;
            newCount = newSum;
        }
    }
}
