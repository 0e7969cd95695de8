using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>
/// Plays the campaign with a new hero and automatic play. The normal tests play the first chapter, and "./balance" can
/// play more.
/// </summary>
public abstract class CampaignBalance(ITestOutputHelper output, byte heroClass)
{
    /// <summary>A player who has lost a stage so many times gives up the game.</summary>
    private const int MaxAttempts = 3;

    /// <summary>Number of times that the previous stage is repeated for better gear after a defeat.</summary>
    private const int RepeatsAfterDefeat = 3;

    /// <summary>Last chapter in which no stage may need a second attempt.</summary>
    private const int LastGentleChapter = 2;

    /// <summary>Last chapter that can be finished without the smith.</summary>
    private const int LastChapterWithoutSmith = 9;
    private const int LastChapter = 24;
    private const int MinFinalLevel = 95;

    // Limits for the duration of a victory, in seconds.
    private const float ShortestFight = 35;
    private const float ShortestFightWithPrize = 30;
    private const float LongestFight = 180;

    // Limits for the hero's lowest health, in percent, in a typical fight of two chapters in a row. Above the upper
    // limit the game is too easy, and below the lower limit less skilled players get stuck. Every change to the game
    // leads to other random events, and those of a single chapter can change this value by 25.
    private const int MinLowestHealth = 35;
    private const int MaxLowestHealth = 93;

    private static readonly int Chapters = int.Parse(
        Environment.GetEnvironmentVariable("ORVANE_BALANCE_CHAPTERS") ?? "1"
    );
    private static readonly bool VisitsSmith = Environment.GetEnvironmentVariable("ORVANE_BALANCE_SMITH") != "no";
    private static readonly string? Folder = Environment.GetEnvironmentVariable("ORVANE_BALANCE_FOLDER");

    /// <summary>
    /// Gear that the player draws with the odin of the welcome mail, or null for none. Good gear makes the first hour
    /// easier.
    /// </summary>
    public static TheoryData<KQ_EquipPart?> FirstPrizes =>
        Folder != null && VisitsSmith ? [null, KQ_EquipPart.weapon, KQ_EquipPart.armor] : [null];

    /// <summary>
    /// Plays the campaign with automatic play. Some players draw a good weapon or good armour at the beginning, and
    /// others draw nothing. For all of them, fights must not be too short or too long, nor cost too little or too much
    /// health, and nobody may get stuck.
    /// </summary>
    [Theory]
    [MemberData(nameof(FirstPrizes))]
    public void The_campaign_is_neither_too_easy_nor_too_hard(KQ_EquipPart? firstPrize)
    {
        // Each fault says what was wrong, such as "Stage 10200 lasted 20 s".
        var faults = PlayCampaign(firstPrize);

        Assert.Equal([], faults);
    }

    private List<string> PlayCampaign(KQ_EquipPart? firstPrize) =>
        VisitsSmith ? PlayWithSmith(firstPrize) : PlayWithoutSmith();

    private List<string> PlayWithSmith(KQ_EquipPart? firstPrize)
    {
        // A prize only makes a difference in the first chapter.
        int chapters = firstPrize == null ? Chapters : 1;
        return Play(chapters, firstPrize).Faults;
    }

    /// <summary>
    /// The command "./balance" can play without the smith. Then players must get stuck in two of three lives. Lucky
    /// drops may help in the third.
    /// </summary>
    private List<string> PlayWithoutSmith()
    {
        int stuckLives = 0;
        for (int life = 1; life <= 3 && stuckLives < 2; life++)
        {
            if (Play(Chapters, life: life).HasGivenUp)
                stuckLives++;
        }

        bool isTooEasy = Chapters > LastChapterWithoutSmith && stuckLives < 2;
        return isTooEasy ? [$"Without the smith, the player got stuck in only {stuckLives} lives"] : [];
    }

    private (List<string> Faults, bool HasGivenUp) Play(int chapters, KQ_EquipPart? prize = null, int life = 1)
    {
        using var scenario = new Scenario(setup: new() { Seed = life })
        {
            AutomaticPopups = AutomaticPopups.Achievements | AutomaticPopups.Attendance,
        };
        var player = scenario.StartHero(slot: heroClass);
        var adventurer = new Adventurer(scenario, player, VisitsSmith, prize == null ? null : IsPrize);
        var start = scenario.Service.Now;
        var stage = adventurer.Hero.GetStageDB(StageIds.Intro)!.a_vStageData;
        List<string> faults = [];
        List<float> lastHealths = [];
        for (int chapter = 1; chapter <= chapters; chapter++)
        {
            adventurer.Tally = new Tally();
            int mostAttempts = 0;
            while (stage?.a_iChapter == chapter && mostAttempts <= MaxAttempts)
            {
                mostAttempts = Math.Max(mostAttempts, PlayUntilVictory(adventurer, stage));
                stage = stage.a_vNext;
            }

            Report(chapter, adventurer, mostAttempts, scenario.Service.Now - start, DescribeLife(prize, life));
            faults.AddRange(
                FindFaults(chapter, adventurer, mostAttempts, prize == null ? ShortestFight : ShortestFightWithPrize)
            );
            if (mostAttempts > MaxAttempts)
                return (faults, true);

            var healths = GetLowestHealths(chapter, adventurer.Tally);
            float typicalHealth = GetMedian([.. lastHealths, .. healths]);
            if (chapter > 1 && typicalHealth is < MinLowestHealth or > MaxLowestHealth)
                faults.Add($"The lowest health in a typical fight up to chapter {chapter} is {typicalHealth:F0} %");
            lastHealths = healths;
        }

        return (faults, false);

        bool IsPrize(KQ_GearItem item) =>
            item.a_vItemData!.a_eEquipPartID == prize && item.a_eGrade == KQ_ItemGradeType.hero;
    }

    /// <summary>
    /// Returns the number of attempts, or one more than <see cref="MaxAttempts"/> if the player has given up.
    /// </summary>
    private static int PlayUntilVictory(Adventurer adventurer, KQ_StageData stage)
    {
        int attempt = 1;
        while (attempt <= MaxAttempts && adventurer.PlayAutomatically(stage) == 0)
        {
            for (int repeat = 0; repeat < RepeatsAfterDefeat && stage.a_vPrev != null; repeat++)
            {
                adventurer.PlayAutomatically(stage.a_vPrev);
                adventurer.PrepareNextStage();
            }

            attempt++;
        }

        if (attempt <= MaxAttempts)
            adventurer.ClaimFirstClearReward(stage);
        adventurer.PrepareNextStage();
        return attempt;
    }

    private static IEnumerable<string> FindFaults(
        int chapter,
        Adventurer adventurer,
        int mostAttempts,
        float shortestFight
    )
    {
        // "./balance" is stricter, because one unlucky fight must not fail the normal tests.
        bool isNormalTest = Chapters == 1;
        var tally = adventurer.Tally;
        bool mustBeGentle = chapter <= LastGentleChapter && !isNormalTest;
        if (mostAttempts > (mustBeGentle ? 1 : MaxAttempts))
            yield return $"Chapter {chapter} took {mostAttempts} attempts at a stage";
        if (mustBeGentle && tally.Waited > TimeSpan.Zero)
            yield return $"The player had to wait {tally.Waited} for adventure points in chapter {chapter}";

        if (chapter == LastChapter && adventurer.Hero.a_iLevel < MinFinalLevel)
            yield return $"The hero reaches only level {adventurer.Hero.a_iLevel}";

        // Only the first victory in a stage counts, because the hero is too strong for the stage later.
        foreach (var run in tally.Victories.Where(run => run.Chapter == chapter).DistinctBy(run => run.Stage))
        {
            bool isTooShort = run.Seconds < shortestFight && !isNormalTest && run.Stage != StageIds.Intro;
            if (isTooShort || run.Seconds > LongestFight)
                yield return $"Stage {run.Stage} lasted {run.Seconds:F0} s";
        }
    }

    /// <summary>Returns the hero's lowest health in the first attempt at each stage, or 0 if the hero died.</summary>
    private static List<float> GetLowestHealths(int chapter, Tally tally) =>
        [
            .. tally
                .Runs.Where(run => run.Chapter == chapter)
                .DistinctBy(run => run.Stage)
                .Select(run => run.Stars > 0 ? run.LowestHealth : 0),
        ];

    private static float GetMedian(List<float> values) => values.Order().ElementAt(values.Count / 2);

    private static string DescribeLife(KQ_EquipPart? prize, int life)
    {
        if (prize != null)
            return $", with a drawn {prize}";

        return VisitsSmith ? "" : $", life {life} without the smith";
    }

    private void Report(int chapter, Adventurer adventurer, int mostAttempts, TimeSpan playedTime, string remark)
    {
        var tally = adventurer.Tally;
        var hero = adventurer.Hero;
        var victories = tally.Victories.Where(run => run.Chapter == chapter).ToList();
        int stars = victories.GroupBy(run => run.Stage).Sum(runs => runs.Max(run => run.Stars));
        float shortest = victories.Select(run => run.Seconds).DefaultIfEmpty().Min();
        float longest = victories.Select(run => run.Seconds).DefaultIfEmpty().Max();
        var lowestHealths = GetLowestHealths(chapter, tally);

        // The "./balance" command reads the last chapter's day from these lines.
        string line =
            $"{GetType().Name, -7} chapter {chapter, 2}: level {hero.a_iLevel, 3}, "
            + $"rating {hero.a_vAverageRating?.a_iID, 3}, gear {adventurer.GearLevel, 3:F0}, "
            + $"runs {tally.Runs.Count, 2}, most tries {mostAttempts}, stars {stars, 2}, "
            + $"deaths {tally.Runs.Count - tally.Victories.Count()}, {shortest:F0}-{longest:F0} s, "
            + $"kept {GetMedian(lowestHealths):F0} % in the middle fight and {lowestHealths[^1]:F0} % in the last, "
            + $"gold +{tally.EarnedGold} -{tally.SpentGold}, odin +{tally.EarnedOdin} -{tally.SpentOdin}, "
            + $"waited {tally.Waited.TotalHours:F1} h, day {playedTime.TotalDays:F2}"
            + string.Concat(tally.Runs.Where(run => run.Stars == 0).Select(run => $", lost {run.Stage}"))
            + string.Concat(tally.GivenUpStages.Select(stage => $", gave up {stage}"))
            + remark;
        output.WriteLine(line);
        if (Folder == null)
            return;

        File.AppendAllLines(Path.Combine(Folder, $"{heroClass}.txt"), [line]);
        File.AppendAllLines(Path.Combine(Folder, $"{heroClass}.runs"), tally.Runs.Select(run => $"{run}"));
    }

    public sealed class Burster(ITestOutputHelper output) : CampaignBalance(output, 0);

    public sealed class Saber(ITestOutputHelper output) : CampaignBalance(output, 1);

    public sealed class Blade(ITestOutputHelper output) : CampaignBalance(output, 2);
}
