namespace Orvane.Service;

/// <summary>The new state of one shared object, with the object's address.</summary>
internal sealed record ObjectAction(KQ_NetOBJType Kind, long Id, int Sequence, CC_OBJACTION Record)
{
    private const int MostInOneMessage = 30;

    // Leaves room for the list's own header, element name and count.
    private const int MostBytesInOneMessage = CSession.MaxSendSize - 64;

    /// <summary>
    /// None unless the packet is an object action whose record suits the kind of object that it names.
    /// </summary>
    public static ObjectAction? Read(CPacket packet)
    {
        CS_OBJACTION.GetObj(packet, out byte kind, out long id, out int sequence);
        var record = packet.ReadWhole(new CS_OBJACTION(packet.GetSubData())).sub;
        return
            ((KQ_NetOBJType)kind, record)
                is
                    (KQ_NetOBJType.Unit, CC_UNIT)
                    or
                    (KQ_NetOBJType.Trigger, CC_TRIGGER)
                    or
                    (KQ_NetOBJType.Action, CC_ACTION)
            ? new ObjectAction((KQ_NetOBJType)kind, id, sequence, (CC_OBJACTION)record)
            : null;
    }

    /// <summary>Few messages, because a client that has more than 200 waiting gives up.</summary>
    public static IEnumerable<CPacket> InBatches(IEnumerable<ObjectAction> actions)
    {
        var batch = new CS_OBJACTIONLIST();
        int bytes = 0;
        foreach (var packet in actions.Select(action => action.ToPacket()))
        {
            if (
                batch.lstObjAction.Count == MostInOneMessage
                || (bytes > 0 && bytes + packet.GetSize() > MostBytesInOneMessage)
            )
            {
                yield return batch.ToPacket();
                batch.lstObjAction.Clear();
                bytes = 0;
            }

            batch.lstObjAction.Add(packet);
            bytes += packet.GetSize();
        }

        if (bytes > 0)
            yield return batch.ToPacket();
    }

    private CPacket ToPacket()
    {
        var wrapper = new CS_OBJACTION(Record);
        wrapper.SetObj((byte)Kind, Id, Sequence);
        return wrapper.ToPacket();
    }
}
