using System.Buffers.Binary;

namespace P6NetLib;

/// <summary>
/// Scrambles a message with keys chosen by its number in the connection, and guards it with a check value.
/// </summary>
public static class Crypt
{
    private const int nCheckSize = 8;
    private const int CheckAt = 2;

    private static readonly long[] nKey =
    [
        .. WireSettings
            .ScrambleBlockKeys.ToArray()
            .Chunk(nCheckSize)
            .Select(key => BinaryPrimitives.ReadInt64LittleEndian(key)),
    ];

    private static readonly byte[] bKey = WireSettings.ScrambleByteKeys.ToArray();

    public static void Encrypt(uint nNumber, CPacket packet) => Encrypt(nNumber, packet.Bytes);

    public static void Encrypt(uint nNumber, Span<byte> message)
    {
        var check = Fold(message[CheckAt..]);
        Mask(nNumber, message[(CheckAt + nCheckSize)..]);
        BinaryPrimitives.WriteInt64LittleEndian(message[CheckAt..], check);
    }

    /// <summary>Restores the message and answers whether it is intact.</summary>
    public static bool Decrypt(uint nNumber, CPacket packet)
    {
        var message = packet.Bytes;
        var check = BinaryPrimitives.ReadInt64LittleEndian(message[CheckAt..]);
        message.Slice(CheckAt, nCheckSize).Clear();
        Mask(nNumber, message[(CheckAt + nCheckSize)..]);
        return check == Fold(message[CheckAt..]);
    }

    private static long Fold(ReadOnlySpan<byte> bytes)
    {
        long check = 0;
        for (; bytes.Length >= nCheckSize; bytes = bytes[nCheckSize..])
            check ^= BinaryPrimitives.ReadInt64LittleEndian(bytes);

        for (var i = 0; i < bytes.Length; i++)
            check ^= (long)bytes[i] << (8 * i);

        return check;
    }

    private static void Mask(uint number, Span<byte> bytes)
    {
        var blockKey = nKey[number % nKey.Length];
        var byteKey = bKey[number % bKey.Length];
        for (; bytes.Length >= nCheckSize; bytes = bytes[nCheckSize..])
            BinaryPrimitives.WriteInt64LittleEndian(bytes, BinaryPrimitives.ReadInt64LittleEndian(bytes) ^ blockKey);

        foreach (ref var tail in bytes)
            tail ^= byteKey;
    }
}
