using System.Buffers.Binary;
using System.IO.Compression;

namespace Orvane.Service;

/// <summary>
/// Puts a file into the gzip format without compressing it, because patch files are compressed already. So the size of
/// the result is known in advance, and the download begins at once. A client gives up on a download that takes seconds
/// to begin.
/// </summary>
internal static class StoredGzip
{
    private const int MaxBlockSize = ushort.MaxValue;

    // Each block begins with a byte that marks the last block, its length, and the complement of its length.
    private const int BlockHeaderSize = 5;

    // The checksum and the length of the file.
    private const int TrailerSize = 8;

    private static readonly byte[] GzipHeader = [0x1F, 0x8B, 8, 0, 0, 0, 0, 0, 0, 0xFF];

    /// <summary>
    /// Returns the size of the result and its pieces. Each piece is only valid until the next one is requested, because
    /// they use the same memory.
    /// </summary>
    public static (long Size, IEnumerable<ReadOnlyMemory<byte>> Pieces) Pack(string file)
    {
        long fileSize = new FileInfo(file).Length;

        // An empty file has one empty block.
        long blockCount = Math.Max(1, (fileSize + MaxBlockSize - 1) / MaxBlockSize);
        long packedSize = GzipHeader.Length + fileSize + BlockHeaderSize * blockCount + TrailerSize;
        return (packedSize, CreatePieces(file));
    }

    /// <summary>
    /// Creates a gzip file without compression: a header, the content in blocks, and a trailer with the checksum. All
    /// blocks use the same memory, so each is only valid until the next one is requested.
    /// </summary>
    private static IEnumerable<ReadOnlyMemory<byte>> CreatePieces(string file)
    {
        yield return GzipHeader;

        using var trailer = new Trailer();
        using var source = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.Read, bufferSize: 0);
        var block = new byte[BlockHeaderSize + MaxBlockSize];
        bool isLastBlock;
        do
        {
            int count = source.ReadAtLeast(block.AsSpan(BlockHeaderSize), MaxBlockSize, throwOnEndOfStream: false);

            // The position shows the end of the file. The size of the block does not, because the last one can be full.
            isLastBlock = source.Position >= source.Length;
            WriteBlockHeader(block, count, isLastBlock);

            // The client gets each block at once, before the checksum is computed.
            yield return block.AsMemory(0, BlockHeaderSize + count);
            trailer.Add(block.AsSpan(BlockHeaderSize, count));
        } while (!isLastBlock);

        yield return trailer.Complete();
    }

    /// <summary>
    /// Writes the five bytes before a block: whether it is the last one, and its length twice, the second time
    /// inverted.
    /// </summary>
    private static void WriteBlockHeader(byte[] block, int count, bool isLastBlock)
    {
        block[0] = isLastBlock ? (byte)1 : (byte)0;
        BinaryPrimitives.WriteUInt16LittleEndian(block.AsSpan(1), (ushort)count);
        BinaryPrimitives.WriteUInt16LittleEndian(block.AsSpan(3), (ushort)~count);
    }

    /// <summary>
    /// Computes the trailer of a gzip file. .NET has no public method for its checksum. But a GZipStream ends with the
    /// same trailer, and without compression it is as fast as copying the file.
    /// </summary>
    private sealed class Trailer : IDisposable
    {
        private readonly MemoryStream output = new();
        private readonly GZipStream gzip;

        public Trailer() => gzip = new GZipStream(output, CompressionLevel.NoCompression, leaveOpen: true);

        public void Add(ReadOnlySpan<byte> content)
        {
            // Only the trailer is needed, so the output so far is thrown away.
            output.SetLength(0);
            gzip.Write(content);
        }

        public ReadOnlyMemory<byte> Complete()
        {
            // This writes the trailer. For an empty file, the GZipStream writes nothing, and the correct trailer is all
            // zeros.
            gzip.Dispose();
            output.SetLength(Math.Max(output.Length, TrailerSize));
            return output.ToArray().AsMemory(^TrailerSize..);
        }

        public void Dispose()
        {
            gzip.Dispose();
            output.Dispose();
        }
    }
}
