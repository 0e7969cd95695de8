using System.Collections.Concurrent;
using System.Diagnostics;
using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>The short sounds that play now. Each clip is decoded once; its voices share the samples.</summary>
internal sealed class Voices(ConcurrentDictionary<int, bool> sounding) : IDisposable
{
    // Forty monsters struck at once would otherwise add up to a roar.
    private const int MostOfOneClip = 4;
    private const int Most = 32;

    // Copies of a sound that begin together are heard as one, only several times as loud.
    private static readonly TimeSpan Together = TimeSpan.FromMilliseconds(40);

    private readonly Dictionary<string, Sound> decoded = [];
    private readonly List<Voice> voices = [];

    public void Start(int number, SoundClip clip, bool loop, float volume, float pitch, float pan)
    {
        // By path, since the same file comes as a new clip whenever its bundle is opened again.
        string key = clip.Path == "" ? $"#{clip.InstanceId}" : clip.Path;
        if (!decoded.TryGetValue(key, out var samples))
            decoded[key] = samples = Decode(clip);
        if (!Raylib.IsSoundValid(samples))
            return;

        if (!loop && voices.Exists(voice => voice.Clip == key && Stopwatch.GetElapsedTime(voice.Start) < Together))
            return;
        if (voices.Count(voice => voice.Clip == key) >= MostOfOneClip)
            End(voices.FindIndex(voice => voice.Clip == key));
        else if (voices.Count >= Most)
            End(Math.Max(0, voices.FindIndex(voice => !voice.Loops)));

        voices.Add(new Voice(number, key, Raylib.LoadSoundAlias(samples), loop, Stopwatch.GetTimestamp()));
        sounding[number] = true;
        Adjust(number, volume, pitch, pan);
        Raylib.PlaySound(voices[^1].Sound);
    }

    public void Adjust(int number, float volume, float pitch, float pan)
    {
        foreach (var voice in voices)
        {
            if (voice.Number != number)
                continue;
            Raylib.SetSoundVolume(voice.Sound, volume);
            Raylib.SetSoundPitch(voice.Sound, MathF.Max(pitch, 0.01f));

            // The library's pan runs from 1, left, to 0.
            Raylib.SetSoundPan(voice.Sound, 0.5f - pan / 2);
        }
    }

    public void Stop(int number)
    {
        if (voices.FindIndex(voice => voice.Number == number) is >= 0 and var index)
            End(index);
    }

    public void Update()
    {
        for (int i = voices.Count - 1; i >= 0; i--)
        {
            if (Raylib.IsSoundPlaying(voices[i].Sound))
                continue;
            if (voices[i].Loops)
                Raylib.PlaySound(voices[i].Sound);
            else
                End(i);
        }
    }

    public void Dispose()
    {
        while (voices.Count > 0)
            End(0);
        foreach (var samples in decoded.Values.Where(samples => Raylib.IsSoundValid(samples)))
            Raylib.UnloadSound(samples);
    }

    private static Sound Decode(SoundClip clip)
    {
        var wave = Raylib.LoadWaveFromMemory(clip.IsOgg ? ".ogg" : ".wav", clip.Bytes);
        var samples = Raylib.LoadSoundFromWave(wave);
        Raylib.UnloadWave(wave);
        return samples;
    }

    private void End(int index)
    {
        Raylib.StopSound(voices[index].Sound);
        Raylib.UnloadSoundAlias(voices[index].Sound);
        sounding.TryRemove(voices[index].Number, out _);
        voices.RemoveAt(index);
    }

    private readonly record struct Voice(int Number, string Clip, Sound Sound, bool Loops, long Start);
}
