using System.Buffers.Binary;
using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;
using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;

namespace Orvane.Wire;

/// <summary>The cipher of the data files and the gzip form of patch files.</summary>
public static class Encryptor
{
    public const int m_iDEF_BUFF_SIZE = 1024000;

    private const int Iterations = 1000;
    private const int KeySize = 32;
    private const int BlockSize = 16;

    // PERF: deriving a key is slow by design, and every save of the configuration needs the same one twice.
    private static readonly ConcurrentDictionary<string, byte[]> Secrets = new();

    // The framework writes nothing at all for an empty source, which is no gzip stream.
    private static ReadOnlySpan<byte> EmptyGzip => [0x1F, 0x8B, 8, 0, 0, 0, 0, 0, 0, 3, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0];

    [return: NotNullIfNotNull(nameof(vData))]
    public static byte[]? EncryptByteToByte(byte[]? vData, string strPasswd)
    {
        using var cipher = CreateCipher(strPasswd);
        return vData == null ? null : cipher.EncryptCbc(vData, cipher.IV);
    }

    [return: NotNullIfNotNull(nameof(vData))]
    public static byte[]? DecryptByteToByte(byte[]? vData, string strPasswd)
    {
        using var cipher = CreateCipher(strPasswd);
        return vData == null ? null : cipher.DecryptCbc(vData, cipher.IV);
    }

    public static byte[]? DecryptToByte(string strFrom, string strPasswd) =>
        File.Exists(strFrom) ? DecryptByteToByte(File.ReadAllBytes(strFrom), strPasswd) : null;

    public static void EncryptToStream(Stream vFrom, Stream vTo, string strPasswd) =>
        vTo.Write(EncryptByteToByte(ReadAll(vFrom), strPasswd));

    public static void EncryptToFile(string strFrom, string strTo, string strPasswd)
    {
        if (File.Exists(strFrom))
            AtomicFile.Write(strTo, EncryptByteToByte(File.ReadAllBytes(strFrom), strPasswd));
    }

    public static void DecryptToFile(string strFrom, string strTo, string strPasswd)
    {
        if (DecryptToByte(strFrom, strPasswd) is { } plain)
            AtomicFile.Write(strTo, plain);
    }

    public static void Compress(string strFrom, string strTo, bool bCompress, string strDataFolder) =>
        Compress(File.ReadAllBytes(strFrom), strTo, bCompress, strDataFolder);

    /// <summary>
    /// Packs or unpacks bytes into a file. Its path may come from outside, so it must lie inside the data folder.
    /// </summary>
    /// <exception cref="IOException">The path leaves the data folder or names a folder.</exception>
    /// <exception cref="InvalidDataException">The bytes to unpack are damaged or cut off; the target stays as it
    /// was.</exception>
    public static void Compress(byte[] vDATA, string strTo, bool bCompress, string strDataFolder)
    {
        if (
            !AtomicFile.IsInside(strTo, strDataFolder)
            || Path.EndsInDirectorySeparator(strTo)
            || Directory.Exists(strTo)
        )
        {
            throw new IOException($"\"{strTo}\" is not the path of a file inside the data folder.");
        }

        AtomicFile.Write(strTo, file => Compress(new MemoryStream(vDATA), file, bCompress));
    }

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

    public static void Decompress(Stream vInput, Stream vOutput)
    {
        using var unpacker = new GZipStream(vInput, CompressionMode.Decompress, leaveOpen: true);
        var chunk = new byte[Math.Clamp(vInput.Length, 1, m_iDEF_BUFF_SIZE)];
        var total = 0u;
        for (int count; (count = unpacker.Read(chunk)) > 0; total += (uint)count)
            vOutput.Write(chunk, 0, count);

        // The framework takes a cut stream for a complete one; a complete one ends with its unpacked size.
        if (vInput.Length < EmptyGzip.Length || LastWord(vInput) != total)
            throw new InvalidDataException("The gzip stream is cut off.");
    }

    private static uint LastWord(Stream stream)
    {
        Span<byte> word = stackalloc byte[4];
        stream.Seek(-word.Length, SeekOrigin.End);
        stream.ReadExactly(word);
        return BinaryPrimitives.ReadUInt32LittleEndian(word);
    }

    private static byte[] ReadAll(Stream stream)
    {
        using var copy = new MemoryStream();
        stream.CopyTo(copy);
        return copy.ToArray();
    }

    private static Aes CreateCipher(string passPhrase)
    {
        var secret = Secrets.GetOrAdd(passPhrase, static phrase =>
            Rfc2898DeriveBytes.Pbkdf2(
                Encoding.UTF8.GetBytes(phrase),
                WireSettings.DataSalt.Span,
                Iterations,
                HashAlgorithmName.SHA1,
                KeySize + BlockSize
            )
        );
        var cipher = Aes.Create();
        cipher.Key = secret[..KeySize];
        cipher.IV = secret[KeySize..];
        return cipher;
    }
}
