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
                Prepare: (_, _) => { },
                Decide: (scenario, _) => scenario.AdvanceClockTo(22),
                Outcome: player => player.Shows("Plunder is over.") ? "the end of the plunder" : null,
                Pay: (_, _) => "nothing"
            ),
        ];

    public override Player[] Enter(Scenario scenario, int count)
    {
        var members = PlunderAttack.StartMembers(scenario, count);
        scenario.AdvanceClockTo(21, 55);
        foreach (var member in members)
        {
            // During a plunder, the war tab has a button to defend the own core.
            member.SkipGuildHelp().TapSideButton("territory");
            member.WaitForScene(KQ_Constant.m_strSceneGuild).WaitForText("Stormwatch");
            member.WaitUntilIdle();
            member.EnterPlunder(() => member.Tap("defend"));
        }

        return members;
    }
}

/// <summary>A plunder battle in which the players attack another guild's core.</summary>
internal sealed class PlunderAttack : SharedFight
{
    public override KQ_StageType Kind => KQ_StageType.plunder;

    public override ServiceSetup? Setup => new() { Residents = true, Timetable = true };

    public override IEnumerable<Moment> Moments => [];

    public override IEnumerable<Question> Questions =>
        [
            new(
                "the core's return",
                Prepare: (scenario, players) =>
                {
                    // Destroy the core, and wait until some seconds before it respawns.
                    var stayer = players[^1];
                    stayer.ReportKill(stayer.PlunderCore!);
                    stayer.WaitForText("Core respawns in");
                    scenario.AdvanceClock(TimeSpan.FromSeconds(50));
                },
                Ask: (scenario, _) => scenario.AdvanceClock(TimeSpan.FromSeconds(20)),
                Answer: player =>
                    KQ_UIBase.a_vCurrentUI is KQ_PlayUI && player.PlunderCore is { } core && !core.IsDie()
                        ? $"a core with {core.a_iHP} health"
                        : null
            ),
        ];

    /// <summary>Starts players in town who are all members of the same guild.</summary>
    public static Player[] StartMembers(Scenario scenario, int count) =>
        [.. Enumerable.Range(0, count).Select(number => scenario.StartGuildMember($"P{number}", "Iron Crown"))];

    public override Player[] Enter(Scenario scenario, int count)
    {
        var members = StartMembers(scenario, count);
        scenario.AdvanceClockTo(18);
        Array.ForEach(members, EnterAgain);
        return members;
    }

    public override void EnterAgain(Player player)
    {
        player.AttackCoreOf("Stormwatch").StopAutoPlay();
        player.WaitFor(() => player.PlunderCore != null);
    }
}
