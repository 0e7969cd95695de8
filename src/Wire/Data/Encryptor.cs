using System.Buffers.Binary;
using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;
using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;

namespace Orvane.Wire;

/// <summary>Encrypts data files, and packs patch files with gzip.</summary>
public static class Encryptor
{
    /// <summary>The largest buffer for packing and unpacking, in bytes.</summary>
    public const int m_iDEF_BUFF_SIZE = 1024000;

    private const int KeyDerivationRounds = 1000;
    private const int KeySize = 32;
    private const int InitializationVectorSize = 16;

    // PERF: the key and initialization vector of each pass phrase. Deriving them is slow by design, and each save of
    // the configuration needs the same ones twice.
    private static readonly ConcurrentDictionary<string, byte[]> Secrets = new();

    // A valid gzip stream without content. For an empty source, GZipStream would write nothing at all.
    private static ReadOnlySpan<byte> EmptyGzip => [0x1F, 0x8B, 8, 0, 0, 0, 0, 0, 0, 3, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0];

    /// <summary>Encrypts bytes. Returns null if they are null.</summary>
    [return: NotNullIfNotNull(nameof(vData))]
    public static byte[]? EncryptByteToByte(byte[]? vData, string strPasswd)
    {
        using var cipher = CreateCipher(strPasswd);
        return vData == null ? null : cipher.EncryptCbc(vData, cipher.IV);
    }

    /// <summary>Restores encrypted bytes. Returns null if they are null.</summary>
    /// <exception cref="CryptographicException">The bytes are damaged, or the pass phrase is wrong.</exception>
    [return: NotNullIfNotNull(nameof(vData))]
    public static byte[]? DecryptByteToByte(byte[]? vData, string strPasswd)
    {
        using var cipher = CreateCipher(strPasswd);
        return vData == null ? null : cipher.DecryptCbc(vData, cipher.IV);
    }

    /// <summary>Reads an encrypted file. Returns null if it does not exist.</summary>
    public static byte[]? DecryptToByte(string strFrom, string strPasswd) =>
        File.Exists(strFrom) ? DecryptByteToByte(File.ReadAllBytes(strFrom), strPasswd) : null;

    public static void EncryptToStream(Stream vFrom, Stream vTo, string strPasswd) =>
        vTo.Write(EncryptByteToByte(ReadAll(vFrom), strPasswd));

    /// <summary>Writes an encrypted copy of a file. Does nothing if the file does not exist.</summary>
    public static void EncryptToFile(string strFrom, string strTo, string strPasswd)
    {
        if (File.Exists(strFrom))
            AtomicFile.Write(strTo, EncryptByteToByte(File.ReadAllBytes(strFrom), strPasswd));
    }

    /// <summary>Writes a decrypted copy of a file. Does nothing if the file does not exist.</summary>
    public static void DecryptToFile(string strFrom, string strTo, string strPasswd)
    {
        var decrypted = DecryptToByte(strFrom, strPasswd);
        if (decrypted != null)
            AtomicFile.Write(strTo, decrypted);
    }

    public static void Compress(string strFrom, string strTo, bool bCompress, string strDataFolder) =>
        Compress(File.ReadAllBytes(strFrom), strTo, bCompress, strDataFolder);

    /// <summary>
    /// Packs or unpacks bytes and writes them to a file. The file must be inside the data folder, because its path can
    /// come from a patch list that was downloaded.
    /// </summary>
    /// <exception cref="IOException">The path leaves the data folder or names a folder.</exception>
    /// <exception cref="InvalidDataException">The packed bytes are damaged or incomplete. The old file
    /// stays.</exception>
    public static void Compress(byte[] vDATA, string strTo, bool bCompress, string strDataFolder)
    {
        var isFolder = Path.EndsInDirectorySeparator(strTo) || Directory.Exists(strTo);
        if (isFolder || !AtomicFile.IsInside(strTo, strDataFolder))
            throw new IOException($"\"{strTo}\" is not the path of a file inside the data folder.");

        AtomicFile.Write(strTo, file => Compress(new MemoryStream(vDATA), file, bCompress));
    }

    /// <summary>Packs a stream, or unpacks it if <paramref name="bCompress"/> is false.</summary>
    public static void Compress(Stream vInput, Stream vOutput, bool bCompress)
    {
        if (bCompress)
            Compress(vInput, vOutput);
        else
            Decompress(vInput, vOutput);
    }

    public static void Compress(Stream vInput, Stream vOutput, CompressionLevel eLevel = CompressionLevel.Fastest)
    {
        if (vInput.Length == vInput.Position)
        {
            vOutput.Write(EmptyGzip);
            return;
        }

        using var packer = new GZipStream(vOutput, eLevel, leaveOpen: true);
        vInput.CopyTo(packer, (int)Math.Min(vInput.Length, m_iDEF_BUFF_SIZE));
    }

    /// <summary>Unpacks a gzip stream.</summary>
    /// <exception cref="InvalidDataException">The stream is damaged or incomplete.</exception>
    public static void Decompress(Stream vInput, Stream vOutput)
    {
        using var unpacker = new GZipStream(vInput, CompressionMode.Decompress, leaveOpen: true);
        var chunk = new byte[Math.Clamp(vInput.Length, 1, m_iDEF_BUFF_SIZE)];
        var unpackedSize = 0u;
        var count = unpacker.Read(chunk);
        while (count > 0)
        {
            vOutput.Write(chunk, 0, count);
            unpackedSize += (uint)count;
            count = unpacker.Read(chunk);
        }

        // GZipStream does not notice if the end of the stream is missing. A complete stream ends with its unpacked
        // size.
        var isComplete = vInput.Length >= EmptyGzip.Length && ReadLastNumber(vInput) == unpackedSize;
        if (!isComplete)
            throw new InvalidDataException("The gzip stream is cut off.");
    }

    private static uint ReadLastNumber(Stream stream)
    {
        Span<byte> bytes = stackalloc byte[sizeof(uint)];
        stream.Seek(-bytes.Length, SeekOrigin.End);
        stream.ReadExactly(bytes);
        return BinaryPrimitives.ReadUInt32LittleEndian(bytes);
    }

    private static byte[] ReadAll(Stream stream)
    {
        using var copy = new MemoryStream();
        stream.CopyTo(copy);
        return copy.ToArray();
    }

    /// <summary>Creates the cipher for a pass phrase. The caller must dispose it.</summary>
    private static Aes CreateCipher(string passPhrase)
    {
        var secret = Secrets.GetOrAdd(passPhrase, static phrase =>
            Rfc2898DeriveBytes.Pbkdf2(
                Encoding.UTF8.GetBytes(phrase),
                WireSettings.DataSalt.Span,
                KeyDerivationRounds,
                HashAlgorithmName.SHA1,
                KeySize + InitializationVectorSize
            )
        );
        var cipher = Aes.Create();
        cipher.Key = secret[..KeySize];
        cipher.IV = secret[KeySize..];
        return cipher;
    }
}
