using System.Text.Json.Nodes;
using System.Xml.Linq;
using SharpGLTF.Schema2;

namespace Orvane.Art;

public sealed record WeaponTrail(string Bone, float From, float To, string Colour);

/// <summary>A person or monster.</summary>
public sealed partial class Figure(string name, Skeleton skeleton)
{
    private const float MaxOcclusionDistance = 0.3f;

    public string Name { get; } = name;

    public Skeleton Skeleton { get; } = skeleton;

    public Shape Body { get; } = new();

    public Shape Decals { get; } = new();

    /// <summary>All shapes of each exchangeable part, such as "helmet". The first shape is the default.</summary>
    public OrderedDictionary<string, Shape[]> Parts { get; } = [];

    public List<Motion> Motions { get; } = [];

    public List<WeaponTrail> Trails { get; } = [];

    public AttackBuilder AttackBuilder { get; } = new(name);

    public float ShadowRadius { get; init; } = 0.6f;

    /// <summary>
    /// How the camera shows the figure when it appears as a boss. Null if the figure is never a boss.
    /// </summary>
    public Portrait? Portrait { get; set; }

    public Tint? EffectTint { get; init; }

    private string ModelPath => $"models/figures/{Name}";

    /// <summary>
    /// Path of a second model, which contains the parts that the figure does not wear by default, such as other
    /// helmets.
    /// </summary>
    private string OtherLooksPath => $"{ModelPath}_wardrobe";

    /// <summary>Fill <see cref="Trails"/> first. Otherwise, the weapon leaves no trail in this attack.</summary>
    public void AddAttack(Motion motion, Attack attack)
    {
        const float secondsBeforeHit = 0.04f;
        const float extraSeconds = 0.1001f;
        if (Trails.Count > 0 && motion.Name != "grab")
        {
            foreach (var (from, to) in motion.HitWindows)
            {
                motion.Event(
                    Math.Max(0, from - secondsBeforeHit),
                    FormattableString.Invariant($"DrawTrails({to - from + extraSeconds:0.0###})")
                );
            }
        }

        Motions.Add(AttackBuilder.AddAttack(motion, attack));
    }

    public void Write(ArtOutput output)
    {
        foreach (var (file, bytes) in CreateFiles())
            output.Write(file, bytes);
    }

    /// <summary>Returns all files of the figure. "Name" is the path below content/generated.</summary>
    public IEnumerable<(string Name, byte[] Bytes)> CreateFiles()
    {
        BakeOcclusion();
        var looks = Parts
            .SelectMany(part =>
                part.Value.Select((shape, i) => new Look(part.Key, $"{part.Key}_{i + 1}", shape, IsFirst: i == 0))
            )
            .ToList();
        var firstLooks = looks.FindAll(look => look.IsFirst);
        var otherLooks = looks.FindAll(look => !look.IsFirst);

        var body = new Shape();
        body.Add(Body);
        body.Add(Decals);
        List<(string Node, string Mesh, Shape Shape)> shownMeshes =
        [
            ("body", "body", body),
            .. firstLooks.Select(look => ($"part_{look.Part}", look.Mesh, look.Shape)),
        ];
        yield return ($"{ModelPath}.glb", CreateModel(shownMeshes, Motions, isHidden: false));
        yield return ($"templates/Prefabs/Units/{Name}.xml", ToBytes(CreateTemplate()));

        foreach (var (path, effect) in AttackBuilder.Effects)
            yield return ($"templates/Prefabs/FX/{path}.xml", ToBytes(effect));

        if (otherLooks.Count > 0)
        {
            var hiddenMeshes = otherLooks.ConvertAll(look => ($"look_{look.Mesh}", look.Mesh, look.Shape));
            yield return ($"{OtherLooksPath}.glb", CreateModel(hiddenMeshes, motions: [], isHidden: true));
        }

        foreach (var look in looks)
            yield return ($"templates/Prefabs/MeshPacks/{Name}_{look.Mesh}.xml", ToBytes(CreateLookTemplate(look)));
    }

    private static byte[] ToBytes(XElement layout) =>
        System.Text.Encoding.UTF8.GetBytes(layout.ToString().ReplaceLineEndings("\n") + "\n");

    private XElement CreateLookTemplate(Look look)
    {
        string model = look.IsFirst ? ModelPath : OtherLooksPath;
        return XElement.Parse(
            $"""
            <object name="{Name}_{look.Mesh}">
              <KQ_MeshPackCtrl><m_vMeshPack m_vMesh="{model}:{look.Mesh}" /></KQ_MeshPackCtrl>
            </object>
            """
        );
    }

    private void BakeOcclusion()
    {
        var bodyAlone = new AmbientOcclusion(Body);
        bodyAlone.Bake(Body, MaxOcclusionDistance, ground: 0);
        bodyAlone.Bake(Decals, MaxOcclusionDistance, ground: 0);

        foreach (var look in Parts.Values.SelectMany(looks => looks))
        {
            var withoutOtherParts = new AmbientOcclusion(Body, look);
            withoutOtherParts.Bake(look, MaxOcclusionDistance, ground: 0);
        }
    }

    private byte[] CreateModel(
        List<(string Node, string Mesh, Shape Shape)> meshes,
        List<Motion> motions,
        bool isHidden
    )
    {
        var file = new GlbFile();
        var boneNodes = new List<Node>();
        foreach (var bone in Skeleton.Bones)
            boneNodes.Add(AddBoneNode(bone));
        foreach (var dock in Skeleton.Docks)
            AddBoneNode(dock);

        var skin = file.AddSkin(boneNodes);
        foreach (var (nodeName, meshName, shape) in meshes)
        {
            var node = file.AddNode(nodeName, flags: isHidden ? new JsonObject { ["hidden"] = true } : null);
            node.Mesh = file.AddMesh(meshName, shape, skinned: true);
            node.Skin = skin;
        }

        if (motions.Count > 0)
        {
            var ground = new GroundContact(Skeleton, [Body, .. Parts.Values.SelectMany(looks => looks)]);
            var clips = motions.AsParallel().AsOrdered().Select(motion => new BakedMotion(Skeleton, motion, ground));
            foreach (var clip in clips)
                clip.WriteClip(file, boneNodes, Skeleton);
        }
        return file.ToBytes();

        Node AddBoneNode(Bone bone)
        {
            if (bone.Parent < 0)
                return file.AddNode(bone.Name);
            var position = bone.Position - Skeleton.Bones[bone.Parent].Position;
            return file.AddNode(bone.Name, boneNodes[bone.Parent], position);
        }
    }

    private sealed record Look(string Part, string Mesh, Shape Shape, bool IsFirst);
}
