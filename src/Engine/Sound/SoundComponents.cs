namespace Orvane.Engine;

/// <summary>
/// The place from which the player hears the scene. If there are several listeners, the one that was shown last is
/// used.
/// </summary>
public sealed class SoundListener : Component
{
    protected override void OnShown()
    {
        base.OnShown();
        Sounds.Listener = this;
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        if (Sounds.Listener == this)
            Sounds.Listener = null;
    }
}

/// <summary>Starts a piece of music when it is shown.</summary>
public sealed class SceneMusic : Component
{
    /// <summary>Name of the piece. If it is empty, the current music fades out.</summary>
    [AssetName(typeof(SoundClip))]
    public string Piece = "";

    public float FadeSeconds = 1;

    protected override void OnShown()
    {
        base.OnShown();
        Sounds.PlayMusic(Assets.Find<SoundClip>(Piece), FadeSeconds);
    }
}

/// <summary>Plays a sound that comes from the position of its object.</summary>
public sealed class SoundSource : Component
{
    public SoundClip? Clip;
    public float Volume = 1;
    public float Pitch = 1;
    public bool Loop;
    public bool PlayWhenShown = true;

    /// <summary>
    /// Distance in metres from which the sound can no longer be heard. 0 for a sound that is equally loud everywhere.
    /// </summary>
    public float Range;

    // The number that the sound output has given to the playing sound.
    private int? voice;

    public bool IsPlaying => voice != null && Sounds.Output?.IsPlaying(voice.Value) == true;

    public void Play()
    {
        Stop();
        if (!IsShown || !Clip.Exists())
            return;
        var (volume, pan) = Sounds.GetVolumeAndPan(Owner, Volume, Range);
        voice = Sounds.Output?.Play(Clip, volume, Pitch, pan, Loop);
    }

    public void Stop()
    {
        if (voice != null)
            Sounds.Output?.Stop(voice.Value);
        voice = null;
    }

    protected override void OnShown()
    {
        base.OnShown();
        if (PlayWhenShown)
            Play();
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        if (voice == null)
            return;

        // The object or the listener may have moved.
        var (volume, pan) = Sounds.GetVolumeAndPan(Owner, Volume, Range);
        Sounds.Output?.Adjust(voice.Value, volume, Pitch, pan);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Stop();
    }
}

/// <summary>
/// The sounds of footsteps in a place. Clips of figures ask for steps on grass, and these sounds replace them.
/// </summary>
public sealed class FootstepSounds : RegisteredComponent<FootstepSounds>
{
    public SoundClip[] Steps = [];
}

/// <summary>Lets the clips of a figure play sounds, such as steps, swings and cries.</summary>
public sealed class ClipSounds : Component
{
    /// <summary>Distance in metres from which the sounds can no longer be heard.</summary>
    public float Range = 30;

    /// <summary>
    /// How much the pitch varies: 0.07 is up to 7 % higher or lower. Without this, a group of monsters would all sound
    /// the same.
    /// </summary>
    public float Variety = 0.07f;

    private const string StepOnGrass = "step_grass";

    private int playedCount;

    /// <summary>Plays a sound at the position of the figure. Clips call this in an event.</summary>
    public void PlaySound(string name)
    {
        if (name.StartsWith(StepOnGrass, StringComparison.Ordinal))
            name = FindStepOfPlace() ?? name;
        playedCount++;

        var (volume, pan) = Sounds.GetVolumeAndPan(Owner, volume: 1, Range);
        if (volume <= 0)
            return;
        var clip = Assets.Find<SoundClip>(name).OrNull();
        if (clip == null)
            return;

        // The sine looks random here, but needs no random numbers.
        float pitch = 1 + Variety * MathF.Sin(playedCount * 2.4f + Owner.Position.X);
        Sounds.Output?.Play(clip, volume, pitch, pan, loop: false);
    }

    /// <summary>Loads all sounds that the clips of the figure play.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();

        // PERF: Loads all sounds of the figure now. Otherwise each sound would be loaded when it is first played, in
        // the middle of a fight.
        var model = Owner.Get<Animator>().OrNull()?.Model.OrNull();
        foreach (var clip in model?.Clips ?? [])
        {
            foreach (var clipEvent in clip.Events)
            {
                if (clipEvent.Call.Name == nameof(PlaySound))
                    Assets.Find<SoundClip>(clipEvent.Call.FirstText);
            }
        }
    }

    /// <summary>Returns the next footstep of the place's own sounds, or null if the place has none.</summary>
    private string? FindStepOfPlace()
    {
        var places = ComponentRegistry<FootstepSounds>.Shown;
        if (places.Length == 0)
            return null;
        var steps = places[^1].Steps;
        return steps.Length == 0 ? null : steps[playedCount % steps.Length].Name;
    }
}
