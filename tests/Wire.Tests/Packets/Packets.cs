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

    public static CPacket WithBody(string hex) =>
        From([.. new byte[CPacket.m_wHeaderSize], .. Convert.FromHexString(hex.Replace(" ", ""))]);

    public static CPacket Of(object record)
    {
        var packet = new CPacket(1);
        packet.Write(record);
        packet.SetSize();
        return packet;
    }

    public static string BodyOf(object record) => Convert.ToHexString(Of(record).Bytes[CPacket.m_wHeaderSize..]);
}
