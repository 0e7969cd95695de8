/*
 * Draws the bony parts that undead monsters share: a skull with its jaw, shafts for the limbs, and
 * a rib cage. A derived class calls these while it builds its mesh; they add to the current model
 * and return nothing. Skull works in the head's own frame, with heights from about -2 to 31, while
 * Ribs and Shaft take places from the caller.
 */
namespace Orvane.Art.Monsters;

internal abstract class Undead(string name, Skeleton bones, float shadowRadius) : Biped(name, bones, shadowRadius)
{
    protected static readonly Paint Bone = new(Paint.Rgb(0xEFE4C6), Gloss: 0.25f);

    protected void Skull(Paint spark)
    {
        With(Bone, "head")
            .Loft(
                [
                    CrossSection(5, 4, side: 7.5f, front: 9, back: 5),
                    CrossSection(9, 3, side: 9, front: 10.5f, back: 8),
                    CrossSection(11.5f, 2, side: 13.5f, front: 12, back: 11),
                    CrossSection(17, 1, side: 13.2f, front: 12.6f, back: 13.5f),
                    CrossSection(23, 1, side: 14, front: 13.4f, back: 14),
                    CrossSection(28, 0.5f, side: 11, front: 10.5f, back: 11.5f),
                    CrossSection(31, 0, side: 5, front: 5, back: 6),
                ],
                sides: 12
            );
        FlatMark(Ink, (0, 13.6f), (-2, 9.6f), (2, 9.6f));
        BothSides(() =>
        {
            FlatMark(
                Ink,
                (2, 17.4f),
                (2.8f, 14.2f),
                (6.5f, 12.8f),
                (10.2f, 14.4f),
                (11, 18),
                (10.4f, 21.2f),
                (6, 19.8f)
            );
            With(spark).Ball(FrontPoint(6.2f, 16.4f, lift: -0.3f), radii: new(2.3f, 2.3f, 1.2f), sides: 6, bands: 3);
            With(Bone)
                .Tube(
                    [
                        RoundSection(FrontPoint(0.8f, 18.8f), radius: 1.2f),
                        RoundSection(FrontPoint(6, 21.2f), radius: 1.9f),
                        RoundSection(FrontPoint(11.8f, 22.4f), radius: 1.2f),
                    ],
                    sides: 4
                );
            // The row centres lie 3.2 apart and a tooth is 2.9 high, so the rows nearly touch with
            // the jaw shut. The lower row and the jawbone share the bone jaw, so they drop
            // together.
            Teeth(4.2f, 12.4f, "head");
            Teeth(1, 12.2f, "jaw");
            With(Bone * 0.92f, "jaw")
                .Tube(
                    [
                        RoundSection(new(10, 10, 0), radius: 1.6f),
                        RoundSection(new(9, 1, 3), radius: 2.4f),
                        RoundSection(new(5, -1.6f, 10.5f), radius: 2.6f),
                        RoundSection(new(0, -2, 12), radius: 2.8f),
                    ],
                    sides: 4
                );
        });
        // Fills the mouth, so that an open jaw shows dark inside. The bone is named again because
        // jaw was set last.
        With(Ink, "head").Ball(centre: new(0, 4, 3), radii: new(7, 4, 7), sides: 6, bands: 2);
    }

    /// <summary>
    /// The rings swell at 0.06 and 0.95 into knobs near the joints: a radius of 2.9 gives 5.2 at
    /// the first. The share of -0.04 begins a little before from, which works because Lerp does not
    /// clamp.
    /// </summary>
    protected void Shaft(string bone, Vector3 from, Vector3 to, float radius)
    {
        (float Share, float Size)[] profile =
        [
            (Share: -0.04f, Size: 1),
            (Share: 0.06f, Size: 1.8f),
            (Share: 0.25f, Size: 1),
            (Share: 0.78f, Size: 0.9f),
            (Share: 0.95f, Size: 1.6f),
        ];
        With(Bone, bone)
            .Tube(
                [.. profile.Select(at => RoundSection(Vector3.Lerp(from, to, at.Share), radius * at.Size))],
                sides: 5
            );
    }

    /// <summary>
    /// Needs at least one width, as Max throws on an empty array. Widths run from the top down: top
    /// 131 and gap 7.5 put three ribs at 131, 123.5 and 116.
    /// </summary>
    protected void Ribs(float top, float gap, params float[] widths)
    {
        With(Ink, "chest")
            .Ball(
                centre: new(0, top - gap * (widths.Length - 1) / 2, 0),
                radii: new(widths.Max() * 0.7f, gap * widths.Length / 2, widths.Max() * 0.5f),
                sides: 6,
                bands: 3
            );
        With(Bone)
            .Rod(
                from: new(0, top, widths[0] * 0.7f),
                to: new(0, top - gap * (widths.Length - 1.2f), widths.Max() * 0.8f),
                radius: gap * 0.42f,
                endRadius: gap * 0.25f,
                sides: 4
            );
        foreach (var (rib, width) in widths.Index())
        {
            // Half a rib for a width of 1, from the back round the side to the front. It ends at x
            // 0.05, so the mirrored halves almost meet at the breastbone.
            Vector3[] path =
            [
                new(0, 0.1f, -0.6f),
                new(0.8f, 0.05f, -0.45f),
                new(1, -0.08f, 0.15f),
                new(0.62f, -0.16f, 0.66f),
                new(0.05f, -0.02f, 0.78f),
            ];
            var rings = path.Select(point =>
                    RoundSection(point * width + Vector3.UnitY * (top - rib * gap), gap * 0.32f)
                )
                .ToList();
            BothSides(() => Body.Tube(rings, sides: 4, front: Vector3.UnitY, capFirst: false, capLast: false));
        }
    }

    /// <summary>
    /// Draws the right half of a row; the second tooth sits further out and back and turns 35
    /// degrees instead of 10, to follow the curve of the jaw.
    /// </summary>
    private void Teeth(float y, float z, string bone)
    {
        for (int tooth = 0; tooth < 2; tooth++)
        {
            With(Ivory, bone)
                .Box(
                    new(1.6f + tooth * 3.1f, y, z - tooth * 1.3f),
                    new(2.6f, 2.9f, 2),
                    Turns.Euler(0, 10 + tooth * 25)
                );
        }
    }
}
