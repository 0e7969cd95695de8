using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

public class ArenaTests : RunningService
{
    private const byte Character = (byte)KQ_UnitType.Char;

    [Fact]
    public void An_arena_match_is_charged_and_settled_once_and_only_for_its_own_player()
    {
        var (ada, bo) = (Enter("Ada"), Enter("Bo"));
        int serial = Read(ada.Copy(), "Serial No");
        Assert.All([ada.Report(serial, won: true), bo.Pay(serial), ada.Pay(serial + 1)], no =>
            Assert.Equal(ResultCode.Refused, BarePlayer.ResultOf(no))
        );

        ada.Pay(serial);
        ada.Info();
        ada.Pay(serial);
        Assert.Equal(ResultCode.Refused, BarePlayer.ResultOf(bo.Report(serial, won: true)));
        ada.Report(serial, won: false);
        var repeated = ada.Report(serial, won: true);

        Assert.Equal((0, 10), (Read(repeated, "Result Win"), Read(repeated, "Point")));
        Assert.Equal((4, 610), (Held(ada, arena_key), Held(ada, fame)));
        Assert.Equal((-1, -1), (BarePlayer.ResultOf(ada.Pay(serial)), BarePlayer.ResultOf(ada.Keep(serial))));
    }

    [Fact]
    public void An_abandoned_match_breaks_a_win_streak_which_can_be_restored_once_for_odin()
    {
        var (ada, _, _) = (Enter("Ada"), Enter("Bo"), Enter("Cy"));
        List<string> met = [];
        int Begin()
        {
            var copy = ada.Copy();
            met.Add(KQ_JSONCtrl.Get(copy["table0"]![0], "NickName", ""));
            ada.Pay(Read(copy, "Serial No"));
            ada.Begin(Read(copy, "Serial No"));
            return Read(copy, "Serial No");
        }

        Assert.Equal([20, 45, 75], Enumerable.Range(0, 3).Select(_ => Read(ada.Report(Begin(), won: true), "Point")));
        int left = Begin();
        ada.Seek();
        Assert.Equal((85, 0, 3), (Read(ada.Info(), "Point"), Read(ada.Info(), "Win CR"), Read(ada.Info(), "Win MR")));
        Assert.DoesNotContain(met.Zip(met.Skip(1)), pair => pair.First == pair.Second);

        long odinBefore = Held(ada, odin);
        ada.Keep(left);
        Assert.Equal(
            (95, 3, odinBefore - 100),
            (Read(ada.Info(), "Point"), Read(ada.Info(), "Win CR"), Held(ada, odin))
        );

        // A client that repeats its request has not received the reply.
        Assert.Equal(ResultCode.Success, BarePlayer.ResultOf(ada.Keep(left)));
        Assert.Equal(
            (95, 3, odinBefore - 100),
            (Read(ada.Info(), "Point"), Read(ada.Info(), "Win CR"), Held(ada, odin))
        );
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_match_whose_payment_reply_was_lost_refunds_the_key_and_keeps_the_streak(bool signsInAgain)
    {
        var (ada, _, _) = (Enter("Ada"), Enter("Bo"), Enter("Cy"));
        int won = Read(ada.Copy(), "Serial No");
        ada.Pay(won);
        ada.Report(won, won: true);
        ada.Pay(Read(ada.Copy(), "Serial No"));
        Assert.Equal(3, Held(ada, arena_key));

        if (signsInAgain)
            ada.Player.LogIn();
        else
            ada.Seek();

        Assert.Equal((4, 20, 1), (Held(ada, arena_key), Read(ada.Info(), "Point"), Read(ada.Info(), "Win CR")));
    }

    [Fact]
    public void The_arena_search_needs_an_unlocked_arena_and_its_fee_and_the_tutorial_is_free()
    {
        Assert.Equal(ResultCode.Refused, BarePlayer.ResultOf(Enter("New", level: 2).Seek()));
        var ada = Enter("Ada");
        foreach (int keys in (int[])[5, 4])
        {
            // In the first round, a tutorial match is abandoned, which neither costs nor earns anything.
            ada.Pay(0, tutorial: 1);
            long famous = Held(ada, fame);
            if (keys == 5)
                ada.Pay(0, tutorial: 1);
            Assert.Equal(famous, Held(ada, fame));
            ada.Report(0, won: true);
            Assert.Equal((keys, 0), (Held(ada, arena_key), Read(ada.Info(), "Point")));
        }

        InService(() =>
            new Ledger(Service, ada.Player.Account, "test") is var ledger
            && ledger.TryCharge(arena_key, 4)
            && ledger.TryCharge(odin, ledger.AmountOf(odin) - 19)
        );
        Assert.Equal((-19, -18), (BarePlayer.ResultOf(ada.Seek()), BarePlayer.ResultOf(ada.Seek(fee: 0))));
    }

    [Fact]
    public void Only_players_waiting_in_a_room_are_matched_and_a_false_request_cancels_the_match()
    {
        var (ada, bo, cy) = (Enter("Ada"), Enter("Bo"), Enter("Cy"));
        var (adaRoom, boRoom) = (ada.Player.Enter(), bo.Player.Enter());
        cy.Seek();
        Assert.Equal(0, Read(ada.Seek(), "Serial No", 1));
        Service.Advance(TimeSpan.FromSeconds(11));
        Assert.Equal(0, Read(bo.Seek(), "Serial No", 1));
        bo.Cancel();
        Assert.Equal(0, Read(ada.Seek(), "Serial No", 1));

        // Until a room is assigned, either player may cancel the match.
        int serial = Read(bo.Seek(), "Serial No", 1);
        Assert.Equal((bo.Hero, 0), (Read(ada.Copy(), "Target No"), BarePlayer.ResultOf(ada.Cancel())));
        new CS_PVP_REQ { lTargetID = ada.Hero, iArenaSerialNo = serial }.Send(boRoom);
        Assert.Equal(1, boRoom.Next<CS_PVP_ACK>().btResult);

        ada.Seek();
        serial = Read(bo.Seek(), "Serial No", 1);
        new CS_PVP_REQ { lTargetID = cy.Hero, iArenaSerialNo = serial }.Send(boRoom);
        Assert.Equal(1, boRoom.Next<CS_PVP_ACK>().btResult);
        new CS_PVP_REQ { lTargetID = bo.Hero, iArenaSerialNo = serial }.Send(adaRoom);
        Assert.Equal(1, adaRoom.Next<CS_PVP_ACK>().btResult);

        ada.Player.Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        ada.Seek();
        new CS_LEAVE_REQ().Send(adaRoom);
        adaRoom.AwaitClose();
        Assert.Equal(0, Read(bo.Seek(), "Serial No", 1));
    }

    [Theory]
    [InlineData("falls")]
    [InlineData("gives up")]
    [InlineData("reports early")]
    public void The_arena_room_admits_only_the_two_players_who_paid_and_decides_the_result_itself(string end)
    {
        var (ada, bo, cy) = (Enter("Ada"), Enter("Bo"), Enter("Cy"));
        var (serial, join) = Match(ada, bo);
        Assert.Equal((1, 1, -1), (join(cy).Login.nResult, join(ada).Login.nResult, BarePlayer.ResultOf(ada.Cancel())));
        ada.Pay(serial);
        bo.Pay(serial);
        var (loser, winner) = (join(ada), join(bo));
        Assert.Equal((0, 1), (loser.Login.btTeam, winner.Login.btTeam));

        long id = ada.Player.Account;
        void Act(BareSession by, byte action, int amount) =>
            new CS_DEFEND_REQ
            {
                m_btAction = action,
                m_btAttackTYPE = Character,
                m_lAttackHost = by.Login.lUserID,
                m_btTargetTYPE = Character,
                m_lTargetID = id,
                m_iDamage = amount,
            }.Send(by);
        if (end == "falls")
        {
            // Neither a second health report nor a potion saves the losing player.
            Act(loser, KQ_DefendAction.SetHP, 100);
            Act(loser, KQ_DefendAction.SetHP, 900);
            Act(loser, KQ_DefendAction.Potion, 90);
            loser.Drain();
            Act(winner, KQ_DefendAction.Damage, 100);
            winner.Next<CS_DEFEND_ACK>();
            winner.Next<CS_DEFEND_ACK>();
        }
        else if (end == "gives up")
        {
            loser.Broadcast(new CC_ARENAGIVEUP { m_lUnitID = id });
        }
        else
        {
            ada.Report(serial, won: true);
        }

        // Both results are saved when the match ends, even if no client is left to report them.
        Assert.Equal(id, winner.NextBroadcast<CC_ARENAGIVEUP>().m_lUnitID);
        Assert.Equal((10, 20), (Read(ada.Info(), "Point"), Read(bo.Info(), "Point")));
        Assert.Equal(
            (0, 1),
            (Read(ada.Report(serial, won: true), "Result Win"), Read(bo.Report(serial, won: false), "Result Win"))
        );
    }

    [Fact]
    public void A_player_who_arrives_late_wins_if_the_opponent_has_already_left()
    {
        var (ada, bo) = (Enter("Ada"), Enter("Bo"));
        var (serial, join) = Match(ada, bo);
        ada.Pay(serial);
        bo.Pay(serial);
        var quitter = join(ada);
        new CS_LEAVE_REQ().Send(quitter);
        quitter.AwaitClose();

        var late = join(bo);
        new CS_OBJACT_LIST_REQ().Send(late);
        late.Next<CS_OBJACT_LIST_ACK>();

        Assert.Equal(ada.Player.Account, late.Next<CS_LEAVE_ACK>().lUserID);
        Assert.Equal(
            (0, 1),
            (Read(ada.Report(serial, won: true), "Result Win"), Read(bo.Report(serial, won: true), "Result Win"))
        );
    }

    [Fact]
    public void Weekly_arena_rewards_depend_on_league_and_rank_and_points_are_then_halved()
    {
        (string Name, int Points, int Wins)[] ladder =
        [
            ("Top", 2800, 1),
            ("Idle", 499, 0),
            ("Ada", 200, 1),
            ("Bo", 200, 1),
            ("Low", 199, 1),
        ];
        var players = ladder
            .Select(one =>
            {
                var entrant = Enter(one.Name, level: 2);
                InService(() =>
                    ArenaStandings.Save(
                        Service.Db,
                        new ArenaStanding(entrant.Hero, entrant.Player.Account, one.Points, one.Wins)
                    )
                );
                return entrant;
            })
            .ToList();
        Assert.Equal(
            [(6, 1, 1), (1, 2, 0), (1, 3, 2), (1, 4, 3), (0, 5, 1)],
            players
                .Select(one => one.Info())
                .Select(info => (Read(info, "League"), Read(info, "Rank"), Read(info, "Reward Grade")))
        );

        Service.Advance(TimeSpan.FromDays(14));

        Assert.Equal(
            [500, 0, 60, 45, 50],
            players.Select(one =>
                InService(() =>
                    Mailbox
                        .GetMails(Service, one.Player.Account)
                        .Where(mail => mail.Heading == "text_key_mail_arena_reward")
                        .Sum(mail => mail.Count)
                )
            )
        );
        Assert.Equal((1400, 0), (Read(players[0].Info(), "Point"), Read(players[0].Info(), "Win")));
    }

    private static int Read(JsonNode reply, string key, int table = 0) =>
        KQ_JSONCtrl.GetINT(reply[$"table{table}"]![0], key, int.MinValue);

    /// <summary>
    /// Matches two players, one from a chat channel and one from town. Returns the serial of the match and a function
    /// that joins its room.
    /// </summary>
    private static (int Serial, Func<Entrant, BareSession> Join) Match(Entrant one, Entrant other)
    {
        var (chat, town) = (one.Player.Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL), other.Player.Enter());
        one.Seek();
        int serial = Read(other.Seek(), "Serial No", 1);
        new CS_PVP_REQ { lTargetID = one.Hero, iArenaSerialNo = serial }.Send(town);
        var granted = chat.Next<CS_PVP_ACK>();
        Assert.Equal((serial, granted.nGroup), (granted.iArenaSerialNo, town.Next<CS_PVP_ACK>().nGroup));
        return (serial, who =>
            who.Player.Enter(login => (login.nMapID, login.nGroupID) = (granted.nMapID, granted.nGroup))
        );
    }

    private long Held(Entrant who, KQ_ResourceType type) => AmountOf(who.Player.Account, type);

    private Entrant Enter(string name, int level = 30)
    {
        var player = LogInWithHero(name, level);
        long hero = player.Hero;
        return new(player, hero);
    }

    private sealed record Entrant(BarePlayer Player, long Hero)
    {
        public JsonNode Info() => Player.Call(kq_1vs1arena_info, "01", Player.Account, Hero);

        public JsonNode Seek(byte fee = 1) =>
            Player.Call(kq_1vs1arena_check_fee, "01", Player.Name, Player.Account, Hero, fee, (byte)0);

        public JsonNode Copy() => Player.Call(kq_1vs1arena_bot, "01", Player.Account, Hero);

        public JsonNode Cancel() => Player.Call(kq_1vs1arena_cancel, "01", Player.Account);

        public JsonNode Pay(int serial, byte tutorial = 0) =>
            Player.Call(kq_1vs1arena_start_payment, "01", Player.Name, Player.Account, Hero, (byte)1, serial, tutorial);

        public JsonNode Begin(int serial) =>
            Player.Call(CallTable.Find("kq_1vs1arena_begin")!.Value, "01", Player.Account, serial);

        public JsonNode Report(int serial, bool won) =>
            Player.Call(kq_1vs1arena_result, "01", Player.Account, Hero, serial, (byte)(won ? 1 : 0));

        public JsonNode Keep(int serial) =>
            Player.Call(kq_1vs1arena_win_maintain, "01", Player.Name, Player.Account, serial, 1L);
    }
}
