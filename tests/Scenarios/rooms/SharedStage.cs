using System.Reflection;

namespace Orvane.Scenarios;

/// <summary>
/// Base class of tests with several players in one room. They play the first trial, but with the script of a test
/// level: two waves of monsters and then the boss.
/// </summary>
public abstract class SharedStage : IDisposable
{
    protected const int Trial = StageIds.Trial;
    protected const int BossId = 10301;
    protected const int FirstWaveSize = 5;

    /// <summary>
    /// Makes the service accept reported health, because it does not know the different level that <see cref="Enter"/>
    /// loads for the trial.
    /// </summary>
    protected SharedStage() => Scenario.Faults.TrustsReportedHealth = true;

    protected Scenario Scenario { get; } = new();

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        Scenario.Dispose();
    }

    protected static long IdOf(Player player) => player.Account.a_lSerialNO;

    /// <summary>Returns a player's hero as another player sees it, or null if it is not there.</summary>
    protected static KQ_CharacterCtrl? Sees(Player viewer, Player owner)
    {
        // Read the ID first, so that the viewer is the current player afterwards.
        long id = IdOf(owner);
        return viewer.Stage.FindCHAR(id);
    }

    protected static KQ_UnitBase? FindMonster(Player viewer, int id) => viewer.Stage.FindUnit<KQ_UnitBase>(id).OrNull();

    protected static KQ_UnitBase? FindBoss(Player viewer) => FindMonster(viewer, BossId);

    /// <summary>Returns all living monsters that a player sees.</summary>
    protected static List<KQ_UnitBase> GetMonsters(Player viewer) =>
        [.. viewer.Stage.a_dicUNIT.Values.Where(unit => unit.a_vSpawnData != null && !unit.IsDie())];

    protected static void WaitForFirstWave(Player player) =>
        player.WaitFor(() => GetMonsters(player).Count == FirstWaveSize);

    /// <summary>Waits until all players see the same heroes and living monsters, with the same health.</summary>
    protected static void AssertSeeTheSameUnits(params Player[] players)
    {
        // The last comparison says what is different.
        int frames = 0;
        players[0].WaitFor(() => HaveSameView() || ++frames > 900, frames: 1000, Player.FightFrameSeconds);
        Assert.All(players, player => Assert.Equal(DescribeUnits(players[0]), DescribeUnits(player)));

        bool HaveSameView() => players.Select(DescribeUnits).Distinct().Count() == 1;
    }

    /// <summary>Kills all monsters until the boss appears.</summary>
    protected static void SkipToBoss(Player player) =>
        player.WaitFor(
            () =>
            {
                KillMonsters(player);
                return FindBoss(player).Exists();
            },
            frames: 2000,
            Player.FightFrameSeconds
        );

    /// <summary>Kills all monsters that are there now, except the boss.</summary>
    protected static void KillMonsters(Player player)
    {
        foreach (var monster in GetMonsters(player).Where(monster => monster.a_iID != BossId))
            player.ReportHit(monster, monster.a_iHP);
    }

    /// <summary>Makes this client treat the trial as a stage of another mode.</summary>
    protected static void SetModeOfTrial(Player player, KQ_StageType mode) => SetField(player, "m_eType", mode);

    /// <summary>Starts a player whose hero may enter the trial.</summary>
    protected Player Hero(string nickname, byte slot = 0, int level = 30) =>
        Scenario.StartHero(level: level, nickname: nickname, slot: slot, prepare: (hero, _) =>
            hero.Record.GetStageDB(Orvane.Service.StageRun.FindStageData(Trial)!.a_vRequired!.a_iID)!.a_iSucceeded[0]++
        );

    /// <summary>Starts a player for whom the trial follows the rules of a live raid.</summary>
    protected Player HeroInLiveRaid(string nickname, byte slot = 0)
    {
        var player = Hero(nickname, slot);
        SetModeOfTrial(player, KQ_StageType.realtimeraid);
        return player;
    }

    /// <summary>Enters the trial with automatic play off, so that the hero stands still.</summary>
    protected static Player Enter(Player player)
    {
        // The normal trial spawns monsters endlessly, and its boss appears by the clock.
        SetField(player, "m_strChartPath", "stage_1010100");
        return player.StopAutoPlay().EnterStage(Trial);
    }

    /// <summary>Enters the trial with two players, and waits until they see each other and the first wave.</summary>
    protected static void EnterTogether(Player first, Player second)
    {
        Enter(first);
        Enter(second);
        second.WaitFor(() => Sees(second, first).Exists() && Sees(first, second).Exists());
        WaitForFirstWave(second);
    }

    /// <summary>
    /// Disconnects a player from the room, and waits until the game has noticed it. It connects again by itself.
    /// </summary>
    protected void Disconnect(Player player)
    {
        Scenario.Disconnect(player);
        player.WaitFor(() => !player.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
    }

    protected static void WaitForReconnection(Player player) =>
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.GAME_ROOM) && player.Stage.a_bOBJReady);

    private static string DescribeUnits(Player viewer)
    {
        var units = GetMonsters(viewer).Concat(viewer.Stage.a_vDicCHARs.Values).OrderBy(unit => unit.m_lUnitID);
        return string.Join(' ', units.Select(unit => $"{unit.m_lUnitID}:{unit.a_iHP}/{unit.a_iMaxHP}"));
    }

    private static void SetField(Player player, string name, object value)
    {
        var row = player.InGame(() => KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, Trial))!;
        typeof(KQ_StageData).GetField(name, BindingFlags.Instance | BindingFlags.NonPublic)!.SetValue(row, value);
    }
}
