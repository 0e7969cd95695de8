namespace Orvane.Engine;

/// <summary>
/// The objects that stand for a model's nodes, found by name. Only those that some clip moves are ever written.
/// </summary>
internal sealed class Rig
{
    private readonly (int Node, SceneObject Bone)[] moved;

    public Rig(Model? model, SceneObject root)
    {
        var nodes = model.OrNull()?.Nodes ?? [];
        Model = model;
        Rest = Array.ConvertAll(nodes, node => node.Rest);
        Pose = [.. Rest];
        var tracked = (model.OrNull()?.Clips ?? [])
            .SelectMany(clip => clip.Tracks)
            .Select(track => track.Node)
            .Distinct()
            .Order();
        moved =
        [
            .. tracked
                .Select(node => (node, bone: root.FindDescendant(nodes[node].Name)!))
                .Where(pair => pair.bone.Exists()),
        ];
    }

    public Model? Model { get; }

    public LocalTransform[] Rest { get; }

    public LocalTransform[] Pose { get; }

    public void Sample(in Playhead playhead, LocalTransform[] into)
    {
        if (playhead.Clip == null)
            return;
        Rest.CopyTo(into, 0);
        playhead.Clip.Sample(playhead.Time, into);
    }

    public void BlendFrom(LocalTransform[] earlier, float share)
    {
        foreach (var (node, _) in moved)
            Pose[node] = LocalTransform.Blend(earlier[node], Pose[node], share);
    }

    public void Apply()
    {
        foreach (var (node, bone) in moved)
            Pose[node].ApplyTo(bone);
    }
}
