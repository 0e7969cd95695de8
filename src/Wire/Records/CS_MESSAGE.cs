namespace P6NetCommon;

/// <summary>
/// A message between client and server. Its public fields, in declaration order, are its bytes on the wire.
/// </summary>
public abstract class CS_MESSAGE
{
    public CS_PROTOCOL Id => Protocol.MessageId(GetType());

    /// <summary>Reports nothing: a message that the session cannot take is dropped.</summary>
    public void Send(CSessionHost host) => host.Send(ToPacket());

    /// <summary>The finished packet, which may be given to any number of sessions.</summary>
    public virtual CPacket ToPacket() => Finish(new CPacket((short)Id));

    protected CPacket Finish(CPacket packet)
    {
        packet.Write(this);
        packet.SetSize();
        return packet;
    }
}

/// <summary>A record that one player sends to others, inside a wrapper message.</summary>
public abstract class CC_RECORD
{
    public CC_PROTOCOL Id => Protocol.RecordId(GetType());
}

public static class Constants
{
    /// <summary>The protocol version that a login carries.</summary>
    public const int CS_VERSION = 552;
}
