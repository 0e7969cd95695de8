using System.Xml.Linq;
using static System.FormattableString;

namespace Orvane.Art;

/// <summary>
/// From where a chief is seen as he enters: degrees beside his front, at first and at last, and how far above his
/// middle the camera stands.
/// </summary>
/// <param name="Share">How much of the room that he fills must be in the picture; the rest is ornament.</param>
public readonly record struct Shot(float From, float To, float Above, float Share = 1);

/// <summary>The room that a figure fills as it shows itself, and how it wants to be seen then.</summary>
public sealed record Portrait(Vector3 Middle, Vector3 Size, float Top, Shot Shot)
{
    public static Portrait Of(Skeleton skeleton, Shape body, Pose pose, Shot shot)
    {
        var frames = new Ground(skeleton, [body]).Carry(pose).Frames();
        Vector3[] places = [.. body.Corners.ToArray().Select(corner => corner.Binding.Carry(corner.Position, frames))];
        var (least, most) = (places.Aggregate(Vector3.Min), places.Aggregate(Vector3.Max));
        return new((least + most) / 2, (most - least) * shot.Share, most.Y, shot);
    }

    public XElement ToXml() =>
        XElement.Parse(
            Invariant(
                $"""
                <Portrait id="portrait" Middle="{Middle.X:0.##} {Middle.Y:0.##} {Middle.Z:0.##}"
                    Size="{Size.X:0.##} {Size.Y:0.##} {Size.Z:0.##}"
                          Top="{Top:0.##}" From="{Shot.From}" To="{Shot.To}" Above="{Shot.Above}" />
                """
            )
        );
}
