/*
 * Builds three kinds of wings, each modelled once for the right side and mirrored by BothSides.
 * AttachTo binds the wing to its bone, makes that bone the origin and turns the wing by a yaw, so
 * the shapes inside are laid out nearly flat in x and y. Butterfly lobes are sheets of Cloth,
 * crystals are chains of rods, and feathers are tufts.
 */
namespace Orvane.Art.People;

internal sealed partial class PersonModeller
{
    public void ButterflyWings(Paint middle, Paint upper, Paint lower, Paint edge) =>
        BothSides(() =>
            AttachTo(
                "wing_r",
                () =>
                {
                    // Each lobe fans out over 76 degrees, so the upper one covers 0 to 76 and the
                    // lower one -70 to 6. The small overlap leaves no gap between them.
                    Lobe(38, length: 0.8f, upper);
                    Lobe(-32, length: 0.56f, lower);

                    void Lobe(float degrees, float length, Paint paint)
                    {
                        ClothPoint PointAt(float across, float down)
                        {
                            // The factor rounds the outline: 0.5 at the sides of the lobe, about
                            // 0.75 at across = 0.08 and 1 in the middle. Abs is needed because the
                            // sine of MathF.PI comes out slightly below zero, and its root would
                            // be NaN.
                            var direction =
                                Direction(degrees + (across - 0.5f) * 76)
                                * (0.5f + 0.5f * MathF.Sqrt(Math.Abs(MathF.Sin(across * MathF.PI))));
                            // Direction is horizontal, so its Z is used as height to stand the
                            // lobe upright. At down = 0 all columns meet at the wing bone, where
                            // the shade is darkest.
                            return new(
                                new Vector3(direction.X, direction.Z, 0) * down * length,
                                Shape.Binding,
                                0.7f + down * 0.3f
                            );
                        }

                        // Cloth makes faces for one side only. The second pass reverses their
                        // corners on the same points, so the wing shows from front and back.
                        foreach (bool isInnerSide in (bool[])[false, true])
                        {
                            // Paint is chosen at the middle of each cell, here at down = 0.21,
                            // 0.66 and 0.95. The limits match the row edges, so change both
                            // together. Columns are closer together near the sides, where the
                            // outline curves most.
                            Cloth(
                                columnEdges: [0, 0.08f, 0.28f, 0.5f, 0.72f, 0.92f, 1],
                                rowEdges: [0, 0.42f, 0.9f, 1],
                                PointAt,
                                (_, down) =>
                                    down < 0.42f ? middle
                                    : down < 0.9f ? paint
                                    : edge,
                                isInnerSide
                            );
                        }
                    }
                },
                Turns.Euler(pitch: 0, yaw: 30)
            )
        );

    public void CrystalWings(Paint root, Paint body, Paint tips) =>
        BothSides(() =>
            AttachTo(
                "wing_r",
                () =>
                {
                    // Pairs of angle above the horizontal and length in metres, from the top
                    // crystal to the bottom one.
                    foreach (
                        var (degrees, length) in ((float, float)[])
                            [(62, 0.62f), (36, 0.9f), (10, 0.76f), (-16, 0.6f), (-42, 0.44f)]
                    )
                    {
                        var (rise, run) = MathF.SinCos(float.DegreesToRadians(degrees));
                        var direction = new Vector3(run, rise, 0);
                        // Three rods form one crystal, with equal radii where they meet so that no
                        // step shows. For a length of 0.9 the joints are at 0.36 and 0.648. A
                        // length of 0.2 or less would leave no room for this first rod, which
                        // starts at 0.08.
                        Shape
                            .With(root)
                            .Rod(
                                from: direction * 0.08f,
                                to: direction * length * 0.4f,
                                radius: 0.008f,
                                endRadius: 0.045f,
                                sides: 4
                            );
                        Shape
                            .With(body)
                            .Rod(
                                from: direction * length * 0.4f,
                                to: direction * length * 0.72f,
                                radius: 0.045f,
                                endRadius: 0.075f,
                                sides: 4
                            );
                        Shape
                            .With(tips)
                            .Rod(
                                from: direction * length * 0.72f,
                                to: direction * length,
                                radius: 0.075f,
                                endRadius: 0.002f,
                                sides: 4
                            );
                    }
                },
                Turns.Euler(pitch: 0, yaw: 30)
            )
        );

    public void FeatheredWings(Paint root, Paint tips, Paint edge) =>
        BothSides(() =>
            AttachTo(
                "wing_r",
                () =>
                {
                    var wrist = new Vector3(0.36f, 0.36f, 0);
                    Tuft(
                        Vector3.Zero,
                        bend: new(0.12f, 0.36f, 0),
                        tip: new(0.62f, 0.5f, 0),
                        width: 0.06f,
                        outwards: -Vector3.UnitZ,
                        paint: edge
                    );
                    // Gives eight feathers, as EvenSteps includes both 0 and 1. Their roots are
                    // about 0.06 apart, less than the feather width of 0.075, so neighbours
                    // overlap.
                    foreach (float share in EvenSteps(7))
                    {
                        var from = Vector3.Lerp(wrist, new(0.05f, 0.08f, 0), share) + Vector3.UnitZ * 0.01f;
                        // Feathers turn from slightly upwards at the wrist to almost straight down
                        // near the body, and get shorter. Halfway along, the angle is -31 degrees
                        // and the length 0.52.
                        var (rise, run) = MathF.SinCos(float.DegreesToRadians(float.Lerp(18, -80, share)));
                        var direction = new Vector3(run, rise, 0) * float.Lerp(0.62f, 0.42f, share);
                        // The low depth keeps the feather flat, and the offset in the bend bows it
                        // up and outwards.
                        Tuft(
                            from,
                            bend: from + direction * 0.6f + new Vector3(0.03f, 0.03f, 0),
                            tip: from + direction,
                            width: 0.075f,
                            outwards: -Vector3.UnitZ,
                            paint: root,
                            tipPaint: tips,
                            depth: 0.15f
                        );
                    }
                },
                Turns.Euler(pitch: 0, yaw: 32)
            )
        );
}
