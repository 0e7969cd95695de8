using System.Diagnostics;

namespace Orvane.Desktop;

/// <summary>Adds up the sounds and the music that play now. Any thread may call it.</summary>
internal sealed class Mixer
{
    /// <summary>Samples a second, as the game's own sounds have them.</summary>
    public const int Rate = 32000;

    // Forty monsters struck at once would otherwise add up to a roar.
    private const int MostOfOneClip = 4;
    private const int Most = 32;

    // Copies of a sound that begin together are heard as one, only several times as loud.
    private static readonly TimeSpan Together = TimeSpan.FromMilliseconds(40);

    private readonly Lock mixing = new();
    private readonly Limiter limiter = new();
    private readonly Dictionary<string, Task<DecodedSound>> decoded = [];
    private readonly List<Voice> voices = [];
    private readonly List<Voice> music = [];
    private int lastVoice;

    /// <summary>Of all that is heard.</summary>
    public float Volume { get; set; } = 1;

    public float MusicVolume { get; set; } = 1;

    public int Play(SoundClip clip, float volume, float pitch, float pan, bool loop)
    {
        // By path, since the same file comes as a new clip whenever its bundle is opened again.
        string key = clip.Path == "" ? $"#{clip.InstanceId}" : clip.Path;
        lock (mixing)
        {
            lastVoice++;
            if (!loop && voices.Exists(voice => voice.Clip == key && Stopwatch.GetElapsedTime(voice.Start) < Together))
                return lastVoice;
            if (voices.Count(voice => voice.Clip == key) >= MostOfOneClip)
                voices.RemoveAt(voices.FindIndex(voice => voice.Clip == key));
            else if (voices.Count >= Most)
                voices.RemoveAt(Math.Max(0, voices.FindIndex(static voice => !voice.Loops)));

            if (!decoded.TryGetValue(key, out var samples))
                decoded[key] = samples = Task.Run(() => DecodedSound.Of(clip));
            voices.Add(new Voice(lastVoice, key, samples, loop));
            voices[^1].Adjust(volume, pitch, pan);
            return lastVoice;
        }
    }

    public void Adjust(int number, float volume, float pitch, float pan)
    {
        lock (mixing)
            Find(number)?.Adjust(volume, pitch, pan);
    }

    public bool IsPlaying(int number)
    {
        lock (mixing)
            return Find(number) != null;
    }

    public void Stop(int number)
    {
        lock (mixing)
        {
            if (Find(number) is { } voice)
                voices.Remove(voice);
        }
    }

    /// <summary>Fades what plays out and this piece in; none fades to silence.</summary>
    public void PlayMusic(SoundClip? piece, float fadeSeconds)
    {
        float step = 1 / (MathF.Max(fadeSeconds, 0.01f) * Rate);
        lock (mixing)
        {
            foreach (var old in music)
                old.Fade = -step;
            if (piece != null)
            {
                music.Add(
                    new Voice(0, "", Task.Run(() => DecodedSound.Of(piece)), loops: true) { Level = 0, Fade = step }
                );
            }
        }
    }

    /// <summary>Fills in what comes next, in turn for left and right.</summary>
    public void Mix(Span<float> heard)
    {
        heard.Clear();
        lock (mixing)
        {
            foreach (var voice in voices)
                voice.AddTo(heard, 1);
            foreach (var piece in music)
                piece.AddTo(heard, MusicVolume);
            voices.RemoveAll(static voice => voice.IsOver);
            music.RemoveAll(static piece => piece.IsOver);
        }

        limiter.Process(heard);
        foreach (ref float sample in heard)
            sample *= Volume;
    }

    private Voice? Find(int number)
    {
        foreach (var voice in voices)
        {
            if (voice.Number == number)
                return voice;
        }

        return null;
    }

    /// <summary>It begins as soon as its samples are there.</summary>
    private sealed class Voice
    {
        private readonly Task<DecodedSound> samples;
        private double place;
        private float left,
            right,
            pitch;

        public Voice(int number, string clip, Task<DecodedSound> samples, bool loops)
        {
            (Number, Clip, this.samples, Loops) = (number, clip, samples, loops);
            Adjust(volume: 1, pitch: 1, pan: 0);
        }

        public int Number { get; }

        public string Clip { get; }

        public bool Loops { get; }

        public long Start { get; } = Stopwatch.GetTimestamp();

        public float Level { get; set; } = 1;

        /// <summary>What the level gains with each sample.</summary>
        public float Fade { get; set; }

        public bool IsOver { get; private set; }

        public void Adjust(float volume, float pitch, float pan)
        {
            // Equally loud wherever it stands.
            static float Share(float side) => side * (3 - side * side) / 2;
            (left, right, this.pitch) = (
                volume * Share((1 - pan) / 2),
                volume * Share((1 + pan) / 2),
                MathF.Max(pitch, 0.01f)
            );
        }

        public void AddTo(Span<float> heard, float volume)
        {
            // A file that can't be read is silent.
            IsOver = samples.IsFaulted;
            if (!samples.IsCompletedSuccessfully)
                return;
            var (values, channels) = samples.Result;
            int length = values.Length / channels,
                second = channels - 1;
            for (int i = 0; i < heard.Length && !IsOver; i += Limiter.Channels)
            {
                int here = (int)place,
                    next = here + 1 < length ? here + 1
                    : Loops ? 0
                    : here;
                float between = (float)(place - here),
                    loudness = volume * Level / short.MaxValue;
                (here, next) = (here * channels, next * channels);
                heard[i] += float.Lerp(values[here], values[next], between) * left * loudness;
                heard[i + 1] += float.Lerp(values[here + second], values[next + second], between) * right * loudness;
                place += pitch;
                if (Loops && place >= length)
                    place %= length;
                Level = Math.Clamp(Level + Fade, 0, 1);
                IsOver = place >= length || (Level == 0 && Fade < 0);
            }
        }
    }
}
