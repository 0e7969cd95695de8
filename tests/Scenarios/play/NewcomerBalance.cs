using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>
/// Plays the first hour as those do who have never played before: its beginning as a test, and the whole of it, with
/// each of them and in several lives, for "./balance newcomer".
/// </summary>
public abstract class NewcomerBalance(ITestOutputHelper output, byte slot)
{
    /// <summary>Up to here nobody has told him to drink, and he wins without it.</summary>
    private const int LastEasyStage = 10600;
    private const int LastStage = 20100;

    private static readonly int Lives = int.Parse(Environment.GetEnvironmentVariable("ORVANE_BALANCE_LIVES") ?? "0");
    private static readonly string? Folder = Environment.GetEnvironmentVariable("ORVANE_BALANCE_FOLDER");

    /// <summary>
    /// The share of his life, in per cent, that he keeps until then: a third, though a single fight may go worse.
    /// </summary>
    private static readonly int LeastKept = Lives > 0 ? 33 : 15;

    private enum Habit
    {
        /// <summary>
        /// Walks and strikes, tries a skill now and then and puts on what drops, but neither dodges nor drinks.
        /// </summary>
        Poor,

        /// <summary>Drinks when he has to, and dodges half of what he sees coming.</summary>
        Usual,

        /// <summary>Leaves the fight to the game, which doesn't drink.</summary>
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
    /// Answers the least that he had of his life, in per cent, at his first try in each stage; 0 if he fell.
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

    /// <summary>A line for each of them: in how many lives he won the stage, and what he then usually kept.</summary>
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
