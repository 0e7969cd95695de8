namespace Orvane.Game;

/// <summary>The room of something that floats over the fight, in units of the screen.</summary>
internal struct FloatingPlace(Vector2 vMiddle, Vector2 vHalf)
{
    private const float Gap = 1;

    public Vector2 Middle = vMiddle;

    public readonly Vector2 Half => vHalf;

    /// <summary>Where the camera sees a point of the world.</summary>
    public static Vector2 On(Camera vCamera, Vector3 vPoint)
    {
        var vSeen = vCamera.WorldToViewport(vPoint);
        return Screen.FromViewport(new Vector2(vSeen.X, vSeen.Y));
    }

    /// <summary>Goes up until it lies on none of those that have their places.</summary>
    public void Climb(ReadOnlySpan<FloatingPlace> vTaken)
    {
        for (var i = 0; i < vTaken.Length; i++)
        {
            ref readonly var vOther = ref vTaken[i];
            var (vRoom, vWay) = (Half + vOther.Half, Vector2.Abs(vOther.Middle - Middle));
            if (vWay.X >= vRoom.X || vWay.Y >= vRoom.Y)
                continue;

            // Higher up it may be in the way of one that it has passed already.
            Middle.Y = vOther.Middle.Y + vRoom.Y + Gap;
            i = -1;
        }
    }
}
