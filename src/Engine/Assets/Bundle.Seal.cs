using System.Security.Cryptography;
using System.Text;

namespace Orvane.Engine;

// A bundle ends with the checksum of all before it, as the archive's comment. Without it a hole would show only when an
// asset is missed.
public sealed partial class Bundle
{
    private const string SealMark = "sha256:";

    /// <summary>The comment with which an archive that is to be sealed must be written.</summary>
    public static string SealSpace { get; } = SealMark.PadRight(SealMark.Length + SHA256.HashSizeInBytes * 2, '0');

    /// <summary>Writes the checksum into the place that <see cref="SealSpace"/> has kept for it.</summary>
    public static void Seal(byte[] archive) =>
        Encoding.ASCII.GetBytes(SealOf(new MemoryStream(archive)), archive.AsSpan(^SealSpace.Length..));

    private static string SealOf(Stream archive)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        byte[] piece = new byte[1 << 16];
        archive.Position = 0;
        for (long left = archive.Length - SealSpace.Length; left > 0; left -= piece.Length)
        {
            var read = piece.AsSpan(..(int)Math.Min(left, piece.Length));
            archive.ReadExactly(read);
            hash.AppendData(read);
        }

        return SealMark + Convert.ToHexStringLower(hash.GetHashAndReset());
    }

    private static void CheckSeal(string name, Stream archive)
    {
        if (archive.Length <= SealSpace.Length)
            return;
        byte[] seal = new byte[SealSpace.Length];
        archive.Seek(-seal.Length, SeekOrigin.End);
        archive.ReadExactly(seal);
        if (
            Encoding.ASCII.GetString(seal) is var words
            && words.StartsWith(SealMark, StringComparison.Ordinal)
            && words != SealOf(archive)
        )
        {
            throw new InvalidDataException($"The bundle \"{name}\" is not as it was packed.");
        }
    }
}
