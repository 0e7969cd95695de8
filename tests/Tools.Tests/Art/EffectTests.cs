using Orvane.Game;

namespace Orvane.Tools.Tests;

public sealed class EffectTests
{
    // Parts of the paths of effects that stay until the game removes them, or that are only a part of others.
    private static readonly string[] OtherEffects =
    [
        "/Bases/",
        "/Grades/",
        "_aura_",
        "/fx_shield",
        "/fx_post",
        "/grip",
        "/fight_stock",
        "/fx_melee_king",
    ];

    [Fact]
    public void Every_temporary_effect_disappears_when_its_particles_and_its_sound_have_ended()
    {
        using var client = new TestClient();
        var paths = FindTemporaryEffects();

        // Make sure that the test has found the effects at all.
        Assert.Contains("Prefabs/FX/slash_burster", paths);
        Assert.All(paths, path =>
        {
            var effect = PlayFor3Seconds(client, path);
            Assert.True(effect.HasDisappeared);
            Assert.True(effect.Seconds >= effect.SoundSeconds);

            // Players can see the particles for at least five frames.
            Assert.True(effect.LastFrameWithParticles >= 5);

            // At the end, all particles are gone. Only projectiles disappear in flight, while they still have some.
            bool isProjectile = path.Contains("/shot_");
            Assert.True(isProjectile || !effect.HadParticlesAtEnd);
        });
    }

    private static Bundle OpenBundle(string name) => Bundle.Open(Path.Combine(Repository.BuiltContent, name));

    private static List<string> FindTemporaryEffects()
    {
        OpenBundle("builtin");
        OpenBundle("Assets/default");
        OpenBundle("Assets/sound");
        return OpenBundle("Assets/fx").Contents.Select(entry => entry.Path).Where(IsTemporary).ToList();
    }

    /// <summary>Plays an effect until it disappears, but not longer than three seconds.</summary>
    private static PlayedEffect PlayFor3Seconds(TestClient client, string path)
    {
        const int MaxFrames = 180;
        var unit = new SceneObject("unit").Add<KQ_SimpleComp>();
        var effect = unit.InvokeFX(Assets.Find<SceneObject>(path));
        Assert.NotNull(effect);

        var emitters = effect.FindAll<ParticleEmitter>().ToList();
        int frames = 0;
        int lastFrameWithParticles = 0;
        while (effect.Active && frames < MaxFrames)
        {
            if (emitters.Exists(emitter => emitter.IsAlive))
                lastFrameWithParticles = frames;
            client.Step();
            frames++;
        }

        return new PlayedEffect(
            HasDisappeared: !effect.Active,
            Seconds: frames * TestClient.FrameSeconds,
            SoundSeconds: MeasureSeconds(effect.Get<SoundSource>()?.Clip),
            lastFrameWithParticles,
            HadParticlesAtEnd: lastFrameWithParticles == frames - 1
        );
    }

    private static bool IsTemporary(string path) =>
        !OtherEffects.Any(path.Contains) && !Assets.Find<SceneObject>(path)!.Get<KQ_AncientElementalCtrl>().Exists();

    private static float MeasureSeconds(SoundClip? clip)
    {
        if (clip == null)
            return 0;

        // The header of a WAV file contains the number of bytes per second.
        const int BytesPerSecondAt = 28;
        return (float)clip.Bytes.Length / BitConverter.ToInt32(clip.Bytes, BytesPerSecondAt);
    }

    private sealed record PlayedEffect(
        bool HasDisappeared,
        float Seconds,
        float SoundSeconds,
        int LastFrameWithParticles,
        bool HadParticlesAtEnd
    );
}
