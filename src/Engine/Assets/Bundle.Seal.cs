using System.Security.Cryptography;
using System.Text;

namespace Orvane.Engine;

// A bundle ends with the checksum of all before it, as the archive's comment. Without it a hole would show only when an asset is missed.
public sealed partial class Bundle
{
    private const string SealMark = "sha256:";

    /// <summary>The comment with which an archive that is to be sealed must be written.</summary>
    public static string SealSpace { get; } = SealMark.PadRight(SealMark.Length + SHA256.HashSizeInBytes * 2, '0');

    /// <summary>Writes the checksum into the place that <see cref="SealSpace"/> has kept for it.</summary>
    public static void Seal(byte[] archive) => Encoding.ASCII.GetBytes(SealOf(archive), archive.AsSpan(^SealSpace.Length..));

    private static string SealOf(byte[] archive) =>
        SealMark + Convert.ToHexStringLower(SHA256.HashData(archive.AsSpan(..^SealSpace.Length)));

    private static void CheckSeal(string name, byte[] archive)
    {
        if (archive.Length > SealSpace.Length
            && Encoding.ASCII.GetString(archive.AsSpan(^SealSpace.Length..)) is var seal
            && seal.StartsWith(SealMark, StringComparison.Ordinal) && seal != SealOf(archive))
            throw new InvalidDataException($"The bundle \"{name}\" is not as it was packed.");
    }
}
