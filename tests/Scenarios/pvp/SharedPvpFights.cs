using Orvane.Service;

namespace Orvane.Scenarios;

internal sealed class BattlefieldFight : SharedFight
{
    private const int Field = 10060100, Boss = 10301;

    public override KQ_StageType Kind => KQ_StageType.battlefield;

    public override int Stayers => 2;

    public override IEnumerable<Moment> Moments =>
    [
        new("the boss's death", (_, players) => Share(players, Boss), (_, stayer) => stayer.Strike(Living(stayer, Boss)!),
            player => Living(player, Boss) == null ? "no boss" : null, Paid),
        new("the end of the round", (_, _) => { }, (scenario, _) => scenario.AdvanceTo(11, 58), Ending, Paid),
    ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        scenario.AdvanceTo(11, 10);
        return Join(scenario, count, level: 23, Field);
    }

    protected override int SideOf(Player player) => player.Stage.a_vMainChar!.m_btTEAM == 0 ? -1 : 1;

    private static object Paid(LocalService service, long account) => DropsOf(service, account, KQ_ResourceType.fame);
}

internal sealed class FreeFight : SharedFight
{
    private const int Field = 10050100;

    public override KQ_StageType Kind => KQ_StageType.freefight;

    public override IEnumerable<Moment> Moments =>
    [
        new("the end of the round", (_, _) => { }, (scenario, stayer) =>
        {
            // The last seconds decide, and who is away knows nothing of them.
            Strike(stayer);
            stayer.Pass(0.5f);
            scenario.AdvanceTo(10, 40);
        },
        player => player.CanTap("claim") ? $"the final board with {PointsOfStayer(player)} points" : null,
            (service, account) => service.Db.Scalar<int>(
                $"SELECT count(*) FROM melee_award JOIN character ON serial = melee_award.character WHERE account = {account}")),
    ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        scenario.AdvanceTo(10, 32);
        return Join(scenario, count, level: 30, Field);
    }

    private static int PointsOfStayer(Player player) =>
        player.Stage.a_vDicCHARs.Values.FirstOrDefault(one => one.m_strNickName == "P0")?.a_iFreeFightPoint ?? 0;

    private static void Strike(Player player)
    {
        var own = player.Stage.a_vMainChar!;
        foreach (var other in player.Stage.a_vDicCHARs.Values.Where(one => one != own))
        {
            other.SendCS_DEFEND_REQ(
                KQ_DefendAction.Damage, (byte)KQ_UnitType.Char, own.m_lUnitID, 1, own.m_btTEAM, null, null, 20, false);
        }
    }
}

/// <summary>It closes when a free fight is announced.</summary>
internal sealed class OpenMeleeFight : SharedFight
{
    private const int Field = 10040100;

    public override KQ_StageType Kind => KQ_StageType.melee;

    public override IEnumerable<Moment> Moments =>
    [
        new("the closing hour", (_, players) => Array.ForEach(players, Fight),
            (scenario, _) => scenario.AdvanceTo(10, 29),
            _ => KQ_UIBase.a_vCurrentUI is KQ_SquareUI && !KQ_ResMGR.a_inst.a_bIsSwitching ? "the town" : null, (_, _) => ""),
    ];

    public override Player[] Enter(Scenario scenario, int count) => Join(scenario, count, level: 30, Field);

    private static void Fight(Player player)
    {
        player.WaitAndTap("fight");
        player.Agree("Switch between");
    }
}
