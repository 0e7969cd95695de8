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
    [AssetName(typeof(SoundClip))]
    public string Piece = "";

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
        var (volume, pan) = Sounds.AsHeardFrom(Owner, Volume, Range);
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
        var (volume, pan) = Sounds.AsHeardFrom(Owner, Volume, Range);
        Sounds.Output?.Adjust(playing, volume, Pitch, pan);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Stop();
    }
}

/// <summary>What the ground of a place sounds like under light feet. Without any it is grass.</summary>
public sealed class FootstepSounds : RegisteredComponent<FootstepSounds>
{
    public SoundClip[] Steps = [];
}

/// <summary>Lets the clips of a figure make sounds where it stands: steps, swings and cries.</summary>
public sealed class ClipSounds : Component
{
    /// <summary>The distance from the listener at which they have faded away.</summary>
    public float Range = 30;

    /// <summary>By how much the pitch strays either way, so that a pack does not cry with one voice.</summary>
    public float Variety = 0.07f;

    private const string OnGrass = "step_grass";

    private int played;

    public void PlaySound(string name)
    {
        if (
            name.StartsWith(OnGrass, StringComparison.Ordinal)
            && ComponentRegistry<FootstepSounds>.Shown is [.., { Steps.Length: > 0 } ground]
        )
        {
            name = ground.Steps[played % ground.Steps.Length].Name;
        }
        var (volume, pan) = Sounds.AsHeardFrom(Owner, 1, Range);
        float pitch = 1 + Variety * MathF.Sin(++played * 2.4f + Owner.Position.X);
        if (volume > 0 && Assets.Find<SoundClip>(name).OrNull() is { } clip)
            Sounds.Output?.Play(clip, volume, pitch, pan, loop: false);
    }

    // PERF: otherwise each sound is unpacked in the middle of the first blow that makes it.
    protected override void OnCreate()
    {
        base.OnCreate();
        foreach (var clip in Owner.Get<Animator>().OrNull()?.Model.OrNull()?.Clips ?? [])
        {
            foreach (var due in clip.Events)
            {
                if (due.Call is { Name: nameof(PlaySound), Word: { } name })
                    Assets.Find<SoundClip>(name);
            }
        }
    }
}
