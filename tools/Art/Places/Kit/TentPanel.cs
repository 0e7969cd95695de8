/*
 * Builds one panel of a round tent from flat faces, in the coordinates of the given shape with the
 * tent's axis at the origin. PointAt adds the start bearing to each angle, so the same numbers
 * serve any panel, and edges at 0 and 30 degrees meet those of the neighbours. AddDoor adds the
 * wall itself, so a panel needs either AddWall or AddDoor, not both.
 */
namespace Orvane.Art.Places;

/// <summary>One of the twelve panels of a round tent. Each panel is 30 degrees wide.</summary>
internal sealed class TentPanel(Shape shape, float startBearing)
{
    public void AddRoof()
    {
        shape.Face(PointAt(0, 0, 3.5f), PointAt(0, 0.8f, 2.6f), PointAt(30, 0.8f, 2.6f));
        shape.Face(
            PointAt(0, 0.8f, 2.6f),
            PointAt(0, 1.85f, 1.95f),
            PointAt(30, 1.85f, 1.95f),
            PointAt(30, 0.8f, 2.6f)
        );
        // The hanging edge of the roof dips from 1.72 at the sides to 1.58 in the middle.
        shape.Face(
            PointAt(0, 1.85f, 1.95f),
            PointAt(0, 1.86f, 1.72f),
            PointAt(15, 1.82f, 1.58f),
            PointAt(30, 1.86f, 1.72f),
            PointAt(30, 1.85f, 1.95f)
        );
    }

    public void AddWall() =>
        shape.Face(PointAt(0, 1.6f, 2), PointAt(0, 1.78f, -0.1f), PointAt(30, 1.78f, -0.1f), PointAt(30, 1.6f, 2));

    public void AddDoor()
    {
        // Two curtains mirrored around 15 degrees, 0.04 outside the wall at top and bottom so that
        // it does not cover them. They part downwards, leaving 5 to 25 degrees open at the ground.
        shape.Face(
            PointAt(0, 1.64f, 2),
            PointAt(0, 1.82f, -0.1f),
            PointAt(5, 1.8f, -0.1f),
            PointAt(8, 1.71f, 0.9f),
            PointAt(15, 1.62f, 1.98f)
        );
        shape.Face(
            PointAt(15, 1.62f, 1.98f),
            PointAt(22, 1.71f, 0.9f),
            PointAt(25, 1.8f, -0.1f),
            PointAt(30, 1.82f, -0.1f),
            PointAt(30, 1.64f, 2)
        );

        // The lantern's light on the wall is strongest near the ground.
        var litCloth = Paint.Glowing(0x9A5A26, glow: 0.12f);
        // The share of dark cloth is half the height, so it reaches 1 at the top of the wall, at
        // height 2.
        shape.BuildPainted(AddWall, (point, _) => Paint.Mix(litCloth, 0x3E241C, point.Y / 2));
        shape
            .With(Paint.Glowing(0xFFC46A))
            .Ball(PointAt(15, 1.72f, 1.15f), new(0.08f, 0.11f, 0.08f), sides: 6, bands: 4);
    }

    private Vector3 PointAt(float degrees, float distance, float height) =>
        Polar(startBearing + degrees, distance).AtHeight(height);
}
