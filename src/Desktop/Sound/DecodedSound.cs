using NVorbis;
using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>A sound in memory, ready for the <see cref="Mixer"/>.</summary>
/// <param name="Samples">Samples at <see cref="Mixer.Rate"/>. In stereo, left and right take turns.</param>
/// <param name="Channels">1 for mono, 2 for stereo.</param>
internal sealed unsafe record DecodedSound(short[] Samples, int Channels)
{
    /// <summary>Decodes an Ogg or WAV file. Returns a moment of silence if SDL can't convert the file.</summary>
    public static DecodedSound Of(SoundClip clip) => clip.IsOgg ? DecodeOgg(clip.Bytes) : DecodeWave(clip.Bytes);

    /// <summary>Decodes an Ogg file, which is compressed.</summary>
    private static DecodedSound DecodeOgg(byte[] file)
    {
        using var reader = new VorbisReader(new MemoryStream(file));
        float[] samples = new float[reader.TotalSamples * reader.Channels];
        reader.ReadSamples(samples);
        var format = new SDL_AudioSpec
        {
            format = SDL_AUDIO_F32,
            channels = reader.Channels,
            freq = reader.SampleRate,
        };
        fixed (float* start = samples)
            return Convert(format, (byte*)start, samples.Length * sizeof(float));
    }

    /// <summary>Reads a WAV file, which is not compressed.</summary>
    private static DecodedSound DecodeWave(byte[] file)
    {
        SDL_AudioSpec format;
        byte* samples = null;
        uint byteCount = 0;
        fixed (byte* start = file)
        {
            var stream = SDL_IOFromConstMem((nint)start, (nuint)file.Length);
            SDL_LoadWAV_IO(stream, closeio: true, &format, &samples, &byteCount);
        }

        var sound = Convert(format, samples, (int)byteCount);
        SDL_free(samples);
        return sound;
    }

    /// <summary>
    /// Converts samples of any format into those of the mixer. Sounds with more than two channels become stereo.
    /// </summary>
    private static DecodedSound Convert(SDL_AudioSpec format, byte* samples, int byteCount)
    {
        byte* converted = null;
        int convertedByteCount = 0;
        var mixerFormat = new SDL_AudioSpec
        {
            format = SDL_AUDIO_S16,
            channels = Math.Min(format.channels, Limiter.Channels),
            freq = Mixer.Rate,
        };
        SDL_ConvertAudioSamples(&format, samples, byteCount, &mixerFormat, &converted, &convertedByteCount);
        short[] mixerSamples = new ReadOnlySpan<short>(converted, convertedByteCount / sizeof(short)).ToArray();
        SDL_free(converted);
        return mixerSamples.Length == 0
            ? new DecodedSound(Samples: [0], Channels: 1)
            : new DecodedSound(mixerSamples, mixerFormat.channels);
    }
}
