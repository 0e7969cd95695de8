/*
 * Paints the trees, buildings and rocks that regions list in MapRegion. Most of the painters share
 * the signature Action<Pen, MapRegion>, so a region can hold them in its Trees and Buildings
 * arrays. Each lays down shapes from back to front, usually starting with Shadow, and later fills
 * cover earlier ones. Colours come either from the region, and then follow its tint, or from
 * constants that stay the same everywhere. RoundTree and Fir hold the shapes that several kinds of
 * tree share.
 */
using Orvane.Art.Icons;
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Maps.MapRegion;

namespace Orvane.Art.Maps;

/// <summary>
/// Paints objects for the map. The origin of each object is the middle of its lower edge, and the light comes from the
/// left.
/// </summary>
internal static class MapScenery
{
    /// <summary>
    /// The leaf tones are fixed, so a look changes only the shadow of this tree, not its crown.
    /// </summary>
    public static void Oak(Pen pen, MapRegion land) =>
        RoundTree(pen, land, new(Lit: 0x6CB04C, Shade: 0x347C44, Extra: 0xA8D460));

    public static void Maple(Pen pen, MapRegion land) =>
        RoundTree(pen, land, new(Lit: 0xF49434, Shade: 0xC85828, Extra: 0xFFC854));

    public static void Blossom(Pen pen, MapRegion land) =>
        RoundTree(pen, land, new(Lit: 0xEC9CC8, Shade: 0xA860AC, Extra: 0xFFD4E4));

    /// <summary>
    /// An Extra of 0 tells Fir to paint no snow.
    /// </summary>
    public static void Spruce(Pen pen, MapRegion land) => Fir(pen, land, new(Lit: 0x44945C, Shade: 0x226050, Extra: 0));

    public static void SnowFir(Pen pen, MapRegion land) =>
        Fir(pen, land, new(Lit: 0x3C8498, Shade: 0x20507C, Extra: 0xFFFFFF));

    public static void DarkFir(Pen pen, MapRegion land) =>
        Fir(pen, land, new(Lit: 0x34587C, Shade: 0x1C2C54, Extra: 0));

    /// <summary>
    /// The whole silhouette is filled in the light colour, then its right side is covered with the
    /// dark one, since the light comes from the left.
    /// </summary>
    public static void Cypress(Pen pen, MapRegion land) =>
        pen.Shadow(land, width: 10)
            .Fill("M0 -52 8 -30 9 -10 3 0H-3L-9 -10 -8 -30Z", colour: 0x4C6CAC)
            .Fill("M0 -52 8 -30 9 -10 3 0H0L2 -24Z", colour: 0x2C3880);

    /// <summary>
    /// The bark is mostly the region's shadow colour with 0.3 of its rock shade, so the tree
    /// darkens or tints along with the ground.
    /// </summary>
    public static void DeadTree(Pen pen, MapRegion land) =>
        pen.Shadow(land, width: 10)
            .Fill(
                "M-4 0 -2 -16 -12 -24 -15 -36 -9 -26 -2 -23 0 -44 3 -27 11 -33 13 -42 14 -30 3 -18 5 0Z",
                colour: Mix(land.Shadow, land.Rock.Shade, 0.3f)
            );

    /// <summary>
    /// The body colours are fixed; only the glowing right edge takes the region's Light, at 0.45
    /// opacity.
    /// </summary>
    public static void Spike(Pen pen, MapRegion land) =>
        pen.Shadow(land, width: 15)
            .Fill("M-14 0 -13 -20 -6 -9 -2 -42 6 -12 12 -26 14 0Z", colour: 0x281C40)
            .Fill("M-7 0 -2 -42 0 0ZM-14 0 -13 -20 -10 0Z", colour: 0x6C4C74)
            .Fill("M-2 -42 6 -12 5 0H3Z", land.Light, opacity: 0.45f);

    /// <summary>
    /// One stone is drawn three times. Its colours come from Rock, so the same shape gives ice,
    /// lava rock or sandstone tones depending on the region.
    /// </summary>
    public static void Boulders(Pen pen, MapRegion land) =>
        pen.Shadow(land, width: 22)
            .DrawCopies(
                stone =>
                    stone
                        .Fill("M-16 0 -11 -13 3 -17 14 -9 17 0Z", land.Rock.Lit)
                        .Fill("M3 -17 14 -9 17 0H-2L4 -8Z", land.Rock.Shade),
                (0, 0, 1, 0),
                (17, 4, 0.5f, 0),
                (-16, 5, 0.35f, 0)
            );

    /// <summary>
    /// The silhouette goes first in the light tone, then the faces turned right or set back in
    /// shade, and the cap in Extra last, on top of both.
    /// </summary>
    public static void Crag(Pen pen, MapRegion land) =>
        pen.Shadow(land, width: 36)
            .Fill("M-34 0 -24 -26 -14 -22 -4 -54 12 -32 20 -36 36 0 4 6Z", land.Rock.Lit)
            .Fill("M-4 -54 12 -32 20 -36 36 0 4 6 -3 -18 2 -32ZM-24 -26 -14 -22 -17 2 -22 -10Z", land.Rock.Shade)
            .Fill("M-4 -54 2 -32 -4 -37 -11 -31Z", land.Rock.Extra);

    /// <summary>
    /// Paints no shadow: the halo in the region's Light takes its place and is the only part that
    /// varies by region.
    /// </summary>
    public static void Crystals(Pen pen, MapRegion land) =>
        pen.Halo(0, -10, radius: 36, land.Light, opacity: 0.5f)
            .DrawCopies(Shard, (-9, 0, 0.45f, -26), (10, 0, 0.5f, 22), (0, 2, 0.75f, 0));

    /// <summary>
    /// Needs no region, so DrawCopies can take it directly as the shape to repeat. The light left
    /// half and the pale tip are laid over the darker whole.
    /// </summary>
    public static void Shard(Pen pen) =>
        pen.Fill("M-7 0 -10 -38 0 -54 10 -38 7 0Z", colour: 0x24A8C8)
            .Fill("M-7 0 -10 -38 0 -54 1 -36 0 0Z", colour: 0x8CF4EC)
            .Fill("M-10 -38 0 -54 1 -36Z", colour: 0xECFFFC);

    /// <summary>
    /// The squash to 0.45 of the height applies to everything that follows, the halo included, so
    /// the crack lies flat on the ground.
    /// </summary>
    public static void Vent(Pen pen, MapRegion land) =>
        pen.Scaled(wide: 1, high: 0.45f)
            .Halo(0, 0, radius: 52, land.Light, opacity: 0.55f)
            .Fill("M-40 4 -18 -8 -8 -22 -4 -8 14 -12 38 -24 20 -2 30 18 10 6 -10 10 -16 26 -20 4Z", colour: 0xF4581C)
            .Fill("M-24 0 -6 -4 18 -8 12 2 -10 5Z", colour: 0xFFE070);

    /// <summary>
    /// The chimney is painted before the roof, which covers its foot: it ends at y -29, below the
    /// roof's edge at about -33, leaving some 6 units in view.
    /// </summary>
    public static void Cottage(Pen pen, MapRegion land) =>
        pen.Shadow(land, width: 28)
            .Fill("M-22 0V-17L-11 -30 0 -17V3Z", colour: 0xFFF4DC)
            .Fill("M0 3V-17H24V-1Z", colour: 0xD0B498)
            .Fill(Box(11, -39, width: 5, height: 10), colour: 0x8C7068)
            .Fill("M-12 -32 15 -33 28 -16 0 -13Z", colour: 0xD0502C)
            .Line("M-24 -15 -11 -32 0 -14", colour: 0x8C3424, thickness: 2.4f)
            .Fill("M-14 1V-11H-8V2Z", colour: 0x6C3C22)
            .Fill(Box(5, -10, width: 5, height: 5) + Box(15, -11, width: 5, height: 5), colour: 0xFFE080);

    /// <summary>
    /// The region is unused and is there to fit the Buildings signature. The dark outline lies
    /// about 3 units lower than the bright one, which gives the field its thickness.
    /// </summary>
    public static void Wheat(Pen pen, MapRegion land) =>
        pen.Fill("M-44 2 -24 -15 46 -12 30 9Z", colour: 0xB89434)
            .Fill("M-44 -1 -24 -18 46 -15 30 5Z", colour: 0xF8D460)
            .Line("M-29 -1 -13 -16M-15 0 0 -16M0 1 14 -15M14 2 28 -14", colour: 0xD8A438, thickness: 2.2f)
            .Line("M-42 8 28 15M-42 3V11M-24 5V13M-6 7V15M12 8V16M28 10V18", colour: 0x7C5430, thickness: 1.6f);

    /// <summary>
    /// Each stone is painted twice, in shade and then about 2 units further left in light, so a
    /// dark rim remains on the right.
    /// </summary>
    public static void Graves(Pen pen, MapRegion land) =>
        pen.Shadow(land, width: 24)
            .DrawCopies(
                stone =>
                    stone
                        .Fill("M-5 0V-14Q2 -24 9 -14V0Z", land.Walls.Shade)
                        .Fill("M-7 0V-14Q0 -23 6 -14V0Z", land.Walls.Lit)
                        .Line("M-3 -12H2M-3 -8H2", land.Walls.Shade, thickness: 1.3f),
                (-16, -3, 0.8f, -8),
                (15, -2, 0.75f, 10),
                (0, 5, 1, 0)
            );

    /// <summary>
    /// The arch is filled in Lit first; the narrower Shade shapes then mark its inner and
    /// right-hand faces, and the last fill is a fallen block in front.
    /// </summary>
    public static void Ruin(Pen pen, MapRegion land) =>
        pen.Shadow(land, width: 30)
            .Fill("M-24 0V-34Q-20 -50 2 -50L6 -45 0 -40Q-13 -40 -14 -28V2ZM12 2V-22L17 -28 23 -21V0Z", land.Walls.Lit)
            .Fill(
                "M-14 2V-28Q-13 -40 0 -40L6 -45 8 -41 2 -37Q-9 -36 -10 -28V0ZM19 1V-26L23 -21 26 -23V-1Z",
                land.Walls.Shade
            )
            .Fill("M-5 6 -3 0 6 1 8 7Z", land.Walls.Shade);

    /// <summary>
    /// The halo comes after the shaft so that its glow falls on the tip, and before the gem so that
    /// the gem stays crisp. Both sit around y -54.
    /// </summary>
    public static void Obelisk(Pen pen, MapRegion land) =>
        pen.Shadow(land, width: 15)
            .Fill("M-12 1 -10 -6H10L12 1Z", land.Walls.Shade)
            .Fill("M-7 -5 -5 -38 0 -46 5 -38 7 -5Z", land.Walls.Lit)
            .Fill("M0 -46 5 -38 7 -5H1Z", land.Walls.Shade)
            .Halo(0, -54, radius: 16, land.Light)
            .Fill("M0 -61 4 -54 0 -48 -4 -54Z", colour: 0xFFF0B0)
            .Line("M-2 -31V-14", colour: 0xF3A62E, thickness: 1.6f);

    /// <summary>
    /// Draws the tower without sails; those are a separate sprite, map_sails in MapSprites.
    /// </summary>
    public static void Mill(Pen pen, MapRegion land) =>
        pen.Shadow(land, width: 22)
            .Fill("M-15 0 -10 -42H10L15 0 2 3Z", colour: 0xFFF4DC)
            .Fill("M3 -42H10L15 0 3 3Z", colour: 0xD0B498)
            .Fill("M-14 -40 0 -58 14 -40Z", land.Roof)
            .Fill("M-6 2V-11H1V3Z", colour: 0x6C3C22);

    /// <summary>
    /// Shifts the oval to the right, away from the light: a width of 20 puts its middle at x 6 and
    /// makes it 5.6 high. Call it before the object's own fills, or it would lie on top of them.
    /// </summary>
    public static Pen Shadow(this Pen pen, MapRegion land, float width) =>
        pen.Fill(Oval(width * 0.3f, 1, width, high: width * 0.28f), land.Shadow, opacity: 0.3f);

    /// <summary>
    /// The crown is filled whole in Shade, then Lit covers all but its right and lower parts, and
    /// Extra marks the top left. Keep this order, as each fill overlaps the one before.
    /// </summary>
    private static void RoundTree(Pen pen, MapRegion land, Tones leaves) =>
        pen.Shadow(land, width: 17)
            .Fill("M-3 1 -2 -14H2L3 1Z", colour: 0x5C3828)
            .Fill("M-17 -17 -16 -30 -7 -41 6 -42 16 -32 18 -18 9 -9 -8 -9Z", leaves.Shade)
            .Fill("M-17 -17 -16 -30 -7 -41 6 -42 11 -29 3 -18 -8 -15Z", leaves.Lit)
            .Fill("M-16 -30 -7 -41 6 -42 -1 -30Z", leaves.Extra);

    /// <summary>
    /// The outline has three tiers. Shade fills both halves, and Lit then covers the left one up to
    /// about the middle line.
    /// </summary>
    private static void Fir(Pen pen, MapRegion land, Tones needles)
    {
        pen.Shadow(land, width: 14)
            .Fill(Box(-2, -7, width: 4, height: 8), colour: 0x3A3048)
            .Fill("M0 -50 9 -33H5L13 -19H8L16 -5H-16L-8 -19H-13L-5 -33H-9Z", needles.Shade)
            .Fill("M0 -50 1 -5H-16L-8 -19H-13L-5 -33H-9Z", needles.Lit);

        // Black therefore cannot be used as a snow colour, since 0 stands for none.
        bool hasSnow = needles.Extra != 0;
        if (hasSnow)
        {
            // One patch for each of the three tiers, laid last so that the needles do not cover
            // it.
            pen.Fill(
                "M0 -50 6 -38 1 -40 -8 -35ZM-5 -32 1 -31 -3 -25 -12 -21ZM-8 -18 0 -17 -5 -11 -15 -7Z",
                needles.Extra
            );
        }
    }
}
