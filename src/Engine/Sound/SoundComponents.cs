namespace Orvane.Engine;

/// <summary>The ears of the scene: the one shown last.</summary>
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

/// <summary>Asks for a piece of music when it is shown.</summary>
public sealed class SceneMusic : Component
{
    /// <summary>The piece's name; none fades to silence.</summary>
    [AssetName(typeof(SoundClip))] public string Piece = "";

    public float FadeSeconds = 1;

    protected override void OnShown()
    {
        base.OnShown();
        Sounds.PlayMusic(Assets.Find<SoundClip>(Piece), FadeSeconds);
    }
}

/// <summary>A sound that comes from an object.</summary>
public sealed class SoundSource : Component
{
    public SoundClip? Clip;
    public float Volume = 1;
    public float Pitch = 1;
    public bool Loop;
    public bool PlayWhenShown = true;

    /// <summary>The distance from the listener at which it has faded away; 0 sounds the same everywhere.</summary>
    public float Range;

    private int? voice;

    public bool IsPlaying => voice is { } playing && Sounds.Output?.IsPlaying(playing) == true;

    public void Play()
    {
        Stop();
        if (!IsShown || !Clip.Exists())
            return;
        var (volume, pan) = AsHeard();
        voice = Sounds.Output?.Play(Clip, volume, Pitch, pan, Loop);
    }

    public void Stop()
    {
        if (voice is { } playing)
            Sounds.Output?.Stop(playing);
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
        if (voice is not { } playing)
            return;
        var (volume, pan) = AsHeard();
        Sounds.Output?.Adjust(playing, volume, Pitch, pan);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Stop();
    }

    private (float Volume, float Pan) AsHeard()
    {
        float volume = Volume * Sounds.EffectVolume;
        if (Range <= 0 || Sounds.Listener is not { Owner: var ears })
            return (volume, 0);
        var way = Owner.Position - ears.Position;
        float share = Math.Clamp(way.Length() / Range, 0, 1);
        return (volume * (1 - share * share), Math.Clamp(Vector3.Dot(way, ears.Right) * 2 / Range, -1, 1));
    }
}
