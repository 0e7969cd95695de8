using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>
/// Makes the game's sounds heard. All work on the sound device is done by one thread of its own, so neither a device that is
/// slow to open or missing nor decoding holds a frame, and a long frame does not make the music stutter.
/// </summary>
public sealed class Speakers : ISoundOutput, IDisposable
{
    private const int Beat = 10;

    private static readonly Limiter Limiter = new();

    // The library has one device a process. A window that closes may still hold it when the next one opens.
    private static readonly Lock Device = new();

    private readonly BlockingCollection<Order> orders = [];
    private readonly ConcurrentDictionary<int, bool> sounding = new();
    private readonly Thread thread;
    private volatile bool silent;
    private volatile bool muted;
    private volatile float masterVolume = 1;
    private volatile float musicVolume = 1;
    private int lastVoice;
    private int lastStarted;

    public Speakers()
    {
        thread = new Thread(Serve) { IsBackground = true, Name = "sound" };
        thread.Start();
    }

    private enum Verb
    {
        Play,
        Loop,
        Adjust,
        Stop,
        Music,
    }

    /// <summary>Takes over the current client's volumes, once a frame. A game that was put out of sight is silent.</summary>
    public void Follow()
    {
        (masterVolume, musicVolume) = (Sounds.MasterVolume, Sounds.MusicVolume);
        muted = Client.Current is { IsPaused: true } or { IsMinimised: true };
    }

    public int Play(SoundClip clip, float volume, float pitch, float pan, bool loop)
    {
        Send(new Order(loop ? Verb.Loop : Verb.Play, ++lastVoice, clip, volume, pitch, pan));
        return lastVoice;
    }

    public void Adjust(int voice, float volume, float pitch, float pan)
    {
        if (IsPlaying(voice))
            Send(new Order(Verb.Adjust, voice, null, volume, pitch, pan));
    }

    // A voice counts from its order on, though the thread has not seen it yet.
    public bool IsPlaying(int voice) => !silent && (voice > Volatile.Read(ref lastStarted) || sounding.ContainsKey(voice));

    public void Stop(int voice) => Send(new Order(Verb.Stop, voice));

    public void PlayMusic(SoundClip? piece, float fadeSeconds) => Send(new Order(Verb.Music, 0, piece, fadeSeconds));

    public void Dispose()
    {
        orders.CompleteAdding();

        // A process that ends while its device is being closed may crash at the very last.
        thread.Join(TimeSpan.FromSeconds(3));
    }

    // On Linux the search for a device prints dozens of lines that help no player.
    private static unsafe void HushSoundLibrary()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libasound.so.2", out nint alsa)
            && NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out nint setHandler))
            ((delegate* unmanaged<delegate* unmanaged<void>, int>)setHandler)(&Ignore);

        [UnmanagedCallersOnly]
        static void Ignore()
        {
        }
    }

    private static unsafe void LimitLoudness()
    {
        Raylib.AttachAudioMixedProcessor(&Limit);

        [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
        static void Limit(void* samples, uint frames) => Limiter.Process(new Span<float>(samples, (int)frames * Limiter.Channels));
    }

    private void Send(Order order)
    {
        if (!silent && !orders.IsAddingCompleted)
            orders.Add(order);
    }

    private void Serve()
    {
        lock (Device)
            UseDevice();
    }

    private void UseDevice()
    {
        HushSoundLibrary();
        Raylib.InitAudioDevice();
        silent = !Raylib.IsAudioDeviceReady();
        if (silent)
        {
            Console.Error.WriteLine("Orvane finds no sound device and plays without sound.");
            return;
        }

        LimitLoudness();
        using (var voices = new Voices(sounding))
        using (var music = new MusicPlayer())
        {
            while (!orders.IsAddingCompleted)
            {
                if (orders.TryTake(out var order, Beat))
                    Obey(order, voices, music);
                Raylib.SetMasterVolume(muted ? 0 : masterVolume);
                voices.Update();
                music.Update(musicVolume);
            }
        }

        Raylib.CloseAudioDevice();
    }

    private void Obey(Order order, Voices voices, MusicPlayer music)
    {
        switch (order.Verb)
        {
            case Verb.Play or Verb.Loop:
                voices.Start(order.Voice, order.Clip!, order.Verb == Verb.Loop, order.Amount, order.Pitch, order.Pan);
                Volatile.Write(ref lastStarted, order.Voice);
                break;
            case Verb.Adjust:
                voices.Adjust(order.Voice, order.Amount, order.Pitch, order.Pan);
                break;
            case Verb.Stop:
                voices.Stop(order.Voice);
                break;
            case Verb.Music:
                music.Change(order.Clip, order.Amount);
                break;
        }
    }

    /// <summary>The amount is a volume, or for music the seconds of its fade.</summary>
    private readonly record struct Order(Verb Verb, int Voice, SoundClip? Clip = null, float Amount = 0, float Pitch = 1, float Pan = 0);
}
