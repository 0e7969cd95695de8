using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Makes players absent, in every possible way, at each moment that decides a group fight. They must get the same
/// outcome and rewards as the players who stay.
/// </summary>
public sealed class AbsentPlayerOutcomeScenarios
{
    private const int FramesBetweenKeys = 10;

    public enum Absence
    {
        /// <summary>
        /// The player is disconnected before the moment, and again while the message about it is on the way.
        /// </summary>
        CutOffTwice,
        Refused,
        Asleep,
        Fallen,
        AtAWindow,
        PressingEscape,
    }

    public static TheoryData<string, Absence[]> Runs()
    {
        var runs = new TheoryData<string, Absence[]>();
        foreach (var fight in SharedFight.All.Where(fight => fight.Moments.Any()))
        {
            Array.ForEach([.. Enum.GetValues<Absence>().Chunk(fight.Absentees)], ways =>
                runs.Add(fight.GetType().Name, ways)
            );
        }
        return runs;
    }

    [Theory]
    [MemberData(nameof(Runs))]
    public void Players_absent_at_a_decisive_moment_get_the_same_outcome_and_rewards_as_the_others(
        string name,
        Absence[] ways
    )
    {
        var fight = SharedFight.All.First(one => one.GetType().Name == name);
        using var scenario = new Scenario(setup: fight.Setup);
        var players = fight.Enter(scenario, fight.Stayers + ways.Length);
        var (stayers, absent) = (players[..fight.Stayers], players[fight.Stayers..].Zip(ways).ToList());
        var peers = absent.ConvertAll(one =>
            Array.Find(stayers, stayer => TeamOf(stayer) == TeamOf(one.First)) ?? stayers[0]
        );
        SharedFight.Moment? decided = null;
        int frame = 0;
        var seen = new HashSet<(Player, string?)>();
        Array.ForEach(players, player => player.Stepped += _ => Look());
        foreach (var moment in fight.Moments)
        {
            moment.Prepare(scenario, players);
            absent.ForEach(one => Leave(scenario, one.First, one.Second));
            moment.Decide(scenario, stayers[0]);
            stayers[0].Step();
            foreach (var (player, _) in absent.Where(one => one.Second == Absence.CutOffTwice))
                CutOff(scenario, player);
            seen.Clear();
            decided = moment;
            stayers[0].WaitFor(() => moment.Outcome(stayers[0]) != null, 2400, Player.FightFrame, moment.Name);
            string? expected = moment.Outcome(stayers[0]);
            absent.ForEach(one => Return(scenario, one.First, one.Second));
            foreach (var (player, way) in absent)
            {
                player.WaitFor(
                    () => seen.Contains((player, expected)),
                    1800,
                    Player.FightFrame,
                    $"{expected} after {moment.Name}, {way}"
                );
            }

            decided = null;
            stayers[0].Wait(1);
            foreach (var ((player, way), peer) in absent.Zip(peers))
                Assert.Equal($"{moment.Name}, {way}: {PaidTo(peer)}", $"{moment.Name}, {way}: {PaidTo(player)}");

            object PaidTo(Player player)
            {
                long account = player.Account.a_lSerialNO;
                return scenario.InService(service => moment.Pay(service, account));
            }
        }

        // Check the outcome in every frame, because some windows close by themselves.
        void Look()
        {
            if (decided is not { } moment)
                return;
            var current = Client.Current;
            Array.ForEach(players, player => seen.Add((player, player.Ask(() => moment.Outcome(player)))));
            foreach (var (player, _) in absent.Where(one => one.Second == Absence.PressingEscape))
                (frame++ % FramesBetweenKeys == 0 ? (Action<Key>)player.Feed.KeyDown : player.Feed.KeyUp)(Key.Escape);
            current.MakeCurrent();
        }
    }

    [Fact]
    public void Every_shared_mode_has_tests_with_absent_players()
    {
        var shared =
            from rules in typeof(LocalService).Assembly.GetTypes()
            from mark in rules.GetCustomAttributesData()
            where
                rules.BaseType!.Name == "RoomRules"
                && mark.AttributeType.Name == "RulesForAttribute"
                && mark.ConstructorArguments[0].ArgumentType == typeof(KQ_StageType)
            select (KQ_StageType)Enum.ToObject(typeof(KQ_StageType), mark.ConstructorArguments[0].Value!);

        // A player who leaves a duel has lost it, so duels are not tested here.
        shared = shared.Except([KQ_StageType.realtimeduel]);
        Assert.Empty(shared.Except(SharedFight.All.Where(fight => fight.Questions.Any()).Select(fight => fight.Kind)));
        Assert.Empty(shared.Except(SharedFight.All.Where(fight => fight.Moments.Any()).Select(fight => fight.Kind)));
    }

    private static byte TeamOf(Player player) => player.Stage.a_vMainChar!.m_btTEAM;

    private static void Leave(Scenario scenario, Player player, Absence way)
    {
        switch (way)
        {
            case Absence.Refused:
                player.Room.SetConnectionInfo("127.0.0.1", 1);
                CutOff(scenario, player);
                break;
            case Absence.CutOffTwice:
                CutOff(scenario, player);
                player.WaitFor(() => !player.IsOnline(GROUP_TYPE.GAME_ROOM));
                player.WaitFor(() => player.IsOnline(GROUP_TYPE.GAME_ROOM) && player.Stage.a_bOBJReady);
                player.Wait(0.5f);
                break;
            case Absence.Asleep:
                player.Client.SetPaused(true);
                break;
            case Absence.Fallen:
                player.Stage.a_vMainChar!.SendCS_DEFEND_REQ(
                    KQ_DefendAction.Damage,
                    0,
                    0,
                    1_000_000,
                    1,
                    null,
                    null,
                    0,
                    false
                );
                player.WaitFor(() => player.Stage.a_vMainChar!.IsDie());
                break;
            case Absence.AtAWindow:
                player.Back();
                break;
        }
    }

    private static void CutOff(Scenario scenario, Player player) =>
        scenario.Service.RoomServer.Disconnect(player.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);

    private static void Return(Scenario scenario, Player player, Absence way)
    {
        // A dead hero must be revived in time, unless the fight is already over.
        if (way == Absence.Fallen && player.CanTap("revive"))
            player.Tap("revive");
        if (way == Absence.Asleep)
            player.Client.SetPaused(false);
        if (way != Absence.Refused)
            return;
        player.WaitFor(() => player.Shows("Can't connect to the server"), 1500, Player.FightFrame);
        player.Room.SetConnectionInfo("127.0.0.1", scenario.Service.RoomPort);
        player.TapButton("text_key_ui_popup_retry");
    }
}
