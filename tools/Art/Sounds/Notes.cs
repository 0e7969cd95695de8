namespace Orvane.Art.Sounds;

/// <summary>Pitches are numbers of semitones, and 60 is middle C ("C4").</summary>
internal static class Notes
{
    public static float Hertz(int pitch) => 440 * MathF.Pow(2, (pitch - 69) / 12f);

    /// <summary>Returns the pitch of a note in semitones, such as 69 for "A4", and 70 for "A#4" or "Bb4".</summary>
    public static int Pitch(string note) => SemitonesAboveC(note) + 12 * (note[^1] - '0' + 1);

    /// <summary>
    /// Returns the three pitches of a chord such as "Bb" or "F#m". The first pitch is in the octave that begins at
    /// "lowest".
    /// </summary>
    public static int[] Chord(string name, int lowest)
    {
        int root = MoveToOctave(SemitonesAboveC(name), lowest);
        return [root, root + (name.EndsWith('m') ? 3 : 4), root + 7];
    }

    public static int MoveToOctave(int pitch, int lowest) => lowest + ((pitch - lowest) % 12 + 12) % 12;

    private static int SemitonesAboveC(string name) =>
        "C D EF G A B".IndexOf(name[0])
        + (
            name is [_, '#', ..] ? 1
            : name is [_, 'b', ..] ? -1
            : 0
        );
}
