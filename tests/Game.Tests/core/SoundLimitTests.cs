namespace Orvane.Game.Tests;

/// <summary>Tests which sounds of a scene are left out, because too many at once would be noise.</summary>
public sealed class SoundLimitTests : IDisposable
{
    private readonly TestClient game = new();
    private readonly SoundClip clip = new([]);

    // Hears the sounds. It is at the origin.
    private readonly SceneObject listener = new("listener");

    public SoundLimitTests() => listener.Add<KQ_ListnerCtrl>();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(16.9f, true)]
    [InlineData(17, false)]
    public void Only_sounds_less_than_17_metres_from_the_listener_play(float distance, bool plays) =>
        Assert.Equal(plays, StartSound(distance).Enabled);

    [Fact]
    public void Without_a_listener_no_sound_plays()
    {
        listener.SetActive(false);

        Assert.False(StartSound(distance: 1).Enabled);
    }

    [Fact]
    public void The_same_sound_starts_again_only_after_a_tenth_of_a_second()
    {
        Assert.True(StartSound().Enabled);
        Assert.False(StartSound().Enabled);

        game.Step(1, secondsPerFrame: 0.2f);

        Assert.True(StartSound().Enabled);
    }

    [Fact]
    public void A_sound_can_start_at_once_after_the_same_one_was_destroyed()
    {
        // The second sound stays silent, because the same sound has just started.
        var playing = StartSound();
        var silent = StartSound();

        // It makes no difference that the silent one is destroyed.
        silent.Owner.DestroyNow();
        Assert.False(StartSound().Enabled);

        playing.Owner.DestroyNow();
        Assert.True(StartSound().Enabled);
    }

    [Fact]
    public void Slow_motion_lowers_the_pitch_of_playing_sounds_that_follow_it()
    {
        var following = StartSound();
        var steady = StartSound(followsGameSpeed: false);

        // The slow motion begins.
        KQ_AudioCtrl.a_fPitch = 0.5f;

        Assert.Equal(0.5f, following.Pitch);
        Assert.Equal(1, steady.Pitch);

        // A sound that starts after that has its normal pitch.
        Assert.Equal(1, StartSound().Pitch);
    }

    private SoundSource StartSound(float distance = 0, bool followsGameSpeed = true)
    {
        var template = SceneObject.NewTemplate("sound");
        template.LocalPosition = new Vector3(distance, 0, 0);
        var source = template.Add(new SoundSource { Clip = clip });
        template.Add(new KQ_AudioCtrl { m_vAudio = source, m_bUseTimeScale = followsGameSpeed });
        return template.Clone().Get<SoundSource>()!;
    }
}
