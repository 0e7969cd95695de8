using Orvane.Peer;

namespace Orvane.Service.Tests;

public class RoomLoginTests : RunningService
{
    [Fact]
    public void A_room_login_needs_the_right_version_account_name_number_and_guild()
    {
        var ada = LogIn("Ada");
        InService(() => RoomPass.SetGuild(Service.Db, ada.Account, 7));
        (Action<CS_LOGIN_REQ> Change, int Result)[] cases =
        [
            (login => login.nCSVersion = 551, 6),
            (login => login.lUserID++, 1),
            (login => login.strName = "Eve", 1),
            (login => login.lSeqNo = 99, 5),
            (login => login.eType = GROUP_TYPE.COUNT, 1),
            (login => (login.eType, login.nGroupID, login.nGuildID) = (GROUP_TYPE.CHAT_GUILD, 8, 8), 1),
            (login => (login.eType, login.nGroupID) = (GROUP_TYPE.CHAT_GUILD, 7), 0),
        ];
        Assert.All(cases, one =>
        {
            using var session = ada.Enter(one.Change);
            Assert.Equal(one.Result, session.Login.nResult);
            if (one.Result != 0)
                session.AwaitClose();
        });
    }

    [Fact]
    public void Only_the_address_of_the_latest_web_login_can_enter_a_room()
    {
        var ada = LogIn("Ada");
        InService(() => Service.Db.Execute($"UPDATE room_pass SET address = '127.0.0.9'"));
        Assert.Equal(1, ada.Enter().Login.nResult);
        Assert.Equal(0, ada.LogIn().Enter().Login.nResult);
    }

    [Fact]
    public void The_sequence_number_survives_a_service_restart_but_not_a_takeover_by_another_device()
    {
        var ada = LogIn("Ada");
        long number = ada.Enter().Login.lSeqNo;
        Service.Restart();
        var room = ada.Enter(login => login.lSeqNo = number);
        Assert.Equal(0, room.Login.nResult);

        InService(() => Service.Db.Execute($"UPDATE account SET device = 'other'"));
        ada.Call(KQ_API.kq_chg_device, 1, ada.Name, ada.Account);

        Assert.Equal(5, room.Next<CS_LOGIN_ACK>().nResult);
        Assert.Equal(5, ada.Enter(login => login.lSeqNo = number).Login.nResult);
    }

    [Fact]
    public void A_second_session_of_the_same_kind_replaces_the_first()
    {
        var (ada, watcher) = (LogIn("Ada"), LogIn("Bo").Enter());
        var first = ada.Enter();
        ada.Enter();

        Assert.Equal(5, first.Next<CS_LOGIN_ACK>().nResult);
        Assert.Equal("Ada", watcher.Next<CS_LEAVE_ACK>().strName);
        Assert.Empty(watcher.Drain());
    }

    [Fact]
    public void Players_overflow_from_a_full_channel_into_the_next_and_cannot_change_to_a_full_one()
    {
        const int trial = StageIds.Trial;
        var sessions = Enumerable
            .Range(0, 16)
            .Select(i => LogIn($"P{i}").Enter(login => login.nMapID = trial))
            .ToList();
        var last = sessions[^1];
        Assert.Equal([.. Enumerable.Repeat(1, 15), 2], sessions.Select(session => session.Login.nGroupID));

        new CS_GAMEROOMLIST_REQ().Send(last);
        var list = last.Next<CS_GAMEROOMLIST_ACK>();
        Assert.Equal([(1, 15, false), (2, 1, true), (3, 0, true)], list.lstGroup.Zip(list.lstTeam1, list.lstCanEnter));

        Assert.NotEqual(0, Change(last, new() { nGroup = 1, nMapID = trial }).btResult);
        Assert.NotEqual(0, Change(sessions[0], new() { lTargetID = 999 }).btResult);
        new CS_FRIENDINVITE_REQ { lTargetID = sessions[0].Login.lUserID }.Send(last);
        sessions[0].Next<CS_FRIENDINVITE_ACK>();
        var followed = Change(sessions[0], new() { lTargetID = last.Login.lUserID });
        Assert.Equal(0, (int)followed.btResult);
        Assert.Equal(2, followed.nGroup);
        Assert.Equal(trial, followed.nMapID);
        Assert.Equal(Service.RoomPort, followed.nPort);
    }

    [Theory]
    [InlineData(StageIds.Trial, 15)]
    [InlineData(StageIds.Battlefield, 8)]
    public void An_invited_player_keeps_a_place_beside_the_host_however_long_the_game_loads(int map, int places)
    {
        var host = Come("Host");
        for (int other = 2; other < places; other++)
            Come($"Other{other}");
        var guest = LogInWithHero("Guest", level: 23);
        var town = guest.Enter();
        new CS_FRIENDINVITE_REQ { lTargetID = guest.Account }.Send(host);
        town.Next<CS_FRIENDINVITE_ACK>();
        var way = Change(town, new() { lTargetID = host.Login.lUserID });
        var told = host.Next<CS_GUESTCOMING_ACK>();
        Assert.Equal((1, 2, "Guest"), (way.nGroup, Come("Late").Login.nGroupID, told.strName));
        var seat = guest.Enter(login => (login.nMapID, login.nGroupID) = (map, way.nGroup)).Login;
        Assert.Equal((1, told.btTeam), (seat.nGroupID, seat.btTeam));

        // A second guest accepts the invitation but returns to town, which frees the reserved place.
        guest.Enter(login => login.nMapID = 0);
        var second = LogInWithHero("Second", level: 23);
        town = second.Enter();
        Service.Advance(TimeSpan.FromMinutes(2));
        new CS_FRIENDINVITE_REQ { lTargetID = second.Account }.Send(host);
        town.Next<CS_FRIENDINVITE_ACK>();
        Change(town, new() { lTargetID = host.Login.lUserID });
        second.Enter();
        Assert.Equal(1, Come("Last").Login.nGroupID);

        BareSession Come(string name) => LogInWithHero(name, level: 23).Enter(login => login.nMapID = map);
    }

    [Fact]
    public void A_thousand_visits_leave_no_open_connections()
    {
        var ada = LogIn("Ada");
        for (int visit = 0; visit < 1000; visit++)
        {
            Service.Advance(TimeSpan.FromSeconds(1));
            using var session = ada.Enter();
            Assert.Equal(0, session.Login.nResult);
            if (visit % 2 == 0)
                new CS_LEAVE_REQ().Send(session);
        }

        Assert.True(SpinWait.SpinUntil(() => InService(() => Service.RoomServer.ConnectionCount) == 0, 30000));
    }

    private static CS_CHANGEGROUP_ACK Change(BareSession session, CS_CHANGEGROUP_REQ request)
    {
        request.Send(session);
        return session.Next<CS_CHANGEGROUP_ACK>();
    }
}
