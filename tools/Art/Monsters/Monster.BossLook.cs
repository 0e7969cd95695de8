namespace Orvane.Art.Monsters;

internal sealed record BossLook(
    string Name,
    int BodyColour,
    int GlowColour,
    Tint Tint,
    EffectLayer StrongestAttackLayer,
    params BossOrnament[] Ornaments
);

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

    private string BackOrnamentBone =>
        ((string[])["abdomen", "chest", "head"]).First(bone => Bones.Bones.Any(one => one.Name == bone));

    private Attack AsBossAttack(Attack attack, int index)
    {
        const int strongAttack = 2;
        const int strongestAttack = 3;
        if (BossLook == null || index is not (strongAttack or strongestAttack))
            return attack;

        bool isStrongest = index == strongestAttack;
        bool canHaveWarning = attack.Projectile == null;
        if (!canHaveWarning)
        {
            float reach = isStrongest ? 5 : 7.6f;
            attack = new Attack(Zone.Strip(reach, width: 1.8f), HitReaction.KnockDown);
        }
        return attack with
        {
            Layers = isStrongest ? [EffectLayers.Shock, BossLook.StrongestAttackLayer] : [EffectLayers.Shock],
            Tint = BossLook.Tint,
            HasWarning = true,
            CameraShakeDegrees = 1,
        };
    }

    private void ApplyBossLook(BossLook look)
    {
        Paint bodyColour = look.BodyColour;
        var glowColour = Paint.Glowing(look.GlowColour, glow: 0.5f);
        Dye(Body, bodyColour, glowColour);

        var head = EstimateBounds("head");
        var back = EstimateBounds(BackOrnamentBone);
        foreach (var ornament in look.Ornaments)
        {
            bool isOnHead =
                ornament is BossOrnament.Crown or BossOrnament.Horns or BossOrnament.Antlers or BossOrnament.Halo;
            if (OmitsHeadgear && isOnHead)
                continue;

            var (middle, halfSize) = isOnHead ? head : back;
            Body.Binding = Bones[isOnHead ? "head" : BackOrnamentBone];
            var modeller = new BossOrnamentModeller(this, halfSize, bodyColour, glowColour);
            Body.AddPlaced(middle, Quaternion.Identity, scale: 1, () => modeller.Add(ornament));
        }
    }

    private static void Dye(Shape body, Paint bodyColour, Paint glowColour)
    {
        foreach (ref var vertex in body.Vertices)
        {
            var paint = vertex.Paint;
            float brightness = Vector3.Dot(paint.Colour, new(0.3f, 0.5f, 0.2f));
            bool glows = paint.Glow > 0.2f;
            var dyedColour = glows ? glowColour.Colour : (bodyColour * (0.35f + 1.5f * brightness)).Colour;

            float dyeShare = paint.Metal > 0 ? 0.2f : 0.8f;
            vertex.Paint = paint with { Colour = Vector3.Lerp(paint.Colour, dyedColour, dyeShare) };
        }
    }

    private (Vector3 Middle, Vector3 HalfSize) EstimateBounds(string bone)
    {
        const float halfSizePerAverageDistance = 1.6f;
        var allVertices = Body.Vertices.ToArray();
        var vertices = Array.FindAll(allVertices, vertex => MainBone(vertex.Binding) == Bones[bone]);
        if (vertices.Length == 0)
            vertices = allVertices;

        var points = Array.ConvertAll(vertices, vertex => vertex.Position / Centimetre);
        var middle = points.Aggregate(Vector3.Add) / points.Length;
        var averageDistance =
            points.Select(point => Vector3.Abs(point - middle)).Aggregate(Vector3.Add) / points.Length;
        return (middle with { X = 0 }, averageDistance * halfSizePerAverageDistance);

        static int MainBone(Binding binding) => binding.SecondWeight > 0.5f ? binding.SecondBone : binding.Bone;
    }
}
