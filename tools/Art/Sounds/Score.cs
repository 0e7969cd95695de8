namespace Orvane.Art.Sounds;

/// <summary>
/// A piece being played into two channels, section by section. All parts of a section begin at its first bar.
/// </summary>
internal sealed class Score(float beatsAMinute, int beatsABar)
{
    private const float Loudness = 0.085f;
    private const double LongestPiece = 130;

    private readonly Signal left = Signal.Silence(LongestPiece);
    private readonly Signal right = Signal.Silence(LongestPiece);
    private readonly Dictionary<(Instrument, int, float), Signal> played = [];
    private readonly Random random = new(7);
    private string[] chords = [];
    private double sectionStart;

    private double Beat => 60.0 / beatsAMinute;

    private double SectionEnd => sectionStart + chords.Length * beatsABar * Beat;

    /// <summary>Begins the next section, with one chord a bar.</summary>
    public Score Section(string chordNames)
    {
        sectionStart = SectionEnd;
        chords = chordNames.Split(' ');
        return this;
    }

    /// <summary>
    /// Notes with their beats, such as "A4:1.5 D5:.5 -:2 | …"; a bar that does not add up is refused.
    /// </summary>
    public Score Melody(Instrument instrument, string tune, float level, int octave = 0)
    {
        string[] bars = tune.Split('|');
        for (int bar = 0; bar < bars.Length; bar++)
        {
            float beat = 0;
            foreach (
                string[] note in bars[bar]
                    .Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries)
                    .Select(word => word.Split(':'))
            )
            {
                float beats = note.Length > 1 ? float.Parse(note[1]) : 1;
                if (note[0] != "-")
                {
                    PlayNote(
                        instrument,
                        pitch: Notes.Pitch(note[0]) + 12 * octave,
                        beat: bar * beatsABar + beat,
                        beats,
                        level,
                        pan: 0.12f
                    );
                }
                beat += beats;
            }

            if (beat != beatsABar)
                throw new InvalidDataException($"The bar \"{bars[bar]}\" has {beat} beats");
        }

        return this;
    }

    /// <summary>Each chord held for its bar, in close position so that the voices hardly move.</summary>
    public Score HeldChords(Instrument instrument, float level, string lowest = "G3")
    {
        for (int bar = 0; bar < chords.Length; bar++)
        {
            int[] chord = Notes.Chord(chords[bar], lowest: 0);
            for (int voice = 0; voice < chord.Length; voice++)
            {
                PlayNote(
                    instrument,
                    pitch: Notes.MoveToOctave(chord[voice], Notes.Pitch(lowest)),
                    beat: bar * beatsABar,
                    beats: beatsABar,
                    level,
                    pan: (voice - 1) * 0.55f
                );
            }
        }

        return this;
    }

    /// <summary>
    /// A figure that fills each bar in even steps: 0, 1 and 2 are root, third and fifth, 3 to 8 the same higher up, a
    /// dot rests.
    /// </summary>
    public Score Arpeggio(Instrument instrument, string figure, float level, string lowest, float pan = -0.35f)
    {
        float step = (float)beatsABar / figure.Length;
        for (int bar = 0; bar < chords.Length; bar++)
        {
            int[] chord = Notes.Chord(chords[bar], Notes.Pitch(lowest));
            for (int i = 0; i < figure.Length; i++)
            {
                if (figure[i] - '0' is not (>= 0 and var place))
                    continue;
                int steps = 1 + figure.Skip(i + 1).TakeWhile(mark => mark == '.').Count();
                float accent = i * step % 1 == 0 ? 1 : 0.75f;
                PlayNote(
                    instrument,
                    pitch: chord[place % 3] + 12 * (place / 3),
                    beat: bar * beatsABar + i * step,
                    beats: step * steps,
                    level: level * accent,
                    pan
                );
            }
        }

        return this;
    }

    /// <summary>A rhythm for each bar, X loud and x soft, with another for every fourth bar.</summary>
    public Score Rhythm(Signal stroke, string rhythm, float level, float pan = 0, string? fill = null)
    {
        for (int bar = 0; bar < chords.Length; bar++)
        {
            string marks = bar % 4 == 3 ? fill ?? rhythm : rhythm;
            for (int i = 0; i < marks.Length; i++)
            {
                if (marks[i] != '.')
                {
                    MixIn(
                        stroke,
                        beat: (bar + (float)i / marks.Length) * beatsABar,
                        level: marks[i] == 'X' ? level : level * 0.5f,
                        pan
                    );
                }
            }
        }

        return this;
    }

    /// <summary>The piece as a loop: what rings beyond its end is laid over its beginning.</summary>
    public float[][] MixToLoop(float hallSeconds, float hallShare)
    {
        var echo = Reverb.Echo(left.Copy().Add(right, gain: 1), hallSeconds);
        float[][] channels =
        [
            WrapIntoLoop(left.Add(echo.Left, hallShare)),
            WrapIntoLoop(right.Add(echo.Right, hallShare)),
        ];
        float gain =
            Loudness
            / (float)Math.Sqrt(channels.SelectMany(channel => channel).Average(sample => (double)sample * sample));
        return Array.ConvertAll(channels, channel => Array.ConvertAll(channel, sample => MathF.Tanh(sample * gain)));
    }

    private float[] WrapIntoLoop(Signal channel)
    {
        var samples = channel.HighPass(35).Samples;
        var loop = new float[Signal.SampleCount(SectionEnd)];
        for (int i = 0; i < samples.Length; i++)
            loop[i % loop.Length] += samples[i];
        return loop;
    }

    private void PlayNote(Instrument instrument, int pitch, float beat, float beats, float level, float pan)
    {
        if (!played.TryGetValue((instrument, pitch, beats), out var note))
            played[(instrument, pitch, beats)] = note = instrument(Notes.Hertz(pitch), (float)(beats * Beat));
        MixIn(note, beat, level, pan);
    }

    // No two strokes alike and none exactly on time, or the ear tires of them.
    private void MixIn(Signal sound, float beat, float level, float pan)
    {
        double at = sectionStart + beat * Beat + random.NextDouble() * 0.009;
        level *= 0.86f + 0.2f * random.NextSingle();
        var (toRight, toLeft) = MathF.SinCos((pan + 1) * MathF.PI / 4);
        left.Add(sound, level * toLeft, at);
        right.Add(sound, level * toRight, at);
    }
}
