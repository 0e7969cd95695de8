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
    private readonly Random hand = new(7);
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
                    Play(instrument, Notes.Pitch(note[0]) + 12 * octave, bar * beatsABar + beat, beats, level, 0.12f);
                beat += beats;
            }

            if (beat != beatsABar)
                throw new InvalidDataException($"The bar \"{bars[bar]}\" has {beat} beats");
        }

        return this;
    }

    /// <summary>Each chord held for its bar, in close position so that the voices hardly move.</summary>
    public Score Pad(Instrument instrument, float level, string lowest = "G3")
    {
        for (int bar = 0; bar < chords.Length; bar++)
        {
            int[] chord = Notes.Chord(chords[bar], 0);
            for (int voice = 0; voice < chord.Length; voice++)
            {
                Play(
                    instrument,
                    Notes.Lift(chord[voice], Notes.Pitch(lowest)),
                    bar * beatsABar,
                    beatsABar,
                    level,
                    (voice - 1) * 0.55f
                );
            }
        }

        return this;
    }

    /// <summary>
    /// A figure that fills each bar in even steps: 0, 1 and 2 are root, third and fifth, 3 to 8 the same higher up, a
    /// dot rests.
    /// </summary>
    public Score Figure(Instrument instrument, string figure, float level, string lowest, float pan = -0.35f)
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
                Play(
                    instrument,
                    chord[place % 3] + 12 * (place / 3),
                    bar * beatsABar + i * step,
                    step * steps,
                    level * accent,
                    pan
                );
            }
        }

        return this;
    }

    /// <summary>A rhythm for each bar, X loud and x soft, with another for every fourth bar.</summary>
    public Score Beats(Signal stroke, string rhythm, float level, float pan = 0, string? fill = null)
    {
        for (int bar = 0; bar < chords.Length; bar++)
        {
            string marks = bar % 4 == 3 ? fill ?? rhythm : rhythm;
            for (int i = 0; i < marks.Length; i++)
            {
                if (marks[i] != '.')
                {
                    Place(
                        stroke,
                        (bar + (float)i / marks.Length) * beatsABar,
                        marks[i] == 'X' ? level : level * 0.5f,
                        pan
                    );
                }
            }
        }

        return this;
    }

    /// <summary>The piece as a loop: what rings beyond its end is laid over its beginning.</summary>
    public float[][] Finish(float hallSeconds, float hallShare)
    {
        var echo = Hall.Echo(left.Copy().Add(right, 1), hallSeconds);
        float[][] channels = [Loop(left.Add(echo.Left, hallShare)), Loop(right.Add(echo.Right, hallShare))];
        float gain =
            Loudness
            / (float)Math.Sqrt(channels.SelectMany(channel => channel).Average(sample => (double)sample * sample));
        return Array.ConvertAll(channels, channel => Array.ConvertAll(channel, sample => MathF.Tanh(sample * gain)));
    }

    private float[] Loop(Signal channel)
    {
        var samples = channel.High(35).Samples;
        var loop = new float[Signal.Count(SectionEnd)];
        for (int i = 0; i < samples.Length; i++)
            loop[i % loop.Length] += samples[i];
        return loop;
    }

    private void Play(Instrument instrument, int pitch, float beat, float beats, float level, float pan)
    {
        if (!played.TryGetValue((instrument, pitch, beats), out var note))
            played[(instrument, pitch, beats)] = note = instrument(Notes.Hertz(pitch), (float)(beats * Beat));
        Place(note, beat, level, pan);
    }

    // No two strokes alike and none exactly on time, or the ear tires of them.
    private void Place(Signal sound, float beat, float level, float pan)
    {
        double at = sectionStart + beat * Beat + hand.NextDouble() * 0.009;
        level *= 0.86f + 0.2f * hand.NextSingle();
        var (toRight, toLeft) = MathF.SinCos((pan + 1) * MathF.PI / 4);
        left.Add(sound, level * toLeft, at);
        right.Add(sound, level * toRight, at);
    }
}
