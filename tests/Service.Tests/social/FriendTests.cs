using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class FriendTests : RunningService
{
    private readonly BarePlayer ada;
    private readonly BarePlayer bo;

    public FriendTests()
    {
        ada = LogIn("Ada");
        bo = LogIn("Bo");
    }

    /// <summary>What a player does with a friend request, as the game sends it to the service.</summary>
    private enum RequestAction
    {
        Ask = 0,
        Accept = 1,
        Refuse = 2,
    }

    private enum RequestResult
    {
        Success = ResultCode.Success,
        Refused = ResultCode.Refused,
        AlreadyAsked = -100,
        OwnListFull = -101,
        OtherListFull = -102,
        AlreadyFriends = -103,
    }

    private enum FriendAction
    {
        SendPoints = 0,
        Delete = 1,
    }

    private enum FriendResult
    {
        Success = ResultCode.Success,
        NotFriends = -100,
        PointsAlreadySent = -101,
        TooManyDeletions = -102,
        FriendshipTooNew = -103,
    }

    [Fact]
    public void A_friendship_needs_a_request_and_the_consent_of_the_other_player()
    {
        // There is no request yet that anybody could answer.
        Assert.Equal(RequestResult.Refused, Send(ada, RequestAction.Accept, bo));
        Assert.Equal(RequestResult.Refused, Send(ada, RequestAction.Refuse, bo));

        // Ada can ask only once, and she cannot accept her own request.
        Assert.Equal(RequestResult.Success, Send(ada, RequestAction.Ask, bo));
        Assert.Equal(RequestResult.AlreadyAsked, Send(ada, RequestAction.Ask, bo));
        Assert.Equal(RequestResult.Refused, Send(ada, RequestAction.Accept, bo));

        // If Bo asks too, he accepts Ada's request. The game shows her the new friend once.
        Assert.Equal(RequestResult.Success, Send(bo, RequestAction.Ask, ada));
        Assert.Equal(RequestResult.AlreadyFriends, Send(ada, RequestAction.Ask, bo));
        Assert.Single(ada.Call(KQ_API.kq_beforehand_load_firend, 1, ada.Account, 1).Rows("table2"));
    }

    [Fact]
    public void Players_can_ask_only_others_of_their_own_world()
    {
        var inOtherWorld = LogIn("Flo", world: 2);

        Assert.Equal(RequestResult.Refused, Send(ada, RequestAction.Ask, ada));
        Assert.Equal(RequestResult.Refused, Send(ada, RequestAction.Ask, inOtherWorld));
    }

    [Fact]
    public void A_player_with_a_full_list_of_friends_can_neither_ask_nor_be_asked()
    {
        AddFriends(ada, Friends.MaxFriends);

        Assert.Equal(RequestResult.OwnListFull, Send(ada, RequestAction.Ask, bo));
        Assert.Equal(RequestResult.OtherListFull, Send(bo, RequestAction.Ask, ada));
    }

    [Fact]
    public void A_player_can_ask_again_at_once_after_a_refused_friend_request()
    {
        Assert.Equal(RequestResult.Success, Send(ada, RequestAction.Ask, bo));
        Assert.Equal(RequestResult.Success, Send(bo, RequestAction.Refuse, ada));

        Assert.Equal(RequestResult.Success, Send(ada, RequestAction.Ask, bo));
    }

    /// <summary>
    /// The service sends the notice itself, because the sender's game may not know that the request has arrived.
    /// </summary>
    [Fact]
    public void A_friend_request_is_notified_once_whatever_the_senders_game_sends()
    {
        var adaInChat = ada.Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        var boInChat = bo.Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);

        Send(ada, RequestAction.Ask, bo);
        Assert.Equal(RequestAction.Ask, (RequestAction)boInChat.Next<CS_FRIEND_ACK>().btType);

        // Notices that Ada's game sends do not reach Bo, neither a repeated nor an invented one.
        new CS_FRIEND_REQ { btType = (byte)RequestAction.Ask, lTargetID = bo.Account }.Send(adaInChat);
        new CS_FRIEND_REQ { btType = (byte)RequestAction.Accept, lTargetID = bo.Account }.Send(adaInChat);
        adaInChat.Drain();
        Assert.Empty(boInChat.Drain());
    }

    [Fact]
    public void Players_can_send_points_to_each_friend_once_a_day()
    {
        long friend = AddFriends(ada, 1)[0];
        SetAmount(ada, KQ_ResourceType.friendship, 0);

        // The sender gets ten points, too.
        Assert.Equal(FriendResult.Success, Do(FriendAction.SendPoints, friend));
        Assert.Equal(10, AmountOf(ada.Account, KQ_ResourceType.friendship));

        // A second present on the same day and one to a stranger are refused, and bring nothing.
        Assert.Equal(FriendResult.PointsAlreadySent, Do(FriendAction.SendPoints, friend));
        Assert.Equal(FriendResult.NotFriends, Do(FriendAction.SendPoints, bo.Account));
        Assert.Equal(10, AmountOf(ada.Account, KQ_ResourceType.friendship));

        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(FriendResult.Success, Do(FriendAction.SendPoints, friend));
        Assert.Equal(20, AmountOf(ada.Account, KQ_ResourceType.friendship));
    }

    [Fact]
    public void Five_friends_can_be_deleted_a_day_but_no_new_ones()
    {
        var friends = AddFriends(ada, 6);

        // On the first day, a friendship cannot be ended.
        Assert.Equal(FriendResult.FriendshipTooNew, Do(FriendAction.Delete, friends[0]));

        Service.Advance(TimeSpan.FromDays(1));
        foreach (long friend in friends.Take(5))
            Assert.Equal(FriendResult.Success, Do(FriendAction.Delete, friend));
        Assert.Equal(FriendResult.TooManyDeletions, Do(FriendAction.Delete, friends[5]));

        // The friendship ends for both.
        Assert.Empty(InService(() => Friends.GetFriends(Service.Db, friends[0])));
    }

    [Fact]
    public void A_friends_list_loaded_twice_also_shows_a_newly_added_friend()
    {
        AddFriends(ada, 1);
        Assert.Equal(1, CountLoadedFriends());

        // Bo becomes a friend between two equal calls, which the service must not take for a repeated request.
        Service.RunInTransaction(() => Friends.AddFriendship(Service, ada.Account, bo.Account));
        Assert.Equal(2, CountLoadedFriends());

        int CountLoadedFriends() => ada.Call(KQ_API.kq_load_friend_game, 1, ada.Account).Rows("table0").Count;
    }

    private static RequestResult Send(BarePlayer player, RequestAction action, BarePlayer other)
    {
        // The service would take the second of two equal calls for a repeated request.
        player.Call(KQ_API.kq_load_friend_invite, 1, player.Account, 1);
        var reply = player.Call(KQ_API.kq_friendinvite_game, 1, (int)action, player.Account, other.Account);
        return (RequestResult)BarePlayer.ResultOf(reply);
    }

    private FriendResult Do(FriendAction action, long friend)
    {
        ada.Call(KQ_API.kq_load_friend_game, 1, ada.Account);
        var reply = ada.Call(KQ_API.kq_friend, 1, (int)action, 0, ada.Account, friend, 0, "");

        // The game shows the points from this reply, also if the action was refused.
        Assert.Equal(
            AmountOf(ada.Account, KQ_ResourceType.friendship),
            KQ_JSONCtrl.GetINT(reply["table0"]![0], "Heart Point")
        );
        return (FriendResult)BarePlayer.ResultOf(reply);
    }

    /// <summary>Creates players who are friends of this one, and returns their accounts.</summary>
    private List<long> AddFriends(BarePlayer player, int count) =>
        InService(() =>
        {
            List<long> friends = [];
            for (int number = 1; number <= count; number++)
            {
                long friend = Veterans.CreatePlayer(Service, $"Pal{number}", 1, $"pal{number}").Account;
                Friends.AddFriendship(Service, friend, player.Account);
                friends.Add(friend);
            }

            return friends;
        });
}
