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
        ada = LogIn("Ada").Enter();
        bo = LogIn("Bo").Enter();
    }

    [Fact]
    public void A_broadcast_reaches_everybody_in_the_room_and_nobody_else()
    {
        var onOtherMap = LogIn("Cy").Enter(login => login.nMapID = 7);
        var inOtherChannel = LogIn("Di").Enter(login => login.nGroupID = 2);
        var inChat = LogIn("Ed").Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        var inOtherWorld = LogIn("Flo", world: 2).Enter();

        Say("Hello");

        Assert.Equal("Hello", ada.NextBroadcast<CC_CHAT>().m_strMSG);
        Assert.Equal("Hello", bo.NextBroadcast<CC_CHAT>().m_strMSG);
        Assert.Empty(onOtherMap.Drain());
        Assert.Empty(inOtherChannel.Drain());
        Assert.Empty(inChat.Drain());
        Assert.Empty(inOtherWorld.Drain());
    }

    [Fact]
    public void A_broadcast_to_one_player_reaches_only_that_player_and_only_in_the_same_room()
    {
        var onOtherMap = LogIn("Cy").Enter(login => login.nMapID = 7);

        Say("Hello Bo", to: bo);
        Say("Hello Cy", to: onOtherMap);

        Assert.Empty(ada.Drain());
        Assert.Equal("Hello Bo", bo.NextBroadcast<CC_CHAT>().m_strMSG);
        Assert.Empty(bo.Drain());
        Assert.Empty(onOtherMap.Drain());
    }

    [Fact]
    public void Nobody_can_chat_without_a_login_or_under_another_name()
    {
        using var stranger = new BareSession(Service.RoomPort);
        stranger.Broadcast(new CC_CHAT { m_strMSG = "I have not logged in" });

        // The service logs a warning instead of passing the line on.
        Assert.True(SpinWait.SpinUntil(() => Warnings.Count == 1, TimeSpan.FromSeconds(30)));
        Assert.Empty(bo.Drain());

        // Ada claims to be Bo, but the service corrects the name.
        ada.Broadcast(new CC_CHAT { m_strNAME = "Bo", m_strMSG = "I am Bo" });
        Assert.Equal("Ada", bo.NextBroadcast<CC_CHAT>().m_strNAME);
    }

    [Fact]
    public void Players_can_broadcast_only_about_their_own_hero()
    {
        // Nothing that Ada's game says about Bo's hero is passed on.
        BroadcastEveryRecordAbout(bo.Account);
        Assert.Empty(ada.Drain());

        // Everything about her own hero is, also to herself.
        int count = BroadcastEveryRecordAbout(ada.Account);
        Assert.Equal(count, ada.Drain().Count);
    }

    [Fact]
    public void Players_can_act_only_for_their_own_hero_and_monsters()
    {
        // The game that has spawned a monster controls it. Ada's game cannot report a monster of Bo's game.
        ada.SendMonster(Monster, health: 10, monster => monster.m_vDATA.m_lHostID = bo.Account);
        Assert.Empty(ada.Drain());
        ada.SendMonster(Monster, health: 10, monster => monster.m_vDATA.m_lHostID = ada.Account);
        Assert.Single(ada.Drain());

        // Only Bo's own game can report that his hero has a new level.
        Assert.False(ada.Report(ActionOnHero(KQ_DefendAction.LevelUp, bo.Account, health: 0)));
        Assert.True(ada.Report(ActionOnHero(KQ_DefendAction.LevelUp, ada.Account, health: 0)));

        // Ada cannot let Bo's hero hit somebody.
        const long OtherHero = 77;
        Assert.False(ada.Report(HitOnHero(attacker: bo.Account, OtherHero, damage: 0)));
        Assert.True(ada.Report(HitOnHero(attacker: ada.Account, OtherHero, damage: 0)));
    }

    [Fact]
    public void A_late_joiner_gets_the_last_state_of_every_object_in_few_messages()
    {
        const int TriggerCount = 40;
        const int Changed = 1;
        const int Removed = 2;
        // Triggers are objects of the level. Ada's game reports them all, and then two of them again with another
        // state.
        for (int trigger = 1; trigger <= TriggerCount; trigger++)
            ada.Act(KQ_NetOBJType.Trigger, trigger, new CC_TRIGGER());
        ada.Act(KQ_NetOBJType.Trigger, Changed, new CC_TRIGGER { m_vCounts = [5] });
        ada.Act(KQ_NetOBJType.Trigger, Removed, new CC_TRIGGER { m_bDeleted = true });

        // The room counts the hit, so the monster has 70 health left.
        ada.ReportMonster(Monster, health: 100);
        ada.HitMonster(Monster, damage: 30);

        // This is invalid, because a unit cannot have the state of a trigger.
        ada.Act(KQ_NetOBJType.Unit, id: 3, new CC_TRIGGER());
        ada.Drain();

        var lateJoiner = LogIn("Cy").Enter();
        lateJoiner.FinishLoading();

        // A message has up to 30 objects, so two are enough for the 40 triggers and the monster.
        var firstList = lateJoiner.NextActions();
        var secondList = lateJoiner.NextActions();
        lateJoiner.Next<CS_OBJACT_LIST_ACK>();

        // The oldest object comes first.
        List<(long Id, CC_RECORD State)> objects = [.. firstList, .. secondList];
        Assert.Equal([.. Enumerable.Range(1, TriggerCount), MonsterOf(Monster)], objects.Select(item => item.Id));
        var states = objects.ToDictionary(item => item.Id, item => item.State);
        Assert.Equal([5], Assert.IsType<CC_TRIGGER>(states[Changed]).m_vCounts);
        Assert.True(Assert.IsType<CC_TRIGGER>(states[Removed]).m_bDeleted);
        Assert.Equal(70, Assert.IsType<CC_UNIT>(states[MonsterOf(Monster)]).m_vDATA.m_iHP);
    }

    [Fact]
    public void A_monster_takes_hits_until_it_is_dead()
    {
        ada.ReportMonster(Monster, health: 100);

        Assert.True(ada.HitMonster(Monster, damage: 60));
        Assert.True(ada.HitMonster(Monster, damage: 40));

        // It has no health left.
        Assert.False(ada.HitMonster(Monster, damage: 1));
    }

    [Fact]
    public void Of_a_list_of_hits_the_room_confirms_only_the_possible_ones()
    {
        ada.ReportMonster(Monster, health: 100);
        bo.Drain();
        var hit = HitOnMonster(ada.Account, Monster, damage: 60);
        var healing = HitOnMonster(ada.Account, Monster, damage: -5);
        var tooStrong = HitOnMonster(ada.Account, Monster, damage: int.MaxValue);
        var tooMuchHealing = HitOnMonster(ada.Account, Monster, damage: int.MinValue);

        // Only heroes can be revived.
        var revival = HitOnMonster(ada.Account, Monster, damage: 80);
        revival.m_btAction = KQ_DefendAction.Revival;

        // Only the last two of these are possible.
        new CS_DEFENDLIST_REQ([revival, tooStrong, tooMuchHealing, healing, hit]).Send(ada);

        var confirmed = bo.Next<CS_DEFENDLIST_ACK>().lstDefend;
        Assert.Equal([healing.m_iDamage, hit.m_iDamage], confirmed.Select(confirmation => confirmation.m_iDamage));
    }

    [Fact]
    public void A_removed_monster_takes_no_hits_and_can_be_spawned_again_even_after_thousands_of_others()
    {
        // The room remembers only some 4,000 objects, and then forgets the oldest removed ones.
        const int LastMonster = 5001;

        // Report monsters that have already been removed, and do not wait for each of them.
        for (int monster = 1; monster <= LastMonster; monster++)
        {
            ada.SendMonster(monster, health: 100, state => state.m_bDeleted = true);
            if (monster % 400 == 0)
                WaitForRateLimit();
        }

        WaitForRateLimit();

        Assert.False(ada.HitMonster(LastMonster, damage: 1));

        // It is spawned again, and can be killed once.
        ada.ReportMonster(LastMonster, health: 100);
        Assert.True(ada.HitMonster(LastMonster, damage: 100));
        Assert.False(ada.HitMonster(LastMonster, damage: 1));
    }

    [Fact]
    public void A_message_too_long_to_relay_is_dropped_without_closing_any_session()
    {
        // The message has just the maximum size, but the room adds the sender's name before it passes the message on.
        var empty = new CS_BROADCASTING(new CC_MELEE_WATCH { m_lUnitID = ada.Account });
        int maxTextLength = CSession.MaxSendSize - empty.ToPacket().GetSize();
        var longest = new CC_MELEE_WATCH { m_lUnitID = ada.Account, m_strBattlelevel = new string('a', maxTextLength) };

        // The packet needs more space than usual for such a long message.
        var packet = new CPacket((short)CS_PROTOCOL.CS_BROADCASTING);
        packet.ExpandIoBuffer(CPacket.MaxSize);
        packet.SetSubData((short)CC_PROTOCOL.CC_MELEE_WATCH);
        ada.Send(packet, new CS_BROADCASTING(longest));

        // Both are still connected. Otherwise, this would fail.
        Assert.Empty(ada.Drain());
        Assert.Empty(bo.Drain());
    }

    /// <summary>
    /// Ada sends valid messages of which three bytes have been replaced at random. If the service logs an error or
    /// closes a session, the test fails.
    /// </summary>
    [Fact]
    public void Invalid_messages_from_one_player_harm_neither_the_service_nor_the_others()
    {
        var random = new Random(8);

        // Ada has to stay in the room, and only Drain may ask for the list of channels, because it waits for the reply.
        var messageIds = Enum.GetValues<CS_PROTOCOL>()
            .Where(id => id != CS_PROTOCOL.CS_LEAVE_REQ && id != CS_PROTOCOL.CS_GAMEROOMLIST_REQ)
            .ToArray();

        int replyCount = 0;
        for (int number = 0; number < 6000; number++)
        {
            // The service drops messages if there are too many at once, so wait from time to time. This also counts the
            // replies.
            if (number % 400 == 0)
                replyCount += WaitForRateLimit();

            var packet = CreateValidMessage(number).ToPacket();

            // Change three bytes behind the header, which has 16 bytes.
            for (int count = 0; count < 3; count++)
                packet.Bytes[random.Next(16, packet.GetSize())] = (byte)random.Next(256);

            // Every fourth message also pretends to be of another kind.
            if (number % 4 == 0)
                packet.SetID((short)messageIds[random.Next(messageIds.Length)]);
            ada.Send(packet);
        }

        replyCount += WaitForRateLimit();

        // Some of the messages were still valid, so the service has really read them.
        Assert.NotEqual(0, replyCount);
        bo.Drain();

        CS_MESSAGE CreateValidMessage(int number)
        {
            switch (number % 3)
            {
                case 0:
                    var state = new CC_UNIT_DATA { m_iHP = random.Next(), m_lHostID = ada.Account };
                    var monster = new CS_OBJACTION(new CC_UNIT(state) { m_iSpawnID = Monster });
                    monster.SetObj((byte)KQ_NetOBJType.Unit, MonsterOf(Monster), number);
                    return new CS_OBJACTIONLIST { lstObjAction = [monster.Make()!] };
                case 1:
                    return new CS_BROADCASTING(new CC_ENTER { m_lUnitID = ada.Account });
                default:
                    return HitOnMonster(ada.Account, Monster, damage: 9);
            }
        }
    }

    private void Say(string text, BareSession? to = null) =>
        ada.Broadcast(new CC_CHAT { m_strMSG = text }, target: to?.Account ?? 0);

    /// <summary>Ada's game broadcasts a record of each type that names a hero. Returns the number of records.</summary>
    private int BroadcastEveryRecordAbout(long hero)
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

    /// <summary>
    /// Waits until the service has handled Ada's messages and she may send many at once again. Returns the number of
    /// messages that she has received.
    /// </summary>
    private int WaitForRateLimit()
    {
        int received = ada.Drain().Count;
        Service.Advance(TimeSpan.FromSeconds(5));
        return received;
    }
}
