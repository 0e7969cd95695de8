using Orvane.Dev;
using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// A hero on automatic play among fighting monsters, with gauges, numbers and effects, without a window. With 40 of
/// them a frame must take under 3 ms in the mean and under 8 ms at worst.
/// </summary>
public sealed class Melee : Topic
{
    private const int WarmUpFrames = 600,
        Frames = 1800,
        MonstersOfTheScene = 40;

    public override void Run() => Array.ForEach([10, 40, 160], Fight);

    private static void Fight(int monsters)
    {
        using var game = new BenchGame();
        DevContent.Open(Repository.BuiltContent);
        KQ_ResMGR.a_inst.Initialize();
        Scenes.Loaded += () => Resize(monsters);
        KQ_ResMGR.a_inst.LoadScene("dev_crowd");
        game.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching);
        Desktop.Precompiler.Start(typeof(Client).Assembly, typeof(KQ_UIBase).Assembly).Join();
        var collector = new GarbageCollector();
        for (int frame = 0; frame < WarmUpFrames; frame++)
        {
            game.Step();
            collector.AfterFrame();
        }

        var times = new double[Frames];
        var (plain, littered) = (0, 0);
        for (int frame = 0; frame < Frames; frame++)
        {
            var census = Census();
            var (start, before) = (ProcessorTime(), GC.GetAllocatedBytesForCurrentThread());
            game.Client.Frame(TestClient.FrameSeconds);
            bool garbage = GC.GetAllocatedBytesForCurrentThread() > before;
            collector.AfterFrame();
            times[frame] = ProcessorTime() - start;
            if (census == Census())
                (plain, littered) = (plain + 1, littered + (garbage ? 1 : 0));
        }

        Report(
            $"{KQ_UIBaseEx.a_vCurrent3D!.a_dicUNIT.Count - 1} monsters: mean, worst frame, plain frames with garbage",
            $"{times.Average(), 9:F3} ms {times.Max(), 7:F2} ms {littered, 4} of {plain}"
        );
    }

    /// <summary>Changes with every spawn and at each stage of a death, which may make garbage.</summary>
    private static (int Units, int Slain, int Dying) Census()
    {
        var units = KQ_UIBaseEx.a_vCurrent3D!.a_dicUNIT.Values;
        return (
            units.Sum(unit => unit.InstanceId % 1009),
            units.Count(unit => unit.IsDie()),
            units.Count(unit => unit.IsDead())
        );
    }

    private static void Resize(int monsters)
    {
        if (Scenes.Find<Brawl>().OrNull() is not { } brawl)
            return;
        int counted = 0;
        foreach (var pack in brawl.Packs)
        {
            int before = counted * monsters / MonstersOfTheScene;
            counted += pack.Count;
            pack.Count = counted * monsters / MonstersOfTheScene - before;
        }
    }
}
