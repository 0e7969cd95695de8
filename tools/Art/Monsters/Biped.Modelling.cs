namespace Orvane.Art.Monsters;

// Limbs of the right side.
internal abstract partial class Biped
{
    private static readonly float[] Stations = [-0.2f, 0.02f, 0.5f, 1, 1.4f, 2.05f];

    /// <summary>A point of the arm: 0 is the shoulder, 1 the elbow, 2 the wrist.</summary>
    protected Vector3 OnArm(float station) => Between("arm_r", "forearm_r", "hand_r", station);

    protected Vector3 OnLeg(float station) => Between("thigh_r", "shin_r", "foot_r", station);

    /// <summary>By its radii at the shoulder, the upper arm, the elbow, the forearm and the wrist.</summary>
    protected void Arm(int sides, params float[] radii) =>
        Jointed(["arm_r", "forearm_r", "hand_r"], radii[2], () => Limb(OnArm, sides, radii));

    protected void Leg(int sides, params float[] radii) =>
        Jointed(["thigh_r", "shin_r", "foot_r"], radii[2], () => Limb(OnLeg, sides, radii));

    protected void Bracer(Paint paint, float from, float to, float radius, float endRadius) =>
        Use(paint, "forearm_r").Tube([Round(OnArm(from), radius), Round(OnArm(to), endRadius, paint * 0.8f)], 7);

    /// <summary>Closed around the grip, and about twice that size across.</summary>
    protected void Fist(Paint skin, float size)
    {
        Use(skin, "hand_r")
            .Placed(Joint("weapon"), Quaternion.Identity, size, () =>
            {
                Body.Ball(new(0.15f, 0.25f, 0), new(0.8f, 1, 1), 6, 4, squareness: 3);
                for (int finger = -1; finger <= 1; finger++)
                    Use(skin * 1.06f).Ball(new(-0.1f, -0.45f, finger * 0.6f), new(0.85f, 0.55f, 0.4f), 5, 3);
                Body.Spike(
                    new(-0.2f, 0.7f, 0.5f),
                    new(-0.7f, 0.4f, 1.4f),
                    new(-0.8f, -0.4f, 0.8f),
                    0.5f,
                    0.5f,
                    steps: 2
                );
            });
    }

    /// <summary>Bare, with three claws.</summary>
    protected void Foot(Paint skin, float width, float length, Paint claws)
    {
        var sole = Joint("foot_r") with { Y = 0 };
        float height = Joint("foot_r").Y;
        Use(skin, "foot_r")
            .Ball(
                sole + new Vector3(0, 0, length * 0.42f),
                new(width, height * 1.35f, length),
                8,
                3,
                lowest: 0,
                squareness: 2.6f
            );
        Body.Loft(
            [Cut(0, 0, width, length, length) with { Centre = sole + Vector3.UnitZ * length * 0.42f }],
            8,
            capLast: false
        );
        Use(claws);
        for (int toe = -1; toe <= 1; toe++)
        {
            var root = sole + new Vector3(toe * width * 0.55f, height * 0.35f, length * (1.2f - 0.1f * toe * toe));
            Thorn(root, new(toe * width * 0.2f, -height * 0.3f, length * 0.5f), width * 0.36f, 4);
        }
    }

    private Vector3 Between(string upper, string lower, string end, float station) =>
        station < 1
            ? Vector3.Lerp(Joint(upper), Joint(lower), station)
            : Vector3.Lerp(Joint(lower), Joint(end), station - 1);

    private void Limb(Func<float, Vector3> pointAt, int sides, float[] radii) =>
        Body.Tube(
            [.. Stations.Select((station, i) => Round(pointAt(station), i == 0 ? radii[0] * 0.6f : radii[i - 1]))],
            sides,
            capLast: false
        );
}
