using System.Diagnostics;

namespace Orvane.Desktop;

/// <summary>Mixes all sounds and the music that play now. Any thread may call its methods.</summary>
internal sealed class Mixer
{
    /// <summary>Samples per second. The game's own sound files have the same rate.</summary>
    public const int Rate = 32000;

    /// <summary>
    /// How often the same sound can play at the same time. Without a limit, forty monsters that are hit at once would
    /// be painfully loud.
    /// </summary>
    private const int MaxVoicesPerClip = 4;

    private const int MaxVoices = 32;

    /// <summary>
    /// If the same sound starts again within this time, the second start is ignored. Players would only hear one sound
    /// that is too loud.
    /// </summary>
    private static readonly TimeSpan MinTimeBetweenStarts = TimeSpan.FromMilliseconds(100);

    private readonly Lock mixerLock = new();
    private readonly Limiter limiter = new();
    private readonly Dictionary<string, Task<DecodedSound>> decodedSounds = [];
    private readonly List<Voice> voices = [];
    private readonly List<Voice> music = [];
    private int lastVoiceNumber;

    /// <summary>Volume of everything, from 0 to 1.</summary>
    public float Volume { get; set; } = 1;

    public float MusicVolume { get; set; } = 1;

    /// <summary>
    /// Starts a sound and returns its number, with which it can be adjusted and stopped. If too many sounds play, one
    /// of the oldest ends. If the same sound has only just started, nothing more is played.
    /// </summary>
    /// <param name="pan">From -1, which is left, to 1, which is right.</param>
    public int Play(SoundClip clip, float volume, float pitch, float pan, bool loop)
    {
        // A clip is known by its path, because it is a new object whenever its bundle is opened again.
        string clipKey = clip.Path == "" ? $"#{clip.InstanceId}" : clip.Path;
        lock (mixerLock)
        {
            lastVoiceNumber++;
            if (!loop && HasJustStarted(clipKey))
                return lastVoiceNumber;

            EndVoiceIfTooMany(clipKey);
            if (!decodedSounds.TryGetValue(clipKey, out var sound))
            {
                sound = Task.Run(() => DecodedSound.Of(clip));
                decodedSounds[clipKey] = sound;
            }

            var voice = new Voice(lastVoiceNumber, clipKey, sound, loop);
            voice.Adjust(volume, pitch, pan);
            voices.Add(voice);
            return lastVoiceNumber;
        }
    }

    /// <summary>Changes a sound that is playing. Does nothing if it has ended.</summary>
    public void Adjust(int number, float volume, float pitch, float pan)
    {
        lock (mixerLock)
            FindVoice(number)?.Adjust(volume, pitch, pan);
    }

    public bool IsPlaying(int number)
    {
        lock (mixerLock)
            return FindVoice(number) != null;
    }

    public void Stop(int number)
    {
        lock (mixerLock)
        {
            if (FindVoice(number) is { } voice)
                voices.Remove(voice);
        }
    }

    /// <summary>Fades out the music that plays now, and fades in another piece.</summary>
    /// <param name="piece">The new piece, or null for silence.</param>
    public void PlayMusic(SoundClip? piece, float fadeSeconds)
    {
        float levelPerSample = 1 / (MathF.Max(fadeSeconds, 0.01f) * Rate);
        lock (mixerLock)
        {
            foreach (var playingPiece in music)
                playingPiece.LevelChange = -levelPerSample;
            if (piece == null)
                return;

            var sound = Task.Run(() => DecodedSound.Of(piece));
            music.Add(new Voice(number: 0, clip: "", sound, loops: true) { Level = 0, LevelChange = levelPerSample });
        }
    }

    /// <summary>Writes the next samples of everything that plays. Left and right take turns.</summary>
    public void Mix(Span<float> output)
    {
        output.Clear();
        lock (mixerLock)
        {
            foreach (var voice in voices)
                voice.AddTo(output, volume: 1);
            foreach (var piece in music)
                piece.AddTo(output, MusicVolume);
            voices.RemoveAll(static voice => voice.HasEnded);
            music.RemoveAll(static piece => piece.HasEnded);
        }

        limiter.Process(output);
        foreach (ref float sample in output)
            sample *= Volume;
    }

    private bool HasJustStarted(string clip) =>
        voices.Exists(voice =>
            voice.Clip == clip && Stopwatch.GetElapsedTime(voice.StartTimestamp) < MinTimeBetweenStarts
        );

    /// <summary>
    /// Ends a sound if the limit for this clip or for all clips is reached. Loops are kept if possible.
    /// </summary>
    private void EndVoiceIfTooMany(string clip)
    {
        if (voices.Count(voice => voice.Clip == clip) >= MaxVoicesPerClip)
        {
            voices.RemoveAt(voices.FindIndex(voice => voice.Clip == clip));
        }
        else if (voices.Count >= MaxVoices)
        {
            int oldestWithoutLoop = voices.FindIndex(static voice => !voice.Loops);
            voices.RemoveAt(Math.Max(0, oldestWithoutLoop));
        }
    }

    private Voice? FindVoice(int number)
    {
        foreach (var voice in voices)
        {
            if (voice.Number == number)
                return voice;
        }

        return null;
    }

    /// <summary>A sound or piece of music that plays. It is silent until its file is decoded.</summary>
    private sealed class Voice
    {
        private readonly Task<DecodedSound> decoding;

        /// <summary>Index of the next sample. It has a fraction if the pitch is changed.</summary>
        private double position;

        private float leftVolume,
            rightVolume,
            pitch;

        /// <param name="clip">Name of the clip, to find other voices that play the same one.</param>
        public Voice(int number, string clip, Task<DecodedSound> decoding, bool loops)
        {
            Number = number;
            Clip = clip;
            Loops = loops;
            this.decoding = decoding;
            Adjust(volume: 1, pitch: 1, pan: 0);
        }

        public int Number { get; }

        public string Clip { get; }

        public bool Loops { get; }

        public long StartTimestamp { get; } = Stopwatch.GetTimestamp();

        /// <summary>Volume from 0 to 1 while the voice fades in or out.</summary>
        public float Level { get; set; } = 1;

        /// <summary>Change of <see cref="Level"/> with each sample. The voice ends when it has faded out.</summary>
        public float LevelChange { get; set; }

        public bool HasEnded { get; private set; }

        public void Adjust(float volume, float pitch, float pan)
        {
            leftVolume = volume * ChannelVolume((1 - pan) / 2);
            rightVolume = volume * ChannelVolume((1 + pan) / 2);
            this.pitch = MathF.Max(pitch, 0.01f);

            // This curve makes a sound equally loud at every position between left and right.
            static float ChannelVolume(float share) => share * (3 - share * share) / 2;
        }

        /// <summary>Adds the next samples of this voice to those of the others.</summary>
        public void AddTo(Span<float> output, float volume)
        {
            // A file that can't be read ends at once.
            HasEnded = decoding.IsFaulted;
            if (!decoding.IsCompletedSuccessfully)
                return;

            var (samples, channels) = decoding.Result;
            int length = samples.Length / channels;

            // In a mono file, both sides play the same channel.
            int rightChannel = channels - 1;
            for (int i = 0; i < output.Length && !HasEnded; i += Limiter.Channels)
            {
                int current = (int)position;
                int next = NextPosition(current, length);
                float fraction = (float)(position - current);
                float loudness = volume * Level / short.MaxValue;
                float left = float.Lerp(samples[current * channels], samples[next * channels], fraction);
                float right = float.Lerp(
                    samples[current * channels + rightChannel],
                    samples[next * channels + rightChannel],
                    fraction
                );
                output[i] += left * leftVolume * loudness;
                output[i + 1] += right * rightVolume * loudness;

                position += pitch;
                if (Loops && position >= length)
                    position %= length;
                Level = Math.Clamp(Level + LevelChange, 0, 1);
                bool hasFadedOut = Level == 0 && LevelChange < 0;
                HasEnded = position >= length || hasFadedOut;
            }
        }

        private int NextPosition(int current, int length)
        {
            if (current + 1 < length)
                return current + 1;
            return Loops ? 0 : current;
        }
    }
}
