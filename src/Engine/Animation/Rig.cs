namespace Orvane.Engine;

/// <summary>
/// Connects the nodes of a model with the scene objects of the same names, and moves these objects. Objects that no
/// clip moves are left alone, so that the game can move them.
/// </summary>
internal sealed class Rig
{
    private readonly List<(int Node, SceneObject Bone)> animatedBones = [];

    /// <summary>Finds the objects below <paramref name="root"/> that the clips of the model move.</summary>
    public Rig(Model? model, SceneObject root)
    {
        Model = model;
        var nodes = model.OrNull()?.Nodes ?? [];
        Rest = Array.ConvertAll(nodes, node => node.Rest);
        Pose = [.. Rest];

        var tracks = (model.OrNull()?.Clips ?? []).SelectMany(clip => clip.Tracks);
        foreach (int node in tracks.Select(track => track.Node).Distinct().Order())
        {
            var bone = root.FindDescendant(nodes[node].Name);
            if (bone.Exists())
                animatedBones.Add((node, bone));
        }
    }

    public Model? Model { get; }

    /// <summary>Transform of each node while no clip plays.</summary>
    public LocalTransform[] Rest { get; }

    /// <summary>Current transform of each node. <see cref="Apply"/> moves the objects there.</summary>
    public LocalTransform[] Pose { get; }

    /// <summary>Writes the current pose of a clip into an array. Without a clip, the array stays as it is.</summary>
    public void Sample(in Playhead playhead, LocalTransform[] pose)
    {
        if (playhead.Clip == null)
            return;
        Rest.CopyTo(pose, 0);
        playhead.Clip.Sample(playhead.Time, pose);
    }

    /// <summary>Mixes <see cref="Pose"/> with an earlier one.</summary>
    /// <param name="share">0 for the earlier pose, 1 for the current one.</param>
    public void BlendFrom(LocalTransform[] earlierPose, float share)
    {
        foreach (var (node, _) in animatedBones)
            Pose[node] = LocalTransform.Blend(earlierPose[node], Pose[node], share);
    }

    public void Apply()
    {
        foreach (var (node, bone) in animatedBones)
            Pose[node].ApplyTo(bone);
    }
}
