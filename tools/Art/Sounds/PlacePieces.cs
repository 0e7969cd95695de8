/*
 * Composes four battle pieces from chord names, note text and drum patterns, one per method and
 * each on its own Score. Score.Section moves the start behind the previous section and sets new
 * chords; the calls chained after it add layers to that section, so sections stand in the order in
 * which they are heard. A local function in each method adds the accompaniment that several
 * sections share. Sections have eight chords, which makes eight bars of four beats, and the tunes
 * have eight bars to match.
 */
using static Orvane.Art.Sounds.Instruments;

namespace Orvane.Art.Sounds;

/// <summary>
/// What is heard in the fights of each land but the fields, so that a long campaign does not sound the same throughout.
/// </summary>
internal static partial class Pieces
{
    /// <summary>
    /// Five sections of 32 beats make 160 beats, which last about 79 seconds at 122 beats per
    /// minute. This stays below the 130 seconds that Score reserves at the start.
    /// </summary>
    public static float[][] Ice()
    {
        const string hunt = "Bm G D A Bm G Em F#m";
        // Each bar must add up to exactly four beats, or Melody throws: "F#5:1.5 E5:.5 D5 A4"
        // gives 1.5 + 0.5 + 1 + 1. A line break only counts as a space, so the "|" at the end of
        // the first line is needed to separate the fourth bar from the fifth.
        const string huntTune = """
            B4 D5 F#5:2 | G5:1.5 F#5:.5 D5:2 | F#5:1.5 E5:.5 D5 A4 | C#5:3 - |
            B4 D5 F#5 B5 | A5:1.5 G5:.5 D5:2 | E5 G5 B4 E5 | C#5:3 -
            """;
        const string drift = "Em Bm G D Em Bm A F#m";
        const string driftTune = """
            G4 B4 E5:2 | D5:1.5 C#5:.5 B4:2 | B4 D5 G5:2 | F#5:3 - |
            E5:1.5 F#5:.5 G5 E5 | D5 B4 F#5:2 | E5:1.5 C#5:.5 A4 E5 | C#5:3 -
            """;
        var score = new Score(122, 4);
        // Section is the argument of Skate and runs first, so the accompaniment already lands in
        // the new section.
        Skate(score.Section(hunt)).Figure(Bell, "0.3.4.3.", 0.13f, "B4", 0.4f);
        Skate(score.Section(hunt)).Melody(Flute, huntTune, 0.24f).Pad(Strings, 0.13f);
        Skate(score.Section(drift))
            .Melody(Horn, driftTune, 0.34f, -1)
            .Pad(Strings, 0.18f)
            .Beats(Snare, "....x.......x..x", 0.13f, 0.2f);
        // This section does not go through Skate, so Harp, Tom and Shaker are silent here, and
        // Bass and Taiko get sparser patterns.
        score
            .Section("G D Em Bm G D A F#m")
            .Pad(Strings, 0.22f)
            .Figure(Bell, "5.4.3.4.", 0.14f, "B3", 0.35f)
            .Figure(Bass, "0...", 0.32f, "A1", 0)
            .Beats(Taiko, "X.......", 0.4f, fill: "X...x.xx");
        // Both instruments play the tune at the same pitch. Score delays each note by its own
        // random time of up to 9 milliseconds, so the two do not start exactly together.
        Skate(score.Section(hunt)).Melody(Bell, huntTune, 0.24f).Melody(Flute, huntTune, 0.14f).Pad(Strings, 0.16f);
        return score.Finish(2.6f, 0.24f);

        // Returns the Score that it got, so that more layers can be chained. A second call without
        // a new Section would put the same layers on the same bars again.
        static Score Skate(Score section) =>
            section
                .Figure(Harp, "0234354323453432", 0.3f, "A2")
                .Figure(Bass, "0..0..0.", 0.3f, "A1", 0)
                .Beats(Taiko, "X.....x.", 0.42f)
                .Beats(Tom, "...x..x.", 0.22f, 0.35f, "...x.xxX..x.xXxx")
                .Beats(Shaker, "xxXxxxXx", 0.05f, -0.5f);
    }

    /// <summary>
    /// Six sections make 192 beats, about 86 seconds at 134 beats per minute.
    /// </summary>
    public static float[][] Ember()
    {
        const string forge = "Dm Dm Eb C Dm Bb Gm A";
        const string forgeTune = """
            D4:1.5 F4:.5 A4:2 | A4:1.5 G4:.5 F4 D4 | G4:1.5 Bb4:.5 Eb4:2 | E4:3 - |
            D4 F4 A4 D5 | D5:1.5 C5:.5 Bb4 F4 | Bb4:1.5 A4:.5 G4 D5 | C#5:3 -
            """;
        const string blaze = "Gm Dm Bb F Gm Dm Eb A";
        const string blazeTune =
            "G4 Bb4 D5:2 | F5:2 D5:2 | D5 C5:.5 Bb4:.5 F5:2 | C5:2 A4:2 | G4 Bb4 D5 G5 | A5:2 F5:2 | G5 Eb5 Bb4 Eb5 "
            + "| E5:2 C#5:2";
        var score = new Score(134, 4);
        Hammer(score.Section(forge));
        // The same chords come a second time, now with the tune, which the first section leaves
        // out.
        Hammer(score.Section(forge)).Melody(Horn, forgeTune, 0.42f).Pad(Strings, 0.13f);
        Hammer(score.Section(blaze))
            .Melody(Horn, blazeTune, 0.36f, -1)
            .Pad(Strings, 0.19f)
            .Beats(Snare, "....X..x....X...", 0.16f, 0.2f);
        score
            .Section("Bb F Gm Dm Bb F Eb A")
            .Pad(Strings, 0.24f, "D3")
            .Figure(Lute, "0.23.2.3", 0.3f, "A2")
            .Figure(Bass, "0...", 0.36f, "A1", 0)
            .Beats(Taiko, "X..X....", 0.5f, fill: "X..xX.xx");
        // The octave of 1 lifts the flute 12 semitones above the horn, so the highest note, D5,
        // sounds as D6.
        Hammer(score.Section(forge))
            .Melody(Horn, forgeTune, 0.36f)
            .Melody(Flute, forgeTune, 0.16f, 1)
            .Pad(Strings, 0.15f);
        Hammer(score.Section(blaze))
            .Melody(Horn, blazeTune, 0.38f, -1)
            .Melody(Flute, blazeTune, 0.14f)
            .Pad(Strings, 0.2f)
            .Beats(Snare, "....X..x....X...", 0.17f, 0.2f, "....X..x..x.XxXx");
        return score.Finish(1.5f, 0.16f);

        static Score Hammer(Score section) =>
            section
                .Figure(ShortStrings, "0.002.003.00232.", 0.4f, "A2")
                .Figure(Bass, "0.0.0..0", 0.3f, "A1", 0)
                .Beats(Taiko, "X.x.X..x", 0.54f)
                .Beats(Tom, ".x.x..xx", 0.25f, 0.35f, ".xxX.xxXx.xxXxXx");
    }

    /// <summary>
    /// Five sections make 160 beats, about 86 seconds at 112 beats per minute. All of them go
    /// through Prowl, so the accompaniment never pauses.
    /// </summary>
    public static float[][] Dungeon()
    {
        const string creep = "Gm Gm Eb D Gm Cm Eb D";
        const string creepTune = """
            G4:1.5 Bb4:.5 D5:2 | C5:1.5 Bb4:.5 A4 G4 | Bb4 G4 Eb5:2 | F#4:3 - |
            G4 Bb4 D5 G5 | Eb5:1.5 D5:.5 C5 G4 | Bb4:1.5 G4:.5 Eb4 G4 | A4:3 -
            """;
        const string depths = "Cm Gm Eb Bb Cm Gm Ab D";
        // The seventh bar, "C5 Ab4 Eb5 C5", continues in the second string. The space after its
        // first note must stay, or two notes would merge into one word.
        const string depthsTune =
            "C5 Eb5 G5:2 | D5:1.5 Bb4:.5 G4:2 | Eb5 D5:.5 C5:.5 Bb4:2 | D5:2 F5:2 | C5 Eb5 G5 C5 | Bb4:2 D5:2 | C5 "
            + "Ab4 Eb5 C5 | A4:2 F#5:2";
        var score = new Score(112, 4);
        Prowl(score.Section(creep)).Figure(Bell, "......3.", 0.14f, "G4", 0.4f);
        Prowl(score.Section(creep)).Melody(Flute, creepTune, 0.24f, -1).Pad(Strings, 0.14f, "D3");
        Prowl(score.Section(depths))
            .Melody(Horn, depthsTune, 0.36f, -1)
            .Pad(Strings, 0.2f)
            .Beats(Snare, "............X..x", 0.14f, 0.2f);
        Prowl(score.Section(creep))
            .Melody(Horn, creepTune, 0.34f)
            .Melody(Bell, creepTune, 0.1f)
            .Pad(Strings, 0.16f, "D3");
        Prowl(score.Section(depths))
            .Melody(Flute, depthsTune, 0.2f)
            .Melody(Horn, depthsTune, 0.32f, -1)
            .Pad(Strings, 0.2f)
            .Beats(Snare, "............X..x", 0.15f, 0.2f, "....x...X.x.Xxxx");
        return score.Finish(3.2f, 0.28f);

        static Score Prowl(Score section) =>
            section
                .Figure(Lute, "0..2.3..0..2.4.3", 0.32f, "G2")
                .Figure(Bass, "0..0..0.", 0.34f, "G1", 0)
                .Beats(Taiko, "X..x....", 0.5f)
                .Beats(Tom, "....x.x.", 0.26f, -0.35f, "....x.xx..x.xXxx")
                .Beats(Shaker, "..x...x.", 0.05f, 0.5f);
    }

    /// <summary>
    /// Six sections make 192 beats, about 87 seconds at 132 beats per minute.
    /// </summary>
    public static float[][] Tower()
    {
        const string climb = "Am F C G Am F Dm E";
        const string climbTune = """
            A4 E5:2 D5:.5 C5:.5 | F5:1.5 E5:.5 C5 A4 | G4 C5 E5:2 | D5:3 - |
            A4 C5 E5 A5 | A5:1.5 G5:.5 F5 C5 | D5:1.5 E5:.5 F5 A4 | E5:3 -
            """;
        const string gale = "F G Am Em F G C E";
        // The last bar holds G#5, the major third of the E chord that closes "gale". If that chord
        // changes to Em, this note has to change too.
        const string galeTune = """
            F4 A4 C5:2 | B4:1.5 D5:.5 G5:2 | E5 D5:.5 C5:.5 A4:2 | B4:2 G4:2 |
            A4 C5 F5:2 | G5:1.5 F5:.5 D5 B4 | E5 G5 C5 E5 | G#5:3 -
            """;
        var score = new Score(132, 4);
        Ride(score.Section(climb));
        Ride(score.Section(climb)).Melody(Horn, climbTune, 0.36f, -1).Pad(Strings, 0.15f);
        Ride(score.Section(gale))
            .Melody(Flute, galeTune, 0.22f)
            .Pad(Strings, 0.2f)
            .Beats(Snare, "X..x..X...X.x...", 0.13f, 0.2f);
        score
            .Section("F C G Am F C G E")
            .Pad(Strings, 0.25f)
            .Figure(Harp, "0234543223454323", 0.32f, "A2")
            .Figure(Bass, "0...", 0.34f, "A1", 0)
            .Beats(Taiko, "X.......", 0.45f, fill: "X..x..xx");
        // The horn plays one octave below the written notes and the flute plays them as written,
        // so the tune sounds in octaves.
        Ride(score.Section(climb)).Melody(Flute, climbTune, 0.2f).Melody(Horn, climbTune, 0.3f, -1).Pad(Strings, 0.17f);
        Ride(score.Section(gale))
            .Melody(Horn, galeTune, 0.38f, -1)
            .Melody(Bell, galeTune, 0.1f)
            .Pad(Strings, 0.22f)
            .Beats(Snare, "X..x..X...X.x...", 0.15f, 0.2f, "X..x..X.x.x.Xxxx");
        return score.Finish(2f, 0.2f);

        static Score Ride(Score section) =>
            section
                .Figure(ShortStrings, "0202302032023230", 0.36f, "A2")
                .Figure(Bass, "0...0.0.", 0.32f, "A1", 0)
                .Beats(Taiko, "X...x.X.", 0.5f)
                .Beats(Tom, "..xx..x.", 0.22f, 0.35f, "..xx.xxX..xxXxXx")
                .Beats(Shaker, "XxxXxxXx", 0.04f, -0.5f);
    }
}
