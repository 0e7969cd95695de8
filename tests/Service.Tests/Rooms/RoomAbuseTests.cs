using Orvane.Game;
using Orvane.Peer;
using static Orvane.Service.Tests.RoomSteps;

namespace Orvane.Service.Tests;

/// <summary>Checks that one player cannot spoil a room for the other players.</summary>
public sealed class RoomAbuseTests : RunningService
{
    private const int FramesPerSecond = 60;
    private const int MessagesPerFrame = 4;

    private readonly BareSession ada;
    private readonly BareSession bo;
    private long handledMessages;
    private int nextFrame;

    public RoomAbuseTests()
    {
        // The tests choose the health of monsters.
        Service.FaultInjection.TrustsReportedHealth = true;
        Service.RoomServer.MessageReceived += _ => handledMessages++;
        ada = EnterTrial(LogInWithHero("Ada", level: 60));
        bo = EnterTrial(LogInWithHero("Bo", level: 60));
    }

    [Fact]
    public void A_client_at_sixty_frames_per_second_loses_no_messages_even_after_a_stall()
    {
        for (int second = 0; second < 3; second++)
        {
            // Ada's game sends four messages in each frame.
            PlayFrames(FramesPerSecond);
            Service.Advance(TimeSpan.FromSeconds(1));
        }

        // The connection stalls for a second, and then delivers the messages of two seconds at once.
        Service.Advance(TimeSpan.FromSeconds(1));
        PlayFrames(2 * FramesPerSecond);

        // The service would log a dropped message. Bo has got everything from three seconds before the stall and two
        // after it.
        Assert.Empty(Warnings);
        Assert.Equal(5 * FramesPerSecond * MessagesPerFrame, bo.Drain().Count);
    }

    [Fact]
    public void Flooding_a_room_drops_the_excess_and_finally_closes_only_the_senders_session()
    {
        // This is more than ten times as much as a real game sends.
        const int MessagesPerSecond = 3000;
        List<CS_PROTOCOL> receivedByBo = [];
        // Ada's game reports again and again where her hero is, until the service closes her session.
        for (int second = 0; second < 20 && IsConnected(ada); second++)
        {
            for (int count = 0; count < MessagesPerSecond; count++)
                ada.Broadcast(new CC_JOYCMD { m_lUnitID = ada.Account });
            WaitUntilHandled(MessagesPerSecond);
            receivedByBo.AddRange(bo.Drain());
            Service.Advance(TimeSpan.FromSeconds(1));
        }

        ada.AwaitClose();
        receivedByBo.AddRange(bo.Drain());

        // The room passes on 150 such messages a second, and closes the session after some ten seconds.
        Assert.InRange(receivedByBo.Count, 1000, 4000);
        Assert.Equal(CS_PROTOCOL.CS_LEAVE_ACK, receivedByBo[^1]);
    }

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

        // About 40 logins are possible without a pause. Bo is told about each player who leaves, so this protects him,
        // too.
        Assert.InRange(entered, 20, 60);
        Assert.InRange(bo.Drain().Count, 0, 60);

        // After a pause, the player can enter again.
        Service.Advance(TimeSpan.FromSeconds(10));
        EnterTrial(player).Drain();
    }

    /// <summary>Each introduction makes the games of the others build the figure of the hero again.</summary>
    [Fact]
    public void Repeated_introductions_of_a_hero_are_limited()
    {
        // Ada introduces her hero to everybody, and each time also to Bo alone.
        for (int count = 0; count < 100; count++)
        {
            ada.Broadcast(new CC_ENTER { m_lUnitID = ada.Account, m_bReply = true });
            ada.Broadcast(new CC_ENTER { m_lUnitID = ada.Account, m_bReply = true }, target: bo.Account);
        }

        ada.Drain();
        // Only some of these 200 messages reach Bo.
        Assert.InRange(bo.Drain().Count, 10, 20);
    }

    [Fact]
    public void Item_announcements_in_chat_are_limited()
    {
        var chat = LogIn("Cy").Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);

        // Any announcement of an item from the table will do.
        var announcement = InService(() =>
            KQ_ShowoffData
                .m_vShowoffData.Values.SelectMany(rows => rows)
                .First(row => row is { a_eType: SHOW_TYPE.Item, a_eGroup: GROUP_TYPE.CHAT_CHANNEL })
        );
        for (int count = 0; count < 200; count++)
        {
            new CS_SHOWOFF
            {
                eShowType = announcement.a_eType,
                btShowKind = (byte)announcement.a_eKind,
                strShowKey = announcement.a_strTextKey,
            }.Send(chat);
        }

        // Everybody in the chat gets them, also the sender, but most of them are dropped.
        Assert.InRange(chat.Drain().Count, 5, 30);
    }

    [Fact]
    public void Heroes_of_the_same_team_cannot_hit_each_other()
    {
        // All players of a trial are in one team. Neither a weak nor a deadly hit counts.
        Assert.False(ada.Report(HitOnHero(ada.Account, bo.Account, damage: 1)));
        Assert.False(ada.Report(HitOnHero(ada.Account, bo.Account, damage: 100_000_000)));
    }

    [Fact]
    public void Monsters_hit_other_players_only_through_the_game_that_controls_them()
    {
        const int Monster = 101;
        const long UnknownMonster = 4711;
        const long NoAttacker = 0;
        ada.ReportMonster(Monster, health: 1000);

        Assert.True(ada.Report(HitByMonster(MonsterOf(Monster), bo, damage: 10)));

        // Bo's game does not control the monster, and the other two attackers do not exist.
        Assert.False(bo.Report(HitByMonster(MonsterOf(Monster), ada, damage: 10)));
        Assert.False(ada.Report(HitByMonster(UnknownMonster, bo, damage: 10)));
        Assert.False(ada.Report(HitByMonster(NoAttacker, bo, damage: 10)));

        // No monster of this stage is so strong.
        Assert.False(ada.Report(HitByMonster(MonsterOf(Monster), bo, damage: 1_000_000)));
    }

    [Fact]
    public void Nobody_can_do_more_damage_to_a_boss_than_is_possible()
    {
        const int Boss = 301;
        ada.ReportMonster(Boss, health: 10_000_000);

        Assert.True(HitBoss(damage: 100));

        // No skill does so much damage or heals so much.
        Assert.False(HitBoss(damage: 5_000_000));
        Assert.False(HitBoss(damage: -5_000_000));

        // A hit without an attacker comes from a trap of the level.
        var trap = HitOnMonster(attacker: 0, Boss, damage: 5_000_000);
        trap.m_btAttackTYPE = (byte)KQ_UnitType.None;
        Assert.False(ada.Report(trap));

        bool HitBoss(int damage)
        {
            // Only hits with an attack rate come from a skill. Others can be reflected damage, which may be higher.
            var hit = HitOnMonster(ada.Account, Boss, damage);
            hit.m_fFreeFightAttackRate = 1;
            return ada.Report(hit);
        }
    }

    [Fact]
    public void Heroes_cannot_hit_a_boss_from_far_away()
    {
        const int Boss = 301;
        ada.ReportMonster(Boss, health: 1000, x: 0);

        // The hero stands beside the boss.
        ReportPosition(x: 5);
        Assert.True(ada.HitMonster(Boss, damage: 100));

        // No weapon reaches so far.
        ReportPosition(x: 500);
        Assert.False(ada.HitMonster(Boss, damage: 100));

        // Within a minute, both can have moved that far without a new report.
        Service.Advance(TimeSpan.FromMinutes(1));
        Assert.True(ada.HitMonster(Boss, damage: 100));

        void ReportPosition(float x) => ada.Broadcast(new CC_JOYCMD { m_lUnitID = ada.Account, m_fPosX = x });
    }

    private static BareSession EnterTrial(BarePlayer player) => player.Enter(login => login.nMapID = StageIds.Trial);

    private static bool IsConnected(BareSession session) => session.Traffic != null;

    private static CS_DEFEND_REQ HitByMonster(long monster, BareSession target, int damage)
    {
        var hit = HitOnHero(monster, target.Account, damage);
        hit.m_btAttackTYPE = (byte)KQ_UnitType.None;
        return hit;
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
