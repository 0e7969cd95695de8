namespace Orvane.Art.Monsters;

/// <summary>
/// A monster on four legs, with a neck, jaws and a tail. Its poses are measured in the height of its hips.
/// </summary>
internal abstract class Beast(string name, Skeleton bones, float shadowRadius) : Monster(name, bones, shadowRadius)
{
    protected float Height => Bones.At("hips").Y;

    /// <summary>Metres from its spine to the ground when it lies on its side.</summary>
    protected abstract float Girth { get; }

    protected override Pose Stance => Trunk(0.06f, 0, 2, 4);

    protected override Pose Crouch => Trunk(0.26f, -0.16f, 9, 16).Jaw(10);

    protected override Pose Roar => Trunk(0.24f, -0.06f, -17, -26).Turn("head", -22).Jaw(34);

    /// <summary>
    /// Low on its forepaws, with the jaws wide open towards whoever looks. A howl would show him its throat.
    /// </summary>
    protected override Pose Boast =>
        Trunk(0.2f, 0.1f, 8, -4)
            .Turn("head", 2)
            .Jaw(44)
            .Both(side => side.Step("hand_r", 0.12f * Height, 0, 0.16f * Height));

    protected override Shot Shot => new(64, 34, 1);

    protected override Pose Recoil => Trunk(0.16f, -0.2f, -5, -22, 26).Turn("head", 6, 18, 14).Jaw(26);

    protected override Pose Thrown =>
        Trunk(0, 0, -10, -22)
            .Turn("root", -8, 0, 42)
            .Raised(0.1f)
            .Jaw(30)
            .Both(side =>
                side.Step("hand_r", 0, 0.25f * Height, 0.25f * Height).Step("foot_r", 0, 0.15f * Height, -0.1f * Height)
            );

    protected override Pose Dead =>
        Trunk(0, 0, 0, 14)
            .Turn("root", 0, 0, 88)
            .Raised(Girth - Bones.Pivot.Y)
            .Turn("neck", 14, -12)
            .Turn("head", 0, -6)
            .Jaw(16)
            .Step("hand_r", -Girth * 1.2f, 0.15f * Height, 0.3f * Height)
            .Aim("hand_r", 40)
            .Step("hand_l", 0, 0.2f * Height, -0.05f * Height)
            .Aim("hand_l", 60)
            .Step("foot_r", -Girth * 1.2f, 0.15f * Height, -0.3f * Height)
            .Aim("foot_r", 40)
            .Step("foot_l", 0, 0.1f * Height, 0.1f * Height);

    /// <summary>
    /// Joins legs to a trunk that has its hips and chest; each is given from the top joint down, in centimetres.
    /// </summary>
    protected static Skeleton WithLegs(Skeleton trunk, Vector3[] front, Vector3[] hind) =>
        trunk
            .Joint("arm_r", "chest", front[0])
            .Joint("forearm_r", "arm_r", front[1])
            .Joint("hand_r", "forearm_r", front[2])
            .Leg("hand_r", -Vector3.UnitZ)
            .Joint("thigh_r", "hips", hind[0])
            .Joint("shin_r", "thigh_r", hind[1])
            .Joint("foot_r", "shin_r", hind[2])
            .Leg("foot_r", Vector3.UnitZ);

    /// <summary>
    /// Lowered and shifted over its planted paws, with trunk and neck bowed by degrees. The head stays level.
    /// </summary>
    protected virtual Pose Trunk(float sink, float forward, float bow, float neck, float look = 0) =>
        Pose
            .Rest.Move("hips", 0, -sink * Height + bow * 0.004f * Height, forward * Height)
            .Turn("hips", bow)
            .Turn("chest", 0, look * 0.3f)
            .Turn("neck", neck, look)
            .Turn("head", -(bow + neck) * 0.8f, -look * 0.4f)
            .Jaw(4);

    /// <summary>Up on its hind legs by that many degrees, with the forepaws clawing the air.</summary>
    protected Pose Rearing(float degrees) =>
        Trunk(0.14f, -0.1f, 0, degrees * 0.4f)
            .Turn("hips", -degrees)
            .Turn("head", degrees * 0.3f)
            .Jaw(30)
            .Both(side => side.Step("hand_r", 0, degrees * 0.021f * Height, 0.05f * Height).Aim("hand_r", 35));

    protected override Pose Breath(float phase) =>
        Pose
            .Rest.Move("hips", 0, 0.012f * Height * Curves.Wave(phase * 2), 0.015f * Height * Curves.Wave(phase))
            .Turn("neck", 2.5f * Curves.Wave(phase * 2 - 0.2f), 6 * Curves.Wave(phase))
            .Turn("head", 0, 5 * Curves.Wave(phase - 0.1f))
            .Turn("tail_1", 0, 16 * Curves.Wave(phase))
            .Turn("tail_2", 0, 12 * Curves.Wave(phase - 0.15f))
            .Jaw(5 + 4 * Curves.Wave(phase * 2));

    /// <summary>
    /// Draws back, and snaps forwards with one forepaw stepping in. It comes from that many degrees to the side.
    /// </summary>
    protected Motion Bite(string clip, float tempo, float from)
    {
        Pose Reaching(float neck, float look, float jaw) =>
            Trunk(0.16f, 0.34f, 4, neck, look)
                .Jaw(jaw)
                .Step("hand_r", 0, 0, 0.55f * Height)
                .Step("hand_l", 0, 0, 0.2f * Height);
        return new Motion(clip, Stance)
            .Key(0.34f * tempo, Trunk(0.2f, -0.24f, 3, -16, from).Jaw(18))
            .Key(0.46f * tempo, Reaching(12, 0, 48) + Pose.Rest.Turn("head", -16, 0, from), Ease.In)
            .Key(0.52f * tempo, Reaching(22, -from * 0.3f, 0), Ease.Out)
            .Key(0.66f * tempo, Reaching(24, -from * 0.7f - 8, 0) + Pose.Rest.Turn("head", 0, 0, -20))
            .Key(1 * tempo, Stance)
            .Strike(0.42f * tempo, 0.58f * tempo);
    }

    /// <summary>A right paw on the ground below that joint, with three claws.</summary>
    protected void Paw(string bone, float ahead, Vector3 radii, Paint claws)
    {
        var middle = Joint(bone) with { Y = radii.Y * 0.8f } + Vector3.UnitZ * ahead;
        Use(Body.Paint, bone).Ball(middle, radii, 6, 3, squareness: 2.8f);
        Use(claws);
        for (int toe = -1; toe <= 1; toe++)
        {
            Thorn(
                middle + new Vector3(toe * 0.55f, 0, 0.75f) * radii,
                new Vector3(toe * 0.2f, -0.7f, 0.7f) * radii,
                radii.X * 0.36f
            );
        }
    }
}
