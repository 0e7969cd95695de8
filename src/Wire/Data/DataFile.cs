using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using ICSharpCode.SharpZipLib;
using ICSharpCode.SharpZipLib.BZip2;

namespace Orvane.Wire;

/// <summary>
/// The layers of a data file, from the inside: tag form, BZip2, base64, AES. Safe to call from any thread.
/// </summary>
public static class DataFile
{
    private const int BlockSize = 9;
    private const int BlockSizeAt = 3;
    private const int FitsSmallestBlock = 64_000;

    // PERF: unpacking takes ten times as long as making the document, and almost five megabytes however small the file
    // is. A stage that is played again, a configuration before each of its changes and games that share a process ask
    // for the same bytes as the last time.
    private static readonly ConcurrentDictionary<string, (byte[] Hash, byte[] Tags)> Unpacked = new();

    /// <summary>The pass phrase of the file at a path or address.</summary>
    public static string PassPhraseOf(string location) =>
        WireSettings.DataPassPhrase.Replace("{file}", location[(location.LastIndexOfAny(['/', '\\']) + 1)..]);

    public static byte[] Encode(JsonNode document, string passPhrase)
    {
        // PERF: the packer takes over a megabyte for each step of block size. What fits into one small block is packed
        // to the same bytes at any size, but for the size's digit in the header.
        var tags = TagForm.Write(document);
        using var packed = new MemoryStream();
        using (
            var packer = new BZip2OutputStream(packed, tags.Length <= FitsSmallestBlock ? 1 : BlockSize)
            {
                IsStreamOwner = false,
            }
        )
        {
            packer.Write(tags);
        }

        packed.GetBuffer()[BlockSizeAt] = '0' + BlockSize;
        return Encryptor.EncryptByteToByte(
            Encoding.ASCII.GetBytes(Convert.ToBase64String(packed.ToArray())),
            passPhrase
        );
    }

    /// <exception cref="InvalidDataException">The bytes are damaged or belong to another pass phrase.</exception>
    public static JsonNode Decode(byte[] bytes, string passPhrase)
    {
        var hash = SHA256.HashData(bytes);
        if (Unpacked.TryGetValue(passPhrase, out var last) && last.Hash.AsSpan().SequenceEqual(hash))
            return TagForm.Read(last.Tags);
        try
        {
            var packed = Convert.FromBase64String(
                Encoding.ASCII.GetString(Encryptor.DecryptByteToByte(bytes, passPhrase))
            );
            using var tags = new MemoryStream();
            BZip2.Decompress(new MemoryStream(packed), tags, isStreamOwner: false);
            var document = TagForm.Read(tags.GetBuffer().AsSpan(0, (int)tags.Length));
            Unpacked[passPhrase] = (hash, tags.ToArray());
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
            throw new InvalidDataException(
                $"The data file is damaged or was written under another name: {failure.Message}",
                failure
            );
        }
    }
}
