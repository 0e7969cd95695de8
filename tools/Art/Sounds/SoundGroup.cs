namespace Orvane.Art.Sounds;

internal sealed class SoundGroup : ArtGroup
{
    private const float Inaudible = 0.0006f;

    public override string Name => "Sounds";

    public override void Make(ArtOutput output) =>
        Parallel.Invoke(
            () => output.Write("sounds/music/music_start.wav", WavFile.PackedLoop(Pieces.Start())),
            () => output.Write("sounds/music/music_town.wav", WavFile.PackedLoop(Pieces.Town())),
            () => output.Write("sounds/music/music_fight.wav", WavFile.PackedLoop(Pieces.Fight())),
            () => output.Write("sounds/music/music_boss.wav", WavFile.PackedLoop(Pieces.Boss())),
            () => output.Write("sounds/music/music_ice.wav", WavFile.PackedLoop(Pieces.Ice())),
            () => output.Write("sounds/music/music_ember.wav", WavFile.PackedLoop(Pieces.Ember())),
            () => output.Write("sounds/music/music_dungeon.wav", WavFile.PackedLoop(Pieces.Dungeon())),
            () => output.Write("sounds/music/music_tower.wav", WavFile.PackedLoop(Pieces.Tower())),
            () =>
            {
                foreach (var (path, level, sound) in Effects.All())
                    output.Write($"sounds/{path}.wav", WavFile.Plain(Trimmed(sound.High(30).Peak(level))));
            }
        );

    // The short fades keep either end from clicking.
    private static float[] Trimmed(Signal sound)
    {
        int length = Array.FindLastIndex(sound.Samples, sample => MathF.Abs(sample) > Inaudible) + 1;
        return new Signal(sound.Samples[..length]).Swell(0.0005f, 0.01f).Samples;
    }
}
