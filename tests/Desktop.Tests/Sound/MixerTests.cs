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
    private const int MiddleOfTone = ToneLength / 2;

    // Waiting for a sound can take away its first samples.
    private const int MaxMissedSamples = 2;

    private readonly TestClient game = new();
    private readonly Mixer mixer = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_sound_on_one_side_is_heard_only_there()
    {
        // -1 is the left side, and 1 the right one.
        var left = Play(pan: -1);
        Assert.Equal(ToneLevel, left[MiddleOfTone].Left, tolerance: 0.01f);
        Assert.Equal(0, left[MiddleOfTone].Right);

        var right = Play(pan: 1);
        Assert.Equal(0, right[MiddleOfTone].Left);
        Assert.Equal(ToneLevel, right[MiddleOfTone].Right, tolerance: 0.01f);
    }

    /// <summary>At this volume, a sound in the middle seems as loud as one that plays only on one side.</summary>
    [Fact]
    public void A_sound_in_the_middle_plays_on_both_sides_with_about_two_thirds_of_its_volume()
    {
        const float ShareOfVolume = 0.68f;

        var samples = Play(pan: 0);

        Assert.Equal(ToneLevel * ShareOfVolume, samples[MiddleOfTone].Left, tolerance: 0.01f);
        Assert.Equal(ToneLevel * ShareOfVolume, samples[MiddleOfTone].Right, tolerance: 0.01f);
    }

    [Fact]
    public void A_sound_has_the_requested_volume()
    {
        var samples = Play(volume: 0.5f);

        // At full volume, the tone would have its own level.
        Assert.Equal(ToneLevel / 2, samples[MiddleOfTone].Left, tolerance: 0.01f);
    }

    [Theory]
    [InlineData(1, ToneLength)]
    [InlineData(2, ToneLength / 2)]
    [InlineData(0.5f, ToneLength * 2)]
    public void A_sound_with_a_higher_pitch_is_shorter_and_one_with_a_lower_pitch_is_longer(
        float pitch,
        int expectedLength
    )
    {
        var samples = Play(pitch: pitch);

        // All samples of the tone are above 0, and then there is silence.
        int length = samples.Count(sample => sample.Left > 0);
        // The test can miss the first samples, because it waits until it hears something.
        Assert.InRange(length, expectedLength - MaxMissedSamples, expectedLength);
    }

    [Fact]
    public void A_looping_sound_continues_until_it_is_stopped()
    {
        int sound = mixer.Play(CreateTone(), volume: 1, pitch: 1, pan: 0, loop: true);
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
    public void Music_begins_quietly_and_is_silent_after_it_has_faded_out()
    {
        var piece = Bundle
            .Open(Path.Combine(Repository.BuiltContent, "Assets", "sound"))
            .Load<SoundClip>("music_start")!;

        mixer.PlayMusic(piece, fadeSeconds: 2);
        WaitUntilAudible();
        double loudnessAtStart = LoudnessOf(Hear(Mixer.Rate / 4));

        // A piece has quiet and loud parts, so listen until it has begun again. It has about as many samples as its
        // file has bytes.
        int longerThanPiece = piece.Bytes.Length + Mixer.Rate * 4;
        double fullLoudness = LoudnessOf(Hear(longerThanPiece));

        // Usually, the music is neither silent nor very loud. Its start can already be heard, but is much quieter.
        Assert.InRange(fullLoudness, 0.01, 0.3);
        Assert.InRange(loudnessAtStart, 0.0001, fullLoudness / 3);

        // Stop the music, and wait until it has faded out.
        mixer.PlayMusic(piece: null, fadeSeconds: 1);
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

        // Listen for a second. An Ogg file does not store every sample exactly, so silence is not exactly 0.
        var samples = Hear(Mixer.Rate);
        int lastAudibleSample = Array.FindLastIndex(samples, sample => MathF.Abs(sample.Left) > 0.01f);

        float secondsUntilSilence = (float)lastAudibleSample / Mixer.Rate;
        Assert.Equal(0.2f, secondsUntilSilence, tolerance: 0.006f);

        // The left side is loud, and the right side is nearly silent.
        Assert.InRange(LoudnessOf(samples[..lastAudibleSample]), 0.15, 0.3);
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
