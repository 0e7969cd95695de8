using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>
/// Makes the game's sounds heard. The sound device fetches them on a thread of its own and is opened on another, so
/// neither a long frame nor a device that is slow or missing holds up anything.
/// </summary>
public sealed unsafe class Speakers : ISoundOutput, IDisposable
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(3);

    private readonly Mixer mixer = new();
    private readonly Task<nint> opening;
    private GCHandle handle;

    public Speakers()
    {
        handle = GCHandle.Alloc(mixer);
        opening = Task.Run(Open);
    }

    private bool IsSilent => opening is { IsCompleted: true, Result: 0 };

    /// <summary>
    /// Takes over the current client's volumes, once a frame. A game that was put out of sight is silent.
    /// </summary>
    public void Follow()
    {
        mixer.MusicVolume = Sounds.MusicVolume;
        mixer.Volume = Client.Current is { IsPaused: true } or { IsMinimised: true } ? 0 : Sounds.MasterVolume;
    }

    public int Play(SoundClip clip, float volume, float pitch, float pan, bool loop) =>
        IsSilent ? 0 : mixer.Play(clip, volume, pitch, pan, loop);

    public void Adjust(int voice, float volume, float pitch, float pan) => mixer.Adjust(voice, volume, pitch, pan);

    public bool IsPlaying(int voice) => !IsSilent && mixer.IsPlaying(voice);

    public void Stop(int voice) => mixer.Stop(voice);

    public void PlayMusic(SoundClip? piece, float fadeSeconds)
    {
        if (!IsSilent)
            mixer.PlayMusic(piece, fadeSeconds);
    }

    /// <summary>A device that hangs is left to the end of the process.</summary>
    public void Dispose() => Task.Run(Close).Wait(Patience);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Fill(nint mixer, SDL_AudioStream* stream, int wanted, int all)
    {
        const int samples = 512,
            bytes = samples * sizeof(float);
        float* heard = stackalloc float[samples];
        for (; wanted > 0; wanted -= bytes)
        {
            ((Mixer)GCHandle.FromIntPtr(mixer).Target!).Mix(new Span<float>(heard, samples));
            SDL_PutAudioStreamData(stream, (nint)heard, bytes);
        }
    }

    // On Linux the search for a device prints dozens of lines that help no player.
    private static void HushSoundLibrary()
    {
        if (
            OperatingSystem.IsLinux()
            && NativeLibrary.TryLoad("libasound.so.2", out nint alsa)
            && NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out nint setHandler)
        )
        {
            ((delegate* unmanaged<delegate* unmanaged<void>, int>)setHandler)(&Ignore);
        }

        [UnmanagedCallersOnly]
        static void Ignore() { }
    }

    private nint Open()
    {
        HushSoundLibrary();
        var form = new SDL_AudioSpec
        {
            format = SDL_AUDIO_F32,
            channels = Limiter.Channels,
            freq = Mixer.Rate,
        };
        var stream = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO)
            ? SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &form, &Fill, GCHandle.ToIntPtr(handle))
            : null;
        if (stream == null)
            Console.Error.WriteLine("Orvane finds no sound device and plays without sound.");
        SDL_ResumeAudioStreamDevice(stream);
        return (nint)stream;
    }

    private void Close()
    {
        SDL_DestroyAudioStream((SDL_AudioStream*)opening.Result);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        handle.Free();
    }
}
