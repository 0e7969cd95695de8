/*
 * Shapes arms, legs, fists and feet from tubes, balls and spikes placed by the skeleton's joints,
 * so the flesh follows whatever build the monster has. Arm and Leg pass five radii to LimbTube,
 * which puts rings at LimbStations along the points from ArmPoint or LegPoint. Fist and Foot work
 * from a single joint and scale their shapes by the given sizes. With sets the paint for the
 * shapes that come after it, so the order of these calls matters.
 */
namespace Orvane.Art.Monsters;

// The methods in this file only model the right side of the body. Their callers mirror the result.
internal abstract partial class Biped
{
    /// <summary>
    /// The first ring lies before the shoulder or hip, to sink the limb into the body, and the last
    /// lies just past the wrist or ankle, to overlap the hand or foot.
    /// </summary>
    private static readonly float[] LimbStations = [-0.2f, 0.02f, 0.5f, 1, 1.4f, 2.05f];

    /// <summary>
    /// Returns a point on the right arm. Station 0 is the shoulder, 1 is the elbow, and 2 is the wrist.
    /// </summary>
    protected Vector3 ArmPoint(float station) => LimbPoint("arm_r", lower: "forearm_r", end: "hand_r", station);

    /// <summary>Returns a point on the right leg. Station 0 is the hip, 1 is the knee, and 2 is the ankle.</summary>
    protected Vector3 LegPoint(float station) => LimbPoint("thigh_r", lower: "shin_r", end: "foot_r", station);

    /// <summary>
    /// The radii must stay in order from shoulder to wrist, because LimbTube matches them to
    /// stations by index.
    /// </summary>
    protected void Arm(
        int sides,
        float shoulderRadius,
        float upperArmRadius,
        float elbowRadius,
        float forearmRadius,
        float wristRadius
    )
    {
        float[] radii = [shoulderRadius, upperArmRadius, elbowRadius, forearmRadius, wristRadius];
        AlongBones(["arm_r", "forearm_r", "hand_r"], elbowRadius, () => LimbTube(ArmPoint, sides, radii));
    }

    protected void Leg(
        int sides,
        float hipRadius,
        float thighRadius,
        float kneeRadius,
        float calfRadius,
        float ankleRadius
    )
    {
        float[] radii = [hipRadius, thighRadius, kneeRadius, calfRadius, ankleRadius];
        AlongBones(["thigh_r", "shin_r", "foot_r"], kneeRadius, () => LimbTube(LegPoint, sides, radii));
    }

    /// <summary>
    /// The whole tube belongs to the forearm bone, so from and to are meant to be arm stations
    /// between 1 and 2.
    /// </summary>
    protected void Bracer(Paint paint, float from, float to, float radius, float endRadius) =>
        With(paint, "forearm_r")
            .Tube(
                [RoundSection(ArmPoint(from), radius), RoundSection(ArmPoint(to), endRadius, paint * 0.8f)],
                sides: 7
            );

    /// <summary>
    /// Inside AddPlaced, lengths are multiples of size and the origin is the weapon joint, so the
    /// fist closes around the place where a weapon is held.
    /// </summary>
    protected void Fist(Paint skin, float size)
    {
        With(skin, "hand_r")
            .AddPlaced(JointPosition("weapon"), turn: Quaternion.Identity, scale: size, () =>
            {
                Body.Ball(centre: new(0.15f, 0.25f, 0), radii: new(0.8f, 1, 1), sides: 6, bands: 4, squareness: 3);
                for (int finger = -1; finger <= 1; finger++)
                {
                    With(skin * 1.06f)
                        .Ball(
                            centre: new(-0.1f, -0.45f, finger * 0.6f),
                            radii: new(0.85f, 0.55f, 0.4f),
                            sides: 5,
                            bands: 3
                        );
                }
                // No With comes before this spike, so it keeps the paint of the fingers.
                Body.Spike(
                    root: new(-0.2f, 0.7f, 0.5f),
                    bend: new(-0.7f, 0.4f, 1.4f),
                    tip: new(-0.8f, -0.4f, 0.8f),
                    width: 0.5f,
                    thickness: 0.5f,
                    steps: 2
                );
            });
    }

    protected void Foot(Paint skin, float width, float length, Paint claws)
    {
        // The point on the ground below the ankle. The ankle's height then sets how tall the foot
        // is.
        var sole = JointPosition("foot_r") with { Y = 0 };
        float height = JointPosition("foot_r").Y;
        With(skin, "foot_r")
            .Ball(
                centre: sole + new Vector3(0, 0, length * 0.42f),
                radii: new(width, height * 1.35f, length),
                sides: 8,
                bands: 3,
                lowest: 0,
                squareness: 2.6f
            );
        // A single cross-section with the centre, width and length of the ball above forms the
        // flat underside.
        Body.Loft(
            [
                CrossSection(0, 0, side: width, front: length, back: length) with
                {
                    Centre = sole + Vector3.UnitZ * length * 0.42f,
                },
            ],
            sides: 8,
            capLast: false
        );
        With(claws);
        for (int toe = -1; toe <= 1; toe++)
        {
            // The square of toe is 1 for the outer toes and 0 for the middle one, so the middle
            // claw starts at 1.2 lengths and the others at 1.1.
            var root = sole + new Vector3(toe * width * 0.55f, height * 0.35f, length * (1.2f - 0.1f * toe * toe));
            Thorn(
                root,
                direction: new(toe * width * 0.2f, -height * 0.3f, length * 0.5f),
                radius: width * 0.36f,
                sides: 4
            );
        }
    }

    /// <summary>
    /// Both branches give the lower joint at station 1, so the limb has no gap there. Lerp does not
    /// clamp: station -0.2 lies a fifth of the upper bone before its start.
    /// </summary>
    private Vector3 LimbPoint(string upper, string lower, string end, float station) =>
        station < 1
            ? Vector3.Lerp(JointPosition(upper), JointPosition(lower), station)
            : Vector3.Lerp(JointPosition(lower), JointPosition(end), station - 1);

    /// <summary>
    /// Needs five radii for the six stations. The first radius serves twice, at 0.6 of its size for
    /// ring 0 and in full for ring 1; after that, ring i takes radius i - 1.
    /// </summary>
    private void LimbTube(Func<float, Vector3> pointAt, int sides, float[] radii) =>
        Body.Tube(
            [
                .. LimbStations.Select(
                    (station, i) => RoundSection(pointAt(station), i == 0 ? radii[0] * 0.6f : radii[i - 1])
                ),
            ],
            sides,
            capLast: false
        );
}
