using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>
/// Plays the game's sounds on the sound device. The device is opened on another thread and asks for samples on a third
/// one. So the game never waits for a slow device, and a long frame does not interrupt the sound.
/// </summary>
public sealed unsafe class Speakers : ISoundOutput, IDisposable
{
    private static readonly TimeSpan MaxClosingTime = TimeSpan.FromSeconds(3);

    private readonly Mixer mixer = new();

    /// <summary>Opens the device. The result is SDL's audio stream, or 0 if there is no device.</summary>
    private readonly Task<nint> opening;

    private GCHandle mixerHandle;

    public Speakers()
    {
        mixerHandle = GCHandle.Alloc(mixer);
        opening = Task.Run(Open);
    }

    private bool HasNoDevice => opening is { IsCompleted: true, Result: 0 };

    /// <summary>
    /// Applies the volumes of the current client. Call it in each frame. A paused or minimised game is silent.
    /// </summary>
    public void UpdateVolume()
    {
        mixer.MusicVolume = Sounds.MusicVolume;
        bool isHidden = Client.Current is { IsPaused: true } or { IsMinimised: true };
        mixer.Volume = isHidden ? 0 : Sounds.MasterVolume;
    }

    public int Play(SoundClip clip, float volume, float pitch, float pan, bool loop) =>
        HasNoDevice ? 0 : mixer.Play(clip, volume, pitch, pan, loop);

    public void Adjust(int voice, float volume, float pitch, float pan) => mixer.Adjust(voice, volume, pitch, pan);

    public bool IsPlaying(int voice) => !HasNoDevice && mixer.IsPlaying(voice);

    public void Stop(int voice) => mixer.Stop(voice);

    public void PlayMusic(SoundClip? piece, float fadeSeconds)
    {
        if (!HasNoDevice)
            mixer.PlayMusic(piece, fadeSeconds);
    }

    /// <summary>Closes the device. If it does not respond, it stays open until the process ends.</summary>
    public void Dispose() => Task.Run(Close).Wait(MaxClosingTime);

    /// <summary>SDL calls this method when the device needs more samples.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void SupplySamples(nint mixerHandle, SDL_AudioStream* stream, int neededBytes, int totalBytes)
    {
        const int samplesPerStep = 512;
        const int bytesPerStep = samplesPerStep * sizeof(float);
        var mixer = (Mixer)GCHandle.FromIntPtr(mixerHandle).Target!;
        float* samples = stackalloc float[samplesPerStep];
        for (int bytesLeft = neededBytes; bytesLeft > 0; bytesLeft -= bytesPerStep)
        {
            mixer.Mix(new Span<float>(samples, samplesPerStep));
            SDL_PutAudioStreamData(stream, (nint)samples, bytesPerStep);
        }
    }

    /// <summary>
    /// Replaces the error handler of Linux' sound library. While it searches for a device, it would otherwise print
    /// dozens of lines that don't help players.
    /// </summary>
    private static void SilenceAlsaMessages()
    {
        if (!OperatingSystem.IsLinux() || !NativeLibrary.TryLoad("libasound.so.2", out nint alsa))
            return;
        if (!NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out nint address))
            return;

        // In C: int snd_lib_error_set_handler(void (*handler)(const char *file, int line, …))
        var setHandler = (delegate* unmanaged<delegate* unmanaged<void>, int>)address;
        setHandler(&Ignore);

        // The library passes arguments to the handler. It can do without parameters for them, because in C, the caller
        // also removes the arguments.
        [UnmanagedCallersOnly]
        static void Ignore() { }
    }

    /// <summary>Opens the default sound device. Returns SDL's audio stream, or 0 if there is no device.</summary>
    private nint Open()
    {
        SilenceAlsaMessages();
        var format = new SDL_AudioSpec
        {
            format = SDL_AUDIO_F32,
            channels = Limiter.Channels,
            freq = Mixer.Rate,
        };
        SDL_AudioStream* stream = null;
        if (SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
        {
            nint mixerPointer = GCHandle.ToIntPtr(mixerHandle);
            stream = SDL_OpenAudioDeviceStream(
                SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK,
                &format,
                &SupplySamples,
                mixerPointer
            );
        }

        if (stream == null)
            Console.Error.WriteLine("Orvane finds no sound device and plays without sound.");
        SDL_ResumeAudioStreamDevice(stream);
        return (nint)stream;
    }

    private void Close()
    {
        SDL_DestroyAudioStream((SDL_AudioStream*)opening.Result);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        mixerHandle.Free();
    }
}
