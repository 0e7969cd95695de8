using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using ICSharpCode.SharpZipLib;
using ICSharpCode.SharpZipLib.BZip2;

namespace Orvane.Wire;

/// <summary>
/// Converts documents to the bytes of data files and back. A document is written in <see cref="TagForm"/>, packed with
/// BZip2, written as base64 text and then encrypted. Any thread may call this.
/// </summary>
public static class DataFile
{
    // The block size of BZip2, in steps of 100,000 bytes. The fourth byte of the packed data says it as a digit.
    private const int BlockSize = 9;
    private const int BlockSizeAt = 3;

    // Documents up to this number of bytes fit into one block of the smallest size.
    private const int MaxSizeForSmallestBlock = 64_000;

    // PERF: keeps the unpacked content of the last file for each pass phrase. Unpacking is slow and needs almost five
    // megabytes even for a small file, and the same files are often read again: a stage when the player repeats it, and
    // the configuration before each change.
    private static readonly ConcurrentDictionary<string, (byte[] Hash, byte[] Tags)> LastUnpacked = new();

    /// <summary>Returns the pass phrase for a file, which can depend on its name.</summary>
    /// <param name="location">A path or a web address.</param>
    public static string PassPhraseOf(string location)
    {
        var fileName = location[(location.LastIndexOfAny(['/', '\\']) + 1)..];
        return WireSettings.DataPassPhrase.Replace("{file}", fileName);
    }

    public static byte[] Encode(JsonNode document, string passPhrase)
    {
        var tags = TagForm.Write(document);
        var packed = Encoding.ASCII.GetBytes(Convert.ToBase64String(Pack(tags)));
        return Encryptor.EncryptByteToByte(packed, passPhrase);
    }

    /// <summary>Restores a document from the bytes of a data file.</summary>
    /// <exception cref="InvalidDataException">The bytes are damaged, or the pass phrase is wrong.</exception>
    public static JsonNode Decode(byte[] bytes, string passPhrase)
    {
        var hash = SHA256.HashData(bytes);
        var isUnpacked = LastUnpacked.TryGetValue(passPhrase, out var last) && last.Hash.AsSpan().SequenceEqual(hash);
        if (isUnpacked)
            return TagForm.Read(last.Tags);

        try
        {
            var base64 = Encoding.ASCII.GetString(Encryptor.DecryptByteToByte(bytes, passPhrase));
            var packed = Convert.FromBase64String(base64);
            using var tags = new MemoryStream();
            BZip2.Decompress(new MemoryStream(packed), tags, isStreamOwner: false);
            var document = TagForm.Read(tags.GetBuffer().AsSpan(0, (int)tags.Length));
            LastUnpacked[passPhrase] = (hash, tags.ToArray());
            return document;
        }
        catch (Exception failure)
            when (failure
                    is CryptographicException
                        or FormatException
                        or SharpZipBaseException
                        or IOException
                        or IndexOutOfRangeException
            )
        {
            // Each step fails in another way if the bytes are damaged.
            throw new InvalidDataException(
                $"The data file is damaged or was written under another name: {failure.Message}",
                failure
            );
        }
    }

    /// <summary>Packs a document with BZip2.</summary>
    private static byte[] Pack(byte[] tags)
    {
        // PERF: each step of block size costs more than a megabyte of memory while packing. If the document fits into
        // one small block, the result is the same for all block sizes, except for the digit in the header.
        var sufficientBlockSize = tags.Length <= MaxSizeForSmallestBlock ? 1 : BlockSize;
        using var packed = new MemoryStream();
        using (var packer = new BZip2OutputStream(packed, sufficientBlockSize) { IsStreamOwner = false })
            packer.Write(tags);

        packed.GetBuffer()[BlockSizeAt] = '0' + BlockSize;
        return packed.ToArray();
    }
}
