namespace Orvane.Art.Monsters;

/// <summary>
/// Turns a monster of an ordinary kind into a boss: other colours, ornaments, and an element for its strongest attack.
/// </summary>
/// <param name="BodyColour">What its body is dyed in.</param>
/// <param name="GlowColour">What glows on it.</param>
/// <param name="ElementLayer">Shows its great attack.</param>
internal sealed record BossLook(
    string Name,
    int BodyColour,
    int GlowColour,
    Tint Tint,
    EffectLayer ElementLayer,
    params BossOrnament[] Ornaments
);

/// <summary>What a boss wears on head or back. Those up to <see cref="Halo"/> are worn on the head.</summary>
internal enum BossOrnament
{
    Crown,
    Horns,
    Antlers,
    Halo,
    Spines,
    Wings,
    Mantle,
    Sacs,
    Banner,
}

// The looks of bosses.
internal abstract partial class Monster
{
    private const float BossWarningSeconds = 1;

    public BossLook? BossLook { get; init; }

    /// <summary>The bone that ornaments of the back are attached to.</summary>
    private string BackBone =>
        ((string[])["abdomen", "chest", "head"]).First(bone => Bones.Bones.Any(one => one.Name == bone));

    /// <summary>
    /// Changes the two strong attacks of a boss: they are marked on the ground first, and the second one has the boss's
    /// element. Projectiles become attacks on a strip of ground.
    /// </summary>
    /// <param name="index">Index in <see cref="Attacks"/>: 2 is "skill", 3 is "skill_1".</param>
    private Attack AsBossAttack(Attack attack, int index)
    {
        bool isStrong = index is 2 or 3;
        if (BossLook == null || !isStrong)
            return attack;

        bool isStrongest = index == 3;
        if (attack.Projectile != null)
        {
            float reach = isStrongest ? 5 : 7.6f;
            attack = new Attack(Zone.Strip(reach, width: 1.8f), HitReaction.KnockDown);
        }
        return attack with
        {
            Layers = isStrongest ? [EffectLayers.Shock, BossLook.ElementLayer] : [EffectLayers.Shock],
            Tint = BossLook.Tint,
            HasWarning = true,
            CameraShakeDegrees = 1,
        };
    }

    /// <summary>
    /// Dyes the body, and adds the ornaments. Their size and place depend on the head and back of the monster, so that
    /// they fit every kind.
    /// </summary>
    private void ApplyBossLook(BossLook look)
    {
        Paint bodyColour = look.BodyColour;
        var glowColour = Paint.Glowing(look.GlowColour, glow: 0.5f);
        Dye(bodyColour, glowColour);

        var head = BoundsOf("head");
        var back = BoundsOf(BackBone);
        foreach (var ornament in look.Ornaments)
        {
            bool isOnHead = ornament <= BossOrnament.Halo;
            if (OmitsHeadgear && isOnHead)
                continue;

            var (middle, halfSize) = isOnHead ? head : back;
            Body.Binding = Bones[isOnHead ? "head" : BackBone];
            var modeller = new BossOrnamentModeller(this, halfSize, bodyColour, glowColour);
            Body.AddPlaced(middle, Quaternion.Identity, scale: 1, () => modeller.Add(ornament));
        }
    }

    // Keep this long loop in a method without lambdas. Together with them, optimised code sometimes found "this" to be
    // null.
    private void Dye(Paint bodyColour, Paint glowColour)
    {
        foreach (ref var vertex in Body.Vertices)
        {
            var paint = vertex.Paint;
            float brightness = Vector3.Dot(paint.Colour, new(0.3f, 0.5f, 0.2f));
            bool glows = paint.Glow > 0.2f;
            var dyedColour = glows ? glowColour.Colour : (bodyColour * (0.35f + 1.5f * brightness)).Colour;

            // Weapons and armour of metal keep most of their own colour.
            float dyeShare = paint.Metal > 0 ? 0.2f : 0.8f;
            vertex.Paint = paint with { Colour = Vector3.Lerp(paint.Colour, dyedColour, dyeShare) };
        }
    }

    /// <summary>
    /// Returns the middle and half the size of what follows a bone, in centimetres. It uses average distances, so that
    /// ears and horns hardly count.
    /// </summary>
    private (Vector3 Middle, Vector3 HalfSize) BoundsOf(string bone)
    {
        const float sizePerAverageDistance = 1.6f;
        var allVertices = Body.Vertices.ToArray();
        var vertices = Array.FindAll(allVertices, vertex => MainBone(vertex.Binding) == Bones[bone]);
        if (vertices.Length == 0)
            vertices = allVertices;

        var points = Array.ConvertAll(vertices, vertex => vertex.Position / Centimetre);
        var middle = points.Aggregate(Vector3.Add) / points.Length;
        var averageDistance =
            points.Select(point => Vector3.Abs(point - middle)).Aggregate(Vector3.Add) / points.Length;
        return (middle with { X = 0 }, averageDistance * sizePerAverageDistance);

        static int MainBone(Binding binding) => binding.SecondWeight > 0.5f ? binding.SecondBone : binding.Bone;
    }
}
