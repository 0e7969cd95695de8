using System.Collections.Concurrent;
using Orvane.Service;

namespace Orvane.Peer;

/// <summary>
/// A connection to the game rooms. The test reads its messages one by one, and an unexpected message throws an
/// exception.
/// </summary>
public sealed class BareSession : CSessionHost, IDisposable
{
    private static readonly TimeSpan MaxWait = TimeSpan.FromSeconds(60);

    private readonly BlockingCollection<CPacket> events = [];

    public BareSession(int port)
    {
        SetEventCallback(packet =>
        {
            if (packet.GetID() != (short)LOCAL_EVENT.SESSION_ALIVE_REQ && !IgnoresMessages)
                events.Add(packet);
        });
        Connect(LocalService.Host, port);
        Receive((int)LOCAL_EVENT.SESSION_CONNECT);
    }

    public CS_LOGIN_ACK LoginReply { get; set; } = new();

    /// <summary>Account of the player. In the room, the player's hero has the same id.</summary>
    public long Account => LoginReply.lUserID;

    /// <summary>
    /// Latest list of events, which the server sends after every login to a game room. It is stored here while the test
    /// reads other messages.
    /// </summary>
    public CS_ENABLEEVENT_ACK? BonusEvents { get; private set; }

    /// <summary>Latest notice of mercenary titles, stored here while the test reads other messages.</summary>
    public CS_MERCENARYRANK_ACK? Titles { get; private set; }

    /// <summary>All battlefield status messages so far, stored here while the test reads other messages.</summary>
    public List<CS_BATTLEFIELDSTATUS_ACK> BattlefieldStatuses { get; } = [];

    /// <summary>True if the session ignores all messages that it receives.</summary>
    public bool IgnoresMessages { get; set; }

    /// <summary>Sends a record to everybody in the room, or only to one account.</summary>
    public void Broadcast(CC_RECORD record, long target = 0)
    {
        var message = new CS_BROADCASTING(record);
        if (target != 0)
            message.SetTarget(target);
        message.Send(this);
    }

    /// <summary>Changes the state of a shared object of the room, such as a monster.</summary>
    public void ReportObjectState(KQ_NetOBJType kind, long id, CC_RECORD record)
    {
        var action = new CS_OBJACTION(record);
        action.SetObj((byte)kind, id, nSeq: 1);
        new CS_OBJACTIONLIST { lstObjAction = [action.Make()!] }.Send(this);
    }

    /// <summary>Waits for the next message, which must be of this type.</summary>
    public T Receive<T>()
        where T : CS_MESSAGE, new() => Receive((int)Protocol.MessageId(typeof(T))).Read(new T());

    /// <summary>Waits for the next message, which must be a record that another player has sent.</summary>
    public T ReceiveBroadcast<T>()
        where T : CC_RECORD
    {
        var packet = Receive((int)CS_PROTOCOL.CS_BROADCASTING);
        packet.ReadPreData();
        return (T)packet.Read(new CS_BROADCASTING(packet.GetSubData())).sub;
    }

    /// <summary>Waits for the next message, which must be about shared objects, and returns their new states.</summary>
    public List<(long Id, CC_RECORD Record)> ReceiveObjectStates() =>
        Receive<CS_OBJACTIONLIST>()
            .lstObjAction.ConvertAll(packet =>
            {
                CS_OBJACTION.GetObj(packet, out _, out long id, out _);
                return (id, packet.Read(new CS_OBJACTION(packet.GetSubData())).sub);
            });

    /// <summary>
    /// Waits until the server has handled all messages of this session, and returns the ids of the messages received in
    /// the meantime.
    /// </summary>
    public List<CS_PROTOCOL> ReadWaitingMessages()
    {
        new CS_GAMEROOMLIST_REQ().Send(this);
        List<CS_PROTOCOL> ids = [];
        var id = TakeId();
        while (id != CS_PROTOCOL.CS_GAMEROOMLIST_ACK)
        {
            if (id == (CS_PROTOCOL)LOCAL_EVENT.SESSION_CLOSE)
                throw new IOException($"The session has closed: {GetSockError()}");
            ids.Add(id);
            id = TakeId();
        }

        return ids;

        CS_PROTOCOL TakeId() => (CS_PROTOCOL)Take().GetID();
    }

    /// <summary>Leaves the room for good, and waits until the server has closed the connection.</summary>
    public void Leave()
    {
        new CS_LEAVE_REQ().Send(this);
        WaitUntilClosed();
    }

    /// <summary>Skips the remaining messages and waits until the server closes the connection.</summary>
    public void WaitUntilClosed()
    {
        while (Take().GetID() != (short)LOCAL_EVENT.SESSION_CLOSE) { }
    }

    public void Dispose() => DetachSession(bAtOnce: true);

    /// <summary>Waits for the next message. Those that can arrive at any time are stored or skipped.</summary>
    private CPacket Take()
    {
        while (true)
        {
            if (!events.TryTake(out var packet, MaxWait))
                throw new TimeoutException("No message came.");

            switch ((CS_PROTOCOL)packet.GetID())
            {
                case CS_PROTOCOL.CS_MERCENARYRANK_ACK:
                    Titles = packet.Read(new CS_MERCENARYRANK_ACK());
                    break;
                case CS_PROTOCOL.CS_ENABLEEVENT_ACK:
                    BonusEvents = packet.Read(new CS_ENABLEEVENT_ACK());
                    break;
                case CS_PROTOCOL.CS_BATTLEFIELDSTATUS_ACK:
                    BattlefieldStatuses.Add(packet.Read(new CS_BATTLEFIELDSTATUS_ACK()));
                    break;

                // If the service has a timetable, it sends these messages after every login and whenever the trials
                // change.
                case CS_PROTOCOL.CS_BATTLESCHEDULE_ACK:
                case CS_PROTOCOL.CS_CONQUESTSTATUS_ACK:
                case CS_PROTOCOL.CS_BOSSSPAWN_ACK:
                case CS_PROTOCOL.CS_MELEESTARTTIME_ACK:
                case CS_PROTOCOL.CS_MELEESTATUS_ACK:
                    break;
                default:
                    return packet;
            }
        }
    }

    private CPacket Receive(int id)
    {
        var packet = Take();
        if (packet.GetID() != id)
            throw new InvalidOperationException($"{(CS_PROTOCOL)packet.GetID()} came in place of {(CS_PROTOCOL)id}.");

        return packet;
    }
}
