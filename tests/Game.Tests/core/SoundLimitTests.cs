namespace Orvane.Game.Tests;

public sealed class SoundLimitTests : IDisposable
{
    private readonly TestClient game = new();
    private readonly SoundClip clip = new([]);
    private readonly SceneObject ears = new("ears");

    public SoundLimitTests() => ears.Add<KQ_ListnerCtrl>();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(16.9f, true, true)]
    [InlineData(17, true, false)]
    [InlineData(1, false, false)]
    public void Only_sounds_near_a_listener_play(float distance, bool listening, bool plays)
    {
        ears.SetActive(listening);
        Assert.Equal(plays, Spawn(distance).Enabled);
    }

    [Fact]
    public void A_clip_plays_once_per_tenth_of_a_second_unless_its_source_is_destroyed()
    {
        Assert.Single(Enumerable.Range(0, 10).Select(_ => Spawn()).ToList(), sound => sound.Enabled);

        game.Step(1, 0.2f);
        var holder = Spawn();
        Assert.True(holder.Enabled);
        Spawn().Owner.DestroyNow();
        Assert.False(Spawn().Enabled);

        holder.Owner.DestroyNow();
        Assert.True(Spawn().Enabled);
    }

    [Fact]
    public void The_global_pitch_changes_only_playing_sounds_that_follow_it()
    {
        var following = Spawn();
        var steady = Spawn(followsPitch: false);
        KQ_AudioCtrl.a_fPitch = 0.5f;

        Assert.Equal((0.5f, 1, 1), (following.Pitch, steady.Pitch, Spawn().Pitch));
    }

    private SoundSource Spawn(float distance = 0, bool followsPitch = true)
    {
        var template = SceneObject.NewTemplate("sound");
        template.LocalPosition = new Vector3(distance, 0, 0);
        template.Add(
            new KQ_AudioCtrl
            {
                m_vAudio = template.Add(new SoundSource { Clip = clip }),
                m_bUseTimeScale = followsPitch,
            }
        );
        return template.Clone().Get<SoundSource>()!;
    }
}
