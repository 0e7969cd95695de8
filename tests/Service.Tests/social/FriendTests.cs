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

    private long PointsOfAda => AmountOf(ada.Account, KQ_ResourceType.friendship);

    [Fact]
    public void Players_become_friends_only_if_one_asks_and_the_other_agrees()
    {
        // Bo has not asked Ada yet, so there is no request that she could answer.
        Assert.Equal(RequestResult.Refused, Send(ada, RequestAction.Accept, bo));
        Assert.Equal(RequestResult.Refused, Send(ada, RequestAction.Refuse, bo));

        // Ada asks Bo. She can neither ask twice nor accept her own request.
        Assert.Equal(RequestResult.Success, Send(ada, RequestAction.Ask, bo));
        Assert.Equal(RequestResult.AlreadyAsked, Send(ada, RequestAction.Ask, bo));
        Assert.Equal(RequestResult.Refused, Send(ada, RequestAction.Accept, bo));

        // Bo agrees by asking Ada, too. Now they are friends, and Ada's game gets the news.
        Assert.Equal(RequestResult.Success, Send(bo, RequestAction.Ask, ada));
        Assert.Equal(RequestResult.AlreadyFriends, Send(ada, RequestAction.Ask, bo));
        Assert.Equal(1, CountNewFriends(ada));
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
        AddFriends(ada, KQ_AccountCtrl.MaxFriends);

        Assert.Equal(RequestResult.OwnListFull, Send(ada, RequestAction.Ask, bo));
        Assert.Equal(RequestResult.OtherListFull, Send(bo, RequestAction.Ask, ada));
    }

    /// <summary>While a request waits for an answer, the same player cannot be asked again.</summary>
    [Fact]
    public void A_player_can_ask_again_at_once_after_a_refused_friend_request()
    {
        Assert.Equal(RequestResult.Success, Send(ada, RequestAction.Ask, bo));
        Assert.Equal(RequestResult.Success, Send(bo, RequestAction.Refuse, ada));

        Assert.Equal(RequestResult.Success, Send(ada, RequestAction.Ask, bo));
    }

    /// <summary>
    /// The sender's game also reports each request to the chat. But the service has already notified the other player,
    /// so it ignores all these reports, even if they are false.
    /// </summary>
    [Fact]
    public void A_player_is_notified_only_once_of_a_friend_request()
    {
        var adaInChat = EnterChat(ada);
        var boInChat = EnterChat(bo);

        // The service notifies Bo of the request.
        Send(ada, RequestAction.Ask, bo);
        Assert.Equal(RequestAction.Ask, (RequestAction)boInChat.Receive<CS_FRIEND_ACK>().btType);

        // Ada's game reports the request, and also an answer that she has never given.
        ReportToChat(adaInChat, RequestAction.Ask, bo);
        ReportToChat(adaInChat, RequestAction.Accept, bo);

        // Bo receives no further message.
        Assert.Empty(boInChat.ReadWaitingMessages());
    }

    [Fact]
    public void A_player_can_send_points_to_a_friend_once_a_day_and_gets_ten_points_for_it()
    {
        long friend = AddFriends(ada, 1)[0];
        long stranger = bo.Account;
        SetAmount(ada, KQ_ResourceType.friendship, 0);

        Assert.Equal(FriendResult.Success, SendPointsTo(friend));
        Assert.Equal(10, PointsOfAda);

        // Ada gets nothing for points that she cannot send.
        Assert.Equal(FriendResult.PointsAlreadySent, SendPointsTo(friend));
        Assert.Equal(FriendResult.NotFriends, SendPointsTo(stranger));
        Assert.Equal(10, PointsOfAda);

        Service.AdvanceClock(TimeSpan.FromDays(1));
        Assert.Equal(FriendResult.Success, SendPointsTo(friend));
        Assert.Equal(20, PointsOfAda);
    }

    [Fact]
    public void A_player_can_delete_five_friends_a_day_but_none_who_was_added_on_the_same_day()
    {
        var friends = AddFriends(ada, 6);
        Assert.Equal(FriendResult.FriendshipTooNew, DeleteFriend(friends[0]));

        Service.AdvanceClock(TimeSpan.FromDays(1));
        foreach (long friend in friends.Take(5))
            Assert.Equal(FriendResult.Success, DeleteFriend(friend));
        Assert.Equal(FriendResult.TooManyDeletions, DeleteFriend(friends[5]));

        // Ada has also disappeared from the list of a deleted friend.
        Assert.Empty(InService(() => Friends.GetFriends(Service.Db, friends[0])));
    }

    /// <summary>While the date of the computer is wrong by a year, the service saves dates of next year.</summary>
    [Fact]
    public void Friends_can_be_deleted_as_usual_after_the_date_was_a_year_ahead()
    {
        // Ada finds six friends, and deletes as many as she can in a day.
        RestartAt(ServiceSetup.TestDate.AddYears(1));
        var friends = AddFriends(ada, 6);
        Service.AdvanceClock(TimeSpan.FromDays(1));
        foreach (long friend in friends.Take(5))
            Assert.Equal(FriendResult.Success, DeleteFriend(friend));

        // The date is right again, and a day passes.
        RestartAt(ServiceSetup.TestDate);
        Service.AdvanceClock(TimeSpan.FromDays(1));

        Assert.Equal(FriendResult.Success, DeleteFriend(friends[5]));
    }

    /// <summary>
    /// If a game sends the same request twice, the service usually repeats its first reply. But the friends list must
    /// always be up to date.
    /// </summary>
    [Fact]
    public void The_friends_list_shows_a_new_friend_even_if_the_game_has_just_loaded_the_list()
    {
        AddFriends(ada, 1);
        Assert.Equal(1, CountLoadedFriends());

        Service.RunInTransaction(() => Friends.AddFriendship(Service, ada.Account, bo.Account));
        Assert.Equal(2, CountLoadedFriends());

        int CountLoadedFriends() => ada.Call(KQ_API.kq_load_friend_game, 1, ada.Account).Rows("table0").Count;
    }

    private void RestartAt(DateTime date)
    {
        Service.Setup.Date = date;
        Service.Restart();
    }

    private static RequestResult Send(BarePlayer player, RequestAction action, BarePlayer other)
    {
        // The service would take the second of two equal calls for a repeated request.
        player.Call(KQ_API.kq_load_friend_invite, 1, player.Account, 1);
        var reply = player.Call(KQ_API.kq_friendinvite_game, 1, (int)action, player.Account, other.Account);
        return (RequestResult)BarePlayer.ResultOf(reply);
    }

    private static BareSession EnterChat(BarePlayer player) =>
        player.EnterRoom(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);

    /// <summary>Reports a friend request as the game does, and waits until the service has received it.</summary>
    private static void ReportToChat(BareSession sender, RequestAction action, BarePlayer other)
    {
        new CS_FRIEND_REQ { btType = (byte)action, lTargetID = other.Account }.Send(sender);
        sender.ReadWaitingMessages();
    }

    /// <summary>Returns how many new friends the game announces to the player.</summary>
    private static int CountNewFriends(BarePlayer player) =>
        player.Call(KQ_API.kq_beforehand_load_firend, 1, player.Account, 1).Rows("table2").Count;

    private FriendResult SendPointsTo(long friend) => LetAda(FriendAction.SendPoints, friend);

    private FriendResult DeleteFriend(long friend) => LetAda(FriendAction.Delete, friend);

    private FriendResult LetAda(FriendAction action, long friend)
    {
        ada.Call(KQ_API.kq_load_friend_game, 1, ada.Account);
        var reply = ada.Call(KQ_API.kq_friend, 1, (int)action, 0, ada.Account, friend, 0, "");

        // The game shows the points from this reply, also if the action was refused.
        Assert.Equal(PointsOfAda, KQ_JSONCtrl.GetINT(reply["table0"]![0], "Heart Point"));
        return (FriendResult)BarePlayer.ResultOf(reply);
    }

    /// <summary>Creates players who are friends of this one, and returns their accounts.</summary>
    private List<long> AddFriends(BarePlayer player, int count) =>
        InService(() =>
        {
            List<long> friends = [];
            for (int number = 1; number <= count; number++)
            {
                long friend = Veterans.CreatePlayer(Service, $"Pal{number}", level: 1, $"pal{number}").Account;
                Friends.AddFriendship(Service, friend, player.Account);
                friends.Add(friend);
            }

            return friends;
        });
}
