using Orvane.Game;
using Orvane.Peer;
using static Orvane.Service.Tests.RoomSteps;

namespace Orvane.Service.Tests;

/// <summary>Checks that one player cannot spoil a room for the other players.</summary>
public sealed class RoomAbuseTests : RunningService
{
    private const int Boss = 301;
    private const int FramesPerSecond = 60;
    private const int MessagesPerFrame = 4;

    private readonly BareSession ada;
    private readonly BareSession bo;
    private long handledMessages;
    private int nextFrame;
    private int sentMessages;

    public RoomAbuseTests()
    {
        // The tests choose the health of monsters.
        Service.FaultInjection.TrustsReportedHealth = true;
        Service.RoomServer.MessageReceived += _ => handledMessages++;
        ada = EnterTrial(LogInWithHero("Ada", level: 60));
        bo = EnterTrial(LogInWithHero("Bo", level: 60));
    }

    /// <summary>The room drops messages of players who send too many. A real game must stay below the limit.</summary>
    [Fact]
    public void A_client_at_sixty_frames_per_second_loses_no_messages_even_after_a_stall()
    {
        for (int second = 0; second < 3; second++)
        {
            PlayFrames(FramesPerSecond);
            Service.AdvanceClock(TimeSpan.FromSeconds(1));
        }

        // The connection stalls for a second, and then delivers the messages of two seconds at once.
        Service.AdvanceClock(TimeSpan.FromSeconds(1));
        PlayFrames(2 * FramesPerSecond);

        Assert.Equal(sentMessages, bo.ReadWaitingMessages().Count);
        // The service logs a warning if it drops a message.
        Assert.Empty(Warnings);
    }

    [Fact]
    public void Flooding_a_room_drops_the_excess_and_finally_closes_only_the_senders_session()
    {
        // This is more than ten times as much as a real game sends.
        const int MessagesPerSecond = 3000;
        List<CS_PROTOCOL> receivedByBo = [];
        for (int second = 0; second < 20 && IsConnected(ada); second++)
        {
            SendMovements(MessagesPerSecond);
            receivedByBo.AddRange(bo.ReadWaitingMessages());
            Service.AdvanceClock(TimeSpan.FromSeconds(1));
        }

        ada.WaitUntilClosed();
        receivedByBo.AddRange(bo.ReadWaitingMessages());

        // The room passes on 150 movements a second, and closes Ada's session after some ten seconds. So Bo should get
        // about 2,000 of them.
        Assert.InRange(receivedByBo.Count, 1000, 4000);
        // Bo is still there, and is told that Ada has left.
        Assert.Equal(CS_PROTOCOL.CS_LEAVE_ACK, receivedByBo[^1]);
    }

    /// <summary>Bo is in the room all the time, and gets a message about each player who leaves.</summary>
    [Fact]
    public void Repeated_entering_and_leaving_of_a_room_is_limited()
    {
        var player = LogIn("Cy");
        int entered = 0;
        for (int attempt = 0; attempt < 100; attempt++)
        {
            // The service closes the connection if there are too many logins.
            var refusal = Record.Exception(() => EnterTrial(player).Dispose());
            if (refusal == null)
                entered++;
        }

        // The limit is about 40 logins without a pause. So Bo has got about 40 messages, and not 100.
        Assert.InRange(entered, 20, 60);
        Assert.InRange(bo.ReadWaitingMessages().Count, 0, 60);

        // After a pause, the player can enter again.
        Service.AdvanceClock(TimeSpan.FromSeconds(10));
        EnterTrial(player).ReadWaitingMessages();
    }

    /// <summary>
    /// A game introduces its hero when it enters a room. Each introduction makes the games of the others build the
    /// figure of the hero again, which takes time.
    /// </summary>
    [Fact]
    public void Repeated_introductions_of_a_hero_are_limited()
    {
        // Introductions to everybody and those to Bo alone must count together.
        for (int count = 0; count < 100; count++)
        {
            IntroduceHeroOfAda(toEverybody: true);
            IntroduceHeroOfAda(toEverybody: false);
        }

        // Wait until the room has handled all 200.
        ada.ReadWaitingMessages();

        // The limit is about 15 introductions without a pause, so Bo has got no more than these.
        Assert.InRange(bo.ReadWaitingMessages().Count, 10, 20);

        void IntroduceHeroOfAda(bool toEverybody) =>
            ada.Broadcast(
                new CC_ENTER { m_lUnitID = ada.Account, m_bReply = true },
                target: toEverybody ? 0 : bo.Account
            );
    }

    /// <summary>When a player finds a rare item, the game announces that in the chat.</summary>
    [Fact]
    public void Item_announcements_in_chat_are_limited()
    {
        var chat = LogIn("Cy").EnterRoom(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);

        for (int count = 0; count < 200; count++)
            AnnounceItem(chat);

        // The limit is about 20 announcements without a pause. Everybody in the chat gets them, also the sender.
        Assert.InRange(chat.ReadWaitingMessages().Count, 5, 30);
    }

    [Fact]
    public void Heroes_of_the_same_team_cannot_hit_each_other()
    {
        // All players of a trial are in one team. Neither a weak nor a deadly hit counts.
        Assert.False(ada.TryReport(HitOnHero(ada.Account, bo.Account, damage: 1)));
        Assert.False(ada.TryReport(HitOnHero(ada.Account, bo.Account, damage: 100_000_000)));
    }

    /// <summary>Ada's game has spawned a monster, so it controls what the monster does.</summary>
    [Fact]
    public void Monsters_hit_other_players_only_through_the_game_that_controls_them()
    {
        const int Monster = 101;
        const long UnknownMonster = 4711;
        const long NoAttacker = 0;
        ada.SpawnOrUpdateMonster(Monster, health: 1000);

        Assert.True(ada.TryReport(HitByMonster(MonsterIdOf(Monster), bo, damage: 10)));

        // Bo's game does not control the monster.
        Assert.False(bo.TryReport(HitByMonster(MonsterIdOf(Monster), ada, damage: 10)));

        // Nobody controls an attacker who does not exist.
        Assert.False(ada.TryReport(HitByMonster(UnknownMonster, bo, damage: 10)));
        Assert.False(ada.TryReport(HitByMonster(NoAttacker, bo, damage: 10)));
    }

    [Fact]
    public void Hits_of_heroes_monsters_and_traps_with_impossibly_high_damage_do_not_count()
    {
        const int TooMuch = 5_000_000;
        const int TooMuchForBoss = 1_000_000;
        ada.SpawnOrUpdateMonster(Boss, health: 2 * TooMuch);

        // Ada's hero hits the boss with a skill. With negative damage, the skill would heal it.
        Assert.True(ada.TryReport(HitOnBossBySkill(damage: 100)));
        Assert.False(ada.TryReport(HitOnBossBySkill(TooMuch)));
        Assert.False(ada.TryReport(HitOnBossBySkill(-TooMuch)));

        // The boss hits Bo's hero.
        Assert.True(ada.TryReport(HitByMonster(MonsterIdOf(Boss), bo, damage: 10)));
        Assert.False(ada.TryReport(HitByMonster(MonsterIdOf(Boss), bo, TooMuchForBoss)));

        // A trap hits the boss.
        Assert.False(ada.TryReport(HitOnBossByTrap(TooMuch)));
    }

    [Fact]
    public void Heroes_cannot_hit_a_boss_from_far_away()
    {
        ada.SpawnOrUpdateMonster(Boss, health: 1000, x: 0);

        ReportPosition(x: 5);
        Assert.True(ada.HitMonster(Boss, damage: 100));

        ReportPosition(x: 500);
        Assert.False(ada.HitMonster(Boss, damage: 100));

        // After a minute without a new report, the hero can have come back to the boss.
        Service.AdvanceClock(TimeSpan.FromMinutes(1));
        Assert.True(ada.HitMonster(Boss, damage: 100));

        void ReportPosition(float x) => ada.Broadcast(new CC_JOYCMD { m_lUnitID = ada.Account, m_fPosX = x });
    }

    private static BareSession EnterTrial(BarePlayer player) =>
        player.EnterRoom(login => login.nMapID = StageIds.Trial);

    private static bool IsConnected(BareSession session) => session.Traffic != null;

    private static CS_DEFEND_REQ HitByMonster(long monster, BareSession target, int damage)
    {
        var hit = HitOnHero(monster, target.Account, damage);
        hit.m_btAttackTYPE = (byte)KQ_UnitType.None;
        return hit;
    }

    private CS_DEFEND_REQ HitOnBossBySkill(int damage)
    {
        // Only hits with an attack rate come from a skill. Others can be reflected damage, which may be higher.
        var hit = HitOnMonster(ada.Account, Boss, damage);
        hit.m_fFreeFightAttackRate = 1;
        return hit;
    }

    private static CS_DEFEND_REQ HitOnBossByTrap(int damage)
    {
        var hit = HitOnMonster(attacker: 0, Boss, damage);
        hit.m_btAttackTYPE = (byte)KQ_UnitType.None;
        return hit;
    }

    /// <summary>Announces an item in the chat, with the first text that the game has for this.</summary>
    private void AnnounceItem(BareSession chat)
    {
        var text = InService(() =>
            KQ_ShowoffData
                .m_vShowoffData.Values.SelectMany(rows => rows)
                .First(row => row is { a_eType: SHOW_TYPE.Item, a_eGroup: GROUP_TYPE.CHAT_CHANNEL })
        );
        new CS_SHOWOFF
        {
            eShowType = text.a_eType,
            btShowKind = (byte)text.a_eKind,
            strShowKey = text.a_strTextKey,
        }.Send(chat);
    }

    /// <summary>
    /// Sends as many messages as a game can produce in each frame: two movement commands and two lists with the states
    /// of objects.
    /// </summary>
    private void PlayFrames(int count)
    {
        for (int frame = 0; frame < count; frame++)
        {
            nextFrame++;
            ada.Broadcast(new CC_JOYCMD { m_lUnitID = ada.Account, m_fCamDIR = 2 * nextFrame });
            ada.Broadcast(new CC_JOYCMD { m_lUnitID = ada.Account, m_fCamDIR = 2 * nextFrame + 1 });
            SendFiveTriggers(firstId: 0);
            SendFiveTriggers(firstId: 5);
        }

        WaitUntilHandled(count * MessagesPerFrame);
        sentMessages += count * MessagesPerFrame;
    }

    /// <summary>Lets Ada's game report again and again where her hero is.</summary>
    private void SendMovements(int count)
    {
        for (int number = 0; number < count; number++)
            ada.Broadcast(new CC_JOYCMD { m_lUnitID = ada.Account });
        WaitUntilHandled(count);
    }

    private void SendFiveTriggers(int firstId)
    {
        var list = new CS_OBJACTIONLIST();
        for (int id = firstId; id < firstId + 5; id++)
        {
            var trigger = new CS_OBJACTION(new CC_TRIGGER());
            trigger.SetObj((byte)KQ_NetOBJType.Trigger, id, nextFrame);
            list.lstObjAction.Add(trigger.Make()!);
        }

        list.Send(ada);
    }

    /// <summary>
    /// Waits until the service has handled the messages, or has closed Ada's session. The limits depend on the time, so
    /// the clock must not advance earlier.
    /// </summary>
    private void WaitUntilHandled(int messages)
    {
        Assert.True(
            SpinWait.SpinUntil(
                () => !IsConnected(ada) || InService(() => handledMessages) >= messages,
                TimeSpan.FromMinutes(1)
            )
        );
        InService(() => handledMessages = 0);
    }
}
