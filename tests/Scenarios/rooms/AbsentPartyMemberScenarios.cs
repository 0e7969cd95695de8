namespace Orvane.Scenarios;

/// <summary>
/// Tests that absent players still count as party members when the room asks a client to do something, or uses its list
/// of participants.
/// </summary>
public sealed class AbsentPartyMemberScenarios
{
    private const string Nothing = "nothing";

    public enum Gap
    {
        Seconds,
        Long,

        /// <summary>The player's game crashes right after the room has sent a request to it.</summary>
        Restart,
    }

    public static TheoryData<string, Gap[]> Askings()
    {
        var askings = new TheoryData<string, Gap[]>();
        foreach (var fight in SharedFight.All.Where(fight => fight.Questions.Any()))
            Array.ForEach(fight.Gaps, gaps => askings.Add(fight.GetType().Name, gaps));
        return askings;
    }

    /// <summary>
    /// The players who leave have joined first, because the room sends its requests to the player who joined first.
    /// </summary>
    [Theory]
    [MemberData(nameof(Askings))]
    public void Absent_players_still_count_as_party_members(string name, Gap[] gaps)
    {
        var fight = SharedFight.All.First(one => one.GetType().Name == name);
        using var scenario = new Scenario(setup: fight.Setup);
        var players = fight.Enter(scenario, gaps.Length + 1);
        var stayer = players[^1];
        string party = Agree(fight, "the arrival", HasAllBeforeHim, players);
        foreach (var question in fight.Questions)
        {
            question.Prepare(scenario, players);
            SetAway(Gap.Seconds, true);
            SetAway(Gap.Long, true);
            stayer.Wait(1);
            question.Ask(scenario, players);
            int crashed = Array.IndexOf(gaps, Gap.Restart);
            if (crashed >= 0)
                players[crashed] = scenario.Restart(players[crashed], afterCrash: true);
            stayer.Wait(1);
            SetAway(Gap.Seconds, false);
            if (gaps[0] == Gap.Seconds)
                Agree(fight, question.Name, question.Answer, players[0], stayer);

            if (crashed >= 0)
                fight.EnterAgain(players[crashed].ReturnToTown());
            scenario.Advance(TimeSpan.FromSeconds(38));
            SetAway(Gap.Long, false);
            Assert.Equal(
                party,
                Agree(fight, $"{question.Name}, later", question.Passes ? _ => "over" : question.Answer, players)
            );
        }

        string? HasAllBeforeHim(Player player) =>
            players.Index().All(one => fight.Party(player).Contains($"P{one.Index}", StringComparison.Ordinal))
                ? "all"
                : null;

        void SetAway(Gap gap, bool isAway)
        {
            if (Array.IndexOf(gaps, gap) is >= 0 and var index)
                players[index].Client.SetPaused(isAway);
        }
    }

    /// <summary>Waits until all players see the same answer and the same party, and returns that party.</summary>
    private static string Agree(SharedFight fight, string what, Func<Player, string?> answer, params Player[] players)
    {
        string[] views = [];
        int frames = 0;
        players[^1].WaitFor(() => HaveAgreed() || ++frames > 1500, 1600, Player.FightFrame);
        Assert.True(frames <= 1500, $"{what}:\n{string.Join('\n', views)}");
        return players[^1].Ask(() => fight.Party(players[^1]));

        bool HaveAgreed()
        {
            views = Array.ConvertAll(players, player =>
                player.Ask(() => $"{answer(player) ?? Nothing}: {fight.Party(player)}")
            );
            players[^1].Client.MakeCurrent();
            return !views[0].StartsWith(Nothing, StringComparison.Ordinal) && views.Distinct().Count() == 1;
        }
    }
}
