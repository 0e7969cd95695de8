namespace Orvane.Art.Sounds;

/// <summary>
/// A piece of music. In all methods, "level" is the volume of an instrument, and "pan" is its position from -1 (left)
/// to 1 (right).
/// </summary>
internal sealed class Score(float beatsPerMinute, int beatsPerBar)
{
    private const float Loudness = 0.085f;
    private const double LongestPiece = 130;

    private readonly Signal left = Signal.Silence(LongestPiece);
    private readonly Signal right = Signal.Silence(LongestPiece);
    private readonly Dictionary<(Instrument, int, float), Signal> played = [];
    private readonly Random random = new(7);
    private string[] chords = [];
    private double sectionStart;

    private double Beat => 60.0 / beatsPerMinute;

    private double SectionEnd => sectionStart + chords.Length * beatsPerBar * Beat;

    /// <summary>Begins a new section with one chord for each bar, such as "Dm Bb F C".</summary>
    public Score Section(string chordNames)
    {
        sectionStart = SectionEnd;
        chords = chordNames.Split(' ');
        return this;
    }

    /// <param name="tune">
    /// Notes such as "A4:1.5 D5", with their lengths in beats. The default length is 1, "-" is a pause, and "|"
    /// separates two bars.
    /// </param>
    /// <param name="octave">-1 plays the melody one octave lower, and 1 plays it one octave higher.</param>
    public Score Melody(Instrument instrument, string tune, float level, int octave = 0)
    {
        const float pan = 0.12f;
        string[] bars = tune.Split('|');
        for (int bar = 0; bar < bars.Length; bar++)
        {
            float beat = 0;
            foreach (string word in bars[bar].Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries))
            {
                string[] noteAndLength = word.Split(':');
                string note = noteAndLength[0];
                float length = noteAndLength.Length > 1 ? float.Parse(noteAndLength[1]) : 1;
                if (note != "-")
                {
                    int pitch = Notes.Pitch(note) + 12 * octave;
                    PlayNote(instrument, pitch, bar * beatsPerBar + beat, length, level, pan);
                }
                beat += length;
            }

            if (beat != beatsPerBar)
                throw new InvalidDataException($"The bar \"{bars[bar]}\" has {beat} beats");
        }

        return this;
    }

    /// <summary>Plays each chord for a whole bar, in the octave that begins at "lowest".</summary>
    public Score HeldChords(Instrument instrument, float level, string lowest = "G3")
    {
        for (int bar = 0; bar < chords.Length; bar++)
        {
            int[] chord = Notes.Chord(chords[bar], lowest: 0);
            for (int voice = 0; voice < chord.Length; voice++)
            {
                int pitch = Notes.MoveToOctave(chord[voice], Notes.Pitch(lowest));
                float pan = (voice - 1) * 0.55f;
                PlayNote(instrument, pitch, bar * beatsPerBar, beatsPerBar, level, pan);
            }
        }

        return this;
    }

    /// <summary>Plays the notes of each chord one by one.</summary>
    /// <param name="pattern">
    /// The steps of each bar, one character per step. "0", "1" and "2" play the notes of the chord, "3" to "8" play the
    /// same notes in higher octaves, and "." extends the previous note.
    /// </param>
    public Score Arpeggio(Instrument instrument, string pattern, float level, string lowest, float pan = -0.35f)
    {
        float beatsPerStep = (float)beatsPerBar / pattern.Length;
        for (int bar = 0; bar < chords.Length; bar++)
        {
            int[] chord = Notes.Chord(chords[bar], Notes.Pitch(lowest));
            for (int i = 0; i < pattern.Length; i++)
            {
                if (!char.IsDigit(pattern[i]))
                    continue;

                int step = pattern[i] - '0';
                int pitch = chord[step % 3] + 12 * (step / 3);
                int heldSteps = 1 + pattern.Skip(i + 1).TakeWhile(mark => mark == '.').Count();
                bool isOnBeat = i * beatsPerStep % 1 == 0;
                float accent = isOnBeat ? 1 : 0.75f;
                PlayNote(
                    instrument,
                    pitch,
                    bar * beatsPerBar + i * beatsPerStep,
                    beatsPerStep * heldSteps,
                    level * accent,
                    pan
                );
            }
        }

        return this;
    }

    /// <summary>
    /// Plays the same rhythm in each bar: "X" is a loud hit, "x" a quiet hit, and "." a pause. Every fourth bar uses
    /// "fill" instead.
    /// </summary>
    public Score Rhythm(Signal drum, string rhythm, float level, float pan = 0, string? fill = null)
    {
        for (int bar = 0; bar < chords.Length; bar++)
        {
            bool isFourthBar = bar % 4 == 3;
            string marks = isFourthBar ? fill ?? rhythm : rhythm;
            for (int i = 0; i < marks.Length; i++)
            {
                if (marks[i] == '.')
                    continue;
                float beat = (bar + (float)i / marks.Length) * beatsPerBar;
                MixIn(drum, beat, marks[i] == 'X' ? level : level * 0.5f, pan);
            }
        }

        return this;
    }

    public float[][] MixToLoop(float reverbSeconds, float reverbLevel)
    {
        var echo = Reverb.Echo(left.Copy().Add(right, gain: 1), reverbSeconds);
        float[][] channels =
        [
            WrapIntoLoop(left.Add(echo.Left, reverbLevel)),
            WrapIntoLoop(right.Add(echo.Right, reverbLevel)),
        ];

        // Give all pieces the same average loudness. Tanh keeps the loudest samples below 1.
        double averageSquare = channels.SelectMany(channel => channel).Average(sample => (double)sample * sample);
        float gain = Loudness / (float)Math.Sqrt(averageSquare);
        return Array.ConvertAll(channels, channel => Array.ConvertAll(channel, sample => MathF.Tanh(sample * gain)));
    }

    /// <summary>
    /// Mixes the reverb that sounds after the end of the piece into its beginning, so that players hear no break when
    /// the piece repeats.
    /// </summary>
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

    /// <summary>
    /// Adds a sound at a beat of the current section. Volume and start time vary a little at random, because exact
    /// repetitions sound artificial.
    /// </summary>
    private void MixIn(Signal sound, float beat, float level, float pan)
    {
        double at = sectionStart + beat * Beat + random.NextDouble() * 0.009;
        level *= 0.86f + 0.2f * random.NextSingle();
        var (toRight, toLeft) = MathF.SinCos((pan + 1) * MathF.PI / 4);
        left.Add(sound, level * toLeft, at);
        right.Add(sound, level * toRight, at);
    }
}
