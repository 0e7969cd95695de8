/*
 * Adds reusable drawings to Pen as extension methods, from single sparks to whole swords, with a
 * few shared outlines. Each method returns the pen it was given, so a motif never shifts what the
 * caller draws next; those that need a move do it on a separate pen. Within a motif the order of
 * calls matters twice: later shapes cover earlier ones, and Trim and Crease are clipped to the
 * part drawn last.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>Shapes that several icons use, such as swords and crowns.</summary>
internal static class Motifs
{
    /// <summary>
    /// Reaches 10 above and below the origin and 8 to each side; Jewel relies on the 10 for its
    /// scale.
    /// </summary>
    public static readonly Outline Diamond = Symmetric("M0 -10 8 0 0 10");
    public static readonly Outline HeartShape = Symmetric("M0 -11C5 -24 24 -22 24 -7C24 6 10 15 0 23");
    public static readonly Outline ShieldShape = Symmetric("M0 -25Q10 -19 21 -19C22 4 15 18 0 26");
    public static readonly Outline DropShape = Symmetric("M0 -24C6 -12 16 -3 16 8C16 17 9 23 0 23");

    /// <summary>
    /// Written in full because its sides differ, so Symmetric cannot build it. The space at the end
    /// of the first string keeps -22 and 2 apart; without it the last curve would have five values
    /// and parsing would throw.
    /// </summary>
    public static readonly Outline FlameShape =
        "M2 -27C3 -17 12 -14 12 -5Q16 -8 16 -13C27 4 19 24 0 24C-19 24 -25 6 -15 -10Q-14 -4 -10 -2C-12 -12 -6 -22 "
        + "2 -27Z";

    /// <summary>
    /// The guard comes last, so that it hides the blade's lower end at y 10 and the top of the grip
    /// at y 12. The hilt material colours guard and pommel, while the handle stays leather.
    /// </summary>
    public static Pen Sword(this Pen pen, IconMaterial? blade = null, IconMaterial? hilt = null) =>
        pen.FacetedPart(Symmetric("M0 -33 7.5 -23 6.5 10"), blade ?? Steel)
            .Grip(hilt ?? Gold)
            .RoundedPart(Symmetric("M0 8 11 8 14 11 11 15 0 14"), hilt ?? Gold);

    /// <summary>
    /// The creases are slightly wider than the handle and are cut off at its edge. They must
    /// precede Ball, which becomes the new last part.
    /// </summary>
    public static Pen Grip(this Pen pen, IconMaterial pommel) =>
        pen.RoundedPart(Box(-2.8f, 12, width: 5.6f, height: 12), Leather)
            .Crease("M-3 17 3 19M-3 21 3 23")
            .Ball(0, 26, radius: 3.8f, material: pommel);

    public static Pen Sabre(this Pen pen, IconMaterial? blade = null) =>
        pen.RoundedPart("M-3.5 11C-8 -8 -3 -26 14 -36C6 -22 3 -8 3.5 11Z", blade ?? Steel)
            .Line("M-1 6C-4 -8 -1 -21 7 -29", colour: White, thickness: 1.4f, opacity: 0.8f)
            .Grip(Gold)
            .RoundedPart("M-10 14Q-9 9 0 9Q7 9 10 6Q10 14 0 14Z", Gold);

    /// <summary>
    /// The ice shape reaches far beyond the head, and clipping leaves only a strip along the
    /// cutting edge. The gold box must follow it, or the strip would be clipped to the box.
    /// </summary>
    public static Pen Axe(this Pen pen) =>
        pen.ThickLine("M0 -24V28", Leather, thickness: 5)
            .RoundedPart("M-11 -14 -4 -20H3Q10 -20 14 -30C28 -20 28 -4 14 6Q10 -7 3 -8H-4Z", Steel)
            .Trim("M12 -32C24 -20 24 -6 12 8H32V-32Z", Ice)
            .RoundedPart(Box(-3.5f, -21, width: 7, height: 14), Gold);

    /// <summary>
    /// The field is scaled about the origin, so the corner at x 21 moves to about 15.5 and a rim
    /// stays visible.
    /// </summary>
    public static Pen Shield(this Pen pen, IconMaterial rim, IconMaterial field) =>
        pen.FacetedPart(ShieldShape, rim).FacetedPart(ShieldShape.Transformed(Matrix3x2.CreateScale(0.74f)), field);

    /// <summary>
    /// The band is clipped to the crown's body, so it must come before the balls. DrawCopies
    /// shrinks the gem without moving the caller's pen.
    /// </summary>
    public static Pen Crown(this Pen pen, IconMaterial jewel) =>
        pen.FacetedPart(Symmetric("M0 -17 9 -1 22 -11 18 15"), Gold)
            .Trim(Box(-22, 9, width: 44, height: 7), Gold)
            .DrawCopies(
                tip => tip.Ball(0, 0, radius: 3.4f, material: Gold),
                (-22, -12, Scale: 1, Turn: 0),
                (0, -18, Scale: 1, Turn: 0),
                (22, -12, Scale: 1, Turn: 0)
            )
            .DrawCopies(stone => stone.Gem(Diamond, jewel), (0, 3, Scale: 0.6f, Turn: 0));

    public static Pen Coin(this Pen pen) =>
        pen.Medal(Gold, new IconMaterial(0xD98424, 0xDE8A26, 0xEFA136, 0xF6B440))
            .Glow(Symmetric("M0 -11 5 -2 12 -8 9.5 9"), Sunlight);

    /// <summary>
    /// The field is clipped to the disc and leaves a rim of 24 - 18 = 6.
    /// </summary>
    public static Pen Medal(this Pen pen, IconMaterial rim, IconMaterial field) =>
        pen.RoundedPart(Circle(0, 0, radius: 24), rim).Trim(Circle(0, 0, radius: 18), field);

    public static Pen Flame(this Pen pen, IconMaterial outer, IconMaterial core)
    {
        // The core is mirrored so that it does not look like a smaller copy of the outer flame.
        // Moved down by 9, it ends near y 22, inside the outer flame's 24.
        pen.RoundedPart(FlameShape, outer).At(0, 9, scale: 0.55f).Mirrored.Glow(FlameShape, core);
        return pen;
    }

    /// <summary>Draws a wing that begins at the origin and extends to the right.</summary>
    public static Pen Wing(this Pen pen, IconMaterial material) =>
        pen.RoundedPart("M0 2C2 -12 14 -15 27 -25Q29 -14 21 -8L27 -9Q26 0 17 2L22 4Q17 11 9 9Q3 13 0 8Z", material)
            .Crease("M21 -8 10 -3M17 2 8 3");

    public static Pen Arrow(this Pen pen, IconMaterial material) =>
        pen.FacetedPart(Symmetric("M0 -12 11 1 5 " + "1 5 11"), material);

    public static Pen Spark(this Pen pen, float x, float y, float size, int colour = White)
    {
        // The inner radius of 0.28 gives thin rays: size 5 has an inner radius of 1.4.
        pen.At(x, y).Fill(Star(4, size, size * 0.28f), colour);
        return pen;
    }

    public static Pen Jewel(this Pen pen, float x, float y, float size, IconMaterial material)
    {
        // Size is half the jewel's height: 5 gives a scale of 0.5, so a diamond 10 high and 8
        // wide.
        pen.At(x, y, size / 10).Gem(Diamond, material, table: 0.4f);
        return pen;
    }

    /// <summary>
    /// Joins the circles into one outline and fills them at once. At least one place is needed,
    /// because Aggregate without a seed throws on an empty sequence.
    /// </summary>
    public static Pen Rivets(this Pen pen, int colour, params (float X, float Y)[] places) =>
        pen.Fill(
            places.Select(place => Circle(place.X, place.Y, radius: 1.6f)).Aggregate((all, next) => all + next),
            colour
        );

    public static Pen Crystal(this Pen pen, IconMaterial material) =>
        pen.Gem(Symmetric("M0 -24 9 -13 7 16 0 22"), material, table: 0.4f);

    public static Pen Rock(this Pen pen, IconMaterial material) =>
        pen.Gem("M-4 -11 7 -9 12 1 5 10 -7 9 -12 -2Z", material, table: 0.55f);

    public static Pen Meteor(this Pen pen) =>
        pen.RoundedPart("M-15 12 -16 -16 -9 -8 -5 -32 2 -14 9 -27 11 -8 16 -14 15 12C13 29 -13 29 -15 12Z", Fire)
            .Glow("M-10 10 -9 -4 -4 -1 -3 -16 3 -4 7 -11 10 10Z", Sunlight)
            .DrawCopies(rock => rock.Rock(Wood), (0, 12, Scale: 1, Turn: 0));

    public static Pen Laurel(this Pen pen, IconMaterial material) =>
        pen.BothSides(side =>
        {
            // Runs for 70, 92, 114, 136 and 158 degrees, so five leaves a side. Turning before
            // moving puts each leaf 24 from the centre, and the wreath stays open at the top.
            for (int degrees = 70; degrees <= 160; degrees += 22)
                side.Turned(degrees).At(0, -24, scale: 1, turn: -62).RoundedPart(Symmetric("M0 -8Q7 0 0 7"), material);
        });

    public static Pen Anvil(this Pen pen, IconMaterial material) =>
        pen.RoundedPart(
            "M-22 -10H-8V-13H20V-5Q9 -4 8 2Q8 7 15 9V14H-11V9Q-4 7 -4 2Q-5 -1 -9 -1Q-18 -2 " + "-22 -10Z",
            material
        );

    /// <summary>
    /// The finger creases must precede the thumb, or they would be clipped to it instead of the
    /// hand.
    /// </summary>
    public static Pen Fist(this Pen pen, IconMaterial material) =>
        pen.RoundedPart(
                "M-16 -12Q-16 -18 -9 -17Q-5 -22 0 -19Q5 -22 9 -17Q17 -19 17 -11V5L10 " + "14V20H-10V14L-16 6Z",
                material
            )
            .Crease("M-8 -17V-6M0 -19V-6M9 -17V-4", opacity: 0.7f)
            .RoundedPart("M-19 -3Q-18 -7 -13 -6L3 -4Q6 2 0 4L-8 4 -10 11Q-19 6 -19 -3Z", material);

    /// <summary>
    /// Fill does not change the last part, so the tooth lines are still clipped to the skull after
    /// the eyes are filled.
    /// </summary>
    public static Pen Skull(this Pen pen) =>
        pen.FacetedPart(Symmetric("M0 -20C13 -20 19 -12 19 -2Q19 7 11 10L10 19"), Ivory)
            .BothSides(side => side.Fill("M3 0 14 -5Q15 5 7 5Z", Ink).Crease("M4 13V20", opacity: 0.8f))
            .Fill(Symmetric("M0 5 3 10"), Ink);

    /// <summary>
    /// The sand is clipped to the glass, and the gold caps then cover the glass ends at y -19 and
    /// 19.
    /// </summary>
    public static Pen Hourglass(this Pen pen) =>
        pen.FacetedPart(Symmetric("M0 -19H13C13 -6 4 -4 3 0C4 4 13 6 13 19"), Ice)
            .Trim(Symmetric("M0 -10H9L1 0 1 9 11 18"), Fire)
            .RoundedPart(Box(-17, -24, width: 34, height: 6), Gold)
            .RoundedPart(Box(-17, 18, width: 34, height: 6), Gold);

    /// <summary>
    /// Draws the round background of a skill icon. Everything that is drawn later is clipped to the circle.
    /// </summary>
    public static Pen Disc(this Pen pen, IconMaterial ground, int rays = 10) =>
        pen.Frame(Circle(0, 0, radius: 31))
            .RadialGradient(Circle(0, 0, radius: 32), ground)
            .DrawAround(rays, ray => ray.Turned(12).Fill("M0 0 -3 -40 3 -40Z", White, opacity: 0.13f));

    public static Pen Burst(this Pen pen, float x, float y, float size, IconMaterial material)
    {
        // Nine points lie 40 degrees apart, so turning by 20 puts the small star's points between
        // those of the large one.
        pen.At(x, y)
            .Fill(Star(9, size, size * 0.45f), material.Body)
            .Turned(20)
            .Fill(Star(9, size * 0.66f, size * 0.33f), material.Light);
        return pen;
    }

    /// <summary>
    /// Draws the curved trail of a sword around the origin. The angles are in degrees, clockwise from the top.
    /// </summary>
    public static Pen Slash(this Pen pen, float radius, float from, float to, IconMaterial material) =>
        pen.Fill(Sickle(radius: radius + 1.5f, thickness: radius * 0.42f, from, to), material.Body, opacity: 0.85f)
            .Fill(Sickle(radius, thickness: radius * 0.22f, from, to), White);

    /// <summary>
    /// A quadratic curve reaches half its control point's offset, so the coloured streak is 11 wide
    /// and its white core 5.
    /// </summary>
    public static Pen Streak(this Pen pen, IconMaterial material) =>
        pen.Fill(Symmetric("M0 -34Q11 0 0 34"), material.Body, opacity: 0.85f)
            .Fill(Symmetric("M0 -31Q5 0 0 31"), White);
}
