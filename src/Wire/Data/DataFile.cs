using System.Security.Cryptography;
using System.Text;
using ICSharpCode.SharpZipLib;
using ICSharpCode.SharpZipLib.BZip2;

namespace Orvane.Wire;

/// <summary>The layers of a data file, from the inside: tag form, BZip2, base64, AES. Safe to call from any thread.</summary>
public static class DataFile
{
    private const int BlockSize = 9;

    /// <summary>The pass phrase of the file at a path or address.</summary>
    public static string PassPhraseOf(string location) =>
        WireSettings.DataPassPhrase.Replace("{file}", location[(location.LastIndexOfAny(['/', '\\']) + 1)..]);

    public static byte[] Encode(JsonNode document, string passPhrase)
    {
        using var packed = new MemoryStream();
        using (var packer = new BZip2OutputStream(packed, BlockSize))
        {
            packer.Write(TagForm.Write(document));
        }

        return Encryptor.EncryptByteToByte(Encoding.ASCII.GetBytes(Convert.ToBase64String(packed.ToArray())), passPhrase);
    }

    /// <exception cref="InvalidDataException">The bytes are damaged or belong to another pass phrase.</exception>
    public static JsonNode Decode(byte[] bytes, string passPhrase)
    {
        try
        {
            var packed = Convert.FromBase64String(Encoding.ASCII.GetString(Encryptor.DecryptByteToByte(bytes, passPhrase)));
            using var unpacker = new BZip2InputStream(new MemoryStream(packed));
            using var tags = new MemoryStream(packed.Length * 4);
            unpacker.CopyTo(tags);
            return TagForm.Read(tags.GetBuffer().AsSpan(0, (int)tags.Length));
        }
        catch (Exception failure) when (failure is CryptographicException or FormatException or SharpZipBaseException or IOException
            or IndexOutOfRangeException)
        {
            throw new InvalidDataException($"The data file is damaged or was written under another name: {failure.Message}", failure);
        }
    }
}
