using System.Diagnostics;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>Streams the piece that plays, and those that are still fading out.</summary>
internal sealed class MusicPlayer : IDisposable
{
    private const int BufferFrames = 4096;

    private readonly List<Piece> pieces = [];
    private long lastUpdate = Stopwatch.GetTimestamp();

    public MusicPlayer() => Raylib.SetAudioStreamBufferSizeDefault(BufferFrames);

    public unsafe void Change(SoundClip? clip, float fadeSeconds)
    {
        float speed = 1 / MathF.Max(fadeSeconds, 0.01f);
        foreach (var old in pieces)
            old.FadeSpeed = -speed;
        if (clip == null)
            return;

        // The stream reads these bytes for as long as it plays.
        var bytes = GCHandle.Alloc(clip.Bytes, GCHandleType.Pinned);
        Music stream;
        fixed (byte* ending = clip.IsOgg ? ".ogg\0"u8 : ".wav\0"u8)
            stream = Raylib.LoadMusicStreamFromMemory((sbyte*)ending, (byte*)bytes.AddrOfPinnedObject(), clip.Bytes.Length);
        if (!Raylib.IsMusicValid(stream))
        {
            bytes.Free();
            return;
        }

        Raylib.SetMusicVolume(stream, 0);
        Raylib.PlayMusicStream(stream);
        pieces.Add(new Piece(stream, bytes) { FadeSpeed = speed });
    }

    public void Update(float volume)
    {
        float seconds = (float)Stopwatch.GetElapsedTime(lastUpdate).TotalSeconds;
        lastUpdate = Stopwatch.GetTimestamp();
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
