namespace Orvane.Testing;

/// <summary>Stands in for the speakers and notes what is played.</summary>
public sealed class Ears : ISoundOutput
{
    /// <summary>It has room for minutes of a fight, so that listening makes no garbage.</summary>
    public List<SoundClip> Heard { get; } = new(20_000);

    public int Play(SoundClip clip, float volume, float pitch, float pan, bool loop)
    {
        Heard.Add(clip);
        return Heard.Count;
    }

    public void Adjust(int voice, float volume, float pitch, float pan) { }

    public bool IsPlaying(int voice) => false;

    public void Stop(int voice) { }

    public void PlayMusic(SoundClip? piece, float fadeSeconds) { }
}
