using Orvane.Art.Monsters;

namespace Orvane.Art.Variants;

/// <summary>
/// Each monster in the colours of each element: a mesh for the monster's own skeleton, and a template that wears it.
/// </summary>
internal sealed class VariantGroup : ArtGroup
{
    /// <summary>What a plate of a hero's has.</summary>
    private const float TakesDye = 0.5f;

    public override string Name => "Variants";

    public override string[] Inputs => ["tools/Art/Monsters"];

    public override void Make(ArtOutput output) =>
        Parallel.ForEach(MonsterGroup.Kinds.Where(monster => monster.Guise == null), monster =>
        {
            var plain = monster.Make();
            new Occlusion(plain.Body).Bake(plain.Body, 0.3f, ground: 0);
            foreach (var element in monster is Lich ? Element.Looks : Element.All)
            {
                string name = $"{plain.Name}_{element.Name}";
                var body = new Shape();
                body.Add(plain.Body);
                body.Add(plain.Decals);
                bool isRock = monster is Golem;
                foreach (ref var corner in body.Corners)
                {
                    corner.Paint = element.Dye(corner.Paint) with
                    {
                        Sway = isRock && corner.Paint.Glow == 0 ? TakesDye : 0,
                    };
                }
                output.Write($"models/figures/{name}.glb", Model(plain.Skeleton, body));
                output.Write(
                    $"templates/Prefabs/Units/{name}.xml",
                    $"""
                    <use template="Prefabs/Units/{plain.Name}" name="{name}">
                      <change of="#unit" m_vElementColours="{element.Tint.Light} {element.Tint.Deep}" />
                      <change of="#body_part" mesh="models/figures/{name}:body">{(
                        isRock ? "<PaleTwin />" : ""
                    )}</change>
                      <change of="#dock_hit">
                        <particles look="{element.Particle}" shape="sphere" radius="0.45" direction="0 1 0" spread="30"
                            rate="5" loop="true"
                                   speed="0.4 0.9" size="0.18 0.34" growth="0.5" lifetime="0.7" fadeIn="0.2"
                                   colour="#{element.Glow:X6}"
                                       cover="0.5" />
                      </change>
                    </use>

                    """
                );
            }
        });

    /// <summary>A body for a skeleton that another file moves.</summary>
    public static byte[] Model(Skeleton skeleton, Shape body)
    {
        var file = new GlbFile();
        var nodes = new List<SharpGLTF.Schema2.Node>();
        foreach (var bone in skeleton.Bones)
        {
            nodes.Add(
                bone.Parent < 0
                    ? file.AddNode(bone.Name)
                    : file.AddNode(bone.Name, nodes[bone.Parent], bone.Position - skeleton.Bones[bone.Parent].Position)
            );
        }

        var node = file.AddNode("body");
        (node.Mesh, node.Skin) = (file.AddMesh("body", body, skinned: true), file.AddSkin(nodes));
        return file.ToBytes();
    }
}
