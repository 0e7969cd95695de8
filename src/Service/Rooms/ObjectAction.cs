namespace Orvane.Service;

/// <summary>
/// A message that changes the state of a shared object: a monster, a trigger of the level, or an action such as a
/// falling stone.
/// </summary>
internal sealed record ObjectAction(KQ_NetOBJType Kind, long Id, int Sequence, CC_OBJACTION Record)
{
    private const int MaxActionsPerList = 30;

    // The rest of the packet is for the list's own header, element name and count.
    private const int MaxBytesPerList = CSession.MaxSendSize - 64;

    /// <summary>
    /// Reads a message with the new state of a monster, a trigger of the level, or an action such as a falling stone.
    /// Returns null if the record does not match the kind of object.
    /// </summary>
    public static ObjectAction? Read(CPacket packet)
    {
        // The packet begins with the object that it is about.
        CS_OBJACTION.GetObj(packet, out byte kindNumber, out long id, out int sequence);
        var kind = (KQ_NetOBJType)kindNumber;

        // Then follow the type of a record, and the record with the new state.
        short recordType = packet.GetSubData();
        var record = packet.ReadComplete(new CS_OBJACTION(recordType)).sub;
        bool isValid = kind switch
        {
            KQ_NetOBJType.Unit => record is CC_UNIT,
            KQ_NetOBJType.Trigger => record is CC_TRIGGER,
            KQ_NetOBJType.Action => record is CC_ACTION,
            _ => false,
        };
        return isValid ? new ObjectAction(kind, id, sequence, (CC_OBJACTION)record) : null;
    }

    /// <summary>
    /// Packs actions into as few packets as possible, because a client disconnects when more than 200 packets are
    /// waiting.
    /// </summary>
    public static IEnumerable<CPacket> PackIntoLists(IEnumerable<ObjectAction> actions)
    {
        var list = new CS_OBJACTIONLIST();
        int listBytes = 0;
        foreach (var packet in actions.Select(action => action.ToPacket()))
        {
            int packetBytes = packet.GetSize();
            bool isEmpty = list.lstObjAction.Count == 0;
            bool hasSpace = list.lstObjAction.Count < MaxActionsPerList && listBytes + packetBytes <= MaxBytesPerList;
            if (!isEmpty && !hasSpace)
            {
                yield return list.ToPacket();
                list.lstObjAction.Clear();
                listBytes = 0;
            }

            list.lstObjAction.Add(packet);
            listBytes += packetBytes;
        }

        if (listBytes > 0)
            yield return list.ToPacket();
    }

    private CPacket ToPacket()
    {
        var message = new CS_OBJACTION(Record);
        message.SetObj((byte)Kind, Id, Sequence);
        return message.ToPacket();
    }
}
