using System.Reflection;

namespace Orvane.Scenarios;

/// <summary>Base class of tests with several players in one room of the first trial.</summary>
public abstract class SharedStage : IDisposable
{
    protected const int Trial = StageIds.Trial;
    protected const int Boss = 10301;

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

    protected static KQ_CharacterCtrl? Sees(Player viewer, Player other) => Sees(viewer, IdOf(other));

    protected static KQ_CharacterCtrl? Sees(Player viewer, long id) => viewer.Stage.FindCHAR(id);

    protected static KQ_UnitBase? Monster(Player viewer, int id) => viewer.Stage.FindUnit<KQ_UnitBase>(id).OrNull();

    protected static List<KQ_UnitBase> Monsters(Player viewer) =>
        [.. viewer.Stage.a_dicUNIT.Values.Where(unit => unit.a_vSpawnData != null && !unit.IsDie())];

    /// <summary>Lists every hero and every living monster with their health.</summary>
    protected static string World(Player viewer) =>
        string.Join(
            ' ',
            Monsters(viewer)
                .Concat(viewer.Stage.a_vDicCHARs.Values)
                .OrderBy(unit => unit.m_lUnitID)
                .Select(unit => $"{unit.m_lUnitID}:{unit.a_iHP}/{unit.a_iMaxHP}")
        );

    protected static void AssertAgree(params Player[] players)
    {
        int frames = 0;
        players[0]
            .WaitFor(() => players.Select(World).Distinct().Count() == 1 || ++frames > 900, 1000, Player.FightFrame);
        Assert.Single(players.Select(World).Distinct());
    }

    protected static void SkipToBoss(Player player) =>
        player.WaitFor(
            () =>
            {
                Monsters(player).FindAll(unit => unit.a_iID != Boss).ForEach(unit => player.Strike(unit, unit.a_iHP));
                return Monster(player, Boss).Exists();
            },
            2000,
            Player.FightFrame
        );

    /// <summary>Makes this client treat the trial as a stage of another mode.</summary>
    protected static KQ_StageData Disguise(Player player, KQ_StageType type)
    {
        var row = player.Ask(() => KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, Trial))!;
        typeof(KQ_StageData).GetField("m_eType", BindingFlags.Instance | BindingFlags.NonPublic)!.SetValue(row, type);
        return row;
    }

    protected Player Hero(string nickname, byte slot = 0, int level = 30) =>
        Scenario.StartHero(level: level, nickname: nickname, slot: slot, prepare: (hero, _) =>
            hero.Record.GetStageDB(Orvane.Service.StageRun.FindStageData(Trial)!.a_vRequired!.a_iID)!.a_iSucceeded[0]++
        );

    /// <summary>Enters the trial with automatic play off, so that the hero stands still.</summary>
    protected static Player Enter(Player player)
    {
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        // The normal trial spawns monsters endlessly, and its boss appears by the clock. This level has two waves and
        // then the boss.
        var row = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, Trial)!;
        typeof(KQ_StageData)
            .GetField("m_strChartPath", BindingFlags.Instance | BindingFlags.NonPublic)!
            .SetValue(row, "stage_1010100");
        return player.EnterStage(Trial);
    }
}
