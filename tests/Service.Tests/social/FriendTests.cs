using Orvane.Peer;
using Orvane.Wire;

namespace Orvane.Service.Tests;

public class FriendTests : RunningService
{
    private const int Ask = 0,
        Accept = 1,
        Refuse = 2,
        Point = 0,
        Delete = 1;

    [Fact]
    public void Friend_requests_need_free_places_and_an_answer_and_are_notified_once()
    {
        var (ada, bo, cy) = (LogIn("Ada"), LogIn("Bo"), LogIn("Cy"));
        var (adas, bos) = (
            ada.Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL),
            bo.Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL)
        );
        Assert.Equal(
            [-1, -1, -1, -1, 0, -100, -1],
            [
                Invite(ada, Ask, ada),
                Invite(ada, Ask, LogIn("Flo", 2)),
                Invite(ada, Accept, bo),
                Invite(ada, Refuse, bo),
                Invite(ada, Ask, bo),
                Invite(ada, Ask, bo),
                Invite(ada, Accept, bo),
            ]
        );

        // The service sends this notice itself, because the sender may not know that the request has arrived. A notice
        // from the sender's client adds nothing.
        Assert.Equal(Ask, bos.Next<CS_FRIEND_ACK>().btType);
        foreach (int told in new[] { Accept, Ask, Ask })
            new CS_FRIEND_REQ { btType = (byte)told, lTargetID = bo.Account }.Send(adas);
        adas.Drain();
        Assert.Empty(bos.Drain());

        Assert.Equal([0, -103], [Invite(bo, Ask, ada), Invite(ada, Ask, bo)]);
        Assert.Single(ada.Call(KQ_API.kq_beforehand_load_firend, 1, ada.Account, 1).Rows("table2"));
        Befriend(ada, Friends.MaxFriends - 1);
        Assert.Equal([-101, -102], [Invite(ada, Ask, cy), Invite(cy, Ask, ada)]);
    }

    [Fact]
    public void Friendship_points_and_deletions_are_limited_per_day()
    {
        var ada = LogIn("Ada");
        var friends = Befriend(ada, 6);
        Assert.Equal(
            [(0, 10), (-101, 10), (-100, 10), (-103, 10)],
            [Do(Point, friends[0]), Do(Point, friends[0]), Do(Point, ada.Account), Do(Delete, friends[0])]
        );

        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal((0, 20), Do(Point, friends[0]));
        Assert.Equal([0, 0, 0, 0, 0, -102], friends.Select(friend => Do(Delete, friend).Result));
        Assert.Empty(InService(() => Friends.GetFriends(Service.Db, friends[0])));

        (int Result, int Points) Do(int action, long friend)
        {
            ada.Call(KQ_API.kq_load_friend_game, 1, ada.Account);
            var reply = ada.Call(KQ_API.kq_friend, 1, action, 0, ada.Account, friend, 0, "");
            return (BarePlayer.ResultOf(reply), KQ_JSONCtrl.GetINT(reply["table0"]![0], "Heart Point"));
        }
    }

    [Fact]
    public void A_friends_list_loaded_twice_also_shows_a_newly_added_friend()
    {
        var ada = LogIn("Ada");
        foreach (int friends in new[] { 1, 2 })
        {
            Service.RunInTransaction(() =>
                Friends.AddFriendship(
                    Service,
                    ada.Account,
                    Veterans.CreatePlayer(Service, $"Pal{friends}", 1, $"pal{friends}").Account
                )
            );
            Assert.Equal(friends, ada.Call(KQ_API.kq_load_friend_game, 1, ada.Account).Rows("table0").Count);
        }
    }

    [Fact]
    public void A_player_can_ask_again_at_once_after_a_refused_friend_request()
    {
        var (ada, bo) = (LogIn("Ada"), LogIn("Bo"));
        for (int round = 0; round < 2; round++)
        {
            Assert.Equal(
                0,
                BarePlayer.ResultOf(ada.Call(KQ_API.kq_friendinvite_game, 1, Ask, ada.Account, bo.Account))
            );
            Assert.Equal(0, Invite(bo, Refuse, ada));
        }
    }

    // The load call in between keeps the service from treating an invitation as a repeat of the previous call.
    private static int Invite(BarePlayer player, int action, BarePlayer other)
    {
        player.Call(KQ_API.kq_load_friend_invite, 1, player.Account, 1);
        return BarePlayer.ResultOf(player.Call(KQ_API.kq_friendinvite_game, 1, action, player.Account, other.Account));
    }

    private List<long> Befriend(BarePlayer player, int count) =>
        InService(() =>
        {
            var friends = Enumerable
                .Range(0, count)
                .Select(number => Veterans.CreatePlayer(Service, $"Pal{number}", 1, $"pal{number}").Account)
                .ToList();
            friends.ForEach(friend => Friends.AddFriendship(Service, friend, player.Account));
            return friends;
        });
}
