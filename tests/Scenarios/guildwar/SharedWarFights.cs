using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// A plunder battle in which the players defend their guild's core. They don't attack, because attackers lose the
/// battle when they are defeated.
/// </summary>
internal sealed class PlunderFight : SharedFight
{
    public override KQ_StageType Kind => KQ_StageType.plunder;

    public override ServiceSetup? Setup => new() { Residents = true, Timetable = true };

    public override IEnumerable<Moment> Moments =>
        [
            new(
                "the closing hour",
                (_, _) => { },
                (scenario, _) => scenario.AdvanceTo(22),
                player => player.Shows("Plunder is over.") ? "the way to the guild" : null,
                (_, _) => ""
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        Player[] members =
        [
            .. Enumerable
                .Range(0, count)
                .Select(i =>
                    scenario.StartInTown($"P{i}", 30, prepare: (hero, _) =>
                        Guilds.JoinOrCreate(hero.Service, hero.Account, "Iron Crown")
                    )
                ),
        ];
        scenario.AdvanceTo(21, 55);
        foreach (var member in members)
        {
            member.TapSideButton("territory");
            member.RunTo(KQ_Constant.m_strSceneGuild).WaitForText("Stormwatch");
            member.WaitAndTap("done");
            member.Idle().Tap("defend");
            member.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
        }

        return members;
    }
}

/// <summary>A plunder battle in which the players attack another guild's core.</summary>
internal sealed class PlunderAttack : SharedFight
{
    private const int Core = 10101;

    public override KQ_StageType Kind => KQ_StageType.plunder;

    public override ServiceSetup? Setup => new() { Residents = true, Timetable = true };

    public override IEnumerable<Moment> Moments => [];

    public override IEnumerable<Question> Questions =>
        [
            new(
                "the core's return",
                (scenario, players) =>
                {
                    players[^1].Strike(Living(players[^1], Core)!);
                    players[^1].WaitForText("Core respawns in");
                    scenario.Advance(TimeSpan.FromSeconds(50));
                },
                (scenario, _) => scenario.Advance(TimeSpan.FromSeconds(20)),
                player => Living(player, Core) is { } core ? $"{core.a_iHP} life" : null
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        Player[] members =
        [
            .. Enumerable
                .Range(0, count)
                .Select(i =>
                    scenario.StartInTown($"P{i}", 30, prepare: (hero, _) =>
                        Guilds.JoinOrCreate(hero.Service, hero.Account, "Iron Crown")
                    )
                ),
        ];
        scenario.AdvanceTo(18);
        Array.ForEach(members, EnterAgain);
        return members;
    }

    public override void EnterAgain(Player player)
    {
        player.WaitAndTap("plunder");
        player.WaitForText("Stormwatch");
        player.WaitForText("defending");
        player.Idle().TapInRow("Stormwatch", "attack");
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        player.WaitFor(() => Living(player, Core) != null);
    }
}
