namespace Orvane.Engine;

/// <summary>A sound or piece of music.</summary>
/// <param name="bytes">Content of a WAV or OGG file.</param>
public sealed class SoundClip(byte[] bytes) : Asset
{
    public byte[] Bytes { get; } = bytes;

    public bool IsOgg => Bytes.AsSpan().StartsWith("OggS"u8);
}
