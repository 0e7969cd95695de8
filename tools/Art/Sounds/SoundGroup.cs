/*
 * Generates the music and sound effects as WAV files. Eight music pieces and one loop over the
 * effects run in parallel, so ArtOutput.Write must cope with calls from several threads.
 */
namespace Orvane.Art.Sounds;

internal sealed class SoundGroup : ArtGroup
{
    /// <summary>
    /// Measured against full scale 1; about 20 steps of a 16-bit sample.
    /// </summary>
    private const float Inaudible = 0.0006f;

    public override string Name => "Sounds";

    public override void Generate(ArtOutput output) =>
        Parallel.Invoke(
            () => output.Write("sounds/music/music_start.wav", WavFile.CompressedLoop(MusicPieces.Start())),
            () => output.Write("sounds/music/music_town.wav", WavFile.CompressedLoop(MusicPieces.Town())),
            () => output.Write("sounds/music/music_fight.wav", WavFile.CompressedLoop(MusicPieces.Fight())),
            () => output.Write("sounds/music/music_boss.wav", WavFile.CompressedLoop(MusicPieces.Boss())),
            () => output.Write("sounds/music/music_ice.wav", WavFile.CompressedLoop(MusicPieces.Ice())),
            () => output.Write("sounds/music/music_ember.wav", WavFile.CompressedLoop(MusicPieces.Ember())),
            () => output.Write("sounds/music/music_dungeon.wav", WavFile.CompressedLoop(MusicPieces.Dungeon())),
            () => output.Write("sounds/music/music_tower.wav", WavFile.CompressedLoop(MusicPieces.Tower())),
            () =>
            {
                // Effects are processed one after another, within a single parallel branch.
                foreach (var (path, level, sound) in SoundEffects.All())
                {
                    // Normalize must come before trimming, because Inaudible is an absolute
                    // threshold.
                    float[] samples = TrimSilence(sound.HighPass(30).Normalize(level));
                    output.Write($"sounds/{path}.wav", WavFile.Uncompressed(samples));
                }
            }
        );

    /// <summary>Removes the silence at the end of a sound, and adds short fades to prevent clicks.</summary>
    private static float[] TrimSilence(Signal sound)
    {
        // A sound without audible samples gives -1 + 1 = 0, an empty array.
        int length = Array.FindLastIndex(sound.Samples, sample => MathF.Abs(sample) > Inaudible) + 1;
        // Fading after the cut brings the new end down smoothly.
        return new Signal(sound.Samples[..length]).FadeInAndOut(fadeInSeconds: 0.0005f, fadeOutSeconds: 0.01f).Samples;
    }
}
