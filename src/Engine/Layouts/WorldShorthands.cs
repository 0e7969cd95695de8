namespace Orvane.Engine;

/// <summary>
/// &lt;model src="…"&gt; builds a model's nodes. With "graph" it gets an animator, with "play" a player for that clip.
/// </summary>
internal sealed class ModelShorthand : Shorthand
{
    public override void Build(LayoutElement element)
    {
        if (!element.Node.Has("src"))
            element.Fail("<model> needs src, the path of a model");
        var model = element.Take<Model?>("src", null);
        model.OrNull()?.PlaceUnder(element.Object);
        if (element.Node.Has("graph"))
            element.Add<Animator>().Model = model;
        if (element.Node.Take("play") is not { } clip)
            return;
        var player = element.Add<ClipPlayer>();
        (player.Model, player.PlayWhenShown) = (model, clip.Value);
        if (model.Exists() && !player.Has(clip.Value))
            element.Fail(clip, $"{model} has no clip \"{clip.Value}\"");
    }
}

/// <summary>
/// &lt;node name="…"&gt; inside a model stands for its node of that name: to give it an id, components, children or
/// another mesh, or to move it from where the model has it.
/// </summary>
internal sealed class NodeShorthand : Shorthand
{
    public override void Build(LayoutElement element)
    {
        var made = element.Object;
        if (made.Parent.OrNull()?.FindDescendant(made.Name).OrNull() is not { } node || node == made)
        {
            element.Fail($"The model has no node \"{made.Name}\"");
            return;
        }

        // Ids lead to the object that was made for the element, so that one takes the node's place.
        made.SetParent(node.Parent);
        made.SetLocal(
            node.LocalPosition + made.LocalPosition,
            node.LocalRotation * made.LocalRotation,
            node.LocalScale * made.LocalScale
        );
        foreach (var child in node.Children.ToList())
            child.SetParent(made);
        if (node.Get<Renderer>().OrNull() is { } renderer)
        {
            Renderer heir = renderer is SkinnedMeshRenderer ? new SkinnedMeshRenderer() : new MeshRenderer();
            (heir.Mesh, heir.IsDetail, heir.CastsShadow) = (renderer.Mesh, renderer.IsDetail, renderer.CastsShadow);
            element.Fill(made.Add(heir));
        }

        node.DestroyNow();
    }
}

/// <summary>&lt;camera&gt; is an object with a camera; "lookAt" turns it to a point of its parent's space.</summary>
internal sealed class CameraShorthand : Shorthand
{
    public override void Build(LayoutElement element)
    {
        element.Add<Camera>();
        if (element.Take<Vector3?>("lookAt", null) is { } point)
            element.Object.LocalRotation = Rotations.LookAlong(point - element.Object.LocalPosition);
    }
}

internal sealed class LightShorthand : Shorthand
{
    public override void Build(LayoutElement element) => element.Add<PointLight>();
}

internal sealed class ParticlesShorthand : Shorthand
{
    public override void Build(LayoutElement element) => element.Add<ParticleEmitter>();
}

internal sealed class TrailShorthand : Shorthand
{
    public override void Build(LayoutElement element) => element.Add<Trail>();
}
