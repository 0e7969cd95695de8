using System.Text.Json.Nodes;
using Gltf = SharpGLTF.Schema2;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Orvane.Content;

public sealed partial class GltfReader
{
    /// <summary>With fewer poses, the trail of a fast sword would have visible corners.</summary>
    private const float PosesPerSecond = 60;

    private Clip ReadClip(Gltf.Animation animation)
    {
        string name = animation.Name ?? $"clip{animation.LogicalIndex}";
        var animatedNodes = animation
            .Channels.Select(channel => channel.TargetNode)
            .Where(nodes.Contains)
            .Distinct()
            .OrderBy(nodes.IndexOf);
        var events = (FindCustomProperty(animation.Extras, "events") as JsonArray ?? []).Select(entry =>
            ReadEvent(entry, name, animation.Duration)
        );
        return new Clip(
            name,
            animation.Duration,
            [.. animatedNodes.Select(node => ReadTrack(animation, node))],
            [.. events]
        );
    }

    private ClipTrack ReadTrack(Gltf.Animation animation, Gltf.Node node)
    {
        float seconds = animation.Duration;
        var positions = animation.FindTranslationChannel(node)?.GetTranslationSampler();
        var rotations = animation.FindRotationChannel(node)?.GetRotationSampler();
        var scales = animation.FindScaleChannel(node)?.GetScaleSampler();
        return new ClipTrack(
            nodes.IndexOf(node),
            ReadPoses(positions, seconds, Mirror),
            ReadPoses(rotations, seconds, Mirror),
            ReadPoses(scales, seconds, scale => scale)
        );
    }

    private static T[] ReadPoses<T>(Gltf.IAnimationSampler<T>? sampler, float seconds, Func<T, T> convert)
        where T : IEquatable<T>
    {
        if (sampler == null)
            return [];
        var curve = sampler.CreateCurveSampler(isolateMemory: true);
        int steps = Math.Max((int)MathF.Round(seconds * PosesPerSecond), 1);
        var poses = new T[steps + 1];
        for (int step = 0; step <= steps; step++)
            poses[step] = convert(curve.GetPoint(seconds * step / steps));

        bool neverChanges = Array.TrueForAll(poses, poses[0].Equals);
        return neverChanges ? [poses[0]] : poses;
    }

    private static ClipEvent ReadEvent(JsonNode? entry, string clip, float clipSeconds)
    {
        float? time = FindCustomProperty(entry, "time")?.GetValue<float>();
        string? call = FindCustomProperty(entry, "call")?.GetValue<string>();
        if (time == null || call == null)
            throw new InvalidDataException($"An event of the clip \"{clip}\" needs \"time\" and \"call\"");

        // Modelling programs round times, so allow events that are slightly after the end of the clip.
        if (time < 0 || time > clipSeconds + 1 / PosesPerSecond)
        {
            throw new InvalidDataException(
                $"The event {call} is at {time} s, but the clip \"{clip}\" only lasts {clipSeconds} s"
            );
        }

        return new ClipEvent(MathF.Min(time.Value, clipSeconds), NamedCall.Parse(call));
    }
}
