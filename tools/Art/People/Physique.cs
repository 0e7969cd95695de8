/*
 * Turns the proportions of a body into a skeleton of named bones, with arms, legs, trailing cloth
 * and docking points. The proportions change widths and depths, while the heights of the bones are
 * fixed, so that poses fit different builds. MakeSkeleton builds what people have in common, and
 * MakeHeroSkeleton extends its result. Both hang cloth on chains that keep their distance from the
 * legs, using Legs for the distances.
 */
namespace Orvane.Art.People;

/// <summary>How broad somebody is, 1 being ordinary. All are equally tall, so one pose fits everybody.</summary>
internal sealed record Physique(float Chest = 1, float Waist = 1, float Hips = 1, float Limbs = 1, float Bust = 0)
{
    /// <summary>Where the head's own space begins: under the chin.</summary>
    public static readonly Vector3 Chin = new(0, 1.495f, 0.012f);

    /// <summary>
    /// Measured upwards from Chin, not from the ground: the eyes bone sits at 1.495 + 0.135 - 0.008
    /// = 1.622 metres.
    /// </summary>
    public const float EyeLevel = 0.135f;

    /// <summary>The middle of the body when it tumbles.</summary>
    public static readonly Vector3 Pivot = new(0, 0.9f, 0);

    public Skeleton MakeSkeleton(float toolLength = 0)
    {
        // The arm bones are offsets from this point, so a broader chest moves the arms outwards as
        // a whole and leaves their length alone.
        var shoulder = new Vector3(0.19f * Chest, 1.365f, -0.005f);
        // The grip lies 0.075 metres below the hand bone. Its mirror image, with X negated, serves
        // the left weapon and the point where a victim is held.
        var grip = shoulder + new Vector3(0.2f, -0.565f, 0);
        // The wider of waist and hips decides, so that the cloth hangs clear of both. For an
        // ordinary build this is 0.11, which puts the top of the apron at 0.15 and its hem at 0.2.
        float belly = 0.11f * Math.Max(Waist, Hips);
        // A bone's parent is named before the bone itself. Sided bones are given for the right
        // only, yet weapon_l hangs on hand_l, so the left ones have to come from Skeleton.
        // dock_head belongs to the root, and so doesn't follow the nodding of the head.
        return new Skeleton { Pivot = Pivot }
            .Add("hips", "root", new(0, 0.93f, 0))
            .Add("spine", "hips", new(0, 1.05f, 0))
            .Add("chest", "spine", new(0, 1.2f, 0))
            .Add("head", "chest", new(0, 1.5f, -0.01f))
            .Add("eyes", "head", Chin + new Vector3(0, EyeLevel - 0.008f, 0.11f))
            .Add("thigh_r", "hips", new(0.092f * Hips, 0.88f, 0))
            .Add("shin_r", "thigh_r", new(0.105f * Hips, 0.5f, 0.012f))
            .Add("foot_r", "shin_r", new(0.115f * Hips, 0.11f, -0.01f))
            .Add("arm_r", "chest", shoulder)
            .Add("forearm_r", "arm_r", shoulder + new Vector3(0.11f, -0.245f, -0.015f))
            .Add("hand_r", "forearm_r", shoulder + new Vector3(0.2f, -0.49f, 0))
            .Add("weapon", "hand_r", grip)
            .Add("weapon_l", "hand_l", grip with { X = -grip.X })
            .Add("apron_1", "hips", new(0, 0.99f, belly + 0.04f))
            .Add("apron_2", "apron_1", new(0, 0.58f, belly + 0.06f))
            .Add("apron_1_r", "hips", new(0.08f, 0.99f, belly + 0.04f))
            .Add("apron_2_r", "apron_1_r", new(0.1f, 0.58f, belly + 0.06f))
            .Add("train_1", "hips", new(0, 0.99f, -belly - 0.04f))
            .Add("train_2", "train_1", new(0, 0.58f, -belly - 0.06f))
            .Add("train_1_r", "hips", new(0.08f, 0.99f, -belly - 0.04f))
            .Add("train_2_r", "train_1_r", new(0.1f, 0.58f, -belly - 0.06f))
            .Leg("foot_r", Vector3.UnitZ)
            .Arm("hand_r", "weapon", toolLength)
            .Arm("hand_l", "weapon_l", toolLength)
            .Lag(SkirtChain("apron", "", belly + 0.09f))
            .Lag(SkirtChain("apron", "_r", belly + 0.09f))
            .Lag(SkirtChain("train", "", -belly - 0.09f))
            .Lag(SkirtChain("train", "_r", -belly - 0.09f))
            .Dock("dock_hit", "chest", new(0, 1.25f, 0.1f))
            .Dock("dock_head", "root", new(0, 2.15f, 0))
            .Dock("dock_feet", "root", Vector3.Zero)
            .Dock("dock_grab", "hand_l", grip with { X = -grip.X });
    }

    /// <summary>With what only heroes wear: a cape and wings.</summary>
    public Skeleton MakeHeroSkeleton(float weaponLength) =>
        MakeSkeleton(weaponLength)
            .Add("cape_1", "chest", new(0, 1.4f, -0.135f * Chest))
            .Add("cape_2", "cape_1", new(0, 1.05f, -0.135f * Chest - 0.07f))
            .Add("cape_3", "cape_2", new(0, 0.68f, -0.135f * Chest - 0.13f))
            .Add("wing_r", "chest", new(0.06f, 1.32f, -0.13f * Chest))
            .Lag(new Chain(["wing_r"], new(0.6f, 1.6f, -0.45f)) { Stiffness = 260, Drag = 12 })
            .Lag(
                new Chain(["cape_1", "cape_2", "cape_3"], new(0, 0.3f, -0.135f * Chest - 0.18f))
                {
                    Stiffness = 22,
                    Weight = 0.8f,
                    Avoids =
                    [
                        ("spine", 0.17f * Chest),
                        ("hips", 0.22f * Hips),
                        ("train_2", 0.11f),
                        .. Legs(0.17f, 0.2f),
                    ],
                }
            );

    /// <summary>
    /// Pairs the leg bones of both sides with the distance that cloth keeps from them.
    /// </summary>
    private static (string, float)[] Legs(float knees, float feet) =>
        [("shin_r", knees), ("shin_l", knees), ("foot_r", feet), ("foot_l", feet)];

    /// <summary>The middle of a skirt lies on whichever leg is farther out, its sides each on their own.</summary>
    private Chain SkirtChain(string name, string side, float hem)
    {
        // The distance from the knee grows with the limbs, 0.115 for an ordinary build; that from
        // the foot is fixed.
        var (knee, foot) = (0.055f + Limbs * 0.06f, 0.14f);
        // An empty side means the middle strip, which hangs at X 0 and avoids both legs; the side
        // strip avoids only the right one. The sign of hem tells front from back: it sets the
        // direction away from the body, and the back catches less wind. A hem of 0 would leave no
        // such direction, so pass a value clearly on one side.
        return new([$"{name}_1{side}", $"{name}_2{side}"], new(side == "" ? 0 : 0.12f, 0.15f, hem))
        {
            Stiffness = 32,
            Weight = 1.7f,
            Drag = 8,
            Wind = hem > 0 ? 1 : 0.3f,
            Away = Vector3.UnitZ * MathF.Sign(hem),
            Avoids = side == "" ? Legs(knee, foot) : [("shin_r", knee), ("foot_r", foot)],
        };
    }
}
