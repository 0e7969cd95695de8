using System.Text.Json.Nodes;
using System.Xml.Linq;
using SharpGLTF.Schema2;

namespace Orvane.Art.Places;

internal sealed partial class Site
{
    private const float MaxShadowDistance = 60;

    /// <summary>
    /// Direction to the sun. It must match "Atmosphere.ToSun" in the engine, so that painted and real shadows point the
    /// same way.
    /// </summary>
    private static readonly Vector3 ToSun = Vector3.Normalize(Polar(-110, 1).AtHeight(0.9f));

    private static readonly Vector3 ShadowTint = new(0.77f, 0.8f, 0.87f);

    public void Write(ArtOutput output)
    {
        AddMarker("start", Start.AtHeight(WalkHeight(Start)), bearing: 0);
        BakeLight();
        output.Write($"models/places/{name}.glb", CreateModel().ToBytes());
        output.Write($"templates/Prefabs/Places/{name}_land.xml", CreateLandTemplate().ToString());
        var lampTemplate = new XElement("object", new XAttribute("name", "lamps"), lamps);
        output.Write($"templates/Prefabs/Places/{name}_lamps.xml", lampTemplate.ToString());
    }

    public void WriteLand(ArtOutput output, string landName, Polygon extraObstacle) =>
        output.Write($"templates/Prefabs/Places/{landName}.xml", CreateLandTemplate(extraObstacle).ToString());

    public void WriteAsObject(ArtOutput output)
    {
        BakeOpenness(new AmbientOcclusion(buildings), buildings, reach: 1.1f, ground: 0);
        output.Write($"models/places/{name}.glb", CreateModel().ToBytes());
        var template = new XElement(
            "object",
            new XAttribute("name", name),
            CreateModelElement(),
            effectsAndMarkers,
            lamps
        );
        output.Write($"templates/Prefabs/Places/{name}.xml", template.ToString());
    }

    /// <summary>Darkens a shape where surfaces within <paramref name="reach"/> metres hide the sky.</summary>
    private static void BakeOpenness(
        AmbientOcclusion occlusion,
        Shape shape,
        float reach,
        float ground = float.NegativeInfinity
    )
    {
        // Measure the light slightly above the surface. Otherwise, vertices just inside another object would be black.
        const float distanceFromSurface = 0.09f;
        var probes = new Shape();
        probes.AddChanged(
            () => probes.Add(shape.AddMissingNormals()),
            corner => corner with { Position = corner.Position + corner.Normal * distanceFromSurface }
        );
        occlusion.Bake(probes, reach, rays: 16, ground);

        for (int i = 0; i < shape.Vertices.Length; i++)
        {
            // Only leaves and cloth sway, and they let some light through.
            bool letsLightThrough = shape.Vertices[i].Paint.SwayOrDye > 0;
            float darkest = letsLightThrough ? 0.75f : 0.3f;
            shape.Vertices[i].Openness = float.Lerp(darkest, 1, MathF.Pow(probes.Vertices[i].Openness, 1.6f));
        }
    }

    private void BakeLight()
    {
        var solids = new Shape();
        solids.Add(buildings);
        foreach (var copy in placedProps)
        {
            if (!copy.Prop.IsDetail && copy.Position.Length() < MaxShadowDistance)
                solids.AddPlaced(copy.Position, copy.Turn, copy.Scale, () => solids.Add(copy.Prop.Shape));
        }

        var occlusion = new AmbientOcclusion(solids);
        BakeOpenness(new AmbientOcclusion(solids, Floor), buildings, reach: 1.6f);
        BakeOpenness(occlusion, Floor, reach: 3.5f);
        PaintSunShadows(occlusion);

        foreach (var prop in placedProps.Select(copy => copy.Prop).Distinct().Where(prop => !prop.IsDetail))
        {
            float lowest = prop.Shape.Vertices.ToArray().Min(corner => corner.Position.Y);
            BakeOpenness(new AmbientOcclusion(prop.Shape), prop.Shape, reach: 1.1f, ground: lowest);
        }
    }

    /// <summary>
    /// Paints shadows into the colours of the floor, because the game has no other shadows at low quality levels.
    /// </summary>
    private void PaintSunShadows(AmbientOcclusion occlusion)
    {
        // Several rays with slightly different directions make the edges of the shadows soft.
        Vector3[] rays =
        [
            .. EvenBearings(5).Select(bearing => Vector3.Normalize(ToSun + Polar(bearing, 0.1f).AtHeight(0))),
        ];
        var shadowAt = Floor
            .Vertices.ToArray()
            .Select(corner => corner.Position)
            .Distinct()
            .AsParallel()
            .ToDictionary(point => point, ShareOfHiddenRays);
        foreach (ref var corner in Floor.Vertices)
        {
            bool isGlowing = corner.Paint.Glow > 0.2f;
            var tint = Vector3.Lerp(Vector3.One, ShadowTint, isGlowing ? 0 : shadowAt[corner.Position]);
            corner.Paint = corner.Paint with { Colour = corner.Paint.Colour * tint };
        }

        float ShareOfHiddenRays(Vector3 point) =>
            (float)rays.Count(ray => occlusion.IsHidden(point + Up(0.15f), ray, reach: 25)) / rays.Length;
    }

    private GlbFile CreateModel()
    {
        var file = new GlbFile();
        AddPart("buildings", buildings, castsShadow: true);
        AddPart("floor", Floor);
        AddPart("horizon", Horizon);
        var liquidMaterial = file.AddMaterial("liquid", extras: new() { ["_Grain"] = 0, ["_Rim"] = 0 });
        AddPart("liquid", Liquid, material: liquidMaterial);
        var lightMaterial = file.AddMaterial(
            "shine",
            seeThrough: true,
            twoSided: true,
            new() { ["additive"] = true, ["_Rim"] = 0 }
        );
        AddPart("shine", LightShafts, material: lightMaterial);
        var propMaterial = file.AddMaterial("props", extras: new() { ["_Rim"] = 0.35 });
        AddPropNodes(file, propMaterial);
        AddMovingNodes(file, propMaterial);
        return file;

        void AddPart(string partName, Shape shape, bool castsShadow = false, Material? material = null)
        {
            if (shape.TriangleCount == 0)
                return;

            material ??= file.AddMaterial(partName, extras: new() { ["_Rim"] = castsShadow ? 0.35 : 0 });
            var node = file.AddNode(partName, flags: new() { ["shadow"] = castsShadow });
            node.Mesh = file.AddMesh(partName, shape, material: material);
        }
    }

    private void AddPropNodes(GlbFile file, Material solidMaterial)
    {
        var detailMaterial = file.AddMaterial("blades", twoSided: true, extras: new() { ["_Rim"] = 0, ["_Grain"] = 0 });
        foreach (var copies in placedProps.GroupBy(copy => copy.Prop))
        {
            var prop = copies.Key;
            var group = file.AddNode(prop.Name);
            var mesh = file.AddMesh(prop.Name, prop.Shape, material: prop.IsDetail ? detailMaterial : solidMaterial);
            foreach (var (number, copy) in copies.Index())
            {
                var node = file.AddNode(
                    $"{prop.Name}.{number}",
                    group,
                    copy.Position,
                    copy.Turn,
                    copy.Scale,
                    FlagsOf(prop)
                );
                node.Mesh = mesh;
            }
        }
    }

    private JsonObject? FlagsOf(Prop prop)
    {
        if (prop.IsDetail)
            return new JsonObject { ["detail"] = true };

        bool isAnimated = animatedProps.Exists(animated => animated.Prop == prop);
        return isAnimated ? new JsonObject { ["shadow"] = false } : null;
    }

    private void AddMovingNodes(GlbFile file, Material material)
    {
        foreach (var part in movingParts)
        {
            Matrix4x4.Decompose(part.Placement, out var scale, out var turn, out var position);

            var fixedHub = file.AddNode($"{part.Prop.Name}_hub", parent: null, position, turn, scale.X);
            var animatedNode = file.AddNode(part.Prop.Name, fixedHub);
            animatedNode.Mesh = file.AddMesh(part.Prop.Name, part.Prop.Shape, material: material);
        }
    }

    private XElement CreateLandTemplate(params Polygon[] extraObstacles)
    {
        var pieces = walkableGround.ReachableFrom(Start, extraObstacles).Select(PolygonText);
        return new XElement(
            "object",
            new XAttribute("name", "land"),
            new XElement("NavSurface", new XAttribute("Polygons", string.Join("; ", pieces))),
            CreateModelElement(),
            effectsAndMarkers
        );

        string PolygonText(Polygon piece) =>
            string.Join(", ", piece.Corners.Select(corner => Text(corner.AtHeight(WalkHeight(corner)))));
    }

    private XElement CreateModelElement()
    {
        var movers = movingParts
            .Select(part => (part.Prop, part.Mover))
            .Concat(animatedProps.Select(animated => (animated.Prop, animated.Mover)));
        return new XElement(
            "model",
            new XAttribute("name", "model"),
            new XAttribute("src", $"models/places/{name}"),
            movers.Select(mover => new XElement("node", new XAttribute("name", mover.Prop.Name), mover.Mover))
        );
    }
}
