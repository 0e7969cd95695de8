using Orvane.Game;

namespace Orvane.Tools.Tests;

public sealed class EffectTests
{
    [Fact]
    public void Every_temporary_effect_can_be_spawned_plays_to_its_end_and_destroys_itself()
    {
        using var client = new TestClient();
        Bundle Open(string name) => Bundle.Open(Path.Combine(Repository.BuiltContent, name));
        _ = (Open("builtin"), Open("Assets/default"), Open("Assets/sound"));
        string[] others =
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
        var paths = Open("Assets/fx")
            .Contents.Select(entry => entry.Path)
            .ToList()
            .FindAll(path =>
                !others.Any(path.Contains) && !Assets.Find<SceneObject>(path)!.Get<KQ_AncientElementalCtrl>().Exists()
            );
        var unit = new SceneObject("unit").Add<KQ_SimpleComp>();

        Assert.Contains("Prefabs/FX/slash_burster", paths);
        Assert.All(paths, path =>
        {
            var effect = unit.InvokeFX(Assets.Find<SceneObject>(path));
            Assert.NotNull(effect);
            var emitters = effect.FindAll<ParticleEmitter>().ToList();
            float sound = SecondsOf(effect.Get<SoundSource>()?.Clip);
            int frames = 0,
                lastAlive = 0;
            for (; effect.Active && frames < 180; frames++)
            {
                lastAlive = emitters.Exists(emitter => emitter.IsAlive) ? frames : lastAlive;
                client.Step();
            }

            Assert.False(effect.Active);

            // Projectile effects may last until the last frame, because they end in flight.
            Assert.InRange(lastAlive, 5, path.Contains("/shot_") ? frames : frames - 2);
            Assert.InRange(sound, 0, frames * TestClient.FrameSeconds);
        });
    }

    // The header of a WAV file contains the number of bytes per second.
    private static float SecondsOf(SoundClip? clip) =>
        clip == null ? 0 : (float)clip.Bytes.Length / BitConverter.ToInt32(clip.Bytes, 28);
}
