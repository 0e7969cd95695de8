using Orvane.Service;

namespace Orvane.Scenarios;

internal sealed class BattlefieldFight : SharedFight
{
    private const int Field = StageIds.Battlefield,
        Boss = 10301;

    public override KQ_StageType Kind => KQ_StageType.battlefield;

    public override int Stayers => 2;

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "the boss's death",
                (_, players) => Share(players, Boss),
                (_, stayer) => stayer.Strike(Living(stayer, Boss)!),
                player => Living(player, Boss) == null ? "no boss" : null,
                Paid
            ),
            new("the end of the round", (_, _) => { }, (scenario, _) => scenario.AdvanceTo(11, 58), Ending, Paid),
        ];

    public override IEnumerable<Question> Questions =>
        [
            new(
                "the next boss",
                (scenario, players) =>
                {
                    var stayer = players[^1];
                    stayer.WaitFor(() => Living(stayer, Boss) != null, 3000, Player.FightFrame);
                    stayer.Strike(Living(stayer, Boss)!, SideOf(stayer) * Living(stayer, Boss)!.a_iMaxHP);
                    stayer.WaitFor(() => Living(stayer, Boss) == null);
                    scenario.Advance(TimeSpan.FromSeconds(50));
                },
                (scenario, _) => scenario.Advance(TimeSpan.FromSeconds(11)),
                player => Living(player, Boss) is { } boss ? $"{boss.a_iHP} life" : null
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        scenario.AdvanceTo(11, 10);
        return Join(scenario, count, level: 23, Field);
    }

    public override void EnterAgain(Player player) => Join(player, Field);

    protected override int SideOf(Player player) => player.Stage.a_vMainChar!.m_btTEAM == 0 ? -1 : 1;

    private static object Paid(LocalService service, long account) => DropsOf(service, account, KQ_ResourceType.fame);
}

internal sealed class FreeFight : SharedFight
{
    private const int Field = StageIds.FreeFight;

    public override KQ_StageType Kind => KQ_StageType.freefight;

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "the end of the round",
                (_, _) => { },
                (scenario, stayer) =>
                {
                    // These last hits decide the result, and the absent players have not seen them.
                    Strike(stayer);
                    stayer.Wait(0.5f);
                    scenario.AdvanceTo(10, 40);
                },
                player => player.CanTap("claim") ? $"the final board with {PointsOfStayer(player)} points" : null,
                (service, account) =>
                    service.Db.QueryScalar<int>(
                        $"SELECT count(*) FROM melee_award JOIN character ON serial = melee_award.character WHERE account = {account}"
                    )
            ),
        ];

    /// <summary>
    /// The first player bets, and is absent when the card is drawn. A fight with four players has no bots.
    /// </summary>
    public override IEnumerable<Question> Questions =>
        [
            new(
                "the card",
                (scenario, players) =>
                {
                    scenario.AdvanceTo(10, 35);
                    scenario.Advance(TimeSpan.FromSeconds(46));
                    players[0].WaitAndTap("bet");
                    players[0].WaitForText("Entries: 1");
                },
                (scenario, _) => scenario.Advance(TimeSpan.FromSeconds(15)),
                player =>
                    player.Stage.a_vDicCHARs.Values.Any(one =>
                        one.m_strNickName == "P0" && one.a_vBuffCMD.GetBuffIDList().Exists(IsCard)
                    )
                        ? "the card is P0's"
                        : null,
                Passes: true
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        scenario.AdvanceTo(10, 32);
        return Join(scenario, count, level: 30, Field, (_, ledger) =>
            ledger.Pay(KQ_ResourceType.free_fight_buff_ticket, 1)
        );
    }

    public override void EnterAgain(Player player) => Join(player, Field);

    private static bool IsCard(int buff) => buff is > 100 and < 106;

    private static int PointsOfStayer(Player player) =>
        player.Stage.a_vDicCHARs.Values.FirstOrDefault(one => one.m_strNickName == "P0")?.a_iFreeFightPoint ?? 0;

    private static void Strike(Player player)
    {
        var own = player.Stage.a_vMainChar!;
        foreach (var other in player.Stage.a_vDicCHARs.Values.Where(one => one != own))
        {
            other.SendCS_DEFEND_REQ(
                KQ_DefendAction.Damage,
                (byte)KQ_UnitType.Char,
                own.m_lUnitID,
                1,
                own.m_btTEAM,
                null,
                null,
                20,
                false
            );
        }
    }
}

/// <summary>A melee, which closes when a free fight is announced.</summary>
internal sealed class OpenMeleeFight : SharedFight
{
    private const int Field = StageIds.Melee;

    public override KQ_StageType Kind => KQ_StageType.melee;

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "the closing hour",
                (_, players) => Array.ForEach(players, Fight),
                (scenario, _) => scenario.AdvanceTo(10, 29),
                _ => KQ_UIBase.a_vCurrentUI is KQ_SquareUI && !KQ_ResMGR.a_inst.a_bIsSwitching ? "the town" : null,
                (_, _) => ""
            ),
        ];

    public override IEnumerable<Question> Questions =>
        [new("who is there", (_, _) => { }, (_, players) => players[^1].Wait(1), _ => "")];

    public override Player[] Enter(Scenario scenario, int count) => Join(scenario, count, level: 30, Field);

    public override void EnterAgain(Player player) => Join(player, Field);

    public override string Party(Player player) =>
        string.Join(
            ", ",
            player
                .Stage.a_vGamePanel!.a_vMeleePlayerListCtrl!.Owner.FindAll<KQ_MeleePlayerCtrl>()
                .Select(one => $"{one.a_strName} {one.a_eCurrentBattleType}")
                .Append($"{player.Stage.a_vMainChar!.m_strNickName} {player.Stage.a_vMainChar.m_eMeleeBattleType}")
                .Order()
        );

    private static void Fight(Player player)
    {
        player.WaitAndTap("fight");
        player.Agree("Switch between");
    }
}
