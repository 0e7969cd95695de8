namespace Orvane.Art.Sounds;

/// <summary>
/// Converts the names of notes to pitches and frequencies. A pitch is a number of semitones, where middle C ("C4") is
/// 60.
/// </summary>
internal static class Notes
{
    public static float Hertz(int pitch) => 440 * MathF.Pow(2, (pitch - 69) / 12f);

    /// <summary>Returns the pitch of a note such as "A4", "F#5" or "Bb3", in semitones.</summary>
    public static int Pitch(string note) => PitchClass(note) + 12 * (note[^1] - '0' + 1);

    /// <summary>
    /// Returns the three notes of a chord such as "Bb" or "F#m". The root is in the octave that begins at <paramref
    /// name="lowest"/>.
    /// </summary>
    public static int[] Chord(string name, int lowest)
    {
        int root = MoveToOctave(PitchClass(name), lowest);
        return [root, root + (name.EndsWith('m') ? 3 : 4), root + 7];
    }

    /// <summary>Moves a note to the octave that begins at <paramref name="lowest"/>.</summary>
    public static int MoveToOctave(int pitch, int lowest) => lowest + ((pitch - lowest) % 12 + 12) % 12;

    /// <summary>Returns the number of semitones between C and a note. The octave does not matter.</summary>
    private static int PitchClass(string name) =>
        "C D EF G A B".IndexOf(name[0])
        + (
            name is [_, '#', ..] ? 1
            : name is [_, 'b', ..] ? -1
            : 0
        );
}
