namespace Orvane.Art.People;

/// <summary>
/// Factors for the width of each body part, where 1 is the average. All people are equally tall, so that they can share
/// poses.
/// </summary>
/// <param name="Bust">Additional depth of the chest in metres.</param>
internal sealed record BodyShape(float Chest = 1, float Waist = 1, float Hips = 1, float Limbs = 1, float Bust = 0)
{
    /// <summary>Position of a standing person's chin in metres. The point between the feet is the origin.</summary>
    public static readonly Vector3 Chin = new(0, 1.495f, 0.012f);

    /// <summary>Height of the eyes above the chin in metres.</summary>
    public const float EyeLevel = 0.135f;

    /// <summary>Point around which the body turns when a person falls or rolls.</summary>
    public static readonly Vector3 Pivot = new(0, 0.9f, 0);

    /// <param name="toolLength">
    /// Distance in metres from the hand to the tip of the weapon or tool. Animations keep the tip above the ground.
    /// </param>
    public Skeleton CreateSkeleton(float toolLength = 0)
    {
        var shoulder = new Vector3(0.19f * Chest, 1.365f, -0.005f);
        var grip = shoulder + new Vector3(0.2f, -0.565f, 0);
        float belly = 0.11f * Math.Max(Waist, Hips);
        return new Skeleton { Pivot = Pivot }
            .AddBone("hips", "root", new(0, 0.93f, 0))
            .AddBone("spine", "hips", new(0, 1.05f, 0))
            .AddBone("chest", "spine", new(0, 1.2f, 0))
            .AddBone("head", "chest", new(0, 1.5f, -0.01f))
            .AddBone("eyes", "head", Chin + new Vector3(0, EyeLevel - 0.008f, 0.11f))
            .AddBone("thigh_r", "hips", new(0.092f * Hips, 0.88f, 0))
            .AddBone("shin_r", "thigh_r", new(0.105f * Hips, 0.5f, 0.012f))
            .AddBone("foot_r", "shin_r", new(0.115f * Hips, 0.11f, -0.01f))
            .AddBone("arm_r", "chest", shoulder)
            .AddBone("forearm_r", "arm_r", shoulder + new Vector3(0.11f, -0.245f, -0.015f))
            .AddBone("hand_r", "forearm_r", shoulder + new Vector3(0.2f, -0.49f, 0))
            .AddBone("weapon", "hand_r", grip)
            .AddBone("weapon_l", "hand_l", grip with { X = -grip.X })
            .AddBone("apron_1", "hips", new(0, 0.99f, belly + 0.04f))
            .AddBone("apron_2", "apron_1", new(0, 0.58f, belly + 0.06f))
            .AddBone("apron_1_r", "hips", new(0.08f, 0.99f, belly + 0.04f))
            .AddBone("apron_2_r", "apron_1_r", new(0.1f, 0.58f, belly + 0.06f))
            .AddBone("train_1", "hips", new(0, 0.99f, -belly - 0.04f))
            .AddBone("train_2", "train_1", new(0, 0.58f, -belly - 0.06f))
            .AddBone("train_1_r", "hips", new(0.08f, 0.99f, -belly - 0.04f))
            .AddBone("train_2_r", "train_1_r", new(0.1f, 0.58f, -belly - 0.06f))
            .AddLeg("foot_r", Vector3.UnitZ)
            .AddArm("hand_r", "weapon", toolLength)
            .AddArm("hand_l", "weapon_l", toolLength)
            .AddChain(SkirtChain("apron", "", belly + 0.09f))
            .AddChain(SkirtChain("apron", "_r", belly + 0.09f))
            .AddChain(SkirtChain("train", "", -belly - 0.09f))
            .AddChain(SkirtChain("train", "_r", -belly - 0.09f))
            .AddDock("dock_hit", "chest", new(0, 1.25f, 0.1f))
            .AddDock("dock_head", "root", new(0, 2.15f, 0))
            .AddDock("dock_feet", "root", Vector3.Zero)
            .AddDock("dock_grab", "hand_l", grip with { X = -grip.X });
    }

    public Skeleton CreateHeroSkeleton(float weaponLength) =>
        CreateSkeleton(weaponLength)
            .AddBone("cape_1", "chest", new(0, 1.4f, -0.135f * Chest))
            .AddBone("cape_2", "cape_1", new(0, 1.05f, -0.135f * Chest - 0.07f))
            .AddBone("cape_3", "cape_2", new(0, 0.68f, -0.135f * Chest - 0.13f))
            .AddBone("wing_r", "chest", new(0.06f, 1.32f, -0.13f * Chest))
            .AddChain(new BoneChain(["wing_r"], new(0.6f, 1.6f, -0.45f)) { Stiffness = 260, Drag = 12 })
            .AddChain(
                new BoneChain(["cape_1", "cape_2", "cape_3"], new(0, 0.3f, -0.135f * Chest - 0.18f))
                {
                    Stiffness = 22,
                    GravityShare = 0.8f,
                    Avoids =
                    [
                        ("spine", Distance: 0.17f * Chest),
                        ("hips", Distance: 0.22f * Hips),
                        ("train_2", Distance: 0.11f),
                        .. LegsThatClothAvoids(kneeDistance: 0.17f, footDistance: 0.2f),
                    ],
                }
            );

    private static (string, float)[] LegsThatClothAvoids(float kneeDistance, float footDistance) =>
        [("shin_r", kneeDistance), ("shin_l", kneeDistance), ("foot_r", footDistance), ("foot_l", footDistance)];

    /// <param name="side">
    /// "_r" for the right side of the skirt, or empty for the middle. The left side is a mirrored copy of the right.
    /// </param>
    private BoneChain SkirtChain(string name, string side, float hemZ)
    {
        var (knee, foot) = (0.055f + Limbs * 0.06f, 0.14f);
        return new([$"{name}_1{side}", $"{name}_2{side}"], new(side == "" ? 0 : 0.12f, 0.15f, hemZ))
        {
            Stiffness = 32,
            GravityShare = 1.7f,
            Drag = 8,
            WindShare = hemZ > 0 ? 1 : 0.3f,
            AvoidDirection = Vector3.UnitZ * MathF.Sign(hemZ),
            Avoids = side == "" ? LegsThatClothAvoids(knee, foot) : [("shin_r", knee), ("foot_r", foot)],
        };
    }
}
