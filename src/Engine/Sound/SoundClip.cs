namespace Orvane.Engine;

/// <summary>The bytes of a WAV or OGG file.</summary>
public sealed class SoundClip(byte[] bytes) : Asset
{
    public byte[] Bytes { get; } = bytes;

    public bool IsOgg => Bytes.AsSpan().StartsWith("OggS"u8);
}
