using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>Plays the campaign from a new hero on: the first chapter as a test, and as many as ./balance asks for.</summary>
public abstract class CampaignBalance(ITestOutputHelper output, byte slot)
{
    private const int MostTries = 5;

    /// <summary>After a defeat the stage before is played so often for better gear.</summary>
    private const int Repeats = 3;

    [Fact]
    public void A_sensible_player_comes_through()
    {
        int chapters = int.Parse(Environment.GetEnvironmentVariable("ORVANE_BALANCE_CHAPTERS") ?? "1");
        using var scenario = new Scenario { Meets = Meets.Achievements | Meets.Attendance };
        var player = scenario.StartHero(slot: slot);
        var adventurer = new Adventurer(scenario, player, Environment.GetEnvironmentVariable("ORVANE_BALANCE_SMITH") != "no");
        List<string> faults = [];
        var began = scenario.Service.Now;
        var stage = adventurer.Hero.GetStageDB(KQ_Constant.m_iIntroStageID)!.a_vStageData;
        for (int chapter = 1; chapter <= chapters && stage != null; chapter++)
        {
            var (sums, mostTries) = (adventurer.Sums = new(), 0);
            for (; stage?.a_iChapter == chapter && mostTries <= MostTries; stage = stage.a_vNext)
                mostTries = Math.Max(mostTries, Win(adventurer, stage));

            if (Environment.GetEnvironmentVariable("ORVANE_BALANCE_FOLDER") is { } folder)
                File.AppendAllLines(Path.Combine(folder, $"{slot}.runs"), sums.Runs.Select(run => $"{run}"));
            var won = sums.Runs.FindAll(run => run.Stars > 0);
            Print($"{GetType().Name,-7} chapter {chapter,2}: level {adventurer.Hero.a_iLevel,3}, "
                + $"rating {adventurer.Hero.a_vAverageRating?.a_iID,3}, gear {adventurer.GearLevel,3:F0}, runs {sums.Runs.Count,2}, "
                + $"most tries {mostTries}, stars {won.GroupBy(run => run.Stage).Sum(runs => runs.Max(run => run.Stars)),2}, "
                + $"deaths {sums.Runs.Count - won.Count}, {won.Min(run => run.Seconds):F0}-{won.Max(run => run.Seconds):F0} s, "
                + $"lowest life {won.Average(run => run.LowestLife):F0} %, "
                + $"gold +{sums.GoldIn} -{sums.GoldOut}, "
                + $"odin +{sums.OdinIn} -{sums.OdinOut}, waited {sums.Waits} h, day {(scenario.Service.Now - began).TotalDays:F1}"
                + string.Concat(sums.Runs.Except(won).Select(run => $", lost {run.Stage}"))
                + string.Concat(sums.Overlong.Select(id => $", gave up {id}")));

            // One unlucky fight is worth a look when the balance is struck, but must not fail the tests.
            bool isGentle = chapter <= 2 && chapters > 1;
            if (mostTries > (isGentle ? 1 : MostTries) || isGentle && sums.Waits > 0)
                faults.Add($"Chapter {chapter} took {mostTries} tries at a stage, and {sums.Waits} hours of waiting");
            if (mostTries > MostTries)
                break;
        }

        Assert.Empty(faults);
    }

    /// <summary>Answers the tries that it took, or one too many.</summary>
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

    private void Print(string line)
    {
        output.WriteLine(line);
        if (Environment.GetEnvironmentVariable("ORVANE_BALANCE_FOLDER") is { } folder)
            File.AppendAllLines(Path.Combine(folder, $"{slot}.txt"), [line]);
    }

    public sealed class Burster(ITestOutputHelper output) : CampaignBalance(output, 0);

    public sealed class Saber(ITestOutputHelper output) : CampaignBalance(output, 1);

    public sealed class Blade(ITestOutputHelper output) : CampaignBalance(output, 2);
}
