namespace P6NetCommon;

/// <summary>
/// A message between client and service. Its public fields are written to the packet in the order of their declaration,
/// so that order must never change.
/// </summary>
public abstract class CS_MESSAGE
{
    /// <summary>The id of this kind of message.</summary>
    public CS_PROTOCOL Id => Protocol.MessageId(GetType());

    /// <summary>Sends the message. If the host is not connected, the message is lost without an error.</summary>
    public void Send(CSessionHost host) => host.Send(ToPacket());

    /// <summary>Creates a packet with this message. It can be sent to any number of sessions.</summary>
    public virtual CPacket ToPacket() => Finish(new CPacket((short)Id));

    /// <summary>Writes the fields of this message and the length into a packet.</summary>
    protected CPacket Finish(CPacket packet)
    {
        packet.Write(this);
        packet.SetSize();
        return packet;
    }
}

/// <summary>Data that one player sends to others. It travels inside a <see cref="CS_WRAPPER"/>.</summary>
public abstract class CC_RECORD
{
    /// <summary>The id of this kind of record.</summary>
    public CC_PROTOCOL Id => Protocol.RecordId(GetType());
}

/// <summary>Numbers that client and service must agree on.</summary>
public static class Constants
{
    /// <summary>The version of the messages. The room server refuses clients that log in with another one.</summary>
    public const int CS_VERSION = 552;
}
