using System.Buffers.Binary;

namespace Orvane.Desktop.Tests;

[Collection("window")]
public sealed class MixerTests : IDisposable
{
    private const int ClipFrames = 3200;

    private readonly TestClient game = new();
    private readonly Mixer mixer = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void Each_sound_has_the_requested_volume_length_and_side()
    {
        foreach (
            var (volume, pitch, pan, loop, left, right, frames) in (IEnumerable<(
                float,
                float,
                float,
                bool,
                float,
                float,
                int
            )>)
                [
                    (1, 1, -1, false, 0.5f, 0, ClipFrames),
                    (0.5f, 2, 1, false, 0, 0.25f, ClipFrames / 2),
                    (1, 0.5f, 0, false, 0.34f, 0.34f, ClipFrames * 2),
                    (1, 1, -1, true, 0.5f, 0, ClipFrames * 4),
                ]
        )
        {
            int voice = mixer.Play(Tone(), volume, pitch, pan, loop);
            AwaitSound();
            var heard = Hear(ClipFrames * 4);
            Assert.Equal(loop, mixer.IsPlaying(voice));
            mixer.Stop(voice);

            int sounding = heard.Count(static frame => frame != default);
            Assert.InRange(sounding, frames - 2, frames);
            Assert.Equal(left, heard[frames / 2].Left, 0.01f);
            Assert.Equal(right, heard[frames / 2].Right, 0.01f);
            Hear(ClipFrames);
        }
    }

    [Fact]
    public void Compressed_music_fades_in_loops_and_fades_out()
    {
        var piece = Bundle
            .Open(Path.Combine(Repository.BuiltContent, "Assets", "sound"))
            .Load<SoundClip>("music_start")!;
        int length = piece.Bytes.Length;
        mixer.PlayMusic(piece, fadeSeconds: 2);
        AwaitSound();

        double soft = Loudness(Hear(Mixer.Rate / 4)),
            full = Loudness(Hear(length + Mixer.Rate * 4));
        mixer.PlayMusic(null, fadeSeconds: 1);
        Hear(Mixer.Rate * 2);

        Assert.InRange(soft, 0.0001, full / 3);
        Assert.InRange(full, 0.01, 0.3);
        Assert.Equal(0, Loudness(Hear(Mixer.Rate)));
    }

    [Fact]
    public void An_Ogg_file_plays_with_its_recorded_length_and_side()
    {
        const int recordedFrames = 3200,
            recordedRate = 16000;
        string file = Path.Combine(Repository.Root, "tests", "Desktop.Tests", "Sound", "left.ogg");
        mixer.Play(new SoundClip(File.ReadAllBytes(file)), volume: 1, pitch: 1, pan: 0, loop: false);
        AwaitSound();

        var heard = Hear(Mixer.Rate);
        int end = Array.FindLastIndex(heard, static frame => MathF.Abs(frame.Left) > 0.01f);
        Assert.InRange(
            end,
            recordedFrames * (Mixer.Rate / recordedRate) * 0.97f,
            recordedFrames * (Mixer.Rate / recordedRate) * 1.03f
        );
        Assert.InRange(Loudness(heard[..end]), 0.15, 0.3);
        Assert.InRange(heard.Max(static frame => frame.Right), 0, 0.02f);
    }

    private static double Loudness((float Left, float Right)[] heard) =>
        heard.Average(static frame => Math.Abs(frame.Left));

    /// <summary>Creates a clip with a constant level of half the maximum.</summary>
    private static SoundClip Tone()
    {
        const int headerBytes = 44;
        byte[] file = new byte[headerBytes + ClipFrames * 2];
        using var writer = new BinaryWriter(new MemoryStream(file));
        writer.Write("RIFF"u8);
        writer.Write(file.Length - 8);
        writer.Write("WAVEfmt "u8);
        Array.ForEach([16, 1 | 1 << 16, Mixer.Rate, Mixer.Rate * 2, 2 | 16 << 16], writer.Write);
        writer.Write("data"u8);
        writer.Write(ClipFrames * 2);
        for (int i = headerBytes; i < file.Length; i += 2)
            BinaryPrimitives.WriteInt16LittleEndian(file.AsSpan(i), short.MaxValue / 2);
        return new SoundClip(file);
    }

    /// <summary>Waits until the clip is audible, because another thread decodes it first.</summary>
    private void AwaitSound() => Assert.True(SpinWait.SpinUntil(() => Hear(1)[0] != default, TimeSpan.FromSeconds(30)));

    private (float Left, float Right)[] Hear(int frames)
    {
        float[] samples = new float[frames * Limiter.Channels];
        mixer.Mix(samples);
        return [.. samples.Chunk(Limiter.Channels).Select(static frame => (frame[0], frame[1]))];
    }
}
