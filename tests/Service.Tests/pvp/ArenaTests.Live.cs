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

    /// <summary>In the arena, two players who search for an opponent are matched for a duel.</summary>
    [Fact]
    public void Two_players_who_search_within_ten_seconds_are_matched()
    {
        // Both players are in town, where they can be told about a match.
        ada.Enter();
        bo.Enter();

        // Bo begins his search eleven seconds after Ada, which is too late.
        Assert.Equal(NoOpponent, SearchOpponent(ada));
        Service.Advance(TimeSpan.FromSeconds(11));
        Assert.Equal(NoOpponent, SearchOpponent(bo));

        // Ada searches again, and Bo has only just begun to wait.
        int duel = SearchOpponent(ada);
        Assert.NotEqual(NoOpponent, duel);
        Assert.Equal(duel, SearchOpponent(bo));
    }

    /// <summary>In the arena, two players who search for an opponent are matched for a duel.</summary>
    [Fact]
    public void Players_who_are_in_no_room_or_have_cancelled_are_not_matched()
    {
        ada.Enter();
        bo.Enter();

        // Cy is in no room, so nobody could tell him about the duel.
        SearchOpponent(cy);
        Assert.Equal(NoOpponent, SearchOpponent(ada));

        // Bo does not find Ada, because she has stopped searching.
        Cancel(ada);
        Assert.Equal(NoOpponent, SearchOpponent(bo));
    }

    /// <summary>In the arena, two players who search for an opponent are matched for a duel.</summary>
    [Fact]
    public void A_player_who_leaves_the_town_is_not_matched()
    {
        var town = ada.Enter();
        ada.Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        bo.Enter();
        SearchOpponent(ada);

        // Ada is still connected to the chat, but leaving the town ends her search.
        town.Leave();

        Assert.Equal(NoOpponent, SearchOpponent(bo));
    }

    /// <summary>In the arena, two players who search for an opponent are matched for a duel.</summary>
    [Fact]
    public void Either_player_can_cancel_a_match_until_it_has_a_room()
    {
        ada.Enter();
        var boInTown = bo.Enter();
        // Both search at the same time, so they are matched.
        SearchOpponent(ada);
        int duel = SearchOpponent(bo);

        Assert.Equal(Result.Success, Cancel(ada));

        // The match no longer exists, so Bo gets no room for it.
        Assert.False(AskForRoom(boInTown, duel, opponent: ada));
    }

    [Fact]
    public void A_player_who_asks_for_an_AI_opponent_gets_the_player_who_was_found_in_the_meantime()
    {
        ada.Enter();
        bo.Enter();
        // Both search at the same time, so they are matched.
        SearchOpponent(ada);
        int duel = SearchOpponent(bo);

        // Ada's game has not heard of the match yet, and asks for an AI.
        var opponent = ada.Call(kq_1vs1arena_bot, "01", ada.Account, ada.Hero);

        Assert.Equal(duel, Read(opponent, "Serial No"));
        Assert.Equal(bo.Hero, Read(opponent, "Target No"));
    }

    [Fact]
    public void A_request_for_a_room_with_the_wrong_opponent_cancels_the_match()
    {
        var adaInTown = ada.Enter();
        var boInTown = bo.Enter();
        // Both search at the same time, so they are matched.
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
        var match = MatchAdaAndBo();

        // Cy does not belong to the match, and Ada has not paid yet.
        Assert.Equal(RoomLogin.Refused, EnterDuel(cy, match).LoginResult());
        Assert.Equal(RoomLogin.Refused, EnterDuel(ada, match).LoginResult());

        // It is too late to cancel the search now.
        Assert.Equal(Result.Refused, Cancel(ada));

        Pay(ada, match.Duel);
        Assert.Equal(RoomLogin.Accepted, EnterDuel(ada, match).LoginResult());
    }

    [Fact]
    public void A_player_whose_hero_dies_loses_the_duel()
    {
        var match = MatchAdaAndBo();
        var (adaInDuel, boInDuel) = PayAndEnter(match);
        adaInDuel.Report(ActionOnHero(KQ_DefendAction.SetHP, ada.Account, health: 100));

        // There is no healing in a duel, neither with a second report of the health nor with a potion.
        Assert.False(adaInDuel.Report(ActionOnHero(KQ_DefendAction.SetHP, ada.Account, health: 900)));
        Assert.False(adaInDuel.Report(ActionOnHero(KQ_DefendAction.Potion, ada.Account, health: 90)));

        // Bo kills her. His game first receives the report of her health, and then the hit.
        HitOnHero(bo.Account, ada.Account, damage: 100).Send(boInDuel);
        boInDuel.Next<CS_DEFEND_ACK>();
        boInDuel.Next<CS_DEFEND_ACK>();

        AssertAdaHasLost(match, boInDuel);
    }

    [Fact]
    public void A_player_who_gives_up_loses_the_duel()
    {
        var match = MatchAdaAndBo();
        var (adaInDuel, boInDuel) = PayAndEnter(match);

        adaInDuel.Broadcast(new CC_ARENAGIVEUP { m_lUnitID = ada.Account });

        AssertAdaHasLost(match, boInDuel);
    }

    [Fact]
    public void A_player_who_reports_a_result_before_the_end_loses_the_duel()
    {
        var match = MatchAdaAndBo();
        var (_, boInDuel) = PayAndEnter(match);

        // Both heroes are still alive, so nobody can have won.
        Report(ada, match.Duel, hasWon: true);

        AssertAdaHasLost(match, boInDuel);
    }

    [Fact]
    public void A_player_who_arrives_late_wins_if_the_opponent_has_already_left()
    {
        var match = MatchAdaAndBo();

        // Both have paid, but Ada leaves the room before Bo has entered it.
        Pay(ada, match.Duel);
        Pay(bo, match.Duel);
        EnterDuel(ada, match).Leave();

        var late = EnterDuel(bo, match);
        late.FinishLoading();
        late.Next<CS_OBJACT_LIST_ACK>();

        // The game ends the duel when it gets this message.
        Assert.Equal(ada.Account, late.Next<CS_LEAVE_ACK>().lUserID);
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
        return session.Next<CS_PVP_ACK>().btResult == 0;
    }

    /// <summary>Matches Ada, who is only in a chat, with Bo in town. Both get the address of the room.</summary>
    private Match MatchAdaAndBo()
    {
        var chat = ada.Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        var town = bo.Enter();
        SearchOpponent(ada);
        int duel = SearchOpponent(bo);

        new CS_PVP_REQ { lTargetID = ada.Hero, iArenaSerialNo = duel }.Send(town);

        var addressForAda = chat.Next<CS_PVP_ACK>();
        var addressForBo = town.Next<CS_PVP_ACK>();
        Assert.Equal(duel, addressForAda.iArenaSerialNo);
        Assert.Equal(addressForAda.nGroup, addressForBo.nGroup);
        return new Match(duel, addressForAda.nMapID, addressForAda.nGroup);
    }

    private static BareSession EnterDuel(BarePlayer player, Match match) =>
        player.Enter(login =>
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
        Assert.NotEqual(adaInDuel.Login.btTeam, boInDuel.Login.btTeam);
        return (adaInDuel, boInDuel);
    }

    private static bool HasWon(BarePlayer player, Match match)
    {
        // The report of the game is false, and must not matter.
        var reply = CallReport(player, match.Duel, hasWon: true);
        return Read(reply, "Result Win") == 1;
    }

    private void AssertAdaHasLost(Match match, BareSession boInDuel)
    {
        Assert.Equal(ada.Account, boInDuel.NextBroadcast<CC_ARENAGIVEUP>().m_lUnitID);

        // Both get their points when the duel ends, even if no game is left to report the result.
        Assert.Equal(10, PointsOf(ada));
        Assert.Equal(20, PointsOf(bo));

        Assert.False(HasWon(ada, match));
        Assert.True(HasWon(bo, match));
    }

    private sealed record Match(int Duel, int Stage, int Room);
}
