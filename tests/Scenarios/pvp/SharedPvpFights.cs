using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>A battlefield. One player of each team stays until the end.</summary>
internal sealed class BattlefieldFight : SharedFight
{
    private const int Stage = StageIds.Battlefield;
    private const int BossId = 10301;

    public override KQ_StageType Kind => KQ_StageType.battlefield;

    public override int Stayers => 2;

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "the boss's death",
                Prepare: (_, players) => Share(players, BossId),
                Decide: (_, stayer) => stayer.ReportKill(Living(stayer, BossId)!),
                Outcome: player => Living(player, BossId) == null ? "no boss" : null,
                Pay: GetFameDrops
            ),
            new(
                "the end of the round",
                Prepare: (_, _) => { },
                Decide: (scenario, _) => scenario.AdvanceClockTo(11, 58),
                Outcome: Ending,
                Pay: GetFameDrops
            ),
        ];

    public override IEnumerable<Question> Questions =>
        [
            new(
                "the next boss",
                Prepare: (scenario, players) =>
                {
                    // Kill the first boss, and wait until ten seconds before the next one.
                    var stayer = players[^1];
                    stayer.WaitFor(() => Living(stayer, BossId) != null, frames: 3000, Player.FightFrameSeconds);
                    var boss = Living(stayer, BossId)!;
                    stayer.ReportHit(boss, SideOf(stayer) * boss.a_iMaxHP);
                    stayer.WaitFor(() => Living(stayer, BossId) == null);
                    scenario.AdvanceClock(TimeSpan.FromSeconds(50));
                },
                Ask: (scenario, _) => scenario.AdvanceClock(TimeSpan.FromSeconds(11)),
                Answer: player => Living(player, BossId) is { } boss ? $"a boss with {boss.a_iHP} health" : null
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        scenario.AdvanceClockTo(11, 10);
        return Join(scenario, count, level: 23, Stage);
    }

    public override void EnterAgain(Player player) => Join(player, Stage);

    /// <summary>The hits of one team lower the boss's health, and those of the other team raise it.</summary>
    protected override int SideOf(Player player) => player.HeroInStage.m_btTEAM == 0 ? -1 : 1;

    private static object GetFameDrops(LocalService service, long account) =>
        DropsOf(service, account, KQ_ResourceType.fame);
}

internal sealed class FreeFight : SharedFight
{
    private const int Stage = StageIds.FreeFight;
    private const string FirstPlayer = "P0";

    public override KQ_StageType Kind => KQ_StageType.freefight;

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "the end of the round",
                Prepare: (_, _) => { },
                Decide: (scenario, stayer) =>
                {
                    // These last hits decide the result, and the absent players have not seen them.
                    HitAllOthers(stayer);
                    stayer.Wait(0.5f);
                    scenario.AdvanceClockTo(10, 40);
                },
                Outcome: player =>
                    player.CanTap("claim") ? $"the final standings with {GetPointsOfFirstPlayer(player)} points" : null,
                Pay: (service, account) =>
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
                Prepare: (scenario, players) =>
                {
                    scenario.AdvanceClockTo(10, 35);
                    scenario.AdvanceClock(TimeSpan.FromSeconds(46));
                    players[0].WaitAndTap("bet");
                    players[0].WaitForText("Entries: 1");
                },
                Ask: (scenario, _) => scenario.AdvanceClock(TimeSpan.FromSeconds(15)),
                Answer: player =>
                {
                    var winner = FindFirstPlayer(player);
                    bool hasCard = winner != null && winner.a_vBuffCMD.GetBuffIDList().Exists(IsCard);
                    return hasCard ? "the first player has the card" : null;
                },
                IsAnswerBrief: true
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        scenario.AdvanceClockTo(10, 32);
        return Join(scenario, count, level: 30, Stage, (_, ledger) =>
            ledger.Grant(KQ_ResourceType.free_fight_buff_ticket, 1)
        );
    }

    public override void EnterAgain(Player player) => Join(player, Stage);

    /// <summary>Returns whether a buff is one of those for which players bet.</summary>
    private static bool IsCard(int buff) => buff is >= 101 and <= 105;

    private static KQ_CharacterCtrl? FindFirstPlayer(Player viewer) =>
        viewer.Stage.a_vDicCHARs.Values.FirstOrDefault(hero => hero.m_strNickName == FirstPlayer);

    private static int GetPointsOfFirstPlayer(Player viewer) => FindFirstPlayer(viewer)?.a_iFreeFightPoint ?? 0;

    /// <summary>Hits every other fighter once. The attack is so strong that it brings many points.</summary>
    private static void HitAllOthers(Player player)
    {
        var hero = player.HeroInStage;
        foreach (var target in player.Stage.a_vDicCHARs.Values.Where(fighter => fighter != hero))
        {
            target.SendCS_DEFEND_REQ(
                KQ_DefendAction.Damage,
                (byte)KQ_UnitType.Char,
                hero.m_lUnitID,
                iDamage: 1,
                hero.m_btTEAM,
                DamageType: null,
                DamageValue: null,
                fFreeFightAttackRate: 20,
                bSendNOW: false
            );
        }
    }
}

/// <summary>A melee, which closes when a free fight is announced.</summary>
internal sealed class OpenMeleeFight : SharedFight
{
    private const int Stage = StageIds.Melee;

    public override KQ_StageType Kind => KQ_StageType.melee;

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "the closing hour",
                Prepare: (_, players) => Array.ForEach(players, JoinFight),
                Decide: (scenario, _) => scenario.AdvanceClockTo(10, 29),
                Outcome: _ =>
                    KQ_UIBase.a_vCurrentUI is KQ_SquareUI && !KQ_ResMGR.a_inst.a_bIsSwitching ? "the town" : null,
                Pay: (_, _) => "nothing"
            ),
        ];

    /// <summary>The room asks nothing. The test only compares who is there.</summary>
    public override IEnumerable<Question> Questions =>
        [new("who is there", Prepare: (_, _) => { }, Ask: (_, players) => players[^1].Wait(1), Answer: _ => "")];

    public override Player[] Enter(Scenario scenario, int count) => Join(scenario, count, level: 30, Stage);

    public override void EnterAgain(Player player) => Join(player, Stage);

    /// <summary>
    /// Describes who fights and who watches. Nobody sees the heroes of spectators, but all are in a list.
    /// </summary>
    public override string Party(Player player)
    {
        var others = player.Stage.a_vGamePanel!.a_vMeleePlayerListCtrl!.Owner.FindAll<KQ_MeleePlayerCtrl>();
        var hero = player.HeroInStage;
        return string.Join(
            ", ",
            others
                .Select(other => $"{other.a_strName} {other.a_eCurrentBattleType}")
                .Append($"{hero.m_strNickName} {hero.m_eMeleeBattleType}")
                .Order()
        );
    }

    private static void JoinFight(Player player)
    {
        player.WaitAndTap("fight");
        player.ConfirmMessageBox("Switch between");
    }
}
