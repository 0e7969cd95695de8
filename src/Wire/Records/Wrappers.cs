namespace P6NetCommon;

/// <summary>
/// A message that carries a player's record to other players. Routing values before the record tell the room server who
/// gets it. A wrapper can be sent only once.
/// </summary>
public abstract class CS_WRAPPER : CS_MESSAGE
{
    /// <summary>The record inside this message.</summary>
    public CC_RECORD sub;

    /// <summary>Creates a wrapper for reading. The sub id of the received packet says which record follows.</summary>
    protected CS_WRAPPER(short subid) => sub = Protocol.CreateRecord((CC_PROTOCOL)subid);

    /// <summary>Creates a wrapper for sending a record.</summary>
    protected CS_WRAPPER(CC_RECORD cc_sub)
    {
        sub = cc_sub;
        sendPk = new CPacket((short)Id);
        sendPk.SetSubData((short)cc_sub.Id);
    }

    /// <summary>The packet to send. Null if this wrapper was created for reading.</summary>
    private protected CPacket? sendPk { get; }

    public override CPacket ToPacket() => sendPk == null ? base.ToPacket() : Finish(sendPk);
}

/// <summary>Carries a record to one player, or to everybody in the room including the sender.</summary>
public sealed class CS_BROADCASTING : CS_WRAPPER
{
    public CS_BROADCASTING(short subid = 0)
        : base(subid) { }

    public CS_BROADCASTING(CC_RECORD cc_sub)
        : base(cc_sub) { }

    /// <summary>
    /// Reads the routing values and returns the account that gets the record, or 0 if everybody in the room does.
    /// </summary>
    public static long GetTarget(CPacket packet) => packet.ReadPreData() is [long target] ? target : 0;

    /// <summary>Sends the record to one player only. Call this before sending.</summary>
    public void SetTarget(long lTarget) => sendPk?.WritePreData(lTarget);
}

/// <summary>Carries the new state of a shared object, such as a monster, to everybody in the room.</summary>
public sealed class CS_OBJACTION : CS_WRAPPER
{
    public CS_OBJACTION(short subid = 0)
        : base(subid) { }

    public CS_OBJACTION(CC_RECORD cc_sub)
        : base(cc_sub) { }

    /// <summary>
    /// Reads which object a received message is about. All values are 0 if the message does not say it.
    /// </summary>
    public static void GetObj(CPacket packet, out byte btObjType, out long lObjID, out int nSeq)
    {
        btObjType = 0;
        lObjID = 0;
        nSeq = 0;
        if (packet.ReadPreData() is [byte type, long id, int sequence])
        {
            btObjType = type;
            lObjID = id;
            nSeq = sequence;
        }
    }

    /// <summary>Sets which object this message is about. Call this before sending.</summary>
    /// <param name="btObjType">The kind of the object, see <see cref="KQ_NetOBJType"/>.</param>
    /// <param name="nSeq">Number that grows with each change, so that the room can ignore outdated ones.</param>
    public void SetObj(byte btObjType, long lObjID, int nSeq)
    {
        sendPk?.WritePreData(btObjType);
        sendPk?.WritePreData(lObjID);
        sendPk?.WritePreData(nSeq);
    }

    /// <summary>
    /// Returns the finished packet for a <see cref="CS_OBJACTIONLIST"/>. Null if this message was received.
    /// </summary>
    public CPacket? Make() => sendPk == null ? null : ToPacket();
}

/// <summary>Carries a record, and the number under which the service should store it.</summary>
public sealed class CS_PLAYKEY : CS_WRAPPER
{
    public CS_PLAYKEY(short subid = 0)
        : base(subid) { }

    public CS_PLAYKEY(CC_RECORD cc_sub)
        : base(cc_sub) { }

    /// <summary>Reads the number of the record. Both values are 0 if the message does not contain it.</summary>
    public static void GetKey(CPacket packet, out int nKey, out PLAYKEY_ACTION eAction)
    {
        nKey = 0;
        eAction = PLAYKEY_ACTION.NONE;
        if (packet.ReadPreData() is [int key, int action])
        {
            nKey = key;
            eAction = (PLAYKEY_ACTION)action;
        }
    }

    public void SetKey(int nKey, PLAYKEY_ACTION eAction)
    {
        sendPk?.WritePreData(nKey);
        sendPk?.WritePreData(eAction);
    }
}
