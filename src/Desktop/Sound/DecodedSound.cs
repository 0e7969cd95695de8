using NVorbis;
using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>A decoded sound at the <see cref="Mixer"/>'s rate, with one channel or two.</summary>
internal sealed unsafe record DecodedSound(short[] Values, int Channels)
{
    /// <summary>A moment of silence if the file can't be read.</summary>
    public static DecodedSound Of(SoundClip clip) => clip.IsOgg ? OfOgg(clip.Bytes) : OfWave(clip.Bytes);

    private static DecodedSound OfOgg(byte[] file)
    {
        using var reader = new VorbisReader(new MemoryStream(file));
        float[] read = new float[reader.TotalSamples * reader.Channels];
        reader.ReadSamples(read);
        var form = new SDL_AudioSpec
        {
            format = SDL_AUDIO_F32,
            channels = reader.Channels,
            freq = reader.SampleRate,
        };
        fixed (float* start = read)
            return From(form, (byte*)start, read.Length * sizeof(float));
    }

    private static DecodedSound OfWave(byte[] file)
    {
        SDL_AudioSpec form;
        byte* read = null;
        uint bytes = 0;
        fixed (byte* start = file)
            SDL_LoadWAV_IO(SDL_IOFromConstMem((nint)start, (nuint)file.Length), true, &form, &read, &bytes);
        var samples = From(form, read, (int)bytes);
        SDL_free(read);
        return samples;
    }

    private static DecodedSound From(SDL_AudioSpec form, byte* read, int readBytes)
    {
        byte* converted = null;
        int bytes = 0;
        var wanted = new SDL_AudioSpec
        {
            format = SDL_AUDIO_S16,
            channels = Math.Min(form.channels, Limiter.Channels),
            freq = Mixer.Rate,
        };
        SDL_ConvertAudioSamples(&form, read, readBytes, &wanted, &converted, &bytes);
        var values = new ReadOnlySpan<short>(converted, bytes / sizeof(short)).ToArray();
        SDL_free(converted);
        return values.Length == 0 ? new DecodedSound([0], 1) : new DecodedSound(values, wanted.channels);
    }
}
