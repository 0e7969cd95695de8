namespace Orvane.Art.Sounds;

/// <summary>Pitches as semitones, with middle C ("C4") at 60.</summary>
internal static class Notes
{
    public static float Hertz(int pitch) => 440 * MathF.Pow(2, (pitch - 69) / 12f);

    /// <summary>Such as "A4", "F#5" or "Bb3".</summary>
    public static int Pitch(string note) => Class(note) + 12 * (note[^1] - '0' + 1);

    /// <summary>
    /// Root, third and fifth of a chord such as "Bb" or "F#m", with the root in the octave from
    /// <paramref name="lowest"/> up.
    /// </summary>
    public static int[] Chord(string name, int lowest)
    {
        int root = Lift(Class(name), lowest);
        return [root, root + (name.EndsWith('m') ? 3 : 4), root + 7];
    }

    /// <summary>The same note in the octave from <paramref name="lowest"/> up.</summary>
    public static int Lift(int pitch, int lowest) => lowest + ((pitch - lowest) % 12 + 12) % 12;

    private static int Class(string name) =>
        "C D EF G A B".IndexOf(name[0])
        + (
            name is [_, '#', ..] ? 1
            : name is [_, 'b', ..] ? -1
            : 0
        );
}
