using Orvane.Service;
using static Orvane.Scenarios.AbsentPartyMemberScenarios;

namespace Orvane.Scenarios;

/// <summary>A trial, which is open from 12:00 to 12:55.</summary>
internal sealed class TrialFight : SharedFight
{
    private const int Trial = StageIds.Trial;
    private const int Boss = 10301;

    public override KQ_StageType Kind => KQ_StageType.subjugate;

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "the boss's death",
                Prepare: (scenario, players) =>
                {
                    scenario.AdvanceClock(TimeSpan.FromSeconds(61));
                    Share(players, Boss);
                },
                Decide: (_, stayer) => stayer.ReportKill(Living(stayer, Boss)!),
                Outcome: DescribeDrops,
                Pay: CountTokens
            ),
            new(
                "the closing hour",
                Prepare: (_, _) => { },
                Decide: (scenario, _) => scenario.AdvanceClockTo(12, 55),
                Outcome: Ending,
                Pay: CountTokens
            ),
        ];

    public override IEnumerable<Question> Questions =>
        [
            new(
                "the first boss, which appears after a minute",
                Prepare: (scenario, _) => scenario.AdvanceClock(TimeSpan.FromSeconds(50)),
                Ask: (scenario, _) => scenario.AdvanceClock(TimeSpan.FromSeconds(11)),
                Answer: DescribeBoss
            ),
            new(
                "the next boss, which appears three minutes later, while all players are asleep",
                Prepare: (scenario, players) =>
                {
                    players[^1].KillBoss(Boss);
                    scenario.AdvanceClock(TimeSpan.FromSeconds(170));
                },
                Ask: (scenario, players) =>
                {
                    var stayer = players[^1];
                    stayer.Client.SetPaused(true);
                    stayer.Wait(1);
                    scenario.AdvanceClock(TimeSpan.FromSeconds(11));
                    stayer.Client.SetPaused(false);
                },
                Answer: DescribeBoss
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        scenario.AdvanceClockTo(12);
        return Join(scenario, count, level: 20, Trial);
    }

    public override void EnterAgain(Player player) => Join(player, Trial);

    private static string? DescribeBoss(Player player) =>
        Living(player, Boss) is { } boss ? $"a boss with {boss.a_iHP} health" : null;

    private static string? DescribeDrops(Player player)
    {
        int tokens = player.DroppedAmountOf(KQ_ResourceType.ancient_token);
        return tokens > 0 ? $"{tokens} tokens" : null;
    }

    private static object CountTokens(LocalService service, long account) =>
        DropsOf(service, account, KQ_ResourceType.ancient_token);
}

/// <summary>A live raid, in which the players kill four bosses, one after the other.</summary>
internal sealed class LiveRaidFight : SharedFight
{
    private const int FirstBoss = 10101;
    private const int SecondBoss = 10201;
    private const int ThirdBoss = 10301;
    private const int LastBoss = 10401;

    public override KQ_StageType Kind => KQ_StageType.realtimeraid;

    public override int Absentees => 2;

    public override ServiceSetup? Setup => null;

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "a boss's death",
                Prepare: (_, _) => { },
                Decide: (_, stayer) => stayer.KillBoss(FirstBoss),
                Outcome: player => Living(player, SecondBoss) == null ? null : "the next boss",
                Pay: GetBuffsAndGold
            ),
            new(
                "the last boss's death",
                Prepare: (_, players) =>
                {
                    players[0].KillBoss(SecondBoss);
                    players[0].KillBoss(ThirdBoss);
                },
                Decide: (_, stayer) => stayer.KillBoss(LastBoss),
                Outcome: Ending,
                Pay: GetBuffsAndGold
            ),
        ];

    public override Gap[][] Gaps =>
        [
            [Gap.ShortSleep, Gap.LongSleep],
            [Gap.Crash],
        ];

    public override IEnumerable<Question> Questions =>
        [
            new(
                "the next boss",
                Prepare: (_, _) => { },
                Ask: (_, players) => players[^1].KillBoss(FirstBoss),
                Answer: player => Living(player, SecondBoss) is { } boss ? $"a boss with {boss.a_iHP} health" : null
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        Player[] party =
        [
            .. Enumerable.Range(0, count).Select(i => scenario.StartInTown($"P{i}", level: 45).EnterRaidHall()),
        ];

        // A third player starts the raid by entering the hall.
        if (count < 3)
        {
            party[0].WaitAndTap("startRaid");
            party[0].ConfirmMessageBox("with 2 players");
        }

        foreach (var member in party)
        {
            member.WaitFor(() => member.IsInLiveRaid(count), Player.FramesToAScene);
        }

        return party;
    }

    /// <summary>Enters the hall, which leads the player on to the running raid.</summary>
    public override void EnterAgain(Player player) => player.EnterRaidHall();

    /// <summary>Returns the buffs and the gold, but not the experience, which only living heroes get.</summary>
    private static object GetBuffsAndGold(LocalService service, long account) =>
        (
            Buffs.GetActiveSince(Hero.FindCurrent(service, account)!, service.Now).Count,
            new Ledger(service, account, "").AmountOf(KQ_ResourceType.gold)
        );
}

/// <summary>The hall in which two players wait for a live raid. A third player would start the raid.</summary>
internal sealed class RaidHall : SharedFight
{
    public override KQ_StageType Kind => KQ_StageType.realtimeraid;

    public override ServiceSetup? Setup => null;

    public override IEnumerable<Moment> Moments => [];

    public override Gap[][] Gaps =>
        [
            [Gap.ShortSleep],
            [Gap.LongSleep],
            [Gap.Crash],
        ];

    public override IEnumerable<Question> Questions =>
        [
            new(
                "its host",
                Prepare: (_, _) => { },
                Ask: (_, players) => players[^1].Wait(1),
                Answer: player =>
                {
                    bool isHost = player.Account.a_strNickName == "P0";
                    return player.CanTap("startRaid") == isHost ? "only P0 can start" : null;
                }
            ),
            new(
                "its start",
                Prepare: (_, _) => { },
                Ask: (_, players) =>
                {
                    var host = players.First(one => !one.Client.IsPaused && one.CanTap("startRaid"));
                    host.Tap("startRaid");
                    host.ConfirmMessageBox("Start the raid");
                },
                Answer: _ => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } ? "the raid" : null
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count) =>
        [.. Enumerable.Range(0, count).Select(i => scenario.StartInTown($"P{i}", level: 45).EnterRaidHall())];

    public override void EnterAgain(Player player) => player.EnterRaidHall();

    /// <summary>Leaves out the team, because a place in the hall does not decide the team in the raid.</summary>
    protected override string Describe(KQ_CharacterCtrl one) => one.m_strNickName;
}

/// <summary>A trial with mercenaries, whose host leaves.</summary>
internal sealed class HiredFight : SharedFight
{
    private const int Trial = StageIds.Trial;

    private Player host = null!;

    public override KQ_StageType Kind => KQ_StageType.subjugate;

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "the host's leaving",
                Prepare: (_, _) => { },
                Decide: (_, _) =>
                {
                    host.PressEscape();
                    host.WaitAndTap("exit");
                },
                Outcome: Ending,
                Pay: (_, _) => ""
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        Player[] hired =
        [
            .. Enumerable.Range(0, count).Select(i => scenario.StartInTown($"P{i}", level: 30).RegisterAsMercenary()),
        ];
        host = scenario.StartInTown("Host", level: 30).EnterAndHire(Trial, hired[0], "P0");
        foreach (var (i, mercenary) in hired.Index().Skip(1))
            mercenary.EnterStageBy(Trial, () => host.TapInRow($"P{i}", "invite"));
        Array.ForEach(hired, one => one.WaitFor(() => one.Stage.a_vMainChar!.a_vMercenaryHost.Exists()));
        return hired;
    }
}
