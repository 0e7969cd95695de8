using System.Text.Json.Nodes;
using Gltf = SharpGLTF.Schema2;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Orvane.Content;

public sealed partial class GltfReader
{
    /// <summary>At 30 the trail of a fast blade shows corners.</summary>
    private const float PosesASecond = 60;

    private Clip ReadClip(Gltf.Animation animation)
    {
        string name = animation.Name ?? $"clip{animation.LogicalIndex}";
        var animated = animation
            .Channels.Select(channel => channel.TargetNode)
            .Where(nodes.Contains)
            .Distinct()
            .OrderBy(nodes.IndexOf);
        var tracks = animated.Select(node => new ClipTrack(
            nodes.IndexOf(node),
            Sampled(animation.FindTranslationChannel(node)?.GetTranslationSampler(), animation.Duration, Mirrored),
            Sampled(animation.FindRotationChannel(node)?.GetRotationSampler(), animation.Duration, Mirrored),
            Sampled(animation.FindScaleChannel(node)?.GetScaleSampler(), animation.Duration, scale => scale)
        ));
        var events = (Extra(animation.Extras, "events") as JsonArray ?? []).Select(entry =>
            ReadEvent(entry, name, animation.Duration)
        );
        return new Clip(name, animation.Duration, [.. tracks], [.. events]);
    }

    private static T[] Sampled<T>(Gltf.IAnimationSampler<T>? sampler, float length, Func<T, T> convert)
        where T : IEquatable<T>
    {
        if (sampler == null)
            return [];
        var curve = sampler.CreateCurveSampler(isolateMemory: true);
        int steps = Math.Max((int)MathF.Round(length * PosesASecond), 1);
        T[] samples =
        [
            .. Enumerable.Range(0, steps + 1).Select(step => convert(curve.GetPoint(length * step / steps))),
        ];
        return Array.TrueForAll(samples, samples[0].Equals) ? [samples[0]] : samples;
    }

    private static ClipEvent ReadEvent(JsonNode? entry, string clip, float length)
    {
        if (
            Extra(entry, "time")?.GetValue<float>() is not { } time
            || Extra(entry, "call")?.GetValue<string>() is not { } call
        )
        {
            throw new InvalidDataException($"An event of the clip \"{clip}\" needs \"time\" and \"call\"");
        }
        if (time < 0 || time > length + 1 / PosesASecond)
        {
            throw new InvalidDataException(
                $"The event {call} at {time} s lies outside the clip \"{clip}\" of {length} s"
            );
        }
        return new ClipEvent(MathF.Min(time, length), NamedCall.Parse(call));
    }
}
