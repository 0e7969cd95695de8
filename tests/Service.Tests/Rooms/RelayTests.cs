using Orvane.Game;
using Orvane.Peer;
using static Orvane.Service.Tests.RoomSteps;

namespace Orvane.Service.Tests;

/// <summary>
/// Games tell each other through the room what their players do. The room checks each message, and sends it to
/// everybody in the room, including the sender.
/// </summary>
public class RelayTests : RunningService
{
    private const int Monster = 1;

    private readonly BareSession ada;
    private readonly BareSession bo;

    public RelayTests()
    {
        ada = LogIn("Ada").EnterRoom();
        bo = LogIn("Bo").EnterRoom();
    }

    [Fact]
    public void A_broadcast_reaches_everybody_in_the_room_and_nobody_else()
    {
        var onOtherMap = LogIn("Cy").EnterRoom(login => login.nMapID = 7);
        var inOtherChannel = LogIn("Di").EnterRoom(login => login.nGroupID = 2);
        var inChat = LogIn("Ed").EnterRoom(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        var inOtherWorld = LogIn("Flo", world: 2).EnterRoom();

        Say("Hello");

        Assert.Equal("Hello", ada.ReceiveBroadcast<CC_CHAT>().m_strMSG);
        Assert.Equal("Hello", bo.ReceiveBroadcast<CC_CHAT>().m_strMSG);
        Assert.Empty(onOtherMap.ReadWaitingMessages());
        Assert.Empty(inOtherChannel.ReadWaitingMessages());
        Assert.Empty(inChat.ReadWaitingMessages());
        Assert.Empty(inOtherWorld.ReadWaitingMessages());
    }

    [Fact]
    public void A_broadcast_to_one_player_reaches_only_that_player_and_only_in_the_same_room()
    {
        var onOtherMap = LogIn("Cy").EnterRoom(login => login.nMapID = 7);

        Say("Hello Bo", to: bo);
        Say("Hello Cy", to: onOtherMap);

        Assert.Empty(ada.ReadWaitingMessages());
        Assert.Equal("Hello Bo", bo.ReceiveBroadcast<CC_CHAT>().m_strMSG);
        Assert.Empty(bo.ReadWaitingMessages());
        Assert.Empty(onOtherMap.ReadWaitingMessages());
    }

    [Fact]
    public void Nobody_can_chat_without_a_login()
    {
        using var stranger = new BareSession(Service.RoomPort);
        stranger.Broadcast(new CC_CHAT { m_strMSG = "I have not logged in" });

        // When the service logs a warning, it has dropped the message.
        Assert.True(SpinWait.SpinUntil(() => Warnings.Count == 1, TimeSpan.FromSeconds(30)));
        Assert.Empty(bo.ReadWaitingMessages());
    }

    [Fact]
    public void Nobody_can_chat_under_another_name()
    {
        ada.Broadcast(new CC_CHAT { m_strNAME = "Bo", m_strMSG = "I am Bo" });

        Assert.Equal("Ada", bo.ReceiveBroadcast<CC_CHAT>().m_strNAME);
    }

    /// <summary>Games tell each other what their heroes do. There are many kinds of such messages.</summary>
    [Fact]
    public void Players_can_broadcast_only_about_their_own_hero()
    {
        SendEveryKindOfMessageAbout(bo.Account);
        Assert.Empty(ada.ReadWaitingMessages());

        // The room passes messages on to everybody, so Ada's game receives its own ones, too.
        int count = SendEveryKindOfMessageAbout(ada.Account);
        Assert.Equal(count, ada.ReadWaitingMessages().Count);
    }

    /// <summary>Each hero and each monster is controlled by one game, which reports what they do.</summary>
    [Fact]
    public void A_game_can_report_nothing_about_the_heroes_and_monsters_of_another_game()
    {
        // Ada's game always reports something about Bo's monster or hero first, and then the same about her own.
        ReportMonsterOf(bo);
        Assert.Empty(ada.ReadWaitingMessages());
        ReportMonsterOf(ada);
        Assert.Single(ada.ReadWaitingMessages());

        Assert.False(ada.TryReport(LevelUpOf(bo)));
        Assert.True(ada.TryReport(LevelUpOf(ada)));

        Assert.False(ada.TryReport(HitBy(bo)));
        Assert.True(ada.TryReport(HitBy(ada)));

        void ReportMonsterOf(BareSession owner) =>
            ada.SendMonsterState(Monster, health: 10, monster => monster.m_vDATA.m_lHostID = owner.Account);

        static CS_DEFEND_REQ LevelUpOf(BareSession player) =>
            ActionOnHero(KQ_DefendAction.LevelUp, player.Account, health: 0);

        static CS_DEFEND_REQ HitBy(BareSession player)
        {
            // The room passes on hits on unknown targets, too. Here, only the attacker matters.
            const long UnknownTarget = 77;
            return HitOnHero(attacker: player.Account, UnknownTarget, damage: 0);
        }
    }

    /// <summary>Triggers are objects of a level, such as a door. The room stores the state of all objects.</summary>
    [Fact]
    public void A_late_joiner_gets_the_last_state_of_every_object()
    {
        const int Changed = 1;
        const int Removed = 2;
        ada.ReportObjectState(KQ_NetOBJType.Trigger, Changed, new CC_TRIGGER());
        ada.ReportObjectState(KQ_NetOBJType.Trigger, Changed, new CC_TRIGGER { m_vCounts = [5] });
        ada.ReportObjectState(KQ_NetOBJType.Trigger, Removed, new CC_TRIGGER());
        ada.ReportObjectState(KQ_NetOBJType.Trigger, Removed, new CC_TRIGGER { m_bDeleted = true });
        ada.SpawnOrUpdateMonster(Monster, health: 100);
        ada.HitMonster(Monster, damage: 30);

        var lateJoiner = LogIn("Cy").EnterRoom();
        lateJoiner.ReportStageLoaded();

        var states = lateJoiner.ReceiveObjectStates().ToDictionary(item => item.Id, item => item.Record);
        Assert.Equal([5], Assert.IsType<CC_TRIGGER>(states[Changed]).m_vCounts);
        Assert.True(Assert.IsType<CC_TRIGGER>(states[Removed]).m_bDeleted);
        Assert.Equal(100 - 30, Assert.IsType<CC_UNIT>(states[MonsterIdOf(Monster)]).m_vDATA.m_iHP);
    }

    /// <summary>A message has space for 30 objects.</summary>
    [Fact]
    public void A_late_joiner_gets_forty_objects_in_two_messages()
    {
        const int ObjectCount = 40;
        for (int id = 1; id <= ObjectCount; id++)
            ada.ReportObjectState(KQ_NetOBJType.Trigger, id, new CC_TRIGGER());

        // This object is invalid, because a unit cannot have the state of a trigger.
        ada.ReportObjectState(KQ_NetOBJType.Unit, id: 41, new CC_TRIGGER());
        ada.ReadWaitingMessages();

        var lateJoiner = LogIn("Cy").EnterRoom();
        lateJoiner.ReportStageLoaded();
        var objects = lateJoiner.ReceiveObjectStates().Concat(lateJoiner.ReceiveObjectStates());

        // The oldest object comes first, and the invalid one is missing.
        Assert.Equal(Enumerable.Range(1, ObjectCount), objects.Select(item => (int)item.Id));
        // This message ends the list.
        lateJoiner.Receive<CS_OBJACT_LIST_ACK>();
    }

    [Fact]
    public void A_monster_takes_hits_until_it_is_dead()
    {
        ada.SpawnOrUpdateMonster(Monster, health: 100);

        Assert.True(ada.HitMonster(Monster, damage: 60));
        Assert.True(ada.HitMonster(Monster, damage: 40));

        // It has no health left.
        Assert.False(ada.HitMonster(Monster, damage: 1));
    }

    [Fact]
    public void Of_a_list_of_hits_the_room_confirms_only_the_possible_ones()
    {
        ada.SpawnOrUpdateMonster(Monster, health: 100);
        bo.ReadWaitingMessages();

        // Negative damage heals a monster, which is allowed.
        var hit = HitOnMonster(ada.Account, Monster, damage: 60);
        var healing = HitOnMonster(ada.Account, Monster, damage: -5);
        var tooStrongHit = HitOnMonster(ada.Account, Monster, damage: int.MaxValue);
        var tooStrongHealing = HitOnMonster(ada.Account, Monster, damage: int.MinValue);

        // Only heroes can be revived.
        var revival = HitOnMonster(ada.Account, Monster, damage: 80);
        revival.m_btAction = KQ_DefendAction.Revival;

        // The impossible ones come first, and must not stop the others.
        new CS_DEFENDLIST_REQ([revival, tooStrongHit, tooStrongHealing, healing, hit]).Send(ada);

        var confirmedDamage = bo.Receive<CS_DEFENDLIST_ACK>().lstDefend.Select(confirmation => confirmation.m_iDamage);
        Assert.Equal([healing.m_iDamage, hit.m_iDamage], confirmedDamage);
    }

    /// <summary>A room can store some 4,000 monsters. Then it has to forget old ones that have been removed.</summary>
    [Fact]
    public void After_thousands_of_removed_monsters_another_one_can_still_spawn_and_die()
    {
        const int LastMonster = 5001;
        SpawnAndRemoveMonstersUpTo(LastMonster);
        Assert.False(ada.HitMonster(LastMonster, damage: 1));

        ada.SpawnOrUpdateMonster(LastMonster, health: 100);
        Assert.True(ada.HitMonster(LastMonster, damage: 100));

        // The monster is dead now, so the next hit fails.
        Assert.False(ada.HitMonster(LastMonster, damage: 1));
    }

    /// <summary>
    /// The room adds the sender's name to a message. So the longest valid message becomes too long to be passed on.
    /// </summary>
    [Fact]
    public void A_message_too_long_to_relay_is_dropped_without_closing_any_session()
    {
        SendLongestMessage(ada);

        // This would fail if one of the sessions was closed.
        Assert.Empty(ada.ReadWaitingMessages());
        Assert.Empty(bo.ReadWaitingMessages());
    }

    /// <summary>
    /// Ada sends thousands of messages with random errors. The test fails if the service logs an error or closes a
    /// session.
    /// </summary>
    [Fact]
    public void Invalid_messages_from_one_player_harm_neither_the_service_nor_the_others()
    {
        var random = new Random(8);
        int replyCount = 0;
        for (int number = 1; number <= 6000; number++)
        {
            ada.Send(CreateMessageWithErrors(number, random));

            // The service drops messages if there are too many at once, so wait from time to time.
            if (number % 400 == 0)
                replyCount += WaitForRateLimit();
        }

        // By chance, some messages were still valid, so the service has replied to them.
        Assert.NotEqual(0, replyCount);
        // This would fail if Bo's session was closed.
        bo.ReadWaitingMessages();
    }

    private void Say(string text, BareSession? to = null) =>
        ada.Broadcast(new CC_CHAT { m_strMSG = text }, target: to?.Account ?? 0);

    /// <summary>Lets Ada's game broadcast each kind of record about a hero. Returns the number of records.</summary>
    private int SendEveryKindOfMessageAbout(long hero)
    {
        int count = 0;
        foreach (var record in Enum.GetValues<CC_PROTOCOL>().Select(Protocol.CreateRecord))
        {
            var heroField = record.GetType().GetFields().FirstOrDefault(field => field.Name.EndsWith("lUnitID"));
            if (heroField == null)
                continue;

            heroField.SetValue(record, hero);
            (record as CC_RUN_TO)?.m_btUnitType = (byte)KQ_UnitType.Char;
            ada.Broadcast(record);
            count++;
        }

        return count;
    }

    /// <summary>Lets Ada's game report monsters that have been removed already, with the numbers from 1.</summary>
    private void SpawnAndRemoveMonstersUpTo(int lastMonster)
    {
        for (int monster = 1; monster <= lastMonster; monster++)
        {
            ada.SendMonsterState(monster, health: 100, state => state.m_bDeleted = true);
            if (monster % 400 == 0)
                WaitForRateLimit();
        }

        WaitForRateLimit();
    }

    private static void SendLongestMessage(BareSession sender)
    {
        var empty = new CS_BROADCASTING(new CC_MELEE_WATCH { m_lUnitID = sender.Account });
        string longestText = new('a', CSession.MaxSendSize - empty.ToPacket().GetSize());
        var longest = new CC_MELEE_WATCH { m_lUnitID = sender.Account, m_strBattlelevel = longestText };

        // The packet needs more space than usual for such a long message.
        var packet = new CPacket((short)CS_PROTOCOL.CS_BROADCASTING);
        packet.ExpandIoBuffer(CPacket.MaxSize);
        packet.SetSubData((short)CC_PROTOCOL.CC_MELEE_WATCH);
        sender.Send(packet, new CS_BROADCASTING(longest));
    }

    /// <summary>Creates a valid message from Ada, and replaces three of its bytes at random.</summary>
    private CPacket CreateMessageWithErrors(int number, Random random)
    {
        const int HeaderSize = 16;
        var packet = CreateValidMessage(number, random).ToPacket();
        for (int count = 0; count < 3; count++)
            packet.Bytes[random.Next(HeaderSize, packet.GetSize())] = (byte)random.Next(256);

        // Every fourth message also pretends to be of another kind. Ada has to stay in the room, and only
        // ReadWaitingMessages may ask for the list of channels, because it waits for the reply.
        if (number % 4 == 0)
        {
            var ids = Enum.GetValues<CS_PROTOCOL>()
                .Except([CS_PROTOCOL.CS_LEAVE_REQ, CS_PROTOCOL.CS_GAMEROOMLIST_REQ])
                .ToArray();
            packet.SetID((short)ids[random.Next(ids.Length)]);
        }

        return packet;
    }

    private CS_MESSAGE CreateValidMessage(int number, Random random)
    {
        switch (number % 3)
        {
            case 0:
                var state = new CC_UNIT_DATA { m_iHP = random.Next(), m_lHostID = ada.Account };
                var monster = new CS_OBJACTION(new CC_UNIT(state) { m_iSpawnID = Monster });
                monster.SetObj((byte)KQ_NetOBJType.Unit, MonsterIdOf(Monster), number);
                return new CS_OBJACTIONLIST { lstObjAction = [monster.Make()!] };
            case 1:
                return new CS_BROADCASTING(new CC_ENTER { m_lUnitID = ada.Account });
            default:
                return HitOnMonster(ada.Account, Monster, damage: 9);
        }
    }

    /// <summary>
    /// Waits until the service has handled Ada's messages and she may send many at once again. Returns the number of
    /// messages that she has received.
    /// </summary>
    private int WaitForRateLimit()
    {
        int received = ada.ReadWaitingMessages().Count;
        Service.AdvanceClock(TimeSpan.FromSeconds(5));
        return received;
    }
}
