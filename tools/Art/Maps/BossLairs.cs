/*
 * Draws each boss home as one chain of pen calls in which later shapes cover earlier ones, so the
 * order of calls is the depth order. The public methods share one signature, a pen and the region
 * that supplies most colours, so they can be passed around as values. Most start with FlatRock and
 * then move up onto its top, while Volcano and Crypt bring their own mountain. Turret, Storey,
 * Stake and Tent draw repeated parts with the foot at y 0, and callers place and scale them.
 * Upward is negative y throughout.
 */
using Orvane.Art.Icons;
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Maps.MapRegion;

namespace Orvane.Art.Maps;

/// <summary>
/// Draws the homes of the bosses on the chapter maps, such as a castle. Each drawing is about 200 pixels wide and high,
/// and the origin is the middle of its lower edge.
/// </summary>
internal static class BossLairs
{
    /// <summary>
    /// Used for the castle's windows and gate and for the window in each Turret, so those in Spire
    /// change with it.
    /// </summary>
    private const int Lamp = 0xFFD870;
    /// <summary>
    /// Shared by the castle's hangings, the camp's flag and the flag on each Turret.
    /// </summary>
    private const int Banner = 0xD03838;

    /// <summary>
    /// Works from back to front: two rear turrets, the keep, the outer wall, the corner turrets and
    /// last the gate. The tallest turret sets the height: its flagpole ends 48 above a wall of 84,
    /// so at scale 1.1 from y -14 it reaches -14 - 132 * 1.1, about -159. The move onto the rock
    /// makes that -183, within the 200 pixels of a drawing.
    /// </summary>
    public static void Castle(Pen pen, MapRegion land) =>
        pen.FlatRock(land)
            .At(0, -24)
            .DrawCopies(turret => turret.Turret(land, high: 84), (4, -14, 1.1f, 0))
            .DrawCopies(turret => turret.Turret(land, high: 58), (-26, -12, 0.9f, 0))
            .Fill("M-4 -20V-54H44V-20Z", land.Walls.Shade)
            .Fill("M-8 -53 2 -70H38L48 -53Z", land.Roof)
            .Fill(
                Box(8, -47, width: 5, height: 9)
                    + Box(19, -47, width: 5, height: 9)
                    + Box(30, -47, width: 5, height: 9),
                Lamp
            )
            .Fill(
                "M-52 2V-32H-42V-27H-34V-32H-24V-27H-16V-38H-8V-33H-3"
                    + "V-38H3V-33H8V-38H16V-27H24V-32H34V-27H42V-32H52V2L0 6Z",
                land.Walls.Lit
            )
            .Fill("M-52 -6 0 -3 52 -6V2L0 6 -52 2ZM16 -27H20V5H16Z", land.Walls.Shade, opacity: 0.6f)
            .DrawCopies(turret => turret.Turret(land, high: 50), (-56, 3, 0.95f, 0), (56, 3, 0.95f, 0))
            .Halo(0, -6, radius: 30, Lamp, opacity: 0.6f)
            .Fill("M-9 6V-13Q0 -27 9 -13V6Z", colour: 0x40242C)
            .Fill("M-6 6V-12Q0 -22 6 -12V6Z", Lamp)
            .BothSides(side => side.Fill("M27 -25H36V-8L31.5 -12 27 -8Z", Banner));

    public static void Camp(Pen pen, MapRegion land)
    {
        // Calling At returns a moved pen and leaves this one where it was, so the fence, tower and
        // tents below can all be placed from the same origin.
        var top = pen.FlatRock(land).At(0, -24);
        // The parabola bends the fence round the back of the camp: a stake at x -70 stands at y
        // -3.7, and one at x 2 stands near y -20. Painting the fence first lets the tower and
        // tents cover it.
        for (int x = -70; x <= 70; x += 8)
            top.At(x, x * x / 300f - 20).Stake(x % 16 == 2 ? 30 : 25);
        // The flagpole is drawn before the roof, so the roof hides its foot: the pole starts at y
        // -86 and the roof's tip is at -90.
        top.At(46, -10)
            .Line("M-11 0 -7 -52M11 0 7 -52M-10 -8 8 -30 -8 -48", colour: 0x6C4428, thickness: 3)
            .Fill(Box(-14, -62, width: 28, height: 13), colour: 0xA87040)
            .Line("M-11 -62V-74M11 -62V-74M0 -86V-104", colour: 0x6C4428, thickness: 2)
            .Fill("M-19 -72 0 -90 19 -72Z", colour: 0xE0B858)
            .Fill("M0 -90 19 -72H3Z", colour: 0xA87C38)
            .Fill("M1 -104 20 -100 1 -94Z", Banner);
        // The second At is relative to the first, so the inner flame has scale 0.36 * 0.6, about
        // 0.22, and sits 9 * 0.36, about 3.2, lower than the outer one. Tents come before the fire
        // so that its glow falls over them.
        top.DrawCopies(Tent, (-10, -8, 1.35f, 0), (-50, 4, 0.85f, 0), (32, 8, 0.75f, 0))
            .Halo(-6, 2, radius: 30, colour: 0xFFA532)
            .Line("M-14 12 2 9M-13 8 1 13", colour: 0x4C2C1C, thickness: 3)
            .At(-6, 1, scale: 0.36f)
            .Fill(Motifs.FlameShape, colour: 0xF2621E)
            .At(0, 9, scale: 0.6f)
            .Fill(Motifs.FlameShape, colour: 0xFFE27A);
    }

    /// <summary>
    /// The big shards are drawn before the rock with the cave, which hides their feet. Among them
    /// the tallest comes third, so it covers the inner edges of the two before it. The three small
    /// shards come after the cave and stand in front.
    /// </summary>
    public static void Spires(Pen pen, MapRegion land) =>
        pen.Halo(0, -80, radius: 130, land.Light, opacity: 0.5f)
            .FlatRock(land)
            .At(0, -22)
            .DrawCopies(
                MapScenery.Shard,
                (-26, -4, 1.9f, -13),
                (28, -4, 2.1f, 11),
                (0, 0, 2.9f, 0),
                (-50, 2, 1.2f, -28),
                (52, 2, 1.3f, 26)
            )
            .Fill("M-36 8 -28 -30 -6 -44 22 -36 38 8Z", land.Rock.Lit)
            .Fill("M-6 -44 22 -36 38 8H12Z", land.Rock.Shade)
            .Fill("M-28 -30 -6 -44 22 -36 24 -28 12 -32 2 -27 -8 -33 -20 -25Z", IconMaterial.White)
            .Fill("M-15 8 -12 -14 0 -24 12 -14 15 8Z", colour: 0x183060)
            .Halo(0, 0, radius: 20, land.Light)
            .DrawCopies(MapScenery.Shard, (-34, 12, 0.6f, -16), (36, 13, 0.55f, 18), (-70, 6, 0.5f, -20))
            .Spark(-18, -128, size: 8)
            .Spark(44, -92, size: 6);

    /// <summary>
    /// Has its own outline instead of FlatRock, so its coordinates count from the lower edge
    /// without a move. The smoke is drawn before the mountain, which hides the bottom of the puffs,
    /// and the red puffs come after the dark ones because they are nearer to the crater. Most
    /// colours are fixed here; the region supplies only the glow, the shadow and the spikes in
    /// front.
    /// </summary>
    public static void Volcano(Pen pen, MapRegion land) =>
        pen.Halo(0, -130, radius: 150, land.Light, opacity: 0.6f)
            .Shadow(land, width: 110)
            .DrawCopies(
                smoke => smoke.Fill(RegularPolygon(corners: 7, radius: 16), colour: 0x3C2444, opacity: 0.8f),
                (34, -196, 1.7f, 0),
                (62, -206, 1.3f, 20),
                (12, -178, 1.25f, 10)
            )
            .DrawCopies(
                smoke => smoke.Fill(RegularPolygon(corners: 7, radius: 16), colour: 0xA84838, opacity: 0.8f),
                (2, -156, 1, 0),
                (18, -166, 0.7f, 20)
            )
            .Fill(
                "M-124 0 -78 -44 -62 -48 -24 -134 -6 -128 24 -136 52 -72 70 -66 124 0 20 14 " + "-50 12Z",
                colour: 0x704C6C
            )
            .Fill(
                "M24 -136 52 -72 70 -66 124 0 20 14 30 -44 8 -86ZM-62 -48 -40 -70 -46 -24 -34 12 -50 12 -70 -16Z",
                colour: 0x302040
            )
            .Fill("M-24 -134 -40 -70 -62 -48ZM-78 -44 -92 4 -124 0Z", colour: 0x946078)
            .Fill(
                "M-24 -134 0 -141 24 -136 20 -118 32 -84 28 -62 22 -88 10 -112 4 -84 12 -50 2 -26 -4 -52 -8 -88 -10 "
                    + "-116 -24 -96 -19 -120Z",
                colour: 0xF4581C
            )
            .Fill("M-20 -134 0 -139 20 -135 6 -122 0 -86 4 -54 -3 -84 -5 -124Z", colour: 0xFFE070)
            .Halo(0, -4, radius: 46, land.Light)
            .Fill("M-24 12 -18 -18 0 -32 18 -18 24 12Z", colour: 0x201028)
            .Fill("M-16 12 -12 -12 0 -22 12 -12 16 12Z", colour: 0xFF9430)
            .Fill("M-14 -16 -8 -2 -5 -22 0 -8 5 -22 8 -2 14 -16 0 -28Z", colour: 0x201028)
            .DrawCopies(
                spike => MapScenery.Spike(spike, land),
                (-62, 16, 1.2f, 0),
                (66, 16, 1.35f, 0),
                (-98, 10, 0.8f, 0)
            )
            .Rivets(colour: 0xFFC46A, (-30, -160), (40, -150), (-12, -180), (56, -120), (-46, -118));

    /// <summary>
    /// Symmetric takes the right half of an outline, starting at x 0, and adds its mirror image.
    /// The front wall is filled whole in the lit tone and then shaded on the right half only, so
    /// light seems to come from the left. The dark arch is 24 wide to each side and the glowing one
    /// 18, which leaves a frame of 6. Inside BothSides the pen is moved to the flame last, and that
    /// move does not reach the shapes that follow.
    /// </summary>
    public static void Crypt(Pen pen, MapRegion land) =>
        pen.Halo(0, -80, radius: 140, land.Light, opacity: 0.3f)
            .Shadow(land, width: 100)
            .Fill(
                "M-108 0 -84 -62 -66 -56 -44 -128 -26 -108 0 -166 26 -116 42 -134 68 -64 84 -72 110 0 0 12Z",
                land.Rock.Lit
            )
            .Fill(
                "M0 -166 26 -116 42 -134 68 -64 84 -72 110 0 30 10 6 -96ZM-44 -128 -26 -108 -38 -40 -52 -76ZM-84 -62 "
                    + "-66 -56 -74 2Z",
                land.Rock.Shade
            )
            .Fill("M42 -134 46 -70 28 -112ZM84 -72 86 -14 68 -64Z", land.Rock.Lit, opacity: 0.5f)
            .Fill(Symmetric("M0 -108 54 -72 50 -64H44V4"), land.Walls.Lit)
            .Fill("M0 -108 54 -72 50 -64H44V4H0Z", land.Walls.Shade, opacity: 0.45f)
            .Fill(Box(-44, -64, width: 88, height: 5), land.Shadow, opacity: 0.5f)
            .Fill(Symmetric("M0 -56Q24 -50 24 -24V4"), colour: 0x0C1428)
            .VerticalGradient(Symmetric("M0 -48Q18 -44 18 -22V4"), 0x14405C, land.Light)
            .Halo(0, -6, radius: 48, land.Light, opacity: 0.6f)
            .BothSides(side =>
                side.Line("M6 -46V-18M14 -38V-22", colour: 0x0C1428, thickness: 2)
                    .Fill(Box(29, -59, width: 9, height: 62), land.Walls.Shade)
                    .Fill("M58 10 60 -14H55L53 -20H71L69 -14H64L66 10Z", colour: 0x1C2040)
                    .Halo(62, -28, radius: 26, land.Light)
                    .At(62, -29, scale: 0.36f)
                    .Fill(Motifs.FlameShape, colour: 0xB8FFF0)
            )
            .Fill(Symmetric("M0 3H36V8H42V14"), land.Walls.Shade)
            .Fill(Box(-36, 3, width: 72, height: 2) + Box(-42, 8, width: 84, height: 2), land.Walls.Lit)
            .Fill(Symmetric("M0 -96Q13 -96 13 -83L8 -76V-70"), colour: 0xF4ECD8)
            .BothSides(side => side.Fill(Circle(5.5f, -83, radius: 3.6f), colour: 0x143C4C));

    /// <summary>
    /// Storeys are listed from top to bottom so that each lower one covers the foot of the one
    /// above. The lowest has its battlements at 6 - 62 * 1.05, about -59, while the middle one
    /// stands at -48. The top one ends near -125, which leaves the crystal, whose lower tip is at
    /// -128, floating just above it. Check these sums when changing a scale.
    /// </summary>
    public static void Spire(Pen pen, MapRegion land) =>
        pen.Halo(0, -170, radius: 90, land.Light, opacity: 0.6f)
            .FlatRock(land)
            .At(0, -22)
            .DrawCopies(turret => turret.Turret(land, high: 44), (-44, 0, 0.9f, 0), (46, 2, 0.8f, 0))
            .DrawCopies(floor => floor.Storey(land), (0, -88, 0.6f, 0), (0, -48, 0.8f, 0), (0, 6, 1.05f, 0))
            .Line("M-14 -106C-70 -92 72 -84 18 -106", land.Light, thickness: 2, opacity: 0.9f)
            .Halo(0, -146, radius: 30, IconMaterial.White)
            .Fill("M0 -168 10 -146 0 -128 -10 -146Z", colour: 0xFFF6C2)
            .Fill("M0 -168 10 -146 0 -128Z", colour: 0xF3A62E)
            .DrawCopies(
                isle =>
                    isle.Fill("M-16 0H16L8 12 2 10 -2 22 -10 9Z", land.Rock.Shade)
                        .Fill(Oval(0, 0, wide: 16, high: 4), land.Rock.Extra)
                        .Spark(0, -9, size: 6, land.Light),
                (-66, -92, 1, 0),
                (62, -118, 0.75f, 0)
            );

    /// <summary>
    /// Returns the pen unmoved, with the origin still at the lower edge. The top surface lies
    /// between about y -7 and -45, so callers move up by 22 to 24 to stand on it.
    /// </summary>
    private static Pen FlatRock(this Pen pen, MapRegion land) =>
        pen.Shadow(land, width: 100)
            .Fill("M-96 0 -86 -28 86 -28 98 0 56 12 -4 16 -60 11Z", land.Rock.Lit)
            .Fill(
                "M86 -28 98 0 56 12 34 13 44 -16ZM-62 -18 -40 -14 -52 12 -60 11ZM-86 -28 -78 -20 -88 3Z",
                land.Rock.Shade
            )
            .Fill("M-88 -28 -56 -44 50 -45 88 -28 72 -17 44 -11 0 -7 -40 -11 -70 -17Z", land.Rock.Extra)
            .Fill("M-10 -14H10L16 16H-16Z", land.Road.Lit)
            .Line("M-10 -6H10M-12 1H12M-13 8H13", land.RoadStones, thickness: 2);

    /// <summary>
    /// After At the origin is the top of the wall, so roof, flag and window keep their size and
    /// distance from the top whatever the height. The window reaches 22 below the top, so a lower
    /// wall would leave it hanging under the foot.
    /// </summary>
    private static void Turret(this Pen pen, MapRegion land, float high) =>
        pen.Fill(Box(-12, -high, width: 24, high), land.Walls.Lit)
            .Fill(Box(3, -high, width: 9, high), land.Walls.Shade)
            .At(0, -high)
            .Fill("M-15 -2H15L12 6H-12Z", land.Walls.Shade)
            .Line("M0 -34V-48", colour: 0x40303C, thickness: 1.4f)
            .Fill("M0 -48 15 -45 0 -40Z", Banner)
            .Fill("M-17 0 0 -38 17 0Z", land.Roof)
            .Fill("M0 -38 17 0H3Z", colour: 0x141030, opacity: 0.35f)
            .Fill("M-6 22V14L-3 11 0 14V22Z", Lamp);

    /// <summary>
    /// The wall narrows from 28 to each side at the foot to 24 at the top, and the battlements end
    /// at y -62. Shade covers the right part, as on the turrets.
    /// </summary>
    private static void Storey(this Pen pen, MapRegion land) =>
        pen.Fill(Symmetric("M0 -52H24L28 0"), land.Walls.Lit)
            .Fill("M8 -52H24L28 0H10Z", land.Walls.Shade)
            .Fill(Symmetric("M0 -62H5V-57H11V-62H19V-57H24V-62H31V-52L25 -46"), land.Walls.Lit)
            .Fill("M11 -62H19V-57H24V-62H31V-52L25 -46H-25L-27 -49H9Z", land.Walls.Shade)
            .Halo(-2, -26, radius: 20, land.Light, opacity: 0.6f)
            .Fill("M-8 -15V-29Q-2 -42 4 -29V-15Z", colour: 0xF8B838);

    /// <summary>
    /// The point rises 8 above the given height, so a stake of 30 ends at y -38. Callers pass whole
    /// numbers, which keeps decimal separators out of the path text.
    /// </summary>
    private static void Stake(this Pen pen, float high) =>
        pen.Fill($"M-4 0V{-high}L0 {-high - 8} 4 {-high}V0Z", colour: 0xB07C48)
            .Fill($"M0 {-high - 8} 4 {-high}V0H1Z", colour: 0x74482C);

    /// <summary>
    /// The crossed poles are drawn first so that the cloth hides their lower ends and only the tips
    /// show above it.
    /// </summary>
    private static void Tent(Pen pen) =>
        pen.Line("M-6 -48 3 -32M6 -48 -3 -32", colour: 0x5C3828, thickness: 2)
            .Fill("M-26 0 0 -39 26 0 2 4Z", colour: 0xD8583C)
            .Fill("M0 -39 26 0 8 3Z", colour: 0x94302C)
            .Fill("M-14 -18 -6 -13 0 -18 7 -13 14 -18 11 -23H-11Z", colour: 0xF8E8C4)
            .Fill("M-10 3 -3 -13 4 4Z", colour: 0x301C24);
}
