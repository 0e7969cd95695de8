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
        ShortSleep,

        /// <summary>The player's computer sleeps for more than half a minute.</summary>
        LongSleep,

        /// <summary>The player's game crashes right after the room has asked it, and the player comes back.</summary>
        Crash,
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

    /// <summary>
    /// The room sometimes asks one player's game to do something for all players, for example to create the next boss.
    /// That boss is the "answer". Each "gap" is the absence of one player, who can be the one who was asked.
    /// </summary>
    [Theory]
    [MemberData(nameof(FightsWithQuestions))]
    public void Players_absent_while_the_room_asks_a_question_see_the_answer_and_stay_in_the_party(
        string fightName,
        Gap[] gaps
    )
    {
        var fight = SharedFight.Create(fightName);
        using var scenario = new Scenario(setup: fight.Setup);

        // One player for each gap will be absent, and one more player stays. That one joins last, because the room asks
        // the player who has joined first, and this player must be absent.
        var players = fight.Enter(scenario, gaps.Length + 1);
        var absentees = new Absentees(fight, scenario, players, gaps);
        string fullParty = WaitForFullParty(fight, players);

        foreach (var question in fight.Questions)
        {
            question.Prepare(scenario, players);

            // The computers of some players fall asleep. Then the room asks its question, and one game crashes.
            absentees.FallAsleep();
            question.Ask(scenario, players);
            absentees.CrashAndRestart();

            // One computer wakes up soon. Its player must see the same answer as the player who has stayed.
            absentees.EndShortSleep(question);

            // Later, the others come back, and all players see the answer. The party is complete again.
            absentees.EndOtherGaps();
            Assert.Equal(fullParty, WaitForLateAnswer(fight, question, players));
        }
    }

    /// <summary>Waits until each player sees all players in the party. Returns that party.</summary>
    private static string WaitForFullParty(SharedFight fight, Player[] players)
    {
        return WaitForSameAnswerAndParty(fight, "the arrival", SeesEverybody, players);

        string? SeesEverybody(Player player)
        {
            string party = fight.Party(player);
            bool isComplete = Enumerable.Range(0, players.Length).All(number => party.Contains($"P{number}"));
            return isComplete ? "everybody" : null;
        }
    }

    /// <summary>
    /// Waits until all players see the answer, unless it was visible only for a short time. Returns the party that they
    /// see.
    /// </summary>
    private static string WaitForLateAnswer(SharedFight fight, SharedFight.Question question, Player[] players)
    {
        Func<Player, string?> lateAnswer = question.IsAnswerBrief ? _ => "no longer visible" : question.Answer;
        return WaitForSameAnswerAndParty(fight, $"{question.Name}, later", lateAnswer, players);
    }

    /// <summary>
    /// Waits until there is an answer, and all players see the same answer and the same party. Returns that party.
    /// </summary>
    private static string WaitForSameAnswerAndParty(
        SharedFight fight,
        string what,
        Func<Player, string?> answer,
        params Player[] players
    )
    {
        string[] views = [];
        int frames = 0;
        players[^1].WaitFor(() => HaveSameView() || ++frames > 1500, frames: 1600, Player.FightFrameSeconds);
        Assert.True(frames <= 1500, $"{what}:\n{string.Join('\n', views)}");
        return players[^1].InGame(() => fight.Party(players[^1]));

        bool HaveSameView()
        {
            views = Array.ConvertAll(players, player =>
                player.InGame(() => $"{answer(player) ?? NoAnswer}: {fight.Party(player)}")
            );
            players[^1].Client.MakeCurrent();
            return !views[0].StartsWith(NoAnswer) && views.Distinct().Count() == 1;
        }
    }

    /// <summary>The players of a fight who are absent for a while. There is one for each gap.</summary>
    /// <param name="players">All players of the fight. The last one always stays.</param>
    private sealed class Absentees(SharedFight fight, Scenario scenario, Player[] players, Gap[] gaps)
    {
        private Player Stayer => players[^1];

        public void FallAsleep()
        {
            Find(Gap.ShortSleep)?.SuspendComputer();
            Find(Gap.LongSleep)?.SuspendComputer();
            Stayer.Wait(1);
        }

        public void CrashAndRestart()
        {
            int index = Array.IndexOf(gaps, Gap.Crash);
            if (index >= 0)
                players[index] = scenario.RestartGame(players[index], afterCrash: true);
            Stayer.Wait(1);
        }

        /// <summary>
        /// Wakes the first computer up, and waits until its player sees the same answer as the player who has stayed.
        /// </summary>
        public void EndShortSleep(SharedFight.Question question)
        {
            if (Find(Gap.ShortSleep) is { } sleeper)
            {
                sleeper.ResumeComputer();
                WaitForSameAnswerAndParty(fight, question.Name, question.Answer, sleeper, Stayer);
            }
        }

        /// <summary>Lets the player with the crash enter the fight again, and wakes the other computer up.</summary>
        public void EndOtherGaps()
        {
            if (Find(Gap.Crash) is { } crashedPlayer)
                fight.EnterAgain(crashedPlayer.ReturnToTown());

            // The long sleep takes about 40 seconds. The room keeps the places of absent players for two minutes.
            scenario.AdvanceClock(TimeSpan.FromSeconds(38));
            Find(Gap.LongSleep)?.ResumeComputer();
        }

        private Player? Find(Gap gap) => players.ElementAtOrDefault(Array.IndexOf(gaps, gap));
    }
}
