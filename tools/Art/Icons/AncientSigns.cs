/*
 * Builds the recipes for four emblems, each offered twice, bare and within a ring, plus one icon
 * that shows the four together. The getter first writes each emblem once into a local table and
 * then derives the published entries from it, so a change to one emblem reaches each icon that
 * holds it. The table holds delegates: reading it draws nothing, and the shapes appear when a
 * caller runs a recipe with a Pen. Inside a recipe the order of calls decides what lies on top.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// Emblems of the ancient sets of equipment. They are white, so that the game can show them in any colour.
/// </summary>
internal static class AncientSigns
{
    /// <summary>
    /// Only the right horn is written, since BothSides supplies the left one. The ends of its root,
    /// (6, -8) and (11, 3), fall inside Mask, which is drawn afterwards and hides the join.
    /// </summary>
    public static readonly Outline Horn = "M6 -8C18 -8 20 -16 15 -26C30 -18 28 1 11 3Z";
    /// <summary>
    /// This is the half at x &gt;= 0, starting and ending on the axis at x = 0 so that the two
    /// halves close without a gap.
    /// </summary>
    public static readonly Outline Mask = Symmetric("M0 -13 12 -8 14 5 8 12 6 22 0 26");
    public static readonly Outline MaskEye = "M2.5 6 11 0 9 7Z";
    /// <summary>
    /// Both ends of the body, (-4, -23) and (-2, -12), lie under SerpentHead. The head must
    /// therefore be drawn after the coil.
    /// </summary>
    public static readonly Outline Coil =
        "M-4 -23C-32 -16 -29 25 1 25C18 25 27 11 22 -5C20 9 12 17 1 16C-17 14 -19 -8 -2 -12Z";
    public static readonly Outline SerpentHead = "M-14 -27 -2 -24Q10 -25 21 -16L19 -12 8 -14 15 -7Q4 -5 -7 -12L-6 -19Z";
    public static readonly Outline SerpentEye = "M1 -21 8 -19 3 -17Z";
    /// <summary>
    /// The half ends at x = 2 rather than on the axis, which leaves a flat foot 4 wide at y = -3.
    /// The disc of radius 5 in the hero emblem covers that foot, whose corners are about 3.6 from
    /// the centre.
    /// </summary>
    public static readonly Outline Blade = Symmetric("M0 -28 5 -21 3.5 -13 8 -12 7 -9 2 -8 2 -3");

    /// <summary>
    /// The tones fall from 255 to 200 in each channel and stay neutral grey, so a tint keeps its
    /// hue while some shading still shows.
    /// </summary>
    private static readonly IconMaterial Chalk = new(0xFFFFFF, 0xFFFFFF, 0xF0F0F0, 0xC8C8C8);

    /// <summary>
    /// Each read builds a new table with new delegates, so keep the result if it is needed more
    /// than once. It has nine entries: four emblems times two, and sign_02.
    /// </summary>
    public static IconRecipes All
    {
        get
        {
            // In deva, three rays at -36, 0 and 36 degrees form a fan, and DrawAround repeats it
            // on the opposite side. That leaves the left and right free for the corners of the
            // eye, at x = -27 and 27.
            var marks = new IconRecipes
            {
                ["andarasa"] = pen =>
                    pen.BothSides(side => side.RoundedPart(Horn, Chalk))
                        .FacetedPart(Mask, Chalk)
                        .BothSides(side => side.Fill(MaskEye, Ink)),
                ["britra"] = pen =>
                    pen.RoundedPart(Coil, Chalk)
                        .RoundedPart(SerpentHead, Chalk)
                        .Fill(SerpentEye, Ink)
                        .RoundedPart(Circle(0, 4, radius: 5.5f), Chalk),
                ["deva"] = pen =>
                    pen.DrawAround(2, half =>
                            half.DrawCopies(
                                ray => ray.FacetedPart(Symmetric("M0 -27 4 -16"), Chalk),
                                (0, 0, Scale: 1, Turn: -36),
                                (0, 0, Scale: 1, Turn: 0),
                                (0, 0, Scale: 1, Turn: 36)
                            )
                        )
                        .RoundedPart("M-27 0Q0 -26 27 0Q0 26 -27 0Z", Chalk)
                        .Fill(Circle(0, 0, radius: 9), Ink)
                        .Fill(Symmetric("M0 -7 3.5 0 0 7"), White),
                ["hero"] = pen =>
                    pen.DrawAround(5, arm => arm.FacetedPart(Blade, Chalk)).RoundedPart(Circle(0, 0, radius: 5), Chalk),
            };
            IconRecipes all = [];
            foreach (var (name, mark) in marks)
            {
                all[$"sign_{name}_s"] = mark;
                // The loop variable is new on each turn, so each delegate keeps its own emblem.
                // The scale leaves room for the ring: a blade tip 28 from the centre comes to
                // 20.7, while the ring's inner edge is at 25.4.
                all[$"sign_{name}"] = pen => mark(Ring(pen).At(0, 0, scale: 0.74f));
            }

            all["sign_02"] = pen =>
            {
                // The ring goes first, and its result is dropped because the emblems below are
                // placed from the pen as it was passed in.
                Ring(pen);
                // Places 0 to 3 fill a two by two grid, left to right and then top to bottom, in
                // the order the table yields them. At scale 0.32 a reach of 28 becomes about 9,
                // less than the 10.5 to the middle, so neighbours stay apart. A fifth emblem would
                // get place 4 and land on the third.
                foreach (var (place, mark) in marks.Values.Index())
                    mark(pen.At(place % 2 == 0 ? -10.5f : 10.5f, place < 2 ? -10.5f : 10.5f, scale: 0.32f));
            };
            return all;
        }
    }

    /// <summary>
    /// The line is 2.2 thick around radius 26.5, so it covers 25.4 to 27.6. The spikes reach 37
    /// from the centre, but the turn of 45 degrees puts them on the diagonals, where a tip lies at
    /// about 26.2 both across and down and so stays within the ring's own square.
    /// </summary>
    private static Pen Ring(Pen pen) =>
        pen.ThickLine(Circle(0, 0, radius: 26.5f), Chalk, thickness: 2.2f)
            .DrawAround(4, corner => corner.Turned(45).FacetedPart(Symmetric("M0 -37 4 -27 0 -24"), Chalk));
}
