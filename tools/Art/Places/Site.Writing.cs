using System.Text.Json.Nodes;
using System.Xml.Linq;

namespace Orvane.Art.Places;

internal sealed partial class Site
{
    /// <summary>Props further from the middle than this shade nothing that a player would notice.</summary>
    private const float ShadingRange = 60;

    /// <summary>Where the sun of every place stands: to the left and a little behind the camera.</summary>
    private static readonly Vector3 ToSun = Vector3.Normalize(Polar(-110, 1).Lifted(0.9f));

    private static readonly Vector3 ShadeTint = new(0.77f, 0.8f, 0.87f);

    /// <summary>Writes the model, a template that places it with its walkable ground, and one with its lamps.</summary>
    public void Write(ArtOutput output)
    {
        Mark("start", Start.Lifted(Level(Start)), 0);
        BakeShade();
        output.Write($"models/places/{name}.glb", Model().ToBytes());
        output.Write($"templates/Prefabs/Places/{name}_land.xml", Land().ToString());
        output.Write(
            $"templates/Prefabs/Places/{name}_lamps.xml",
            new XElement("object", new XAttribute("name", "lamps"), lamps).ToString()
        );
    }

    /// <summary>Writes the land template once more, under another name, with a piece of its ground taken out.</summary>
    public void WriteLand(ArtOutput output, string landName, Polygon without)
    {
        walkable.Block(without);
        output.Write($"templates/Prefabs/Places/{landName}.xml", Land().ToString());
    }

    /// <summary>
    /// Writes what was built as one thing, which other places set up as the template Prefabs/Places/NAME.
    /// </summary>
    public void WriteThing(ArtOutput output)
    {
        BakeOpenness(new Occlusion(built), built, reach: 1.1f, ground: 0);
        output.Write($"models/places/{name}.glb", Model().ToBytes());
        output.Write(
            $"templates/Prefabs/Places/{name}.xml",
            new XElement("object", new XAttribute("name", name), Scenery(), fittings, lamps).ToString()
        );
    }

    // Looked for a little off the surface: a corner that is buried in its neighbour would blacken the whole face.
    private static void BakeOpenness(
        Occlusion occlusion,
        Shape shape,
        float reach,
        float ground = float.NegativeInfinity
    )
    {
        const float lift = 0.09f;
        var probes = new Shape();
        probes.Changed(
            () => probes.Add(shape.Finish()),
            corner => corner with { Position = corner.Position + corner.Normal * lift }
        );
        occlusion.Bake(probes, reach, rays: 16, ground);
        for (int i = 0; i < shape.Corners.Length; i++)
        {
            // Leaves and cloth let light through.
            float darkest = shape.Corners[i].Paint.Sway > 0 ? 0.75f : 0.3f;
            shape.Corners[i].Openness = float.Lerp(darkest, 1, MathF.Pow(probes.Corners[i].Openness, 1.6f));
        }
    }

    private void BakeShade()
    {
        var standing = new Shape();
        standing.Add(built);
        foreach (
            var (prop, position, turn, scale) in planted.Where(each =>
                !each.Prop.IsDetail && each.Position.Length() < ShadingRange
            )
        )
        {
            standing.Placed(position, turn, scale, () => standing.Add(prop.Shape));
        }
        var occlusion = new Occlusion(standing);
        BakeOpenness(new Occlusion(standing, Floor), built, reach: 1.6f);
        BakeOpenness(occlusion, Floor, reach: 3.5f);
        PaintSunShade(occlusion);
        foreach (var prop in planted.Select(each => each.Prop).Distinct().Where(prop => !prop.IsDetail))
        {
            BakeOpenness(
                new Occlusion(prop.Shape),
                prop.Shape,
                reach: 1.1f,
                prop.Shape.Corners.ToArray().Min(corner => corner.Position.Y)
            );
        }
    }

    // Soft shadows in the paint itself: all that the low quality levels have, and all that any has in the distance.
    private void PaintSunShade(Occlusion occlusion)
    {
        Vector3[] rays = [.. Around(5).Select(bearing => Vector3.Normalize(ToSun + Polar(bearing, 0.1f).Lifted(0)))];
        var shade = Floor
            .Corners.ToArray()
            .Select(corner => corner.Position)
            .Distinct()
            .AsParallel()
            .ToDictionary(
                point => point,
                point => (float)rays.Count(ray => occlusion.IsHidden(point + Up(0.15f), ray, 25)) / rays.Length
            );
        foreach (ref var corner in Floor.Corners)
        {
            var tint = Vector3.Lerp(Vector3.One, ShadeTint, corner.Paint.Glow > 0.2f ? 0 : shade[corner.Position]);
            corner.Paint = corner.Paint with { Colour = corner.Paint.Colour * tint };
        }
    }

    private GlbFile Model()
    {
        var file = new GlbFile();
        Add("buildings", built, throwsShadow: true);
        Add("floor", Floor);
        Add("horizon", Horizon);
        Add("liquid", Liquid, material: file.AddMaterial("liquid", extras: new() { ["_Grain"] = 0, ["_Rim"] = 0 }));
        var light = file.AddMaterial(
            "shine",
            seeThrough: true,
            twoSided: true,
            new() { ["additive"] = true, ["_Rim"] = 0 }
        );
        Add("shine", Shine, material: light);
        AddProps(file);
        return file;

        void Add(string part, Shape shape, bool throwsShadow = false, SharpGLTF.Schema2.Material? material = null)
        {
            if (shape.TriangleCount == 0)
                return;

            // Rim light is for outlines: on land that is seen at a slant it would lie like frost.
            material ??= file.AddMaterial(part, extras: new() { ["_Rim"] = throwsShadow ? 0.35 : 0 });
            file.AddNode(part, flags: new() { ["shadow"] = throwsShadow }).Mesh = file.AddMesh(
                part,
                shape,
                material: material
            );
        }
    }

    private void AddProps(GlbFile file)
    {
        var solid = file.AddMaterial("props", extras: new() { ["_Rim"] = 0.35 });
        var thin = file.AddMaterial("blades", twoSided: true, extras: new() { ["_Rim"] = 0, ["_Grain"] = 0 });
        foreach (var copies in planted.GroupBy(each => each.Prop))
        {
            var prop = copies.Key;
            var (group, mesh) = (
                file.AddNode(prop.Name),
                file.AddMesh(prop.Name, prop.Shape, material: prop.IsDetail ? thin : solid)
            );
            foreach (var (number, (_, position, turn, scale)) in copies.Index())
            {
                var flags =
                    prop.IsDetail ? new JsonObject { ["detail"] = true }
                    : lively.Exists(each => each.Prop == prop) ? new JsonObject { ["shadow"] = false }
                    : null;
                file.AddNode($"{prop.Name}.{number}", group, position, turn, scale, flags).Mesh = mesh;
            }
        }

        foreach (var (prop, placement, _) in moving)
        {
            Matrix4x4.Decompose(placement, out var scale, out var turn, out var hub);
            var bearer = file.AddNode($"{prop.Name}_hub", null, hub, turn, scale.X);
            file.AddNode(prop.Name, bearer).Mesh = file.AddMesh(prop.Name, prop.Shape, material: solid);
        }
    }

    private XElement Land()
    {
        var polygons = walkable
            .ReachedFrom(Start)
            .Select(piece => string.Join(", ", piece.Corners.Select(corner => Text(corner.Lifted(Level(corner))))));
        return new XElement(
            "object",
            new XAttribute("name", "land"),
            new XElement("NavSurface", new XAttribute("Polygons", string.Join("; ", polygons))),
            Scenery(),
            fittings
        );
    }

    private XElement Scenery() =>
        new(
            "model",
            new XAttribute("name", "model"),
            new XAttribute("src", $"models/places/{name}"),
            moving
                .Select(part => (part.Prop, part.Mover))
                .Concat(lively)
                .Select(part => new XElement("node", new XAttribute("name", part.Prop.Name), part.Mover))
        );
}
