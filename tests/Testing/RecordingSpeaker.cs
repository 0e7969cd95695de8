namespace Orvane.Testing;

/// <summary>
/// Replaces the sound output and records the sounds that are played. A sound with an impossible volume, pitch or
/// direction is an error, because nobody would hear it as it was meant.
/// </summary>
public sealed class RecordingSpeaker : ISoundOutput
{
    /// <summary>
    /// Sounds that were played. The list has room for minutes of a fight, so that recording allocates nothing.
    /// </summary>
    public List<SoundClip> PlayedSounds { get; } = new(20_000);

    public int Play(SoundClip clip, float volume, float pitch, float pan, bool loop)
    {
        Adjust(PlayedSounds.Count, volume, pitch, pan);
        PlayedSounds.Add(clip);
        return PlayedSounds.Count;
    }

    public void Adjust(int voice, float volume, float pitch, float pan)
    {
        if (volume is not (>= 0 and <= 1) || pitch is not (>= 0.5f and <= 2) || pan is not (>= -1 and <= 1))
            throw new TestFailure($"A sound has the volume {volume}, the pitch {pitch} and the pan {pan}");
    }

    public bool IsPlaying(int voice) => false;

    public void Stop(int voice) { }

    public void PlayMusic(SoundClip? piece, float fadeSeconds) { }
}
