namespace Orvane.Desktop.Tests;

/// <summary>
/// Tests which sound samples the mixer creates. A sample is a pair of levels from -1 to 1, left and right.
/// </summary>
[Collection("window")]
public sealed class MixerTests : IDisposable
{
    // A tone with a constant level.
    private const int ToneLength = 3200;
    private const float ToneLevel = 0.5f;
    private const int Middle = ToneLength / 2;

    // Waiting for a sound can take away its first samples.
    private const int LostSamples = 2;

    private readonly TestClient game = new();
    private readonly Mixer mixer = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_sound_on_one_side_is_heard_only_there()
    {
        // -1 is the left side, and 1 the right one.
        var left = Play(pan: -1);
        Assert.Equal(ToneLevel, left[Middle].Left, tolerance: 0.01f);
        Assert.Equal(0, left[Middle].Right);

        var right = Play(pan: 1);
        Assert.Equal(0, right[Middle].Left);
        Assert.Equal(ToneLevel, right[Middle].Right, tolerance: 0.01f);
    }

    [Fact]
    public void A_sound_in_the_middle_is_quieter_on_each_side_so_that_it_seems_equally_loud()
    {
        var samples = Play(pan: 0);

        // Each side gets about two thirds of the level 0.5. With one half, the sound would seem quieter here.
        Assert.Equal(0.34f, samples[Middle].Left, tolerance: 0.01f);
        Assert.Equal(0.34f, samples[Middle].Right, tolerance: 0.01f);
    }

    [Fact]
    public void A_sound_has_the_requested_volume()
    {
        var samples = Play(volume: 0.5f);

        // At full volume, the tone would have its own level.
        Assert.Equal(ToneLevel / 2, samples[Middle].Left, tolerance: 0.01f);
    }

    [Theory]
    // At double speed, the tone takes half the time.
    [InlineData(1, ToneLength)]
    [InlineData(2, ToneLength / 2)]
    [InlineData(0.5f, ToneLength * 2)]
    public void A_sound_with_a_higher_pitch_is_shorter(float pitch, int expectedLength)
    {
        var samples = Play(pitch: pitch);

        // Count the samples until silence. Waiting for the start of the sound can take away the first ones.
        int length = samples.Count(sample => sample.Left > 0);
        Assert.InRange(length, expectedLength - LostSamples, expectedLength);
    }

    [Fact]
    public void A_looping_sound_continues_until_it_is_stopped()
    {
        int sound = mixer.Play(CreateTone(), volume: 1, pitch: 1, pan: -1, loop: true);
        WaitUntilAudible();

        // This is four times as long as the tone, and there is no silence in it.
        Assert.All(Hear(ToneLength * 4), sample => Assert.NotEqual(0, sample.Left));
        Assert.True(mixer.IsPlaying(sound));

        mixer.Stop(sound);
        Assert.False(mixer.IsPlaying(sound));
    }

    [Fact]
    public void A_sound_that_has_ended_is_not_playing_any_more()
    {
        int sound = mixer.Play(CreateTone(), volume: 1, pitch: 1, pan: 0, loop: false);
        WaitUntilAudible();
        Assert.True(mixer.IsPlaying(sound));

        // Listen to the whole tone.
        Hear(ToneLength);

        Assert.False(mixer.IsPlaying(sound));
    }

    [Fact]
    public void Music_fades_in_and_out()
    {
        var piece = Bundle
            .Open(Path.Combine(Repository.BuiltContent, "Assets", "sound"))
            .Load<SoundClip>("music_start")!;

        mixer.PlayMusic(piece, fadeSeconds: 2);
        WaitUntilAudible();
        // Listen to the first quarter of a second.
        double loudnessAtStart = LoudnessOf(Hear(Mixer.Rate / 4));

        // Each sample needs about one byte of the file. So this is the whole piece, and a few seconds more.
        int longerThanPiece = piece.Bytes.Length + Mixer.Rate * 4;
        double fullLoudness = LoudnessOf(Hear(longerThanPiece));
        // At the start, the music can be heard, but it is still much quieter than later.
        Assert.InRange(loudnessAtStart, 0.0001, fullLoudness / 3);
        Assert.InRange(fullLoudness, 0.01, 0.3);

        // Stop the music. After two seconds, there is only silence.
        mixer.PlayMusic(null, fadeSeconds: 1);
        Hear(Mixer.Rate * 2);
        Assert.Equal(0, LoudnessOf(Hear(Mixer.Rate)));
    }

    /// <summary>The file contains a tone of 0.2 seconds, which was recorded only on the left side.</summary>
    [Fact]
    public void An_Ogg_file_plays_with_its_recorded_length_and_on_its_recorded_side()
    {
        string file = Path.Combine(Repository.Root, "tests", "Desktop.Tests", "Sound", "left.ogg");
        mixer.Play(new SoundClip(File.ReadAllBytes(file)), volume: 1, pitch: 1, pan: 0, loop: false);
        WaitUntilAudible();

        var samples = Hear(Mixer.Rate);

        int length = Array.FindLastIndex(samples, sample => MathF.Abs(sample.Left) > 0.01f);
        Assert.Equal(0.2f, (float)length / Mixer.Rate, tolerance: 0.006f);
        // The left side is loud, and the right side is nearly silent.
        Assert.InRange(LoudnessOf(samples[..length]), 0.15, 0.3);
        Assert.InRange(samples.Max(sample => sample.Right), 0, 0.02f);
    }

    /// <summary>Returns the average level on the left side.</summary>
    private static double LoudnessOf((float Left, float Right)[] samples) =>
        samples.Average(sample => Math.Abs(sample.Left));

    /// <summary>Creates a clip in the format WAV.</summary>
    private static SoundClip CreateTone()
    {
        const int HeaderSize = 44;
        const int BytesPerSample = 2;
        const short Pcm = 1;
        const short Channels = 1;

        byte[] file = new byte[HeaderSize + ToneLength * BytesPerSample];
        using var writer = new BinaryWriter(new MemoryStream(file));
        writer.Write("RIFF"u8);
        writer.Write(file.Length - 8);
        writer.Write("WAVE"u8);
        writer.Write("fmt "u8);
        writer.Write(16);
        writer.Write(Pcm);
        writer.Write(Channels);
        writer.Write(Mixer.Rate);
        writer.Write(Mixer.Rate * BytesPerSample);
        writer.Write((short)BytesPerSample);
        writer.Write((short)(BytesPerSample * 8));
        writer.Write("data"u8);
        writer.Write(ToneLength * BytesPerSample);
        for (int i = 0; i < ToneLength; i++)
            writer.Write((short)(short.MaxValue * ToneLevel));
        return new SoundClip(file);
    }

    /// <summary>Plays the tone and returns enough samples for its end and some silence.</summary>
    private (float Left, float Right)[] Play(float volume = 1, float pitch = 1, float pan = -1)
    {
        mixer.Play(CreateTone(), volume, pitch, pan, loop: false);
        WaitUntilAudible();
        return Hear(ToneLength * 4);
    }

    /// <summary>Waits for the next sound, because another thread decodes it first.</summary>
    private void WaitUntilAudible() =>
        Assert.True(SpinWait.SpinUntil(() => Hear(1)[0] != default, TimeSpan.FromSeconds(30)));

    /// <summary>Returns the next samples of everything that plays.</summary>
    private (float Left, float Right)[] Hear(int sampleCount)
    {
        float[] samples = new float[sampleCount * Limiter.Channels];
        mixer.Mix(samples);
        return [.. samples.Chunk(Limiter.Channels).Select(pair => (pair[0], pair[1]))];
    }
}
