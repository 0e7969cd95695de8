using System.Text.Json.Nodes;
using System.Xml.Linq;
using SharpGLTF.Schema2;

namespace Orvane.Art;

/// <summary>Where a figure hurts: a capsule along a bone's +z, off until the game switches it on, and a trail if it has a colour.</summary>
public sealed record Edge(string Bone, float From, float To, float Radius, string? TrailColour = null);

/// <summary>
/// A skeleton with its meshes and motions. It is written as a model, a unit template, and a template for each look of a part.
/// </summary>
public sealed class Figure(string name, Skeleton skeleton)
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

    public float ShadowRadius { get; init; } = 0.6f;

    private string ModelPath => $"models/figures/{Name}";

    /// <summary>The other looks lie in a file that is never placed, which keeps the figure's tree small.</summary>
    private string WardrobePath => $"{ModelPath}_wardrobe";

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
        var looks = Parts.SelectMany(part =>
            part.Value.Select((shape, i) => (Part: part.Key, Mesh: $"{part.Key}_{i + 1}", Shape: shape, Worn: i == 0))).ToList();
        var worn = looks.Where(look => look.Worn).Select(look => ($"part_{look.Part}", look.Mesh, look.Shape));
        yield return ($"{ModelPath}.glb", Model([("body", "body", body), .. worn], Motions, hidden: false));
        yield return ($"templates/Prefabs/Units/{Name}.xml", Bytes(Template()));
        if (looks.Exists(look => !look.Worn))
            yield return ($"{WardrobePath}.glb",
                Model([.. looks.Where(look => !look.Worn).Select(look => ($"look_{look.Mesh}", look.Mesh, look.Shape))], [], hidden: true));
        foreach (var look in looks)
        {
            var view = Element("KQ_MeshPackCtrl")
                .Holding(Element("m_vMeshPack", ("m_vMesh", $"{(look.Worn ? ModelPath : WardrobePath)}:{look.Mesh}")));
            yield return ($"templates/Prefabs/MeshPacks/{Name}_{look.Mesh}.xml",
                Bytes(Element("object", ("name", $"{Name}_{look.Mesh}")).Holding(view)));
        }
    }

    private static XElement Element(string name, params (string Name, object Value)[] attributes) =>
        new(name, attributes.Select(attribute => new XAttribute(attribute.Name, attribute.Value)));

    private static byte[] Bytes(XElement layout) => System.Text.Encoding.UTF8.GetBytes(layout.ToString().ReplaceLineEndings("\n") + "\n");

    private static string Along(float z) => FormattableString.Invariant($"0 0 {z:0.###}");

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
        Node Place(Bone bone) => bone.Parent < 0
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

    private XElement Template() => Element("model", ("name", Name), ("src", ModelPath), ("graph", "animators/unit")).Holding(
        Element("GroundShadow", ("Radius", ShadowRadius)),
        Element("ClipSounds"),
        Parts.Keys.Select(part => Element("node", ("name", $"part_{part}"), ("id", part + "_part"))),
        Edges.Select(edge => Element("node", ("name", edge.Bone), ("id", edge.Bone)).Holding(
            Element("CapsuleVolume", ("Axis", "z"), ("Centre", Along((edge.From + edge.To) / 2)),
                ("Height", MathF.Round(edge.To - edge.From, 3)),
                ("Radius", edge.Radius), ("enabled", false)),
            edge.TrailColour == null
                ? null
                : Element("trail", ("id", $"{edge.Bone}_trail"), ("from", Along(edge.From)), ("to", Along(edge.To)),
                ("colour", edge.TrailColour), ("emitting", false)))));
}

file static class Elements
{
    public static XElement Holding(this XElement element, params object?[] children)
    {
        element.Add(children);
        return element;
    }
}
