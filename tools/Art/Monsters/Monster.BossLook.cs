namespace Orvane.Art.Monsters;

/// <summary>Describes how a boss differs from normal monsters of its kind.</summary>
/// <param name="BodyColour">Colour in which the body is dyed.</param>
/// <param name="GlowColour">Colour of the parts that glow, such as eyes and flames.</param>
/// <param name="ElementLayer">Effect that is added to the strongest attack, such as flames.</param>
internal sealed record BossLook(
    string Name,
    int BodyColour,
    int GlowColour,
    Tint Tint,
    EffectLayer ElementLayer,
    params BossOrnament[] Ornaments
);

/// <summary>
/// Ornaments of bosses. Those from <see cref="Crown"/> to <see cref="Halo"/> are on the head, and the others on the
/// back.
/// </summary>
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

internal abstract partial class Monster
{
    private const float BossWarningSeconds = 1;

    public BossLook? BossLook { get; init; }

    /// <summary>Name of the bone to which ornaments of the back are attached.</summary>
    private string BackBone =>
        ((string[])["abdomen", "chest", "head"]).First(bone => Bones.Bones.Any(one => one.Name == bone));

    /// <summary>
    /// Changes the two strong attacks of a boss. They mark the ground before they hit, and get stronger effects. They
    /// never shoot: a projectile is replaced by a hit on a strip of ground. All other attacks stay the same.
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

    // Don't use lambdas in this method. When it had some, "this" was sometimes null in optimised builds.
    private void Dye(Paint bodyColour, Paint glowColour)
    {
        foreach (ref var vertex in Body.Vertices)
        {
            var paint = vertex.Paint;
            float brightness = Vector3.Dot(paint.Colour, new(0.3f, 0.5f, 0.2f));
            bool glows = paint.Glow > 0.2f;
            var dyedColour = glows ? glowColour.Colour : (bodyColour * (0.35f + 1.5f * brightness)).Colour;

            // Metal weapons and armour keep most of their original colour.
            float dyeShare = paint.Metal > 0 ? 0.2f : 0.8f;
            vertex.Paint = paint with { Colour = Vector3.Lerp(paint.Colour, dyedColour, dyeShare) };
        }
    }

    /// <summary>
    /// Returns the centre and half the size of the part of the mesh that is attached to a bone, in centimetres. The
    /// size is based on the average distance from the centre, so that ears and horns hardly count.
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
