using System.Security.Cryptography;
using System.Text;

namespace Orvane.Engine;

// A bundle ends with a seal: the checksum of everything before it, stored as the comment of the zip archive. It shows
// damage as soon as the bundle is opened. Otherwise the game would only fail later, when it needs the damaged asset.
public sealed partial class Bundle
{
    private const string SealPrefix = "sha256:";
    private const int BytesPerRead = 1 << 16;

    /// <summary>
    /// Comment that a new archive must have, so that <see cref="Seal"/> can replace it with the checksum.
    /// </summary>
    public static string SealSpace { get; } = SealPrefix.PadRight(SealPrefix.Length + SHA256.HashSizeInBytes * 2, '0');

    /// <summary>Writes the checksum into a new archive.</summary>
    public static void Seal(byte[] archive)
    {
        string seal = CalculateSeal(new MemoryStream(archive));
        Encoding.ASCII.GetBytes(seal, archive.AsSpan(^SealSpace.Length..));
    }

    /// <summary>Calculates the checksum of everything before the seal.</summary>
    private static string CalculateSeal(Stream archive)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        byte[] buffer = new byte[BytesPerRead];
        archive.Position = 0;
        long bytesLeft = archive.Length - SealSpace.Length;
        while (bytesLeft > 0)
        {
            int count = (int)Math.Min(bytesLeft, buffer.Length);
            archive.ReadExactly(buffer, 0, count);
            hash.AppendData(buffer, 0, count);
            bytesLeft -= count;
        }

        return SealPrefix + Convert.ToHexStringLower(hash.GetHashAndReset());
    }

    /// <summary>Throws an exception if the archive has a seal that does not match its content.</summary>
    private static void CheckSeal(string name, Stream archive)
    {
        if (archive.Length <= SealSpace.Length)
            return;

        byte[] lastBytes = new byte[SealSpace.Length];
        archive.Seek(-lastBytes.Length, SeekOrigin.End);
        archive.ReadExactly(lastBytes);
        string seal = Encoding.ASCII.GetString(lastBytes);
        bool hasSeal = seal.StartsWith(SealPrefix, StringComparison.Ordinal);
        if (hasSeal && seal != CalculateSeal(archive))
            throw new InvalidDataException($"The bundle \"{name}\" is not as it was packed.");
    }
}
