using Orvane.Art.Monsters;

namespace Orvane.Art.Variants;

/// <summary>Each monster in the colours of each element: a mesh for the monster's own skeleton, and a template that wears it.</summary>
internal sealed class VariantGroup : ArtGroup
{
    private static readonly Element[] Elements =
    [
        new("fire", 0x381014, 0xF07830, 0xFFA030, "flame", Tint.Fire),
        new("ice", 0x1C3870, 0xC4E8FF, 0x70E0FF, "shard", Tint.Ice),
        new("thunder", 0x282848, 0xF0D050, 0xFFF080, "bolt", Tint.Thunder),
        new("poison", 0x30203C, 0x98D038, 0xB0FF40, "mote", Tint.Poison),
        new("dark", 0x140C24, 0x9060D0, 0xE060FF, "flame", Tint.Dark),
    ];

    /// <summary>The last lich stands on ground as dark and red as his old robe: his is a pale shroud, and his fire is cold.</summary>
    private static readonly Element Deathless = new("deathless", 0x988478, 0xFFF0D0, 0x58E8FF, "flame", Tint.Ice);

    public override string Name => "Variants";

    public override string[] Inputs => ["tools/Art/Monsters"];

    private static Monster[] Monsters =>
    [
        new Goblin(), new GoblinArcher(), new Imp(), new Wolf(), new SkeletonSoldier(), new Spider(), new Wisp(), new Golem(),
        new Ogre(), new Lich(), new Drake(),
    ];

    public override void Make(ArtOutput output) => Parallel.ForEach(Monsters, monster =>
    {
        var plain = monster.Make();
        new Occlusion(plain.Body).Bake(plain.Body, 0.3f, ground: 0);
        foreach (var element in monster is Lich ? [.. Elements, Deathless] : Elements)
        {
            string name = $"{plain.Name}_{element.Name}";
            var body = new Shape();
            body.Add(plain.Body);
            body.Add(plain.Decals);
            foreach (ref var corner in body.Corners)
                corner.Paint = element.Dye(corner.Paint);
            output.Write($"models/figures/{name}.glb", Model(plain.Skeleton, body));
            output.Write($"templates/Prefabs/Units/{name}.xml", $"""
                <use template="Prefabs/Units/{plain.Name}" name="{name}">
                  <change of="#unit" m_vElementColours="{element.Tint.Light} {element.Tint.Deep}" />
                  <change of="#body_part" mesh="models/figures/{name}:body" />
                  <change of="#dock_hit">
                    <particles look="{element.Particle}" shape="sphere" radius="0.45" direction="0 1 0" spread="30" rate="5" loop="true"
                               speed="0.4 0.9" size="0.18 0.34" growth="0.5" lifetime="0.7" fadeIn="0.2" colour="#{element.Glow:X6}"
                                   cover="0.5" />
                  </change>
                </use>

                """);
        }
    });

    private static byte[] Model(Skeleton skeleton, Shape body)
    {
        var file = new GlbFile();
        var nodes = new List<SharpGLTF.Schema2.Node>();
        foreach (var bone in skeleton.Bones)
        {
            nodes.Add(bone.Parent < 0
                ? file.AddNode(bone.Name)
                : file.AddNode(bone.Name, nodes[bone.Parent], bone.Position - skeleton.Bones[bone.Parent].Position));
        }

        var node = file.AddNode("body");
        (node.Mesh, node.Skin) = (file.AddMesh("body", body, skinned: true), file.AddSkin(nodes));
        return file.ToBytes();
    }

    private sealed record Element(string Name, Paint Dark, Paint Light, int Glow, string Particle, Tint Tint)
    {
        // Light and dark stay where they are, so that face and gear can still be read.
        public Paint Dye(Paint paint)
        {
            float light = Vector3.Dot(paint.Colour, new(0.3f, 0.5f, 0.2f));
            return paint with
            {
                Colour = paint.Glow > 0.15f
                    ? Paint.Rgb(Glow) * MathF.Min(1, 0.3f + light)
                    : Vector3.Lerp(paint.Colour, Paint.Mix(Dark, Light, MathF.Min(1, light * 1.3f)).Colour, paint.Metal > 0.4f ? 0.3f
                        : 0.8f),
            };
        }
    }
}
