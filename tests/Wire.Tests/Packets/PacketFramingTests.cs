namespace Orvane.Wire.Tests;

/// <summary>
/// Tests how messages are found in a stream of bytes, and how they are scrambled. The first two bytes of a message are
/// its length, and the next eight are its check value.
/// </summary>
public class PacketFramingTests
{
    private const int HeaderSize = 16;
    private const int MaxSize = 20480;

    // The length of a message is not scrambled. The check value follows it, and then the scrambled bytes.
    private const int CheckValueAt = 2;
    private const int ScrambledFrom = 10;
    private const int BlockSize = 8;

    /// <summary>A message begins with its own length. It has at least a header.</summary>
    [Theory]
    [InlineData(HeaderSize)]
    [InlineData(MaxSize)]
    public void A_message_is_complete_when_all_its_bytes_have_arrived(ushort length) =>
        Assert.Equal(CPacket.MessageComplete, CheckMessage(length, received: length));

    [Theory]
    [InlineData(HeaderSize)]
    [InlineData(MaxSize)]
    public void A_message_is_incomplete_while_its_last_byte_is_missing(ushort length) =>
        Assert.Equal(CPacket.MessageIncomplete, CheckMessage(length, received: length - 1));

    /// <summary>
    /// A length of 0 is impossible, because a message has at least a header. But as long as a part of the header is
    /// missing, its length may be incomplete, too.
    /// </summary>
    [Fact]
    public void An_impossible_length_is_ignored_until_the_whole_header_has_arrived() =>
        Assert.Equal(CPacket.MessageIncomplete, CheckMessage(length: 0, received: HeaderSize - 1));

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
            // Every twentieth message is as long as possible.
            bool isLongest = i % 20 == 7;
            sentMessages.Add(CreateMessage(random, isLongest ? MaxSize : random.Next(HeaderSize, 3000)));
        }

        // Receive the stream piece by piece. After each piece, take the messages that are complete.
        byte[] stream = [.. sentMessages.SelectMany(message => message)];
        var buffer = CreateReceiveBuffer();
        var receivedMessages = new List<byte[]>();
        int receivedBytes = 0;
        while (receivedBytes < stream.Length)
        {
            receivedBytes += ReceivePiece(buffer, stream.AsSpan(receivedBytes), maxLength: random.Next(1, 9000));
            receivedMessages.AddRange(TakeCompleteMessages(buffer));
        }

        Assert.Equal(sentMessages, receivedMessages);
    }

    /// <summary>CheckPacketSize makes room for more bytes after the header.</summary>
    [Fact]
    public void The_buffer_of_a_packet_grows_only_if_the_next_bytes_do_not_fit()
    {
        // At first, the buffer has 512 bytes. One of them always stays free.
        const int FreeBytes = 512 - HeaderSize - 1;
        var packet = new CPacket();

        Assert.True(packet.CheckPacketSize(FreeBytes));
        Assert.Equal(512, packet.GetBufferSize());

        Assert.True(packet.CheckPacketSize(FreeBytes + 1));
        Assert.Equal(1024, packet.GetBufferSize());
    }

    /// <summary>CheckPacketSize makes room for more bytes, or returns false if the packet would be too large.</summary>
    [Fact]
    public void The_buffer_of_a_packet_grows_only_up_to_the_maximum_size()
    {
        var packet = new CPacket();
        // The buffer grows by all new bytes, even if some of them would still fit.
        int largestGrowth = MaxSize - packet.GetBufferSize();

        Assert.False(packet.CheckPacketSize(largestGrowth + 1));
        Assert.Equal(512, packet.GetBufferSize());

        Assert.True(packet.CheckPacketSize(largestGrowth));
        Assert.Equal(MaxSize, packet.GetBufferSize());
    }

    /// <summary>
    /// Scrambling combines each byte with a byte of a key (XOR). Complete blocks of eight bytes have a key of eight
    /// bytes. The remaining bytes have a key of one byte.
    /// </summary>
    [Theory]
    [InlineData(6)] // No complete block.
    [InlineData(14)] // One complete block, and six more bytes.
    [InlineData(16)] // Two complete blocks.
    public void A_message_is_scrambled_with_the_keys_of_its_number(int scrambledLength)
    {
        const int MessageNumber = 27;
        // The number of a message selects one of 8 block keys, and one of 16 byte keys.
        byte[] blockKey = WireSettings.ScrambleBlockKeys.ToArray().Chunk(BlockSize).ElementAt(MessageNumber % 8);
        byte byteKey = WireSettings.ScrambleByteKeys.Span[MessageNumber % 16];
        byte[] message = CreateMessageWithoutCheckValue(scrambledLength);

        byte[] scrambled = Scramble(MessageNumber, message);

        byte[] expected = message[ScrambledFrom..];
        int bytesInCompleteBlocks = expected.Length - expected.Length % BlockSize;
        for (int i = 0; i < expected.Length; i++)
            expected[i] ^= i < bytesInCompleteBlocks ? blockKey[i % BlockSize] : byteKey;

        Assert.Equal(expected, scrambled[ScrambledFrom..]);
        // The receiver needs the length before it can restore the message.
        Assert.Equal(message[..CheckValueAt], scrambled[..CheckValueAt]);
    }

    /// <summary>The check value shows the receiver whether the message has changed on the way.</summary>
    [Theory]
    [InlineData(6)] // No complete block of eight bytes.
    [InlineData(14)] // One complete block, and six more bytes.
    [InlineData(16)] // Two complete blocks.
    public void The_check_value_of_a_message_is_the_XOR_of_all_its_blocks(int scrambledLength)
    {
        byte[] message = CreateMessageWithoutCheckValue(scrambledLength);

        byte[] scrambled = Scramble(messageNumber: 27, message);

        byte[] expected = new byte[BlockSize];
        foreach (byte[] block in message[ScrambledFrom..].Chunk(BlockSize))
        {
            for (int i = 0; i < block.Length; i++)
                expected[i] ^= block[i];
        }

        Assert.Equal(expected, scrambled[CheckValueAt..ScrambledFrom]);
    }

    [Theory]
    [InlineData(6)] // No complete block of eight bytes.
    [InlineData(14)] // One complete block, and six more bytes.
    [InlineData(16)] // Two complete blocks.
    public void A_scrambled_message_can_be_restored(int scrambledLength)
    {
        const int MessageNumber = 27;
        byte[] message = CreateMessageWithoutCheckValue(scrambledLength);
        var packet = Packets.From(Scramble(MessageNumber, message));

        Assert.True(Crypt.Decrypt(MessageNumber, packet));

        Assert.Equal(message, packet.Bytes.ToArray());
    }

    [Theory]
    [InlineData(6)] // No complete block of eight bytes.
    [InlineData(14)] // One complete block, and six more bytes.
    [InlineData(16)] // Two complete blocks.
    public void A_scrambled_message_is_refused_if_a_single_bit_has_changed(int scrambledLength)
    {
        const int MessageNumber = 27;
        byte[] scrambled = Scramble(MessageNumber, CreateMessageWithoutCheckValue(scrambledLength));

        // The length at the beginning is not protected.
        for (int i = CheckValueAt; i < scrambled.Length; i++)
        {
            for (int bit = 0; bit < 8; bit++)
            {
                var damaged = Packets.From(scrambled);
                damaged.Bytes[i] ^= (byte)(1 << bit);
                Assert.False(Crypt.Decrypt(MessageNumber, damaged));
            }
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

    /// <summary>Receives the next bytes of a stream, as many as fit into the buffer. Returns their number.</summary>
    private static int ReceivePiece(CPacket buffer, ReadOnlySpan<byte> stream, int maxLength)
    {
        var freeSpace = buffer.GetBuffer().AsSpan(buffer.GetReadBytes());
        Assert.False(freeSpace.IsEmpty, "The receive buffer is full.");
        int length = Math.Min(maxLength, Math.Min(stream.Length, freeSpace.Length));
        stream[..length].CopyTo(freeSpace);
        buffer.SetReadBytes(length);
        return length;
    }

    private static List<byte[]> TakeCompleteMessages(CPacket buffer)
    {
        var messages = new List<byte[]>();
        while (buffer.CheckMessage() == CPacket.MessageComplete)
        {
            var packet = new CPacket();
            packet.Retrieve(buffer);
            messages.Add(packet.Bytes.ToArray());
        }

        // Make room for the next piece.
        buffer.Flush();
        return messages;
    }

    private static byte[] Scramble(uint messageNumber, byte[] message)
    {
        var packet = Packets.From(message);
        Crypt.Encrypt(messageNumber, packet);
        return packet.Bytes.ToArray();
    }

    /// <summary>Returns a message with random bytes after its length.</summary>
    private static byte[] CreateMessage(Random random, int length)
    {
        var bytes = new byte[length];
        random.NextBytes(bytes);
        BitConverter.TryWriteBytes(bytes, (ushort)length);
        return bytes;
    }

    /// <summary>Returns a message with this number of random bytes after its check value, which is 0.</summary>
    private static byte[] CreateMessageWithoutCheckValue(int scrambledLength)
    {
        byte[] message = CreateMessage(new Random(3), ScrambledFrom + scrambledLength);
        message.AsSpan(CheckValueAt..ScrambledFrom).Clear();
        return message;
    }
}
