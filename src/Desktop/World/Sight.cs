using System.Runtime.CompilerServices;

namespace Orvane.Desktop;

/// <summary>The space that a projection shows, for leaving out what lies outside it.</summary>
internal readonly struct Sight
{
    private readonly Sides sides;

    public Sight(in Matrix4x4 viewProjection)
    {
        var columns = Matrix4x4.Transpose(viewProjection);
        for (int axis = 0; axis < 3; axis++)
        {
            sides[axis * 2] = columns.W + columns[axis];
            sides[axis * 2 + 1] = columns.W - columns[axis];
        }
    }

    /// <summary>Whether the box is in sight anywhere along the given way.</summary>
    public bool Reaches(in Box3 box, Vector3 way = default)
    {
        var centre = new Vector4(box.Centre, 1);
        var half = new Vector4(box.Size / 2, 0);
        foreach (var side in sides)
        {
            if (Vector4.Dot(side, centre) + Vector4.Dot(Vector4.Abs(side), half) + MathF.Max(Vector3.Dot(side.AsVector3(), way), 0) < 0)
                return false;
        }

        return true;
    }

    [InlineArray(6)]
    private struct Sides
    {
        private Vector4 side;
    }
}
