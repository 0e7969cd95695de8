using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>Checks that one player cannot spoil a room for the other players.</summary>
public sealed class RoomAbuseTests : RunningService
{
    private const int Trial = StageIds.Trial;
    private const int BossRow = 301;
    private const int PackRow = 101;
    private const int Level = 60;
    private const int Frames = 60;
    private const byte Character = (byte)KQ_UnitType.Char;

    private readonly BareSession ada;
    private readonly BareSession bo;
    private long heard;

    public RoomAbuseTests()
    {
        Service.FaultInjection.TrustsReportedHealth = true;
        Service.RoomServer.MessageReceived += _ => heard++;
        (ada, bo) = (Enter("Ada"), Enter("Bo"));
    }

    private long AdaId => ada.Login.lUserID;

    private long BoId => bo.Login.lUserID;

    [Fact]
    public void A_client_at_sixty_frames_per_second_loses_no_messages_even_after_a_stall()
    {
        for (int second = 0; second < 5; second++)
        {
            // A stalled connection delivers the messages of two seconds at once.
            int frames =
                second == 3 ? 0
                : second == 4 ? 2 * Frames
                : Frames;
            for (int frame = 0; frame < frames; frame++)
                PlayFrame(second * Frames + frame);
            Await(4 * frames);
            Service.Advance(TimeSpan.FromSeconds(1));
        }

        Assert.Empty(Warnings);
        Assert.Equal(4 * 5 * Frames, bo.Drain().Count);
    }

    [Fact]
    public void Flooding_a_room_drops_the_excess_and_finally_closes_only_the_senders_session()
    {
        const int aSecond = 3000;
        List<CS_PROTOCOL> received = [];
        for (int second = 0; second < 20 && ada.Traffic != null; second++)
        {
            for (int i = 0; i < aSecond; i++)
                ada.Broadcast(new CC_JOYCMD { m_lUnitID = AdaId });
            Await(aSecond);
            received.AddRange(bo.Drain());
            Service.Advance(TimeSpan.FromSeconds(1));
        }

        ada.AwaitClose();
        received.AddRange(bo.Drain());
        Assert.InRange(received.Count, 1000, 4000);
        Assert.Equal(CS_PROTOCOL.CS_LEAVE_ACK, received[^1]);
    }

    [Fact]
    public void Repeated_entering_and_leaving_of_a_room_is_limited()
    {
        var player = LogIn("Cy");
        int entered = 0;
        for (int time = 0; time < 100; time++)
            entered += Record.Exception(() => player.Enter(login => login.nMapID = Trial).Dispose()) == null ? 1 : 0;

        Assert.InRange(entered, 20, 60);
        Assert.InRange(bo.Drain().Count, 0, 60);
        Service.Advance(TimeSpan.FromSeconds(10));
        player.Enter(login => login.nMapID = Trial).Drain();
    }

    [Fact]
    public void Repeated_introductions_of_a_hero_are_limited()
    {
        for (int time = 0; time < 100; time++)
        {
            ada.Broadcast(new CC_ENTER { m_lUnitID = AdaId, m_bReply = true });
            ada.Broadcast(new CC_ENTER { m_lUnitID = AdaId, m_bReply = true }, BoId);
        }

        ada.Drain();
        Assert.InRange(bo.Drain().Count, 10, 20);
    }

    [Fact]
    public void Item_announcements_in_chat_are_limited()
    {
        var chat = LogIn("Cy").Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        var row = InService(() =>
            KQ_ShowoffData
                .m_vShowoffData.Values.SelectMany(rows => rows)
                .First(one => one is { a_eType: SHOW_TYPE.Item, a_eGroup: GROUP_TYPE.CHAT_CHANNEL })
        );
        for (int i = 0; i < 200; i++)
        {
            new CS_SHOWOFF
            {
                eShowType = row.a_eType,
                btShowKind = (byte)row.a_eKind,
                strShowKey = row.a_strTextKey,
            }.Send(chat);
        }

        Assert.InRange(chat.Drain().Count, 5, 30);
    }

    [Fact]
    public void The_room_refuses_hits_on_allies_and_hits_that_are_too_strong_or_too_far_away()
    {
        const long boss = 10301,
            pack = 10101;
        Tell(boss, BossRow, 10_000_000, x: 0);
        Tell(pack, PackRow, 1000, x: 0);
        Stand(ada, AdaId, 5);
        Stand(bo, BoId, 5);
        ada.Drain();
        bo.Drain();

        // The server refuses hits on an ally by the player's own hero, by a monster of another client and by an unknown
        // attacker.
        Refuses(Hit(Character, AdaId, Character, BoId, 100_000_000), Hit(Character, AdaId, Character, BoId, 1));
        Refuses(Hit(0, boss, Character, AdaId, 1), by: bo);
        Refuses(Hit(0, 0, Character, BoId, 1), Hit(0, 4711, Character, BoId, 1));

        // A monster that the client controls may hit other players, but only with the damage of a monster.
        Accepts(Hit(0, pack, Character, BoId, 10));
        Refuses(Hit(0, pack, Character, BoId, 1_000_000));

        Accepts(Hit(Character, AdaId, 0, boss, 100));
        Refuses(
            Hit(Character, AdaId, 0, boss, 5_000_000),
            Hit(Character, AdaId, 0, boss, -5_000_000),
            Hit(0, 0, 0, boss, 5_000_000)
        );
        Stand(ada, AdaId, 500);
        ada.Drain();
        Refuses(Hit(Character, AdaId, 0, boss, 100));
        Service.Advance(TimeSpan.FromMinutes(1));
        Accepts(Hit(Character, AdaId, 0, boss, 100));
    }

    private static void Stand(BareSession session, long id, float x) =>
        session.Broadcast(
            new CC_JOYCMD
            {
                m_lUnitID = id,
                m_btUnitTYPE = Character,
                m_fPosX = x,
            }
        );

    private static CS_DEFEND_REQ Hit(byte by, long attacker, byte on, long target, int damage) =>
        new()
        {
            m_btAttackTYPE = by,
            m_lAttackHost = attacker,
            m_btTargetTYPE = on,
            m_lTargetID = target,
            m_iDamage = damage,
            m_fFreeFightAttackRate = 1,
        };

    private BareSession Enter(string name) => LogInWithHero(name, level: Level).Enter(login => login.nMapID = Trial);

    private void Tell(long id, int row, int life, float x) =>
        ada.Act(
            KQ_NetOBJType.Unit,
            id,
            new CC_UNIT(
                new()
                {
                    m_iHP = life,
                    m_lHostID = AdaId,
                    m_fPosX = x,
                }
            )
            {
                m_iSpawnID = row,
            }
        );

    private void Accepts(CS_DEFEND_REQ hit)
    {
        hit.Send(ada);
        Assert.Equal([CS_PROTOCOL.CS_DEFEND_ACK], ada.Drain());
    }

    private void Refuses(params CS_DEFEND_REQ[] hits) => Refuses(new CS_DEFENDLIST_REQ([.. hits]), ada);

    private void Refuses(CS_DEFEND_REQ hit, BareSession by) => Refuses((CS_MESSAGE)hit, by);

    private void Refuses(CS_MESSAGE message, BareSession by)
    {
        by.Drain();
        message.Send(by);
        Assert.Empty(by.Drain());
    }

    /// <summary>
    /// Sends as many messages as one frame can produce: two movement commands and two lists of object actions.
    /// </summary>
    private void PlayFrame(int frame)
    {
        for (int half = 0; half < 2; half++)
            ada.Broadcast(new CC_JOYCMD { m_lUnitID = AdaId, m_fCamDIR = 2 * frame + half });
        for (int list = 0; list < 2; list++)
        {
            var actions = Enumerable
                .Range(0, 5)
                .Select(id =>
                {
                    var action = new CS_OBJACTION(new CC_TRIGGER());
                    action.SetObj((byte)KQ_NetOBJType.Trigger, 5 * list + id, frame);
                    return action.Make()!;
                });
            new CS_OBJACTIONLIST { lstObjAction = [.. actions] }.Send(ada);
        }
    }

    // The server handles messages in order, so the clock must not advance before it has handled these.
    private void Await(int messages)
    {
        Assert.True(
            SpinWait.SpinUntil(() => ada.Traffic == null || InService(() => heard) >= messages, TimeSpan.FromMinutes(1))
        );
        InService(() => heard = 0);
    }
}
