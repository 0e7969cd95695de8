using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Players are absent, in every possible way, at each moment that decides a shared fight. They must get the same
/// outcome and rewards as the players who stay.
/// </summary>
public sealed class AbsentPlayerOutcomeScenarios
{
    public enum Absence
    {
        /// <summary>
        /// The player is disconnected before the moment, and again while the message about it is on the way.
        /// </summary>
        DisconnectedTwice,

        /// <summary>The server cannot be reached until the moment is over. The player has to press Retry.</summary>
        ServerUnreachable,

        Asleep,
        Dead,
        InPauseWindow,

        /// <summary>
        /// The player presses Escape again and again, which also closes windows that have just opened.
        /// </summary>
        PressingEscape,
    }

    public static TheoryData<string, Absence[]> FightsWithMoments()
    {
        var cases = new TheoryData<string, Absence[]>();
        foreach (var fight in SharedFight.All.Where(fight => fight.Moments.Any()))
        {
            // Test as many absences at the same time as the mode has room for.
            foreach (var absences in Enum.GetValues<Absence>().Chunk(fight.Absentees))
                cases.Add(fight.GetType().Name, absences);
        }

        return cases;
    }

    /// <summary>
    /// A decisive moment is, for example, the death of the boss. Its outcome is what the players see then, such as
    /// "Victory".
    /// </summary>
    [Theory]
    [MemberData(nameof(FightsWithMoments))]
    public void Players_absent_at_a_decisive_moment_get_the_same_outcome_and_rewards_as_the_others(
        string fightName,
        Absence[] absences
    )
    {
        var fight = SharedFight.Create(fightName);
        using var scenario = new Scenario(setup: fight.Setup);

        // One player of each team stays in the fight. The others are disconnected, dead or absent in another way.
        var players = fight.Enter(scenario, fight.Stayers + absences.Length);
        var stayer = players[0];
        var absentees = GetAbsentees(players, fight.Stayers, absences);
        var observer = new Observer(players, absentees);

        foreach (var moment in fight.Moments)
        {
            // The absentees leave. Then the player who stays causes the moment, and kills the boss, for example.
            moment.Prepare(scenario, players);
            absentees.ForEach(absentee => Leave(scenario, absentee));
            Decide(moment, scenario, stayer, absentees);

            // The absentees come back when the player who has stayed sees the outcome. They must see the same.
            observer.Begin(moment);
            string outcome = WaitForOutcome(stayer, moment);
            absentees.ForEach(absentee => Return(scenario, absentee));
            absentees.ForEach(absentee => observer.WaitUntilSeen(absentee, outcome));
            observer.End();

            // They must get the same rewards as a teammate who has stayed.
            stayer.Wait(1);
            absentees.ForEach(absentee => AssertSameRewardsAsTeammate(scenario, moment, absentee));
        }
    }

    /// <summary>
    /// In a shared mode, several players fight in the same room. Each mode has a <see cref="SharedFight"/>, which lists
    /// at which moments and questions the tests make players absent.
    /// </summary>
    [Fact]
    public void Every_shared_mode_has_tests_with_absent_players()
    {
        // A player who leaves a duel has lost it, so duels need no such tests.
        var sharedModes = FindSharedModes().Except([KQ_StageType.realtimeduel]).ToList();

        // Players are absent when the fight is decided.
        var modesWithMoments = SharedFight.All.Where(fight => fight.Moments.Any()).Select(fight => fight.Kind);
        Assert.Empty(sharedModes.Except(modesWithMoments));

        // Players are absent when the room asks a player's game a question.
        var modesWithQuestions = SharedFight.All.Where(fight => fight.Questions.Any()).Select(fight => fight.Kind);
        Assert.Empty(sharedModes.Except(modesWithQuestions));
    }

    /// <summary>
    /// Returns all modes for which the service has room rules. Test assemblies can't use the types of these rules
    /// directly, but each has an attribute that names its mode.
    /// </summary>
    private static IEnumerable<KQ_StageType> FindSharedModes() =>
        from rules in typeof(LocalService).Assembly.GetTypes()
        where rules.BaseType!.Name == "RoomRules"
        from attribute in rules.GetCustomAttributesData()
        where attribute.AttributeType.Name == "RulesForAttribute"
        let mode = attribute.ConstructorArguments[0]
        where mode.ArgumentType == typeof(KQ_StageType)
        select (KQ_StageType)Enum.ToObject(typeof(KQ_StageType), mode.Value!);

    /// <summary>Returns all players but the first ones, who stay.</summary>
    private static List<Absentee> GetAbsentees(Player[] players, int stayerCount, Absence[] absences)
    {
        var stayers = players[..stayerCount];
        return players[stayerCount..]
            .Zip(absences, (player, way) => new Absentee(player, way, FindTeammate(player, stayers)))
            .ToList();
    }

    private static Player FindTeammate(Player player, Player[] stayers) =>
        Array.Find(stayers, other => TeamOf(other) == TeamOf(player)) ?? stayers[0];

    private static byte TeamOf(Player player) => player.HeroInStage.m_btTEAM;

    private static void Leave(Scenario scenario, Absentee absentee)
    {
        var player = absentee.Player;
        switch (absentee.Way)
        {
            case Absence.ServerUnreachable:
                const int PortWithoutServer = 1;
                player.Room.SetConnectionInfo("127.0.0.1", PortWithoutServer);
                scenario.Disconnect(player);
                break;
            case Absence.DisconnectedTwice:
                scenario.Disconnect(player);
                player.WaitFor(() => !player.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
                player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.GAME_ROOM) && player.Stage.a_bOBJReady);
                player.Wait(0.5f);
                break;
            case Absence.Asleep:
                player.SuspendComputer();
                break;
            case Absence.Dead:
                KillHero(player);
                break;
            case Absence.InPauseWindow:
                player.PressEscape();
                break;
        }
    }

    /// <summary>
    /// Lets a player cause the moment. Players with <see cref="Absence.DisconnectedTwice"/> are back already, and lose
    /// their connection again before they can learn of it.
    /// </summary>
    private static void Decide(SharedFight.Moment moment, Scenario scenario, Player stayer, List<Absentee> absentees)
    {
        moment.Decide(scenario, stayer);
        stayer.Step();
        foreach (var absentee in absentees.Where(absentee => absentee.Way == Absence.DisconnectedTwice))
            scenario.Disconnect(absentee.Player);
    }

    /// <summary>Waits until the player sees how the moment has ended, and returns that.</summary>
    private static string WaitForOutcome(Player player, SharedFight.Moment moment)
    {
        player.WaitFor(() => moment.Outcome(player) != null, frames: 2400, Player.FightFrameSeconds, moment.Name);
        return moment.Outcome(player)!;
    }

    private static void Return(Scenario scenario, Absentee absentee)
    {
        var player = absentee.Player;
        switch (absentee.Way)
        {
            case Absence.ServerUnreachable:
                player.WaitFor(
                    () => player.Shows("Can't connect to the server"),
                    frames: 1500,
                    Player.FightFrameSeconds
                );
                player.Room.SetConnectionInfo("127.0.0.1", scenario.Service.RoomPort);
                player.TapButton("text_key_ui_popup_retry");
                break;
            case Absence.Asleep:
                player.ResumeComputer();
                break;
            case Absence.Dead:
                // A dead hero must be revived in time, unless the fight is already over.
                if (player.CanTap("revive"))
                    player.Tap("revive");
                break;
        }
    }

    private static void AssertSameRewardsAsTeammate(Scenario scenario, SharedFight.Moment moment, Absentee absentee)
    {
        string situation = $"{moment.Name}, {absentee.Way}";
        object expectedRewards = GetRewards(absentee.Teammate);
        Assert.Equal($"{situation}: {expectedRewards}", $"{situation}: {GetRewards(absentee.Player)}");

        object GetRewards(Player player)
        {
            long account = player.Account.a_lSerialNO;
            return scenario.InService(service => moment.Pay(service, account));
        }
    }

    /// <summary>Kills the hero by a hit of the stage. A hit of another player would change the rewards.</summary>
    private static void KillHero(Player player)
    {
        player.HeroInStage.SendCS_DEFEND_REQ(
            KQ_DefendAction.Damage,
            btAttackType: 0,
            lAttackHost: 0,
            iDamage: 1_000_000,
            btTeam: 1,
            DamageType: null,
            DamageValue: null,
            fFreeFightAttackRate: 0,
            bSendNOW: false
        );
        player.WaitFor(() => player.HeroInStage.IsDie());
    }

    /// <param name="Teammate">
    /// The player who stays and must get the same rewards. Teams can get different rewards.
    /// </param>
    private sealed record Absentee(Player Player, Absence Way, Player Teammate);

    /// <summary>
    /// Checks in every frame what each player sees of a moment's outcome, because some windows close by themselves.
    /// Meanwhile, players with <see cref="Absence.PressingEscape"/> do so.
    /// </summary>
    private sealed class Observer
    {
        private const int FramesBetweenKeys = 10;

        private readonly Player[] players;
        private readonly List<Absentee> absentees;
        private readonly HashSet<(Player Player, string? Outcome)> seen = [];
        private SharedFight.Moment? current;
        private int frame;

        public Observer(Player[] players, List<Absentee> absentees)
        {
            this.players = players;
            this.absentees = absentees;
            foreach (var player in players)
                player.Stepped += _ => OnFrame();
        }

        public void Begin(SharedFight.Moment moment)
        {
            seen.Clear();
            current = moment;
        }

        public void End() => current = null;

        public void WaitUntilSeen(Absentee absentee, string outcome) =>
            absentee.Player.WaitFor(
                () => seen.Contains((absentee.Player, outcome)),
                frames: 1800,
                Player.FightFrameSeconds,
                what: $"{outcome} after {current!.Name}, {absentee.Way}"
            );

        private void OnFrame()
        {
            if (current is not { } moment)
                return;

            var currentClient = Client.Current;
            foreach (var player in players)
                seen.Add((player, player.InGame(() => moment.Outcome(player))));

            foreach (var absentee in absentees.Where(absentee => absentee.Way == Absence.PressingEscape))
            {
                bool isPressed = frame++ % FramesBetweenKeys == 0;
                if (isPressed)
                    absentee.Player.InputQueue.KeyDown(Key.Escape);
                else
                    absentee.Player.InputQueue.KeyUp(Key.Escape);
            }

            currentClient.MakeCurrent();
        }
    }
}
