namespace P6NetCommon;

/// <summary>
/// A message that carries one player's record to others, with routing values ahead of it. It is sent once.
/// </summary>
public abstract class CS_WRAPPER : CS_MESSAGE
{
    public CC_RECORD sub;

    protected CS_WRAPPER(short subid) => sub = Protocol.CreateRecord((CC_PROTOCOL)subid);

    protected CS_WRAPPER(CC_RECORD cc_sub)
    {
        sub = cc_sub;
        sendPk = new CPacket((short)Id);
        sendPk.SetSubData((short)cc_sub.Id);
    }

    /// <summary>The packet that a sending wrapper builds; none in a receiving one.</summary>
    private protected CPacket? sendPk { get; }

    public override CPacket ToPacket() => sendPk == null ? base.ToPacket() : Finish(sendPk);
}

/// <summary>Carries a record to everyone in the group, the sender included, or to one player.</summary>
public sealed class CS_BROADCASTING : CS_WRAPPER
{
    public CS_BROADCASTING(short subid = 0)
        : base(subid) { }

    public CS_BROADCASTING(CC_RECORD cc_sub)
        : base(cc_sub) { }

    /// <summary>Reads past the pre-data and gives the player that the packet is meant for, 0 for everyone.</summary>
    public static long GetTarget(CPacket packet) => packet.ReadPreData() is [long target] ? target : 0;

    public void SetTarget(long lTarget) => sendPk?.WritePreData(lTarget);
}

/// <summary>Carries the new state of one of the room's shared objects.</summary>
public sealed class CS_OBJACTION : CS_WRAPPER
{
    public CS_OBJACTION(short subid = 0)
        : base(subid) { }

    public CS_OBJACTION(CC_RECORD cc_sub)
        : base(cc_sub) { }

    public static void GetObj(CPacket packet, out byte btObjType, out long lObjID, out int nSeq) =>
        (btObjType, lObjID, nSeq) = packet.ReadPreData() is [byte type, long id, int sequence]
            ? (type, id, sequence)
            : default;

    public void SetObj(byte btObjType, long lObjID, int nSeq)
    {
        sendPk?.WritePreData(btObjType);
        sendPk?.WritePreData(lObjID);
        sendPk?.WritePreData(nSeq);
    }

    /// <summary>Finishes the packet for a <see cref="CS_OBJACTIONLIST"/> in place of sending it.</summary>
    public CPacket? Make() => sendPk == null ? null : ToPacket();
}

/// <summary>Reserved: carries a record that is stored under a key.</summary>
public sealed class CS_PLAYKEY : CS_WRAPPER
{
    public CS_PLAYKEY(short subid = 0)
        : base(subid) { }

    public CS_PLAYKEY(CC_RECORD cc_sub)
        : base(cc_sub) { }

    public static void GetKey(CPacket packet, out int nKey, out PLAYKEY_ACTION eAction) =>
        (nKey, eAction) = packet.ReadPreData() is [int key, int action] ? (key, (PLAYKEY_ACTION)action) : default;

    public void SetKey(int nKey, PLAYKEY_ACTION eAction)
    {
        sendPk?.WritePreData(nKey);
        sendPk?.WritePreData(eAction);
    }
}
