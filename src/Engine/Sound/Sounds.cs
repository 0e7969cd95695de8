namespace Orvane.Engine;

/// <summary>
/// Plays sounds on the speakers. The window sets one. Without it, the game is silent but otherwise works in the same
/// way.
/// </summary>
public interface ISoundOutput
{
    /// <summary>Starts a sound and returns a number for it, which the other methods need.</summary>
    /// <param name="pan">From -1 (left) to 1 (right).</param>
    int Play(SoundClip clip, float volume, float pitch, float pan, bool loop);

    void Adjust(int voice, float volume, float pitch, float pan);

    bool IsPlaying(int voice);

    void Stop(int voice);

    /// <summary>Fades to another piece of music, or to silence if it is null.</summary>
    void PlayMusic(SoundClip? piece, float fadeSeconds);
}

/// <summary>Plays music and sounds of the interface, and has the volumes that the player has chosen.</summary>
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
        get => State.output;
        set => State.output = value;
    }

    /// <summary>Volume of all sounds and music, from 0 to 1. The sound output applies it.</summary>
    public static float MasterVolume
    {
        get => State.masterVolume;
        set => State.masterVolume = Math.Clamp(value, 0, 1);
    }

    /// <summary>Volume of the music, from 0 to 1.</summary>
    public static float MusicVolume
    {
        get => State.musicVolume;
        set => State.musicVolume = Math.Clamp(value, 0, 1);
    }

    /// <summary>Volume of everything except the music, from 0 to 1.</summary>
    public static float EffectVolume
    {
        get => State.effectVolume;
        set => State.effectVolume = Math.Clamp(value, 0, 1);
    }

    /// <summary>Path of the current piece of music, or empty if there is none.</summary>
    public static string Music => State.music;

    public static SoundListener? Listener
    {
        get => State.listener.OrNull();
        internal set => State.listener = value;
    }

    private static Sounds State => Client.State<Sounds>();

    /// <summary>
    /// Plays a sound that is equally loud everywhere, by its name, such as "ui_tap". Does nothing if no open bundle has
    /// it.
    /// </summary>
    public static void Play(string? name, float volume = 1, float pitch = 1)
    {
        if (Output != null)
            Play(Assets.Find<SoundClip>(name), volume, pitch);
    }

    public static void Play(SoundClip? clip, float volume = 1, float pitch = 1)
    {
        if (clip.Exists())
            Output?.Play(clip, volume * EffectVolume, pitch, pan: 0, loop: false);
    }

    /// <summary>
    /// Fades to another piece of music. If the piece is already playing, it simply continues, so that several scenes
    /// can share it.
    /// </summary>
    public static void PlayMusic(SoundClip? piece, float fadeSeconds = 1)
    {
        string path = piece.OrNull()?.Path ?? "";
        if (path == State.music)
            return;
        State.music = path;
        Output?.PlayMusic(piece.OrNull(), fadeSeconds);
    }

    /// <summary>Returns how loud the player hears a sound of this object, and from which side.</summary>
    /// <param name="range">
    /// Distance from which the sound can no longer be heard. 0 for a sound that is equally loud everywhere.
    /// </param>
    internal static (float Volume, float Pan) GetVolumeAndPan(SceneObject source, float volume, float range)
    {
        float fullVolume = volume * EffectVolume;
        var ears = Listener?.Owner;
        if (range <= 0 || ears == null)
            return (fullVolume, 0);

        var offset = source.Position - ears.Position;
        float distanceShare = Math.Clamp(offset.Length() / range, 0, 1);
        float pan = Math.Clamp(Vector3.Dot(offset, ears.Right) * 2 / range, -1, 1);
        return (fullVolume * (1 - distanceShare * distanceShare), pan);
    }
}
