using System.Diagnostics;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>Streams the piece that plays, and those that are still fading out.</summary>
internal sealed class MusicPlayer : IDisposable
{
    private const int BufferFrames = 4096;

    private readonly List<Piece> pieces = [];
    private Task<(byte[] File, bool IsOgg)>? next;
    private float fadeSpeed;
    private long lastUpdate = Stopwatch.GetTimestamp();

    public MusicPlayer() => Raylib.SetAudioStreamBufferSizeDefault(BufferFrames);

    /// <summary>Raylib decodes compressed WAV files but streams them as silence, so every WAV is written anew with plain samples.</summary>
    public static unsafe byte[] Streamable(SoundClip clip)
    {
        const int headerSize = 44, formatSize = 16, plainSamples = 1;
        if (clip.IsOgg)
            return clip.Bytes;
        var wave = Raylib.LoadWaveFromMemory(".wav", clip.Bytes);
        int frameSize = (int)(wave.Channels * wave.SampleSize / 8);
        var samples = new ReadOnlySpan<byte>(wave.Data, (int)wave.SampleCount * frameSize);
        byte[] file = new byte[headerSize + samples.Length];
        using var writer = new BinaryWriter(new MemoryStream(file));
        writer.Write("RIFF"u8);
        writer.Write(file.Length - 8);
        writer.Write("WAVEfmt "u8);
        writer.Write(formatSize);
        writer.Write((short)plainSamples);
        writer.Write((short)wave.Channels);
        writer.Write(wave.SampleRate);
        writer.Write((int)wave.SampleRate * frameSize);
        writer.Write((short)frameSize);
        writer.Write((short)wave.SampleSize);
        writer.Write("data"u8);
        writer.Write(samples.Length);
        writer.Write(samples);
        Raylib.UnloadWave(wave);
        return file;
    }

    public void Change(SoundClip? clip, float fadeSeconds)
    {
        fadeSpeed = 1 / MathF.Max(fadeSeconds, 0.01f);
        foreach (var old in pieces)
            old.FadeSpeed = -fadeSpeed;

        // Decoding takes longer than the piece that fades out can do without new samples.
        next = clip == null ? null : Task.Run(() => (Streamable(clip), clip.IsOgg));
    }

    public void Update(float volume)
    {
        float seconds = (float)Stopwatch.GetElapsedTime(lastUpdate).TotalSeconds;
        lastUpdate = Stopwatch.GetTimestamp();
        if (next is { IsCompletedSuccessfully: true, Result: var (file, isOgg) })
        {
            next = null;
            Begin(file, isOgg);
        }

        for (int i = pieces.Count - 1; i >= 0; i--)
        {
            var piece = pieces[i];
            piece.Level = Math.Clamp(piece.Level + piece.FadeSpeed * seconds, 0, 1);
            Raylib.SetMusicVolume(piece.Stream, piece.Level * volume);
            Raylib.UpdateMusicStream(piece.Stream);
            if (piece is { Level: 0, FadeSpeed: < 0 })
                End(i);
        }
    }

    public void Dispose()
    {
        while (pieces.Count > 0)
            End(0);
    }

    private unsafe void Begin(byte[] file, bool isOgg)
    {
        // The stream reads these bytes for as long as it plays.
        var bytes = GCHandle.Alloc(file, GCHandleType.Pinned);
        Music stream;
        fixed (byte* ending = isOgg ? ".ogg\0"u8 : ".wav\0"u8)
            stream = Raylib.LoadMusicStreamFromMemory((sbyte*)ending, (byte*)bytes.AddrOfPinnedObject(), file.Length);
        if (!Raylib.IsMusicValid(stream))
        {
            bytes.Free();
            return;
        }

        Raylib.SetMusicVolume(stream, 0);
        Raylib.PlayMusicStream(stream);
        pieces.Add(new Piece(stream, bytes) { FadeSpeed = fadeSpeed });
    }

    private void End(int index)
    {
        Raylib.UnloadMusicStream(pieces[index].Stream);
        pieces[index].Bytes.Free();
        pieces.RemoveAt(index);
    }

    private sealed record Piece(Music Stream, GCHandle Bytes)
    {
        public float Level { get; set; }

        public float FadeSpeed { get; set; }
    }
}
