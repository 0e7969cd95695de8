using Orvane.Peer;

namespace Orvane.Service.Tests;

public class RelayTests : RunningService
{
    private const long Monster = 500;
    private const byte Character = 2;

    private readonly BareSession ada;
    private readonly BareSession bo;

    public RelayTests() => (ada, bo) = (LogIn("Ada").Enter(), LogIn("Bo").Enter());

    private long AdaId => ada.Login.lUserID;

    private long BoId => bo.Login.lUserID;

    [Fact]
    public void A_broadcast_reaches_only_its_room_including_the_sender_or_only_its_target()
    {
        BareSession[] outsiders =
        [
            LogIn("Cy").Enter(login => login.nMapID = 7),
            LogIn("Di").Enter(login => login.nGroupID = 2),
            LogIn("Ed").Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL),
            LogIn("Flo", world: 2).Enter(),
            new BareSession(Service.RoomPort),
        ];
        outsiders[^1].Broadcast(new CC_CHAT { m_strMSG = "never logged in" });

        ada.Broadcast(new CC_CHAT { m_strNAME = "Bo", m_strMSG = "all" });
        ada.Broadcast(new CC_CHAT { m_strMSG = "you" }, BoId);
        ada.Broadcast(new CC_CHAT { m_strMSG = "far" }, outsiders[0].Login.lUserID);

        Assert.Equal([CS_PROTOCOL.CS_BROADCASTING], ada.Drain());
        var heard = bo.NextBroadcast<CC_CHAT>();
        Assert.Equal(("Ada", "all", "you"), (heard.m_strNAME, heard.m_strMSG, bo.NextBroadcast<CC_CHAT>().m_strMSG));
        Assert.All(outsiders[..^1].Append(bo), session => Assert.Empty(session.Drain()));
    }

    [Fact]
    public void Players_cannot_speak_or_act_for_another_player()
    {
        var aboutAUnit = Enum.GetValues<CC_PROTOCOL>()
            .Select(Protocol.CreateRecord)
            .Select(record =>
                (
                    Record: record,
                    Id: record.GetType().GetFields().FirstOrDefault(field => field.Name.EndsWith("lUnitID"))
                )
            )
            .Where(pair => pair.Id != null)
            .ToList();
        foreach (long claimed in new[] { BoId, AdaId })
        {
            foreach (var (record, id) in aboutAUnit)
            {
                id!.SetValue(record, claimed);
                (record as CC_RUN_TO)?.m_btUnitType = Character;
                ada.Broadcast(record);
            }

            ada.Act(KQ_NetOBJType.Unit, Monster, Unit(10, driver: claimed));
            new CS_DEFEND_REQ
            {
                m_btAction = 4,
                m_btTargetTYPE = Character,
                m_lTargetID = claimed,
            }.Send(ada);
            new CS_DEFEND_REQ
            {
                m_btAttackTYPE = Character,
                m_lAttackHost = claimed,
                m_btTargetTYPE = Character,
                m_lTargetID = 77,
            }.Send(ada);
            Assert.Equal(claimed == AdaId ? aboutAUnit.Count + 3 : 0, ada.Drain().Count);
        }
    }

    [Fact]
    public void A_late_joiner_gets_the_last_action_of_every_object_in_few_messages()
    {
        for (int id = 1; id <= 40; id++)
            ada.Act(KQ_NetOBJType.Trigger, id, new CC_TRIGGER());
        ada.Act(KQ_NetOBJType.Trigger, 1, new CC_TRIGGER { m_vCounts = [5] });
        ada.Act(KQ_NetOBJType.Trigger, 2, new CC_TRIGGER { m_bDeleted = true });
        ada.Act(KQ_NetOBJType.Unit, 3, new CC_TRIGGER());
        ada.Act(KQ_NetOBJType.Unit, Monster, Unit(100, AdaId));
        Hit(30).Send(ada);
        ada.Drain();

        var late = LogIn("Cy").Enter();
        new CS_OBJACT_LIST_REQ().Send(late);
        List<(long Id, CC_RECORD Record)> objects = [.. late.NextActions(), .. late.NextActions()];
        late.Next<CS_OBJACT_LIST_ACK>();

        Assert.Equal([.. Enumerable.Range(1, 40), Monster], objects.Select(one => one.Id));
        Assert.Equal([5], ((CC_TRIGGER)objects[0].Record).m_vCounts);
        Assert.True(((CC_TRIGGER)objects[1].Record).m_bDeleted);
        Assert.Equal(70, ((CC_UNIT)objects[^1].Record).m_vDATA.m_iHP);
    }

    [Fact]
    public void The_room_refuses_hits_on_dead_monsters_and_impossible_damage()
    {
        ada.Act(KQ_NetOBJType.Unit, Monster, Unit(100, AdaId));
        bo.NextActions();
        var revival = Hit(80);
        revival.m_btAction = 2;

        new CS_DEFENDLIST_REQ([
            revival,
            Hit(int.MaxValue),
            Hit(int.MinValue),
            Hit(-5),
            Hit(60),
            Hit(40),
            Hit(1),
            revival,
        ]).Send(ada);

        Assert.Equal([-5, 60, 40], bo.Next<CS_DEFENDLIST_ACK>().lstDefend.Select(hit => hit.m_iDamage));
    }

    [Fact]
    public void A_removed_monster_takes_no_hits_and_can_be_replaced_even_after_thousands_of_others()
    {
        var removal = Unit(100, AdaId);
        removal.m_bDeleted = true;
        for (long id = Monster - 5000; id <= Monster; id++)
        {
            ada.Act(KQ_NetOBJType.Unit, id, removal);
            if (id % 400 == 0)
                Rest();
        }

        Rest();

        Hit(1).Send(ada);
        Assert.Empty(ada.Drain());

        ada.Act(KQ_NetOBJType.Unit, Monster, Unit(100, AdaId));
        ada.NextActions();
        new CS_DEFENDLIST_REQ([Hit(100), Hit(1)]).Send(ada);
        Assert.Equal([100], ada.Next<CS_DEFENDLIST_ACK>().lstDefend.Select(hit => hit.m_iDamage));
    }

    [Fact]
    public void A_message_too_long_to_relay_is_dropped_without_closing_any_session()
    {
        int longest =
            CSession.MaxSendSize - new CS_BROADCASTING(new CC_MELEE_WATCH { m_lUnitID = AdaId }).ToPacket().GetSize();
        var message = new CPacket((short)CS_PROTOCOL.CS_BROADCASTING);
        message.ExpandIoBuffer(CPacket.MaxSize);
        message.SetSubData((short)CC_PROTOCOL.CC_MELEE_WATCH);
        ada.Send(
            message,
            new CS_BROADCASTING(new CC_MELEE_WATCH { m_lUnitID = AdaId, m_strBattlelevel = new string('a', longest) })
        );

        Assert.Empty(ada.Drain());
        Assert.Empty(bo.Drain());
    }

    [Fact]
    public void Invalid_messages_from_one_player_harm_neither_the_service_nor_the_others()
    {
        var random = new Random(8);
        var ids = Enum.GetValues<CS_PROTOCOL>()
            .Where(id => id != CS_PROTOCOL.CS_LEAVE_REQ && id != CS_PROTOCOL.CS_GAMEROOMLIST_REQ)
            .ToArray();
        int answers = 0;
        for (int round = 0; round < 6000; round++)
        {
            if (round % 400 == 0)
                answers += Rest();
            var action = new CS_OBJACTION(Unit(random.Next(), AdaId));
            action.SetObj(2, Monster, round);
            CS_MESSAGE[] sound =
            [
                new CS_OBJACTIONLIST { lstObjAction = [action.Make()!] },
                new CS_BROADCASTING(new CC_ENTER { m_lUnitID = AdaId }),
                Hit(9),
            ];
            var packet = sound[round % 3].ToPacket();
            for (int hits = 0; hits < 3; hits++)
                packet.Bytes[random.Next(16, packet.GetSize())] = (byte)random.Next(256);
            if (round % 4 == 0)
                packet.SetID((short)ids[random.Next(ids.Length)]);
            ada.Send(packet);
        }

        Assert.NotEqual(0, answers + Rest());
        bo.Drain();
    }

    /// <summary>
    /// Waits until the server has handled all messages and Ada may send the full amount again. Returns the number of
    /// answers.
    /// </summary>
    private int Rest()
    {
        int answers = ada.Drain().Count;
        Service.Advance(TimeSpan.FromSeconds(5));
        return answers;
    }

    private static CC_UNIT Unit(int life, long driver) => new(new CC_UNIT_DATA { m_iHP = life, m_lHostID = driver });

    private CS_DEFEND_REQ Hit(int damage) =>
        new()
        {
            m_btAttackTYPE = Character,
            m_lAttackHost = AdaId,
            m_lTargetID = Monster,
            m_iDamage = damage,
        };
}
