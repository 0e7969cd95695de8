using System.Reflection;

namespace Orvane.Scenarios;

/// <summary>Players in one room of the first trial.</summary>
public abstract class SharedStage : IDisposable
{
    protected const int Trial = 1010100;
    protected const int Boss = 10301;

    /// <summary>The service knows nothing of the other level that <see cref="Enter"/> gives the trial.</summary>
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

    /// <summary>Every hero and living monster with its life.</summary>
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

    /// <summary>This client then plays the trial as a stage of another mode.</summary>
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

    /// <summary>The hero stands still until he is told to fight.</summary>
    protected static Player Enter(Player player)
    {
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        // A trial's own packs never end, and its boss comes by the clock. This level has two waves and then the boss.
        var row = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, Trial)!;
        typeof(KQ_StageData)
            .GetField("m_strChartPath", BindingFlags.Instance | BindingFlags.NonPublic)!
            .SetValue(row, "stage_1010100");
        return player.EnterStage(Trial);
    }
}
