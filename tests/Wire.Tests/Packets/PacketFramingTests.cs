namespace Orvane.Wire.Tests;

public class PacketFramingTests
{
    [Theory]
    [InlineData(16, 15, CPacket.MessageIncomplete)]
    [InlineData(0, 15, CPacket.MessageIncomplete)]
    [InlineData(16, 16, CPacket.MessageComplete)]
    [InlineData(15, 16, CPacket.MessageInvalid)]
    [InlineData(20481, 16, CPacket.MessageInvalid)]
    [InlineData(20480, 20479, CPacket.MessageIncomplete)]
    [InlineData(20480, 20480, CPacket.MessageComplete)]
    public void A_message_length_is_checked_as_soon_as_the_header_has_arrived(ushort length, int received, int verdict)
    {
        var stream = Stream();
        stream.SetSize(length);
        stream.SetReadBytes(received);
        Assert.Equal(verdict, stream.CheckMessage());
    }

    [Fact]
    public void Messages_of_any_size_are_read_from_a_stream_split_at_any_point()
    {
        var random = new Random(2);
        var messages = Enumerable
            .Range(0, 200)
            .Select(i => Message(random, i % 20 == 7 ? 20480 : random.Next(16, 3000)))
            .ToList();
        byte[] wire = [.. messages.SelectMany(message => message)];
        var stream = Stream();
        List<byte[]> received = [];
        for (int at = 0; at < wire.Length; stream.Flush())
        {
            int count = Math.Min(
                random.Next(1, 9000),
                Math.Min(wire.Length - at, stream.GetBufferSize() - stream.GetReadBytes())
            );
            Assert.True(count > 0, "The receive buffer has no room left.");
            wire.AsSpan(at, count).CopyTo(stream.GetBuffer().AsSpan(stream.GetReadBytes()));
            stream.SetReadBytes(count);
            for (at += count; stream.CheckMessage() == CPacket.MessageComplete; )
            {
                var packet = new CPacket();
                packet.Retrieve(stream);
                received.Add(packet.Bytes.ToArray());
            }
        }

        Assert.Equal(messages.Select(Convert.ToHexString), received.Select(Convert.ToHexString));
    }

    [Fact]
    public void A_packet_buffer_grows_only_when_needed_and_up_to_its_maximum_size()
    {
        var packet = new CPacket(4100);
        Assert.True(packet.CheckPacketSize(495));
        Assert.Equal(512, packet.GetBufferSize());
        Assert.True(packet.CheckPacketSize(496));
        Assert.Equal(1024, packet.GetBufferSize());
        Assert.False(packet.CheckPacketSize(19457));
        Assert.True(packet.CheckPacketSize(19456));
        Assert.Equal(20480, packet.GetBufferSize());
    }

    [Theory]
    [InlineData(16)]
    [InlineData(24)]
    [InlineData(26)]
    public void Scrambling_depends_on_the_message_number_and_detects_every_flipped_bit(int length)
    {
        byte[] plain = Message(new Random(3), length),
            expected = [.. plain];
        plain.AsSpan(2, 8).Clear();
        expected.AsSpan(2, 8).Clear();
        for (int at = 10; at < length; at++)
        {
            bool inTail = at >= length - ((length - 2) % 8);
            expected[2 + ((at - 2) % 8)] ^= plain[at];
            expected[at] ^= inTail
                ? WireSettings.ScrambleByteKeys.Span[11]
                : WireSettings.ScrambleBlockKeys.Span[(3 * 8) + ((at - 2) % 8)];
        }

        var packet = Packets.From(plain);
        Crypt.Encrypt(27, packet);
        Assert.Equal(expected, packet.Bytes.ToArray());
        Assert.True(Crypt.Decrypt(27, packet));
        Assert.Equal(plain, packet.Bytes.ToArray());
        for (int bit = 16; bit < length * 8; bit++)
        {
            var damaged = Packets.From(expected);
            damaged.Bytes[bit / 8] ^= (byte)(1 << (bit % 8));
            Assert.False(Crypt.Decrypt(27, damaged));
        }
    }

    private static CPacket Stream()
    {
        var stream = new CPacket();
        stream.ExpandIoBuffer(CPacket.MaxSize);
        stream.Rewind(0);
        return stream;
    }

    private static byte[] Message(Random random, int length)
    {
        var bytes = new byte[length];
        random.NextBytes(bytes);
        BitConverter.TryWriteBytes(bytes, (ushort)length);
        return bytes;
    }
}
