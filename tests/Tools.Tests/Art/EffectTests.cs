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
        // Three seconds. No such effect takes longer.
        const int MaxFrames = 180;
        using var client = new TestClient();
        OpenBundle("builtin");
        OpenBundle("Assets/default");
        OpenBundle("Assets/sound");
        var paths = OpenBundle("Assets/fx").Contents.Select(entry => entry.Path).Where(IsTemporary).ToList();
        var unit = new SceneObject("unit").Add<KQ_SimpleComp>();

        // Make sure that the test has found the effects at all.
        Assert.Contains("Prefabs/FX/slash_burster", paths);
        Assert.All(paths, path =>
        {
            var effect = unit.InvokeFX(Assets.Find<SceneObject>(path));
            Assert.NotNull(effect);

            var emitters = effect.FindAll<ParticleEmitter>().ToList();
            int frame = 0;
            int lastFrameWithParticles = 0;
            while (effect.Active && frame < MaxFrames)
            {
                if (emitters.Exists(emitter => emitter.IsAlive))
                    lastFrameWithParticles = frame;
                client.Step();
                frame++;
            }

            Assert.False(effect.Active);

            // An effect must be visible for some frames, and then disappear after its last particle. Projectiles may
            // have particles until the last frame, because they end in flight.
            bool isProjectile = path.Contains("/shot_");
            Assert.InRange(lastFrameWithParticles, 5, isProjectile ? frame : frame - 2);

            // The effect must not disappear before its sound has ended.
            float seconds = frame * TestClient.FrameSeconds;
            Assert.InRange(MeasureSeconds(effect.Get<SoundSource>()?.Clip), 0, seconds);
        });
    }

    private static Bundle OpenBundle(string name) => Bundle.Open(Path.Combine(Repository.BuiltContent, name));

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
}
