using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>
/// Plays on after the first hour like a player who only attacks, drinks potions and equips drops. This player never
/// visits the smith, and buys potions only when the result window suggests it. "./balance striker" plays six chapters
/// in four lives with each class, and dodges every second announced attack in the fourth life. The normal tests play
/// only the beginning of the second chapter.
/// </summary>
public abstract class StrikerBalance(ITestOutputHelper output, byte heroClass)
{
    private const int LifeWithDodging = 4;

    private static readonly string? Folder = Environment.GetEnvironmentVariable("ORVANE_BALANCE_FOLDER");
    private static readonly bool IsNormalTest = Folder == null;

    // What the normal tests play, and what "./balance striker" plays.
    private static readonly int FirstStage = IsNormalTest ? 20200 : StageIds.Intro;
    private static readonly int LastStage = IsNormalTest ? 20500 : 61200;
    private static readonly int FirstLevel = IsNormalTest ? 14 : 1;

    /// <summary>
    /// Maximum number of stages per chapter that may be lost at the first attempt. The difficulty must rise without a
    /// sudden jump.
    /// </summary>
    private static readonly Dictionary<int, int> MaxDefeats = new()
    {
        [1] = 0,
        [2] = 2,
        [3] = 4,
        [4] = 7,
        [5] = 9,
        [6] = 11,
    };

    /// <summary>
    /// Minimum number of lost stages in all six chapters. With fewer defeats, players would have no reason to visit the
    /// smith. The normal tests play too few stages for that.
    /// </summary>
    private static readonly int MinDefeats = IsNormalTest ? 0 : 4;

    /// <summary>
    /// First chapter in which a player who dodges may lose a stage. Earlier chapters must not be harder for players who
    /// dodge.
    /// </summary>
    private const int FirstChapterWithDefeatsDespiteDodging = 4;

    public static TheoryData<int> Lives => IsNormalTest ? [1] : [1, 2, 3, LifeWithDodging];

    /// <summary>
    /// A simulated player tries all stages in their order, and only attacks and drinks potions. Each life repeats this
    /// with other random events. In one of the lives, the player also dodges.
    /// </summary>
    [Theory]
    [MemberData(nameof(Lives))]
    public void A_player_who_never_visits_the_smith_loses_some_stages_but_not_too_many(int life)
    {
        var defeats = Play(life).FindAll(fight => fight.IsLost);

        // No chapter may be much harder than the one before it, so each has a limit for defeats.
        foreach (var (chapter, count) in defeats.CountBy(fight => fight.Chapter))
            Assert.InRange(count, 0, MaxDefeats[chapter]);

        // After each defeat, the result window has said what would help.
        Assert.All(defeats, fight => Assert.NotEmpty(fight.Advice));

        // Players who dodge win all early stages. The others must lose some, to have a reason to visit the smith.
        if (life == LifeWithDodging)
            Assert.All(defeats, fight => Assert.True(fight.Chapter >= FirstChapterWithDefeatsDespiteDodging));
        else
            Assert.True(defeats.Count >= MinDefeats, $"Only {defeats.Count} stages were lost");
    }

    /// <summary>Plays one life, and returns the first attempt at each stage.</summary>
    private List<Fight> Play(int life)
    {
        using var scenario = new Scenario(setup: new() { Seed = life })
        {
            AutomaticPopups = AutomaticPopups.Achievements | AutomaticPopups.Attendance,
        };
        var player = scenario.StartHero(slot: heroClass, level: FirstLevel);
        KQ_Util.RandomSeed(life);
        var adventurer = new Adventurer(scenario, player, visitsSmith: false);
        List<Fight> fights = [];
        var stage = adventurer.Hero.GetStageDB(FirstStage)!.a_vStageData;
        while (stage?.a_iID <= LastStage)
        {
            fights.Add(Play(player, adventurer, stage, dodges: life == LifeWithDodging));
            bool isLastOfChapter = stage.a_vNext?.a_iChapter != stage.a_iChapter;
            if (isLastOfChapter)
                Report(life, adventurer, fights.FindAll(fight => fight.Chapter == stage.a_iChapter));
            stage = stage.a_vNext;
        }

        return fights;
    }

    private static Fight Play(Player player, Adventurer adventurer, KQ_StageData stage, bool dodges)
    {
        // NewcomerBalance tests the first chapter, so automatic play wins most of it here.
        Hands? hands = null;
        if (stage.a_iChapter > 1 || stage.a_iID == StageIds.Intro)
            hands = dodges ? new Hands(player, dodges: true) : new Hands(player, secondsToASkill: 8);

        int oldPotions = player.Account.a_iHPPotion;
        int lowestHealth = adventurer.FightByHand(stage, hands);
        int usedPotions = oldPotions - player.Account.a_iHPPotion;
        var fight = new Fight(stage.a_iID, lowestHealth, usedPotions, adventurer.Advice);

        // After a defeat, repeat the stage with a hero who can't die, so that the player gets on.
        if (fight.IsLost)
            adventurer.FightByHand(stage, hands, cannotDie: true);
        adventurer.ClaimFirstClearReward(stage);
        adventurer.PrepareNextStage();
        return fight;
    }

    private void Report(int life, Adventurer adventurer, List<Fight> fights)
    {
        var defeats = fights.FindAll(fight => fight.IsLost);
        string line =
            $"{GetType().Name, -7} life {life}, chapter {fights[0].Chapter}: level {adventurer.Hero.a_iLevel, 2}, "
            + $"gear {adventurer.GearLevel, 2:F0}, kept {fights.Average(fight => fight.LowestHealth):F0} %, "
            + $"drank {fights.Sum(fight => fight.UsedPotions)} potions, "
            + $"lost {defeats.Count} of {fights.Count} first tries"
            + string.Concat(defeats.Select(fight => $" {fight.Stage / 100 % 100}"));
        output.WriteLine(line);
        if (Folder != null)
            File.AppendAllLines(Path.Combine(Folder, $"{heroClass}.txt"), [line]);
    }

    /// <param name="LowestHealth">The hero's lowest health in percent, or 0 if the hero has died.</param>
    /// <param name="Advice">What the result window has advised after a defeat.</param>
    private sealed record Fight(int Stage, int LowestHealth, int UsedPotions, string Advice)
    {
        public int Chapter => Stage / 10000;

        public bool IsLost => LowestHealth == 0;
    }

    public sealed class Burster(ITestOutputHelper output) : StrikerBalance(output, 0);

    public sealed class Saber(ITestOutputHelper output) : StrikerBalance(output, 1);

    public sealed class Blade(ITestOutputHelper output) : StrikerBalance(output, 2);
}
