using Orvane.Service;
using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>
/// Plays arena matches against residents, and free fights against the player's own shadow. "./balance duels" plays 54
/// of each, with heroes of three levels and all classes. The normal tests play only a few.
/// </summary>
public abstract class DuelBalance(ITestOutputHelper output, bool isByHand)
{
    private const int LevelOfNewcomer = 5;

    private static readonly string? Folder = Environment.GetEnvironmentVariable("ORVANE_BALANCE_FOLDER");
    private static readonly bool IsNormalTest = Folder == null;
    private static readonly int[] Levels = IsNormalTest ? [30] : [15, 30, 60];
    private static readonly int FightsPerHero = IsNormalTest ? 4 : 6;

    // Limits for the share of victories, in percent. The normal tests play few fights, which can only show whether one
    // side nearly always wins.
    private static readonly int MinVictories = IsNormalTest ? 10 : 35;
    private static readonly int MaxVictories = IsNormalTest ? 90 : 65;

    private static readonly byte[] Classes = [0, 1, 2];

    [Fact]
    public void Players_win_about_half_of_their_arena_matches() => AssertHalfIsWon("arena", PlayArenaMatches);

    [Fact]
    public void Players_win_about_half_of_their_free_fights() =>
        AssertHalfIsWon("free fight", (level, heroClass) =>
            Enumerable.Range(1, FightsPerHero).Select(seed => WinsFreeFight(level, heroClass, seed))
        );

    [Fact]
    public void New_players_win_their_first_arena_match_and_their_first_free_fight()
    {
        foreach (byte heroClass in Classes)
        {
            Assert.True(PlayArenaMatches(LevelOfNewcomer, heroClass).First(), $"Class {heroClass} lost in the arena");
            Assert.True(WinsFreeFight(LevelOfNewcomer, heroClass), $"Class {heroClass} lost the free fight");
        }
    }

    /// <param name="mode">Name of the mode in the report.</param>
    /// <param name="play">Plays with a hero of a level and class, and returns whether each fight was won.</param>
    private void AssertHalfIsWon(string mode, Func<int, byte, IEnumerable<bool>> play)
    {
        List<bool> results = [];
        foreach (int level in Levels)
        {
            var resultsOfLevel = Classes.SelectMany(heroClass => play(level, heroClass)).ToList();
            Report($"{mode}, level {level}", resultsOfLevel);
            results.AddRange(resultsOfLevel);
        }

        Report($"{mode}, all levels", results);
        int victories = results.Count(isWon => isWon) * 100 / results.Count;
        Assert.InRange(victories, MinVictories, MaxVictories);
    }

    /// <summary>Plays several matches in a row, because each result influences who is the next opponent.</summary>
    private IEnumerable<bool> PlayArenaMatches(int level, byte heroClass)
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true, Seed = level });
        var player = scenario.StartInTown(level: level, slot: heroClass, prepare: (hero, _) =>
        {
            hero.SetAmount(KQ_ResourceType.arena_key, FightsPerHero);
            if (level > LevelOfNewcomer)
                ArenaStandings.Save(hero.Service.Db, new ArenaStanding(hero.Serial, hero.Account, LongestStreak: 2));
        });
        for (int match = 1; match <= FightsPerHero; match++)
        {
            player.OpenArena().WaitAndTap("arenaStart");
            player.WaitForDuel();
            Fight(player, () => player.HasResultWindow);
            yield return player.Stage.a_bPvpWinFlag;

            player.WaitForDuelResult().Tap("done");
            player.ArriveInTown();
        }
    }

    /// <summary>
    /// Enters a free fight, and returns whether the shadow dies before the hero. Only the first death counts, because
    /// the winner has little health left for the next fight.
    /// </summary>
    private bool WinsFreeFight(int level, byte heroClass, int seed = 1)
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Timetable = true, Seed = level + 100 * seed });
        scenario.AdvanceClockTo(10, 30);
        var player = scenario.StartHero(level: level, slot: heroClass, prepare: (hero, _) =>
        {
            var record = MercenaryRecord.Load(hero);
            record.MeleePoints = level > LevelOfNewcomer ? 400 : 0;
            record.Save();
        });
        KQ_Util.RandomSeed(seed);
        player.HeroRecord.a_eMeleeLeagueMin = KQ_ArenaLeagueType.Bronze;
        player.HeroRecord.a_eMeleeLeagueMax = KQ_ArenaLeagueType.Silver;
        player.StopAutoPlay().EnterStage(StageIds.FreeFight);
        player.WaitInFight(() => player.CanTap("pause") && player.Stage.GetBotChar(0).Exists());

        var hero = player.HeroInStage;
        var shadow = player.Stage.GetBotChar(0)!;
        Fight(player, () => hero.IsDie() || shadow.IsDie());
        return shadow.IsDie();
    }

    private void Fight(Player player, Func<bool> isOver)
    {
        if (isByHand)
            player.Fight(new Hands(player, dodges: true), until: isOver);
        else
            player.Fight(isOver);
    }

    private void Report(string fights, List<bool> results)
    {
        string line = $"{GetType().Name, -9} {fights}: won {results.Count(isWon => isWon)} of {results.Count}";
        output.WriteLine(line);
        if (Folder != null)
            File.AppendAllLines(Path.Combine(Folder, $"{GetType().Name}.txt"), [line]);
    }

    public sealed class ByHand(ITestOutputHelper output) : DuelBalance(output, isByHand: true);

    public sealed class Automatic(ITestOutputHelper output) : DuelBalance(output, isByHand: false);
}
