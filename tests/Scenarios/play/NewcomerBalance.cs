using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>
/// Plays the first hour like a new player. The normal tests play only the beginning. "./balance newcomer" plays the
/// whole hour with every play style, several times each.
/// </summary>
public abstract class NewcomerBalance(ITestOutputHelper output, byte slot)
{
    /// <summary>
    /// Last stage that a player must be able to win without potions, because no lesson has explained them yet.
    /// </summary>
    private const int LastEasyStage = 10600;
    private const int LastStage = 20100;

    private static readonly int Lives = int.Parse(Environment.GetEnvironmentVariable("ORVANE_BALANCE_LIVES") ?? "0");
    private static readonly string? Folder = Environment.GetEnvironmentVariable("ORVANE_BALANCE_FOLDER");

    /// <summary>
    /// Minimum for the average of the hero's lowest health in an easy stage, in percent. The normal tests play only
    /// once, so they allow a worse result.
    /// </summary>
    private static readonly int LeastKept = Lives > 0 ? 33 : 15;

    private enum Habit
    {
        /// <summary>
        /// Walks, attacks, sometimes uses a skill and equips drops, but neither dodges nor drinks potions.
        /// </summary>
        Poor,

        /// <summary>Drinks potions when necessary, and dodges half of the attacks that are announced.</summary>
        Usual,

        /// <summary>Uses automatic play, which does not drink potions.</summary>
        Automatic,
    }

    [Fact]
    public void The_first_stages_can_be_won_without_dodging_or_drinking_potions()
    {
        List<string> faults = [];
        foreach (var habit in Lives > 0 ? Enum.GetValues<Habit>() : [Habit.Poor])
        {
            var stages = Enumerable
                .Range(1, Math.Max(Lives, 1))
                .SelectMany(seed => Live(habit, seed))
                .GroupBy(
                    fight => fight.Stage,
                    (stage, fights) => (Stage: stage, Kept: fights.Select(fight => fight.Kept).Order().ToList())
                )
                .ToList();
            Report(habit, stages);
            faults.AddRange(
                stages
                    .Where(stage => !IsFair(habit, stage.Stage, stage.Kept))
                    .Select(stage => $"{habit} in {stage.Stage}: {string.Join(' ', stage.Kept)} % of his life")
            );
        }

        Assert.Equal([], faults);
    }

    private static bool IsFair(Habit habit, int stage, List<int> kept) =>
        habit == Habit.Poor
            ? stage > LastEasyStage || kept.Average() >= LeastKept
            : kept.Count(life => life > 0) >= kept.Count * 4 / 5;

    /// <summary>
    /// Returns the hero's lowest health in percent in the first attempt at each stage, or 0 if the hero died.
    /// </summary>
    private IEnumerable<(int Stage, int Kept)> Live(Habit habit, int seed)
    {
        using var scenario = new Scenario(setup: new() { Seed = seed })
        {
            Meets = Meets.Achievements | Meets.Attendance,
        };
        var player = scenario.StartHero(slot: slot);
        KQ_Util.RandomSeed(seed);
        var adventurer = new Adventurer(scenario, player, visitsSmith: false);
        int last = Lives > 0 ? LastStage : LastEasyStage;
        for (
            var stage = adventurer.Hero.GetStageDB(KQ_Constant.m_iIntroStageID)!.a_vStageData;
            stage?.a_iID <= last;
            stage = stage.a_vNext
        )
        {
            int kept = adventurer.Strike(stage, HandsOf(habit, player, stage));
            yield return (stage.a_iID, kept);
            if (kept == 0)
                adventurer.Strike(stage, HandsOf(habit, player, stage), cannotFall: true);
            if (habit == Habit.Poor)
                adventurer.Dress();
            else
                adventurer.Rest();
        }
    }

    private static Hands? HandsOf(Habit habit, Player player, KQ_StageData stage) =>
        habit switch
        {
            Habit.Automatic when stage.a_iID != KQ_Constant.m_iIntroStageID => null,
            Habit.Usual => new Hands(player, drinksBelow: 35, dodges: true),
            _ => new Hands(player, drinksBelow: 0, secondsToASkill: 8),
        };

    /// <summary>Writes one line per stage: how many playthroughs won the stage, and the usual lowest health.</summary>
    private void Report(Habit habit, List<(int Stage, List<int> Kept)> stages)
    {
        if (habit == Habit.Poor)
            Write(GetType().Name, stage => $"{stage.Stage / 10000}-{stage.Stage / 100 % 100}");
        Write($"{habit}", stage => $"{stage.Kept.Count(life => life > 0)}, {stage.Kept[stage.Kept.Count / 2]}");

        void Write(string name, Func<(int Stage, List<int> Kept), string> cell)
        {
            string line = $"{name, -10}" + string.Concat(stages.Select(stage => $"{cell(stage), 7}"));
            output.WriteLine(line);
            if (Folder != null)
                File.AppendAllLines(Path.Combine(Folder, $"{slot}.txt"), [line]);
        }
    }

    public sealed class Burster(ITestOutputHelper output) : NewcomerBalance(output, 0);

    public sealed class Saber(ITestOutputHelper output) : NewcomerBalance(output, 1);

    public sealed class Blade(ITestOutputHelper output) : NewcomerBalance(output, 2);
}
