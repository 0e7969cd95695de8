using Orvane.Service;
using static Orvane.Scenarios.AbsentPartyMemberScenarios;

namespace Orvane.Scenarios;

internal sealed class TrialFight : SharedFight
{
    private const int Trial = StageIds.Trial,
        Boss = 10301;

    public override KQ_StageType Kind => KQ_StageType.subjugate;

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "the boss's death",
                (scenario, players) =>
                {
                    scenario.Advance(TimeSpan.FromSeconds(61));
                    Share(players, Boss);
                },
                (_, stayer) => stayer.Strike(Living(stayer, Boss)!),
                Drops,
                Paid
            ),
            new("the closing hour", (_, _) => { }, (scenario, _) => scenario.AdvanceTo(12, 55), Ending, Paid),
        ];

    public override IEnumerable<Question> Questions =>
        [
            new(
                "the boss",
                (scenario, _) => scenario.Advance(TimeSpan.FromSeconds(50)),
                (scenario, _) => scenario.Advance(TimeSpan.FromSeconds(11)),
                BossOf
            ),
            new(
                "the next boss, which finds nobody",
                (scenario, players) =>
                {
                    players[^1].Strike(Living(players[^1], Boss)!);
                    players[^1].WaitFor(() => Living(players[^1], Boss) == null);
                    scenario.Advance(TimeSpan.FromSeconds(170));
                },
                (scenario, players) =>
                {
                    players[^1].Client.SetPaused(true);
                    players[^1].Wait(1);
                    scenario.Advance(TimeSpan.FromSeconds(11));
                    players[^1].Client.SetPaused(false);
                },
                BossOf
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        scenario.AdvanceTo(12);
        return Join(scenario, count, level: 20, Trial);
    }

    public override void EnterAgain(Player player) => Join(player, Trial);

    private static string? BossOf(Player player) => Living(player, Boss) is { } boss ? $"{boss.a_iHP} life" : null;

    private static string? Drops(Player player) =>
        player.Stage.a_vReinforceMaterialData!.a_DicLog.GetValueOrDefault(KQ_ResourceType.ancient_token)
            is > 0
                and var count
            ? $"{count} tokens"
            : null;

    private static object Paid(LocalService service, long account) =>
        DropsOf(service, account, KQ_ResourceType.ancient_token);
}

internal sealed class LiveRaidFight : SharedFight
{
    public override KQ_StageType Kind => KQ_StageType.realtimeraid;

    public override int Absentees => 2;

    public override ServiceSetup? Setup => null;

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "a boss's death",
                (_, _) => { },
                (_, stayer) => Slay(stayer, 10101),
                player => Living(player, 10201) == null ? null : "the next boss",
                Paid
            ),
            new(
                "the last boss's death",
                (_, players) => Slay(players[0], 10201, 10301),
                (_, stayer) => Slay(stayer, 10401),
                Ending,
                Paid
            ),
        ];

    public override Gap[][] Gaps =>
        [
            [Gap.Seconds, Gap.Long],
            [Gap.Restart],
        ];

    public override IEnumerable<Question> Questions =>
        [
            new(
                "the next boss",
                (_, _) => { },
                (_, players) => Slay(players[^1], 10101),
                player => Living(player, 10201) is { } boss ? $"{boss.a_iHP} life" : null
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        Player[] party = [.. Enumerable.Range(0, count).Select(i => scenario.StartInTown($"P{i}", 45).GatherForRaid())];
        if (count < 3)
        {
            party[0].WaitAndTap("startRaid");
            party[0].Agree("with 2 players");
        }

        foreach (var member in party)
        {
            member.WaitFor(
                () =>
                    KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }
                    && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0,
                Player.FramesToAScene
            );
        }

        return party;
    }

    /// <summary>Enters the hall, which leads the player on to the running raid.</summary>
    public override void EnterAgain(Player player) => player.GatherForRaid();

    private static void Slay(Player player, params int[] bosses)
    {
        foreach (int boss in bosses)
        {
            player.WaitFor(() => Living(player, boss) != null, 1200, Player.FightFrame);
            player.Strike(Living(player, boss)!);
            player.WaitFor(() => Living(player, boss) == null);
        }
    }

    /// <summary>Returns the buffs and the gold, but not the experience, which only living heroes get.</summary>
    private static object Paid(LocalService service, long account) =>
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
            [Gap.Seconds],
            [Gap.Long],
            [Gap.Restart],
        ];

    public override IEnumerable<Question> Questions =>
        [
            new(
                "its host",
                (_, _) => { },
                (_, players) => players[^1].Wait(1),
                player => player.CanTap("startRaid") == (player.Account.a_strNickName == "P0") ? "P0 may start" : null
            ),
            new(
                "its start",
                (_, _) => { },
                (_, players) =>
                {
                    var host = players.First(one => !one.Client.IsPaused && one.CanTap("startRaid"));
                    host.Tap("startRaid");
                    host.Agree("Start the raid");
                },
                _ => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } ? "the raid" : null
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count) =>
        [.. Enumerable.Range(0, count).Select(i => scenario.StartInTown($"P{i}", 45).GatherForRaid())];

    public override void EnterAgain(Player player) => player.GatherForRaid();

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
                (_, _) => { },
                (_, _) =>
                {
                    host.Back();
                    host.WaitAndTap("exit");
                },
                Ending,
                (_, _) => ""
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        Player[] hired =
        [
            .. Enumerable.Range(0, count).Select(i => scenario.StartInTown($"P{i}", 30).RegisterAsMercenary()),
        ];
        host = scenario.StartInTown("Host", 30).HireInto(Trial, hired[0], "P0");
        foreach (var (i, mercenary) in hired.Index().Skip(1))
            mercenary.Enters(Trial, () => host.TapInRow($"P{i}", "invite"));
        Array.ForEach(hired, one => one.WaitFor(() => one.Stage.a_vMainChar!.a_vMercenaryHost.Exists()));
        return hired;
    }
}
