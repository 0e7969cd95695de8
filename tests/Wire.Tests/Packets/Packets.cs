namespace Orvane.Wire.Tests;

internal static class Packets
{
    /// <summary>Returns a received packet with exactly these bytes.</summary>
    public static CPacket From(ReadOnlySpan<byte> message)
    {
        var packet = new CPacket();
        packet.ExpandIoBuffer(message.Length);
        message.CopyTo(packet.GetBuffer());
        packet.SetSize((ushort)message.Length);
        return packet;
    }

    /// <summary>Returns a received packet with an empty header and these bytes in hexadecimal.</summary>
    public static CPacket WithBody(params string[] fields)
    {
        byte[] header = new byte[CPacket.m_wHeaderSize];
        return From([.. header, .. ParseHex(fields)]);
    }

    /// <summary>Returns a packet that contains a record.</summary>
    public static CPacket Of(object record)
    {
        var packet = new CPacket(1);
        packet.Write(record);
        packet.SetSize();
        return packet;
    }

    /// <summary>Returns the bytes of a record in hexadecimal.</summary>
    public static string BodyOf(object record) => Convert.ToHexString(Of(record).Bytes[CPacket.m_wHeaderSize..]);

    /// <summary>Reads bytes in hexadecimal. They can have spaces between them.</summary>
    public static byte[] ParseHex(params string[] parts) =>
        Convert.FromHexString(string.Concat(parts).Replace(" ", ""));
}
