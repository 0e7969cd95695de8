using System.Text.Json.Nodes;
using System.Xml.Linq;
using SharpGLTF.Schema2;

namespace Orvane.Art;

/// <summary>The stretch along a bone's +z that draws a trail while the figure strikes.</summary>
public sealed record Edge(string Bone, float From, float To, string TrailColour);

/// <summary>
/// A skeleton with its meshes and motions. It is written as a model, a unit template, and a template for each look of a
/// part.
/// </summary>
public sealed partial class Figure(string name, Skeleton skeleton)
{
    private const float ShadeReach = 0.3f;

    public string Name { get; } = name;

    public Skeleton Skeleton { get; } = skeleton;

    public Shape Body { get; } = new();

    /// <summary>What is painted onto the body, such as a face: it takes shade but throws none.</summary>
    public Shape Decals { get; } = new();

    /// <summary>Exchangeable parts by name, each with its looks; the figure wears the first.</summary>
    public OrderedDictionary<string, Shape[]> Parts { get; } = [];

    public List<Motion> Motions { get; } = [];

    public List<Edge> Edges { get; } = [];

    public Arsenal Arsenal { get; } = new(name);

    public float ShadowRadius { get; init; } = 0.6f;

    /// <summary>Of one who may lead others.</summary>
    public Portrait? Portrait { get; set; }

    /// <summary>
    /// The colours of its element, or of a hero's class, which the effects that it shares with others take.
    /// </summary>
    public Tint? Tint { get; init; }

    private string ModelPath => $"models/figures/{Name}";

    /// <summary>The other looks lie in a file that is never placed, which keeps the figure's tree small.</summary>
    private string WardrobePath => $"{ModelPath}_wardrobe";

    /// <summary>Adds a clip that strikes. Name the edges first.</summary>
    public void Add(Motion motion, Blow blow)
    {
        if (Edges.Count > 0 && motion.Name != "grab")
        {
            foreach (var (from, to) in motion.Blows)
            {
                motion.Event(
                    Math.Max(0, from - 0.04f),
                    FormattableString.Invariant($"DrawTrails({to - from + 0.1001f:0.0###})")
                );
            }
        }

        Motions.Add(Arsenal.Arm(motion, blow));
    }

    public void Write(ArtOutput output)
    {
        foreach (var (file, bytes) in Files())
            output.Write(file, bytes);
    }

    /// <summary>By their names below the content folder.</summary>
    public IEnumerable<(string Name, byte[] Bytes)> Files()
    {
        Shade();
        var body = new Shape();
        body.Add(Body);
        body.Add(Decals);
        var looks = Parts
            .SelectMany(part =>
                part.Value.Select(
                    (shape, i) => (Part: part.Key, Mesh: $"{part.Key}_{i + 1}", Shape: shape, Worn: i == 0)
                )
            )
            .ToList();
        var worn = looks.Where(look => look.Worn).Select(look => ($"part_{look.Part}", look.Mesh, look.Shape));
        yield return ($"{ModelPath}.glb", Model([("body", "body", body), .. worn], Motions, hidden: false));
        yield return ($"templates/Prefabs/Units/{Name}.xml", Bytes(Template()));
        foreach (var (path, effect) in Arsenal.Effects)
            yield return ($"templates/Prefabs/FX/{path}.xml", Bytes(effect));
        if (looks.Exists(look => !look.Worn))
        {
            yield return (
                $"{WardrobePath}.glb",
                Model(
                    [.. looks.Where(look => !look.Worn).Select(look => ($"look_{look.Mesh}", look.Mesh, look.Shape))],
                    [],
                    hidden: true
                )
            );
        }
        foreach (var look in looks)
        {
            var view = Element("KQ_MeshPackCtrl")
                .Holding(Element("m_vMeshPack", ("m_vMesh", $"{(look.Worn ? ModelPath : WardrobePath)}:{look.Mesh}")));
            yield return (
                $"templates/Prefabs/MeshPacks/{Name}_{look.Mesh}.xml",
                Bytes(Element("object", ("name", $"{Name}_{look.Mesh}")).Holding(view))
            );
        }
    }

    private static XElement Element(string name, params (string Name, object Value)[] attributes) =>
        new(name, attributes.Select(attribute => new XAttribute(attribute.Name, attribute.Value)));

    private static byte[] Bytes(XElement layout) =>
        System.Text.Encoding.UTF8.GetBytes(layout.ToString().ReplaceLineEndings("\n") + "\n");

    /// <summary>A part is shaded by itself and the body alone, since any other may be exchanged or hidden.</summary>
    private void Shade()
    {
        var bodyAlone = new Occlusion(Body);
        bodyAlone.Bake(Body, ShadeReach, ground: 0);
        bodyAlone.Bake(Decals, ShadeReach, ground: 0);
        foreach (var look in Parts.Values.SelectMany(looks => looks))
            new Occlusion(Body, look).Bake(look, ShadeReach, ground: 0);
    }

    private byte[] Model(List<(string Node, string Mesh, Shape Shape)> meshes, List<Motion> motions, bool hidden)
    {
        var file = new GlbFile();
        var nodes = new List<Node>();
        Node Place(Bone bone) =>
            bone.Parent < 0
                ? file.AddNode(bone.Name)
                : file.AddNode(bone.Name, nodes[bone.Parent], bone.Position - Skeleton.Bones[bone.Parent].Position);
        foreach (var bone in Skeleton.Bones)
            nodes.Add(Place(bone));
        Skeleton.Docks.ForEach(dock => Place(dock));
        var skin = file.AddSkin(nodes);
        foreach (var (holder, mesh, shape) in meshes)
        {
            var node = file.AddNode(holder, flags: hidden ? new JsonObject { ["hidden"] = true } : null);
            (node.Mesh, node.Skin) = (file.AddMesh(mesh, shape, skinned: true), skin);
        }

        var ground = motions is [] ? null : new Ground(Skeleton, [Body, .. Parts.Values.SelectMany(looks => looks)]);
        foreach (var take in motions.AsParallel().AsOrdered().Select(motion => new Take(Skeleton, motion, ground)))
            take.Write(file, nodes, Skeleton);
        return file.ToBytes();
    }
}

file static class Elements
{
    public static XElement Holding(this XElement element, params object?[] children)
    {
        element.Add(children);
        return element;
    }
}
