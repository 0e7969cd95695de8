namespace Orvane.Engine;

/// <summary>
/// What makes sounds heard. The window has one; without it the game is silent and nothing else changes.
/// </summary>
public interface ISoundOutput
{
    /// <summary>Starts a voice and answers its number. Pan runs from -1, left, to 1.</summary>
    int Play(SoundClip clip, float volume, float pitch, float pan, bool loop);

    void Adjust(int voice, float volume, float pitch, float pan);

    bool IsPlaying(int voice);

    void Stop(int voice);

    /// <summary>Fades what plays out and this piece in; null fades to silence.</summary>
    void PlayMusic(SoundClip? piece, float fadeSeconds);
}

/// <summary>The client's volumes, its music, and sounds that belong to no place.</summary>
public sealed class Sounds
{
    private ISoundOutput? output;
    private SoundListener? listener;
    private string music = "";
    private float masterVolume = 1;
    private float musicVolume = 1;
    private float effectVolume = 1;

    public static ISoundOutput? Output
    {
        get => Own.output;
        set => Own.output = value;
    }

    /// <summary>From 0 to 1, like the two others; the output applies it on top of them.</summary>
    public static float MasterVolume
    {
        get => Own.masterVolume;
        set => Own.masterVolume = Math.Clamp(value, 0, 1);
    }

    public static float MusicVolume
    {
        get => Own.musicVolume;
        set => Own.musicVolume = Math.Clamp(value, 0, 1);
    }

    public static float EffectVolume
    {
        get => Own.effectVolume;
        set => Own.effectVolume = Math.Clamp(value, 0, 1);
    }

    /// <summary>The path of the piece that plays; empty for none.</summary>
    public static string Music => Own.music;

    public static SoundListener? Listener
    {
        get => Own.listener.OrNull();
        internal set => Own.listener = value;
    }

    private static Sounds Own => Client.State<Sounds>();

    /// <summary>By name, such as "ui_tap". Silent while no open bundle has it.</summary>
    public static void Play(string? name, float volume = 1, float pitch = 1)
    {
        if (Output != null)
            Play(Assets.Find<SoundClip>(name), volume, pitch);
    }

    public static void Play(SoundClip? clip, float volume = 1, float pitch = 1)
    {
        if (clip.Exists())
            Output?.Play(clip, volume * EffectVolume, pitch, 0, loop: false);
    }

    /// <summary>A piece that plays already goes on, so scenes can share their music.</summary>
    public static void PlayMusic(SoundClip? piece, float fadeSeconds = 1)
    {
        string path = piece.OrNull()?.Path ?? "";
        if (path == Own.music)
            return;
        Own.music = path;
        Output?.PlayMusic(piece.OrNull(), fadeSeconds);
    }

    /// <summary>A sound has faded away at its range; with a range of 0 it is the same everywhere.</summary>
    internal static (float Volume, float Pan) AsHeardFrom(SceneObject source, float volume, float range)
    {
        volume *= EffectVolume;
        if (range <= 0 || Listener is not { Owner: var ears })
            return (volume, 0);
        var way = source.Position - ears.Position;
        float share = Math.Clamp(way.Length() / range, 0, 1);
        return (volume * (1 - share * share), Math.Clamp(Vector3.Dot(way, ears.Right) * 2 / range, -1, 1));
    }
}
