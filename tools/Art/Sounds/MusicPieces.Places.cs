/*
 * Builds four looping stereo pieces, Ice, Ember, Dungeon and Tower, from chords and tunes written
 * as text. A method creates one Score with a tempo and a bar length, adds sections to it in turn,
 * and ends with MixToLoop, which turns the whole into samples. The results of the section chains
 * are dropped, so the score itself has to hold what they add. In each method a static local
 * function lays down the recurring bass and drums, and its caller chains melody, chords and extra
 * drums on top. The drum signals are static fields of the class, shared by the pieces.
 */
using static Orvane.Art.Sounds.Instruments;

namespace Orvane.Art.Sounds;

internal static partial class MusicPieces
{
    /// <summary>
    /// Plays five sections of eight chords: hunt twice, drift, a bridge with its own chords, and
    /// hunt again. With one chord to a bar that is 40 bars or 160 beats, which at 122 beats per
    /// minute last about 79 seconds.
    /// </summary>
    public static float[][] Ice()
    {
        const string hunt = "Bm G D A Bm G Em F#m";
        // A bare note lasts one beat and a colon sets another length, so "B4 D5 F#5:2" makes 1 + 1
        // + 2 = 4 beats. The eight bars pair off with the eight chords of hunt: the C#5 held in
        // bars 4 and 8 belongs to both A and F#m. An edit has to keep both the bar count and the
        // four beats.
        const string huntTune = """
            B4 D5 F#5:2 | G5:1.5 F#5:.5 D5:2 | F#5:1.5 E5:.5 D5 A4 | C#5:3 - |
            B4 D5 F#5 B5 | A5:1.5 G5:.5 D5:2 | E5 G5 B4 E5 | C#5:3 -
            """;
        const string drift = "Em Bm G D Em Bm A F#m";
        const string driftTune = """
            G4 B4 E5:2 | D5:1.5 C#5:.5 B4:2 | B4 D5 G5:2 | F#5:3 - |
            E5:1.5 F#5:.5 G5 E5 | D5 B4 F#5:2 | E5:1.5 C#5:.5 A4 E5 | C#5:3 -
            """;
        var score = new Score(beatsPerMinute: 122, beatsPerBar: 4);
        Skate(score.Section(hunt)).Arpeggio(Bell, pattern: "0.3.4.3.", level: 0.13f, lowest: "B4", pan: 0.4f);
        Skate(score.Section(hunt)).Melody(Flute, huntTune, level: 0.24f).HeldChords(Strings, level: 0.13f);
        Skate(score.Section(drift))
            .Melody(Horn, driftTune, level: 0.34f, octave: -1)
            .HeldChords(Strings, level: 0.18f)
            .Rhythm(Snare, rhythm: "....x.......x..x", level: 0.13f, pan: 0.2f);
        // The bridge does without Skate, so the running harp, the tom and the shaker fall silent
        // and the taiko keeps one stroke in eight steps instead of two. This makes room for the
        // return of hunt.
        score
            .Section("G D Em Bm G D A F#m")
            .HeldChords(Strings, level: 0.22f)
            .Arpeggio(Bell, pattern: "5.4.3.4.", level: 0.14f, lowest: "B3", pan: 0.35f)
            .Arpeggio(Bass, pattern: "0...", level: 0.32f, lowest: "A1", pan: 0)
            .Rhythm(Taiko, rhythm: "X.......", level: 0.4f, fill: "X...x.xx");
        Skate(score.Section(hunt))
            .Melody(Bell, huntTune, level: 0.24f)
            .Melody(Flute, huntTune, level: 0.14f)
            .HeldChords(Strings, level: 0.16f);
        return score.MixToLoop(reverbSeconds: 2.6f, reverbLevel: 0.24f);

        // Returns the section so that the caller can go on chaining. Tom and shaker have pans of
        // opposite sign and so sit on opposite sides, while the bass is given 0 to stay in the
        // middle.
        static Score Skate(Score section) =>
            section
                .Arpeggio(Harp, pattern: "0234354323453432", level: 0.3f, lowest: "A2")
                .Arpeggio(Bass, pattern: "0..0..0.", level: 0.3f, lowest: "A1", pan: 0)
                .Rhythm(Taiko, "X.....x.", level: 0.42f)
                .Rhythm(Tom, rhythm: "...x..x.", level: 0.22f, pan: 0.35f, fill: "...x.xxX..x.xXxx")
                .Rhythm(Shaker, rhythm: "xxXxxxXx", level: 0.05f, pan: -0.5f);
    }

    /// <summary>
    /// Six sections of eight bars make 192 beats, about 86 seconds at 134 per minute. The last one
    /// ends on A, the dominant of the Dm that opens the piece, so the jump back to the start
    /// resolves like a cadence.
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
        var score = new Score(beatsPerMinute: 134, beatsPerBar: 4);
        Hammer(score.Section(forge));
        Hammer(score.Section(forge)).Melody(Horn, forgeTune, level: 0.42f).HeldChords(Strings, level: 0.13f);
        Hammer(score.Section(blaze))
            .Melody(Horn, blazeTune, level: 0.36f, octave: -1)
            .HeldChords(Strings, level: 0.19f)
            .Rhythm(Snare, rhythm: "....X..x....X...", level: 0.16f, pan: 0.2f);
        // "D3" can follow by position only because the named level stands in its own place; C#
        // rejects the call if the named argument is moved.
        score
            .Section("Bb F Gm Dm Bb F Eb A")
            .HeldChords(Strings, level: 0.24f, "D3")
            .Arpeggio(Lute, pattern: "0.23.2.3", level: 0.3f, lowest: "A2")
            .Arpeggio(Bass, pattern: "0...", level: 0.36f, lowest: "A1", pan: 0)
            .Rhythm(Taiko, rhythm: "X..X....", level: 0.5f, fill: "X..xX.xx");
        Hammer(score.Section(forge))
            .Melody(Horn, forgeTune, level: 0.36f)
            .Melody(Flute, forgeTune, level: 0.16f, octave: 1)
            .HeldChords(Strings, level: 0.15f);
        // The horn plays an octave below the written tune and the flute at written pitch, so the
        // two double each other: the first G4 sounds with a G3.
        Hammer(score.Section(blaze))
            .Melody(Horn, blazeTune, level: 0.38f, octave: -1)
            .Melody(Flute, blazeTune, level: 0.14f)
            .HeldChords(Strings, level: 0.2f)
            .Rhythm(Snare, rhythm: "....X..x....X...", level: 0.17f, pan: 0.2f, fill: "....X..x..x.XxXx");
        return score.MixToLoop(reverbSeconds: 1.5f, reverbLevel: 0.16f);

        // Taiko strokes fall on steps 0, 2, 4 and 7 and tom strokes on 1, 3, 6 and 7. The tom thus
        // fills the taiko's gaps and meets it only on the last step.
        static Score Hammer(Score section) =>
            section
                .Arpeggio(ShortStrings, pattern: "0.002.003.00232.", level: 0.4f, lowest: "A2")
                .Arpeggio(Bass, pattern: "0.0.0..0", level: 0.3f, lowest: "A1", pan: 0)
                .Rhythm(Taiko, "X.x.X..x", level: 0.54f)
                .Rhythm(Tom, rhythm: ".x.x..xx", level: 0.25f, pan: 0.35f, fill: ".xxX.xxXx.xxXxXx");
    }

    /// <summary>
    /// All five sections go through Prowl, so the pulse does not pause, and contrast comes from the
    /// instrument that carries the tune. The 160 beats last about 86 seconds at 112 per minute.
    /// </summary>
    public static float[][] Dungeon()
    {
        const string creep = "Gm Gm Eb D Gm Cm Eb D";
        const string creepTune = """
            G4:1.5 Bb4:.5 D5:2 | C5:1.5 Bb4:.5 A4 G4 | Bb4 G4 Eb5:2 | F#4:3 - |
            G4 Bb4 D5 G5 | Eb5:1.5 D5:.5 C5 G4 | Bb4:1.5 G4:.5 Eb4 G4 | A4:3 -
            """;
        const string depths = "Cm Gm Eb Bb Cm Gm Ab D";
        // The string is cut inside bar 7. The space before the closing quote keeps "C5" and "Ab4"
        // apart; without it they would run together as one word.
        const string depthsTune =
            "C5 Eb5 G5:2 | D5:1.5 Bb4:.5 G4:2 | Eb5 D5:.5 C5:.5 Bb4:2 | D5:2 F5:2 | C5 Eb5 G5 C5 | Bb4:2 D5:2 | C5 "
            + "Ab4 Eb5 C5 | A4:2 F#5:2";
        var score = new Score(beatsPerMinute: 112, beatsPerBar: 4);
        Prowl(score.Section(creep)).Arpeggio(Bell, pattern: "......3.", level: 0.14f, lowest: "G4", pan: 0.4f);
        Prowl(score.Section(creep))
            .Melody(Flute, creepTune, level: 0.24f, octave: -1)
            .HeldChords(Strings, level: 0.14f, "D3");
        Prowl(score.Section(depths))
            .Melody(Horn, depthsTune, level: 0.36f, octave: -1)
            .HeldChords(Strings, level: 0.2f)
            .Rhythm(Snare, rhythm: "............X..x", level: 0.14f, pan: 0.2f);
        Prowl(score.Section(creep))
            .Melody(Horn, creepTune, level: 0.34f)
            .Melody(Bell, creepTune, level: 0.1f)
            .HeldChords(Strings, level: 0.16f, "D3");
        Prowl(score.Section(depths))
            .Melody(Flute, depthsTune, level: 0.2f)
            .Melody(Horn, depthsTune, level: 0.32f, octave: -1)
            .HeldChords(Strings, level: 0.2f)
            .Rhythm(Snare, rhythm: "............X..x", level: 0.15f, pan: 0.2f, fill: "....x...X.x.Xxxx");
        return score.MixToLoop(reverbSeconds: 3.2f, reverbLevel: 0.28f);

        // The bass starts from G1 to put the home chord at the very bottom. By Notes.Chord, the
        // root of Gm is 31 with a lowest of G1 (31), but 43, an octave higher, with A1 (33).
        static Score Prowl(Score section) =>
            section
                .Arpeggio(Lute, pattern: "0..2.3..0..2.4.3", level: 0.32f, lowest: "G2")
                .Arpeggio(Bass, pattern: "0..0..0.", level: 0.34f, lowest: "G1", pan: 0)
                .Rhythm(Taiko, "X..x....", level: 0.5f)
                .Rhythm(Tom, rhythm: "....x.x.", level: 0.26f, pan: -0.35f, fill: "....x.xx..x.xXxx")
                .Rhythm(Shaker, rhythm: "..x...x.", level: 0.05f, pan: 0.5f);
    }

    /// <summary>
    /// Six sections make 192 beats, about 87 seconds at 132 per minute. The closing E major leads
    /// back to the opening Am.
    /// </summary>
    public static float[][] Tower()
    {
        const string climb = "Am F C G Am F Dm E";
        const string climbTune = """
            A4 E5:2 D5:.5 C5:.5 | F5:1.5 E5:.5 C5 A4 | G4 C5 E5:2 | D5:3 - |
            A4 C5 E5 A5 | A5:1.5 G5:.5 F5 C5 | D5:1.5 E5:.5 F5 A4 | E5:3 -
            """;
        const string gale = "F G Am Em F G C E";
        const string galeTune = """
            F4 A4 C5:2 | B4:1.5 D5:.5 G5:2 | E5 D5:.5 C5:.5 A4:2 | B4:2 G4:2 |
            A4 C5 F5:2 | G5:1.5 F5:.5 D5 B4 | E5 G5 C5 E5 | G#5:3 -
            """;
        var score = new Score(beatsPerMinute: 132, beatsPerBar: 4);
        Ride(score.Section(climb));
        Ride(score.Section(climb)).Melody(Horn, climbTune, level: 0.36f, octave: -1).HeldChords(Strings, level: 0.15f);
        // The snare strikes steps 0, 3, 6, 10 and 12 of sixteen, an uneven 3 + 3 + 4 + 2 + 4 that
        // pulls against the regular beat.
        Ride(score.Section(gale))
            .Melody(Flute, galeTune, level: 0.22f)
            .HeldChords(Strings, level: 0.2f)
            .Rhythm(Snare, rhythm: "X..x..X...X.x...", level: 0.13f, pan: 0.2f);
        // The harp takes over the sixteen-step motion from the short strings, so the bridge keeps
        // moving although Ride's tom and shaker are gone.
        score
            .Section("F C G Am F C G E")
            .HeldChords(Strings, level: 0.25f)
            .Arpeggio(Harp, pattern: "0234543223454323", level: 0.32f, lowest: "A2")
            .Arpeggio(Bass, pattern: "0...", level: 0.34f, lowest: "A1", pan: 0)
            .Rhythm(Taiko, rhythm: "X.......", level: 0.45f, fill: "X..x..xx");
        Ride(score.Section(climb))
            .Melody(Flute, climbTune, level: 0.2f)
            .Melody(Horn, climbTune, level: 0.3f, octave: -1)
            .HeldChords(Strings, level: 0.17f);
        Ride(score.Section(gale))
            .Melody(Horn, galeTune, level: 0.38f, octave: -1)
            .Melody(Bell, galeTune, level: 0.1f)
            .HeldChords(Strings, level: 0.22f)
            .Rhythm(Snare, rhythm: "X..x..X...X.x...", level: 0.15f, pan: 0.2f, fill: "X..x..X.x.x.Xxxx");
        return score.MixToLoop(reverbSeconds: 2f, reverbLevel: 0.2f);

        // Bass and taiko share steps 0, 4 and 6. Change both patterns together to keep them
        // locked.
        static Score Ride(Score section) =>
            section
                .Arpeggio(ShortStrings, pattern: "0202302032023230", level: 0.36f, lowest: "A2")
                .Arpeggio(Bass, pattern: "0...0.0.", level: 0.32f, lowest: "A1", pan: 0)
                .Rhythm(Taiko, "X...x.X.", level: 0.5f)
                .Rhythm(Tom, rhythm: "..xx..x.", level: 0.22f, pan: 0.35f, fill: "..xx.xxX..xxXxXx")
                .Rhythm(Shaker, rhythm: "XxxXxxXx", level: 0.04f, pan: -0.5f);
    }
}
