namespace Orvane.Game;

/// <summary>
/// Place of a name plate or of damage numbers on the screen, in the same units as <see cref="Screen"/>. Places can be
/// moved so that they don't overlap.
/// </summary>
internal struct FloatingPlace(Vector2 vMiddle, Vector2 vHalfSize)
{
    private const float Gap = 1;

    public Vector2 Middle = vMiddle;

    public readonly Vector2 HalfSize => vHalfSize;

    /// <summary>Returns where the camera sees a point of the 3D scene.</summary>
    public static Vector2 GetScreenPoint(Camera vCamera, Vector3 vPoint)
    {
        var vInViewport = vCamera.WorldToViewport(vPoint);
        return Screen.FromViewport(new Vector2(vInViewport.X, vInViewport.Y));
    }

    /// <summary>Moves this place up until it overlaps none of the others.</summary>
    public void MoveAbove(ReadOnlySpan<FloatingPlace> vOthers)
    {
        for (var i = 0; i < vOthers.Length; i++)
        {
            ref readonly var vOther = ref vOthers[i];
            var vLeastDistance = HalfSize + vOther.HalfSize;
            var vDistance = Vector2.Abs(vOther.Middle - Middle);
            var isOverlapping = vDistance.X < vLeastDistance.X && vDistance.Y < vLeastDistance.Y;
            if (!isOverlapping)
                continue;

            Middle.Y = vOther.Middle.Y + vLeastDistance.Y + Gap;

            // At its new height, it may overlap a place that was checked before. So check all again.
            i = -1;
        }
    }
}
