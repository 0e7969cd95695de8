using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>
/// Plays the campaign with a new hero. The normal tests play the first chapter, and "./balance" can play more.
/// </summary>
public abstract class CampaignBalance(ITestOutputHelper output, byte slot)
{
    private const int MostTries = 3;

    /// <summary>Number of times that the previous stage is repeated for better gear after a defeat.</summary>
    private const int Repeats = 3;

    private const int LastGentleChapter = 2,
        LastWithoutSmith = 9,
        LastChapter = 24;
    private const float ShortestFight = 35,
        LongestFight = 180;

    /// <summary>
    /// Limits for the hero's lowest health, in percent, in a typical fight of a chapter. Above the upper limit the game
    /// is too easy, and below the lower limit less skilled players get stuck.
    /// </summary>
    private const int LeastKept = 35,
        MostKept = 93;

    /// <summary>Shortest fight, in seconds, for players who got a good weapon from a draw.</summary>
    private const float ShortestWithADraw = 30;

    /// <summary>
    /// Without the smith, players must get stuck in two of three playthroughs. Lucky drops may help in the third.
    /// </summary>
    private const int LivesWithoutSmith = 3,
        LivesStuck = 2;

    private static readonly int Chapters = int.Parse(
        Environment.GetEnvironmentVariable("ORVANE_BALANCE_CHAPTERS") ?? "1"
    );
    private static readonly bool VisitsSmith = Environment.GetEnvironmentVariable("ORVANE_BALANCE_SMITH") != "no";
    private static readonly string? Folder = Environment.GetEnvironmentVariable("ORVANE_BALANCE_FOLDER");

    /// <summary>
    /// Gear that the player draws with the Odin of the welcome mail, or null for none. Good gear makes the first hour
    /// easier.
    /// </summary>
    public static TheoryData<KQ_EquipPart?> Draws =>
        Folder != null && VisitsSmith ? [null, KQ_EquipPart.weapon, KQ_EquipPart.armor] : [null];

    [Theory]
    [MemberData(nameof(Draws))]
    public void The_campaign_is_neither_too_easy_nor_too_hard(KQ_EquipPart? drawn)
    {
        if (VisitsSmith)
        {
            var faults = Play(drawn == null ? Chapters : 1, drawn).Faults;
            Assert.True(faults is [], string.Join('\n', faults));
            return;
        }

        int stuck = Enumerable
            .Range(1, LivesWithoutSmith)
            .Where(life => Play(Chapters, life: life).GaveUp)
            .Take(LivesStuck)
            .Count();
        Assert.True(
            stuck == LivesStuck || Chapters <= LastWithoutSmith,
            $"Without the smith he got stuck in {stuck} lives"
        );
    }

    private (List<string> Faults, bool GaveUp) Play(int chapters, KQ_EquipPart? drawn = null, int life = 1)
    {
        bool IsDrawn(KQ_GearItem item) =>
            item.a_vItemData!.a_eEquipPartID == drawn && item.a_eGrade == KQ_ItemGradeType.hero;
        using var scenario = new Scenario(setup: new() { Seed = life })
        {
            Meets = Meets.Achievements | Meets.Attendance,
        };
        var adventurer = new Adventurer(
            scenario,
            scenario.StartHero(slot: slot),
            VisitsSmith,
            drawn == null ? null : IsDrawn
        );
        List<string> faults = [];
        var began = scenario.Service.Now;
        var stage = adventurer.Hero.GetStageDB(KQ_Constant.m_iIntroStageID)!.a_vStageData;
        int mostTries = 0;
        for (int chapter = 1; chapter <= chapters && mostTries <= MostTries; chapter++)
        {
            (adventurer.Sums, mostTries) = (new(), 0);
            for (; stage?.a_iChapter == chapter && mostTries <= MostTries; stage = stage.a_vNext)
                mostTries = Math.Max(mostTries, Win(adventurer, stage));
            Report(chapter, adventurer, mostTries, scenario.Service.Now - began, Remark());
            faults.AddRange(Faults(chapter, adventurer, mostTries, drawn == null ? ShortestFight : ShortestWithADraw));
        }

        return (faults, mostTries > MostTries);

        string Remark() =>
            drawn != null ? $", with a drawn {drawn}"
            : VisitsSmith ? ""
            : $", life {life} without the smith";
    }

    private static IEnumerable<string> Faults(int chapter, Adventurer adventurer, int mostTries, float shortest)
    {
        // The stricter limits only apply to "./balance", because one unlucky fight must not fail the normal tests.
        bool isGentle = chapter <= LastGentleChapter && Chapters > 1;
        if (mostTries > (isGentle ? 1 : MostTries) || isGentle && adventurer.Sums.Waited > TimeSpan.Zero)
        {
            yield return $"Chapter {chapter} took {mostTries} tries at a stage, and {adventurer.Sums.Waited} of "
                + "waiting";
        }
        if (chapter > 1 && MiddleOf(Kept(chapter, adventurer)) is (< LeastKept or > MostKept) and var kept)
            yield return $"He keeps {kept:F0} % of his life in the middle fight of chapter {chapter}";
        if (chapter == LastChapter && adventurer.Hero.a_iLevel < 95)
            yield return $"He ends at level {adventurer.Hero.a_iLevel}";

        // Only the first victory in a stage counts, because the hero is too strong for the stage later.
        foreach (var run in adventurer.Sums.Won.DistinctBy(run => run.Stage).Where(run => run.Stage / 10000 == chapter))
        {
            if (
                run.Seconds > LongestFight
                || run.Seconds < shortest && Chapters > 1 && run.Stage != KQ_Constant.m_iIntroStageID
            )
            {
                yield return $"Stage {run.Stage} lasted {run.Seconds:F0} s";
            }
        }
    }

    /// <summary>Returns the hero's lowest health in the first attempt at each stage, or 0 if the hero died.</summary>
    private static List<float> Kept(int chapter, Adventurer adventurer) =>
        [
            .. adventurer
                .Sums.Runs.Where(run => run.Stage / 10000 == chapter)
                .DistinctBy(run => run.Stage)
                .Select(run => run.Stars > 0 ? run.LowestLife : 0),
        ];

    private static float MiddleOf(List<float> kept) => kept.Order().ElementAt(kept.Count / 2);

    /// <summary>Returns the number of attempts until the victory, or one more than allowed.</summary>
    private static int Win(Adventurer adventurer, KQ_StageData stage)
    {
        int tries = 1;
        for (; tries <= MostTries && adventurer.Play(stage) == 0; tries++)
        {
            for (int repeat = 0; repeat < Repeats && stage.a_vPrev != null; repeat++)
            {
                adventurer.Play(stage.a_vPrev);
                adventurer.Rest();
            }
        }

        if (tries <= MostTries)
            adventurer.TakeExtraReward(stage);
        adventurer.Rest();
        return tries;
    }

    private void Report(int chapter, Adventurer adventurer, int mostTries, TimeSpan gone, string remark)
    {
        var (sums, hero) = (adventurer.Sums, adventurer.Hero);
        var own = sums.Won.Where(run => run.Stage / 10000 == chapter).DefaultIfEmpty().ToList();
        var kept = Kept(chapter, adventurer);
        string line =
            $"{GetType().Name, -7} chapter {chapter, 2}: level {hero.a_iLevel, 3}, rating "
            + $"{hero.a_vAverageRating?.a_iID, 3}, "
            + $"gear {adventurer.GearLevel, 3:F0}, runs {sums.Runs.Count, 2}, most tries {mostTries}, "
            + $"stars {own.GroupBy(run => run.Stage).Sum(runs => runs.Max(run => run.Stars)), 2}, "
            + $"deaths {sums.Runs.Count - sums.Won.Count()}, "
            + $"{own.Min(run => run.Seconds):F0}-{own.Max(run => run.Seconds):F0} s, "
            + $"kept {MiddleOf(kept):F0} % in the middle fight and {kept[^1]:F0} % in the last, gold +{sums.GoldIn} "
            + $"-{sums.GoldOut}, "
            + $"odin +{sums.OdinIn} -{sums.OdinOut}, waited {sums.Waited.TotalHours:F1} h, day {gone.TotalDays:F2}"
            + string.Concat(sums.Runs.Where(run => run.Stars == 0).Select(run => $", lost {run.Stage}"))
            + string.Concat(sums.Overlong.Select(id => $", gave up {id}"))
            + remark;
        output.WriteLine(line);
        if (Folder == null)
            return;
        File.AppendAllLines(Path.Combine(Folder, $"{slot}.txt"), [line]);
        File.AppendAllLines(Path.Combine(Folder, $"{slot}.runs"), sums.Runs.Select(run => $"{run}"));
    }

    public sealed class Burster(ITestOutputHelper output) : CampaignBalance(output, 0);

    public sealed class Saber(ITestOutputHelper output) : CampaignBalance(output, 1);

    public sealed class Blade(ITestOutputHelper output) : CampaignBalance(output, 2);
}
