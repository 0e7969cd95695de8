namespace Orvane.Wire.Tests;

/// <summary>
/// Tests how messages are found in a stream of bytes, and how they are scrambled. The first two bytes of a message are
/// its length, and the next eight are its check value.
/// </summary>
public class PacketFramingTests
{
    private const int HeaderSize = 16;
    private const int MaxSize = 20480;
    private const int CheckValueAt = 2;
    private const int CheckValueSize = 8;

    /// <summary>A message begins with its length. The shortest has only a header.</summary>
    [Theory]
    [InlineData(HeaderSize, HeaderSize)]
    [InlineData(MaxSize, MaxSize)]
    public void A_message_is_complete_if_as_many_bytes_have_arrived_as_it_says(ushort length, int received) =>
        Assert.Equal(CPacket.MessageComplete, CheckMessage(length, received));

    [Theory]
    [InlineData(MaxSize, MaxSize - 1)]
    [InlineData(HeaderSize, HeaderSize - 1)]
    [InlineData(0, HeaderSize - 1)] // The length counts only when the whole header has arrived.
    public void A_message_is_incomplete_until_all_its_bytes_have_arrived(ushort length, int received) =>
        Assert.Equal(CPacket.MessageIncomplete, CheckMessage(length, received));

    /// <summary>These lengths are one byte too short and one byte too long.</summary>
    [Theory]
    [InlineData(HeaderSize - 1)]
    [InlineData(MaxSize + 1)]
    public void A_message_with_an_impossible_length_is_refused_as_soon_as_its_header_has_arrived(ushort length) =>
        Assert.Equal(CPacket.MessageInvalid, CheckMessage(length, received: HeaderSize));

    [Fact]
    public void Messages_of_any_size_are_read_from_a_stream_that_arrives_in_pieces_of_any_size()
    {
        var random = new Random(2);
        var sentMessages = new List<byte[]>();
        for (int i = 0; i < 200; i++)
        {
            bool isLongest = i % 20 == 7;
            sentMessages.Add(CreateMessage(random, isLongest ? MaxSize : random.Next(HeaderSize, 3000)));
        }

        byte[] stream = [.. sentMessages.SelectMany(message => message)];
        var buffer = CreateReceiveBuffer();
        var receivedMessages = new List<byte[]>();
        int position = 0;
        // Receive the stream piece by piece.
        while (position < stream.Length)
        {
            int freeSpace = buffer.GetBufferSize() - buffer.GetReadBytes();
            Assert.True(freeSpace > 0, "The receive buffer is full.");
            int pieceLength = Math.Min(random.Next(1, 9000), Math.Min(stream.Length - position, freeSpace));
            var piece = stream.AsSpan(position, pieceLength);
            piece.CopyTo(buffer.GetBuffer().AsSpan(buffer.GetReadBytes()));
            buffer.SetReadBytes(pieceLength);
            position += pieceLength;

            // Take all messages out of the buffer that are complete by now.
            while (buffer.CheckMessage() == CPacket.MessageComplete)
            {
                var packet = new CPacket();
                packet.Retrieve(buffer);
                receivedMessages.Add(packet.Bytes.ToArray());
            }

            // Make room for the next piece.
            buffer.Flush();
        }

        Assert.Equal(sentMessages, receivedMessages);
    }

    [Fact]
    public void The_buffer_of_a_packet_grows_only_if_the_next_bytes_do_not_fit()
    {
        // An empty packet has a buffer of 512 bytes, of which the header needs 16. So 496 bytes are free, but one of
        // them must always stay free.
        var packet = new CPacket(wID: 4100);

        Assert.True(packet.CheckPacketSize(495));
        Assert.Equal(512, packet.GetBufferSize());

        // One byte more does not fit, so the buffer becomes twice as large.
        Assert.True(packet.CheckPacketSize(496));
        Assert.Equal(1024, packet.GetBufferSize());
    }

    [Fact]
    public void The_buffer_of_a_packet_grows_only_up_to_the_maximum_size()
    {
        var packet = new CPacket(wID: 4100);
        int freeSpace = MaxSize - packet.GetBufferSize();

        // One byte too many does not fit, so the buffer stays as small as it was.
        Assert.False(packet.CheckPacketSize(freeSpace + 1));
        Assert.Equal(512, packet.GetBufferSize());

        Assert.True(packet.CheckPacketSize(freeSpace));
        Assert.Equal(MaxSize, packet.GetBufferSize());
    }

    /// <summary>Programs of other versions scramble their messages in the same way.</summary>
    [Theory]
    // The blocks of eight bytes begin after the length. So only the message of 26 bytes ends with a complete block.
    [InlineData(HeaderSize)]
    [InlineData(24)]
    [InlineData(26)]
    public void A_message_is_scrambled_with_the_keys_of_its_number(int length)
    {
        // There are eight keys for blocks of eight bytes, and sixteen for the bytes after the last complete block.
        const int MessageNumber = 27;
        var blockKey = WireSettings.ScrambleBlockKeys.Span.Slice(MessageNumber % 8 * 8, 8);
        byte byteKey = WireSettings.ScrambleByteKeys.Span[MessageNumber % 16];
        byte[] message = CreateMessageWithoutCheckValue(length);
        byte[] expected = [.. message];
        int firstByteAfterBlocks = length - (length - CheckValueAt) % 8;
        // The check value combines all original bytes after it. The keys then change these bytes, but not the check
        // value.
        for (int i = CheckValueAt + CheckValueSize; i < length; i++)
        {
            int placeInBlock = (i - CheckValueAt) % 8;
            expected[CheckValueAt + placeInBlock] ^= message[i];
            expected[i] ^= i < firstByteAfterBlocks ? blockKey[placeInBlock] : byteKey;
        }

        var packet = Packets.From(message);
        Crypt.Encrypt(MessageNumber, packet);

        Assert.Equal(expected, packet.Bytes.ToArray());
    }

    [Theory]
    // The blocks of eight bytes begin after the length. So only the message of 26 bytes ends with a complete block.
    [InlineData(HeaderSize)]
    [InlineData(24)]
    [InlineData(26)]
    public void A_scrambled_message_can_be_restored_unless_a_single_bit_has_changed(int length)
    {
        const uint MessageNumber = 27;
        byte[] message = CreateMessageWithoutCheckValue(length);
        var packet = Packets.From(message);
        Crypt.Encrypt(MessageNumber, packet);
        byte[] scrambled = packet.Bytes.ToArray();

        Assert.True(Crypt.Decrypt(MessageNumber, packet));
        Assert.Equal(message, packet.Bytes.ToArray());

        // The length at the beginning is not protected.
        for (int bit = CheckValueAt * 8; bit < length * 8; bit++)
        {
            var damaged = Packets.From(scrambled);
            damaged.Bytes[bit / 8] ^= (byte)(1 << (bit % 8));
            Assert.False(Crypt.Decrypt(MessageNumber, damaged));
        }
    }

    /// <summary>
    /// Returns what a session finds out about a message that claims to have a length, after some bytes have arrived.
    /// </summary>
    private static int CheckMessage(ushort length, int received)
    {
        var buffer = CreateReceiveBuffer();
        buffer.SetSize(length);
        buffer.SetReadBytes(received);
        return buffer.CheckMessage();
    }

    private static CPacket CreateReceiveBuffer()
    {
        var buffer = new CPacket();
        buffer.ExpandIoBuffer(CPacket.MaxSize);
        buffer.Rewind(0);
        return buffer;
    }

    /// <summary>Returns a message with random bytes after its length.</summary>
    private static byte[] CreateMessage(Random random, int length)
    {
        var bytes = new byte[length];
        random.NextBytes(bytes);
        BitConverter.TryWriteBytes(bytes, (ushort)length);
        return bytes;
    }

    private static byte[] CreateMessageWithoutCheckValue(int length)
    {
        byte[] message = CreateMessage(new Random(3), length);
        message.AsSpan(CheckValueAt, CheckValueSize).Clear();
        return message;
    }
}
