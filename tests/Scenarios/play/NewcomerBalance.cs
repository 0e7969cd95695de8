using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>
/// Plays the first hour like a new player. The normal tests play only the beginning, once and with the worst play
/// style. "./balance newcomer" plays the whole hour with every play style, in several lives each.
/// </summary>
public abstract class NewcomerBalance(ITestOutputHelper output, byte heroClass)
{
    /// <summary>
    /// Last stage that a player must be able to win without potions, because no tutorial has explained them yet.
    /// </summary>
    private const int LastEasyStage = 10600;
    private const int LastStage = 20100;

    private static readonly int LivesOfBalanceCommand = int.Parse(
        Environment.GetEnvironmentVariable("ORVANE_BALANCE_LIVES") ?? "0"
    );
    private static readonly bool IsNormalTest = LivesOfBalanceCommand == 0;
    private static readonly string? Folder = Environment.GetEnvironmentVariable("ORVANE_BALANCE_FOLDER");

    /// <summary>
    /// Minimum for the average of the hero's lowest health in an easy stage, in percent. A single life can be unlucky,
    /// so the normal tests allow less.
    /// </summary>
    private static readonly int MinLowestHealth = IsNormalTest ? 15 : 33;

    private enum PlayStyle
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

    /// <summary>
    /// A life is one simulated player, who plays the first stages once. The normal tests need only one life, which
    /// neither dodges nor drinks potions. The command "./balance newcomer" adds more lives and other play styles.
    /// </summary>
    [Fact]
    public void The_first_stages_can_be_won_without_dodging_or_drinking_potions()
    {
        PlayStyle[] styles = IsNormalTest ? [PlayStyle.Poor] : Enum.GetValues<PlayStyle>();
        List<string> tooHardStages = [];

        foreach (var style in styles)
        {
            var stages = PlaySeveralLives(style);
            WriteResults(style, stages);

            // A stage is too hard if the hero loses too much health on average, or dies in too many lives.
            var tooHard = stages.FindAll(stage => IsTooHard(style, stage));
            tooHardStages.AddRange(tooHard.Select(stage => $"{style}: {stage}"));
        }

        Assert.Empty(tooHardStages);
    }

    /// <summary>Plays the first stages in several lives, and returns a summary of each stage.</summary>
    private List<StageSummary> PlaySeveralLives(PlayStyle style)
    {
        int lives = IsNormalTest ? 1 : LivesOfBalanceCommand;
        return
        [
            .. Enumerable
                .Range(1, lives)
                .SelectMany(life => Play(style, life))
                .GroupBy(fight => fight.Stage)
                .Select(fights => new StageSummary(
                    fights.Key,
                    [.. fights.Select(fight => fight.LowestHealth).Order()]
                )),
        ];
    }

    private static bool IsTooHard(PlayStyle style, StageSummary stage)
    {
        if (style == PlayStyle.Poor)
            return stage.Id <= LastEasyStage && stage.LowestHealths.Average() < MinLowestHealth;

        // All others must win in four of five lives.
        return stage.Victories < stage.LowestHealths.Count * 4 / 5;
    }

    /// <summary>Plays one life, and returns the first attempt at each stage.</summary>
    private IEnumerable<(int Stage, int LowestHealth)> Play(PlayStyle style, int life)
    {
        using var scenario = new Scenario(setup: new() { Seed = life })
        {
            AutomaticPopups = AutomaticPopups.Achievements | AutomaticPopups.Attendance,
        };
        var player = scenario.StartHero(slot: heroClass);
        KQ_Util.RandomSeed(life);
        var adventurer = new Adventurer(scenario, player, visitsSmith: false);
        int lastStage = IsNormalTest ? LastEasyStage : LastStage;
        var stage = adventurer.Hero.GetStageDB(StageIds.Intro)!.a_vStageData;
        while (stage?.a_iID <= lastStage)
        {
            int lowestHealth = adventurer.FightByHand(stage, CreateHands(style, player, stage));
            yield return (stage.a_iID, lowestHealth);

            // After a defeat, repeat the stage with a hero who can't die, so that the player gets on.
            if (lowestHealth == 0)
                adventurer.FightByHand(stage, CreateHands(style, player, stage), cannotDie: true);

            if (style == PlayStyle.Poor)
                adventurer.EquipBestItems();
            else
                adventurer.PrepareNextStage();
            stage = stage.a_vNext;
        }
    }

    /// <summary>Returns the hands that play the stage, or null for automatic play.</summary>
    private static Hands? CreateHands(PlayStyle style, Player player, KQ_StageData stage)
    {
        // The intro has no automatic play.
        if (style == PlayStyle.Automatic && stage.a_iID != StageIds.Intro)
            return null;

        return style == PlayStyle.Usual
            ? new Hands(player, drinksBelow: 35, dodges: true)
            : new Hands(player, drinksBelow: 0, secondsToASkill: 8);
    }

    /// <summary>Writes one column per stage: how many lives have won the stage, and the usual lowest health.</summary>
    private void WriteResults(PlayStyle style, List<StageSummary> stages)
    {
        if (style == PlayStyle.Poor)
            WriteLine(GetType().Name, stage => $"{stage.Id / 10000}-{stage.Id / 100 % 100}");
        WriteLine($"{style}", stage => $"{stage.Victories}, {stage.LowestHealths[stage.LowestHealths.Count / 2]}");

        void WriteLine(string name, Func<StageSummary, string> getCell)
        {
            string line = $"{name, -10}" + string.Concat(stages.Select(stage => $"{getCell(stage), 7}"));
            output.WriteLine(line);
            if (Folder != null)
                File.AppendAllLines(Path.Combine(Folder, $"{heroClass}.txt"), [line]);
        }
    }

    /// <param name="LowestHealths">
    /// The hero's lowest health in each life, in percent and from the worst to the best. It is 0 if the hero has died.
    /// </param>
    private sealed record StageSummary(int Id, List<int> LowestHealths)
    {
        public int Victories => LowestHealths.Count(health => health > 0);

        public override string ToString() => $"stage {Id}, lowest health {string.Join(", ", LowestHealths)} %";
    }

    public sealed class Burster(ITestOutputHelper output) : NewcomerBalance(output, 0);

    public sealed class Saber(ITestOutputHelper output) : NewcomerBalance(output, 1);

    public sealed class Blade(ITestOutputHelper output) : NewcomerBalance(output, 2);
}
