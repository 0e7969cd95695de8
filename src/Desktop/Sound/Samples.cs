using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>A decoded sound at the <see cref="Mixer"/>'s rate, with one channel or two.</summary>
internal sealed record Samples(short[] Values, int Channels)
{
    /// <summary>A moment of silence if the file can't be read.</summary>
    public static unsafe Samples Of(SoundClip clip)
    {
        SDL_AudioSpec form;
        byte* read, converted = null;
        uint readBytes;
        int bytes = 0;
        fixed (byte* file = clip.Bytes)
        {
            if (!SDL_LoadWAV_IO(SDL_IOFromConstMem((nint)file, (nuint)clip.Bytes.Length), true, &form, &read, &readBytes))
                return new Samples([0], 1);
        }

        var wanted = new SDL_AudioSpec { format = SDL_AUDIO_S16, channels = Math.Min(form.channels, Limiter.Channels), freq = Mixer.Rate };
        SDL_ConvertAudioSamples(&form, read, (int)readBytes, &wanted, &converted, &bytes);
        var values = new ReadOnlySpan<short>(converted, bytes / sizeof(short)).ToArray();
        SDL_free(read);
        SDL_free(converted);
        return new Samples(values.Length == 0 ? [0] : values, wanted.channels);
    }
}
