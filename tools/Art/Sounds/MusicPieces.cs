/*
 * Synthesises four drums and builds the looping pieces Start, Town, Fight and Boss with them. The
 * drums are made once, when the static fields are initialised, and are then handed to Rhythm as
 * instruments. A piece is written as strings of chords and notes, added section by section to one
 * Score; MixToLoop comes last because it returns finished samples instead of a Score to chain on.
 * Where an accompaniment recurs, a static local function adds it to a section and hands the
 * section back for more parts. The strings depend on each other: a tune needs one bar for each
 * chord, and its bars must add up to beatsPerBar.
 */
using static Orvane.Art.Sounds.Instruments;

namespace Orvane.Art.Sounds;

/// <summary>
/// Each public method returns the samples of a piece of music: [0] for the left channel, [1] for the right.
/// </summary>
internal static partial class MusicPieces
{
    /// <summary>
    /// Shared by the pieces of this class, so a new pitch or length is heard wherever Taiko is
    /// used. None of the four drum fields reads another, so their order is free.
    /// </summary>
    private static readonly Signal Taiko = Drum(hertz: 62, seconds: 0.9f);
    /// <summary>
    /// Twice the taiko's 62 hertz, which is exactly an octave higher, and less than half as long.
    /// </summary>
    private static readonly Signal Tom = Drum(hertz: 124, seconds: 0.4f);
    /// <summary>
    /// Normalize comes last because the filter and the decay both change the peak; Rhythm's level
    /// then scales a signal of known height. The seed is fixed so that the noise repeats from run
    /// to run, and differs from the snare's so that the two do not share their noise.
    /// </summary>
    private static readonly Signal Shaker = Signal
        .Noise(seconds: 0.11f, seed: 3)
        .BandPass(hertz: 5200, sharpness: 1.2f)
        .WithDecay(0.012f)
        .Normalize(1);
    /// <summary>
    /// The noise is normalised before the drum is mixed in, so 0.6 weighs the drum against a noise
    /// whose peak is 1. Normalising at the end would instead rescale the two together.
    /// </summary>
    private static readonly Signal Snare = Signal
        .Noise(seconds: 0.22f, seed: 4)
        .BandPass(hertz: 1900, toHertz: 1300, sharpness: 0.8f)
        .WithDecay()
        .Normalize(1)
        .MixIn(Drum(hertz: 190, seconds: 0.14f), level: 0.6f);

    /// <summary>
    /// A four-chord introduction leads to verse, rise and verse: 4 + 3 * 8 = 28 bars, or 112 beats,
    /// about 88 seconds at 76 per minute. Only rise has a drum.
    /// </summary>
    public static float[][] Start()
    {
        const string verse = "Dm Bb F C Dm Bb C Dm";
        // The first bar adds up as 1.5 + .5 + 1 + .5 + .5 = 4 beats. A "-" is a rest and counts
        // one beat like a bare note, so "G4:3 -" also fills its bar.
        const string verseTune = """
            A4:1.5 D5:.5 F5 E5:.5 D5:.5 | D5:3 F5 | C5:1.5 A4:.5 F4 A4 | G4:3 - |
            A4:1.5 D5:.5 F5 G5 | F5:1.5 D5:.5 Bb4 D5 | E5:1.5 D5:.5 C5 E5 | D5:3 -
            """;
        const string rise = "Bb F Gm Dm Bb F Gm C";
        const string riseTune = """
            F4 Bb4 D5:2 | C5:1.5 Bb4:.5 A4:2 | G4 Bb4 D5:1.5 C5:.5 | A4:3 - |
            F4 Bb4 D5 F5 | F5:1.5 G5:.5 C5:2 | D5:1.5 C5:.5 Bb4 G4 | C5:3 -
            """;
        var score = new Score(beatsPerMinute: 76, beatsPerBar: 4);
        score
            .Section("Dm Bb F C")
            .HeldChords(Strings, level: 0.2f)
            .Arpeggio(Harp, pattern: "02345432", level: 0.4f, lowest: "A2")
            .Arpeggio(Bass, pattern: "0...", level: 0.3f, lowest: "A1", pan: 0)
            .Arpeggio(Bell, pattern: "..3...2.", level: 0.12f, lowest: "A4", pan: 0.4f);
        score
            .Section(verse)
            .HeldChords(Strings, level: 0.19f)
            .Arpeggio(Harp, pattern: "02345432", level: 0.34f, lowest: "A2")
            .Arpeggio(Bass, pattern: "0...", level: 0.32f, lowest: "A1", pan: 0)
            .Melody(Flute, verseTune, level: 0.24f);
        // The harp has twelve steps here against eight in the verse. Over a bar of four beats that
        // is three notes to a beat instead of two, so the music quickens while the tempo stays the
        // same.
        score
            .Section(rise)
            .HeldChords(Strings, level: 0.26f, "C4")
            .Arpeggio(Harp, pattern: "023453465432", level: 0.27f, lowest: "A2")
            .Arpeggio(Bass, pattern: "0.2.", level: 0.36f, lowest: "A1", pan: 0)
            .Melody(Horn, riseTune, level: 0.4f, octave: -1)
            .Rhythm(Taiko, rhythm: "X.......", level: 0.4f, fill: "X.....xx");
        // Repeats the verse with the bell in place of the flute and gaps in the harp pattern. It
        // ends on Dm, the chord the introduction starts with, so the harmony does not change where
        // the loop closes.
        score
            .Section(verse)
            .HeldChords(Strings, level: 0.2f)
            .Arpeggio(Harp, pattern: "0.23.43.", level: 0.36f, lowest: "A2")
            .Arpeggio(Bass, pattern: "0...", level: 0.3f, lowest: "A1", pan: 0)
            .Melody(Bell, verseTune, level: 0.3f);
        return score.MixToLoop(reverbSeconds: 2.8f, reverbLevel: 0.26f);
    }

    /// <summary>
    /// Has three beats to a bar, so its patterns are 3, 6 or 12 steps long and divide evenly over
    /// the beats; a pattern of eight would not. Seven sections of eight bars make 168 beats, about
    /// 97 seconds at 104 per minute.
    /// </summary>
    public static float[][] Town()
    {
        const string dance = "G D Em C G C D G";
        const string danceTune =
            "B4 D5 G5 | F#5:1.5 E5:.5 D5 | E5 G5 B4 | C5:2 E5 | D5:1.5 C5:.5 B4 | C5 E5 G4 | A4 D5 F#4 | G4:2 -";
        const string stroll = "Em Bm C G Am Em C D";
        const string strollTune =
            "G5:1.5 F#5:.5 E5 | D5:2 B4 | C5 E5 G5 | D5:2 - | C5:1.5 B4:.5 A4 | B4 E5 G5 | E5:1.5 D5:.5 C5 | A4:2 -";
        const string fountain = "C G Am Em C G Am D";
        const string fountainTune = "E5:2 G5 | D5:3 | C5:2 E5 | B4:3 | G4 C5 E5 | D5:2 B4 | A4 C5 E5 | D5:2 -";
        var score = new Score(beatsPerMinute: 104, beatsPerBar: 3);
        Walk(score.Section(dance)).Arpeggio(Harp, pattern: "......5.4.3.", level: 0.13f, lowest: "G3", pan: 0.4f);
        Walk(score.Section(dance))
            .Melody(Flute, danceTune, level: 0.2f)
            .Rhythm(Shaker, rhythm: "..x.Xx", level: 0.035f, pan: 0.5f);
        Walk(score.Section(stroll))
            .Melody(Flute, strollTune, level: 0.2f)
            .HeldChords(Strings, level: 0.11f)
            .Rhythm(Tom, rhythm: "X....x", level: 0.12f, pan: -0.2f);
        score
            .Section(fountain)
            .HeldChords(Strings, level: 0.15f)
            .Arpeggio(Harp, pattern: "023432", level: 0.3f, lowest: "G2")
            .Melody(Bell, fountainTune, level: 0.24f);
        Walk(score.Section(stroll)).Melody(Harp, strollTune, level: 0.36f).HeldChords(Strings, level: 0.09f);
        Walk(score.Section(dance))
            .Melody(Flute, danceTune, level: 0.19f)
            .Melody(Bell, danceTune, level: 0.09f)
            .HeldChords(Strings, level: 0.11f)
            .Rhythm(Shaker, rhythm: "..x.Xx", level: 0.035f, pan: 0.5f)
            .Rhythm(Tom, rhythm: "X....x", level: 0.12f, pan: -0.2f);
        // The second fountain gives the bell's tune to the horn an octave lower and the harp's
        // part to the lute. Its final D is the dominant of G, the chord on which dance starts the
        // loop again.
        score
            .Section(fountain)
            .HeldChords(Strings, level: 0.13f)
            .Arpeggio(Lute, pattern: "0.2.3.", level: 0.3f, lowest: "G2")
            .Melody(Horn, fountainTune, level: 0.2f, octave: -1);
        return score.MixToLoop(reverbSeconds: 1.8f, reverbLevel: 0.2f);

        // Adds no drums. The callers add shaker and tom themselves, which lets the first dance and
        // the second stroll go without.
        static Score Walk(Score section) =>
            section
                .Arpeggio(Lute, pattern: "023424", level: 0.3f, lowest: "G2")
                .Arpeggio(Bass, pattern: "0..", level: 0.28f, lowest: "A1", pan: 0);
    }

    /// <summary>
    /// Six sections of eight bars make 192 beats, exactly 90 seconds at 128 per minute.
    /// </summary>
    public static float[][] Fight()
    {
        const string charge = "Em Em C D Em G C D";
        // Several bars split their four beats as 1.5 + 1.5 + 1, for example "C5:1.5 G4:1.5 E4".
        // The notes then start on beats 0, 1.5 and 3, where Drive's bass and taiko also strike.
        const string chargeTune = """
            E4:1.5 B4:1.5 A4:.5 G4:.5 | B4:3 - | C5:1.5 G4:1.5 E4 | F#4:1.5 A4:1.5 D4 |
            E4:1.5 B4:1.5 E5 | D5:1.5 B4:1.5 G4 | C5:1.5 B4:.5 G4 E4 | A4:3 -
            """;
        const string rally = "Am Em C G Am Em C Bm";
        // The cut falls inside bar 7, so the space after "G5" is needed to keep it apart from the
        // "E5" that follows.
        const string rallyTune =
            "A4 C5 E5:2 | G5:1.5 F#5:.5 E5:2 | E5 D5:.5 C5:.5 G4:2 | B4:2 D5:2 | A4 C5 E5:2 | G5:1.5 A5:.5 B5:2 | G5 "
            + "E5 C5 E5 | F#5:3 -";
        var score = new Score(beatsPerMinute: 128, beatsPerBar: 4);
        Drive(score.Section(charge));
        Drive(score.Section(charge)).Melody(Horn, chargeTune, level: 0.4f).HeldChords(Strings, level: 0.12f);
        Drive(score.Section(rally))
            .Melody(Flute, rallyTune, level: 0.22f)
            .HeldChords(Strings, level: 0.18f)
            .Rhythm(Snare, rhythm: "....X.......X..x", level: 0.15f, pan: 0.2f);
        score
            .Section("C G Am Em C G Am Bm")
            .HeldChords(Strings, level: 0.22f)
            .Arpeggio(Harp, pattern: "02343234", level: 0.36f, lowest: "A2")
            .Arpeggio(Bass, pattern: "0...", level: 0.34f, lowest: "A1", pan: 0)
            .Rhythm(Taiko, rhythm: "X.......", level: 0.45f, fill: "X...x.xx");
        // The horn drops an octave and the held chords are left out, which leaves the middle range
        // to the lute, panned well to one side.
        Drive(score.Section(charge))
            .Melody(Horn, chargeTune, level: 0.34f, octave: -1)
            .Arpeggio(Lute, pattern: "3454", level: 0.2f, lowest: "A3", pan: 0.45f);
        Drive(score.Section(rally))
            .Melody(Horn, rallyTune, level: 0.38f, octave: -1)
            .Melody(Flute, rallyTune, level: 0.15f)
            .HeldChords(Strings, level: 0.18f)
            .Rhythm(Snare, rhythm: "....X.......X..x", level: 0.16f, pan: 0.2f, fill: "....X..x..x.Xxxx");
        return score.MixToLoop(reverbSeconds: 1.6f, reverbLevel: 0.16f);

        // Bass and taiko both use steps 0, 3 and 6 of eight. In half beats these are 0, 1.5 and 3,
        // the accents of chargeTune, so a change to one pattern affects how all three fit.
        static Score Drive(Score section) =>
            section
                .Arpeggio(ShortStrings, pattern: "00302032", level: 0.4f, lowest: "A2")
                .Arpeggio(Bass, pattern: "0..0..0.", level: 0.3f, lowest: "A1", pan: 0)
                .Rhythm(Taiko, "X..x..X.", level: 0.5f)
                .Rhythm(Tom, rhythm: "..x..x.x", level: 0.26f, pan: 0.35f, fill: "....x.xxX.x.Xxxx")
                .Rhythm(Shaker, rhythm: "xXxXxXxX", level: 0.04f, pan: -0.5f);
    }

    /// <summary>
    /// Six sections of eight bars make 192 beats, about 82 seconds at 140 per minute. The last
    /// chord, G, is the dominant of the opening Cm and carries the loop round.
    /// </summary>
    public static float[][] Boss()
    {
        const string threat = "Cm Cm Ab G Cm Cm Fm G";
        const string threatTune = """
            C4:1.5 Eb4:.5 G4:2 | G4:1.5 F4:.5 Eb4 C4 | Ab4:1.5 G4:.5 Eb4:2 | D4:3 - |
            C4:1.5 Eb4:.5 G4 C5 | Eb5:1.5 D5:.5 C5 G4 | Ab4:1.5 C5:.5 F4:2 | G4:3 -
            """;
        const string stand = "Fm Cm Ab Eb Fm Cm Ab G";
        const string standTune =
            "F4 Ab4 C5:2 | Eb5:2 C5:2 | C5 Bb4:.5 Ab4:.5 Eb5:2 | Bb4:2 G4:2 | F4 Ab4 C5 F5 | G5:2 Eb5:2 | Eb5 C5 Ab4 "
            + "C5 | B4:2 D5:2";
        var score = new Score(beatsPerMinute: 140, beatsPerBar: 4);
        Storm(score.Section(threat)).Arpeggio(Bell, pattern: "0...", level: 0.16f, lowest: "G3", pan: 0.3f);
        Storm(score.Section(threat))
            .Melody(Horn, threatTune, level: 0.46f, octave: -1)
            .HeldChords(Strings, level: 0.15f);
        Storm(score.Section(stand))
            .Melody(Horn, standTune, level: 0.42f)
            .HeldChords(Strings, level: 0.2f, "C4")
            .Rhythm(Snare, rhythm: "....X..x....X.xx", level: 0.18f, pan: 0.2f);
        score
            .Section("Ab Eb Fm Cm Ab Eb Fm G")
            .HeldChords(Strings, level: 0.26f, "D3")
            .Arpeggio(Bell, pattern: "3.2.1.2.", level: 0.15f, lowest: "G3", pan: 0.3f)
            .Arpeggio(Bass, pattern: "0...", level: 0.36f, lowest: "G1", pan: 0)
            .Rhythm(Taiko, rhythm: "X..x....", level: 0.55f, fill: "X..xX.xx");
        // Two horns play the same tune an octave apart, the lower one more quietly, to thicken the
        // return of threat without a new instrument.
        Storm(score.Section(threat))
            .Melody(Horn, threatTune, level: 0.4f)
            .Melody(Horn, threatTune, level: 0.26f, octave: -1)
            .HeldChords(Strings, level: 0.15f);
        // The horn moves an octave below its first statement of stand, and the flute takes over
        // the written pitch.
        Storm(score.Section(stand))
            .Melody(Horn, standTune, level: 0.38f, octave: -1)
            .Melody(Flute, standTune, level: 0.18f)
            .HeldChords(Strings, level: 0.22f, "C4")
            .Rhythm(Snare, rhythm: "....X..x....X.xx", level: 0.19f, pan: 0.2f, fill: "x.x.X.xxx.xxXxxx");
        return score.MixToLoop(reverbSeconds: 2.1f, reverbLevel: 0.18f);

        // The low limits of G matter for the G and Ab chords. By Notes.Chord, a lowest of G1 (31)
        // puts their roots at 31 and 32, while A1 (33) would lift them to 43 and 44; the root of
        // Cm is 36 either way.
        static Score Storm(Score section) =>
            section
                .Arpeggio(ShortStrings, pattern: "0.003.002.003.21", level: 0.42f, lowest: "G2")
                .Arpeggio(Bass, pattern: "0.00.0.0", level: 0.28f, lowest: "G1", pan: 0)
                .Rhythm(Taiko, "X.xX..X.", level: 0.58f)
                .Rhythm(Tom, rhythm: ".x..Xx.x", level: 0.28f, pan: -0.35f, fill: "x.xxX.xxX.xxXxXx");
    }
}
