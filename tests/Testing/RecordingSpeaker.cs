namespace Orvane.Testing;

/// <summary>Replaces the sound output and records the sounds that are played.</summary>
public sealed class RecordingSpeaker : ISoundOutput
{
    /// <summary>
    /// Sounds that were played. The list has room for minutes of a fight, so that recording allocates nothing.
    /// </summary>
    public List<SoundClip> PlayedSounds { get; } = new(20_000);

    public int Play(SoundClip clip, float volume, float pitch, float pan, bool loop)
    {
        PlayedSounds.Add(clip);
        return PlayedSounds.Count;
    }

    public void Adjust(int voice, float volume, float pitch, float pan) { }

    public bool IsPlaying(int voice) => false;

    public void Stop(int voice) { }

    public void PlayMusic(SoundClip? piece, float fadeSeconds) { }
}
