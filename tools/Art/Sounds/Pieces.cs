/*
 * Writes four pieces as chord names, note strings and step patterns, and renders them to sample
 * arrays. A method starts a Score from beats per minute and beats per bar, then opens sections to
 * which Pad, Figure, Melody and Beats add parts. The chains' results are discarded, so the score
 * has to keep the parts until Finish, the last call, turns them into samples. Walk, Drive and
 * Storm each add a recurring accompaniment to a section and return it for further chaining. The
 * four drums are built once and shared by the methods.
 */
using static Orvane.Art.Sounds.Instruments;

namespace Orvane.Art.Sounds;

/// <summary>
/// The pieces. Each hands its tunes from one instrument to another and rests in between, so that it bears repeating.
/// </summary>
internal static partial class Pieces
{
    /// <summary>
    /// The arguments are hertz and seconds: a low drum of 62 hertz that lasts 0.9 seconds.
    /// </summary>
    private static readonly Signal Taiko = Drum(62, 0.9f);
    private static readonly Signal Tom = Drum(124, 0.4f);
    /// <summary>
    /// Sharpness is named because the second place belongs to another frequency, which the shaker
    /// leaves out; by position, 1.2 would be taken for that frequency. Peak follows the filter and
    /// Struck, since both change the height of the signal.
    /// </summary>
    private static readonly Signal Shaker = Signal.Noise(0.11f, 3).Band(5200, sharpness: 1.2f).Struck(0.012f).Peak(1);
    /// <summary>
    /// Peak(1) stands before With, so the drum's 0.6 is measured against noise of a known height.
    /// The band moves from 1900 down to 1300 hertz.
    /// </summary>
    private static readonly Signal Snare = Signal
        .Noise(0.22f, 4)
        .Band(1900, 1300, 0.8f)
        .Struck()
        .Peak(1)
        .With(Drum(190, 0.14f), 0.6f);

    /// <summary>
    /// A bar lasts 4 * 60 / 76, or about 3.2 seconds, and the 4 + 8 + 8 + 8 = 28 bars about 88
    /// seconds.
    /// </summary>
    public static float[][] Start()
    {
        const string verse = "Dm Bb F C Dm Bb C Dm";
        // The eight bars match the eight chords of verse, and each adds up to four beats: "D5:3
        // F5" is 3 + 1. The line break comes after a bar line, so it does not split a bar.
        const string verseTune = """
            A4:1.5 D5:.5 F5 E5:.5 D5:.5 | D5:3 F5 | C5:1.5 A4:.5 F4 A4 | G4:3 - |
            A4:1.5 D5:.5 F5 G5 | F5:1.5 D5:.5 Bb4 D5 | E5:1.5 D5:.5 C5 E5 | D5:3 -
            """;
        const string rise = "Bb F Gm Dm Bb F Gm C";
        const string riseTune = """
            F4 Bb4 D5:2 | C5:1.5 Bb4:.5 A4:2 | G4 Bb4 D5:1.5 C5:.5 | A4:3 - |
            F4 Bb4 D5 F5 | F5:1.5 G5:.5 C5:2 | D5:1.5 C5:.5 Bb4 G4 | C5:3 -
            """;
        var score = new Score(76, 4);
        score
            .Section("Dm Bb F C")
            .Pad(Strings, 0.2f)
            .Figure(Harp, "02345432", 0.4f, "A2")
            .Figure(Bass, "0...", 0.3f, "A1", 0)
            .Figure(Bell, "..3...2.", 0.12f, "A4", 0.4f);
        score
            .Section(verse)
            .Pad(Strings, 0.19f)
            .Figure(Harp, "02345432", 0.34f, "A2")
            .Figure(Bass, "0...", 0.32f, "A1", 0)
            .Melody(Flute, verseTune, 0.24f);
        // The fill is named because the fourth place of Beats is the pan, which keeps its default
        // here. The twelve-step harp figure is denser than the verse's eight steps and lifts this
        // section without a change of tempo.
        score
            .Section(rise)
            .Pad(Strings, 0.26f, "C4")
            .Figure(Harp, "023453465432", 0.27f, "A2")
            .Figure(Bass, "0.2.", 0.36f, "A1", 0)
            .Melody(Horn, riseTune, 0.4f, -1)
            .Beats(Taiko, "X.......", 0.4f, fill: "X.....xx");
        score
            .Section(verse)
            .Pad(Strings, 0.2f)
            .Figure(Harp, "0.23.43.", 0.36f, "A2")
            .Figure(Bass, "0...", 0.3f, "A1", 0)
            .Melody(Bell, verseTune, 0.3f);
        return score.Finish(2.8f, 0.26f);
    }

    /// <summary>
    /// The order is dance twice, stroll, fountain, stroll, dance, fountain. At three beats to a bar
    /// the 56 bars make 168 beats, about 97 seconds.
    /// </summary>
    public static float[][] Town()
    {
        const string dance = "G D Em C G C D G";
        // Bars hold three beats, as in "F#5:1.5 E5:.5 D5", so a tune from one of the four-beat
        // pieces would not fit here.
        const string danceTune =
            "B4 D5 G5 | F#5:1.5 E5:.5 D5 | E5 G5 B4 | C5:2 E5 | D5:1.5 C5:.5 B4 | C5 E5 G4 | A4 D5 F#4 | G4:2 -";
        const string stroll = "Em Bm C G Am Em C D";
        const string strollTune =
            "G5:1.5 F#5:.5 E5 | D5:2 B4 | C5 E5 G5 | D5:2 - | C5:1.5 B4:.5 A4 | B4 E5 G5 | E5:1.5 D5:.5 C5 | A4:2 -";
        const string fountain = "C G Am Em C G Am D";
        const string fountainTune = "E5:2 G5 | D5:3 | C5:2 E5 | B4:3 | G4 C5 E5 | D5:2 B4 | A4 C5 E5 | D5:2 -";
        var score = new Score(104, 3);
        // Walk runs first and the harp is added to the section it returns. The figure is silent
        // for its first six steps, so it answers the lute in the second half.
        Walk(score.Section(dance)).Figure(Harp, "......5.4.3.", 0.13f, "G3", 0.4f);
        Walk(score.Section(dance)).Melody(Flute, danceTune, 0.2f).Beats(Shaker, "..x.Xx", 0.035f, 0.5f);
        Walk(score.Section(stroll))
            .Melody(Flute, strollTune, 0.2f)
            .Pad(Strings, 0.11f)
            .Beats(Tom, "X....x", 0.12f, -0.2f);
        score
            .Section(fountain)
            .Pad(Strings, 0.15f)
            .Figure(Harp, "023432", 0.3f, "G2")
            .Melody(Bell, fountainTune, 0.24f);
        Walk(score.Section(stroll)).Melody(Harp, strollTune, 0.36f).Pad(Strings, 0.09f);
        Walk(score.Section(dance))
            .Melody(Flute, danceTune, 0.19f)
            .Melody(Bell, danceTune, 0.09f)
            .Pad(Strings, 0.11f)
            .Beats(Shaker, "..x.Xx", 0.035f, 0.5f)
            .Beats(Tom, "X....x", 0.12f, -0.2f);
        score
            .Section(fountain)
            .Pad(Strings, 0.13f)
            .Figure(Lute, "0.2.3.", 0.3f, "G2")
            .Melody(Horn, fountainTune, 0.2f, -1);
        return score.Finish(1.8f, 0.2f);

        // The final 0 is the pan, which holds the bass in the middle; the lute leaves it at the
        // default of Figure.
        static Score Walk(Score section) =>
            section.Figure(Lute, "023424", 0.3f, "G2").Figure(Bass, "0..", 0.28f, "A1", 0);
    }

    /// <summary>
    /// Six sections of eight bars make 192 beats, exactly 90 seconds at 128 per minute.
    /// </summary>
    public static float[][] Fight()
    {
        const string charge = "Em Em C D Em G C D";
        const string chargeTune = """
            E4:1.5 B4:1.5 A4:.5 G4:.5 | B4:3 - | C5:1.5 G4:1.5 E4 | F#4:1.5 A4:1.5 D4 |
            E4:1.5 B4:1.5 E5 | D5:1.5 B4:1.5 G4 | C5:1.5 B4:.5 G4 E4 | A4:3 -
            """;
        const string rally = "Am Em C G Am Em C Bm";
        // The two halves join inside bar 7, where the trailing space separates "G5" from "E5".
        const string rallyTune =
            "A4 C5 E5:2 | G5:1.5 F#5:.5 E5:2 | E5 D5:.5 C5:.5 G4:2 | B4:2 D5:2 | A4 C5 E5:2 | G5:1.5 A5:.5 B5:2 | G5 "
            + "E5 C5 E5 | F#5:3 -";
        var score = new Score(128, 4);
        Drive(score.Section(charge));
        Drive(score.Section(charge)).Melody(Horn, chargeTune, 0.4f).Pad(Strings, 0.12f);
        Drive(score.Section(rally))
            .Melody(Flute, rallyTune, 0.22f)
            .Pad(Strings, 0.18f)
            .Beats(Snare, "....X.......X..x", 0.15f, 0.2f);
        // This section leaves out Drive, so the short strings, tom and shaker rest before charge
        // comes back.
        score
            .Section("C G Am Em C G Am Bm")
            .Pad(Strings, 0.22f)
            .Figure(Harp, "02343234", 0.36f, "A2")
            .Figure(Bass, "0...", 0.34f, "A1", 0)
            .Beats(Taiko, "X.......", 0.45f, fill: "X...x.xx");
        Drive(score.Section(charge)).Melody(Horn, chargeTune, 0.34f, -1).Figure(Lute, "3454", 0.2f, "A3", 0.45f);
        Drive(score.Section(rally))
            .Melody(Horn, rallyTune, 0.38f, -1)
            .Melody(Flute, rallyTune, 0.15f)
            .Pad(Strings, 0.18f)
            .Beats(Snare, "....X.......X..x", 0.16f, 0.2f, "....X..x..x.Xxxx");
        return score.Finish(1.6f, 0.16f);

        // Static, so it cannot capture the method's score and works only on the section it is
        // given. Bass and taiko share steps 0, 3 and 6, the same 3 + 3 + 2 division as the 1.5 +
        // 1.5 + 1 beats in chargeTune.
        static Score Drive(Score section) =>
            section
                .Figure(ShortStrings, "00302032", 0.4f, "A2")
                .Figure(Bass, "0..0..0.", 0.3f, "A1", 0)
                .Beats(Taiko, "X..x..X.", 0.5f)
                .Beats(Tom, "..x..x.x", 0.26f, 0.35f, "....x.xxX.x.Xxxx")
                .Beats(Shaker, "xXxXxXxX", 0.04f, -0.5f);
    }

    /// <summary>
    /// The 48 bars make 192 beats, about 82 seconds at 140 per minute. The piece closes on G, which
    /// leads back to the opening Cm.
    /// </summary>
    public static float[][] Boss()
    {
        const string threat = "Cm Cm Ab G Cm Cm Fm G";
        const string threatTune = """
            C4:1.5 Eb4:.5 G4:2 | G4:1.5 F4:.5 Eb4 C4 | Ab4:1.5 G4:.5 Eb4:2 | D4:3 - |
            C4:1.5 Eb4:.5 G4 C5 | Eb5:1.5 D5:.5 C5 G4 | Ab4:1.5 C5:.5 F4:2 | G4:3 -
            """;
        const string stand = "Fm Cm Ab Eb Fm Cm Ab G";
        // In the last bar B4 and D5 are both notes of the G chord; a Bb4 there would clash with
        // its major third.
        const string standTune =
            "F4 Ab4 C5:2 | Eb5:2 C5:2 | C5 Bb4:.5 Ab4:.5 Eb5:2 | Bb4:2 G4:2 | F4 Ab4 C5 F5 | G5:2 Eb5:2 | Eb5 C5 Ab4 "
            + "C5 | B4:2 D5:2";
        var score = new Score(140, 4);
        Storm(score.Section(threat)).Figure(Bell, "0...", 0.16f, "G3", 0.3f);
        Storm(score.Section(threat)).Melody(Horn, threatTune, 0.46f, -1).Pad(Strings, 0.15f);
        Storm(score.Section(stand))
            .Melody(Horn, standTune, 0.42f)
            .Pad(Strings, 0.2f, "C4")
            .Beats(Snare, "....X..x....X.xx", 0.18f, 0.2f);
        score
            .Section("Ab Eb Fm Cm Ab Eb Fm G")
            .Pad(Strings, 0.26f, "D3")
            .Figure(Bell, "3.2.1.2.", 0.15f, "G3", 0.3f)
            .Figure(Bass, "0...", 0.36f, "G1", 0)
            .Beats(Taiko, "X..x....", 0.55f, fill: "X..xX.xx");
        // The lower horn doubles the tune at half the frequency, since an octave is twelve
        // semitones in Notes.Hertz.
        Storm(score.Section(threat))
            .Melody(Horn, threatTune, 0.4f)
            .Melody(Horn, threatTune, 0.26f, -1)
            .Pad(Strings, 0.15f);
        Storm(score.Section(stand))
            .Melody(Horn, standTune, 0.38f, -1)
            .Melody(Flute, standTune, 0.18f)
            .Pad(Strings, 0.22f, "C4")
            .Beats(Snare, "....X..x....X.xx", 0.19f, 0.2f, "x.x.X.xxx.xxXxxx");
        return score.Finish(2.1f, 0.18f);

        // Has no shaker, unlike Drive; the sixteen-step string figure supplies the fast motion
        // instead.
        static Score Storm(Score section) =>
            section
                .Figure(ShortStrings, "0.003.002.003.21", 0.42f, "G2")
                .Figure(Bass, "0.00.0.0", 0.28f, "G1", 0)
                .Beats(Taiko, "X.xX..X.", 0.58f)
                .Beats(Tom, ".x..Xx.x", 0.28f, -0.35f, "x.xxX.xxX.xxXxXx");
    }
}
