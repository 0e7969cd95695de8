using System.Xml.Linq;
using static System.FormattableString;

namespace Orvane.Art;

/// <summary>
/// The path of the camera during a boss's entrance. At 0 degrees, the camera is in front of the boss, and at 90 degrees
/// on the boss's right.
/// </summary>
/// <param name="DegreesFromAbove">How far the camera looks down. Negative if the camera looks up.</param>
/// <param name="VisibleShare">
/// Share of the boss's width and height that must fit into the picture. With 1, the whole boss is visible. With less,
/// outer parts such as wings and horns can be cut off.
/// </param>
public readonly record struct CameraAngle(
    float FromDegrees,
    float ToDegrees,
    float DegreesFromAbove,
    float VisibleShare = 1
);

/// <summary>The box that the camera shows when a boss appears, in metres relative to the boss.</summary>
public sealed record Portrait(Vector3 Middle, Vector3 Size, CameraAngle Camera)
{
    public static Portrait Of(Skeleton skeleton, Shape body, Pose pose, CameraAngle camera)
    {
        var boneTransforms = new GroundContact(skeleton, [body]).SolveAboveGround(pose).SkinTransforms();
        var positions = Array.ConvertAll(body.Vertices.ToArray(), corner =>
            corner.Binding.TransformPoint(corner.Position, boneTransforms)
        );
        var min = positions.Aggregate(Vector3.Min);
        var max = positions.Aggregate(Vector3.Max);
        return new((min + max) / 2, (max - min) * camera.VisibleShare, camera);
    }

    public XElement ToXml() =>
        XElement.Parse(
            Invariant(
                $"""
                <Portrait id="portrait" Middle="{Middle.X:0.##} {Middle.Y:0.##} {Middle.Z:0.##}"
                    Size="{Size.X:0.##} {Size.Y:0.##} {Size.Z:0.##}"
                    From="{Camera.FromDegrees}" To="{Camera.ToDegrees}" Above="{Camera.DegreesFromAbove}" />
                """
            )
        );
}
