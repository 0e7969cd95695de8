namespace Orvane.Scenarios;

/// <summary>
/// In a shared fight, the room sometimes asks one client to do something for all players, or uses its list of players.
/// Players who are disconnected at that moment must still count as members of the party.
/// </summary>
public sealed class AbsentPartyMemberScenarios
{
    private const string NoAnswer = "no answer";

    /// <summary>How a player is absent while the room asks.</summary>
    public enum Gap
    {
        /// <summary>The player's computer sleeps for some seconds.</summary>
        Seconds,

        /// <summary>The player's computer sleeps for more than half a minute.</summary>
        Long,

        /// <summary>The player's game crashes right after the room has asked it, and the player comes back.</summary>
        Restart,
    }

    public static TheoryData<string, Gap[]> FightsWithQuestions()
    {
        var cases = new TheoryData<string, Gap[]>();
        foreach (var fight in SharedFight.All.Where(fight => fight.Questions.Any()))
        {
            foreach (var gaps in fight.Gaps)
                cases.Add(fight.GetType().Name, gaps);
        }

        return cases;
    }

    [Theory]
    [MemberData(nameof(FightsWithQuestions))]
    public void Absent_players_still_count_as_party_members(string fightName, Gap[] gaps)
    {
        var fight = SharedFight.Create(fightName);
        using var scenario = new Scenario(setup: fight.Setup);

        // The room asks the player who has joined first. So the player who is never absent joins last.
        var players = fight.Enter(scenario, gaps.Length + 1);
        var stayer = players[^1];
        string fullParty = WaitForSameView(fight, "the arrival", SeesEverybody, players);

        // A question is something that the room asks one of the games, and whose answer all players see.
        foreach (var question in fight.Questions)
        {
            // Some players fall asleep before the room asks, and one crashes after that.
            question.Prepare(scenario, players);
            SetAsleep(Gap.Seconds, true);
            SetAsleep(Gap.Long, true);
            stayer.Wait(1);
            question.Ask(scenario, players);

            int crashed = Array.IndexOf(gaps, Gap.Restart);
            if (crashed >= 0)
                players[crashed] = scenario.Restart(players[crashed], afterCrash: true);

            // The first player returns soon, and sees the same answer as the player who has stayed.
            stayer.Wait(1);
            SetAsleep(Gap.Seconds, false);
            if (gaps[0] == Gap.Seconds)
                WaitForSameView(fight, question.Name, question.Answer, players[0], stayer);

            // The others return later. The party is complete again.
            if (crashed >= 0)
                fight.EnterAgain(players[crashed].ReturnToTown());
            scenario.Advance(TimeSpan.FromSeconds(38));
            SetAsleep(Gap.Long, false);

            // Some answers are visible only for a short time, so the late players have missed them.
            Func<Player, string?> lateAnswer = question.Passes ? _ => "the answer is over" : question.Answer;
            Assert.Equal(fullParty, WaitForSameView(fight, $"{question.Name}, later", lateAnswer, players));
        }

        string? SeesEverybody(Player player)
        {
            string party = fight.Party(player);
            bool isComplete = Enumerable.Range(0, players.Length).All(number => party.Contains($"P{number}"));
            return isComplete ? "everybody" : null;
        }

        void SetAsleep(Gap gap, bool isAsleep)
        {
            int index = Array.IndexOf(gaps, gap);
            if (index >= 0)
                players[index].Client.SetPaused(isAsleep);
        }
    }

    /// <summary>
    /// Waits until there is an answer, and all players see the same answer and the same party. Returns that party.
    /// </summary>
    private static string WaitForSameView(
        SharedFight fight,
        string what,
        Func<Player, string?> answer,
        params Player[] players
    )
    {
        string[] views = [];
        int frames = 0;
        players[^1].WaitFor(() => HaveSameView() || ++frames > 1500, frames: 1600, Player.FightFrame);
        Assert.True(frames <= 1500, $"{what}:\n{string.Join('\n', views)}");
        return players[^1].Ask(() => fight.Party(players[^1]));

        bool HaveSameView()
        {
            views = Array.ConvertAll(players, player =>
                player.Ask(() => $"{answer(player) ?? NoAnswer}: {fight.Party(player)}")
            );
            players[^1].Client.MakeCurrent();
            return !views[0].StartsWith(NoAnswer) && views.Distinct().Count() == 1;
        }
    }
}
