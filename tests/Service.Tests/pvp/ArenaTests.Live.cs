using Orvane.Game;
using Orvane.Peer;
using static Orvane.Service.Tests.RoomSteps;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Two players who look for an opponent at the same time are matched. One of their games asks for a room, and both pay
/// and enter it. There the room decides who has won.
/// </summary>
public partial class ArenaTests
{
    private const int NoOpponent = 0;

    [Fact]
    public void Two_players_who_search_within_ten_seconds_are_matched()
    {
        // Both players are in town, where they can be told about a match.
        ada.EnterRoom();
        bo.EnterRoom();

        // Bo searches eleven seconds after Ada, which is too late.
        Assert.Equal(NoOpponent, SearchOpponent(ada));
        Service.AdvanceClock(TimeSpan.FromSeconds(11));
        Assert.Equal(NoOpponent, SearchOpponent(bo));

        // Ada's next search comes in time, so she is matched with Bo.
        int duel = SearchOpponent(ada);
        Assert.NotEqual(NoOpponent, duel);

        // Bo's game repeats its search, and so learns of the same duel.
        Assert.Equal(duel, SearchOpponent(bo));
    }

    [Fact]
    public void A_player_who_is_in_no_room_is_not_matched()
    {
        ada.EnterRoom();

        // Cy is in no room, so nobody could tell him about the duel.
        SearchOpponent(cy);

        Assert.Equal(NoOpponent, SearchOpponent(ada));
    }

    [Fact]
    public void A_player_who_has_cancelled_the_search_is_not_matched()
    {
        ada.EnterRoom();
        bo.EnterRoom();

        SearchOpponent(ada);
        Cancel(ada);

        Assert.Equal(NoOpponent, SearchOpponent(bo));
    }

    [Fact]
    public void A_player_who_leaves_the_town_is_not_matched()
    {
        var town = ada.EnterRoom();
        ada.EnterRoom(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        bo.EnterRoom();
        SearchOpponent(ada);

        // Ada is still connected to the chat, but leaving the town ends her search.
        town.Leave();

        Assert.Equal(NoOpponent, SearchOpponent(bo));
    }

    [Fact]
    public void A_player_can_cancel_a_match_and_the_opponent_then_gets_no_room()
    {
        ada.EnterRoom();
        var boInTown = bo.EnterRoom();
        // Both search at the same time, so they are matched.
        SearchOpponent(ada);
        int duel = SearchOpponent(bo);

        Assert.Equal(Result.Success, Cancel(ada));

        Assert.False(AskForRoom(boInTown, duel, opponent: ada));
    }

    [Fact]
    public void A_match_cannot_be_cancelled_after_it_has_got_a_room()
    {
        MatchAdaAndBoInRoom();

        Assert.Equal(Result.Refused, Cancel(ada));
    }

    [Fact]
    public void A_player_who_asks_for_an_AI_opponent_gets_the_player_who_was_found_in_the_meantime()
    {
        ada.EnterRoom();
        bo.EnterRoom();
        SearchOpponent(ada);
        int duel = SearchOpponent(bo);

        // Ada's game has not heard of the match yet.
        var reply = AskForAiOpponent(ada);

        int duelInReply = Read(reply, "Serial No");
        int opponentInReply = Read(reply, "Target No");
        Assert.Equal(duel, duelInReply);
        Assert.Equal(bo.Hero, opponentInReply);
    }

    [Fact]
    public void A_request_for_a_room_with_the_wrong_opponent_cancels_the_match()
    {
        var adaInTown = ada.EnterRoom();
        var boInTown = bo.EnterRoom();
        SearchOpponent(ada);
        int duel = SearchOpponent(bo);

        // Bo was matched with Ada, and not with Cy.
        Assert.False(AskForRoom(boInTown, duel, opponent: cy));

        // Ada names the right opponent, but the match no longer exists.
        Assert.False(AskForRoom(adaInTown, duel, opponent: bo));
    }

    [Fact]
    public void The_arena_room_admits_only_the_two_players_and_only_after_they_have_paid()
    {
        var match = MatchAdaAndBoInRoom();

        // Cy does not belong to the match.
        Assert.Equal(RoomLogin.Refused, EnterDuel(cy, match).LoginResult());

        // Ada does, but she has not paid yet.
        Assert.Equal(RoomLogin.Refused, EnterDuel(ada, match).LoginResult());

        Pay(ada, match.Duel);
        Assert.Equal(RoomLogin.Accepted, EnterDuel(ada, match).LoginResult());
    }

    [Fact]
    public void A_player_whose_hero_dies_loses_the_duel()
    {
        var match = MatchAdaAndBoInRoom();
        var (adaInDuel, boInDuel) = PayAndEnter(match);
        ReportHealth(adaInDuel, 100);
        boInDuel.ReadWaitingMessages();

        // Bo's hit takes all her health. His game is told about the hit, and then about the end of the duel.
        HitOnHero(bo.Account, ada.Account, damage: 100).Send(boInDuel);
        boInDuel.Receive<CS_DEFEND_ACK>();

        AssertAdaHasLost(match, boInDuel);
    }

    [Fact]
    public void Heroes_cannot_be_healed_in_a_duel()
    {
        var match = MatchAdaAndBoInRoom();
        var (adaInDuel, boInDuel) = PayAndEnter(match);
        ReportHealth(adaInDuel, 100);

        // The room accepts neither a new value for her health nor a potion.
        Assert.False(ReportHealth(adaInDuel, 900));
        Assert.False(adaInDuel.TryReport(ActionOnHero(KQ_DefendAction.Potion, ada.Account, health: 90)));

        // So Ada still has 100 health, and this hit kills her.
        boInDuel.TryReport(HitOnHero(bo.Account, ada.Account, damage: 100));
        Assert.True(HasWon(bo, match));
    }

    [Fact]
    public void A_player_who_gives_up_loses_the_duel()
    {
        var match = MatchAdaAndBoInRoom();
        var (adaInDuel, boInDuel) = PayAndEnter(match);

        adaInDuel.Broadcast(new CC_ARENAGIVEUP { m_lUnitID = ada.Account });

        AssertAdaHasLost(match, boInDuel);
    }

    [Fact]
    public void A_player_who_reports_a_result_before_the_end_loses_the_duel()
    {
        var match = MatchAdaAndBoInRoom();
        var (_, boInDuel) = PayAndEnter(match);

        // Both heroes are still alive, so nobody can have won.
        Report(ada, match.Duel, hasWon: true);

        AssertAdaHasLost(match, boInDuel);
    }

    [Fact]
    public void A_player_who_arrives_late_wins_if_the_opponent_has_already_left()
    {
        var match = MatchAdaAndBoInRoom();
        Pay(ada, match.Duel);
        Pay(bo, match.Duel);

        // Ada leaves the room before Bo enters it.
        EnterDuel(ada, match).Leave();
        var boInDuel = EnterDuel(bo, match);

        // When Bo's game has loaded the stage, it gets the state of the room.
        boInDuel.ReportStageLoaded();
        boInDuel.Receive<CS_OBJACT_LIST_ACK>();

        // Then it is told that Ada has left, and so it ends the duel.
        Assert.Equal(ada.Account, boInDuel.Receive<CS_LEAVE_ACK>().lUserID);
        Assert.False(HasWon(ada, match));
        Assert.True(HasWon(bo, match));
    }

    /// <summary>Searches, and returns the number of the duel if there is an opponent.</summary>
    private static int SearchOpponent(BarePlayer player) => Read(CallSearch(player), "Serial No", table: 1);

    private static Result Cancel(BarePlayer player) =>
        (Result)BarePlayer.ResultOf(player.Call(kq_1vs1arena_cancel, "01", player.Account));

    /// <summary>Asks for the room of a duel. Returns false if the match no longer exists.</summary>
    private static bool AskForRoom(BareSession session, int duel, BarePlayer opponent)
    {
        new CS_PVP_REQ { lTargetID = opponent.Hero, iArenaSerialNo = duel }.Send(session);
        return session.Receive<CS_PVP_ACK>().btResult == 0;
    }

    /// <summary>
    /// Matches Ada, who is only in a chat, with Bo in town. Both get the address of the room for their duel.
    /// </summary>
    private Match MatchAdaAndBoInRoom()
    {
        var chat = ada.EnterRoom(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        var town = bo.EnterRoom();
        SearchOpponent(ada);
        int duel = SearchOpponent(bo);

        new CS_PVP_REQ { lTargetID = ada.Hero, iArenaSerialNo = duel }.Send(town);

        var addressForAda = chat.Receive<CS_PVP_ACK>();
        var addressForBo = town.Receive<CS_PVP_ACK>();
        Assert.Equal(duel, addressForAda.iArenaSerialNo);
        Assert.Equal(addressForAda.nGroup, addressForBo.nGroup);
        return new Match(duel, addressForAda.nMapID, addressForAda.nGroup);
    }

    private static BareSession EnterDuel(BarePlayer player, Match match) =>
        player.EnterRoom(login =>
        {
            login.nMapID = match.Stage;
            login.nGroupID = match.Room;
        });

    private (BareSession Ada, BareSession Bo) PayAndEnter(Match match)
    {
        Pay(ada, match.Duel);
        Pay(bo, match.Duel);
        var adaInDuel = EnterDuel(ada, match);
        var boInDuel = EnterDuel(bo, match);
        Assert.NotEqual(adaInDuel.LoginReply.btTeam, boInDuel.LoginReply.btTeam);
        return (adaInDuel, boInDuel);
    }

    /// <summary>Reports the health of the player's own hero. Returns true if the room has accepted it.</summary>
    private static bool ReportHealth(BareSession player, int health) =>
        player.TryReport(ActionOnHero(KQ_DefendAction.SetHP, player.Account, health));

    private static bool HasWon(BarePlayer player, Match match)
    {
        // The report of the game is false, and must not matter.
        var reply = CallReport(player, match.Duel, hasWon: true);
        return Read(reply, "Result Win") == 1;
    }

    private void AssertAdaHasLost(Match match, BareSession boInDuel)
    {
        Assert.Equal(ada.Account, boInDuel.ReceiveBroadcast<CC_ARENAGIVEUP>().m_lUnitID);

        // Both get their points when the duel ends, even if no game is left to report the result.
        Assert.Equal(10, PointsOf(ada));
        Assert.Equal(20, PointsOf(bo));

        Assert.False(HasWon(ada, match));
        Assert.True(HasWon(bo, match));
    }

    private sealed record Match(int Duel, int Stage, int Room);
}
