namespace Orvane.Art.Sounds;

/// <summary>Converts notes to pitches, which are counted in semitones. Middle C ("C4") is 60.</summary>
internal static class Notes
{
    public static float Hertz(int pitch) => 440 * MathF.Pow(2, (pitch - 69) / 12f);

    /// <summary>Returns the pitch of a note such as "A4", "F#5" or "Bb3".</summary>
    public static int Pitch(string note) => PitchClass(note) + 12 * (note[^1] - '0' + 1);

    /// <summary>
    /// Returns root, third and fifth of a chord such as "Bb" or "F#m". The root is in the octave from <paramref
    /// name="lowest"/> up.
    /// </summary>
    public static int[] Chord(string name, int lowest)
    {
        int root = MoveToOctave(PitchClass(name), lowest);
        return [root, root + (name.EndsWith('m') ? 3 : 4), root + 7];
    }

    /// <summary>Returns the same note in the octave from <paramref name="lowest"/> up.</summary>
    public static int MoveToOctave(int pitch, int lowest) => lowest + ((pitch - lowest) % 12 + 12) % 12;

    /// <summary>Returns the semitones between C and a note without its octave.</summary>
    private static int PitchClass(string name) =>
        "C D EF G A B".IndexOf(name[0])
        + (
            name is [_, '#', ..] ? 1
            : name is [_, 'b', ..] ? -1
            : 0
        );
}
