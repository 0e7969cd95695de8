using System.Buffers.Binary;

namespace P6NetLib;

/// <summary>
/// Scrambles messages between client and service. The keys change with each message of a connection, and a check value
/// shows whether a message has arrived unchanged.
/// </summary>
public static class Crypt
{
    private const int nCheckSize = 8;
    private const int CheckAt = 2;

    // Keys for blocks of eight bytes.
    private static readonly long[] nKey =
    [
        .. WireSettings
            .ScrambleBlockKeys.ToArray()
            .Chunk(nCheckSize)
            .Select(key => BinaryPrimitives.ReadInt64LittleEndian(key)),
    ];

    // Keys for the last bytes of a message, which do not fill a block.
    private static readonly byte[] bKey = WireSettings.ScrambleByteKeys.ToArray();

    public static void Encrypt(uint nNumber, CPacket packet) => Encrypt(nNumber, packet.Bytes);

    /// <summary>Scrambles a message in place and writes its check value.</summary>
    /// <param name="nNumber">Number of messages that the connection has sent before.</param>
    /// <param name="message">The whole message. Its check value must be 0.</param>
    public static void Encrypt(uint nNumber, Span<byte> message)
    {
        var checkValue = ComputeCheckValue(message[CheckAt..]);
        ApplyKeys(nNumber, message[(CheckAt + nCheckSize)..]);
        BinaryPrimitives.WriteInt64LittleEndian(message[CheckAt..], checkValue);
    }

    /// <summary>Restores a scrambled message in place. Returns false if it has changed on the way.</summary>
    public static bool Decrypt(uint nNumber, CPacket packet)
    {
        var message = packet.Bytes;
        var checkValue = BinaryPrimitives.ReadInt64LittleEndian(message[CheckAt..]);
        message.Slice(CheckAt, nCheckSize).Clear();
        ApplyKeys(nNumber, message[(CheckAt + nCheckSize)..]);
        return checkValue == ComputeCheckValue(message[CheckAt..]);
    }

    /// <summary>Combines all blocks of eight bytes with XOR. Missing bytes of the last block count as 0.</summary>
    private static long ComputeCheckValue(ReadOnlySpan<byte> bytes)
    {
        const int bitsPerByte = 8;

        long checkValue = 0;
        while (bytes.Length >= nCheckSize)
        {
            checkValue ^= BinaryPrimitives.ReadInt64LittleEndian(bytes);
            bytes = bytes[nCheckSize..];
        }

        for (var i = 0; i < bytes.Length; i++)
            checkValue ^= (long)bytes[i] << (bitsPerByte * i);

        return checkValue;
    }

    /// <summary>
    /// Combines the bytes with the keys of the message number. Because this uses XOR, a second call restores the bytes.
    /// </summary>
    private static void ApplyKeys(uint number, Span<byte> bytes)
    {
        var blockKey = nKey[number % nKey.Length];
        var byteKey = bKey[number % bKey.Length];
        while (bytes.Length >= nCheckSize)
        {
            var block = BinaryPrimitives.ReadInt64LittleEndian(bytes);
            BinaryPrimitives.WriteInt64LittleEndian(bytes, block ^ blockKey);
            bytes = bytes[nCheckSize..];
        }

        foreach (ref var lastByte in bytes)
            lastByte ^= byteKey;
    }
}
