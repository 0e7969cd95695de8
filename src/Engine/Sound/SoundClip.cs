namespace Orvane.Engine;

/// <summary>The bytes of a WAV file.</summary>
public sealed class SoundClip(byte[] bytes) : Asset
{
    public byte[] Bytes { get; } = bytes;
}
