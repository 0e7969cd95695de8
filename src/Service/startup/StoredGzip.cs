using System.Buffers.Binary;
using System.IO.Compression;

namespace Orvane.Service;

/// <summary>
/// A file in gzip's form but not squeezed, since it is packed already. Its size is known and its first bytes can leave
/// at once, which matters because a client gives up on a download that takes seconds to begin.
/// </summary>
internal static class StoredGzip
{
    private const int LargestBlock = ushort.MaxValue;
    private const int BlockHead = 5;
    private const int TailSize = 8;

    private static readonly byte[] Head = [0x1F, 0x8B, 8, 0, 0, 0, 0, 0, 0, 0xFF];

    /// <summary>Each piece is good until the next one is asked for.</summary>
    public static (long Size, IEnumerable<ReadOnlyMemory<byte>> Pieces) Of(string file)
    {
        long length = new FileInfo(file).Length;
        long blocks = Math.Max(1, (length + LargestBlock - 1) / LargestBlock);
        return (Head.Length + length + BlockHead * blocks + TailSize, Pack(file));
    }

    private static IEnumerable<ReadOnlyMemory<byte>> Pack(string file)
    {
        yield return Head;

        // The framework tells the checksum of the tail only by packing, which costs no more than a copy here.
        using var tail = new MemoryStream();
        using (var summing = new GZipStream(tail, CompressionLevel.NoCompression, leaveOpen: true))
        {
            using var source = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.Read, bufferSize: 0);
            var block = new byte[BlockHead + LargestBlock];
            do
            {
                int count = source.ReadAtLeast(block.AsSpan(BlockHead), LargestBlock, throwOnEndOfStream: false);
                block[0] = source.Position < source.Length ? (byte)0 : (byte)1;
                BinaryPrimitives.WriteUInt16LittleEndian(block.AsSpan(1), (ushort)count);
                BinaryPrimitives.WriteUInt16LittleEndian(block.AsSpan(3), (ushort)~count);
                yield return block.AsMemory(0, BlockHead + count);
                tail.SetLength(0);
                summing.Write(block, BlockHead, count);
            } while (block[0] == 0);
        }

        // Of an empty file it says nothing at all, and all of the tail is zero.
        tail.SetLength(Math.Max(tail.Length, TailSize));
        yield return tail.ToArray().AsMemory(^TailSize..);
    }
}
