/*
 * Builds armour, sleeves, boots and hands for the arms and legs of a person. Fitted pieces hand
 * lists of bands to WrapAround or WrapArc, mostly with rings from ArmRing or LegRing, which bring
 * their own girth and bone binding. Solid pieces are balls, rods and tufts, which rely on
 * Shape.Binding being set first, either directly or by AttachTo. A band's paint fills the stretch
 * up to the next band, so the paint of the last band in a list is not drawn.
 */
namespace Orvane.Art.People;

internal sealed partial class PersonModeller
{
    public void ShoulderPlate(float size, int plates, Paint paint, Paint rim, Action? ornament = null)
    {
        // Must come before the dome is added, because Dome gives its rings no binding. The share
        // puts slightly more weight on the arm than on the chest, so the plate follows a raised
        // arm only in part.
        Shape.Binding = skeleton.Blend("chest", "arm_r", share: 0.55f);
        Shape.AddPlaced(
            position: skeleton.PositionOf("arm_r") + new Vector3(0.022f, 0, 0),
            turn: Turns.Euler(pitch: 0, yaw: 0, roll: -26),
            scale: size,
            () =>
            {
                // Dome reads At as a height and Clearance as a radius, both in units of the
                // plate's size. The first band runs from radius 0 out to 1.06, which closes the
                // underside in a dark rim colour.
                WrapAround(
                    Dome,
                    sides: 10,
                    (At: -0.08f, Clearance: 0, Paint: rim * 0.4f),
                    (At: -0.1f, Clearance: 1.06f, rim),
                    (At: 0.14f, Clearance: 1.02f, paint),
                    (At: 0.55f, Clearance: 0.84f, paint),
                    (At: 0.84f, Clearance: 0.48f, paint),
                    (At: 0.94f, Clearance: 0, paint)
                );
                // Runs inside the placed space, so an ornament is moved, tilted and scaled with
                // the dome and should use its units, not metres.
                ornament?.Invoke();
            }
        );
        for (int plate = 1; plate <= plates; plate++)
        {
            // Lower plates lie closer to the arm: with size 0.1, plate 1 has a clearance of 0.034
            // and plate 2 has 0.026. From plate 6 on the value is negative, which is inside the
            // arm.
            float clearance = size * (0.42f - plate * 0.08f);
            // The upper edge starts higher than the previous plate ends and 0.018 closer in, so it
            // is tucked under that plate. Plate 1 spans 0.1 to 0.46 along the arm, and plate 2
            // spans 0.3 to 0.66.
            WrapArc(
                ArmRing,
                sides: 4,
                from: -105,
                to: 105,
                (At: plate * 0.2f - 0.1f, Clearance: clearance - 0.018f, paint),
                (At: plate * 0.2f + 0.2f, clearance, rim),
                (At: plate * 0.2f + 0.26f, clearance, rim)
            );
        }

        static Ring Dome(float height, float radius) => new(Vector3.UnitY * height, radius);
    }

    public void Fist(Paint paint, Paint? backPlate = null) =>
        AttachTo(
            "hand_r",
            () =>
            {
                Shape
                    .With(paint)
                    .Ball(
                        centre: new(0, -0.055f, 0),
                        radii: new(0.047f, 0.066f, 0.058f),
                        sides: 6,
                        bands: 4,
                        squareness: 3
                    );
                Tuft(
                    root: new(-0.015f, -0.015f, 0.03f),
                    bend: new(-0.045f, -0.04f, 0.08f),
                    tip: new(-0.04f, -0.105f, 0.045f),
                    width: 0.027f,
                    outwards: Vector3.UnitZ,
                    paint,
                    depth: 0.9f
                );
                if (backPlate is { } plate)
                {
                    // The roll turns the ball's y axis sideways, so the radius of 0.034 becomes
                    // the thickness of the plate on the back of the hand.
                    Shape
                        .With(plate)
                        .Ball(
                            centre: new(0.026f, -0.05f, 0),
                            radii: new(0.06f, 0.034f, 0.058f),
                            sides: 6,
                            bands: 2,
                            turn: Turns.Euler(pitch: 0, yaw: 0, roll: -90),
                            lowest: 0,
                            squareness: 3
                        );
                }
            },
            scale: 0.65f + bodyShape.Limbs * 0.5f
        );

    /// <summary>
    /// Attaches to the left hand bone itself, so it needs no mirroring, unlike the methods that
    /// model the right side.
    /// </summary>
    public void OpenHand(Paint paint) =>
        AttachTo(
            "hand_l",
            () =>
            {
                Shape
                    .With(paint)
                    .Ball(
                        centre: new(0, -0.045f, 0),
                        radii: new(0.03f, 0.058f, 0.05f),
                        sides: 6,
                        bands: 4,
                        squareness: 3
                    );
                Tuft(
                    root: new(0.008f, -0.025f, 0.03f),
                    bend: new(0.015f, -0.04f, 0.075f),
                    tip: new(0.025f, -0.095f, 0.09f),
                    width: 0.02f,
                    outwards: Vector3.UnitZ,
                    paint,
                    depth: 1
                );
                foreach (float z in (float[])[-0.033f, -0.011f, 0.011f, 0.033f])
                {
                    // Outer fingers are shorter and spread further: at z = 0.033 the tip is at y =
                    // -0.1485 and z = 0.041, while at z = 0.011 it is at y = -0.1595. The rods
                    // take their paint from With above.
                    Shape.Rod(
                        from: new(0, -0.075f, z),
                        to: new(0.018f, -0.165f + Math.Abs(z) * 0.5f, z * 1.25f),
                        radius: 0.0145f,
                        endRadius: 0.012f,
                        sides: 4
                    );
                }
            },
            scale: 0.65f + bodyShape.Limbs * 0.45f
        );

    /// <param name="from">Upper end of the cuff: 1 is the elbow, and 2 the wrist.</param>
    /// <param name="flare">Distance in metres between the upper end of the cuff and the arm.</param>
    public void Cuff(float from, float flare, Paint paint, Paint rim) =>
        WrapAround(
            ArmRing,
            sides: 8,
            (from, Clearance: 0, Paint: rim * 0.5f),
            (At: from - 0.02f, Clearance: flare + 0.003f, rim),
            (At: from + 0.1f, flare, paint),
            (At: 1.92f, Clearance: 0.011f, rim),
            (At: 2.04f, Clearance: 0.016f, rim)
        );

    /// <summary>
    /// The last ring goes back up from 1.96 to 1.9 and in to the skin, which closes the mouth of
    /// the sleeve with lining. With a wristClearance of 0.1, the sleeve widens from 0.004 to 0.04,
    /// 0.1 and 0.11.
    /// </summary>
    public void BellSleeve(Palette palette, float wristClearance) =>
        WrapAround(
            ArmRing,
            sides: 8,
            (At: 1.15f, Clearance: 0.004f, palette.Cloth),
            (At: 1.55f, Clearance: wristClearance * 0.4f, palette.Cloth),
            (At: 1.85f, wristClearance, palette.Trim),
            (At: 1.96f, Clearance: wristClearance + 0.01f, palette.Lining),
            (At: 1.9f, Clearance: 0, palette.Lining)
        );

    /// <param name="top">Upper end of the boot: 0 is the hip, 1 the knee and 2 the ankle.</param>
    /// <param name="flare">Distance in metres between the upper end of the boot and the leg.</param>
    /// <param name="curl">Metres by which the tip of the boot is bent up.</param>
    public void Boot(float top, Paint paint, Paint rim, Paint toe, float flare = 0.025f, float curl = 0)
    {
        // A boot that starts above the knee needs this extra ring to follow the joint. Otherwise
        // one straight stretch would run from thigh to calf.
        WrapBand[] knee = top < 0.9f ? [(At: 1.05f, Clearance: 0.012f, paint)] : [];
        // The first ring lies inside the skin, so no gap shows in the opening. Below it the flared
        // rim ends in a dark step down to the close-fitting shaft. Keep top under 1.56, or the
        // ring at top + 0.3 passes the one at 1.86.
        WrapAround(
            LegRing,
            sides: 8,
            [
                (At: top + 0.02f, Clearance: -0.005f, Paint: rim * 0.5f),
                (top, Clearance: flare + 0.006f, rim),
                (At: top + 0.16f, flare, Paint: rim * 0.6f),
                (At: top + 0.17f, Clearance: 0.012f, paint),
                .. knee,
                (Math.Max(top + 0.3f, 1.4f), Clearance: 0.012f, paint),
                (At: 1.86f, Clearance: 0.008f, paint),
                (At: 2.1f, Clearance: 0.014f, paint),
            ]
        );
        // Scales the foot's width and length but not its heights, so the sole stays level for
        // thick and thin limbs.
        float wide = 0.5f + bodyShape.Limbs * 0.5f;
        // The turn lays the rings across the foot, so Front points down to the sole and Back up to
        // the instep. Size shrinks the sides at once but the sole only below 0.5: at 0.75 the sole
        // keeps its full depth of 0.036.
        Ring Foot(float z, float size) =>
            new(
                Centre: new(0, -0.075f + curl * Ramp(z, from: 0.14f, to: 0.24f), z * wide),
                Side: 0.076f * wide * size,
                Front: 0.036f * Math.Min(1, size * 2),
                Back: float.Lerp(0.125f, 0.055f, Ramp(z, from: 0.02f, to: 0.15f)) * size
            )
            {
                Turn = Turns.Euler(90),
                Squareness = 2.8f,
            };
        // Here At is the distance along the foot and Clearance the size for Foot. A curl of 0.04
        // moves the tip from 0.22 to 0.26, lifts it by 0.04 and thins the ring before it from 0.78
        // to 0.54.
        AttachTo("foot_r", () =>
            WrapAround(
                Foot,
                sides: 8,
                (At: -0.082f, Clearance: 0, paint),
                (At: -0.072f, Clearance: 0.75f, paint),
                (At: 0.03f, Clearance: 0.92f, paint),
                (At: 0.12f, Clearance: 1.02f, toe),
                (At: 0.195f, Clearance: 0.78f - curl * 6, toe),
                (At: 0.22f + curl, Clearance: 0, toe)
            )
        );
    }

    public void KneeGuard(Paint paint, Paint? spike = null)
    {
        // Weighted towards the shin, so the guard mostly follows the lower leg when the knee
        // bends. The spike uses this binding too.
        Shape.Binding = skeleton.Blend("thigh_r", "shin_r", share: 0.7f);
        // The point at 90 degrees is the front of the knee. The negative clearance sinks the
        // guard's centre into the leg, so its rim leaves no gap.
        var centre = LegRing(at: 1, clearance: -0.012f).PointAt(90);
        Shape
            .With(paint)
            .Ball(
                centre,
                radii: new Vector3(0.066f, 0.052f, 0.08f) * bodyShape.Limbs,
                sides: 6,
                bands: 2,
                turn: Turns.Euler(90),
                lowest: 0
            );
        if (spike is { } tip)
        {
            Tuft(
                root: centre + new Vector3(0, -0.03f, 0.04f),
                bend: centre + new Vector3(0, 0.05f, 0.07f),
                tip: centre + new Vector3(0, 0.17f, 0.06f),
                width: 0.04f,
                outwards: Vector3.UnitZ,
                paint: tip
            );
        }
    }
}
