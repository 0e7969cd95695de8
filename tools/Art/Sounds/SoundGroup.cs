namespace Orvane.Art.Sounds;

internal sealed class SoundGroup : ArtGroup
{
    private const float Inaudible = 0.0006f;

    public override string Name => "Sounds";

    public override void Generate(ArtOutput output) =>
        Parallel.Invoke(
            () => output.Write("sounds/music/music_start.wav", WavFile.PackedLoop(MusicPieces.Start())),
            () => output.Write("sounds/music/music_town.wav", WavFile.PackedLoop(MusicPieces.Town())),
            () => output.Write("sounds/music/music_fight.wav", WavFile.PackedLoop(MusicPieces.Fight())),
            () => output.Write("sounds/music/music_boss.wav", WavFile.PackedLoop(MusicPieces.Boss())),
            () => output.Write("sounds/music/music_ice.wav", WavFile.PackedLoop(MusicPieces.Ice())),
            () => output.Write("sounds/music/music_ember.wav", WavFile.PackedLoop(MusicPieces.Ember())),
            () => output.Write("sounds/music/music_dungeon.wav", WavFile.PackedLoop(MusicPieces.Dungeon())),
            () => output.Write("sounds/music/music_tower.wav", WavFile.PackedLoop(MusicPieces.Tower())),
            () =>
            {
                foreach (var (path, level, sound) in SoundEffects.All())
                    output.Write($"sounds/{path}.wav", WavFile.Plain(TrimSilence(sound.HighPass(30).Normalize(level))));
            }
        );

    /// <summary>
    /// Removes the silence at the end. The beginning and the end are faded very briefly, because they would click
    /// otherwise.
    /// </summary>
    private static float[] TrimSilence(Signal sound)
    {
        int length = Array.FindLastIndex(sound.Samples, sample => MathF.Abs(sample) > Inaudible) + 1;
        return new Signal(sound.Samples[..length]).FadeInAndOut(attack: 0.0005f, release: 0.01f).Samples;
    }
}
