namespace Orvane.Engine;

/// <summary>
/// &lt;model src="…"&gt; adds the nodes of a model. With "graph" it also gets an <see cref="Animator"/>, and with
/// "play" a <see cref="ClipPlayer"/> for that clip.
/// </summary>
internal sealed class ModelShorthand : Shorthand
{
    /// <summary>Adds the nodes of the model, and what plays its clips.</summary>
    public override void Build(LayoutElement element)
    {
        if (!element.Node.Has("src"))
            element.ReportError("<model> needs src, the path of a model");
        var model = element.Take<Model?>("src", otherwise: null);
        model.OrNull()?.PlaceUnder(element.Object);

        if (element.Node.Has("graph"))
            element.Add<Animator>().Model = model;

        var clip = element.Node.Take("play");
        if (clip != null)
            AddClipPlayer(element, model, clip);
    }

    private static void AddClipPlayer(LayoutElement element, Model? model, LayoutAttribute clip)
    {
        var player = element.Add<ClipPlayer>();
        player.Model = model;
        player.PlayWhenShown = clip.Value;
        if (model.Exists() && !player.Has(clip.Value))
            element.ReportError(clip, $"{model} has no clip \"{clip.Value}\"");
    }
}

/// <summary>
/// &lt;node name="…"&gt; inside a model changes the model's node with that name. It can give it an id, components,
/// children or another mesh, or move it.
/// </summary>
internal sealed class NodeShorthand : Shorthand
{
    /// <summary>Replaces the model's node with the object of this element.</summary>
    public override void Build(LayoutElement element)
    {
        var newObject = element.Object;
        var modelNode = newObject.Parent.OrNull()?.FindDescendant(newObject.Name).OrNull();
        if (modelNode == null || modelNode == newObject)
        {
            element.ReportError($"The model has no node \"{newObject.Name}\"");
            return;
        }

        // The layout's ids refer to the object of this element, so that object replaces the one of the model.
        newObject.SetParent(modelNode.Parent);
        newObject.SetLocal(
            position: modelNode.LocalPosition + newObject.LocalPosition,
            rotation: modelNode.LocalRotation * newObject.LocalRotation,
            scale: modelNode.LocalScale * newObject.LocalScale
        );
        foreach (var child in modelNode.Children.ToList())
            child.SetParent(newObject);

        var oldRenderer = modelNode.Get<Renderer>().OrNull();
        if (oldRenderer != null)
            element.Fill(newObject.Add(CopyRenderer(oldRenderer)));
        modelNode.DestroyNow();
    }

    private static Renderer CopyRenderer(Renderer original)
    {
        Renderer copy = original is SkinnedMeshRenderer ? new SkinnedMeshRenderer() : new MeshRenderer();
        copy.Mesh = original.Mesh;
        copy.IsDetail = original.IsDetail;
        copy.CastsShadow = original.CastsShadow;
        return copy;
    }
}

/// <summary>
/// &lt;camera&gt; is an object with a <see cref="Camera"/>. "lookAt" turns it to a point in the space of its parent.
/// </summary>
internal sealed class CameraShorthand : Shorthand
{
    public override void Build(LayoutElement element)
    {
        element.Add<Camera>();
        var target = element.Take<Vector3?>("lookAt", otherwise: null);
        if (target != null)
            element.Object.LocalRotation = Rotations.LookAlong(target.Value - element.Object.LocalPosition);
    }
}

/// <summary>&lt;light&gt; is an object with a <see cref="PointLight"/>.</summary>
internal sealed class LightShorthand : Shorthand
{
    public override void Build(LayoutElement element) => element.Add<PointLight>();
}

/// <summary>&lt;particles&gt; is an object with a <see cref="ParticleEmitter"/>.</summary>
internal sealed class ParticlesShorthand : Shorthand
{
    public override void Build(LayoutElement element) => element.Add<ParticleEmitter>();
}

/// <summary>&lt;trail&gt; is an object with a <see cref="Trail"/>.</summary>
internal sealed class TrailShorthand : Shorthand
{
    public override void Build(LayoutElement element) => element.Add<Trail>();
}
