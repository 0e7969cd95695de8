using Orvane.Art.Monsters;

namespace Orvane.Art.Variants;

/// <summary>Creates copies of all monsters except bosses, in the colours of the elements, such as fire.</summary>
internal sealed class VariantGroup : ArtGroup
{
    private const float DyedAsArmour = 0.5f;

    public override string Name => "Variants";

    public override string[] Inputs => ["tools/Art/Monsters"];

    public override void Generate(ArtOutput output) =>
        Parallel.ForEach(MonsterGroup.CreateMonsters().Where(monster => monster.BossLook == null), monster =>
        {
            var figure = monster.CreateFigure();
            new AmbientOcclusion(figure.Body).Bake(figure.Body, reach: 0.3f, ground: 0);
            foreach (var element in monster is Lich ? Element.AllWithDeathless : Element.All)
                WriteVariant(output, figure, element, isRock: monster is Golem);
        });

    private static void WriteVariant(ArtOutput output, Figure figure, Element element, bool isRock)
    {
        string name = $"{figure.Name}_{element.Name}";
        var body = new Shape();
        body.Add(figure.Body);
        body.Add(figure.Decals);
        foreach (ref var vertex in body.Vertices)
        {
            bool isDyeable = isRock && vertex.Paint.Glow == 0;
            vertex.Paint = element.Dye(vertex.Paint) with { SwayOrDye = isDyeable ? DyedAsArmour : 0 };
        }

        string paleTwin = isRock ? "<PaleTwin />" : "";
        output.Write($"models/figures/{name}.glb", CreateModel(figure.Skeleton, body));
        output.Write(
            $"templates/Prefabs/Units/{name}.xml",
            $"""
            <use template="Prefabs/Units/{figure.Name}" name="{name}">
              <change of="#unit" m_vElementColours="{element.Tint.Light} {element.Tint.Deep}" />
              <change of="#body_part" mesh="models/figures/{name}:body">{paleTwin}</change>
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

    public static byte[] CreateModel(Skeleton skeleton, Shape body)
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
