using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>
/// Plays on after the first hour like a player who only attacks, drinks potions and equips drops. This player never
/// visits the smith, and buys potions only when the result window suggests it. "./balance striker" plays six chapters
/// four times with each class, and dodges every second announced attack in the fourth playthrough. The normal tests
/// play only the beginning of the second chapter.
/// </summary>
public abstract class StrikerBalance(ITestOutputHelper output, byte slot)
{
    private const int FirstByHand = 20200,
        LastOfTest = 20500,
        LastStage = 61200,
        LevelThere = 14,
        LifeOfADodger = 4;

    private static readonly string? Folder = Environment.GetEnvironmentVariable("ORVANE_BALANCE_FOLDER");

    /// <summary>
    /// Maximum number of stages per chapter that may be lost at the first attempt. The difficulty must rise without a
    /// sudden jump.
    /// </summary>
    private static readonly Dictionary<int, int> MostLost = new()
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
    /// smith.
    /// </summary>
    private const int LeastLost = 4;

    /// <summary>
    /// First chapter in which a player who dodges may lose a stage. Earlier chapters must not be harder for players who
    /// dodge.
    /// </summary>
    private const int FirstHardForADodger = 4;

    public static TheoryData<int> Lives => Folder != null ? [1, 2, 3, LifeOfADodger] : [1];

    [Theory]
    [MemberData(nameof(Lives))]
    public void Basic_attacks_and_potions_win_stages_until_the_hero_needs_better_gear(int life)
    {
        using var scenario = new Scenario(setup: new() { Seed = life })
        {
            Meets = Meets.Achievements | Meets.Attendance,
        };
        var player = scenario.StartHero(slot: slot, level: Folder == null ? LevelThere : 1);
        KQ_Util.RandomSeed(life);
        var adventurer = new Adventurer(scenario, player, visitsSmith: false);
        var (first, last) = Folder == null ? (FirstByHand, LastOfTest) : (KQ_Constant.m_iIntroStageID, LastStage);
        List<Fight> fights = [];
        for (var stage = adventurer.Hero.GetStageDB(first)!.a_vStageData; stage?.a_iID <= last; stage = stage.a_vNext)
        {
            fights.Add(Play(player, adventurer, stage, dodges: life == LifeOfADodger));
            if (stage.a_vNext?.a_iChapter != stage.a_iChapter)
                Report(life, adventurer, [.. fights.Where(fight => fight.Stage / 10000 == stage.a_iChapter)]);
        }

        var lost = fights.Where(fight => fight.Kept == 0).ToList();
        Assert.DoesNotContain(lost.CountBy(fight => fight.Stage / 10000), chapter =>
            chapter.Value > MostLost[chapter.Key]
        );
        Assert.DoesNotContain(lost, fight => fight.Advice == "");
        if (life == LifeOfADodger)
            Assert.DoesNotContain(lost, fight => fight.Stage / 10000 < FirstHardForADodger);
        else
            Assert.True(Folder == null || lost.Count >= LeastLost, $"He has lost only {lost.Count} fights");
    }

    private static Fight Play(Player player, Adventurer adventurer, KQ_StageData stage, bool dodges)
    {
        // NewcomerBalance measures the first hour, so automatic play wins those stages here.
        var hands = stage.a_iChapter > 1 || stage.a_iID == KQ_Constant.m_iIntroStageID ? Steer() : null;
        int potions = player.Account.a_iHPPotion;
        var fight = new Fight(
            stage.a_iID,
            adventurer.Strike(stage, hands),
            potions - player.Account.a_iHPPotion,
            adventurer.Advice
        );
        if (fight.Kept == 0)
            adventurer.Strike(stage, hands, cannotFall: true);
        adventurer.TakeExtraReward(stage);
        adventurer.Rest();
        return fight;

        Hands Steer() => dodges ? new Hands(player, dodges: true) : new Hands(player, secondsToASkill: 8);
    }

    private void Report(int life, Adventurer adventurer, List<Fight> fights)
    {
        var lost = fights.Where(fight => fight.Kept == 0).Select(fight => $"{fight.Stage / 100 % 100}").ToList();
        string line =
            $"{GetType().Name, -7} life {life}, chapter {fights[0].Stage / 10000}: level "
            + $"{adventurer.Hero.a_iLevel, 2}, "
            + $"gear {adventurer.GearLevel, 2:F0}, kept {fights.Average(fight => fight.Kept):F0} %, "
            + $"drank {fights.Sum(fight => fight.Potions)} potions, lost {lost.Count} of {fights.Count} first tries"
            + string.Concat(lost.Select(place => $" {place}"));
        output.WriteLine(line);
        if (Folder != null)
            File.AppendAllLines(Path.Combine(Folder, $"{slot}.txt"), [line]);
    }

    private readonly record struct Fight(int Stage, int Kept, int Potions, string Advice);

    public sealed class Burster(ITestOutputHelper output) : StrikerBalance(output, 0);

    public sealed class Saber(ITestOutputHelper output) : StrikerBalance(output, 1);

    public sealed class Blade(ITestOutputHelper output) : StrikerBalance(output, 2);
}
