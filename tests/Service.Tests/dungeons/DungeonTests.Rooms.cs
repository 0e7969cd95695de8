using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

// The rooms in which players gather for a live raid, and the drops of bosses that they collect in town. In an invite
// room, the host of a raid waits for other players. Then they enter the raid, which is another room.
public sealed partial class DungeonTests
{
    private const int InviteRoom = 2;
    private const int Town = 0;

    /// <summary>The place of the guest in a room. The host has the first one, which is 0.</summary>
    private const int SecondPlace = 1;

    /// <summary>How many tokens a boss drops in these tests.</summary>
    private const int Tokens = 7;

    private enum CollectResult : byte
    {
        Collected = 0,
        NothingToCollect = 1,
        NotPaid = 2,
    }

    [Fact]
    public void An_invite_room_admits_only_invited_players()
    {
        var guest = LogInForLiveRaid("Bo");
        var stranger = LogInForLiveRaid("Cy");
        var host = Enter(LogInForLiveRaid("Dee"), InviteRoom);
        int roomOfHost = host.LoginReply.nGroupID;

        // A stranger who tries to enter the host's room gets another one.
        var strangerInRoom = Enter(stranger, InviteRoom, roomOfHost);
        Assert.NotEqual(roomOfHost, strangerInRoom.LoginReply.nGroupID);

        var guestInRoom = EnterByInvitation(guest, host);
        Assert.Equal(roomOfHost, guestInRoom.LoginReply.nGroupID);

        // In these rooms, the team is the player's place.
        Assert.Equal(SecondPlace, guestInRoom.LoginReply.btTeam);
    }

    [Fact]
    public void Only_the_host_of_an_invite_room_can_start_the_raid_and_only_once()
    {
        const int Started = 0;
        const int NotHost = 1;
        var host = Enter(LogInForLiveRaid("Dee"), InviteRoom);
        var guest = EnterByInvitation(LogInForLiveRaid("Bo"), host);

        new CS_RAIDSTART_REQ().Send(guest);
        Assert.Equal(NotHost, guest.Receive<CS_RAIDSTART_ACK>().btResult);

        // The guest is told that the raid starts.
        new CS_RAIDSTART_REQ().Send(host);
        Assert.Equal(Started, guest.Receive<CS_RAIDSTART_ACK>().btResult);

        // The host presses the button again.
        new CS_RAIDSTART_REQ().Send(host);
        host.ReadWaitingMessages();
        Assert.Empty(guest.ReadWaitingMessages());
    }

    [Fact]
    public void A_player_who_has_lost_the_connection_can_return_minutes_later_even_to_an_empty_raid()
    {
        var host = Enter(LogInForLiveRaid("Dee"), InviteRoom);
        var guest = LogInForLiveRaid("Bo");
        var guestInInviteRoom = EnterByInvitation(guest, host);
        new CS_RAIDSTART_REQ().Send(host);
        var raid = guestInInviteRoom.Receive<CS_RAIDSTART_ACK>();

        // Only the guest has entered the raid when the connection breaks. The empty room stays open for an hour.
        var guestInRaid = Enter(guest, raid.nMapID, raid.nGroup);
        Assert.Equal(SecondPlace, guestInRaid.LoginReply.btTeam);
        Disconnect(guestInRaid);
        Service.AdvanceClock(TimeSpan.FromMinutes(5));

        // The guest returns in the middle of the fight, and gets the same place again.
        var returnedGuest = guest.EnterRoom(login =>
        {
            login.nMapID = raid.nMapID;
            login.nGroupID = raid.nGroup;
            login.bGameStarted = true;
        });
        Assert.Equal(RoomLogin.Accepted, returnedGuest.LoginResult());
        Assert.Equal(SecondPlace, returnedGuest.LoginReply.btTeam);
    }

    [Fact]
    public void Boss_drops_can_be_collected_once()
    {
        // Players in town can collect what a boss has dropped for them.
        var town = Enter(player, Town);
        Assert.Equal(CollectResult.NothingToCollect, Collect(town));

        AddDrop();
        Assert.Equal(CollectResult.Collected, Collect(town));
        Assert.Equal(CollectResult.NothingToCollect, Collect(town));

        Assert.Equal(Tokens, AmountOf(player.Account, ancient_token));
    }

    [Fact]
    public void The_first_collection_is_free_and_later_ones_cost_odin_until_the_trial_closes()
    {
        const int Price = 10;
        long odinBefore = AmountOf(player.Account, odin);
        var town = Enter(player, Town);

        // The first collection is free, even if the player offers to pay.
        AddDrop();
        Assert.Equal(CollectResult.Collected, Collect(town, payWithOdin: true));
        Assert.Equal(odinBefore, AmountOf(player.Account, odin));

        // The second one costs odin.
        AddDrop();
        Assert.Equal(CollectResult.NotPaid, Collect(town));
        Assert.Equal(CollectResult.Collected, Collect(town, payWithOdin: true));
        Assert.Equal(odinBefore - Price, AmountOf(player.Account, odin));

        // In the next trial, the first collection is free again.
        CloseTrial();
        AddDrop();
        Assert.Equal(CollectResult.Collected, Collect(town));
        Assert.Equal(odinBefore - Price, AmountOf(player.Account, odin));
    }

    [Fact]
    public void Drops_that_nobody_has_collected_are_mailed_when_the_trial_closes()
    {
        var town = Enter(player, Town);
        AddDrop();

        CloseTrial();

        Assert.True(town.Receive<CS_TAKEITEM_ACK>().bUseMail);
        var mail = Assert.Single(LoadMails(), mail => mail.Resource == ancient_token);
        Assert.Equal(Tokens, mail.Count);
    }

    [Fact]
    public void Boss_drops_are_paid_exactly_once_even_if_the_service_restarts()
    {
        AddDrop();

        Service.Restart();
        Assert.Equal(CollectResult.Collected, Collect(Enter(player.LogIn(), Town)));
        Service.Restart();
        Assert.Equal(CollectResult.NothingToCollect, Collect(Enter(player.LogIn(), Town)));

        // Drops that nobody has collected would be mailed now.
        CloseTrial();
        Assert.DoesNotContain(LoadMails(), mail => mail.Resource == ancient_token);
        Assert.Equal(Tokens, AmountOf(player.Account, ancient_token));
    }

    /// <summary>Live raids require level 45.</summary>
    private BarePlayer LogInForLiveRaid(string name) => LogInWithHero(name, level: 45);

    private static BareSession Enter(BarePlayer player, int map, int room = 0) =>
        player.EnterRoom(login =>
        {
            login.nMapID = map;
            login.nGroupID = room;
        });

    /// <summary>Invites a player who is in town, and lets them follow the invitation.</summary>
    private static BareSession EnterByInvitation(BarePlayer guest, BareSession host)
    {
        var invitation = host.Invite(Enter(guest, Town));
        var session = Enter(guest, InviteRoom, invitation.nGroupID);

        // The service tells the guest which place the host has.
        Assert.Equal(0, session.Receive<CS_RAIDHOST_ACK>().btSlot);
        return session;
    }

    private void AddDrop() =>
        InService(() =>
            DropStore.Add(Service, player.Account, StageRun.FindStageData(StageIds.Trial)!, ancient_token, Tokens)
        );

    /// <summary>All trials close at the full hour at the latest.</summary>
    private void CloseTrial() => Service.AdvanceClock(TimeSpan.FromHours(1));

    private static CollectResult Collect(BareSession session, bool payWithOdin = false)
    {
        // Skip the notices about earlier drops.
        session.ReadWaitingMessages();
        new CS_TAKEITEM_REQ { bOdin = payWithOdin, btStageType = (byte)KQ_StageType.subjugate }.Send(session);
        return (CollectResult)session.Receive<CS_TAKEITEM_ACK>().btResult;
    }
}
