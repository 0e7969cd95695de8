namespace Orvane.Game;

/// <summary>Rotates its object around the vertical axis of the world.</summary>
public class Rotate : Component
{
    /// <summary>Speed in degrees per second.</summary>
    public float Rot = 80;

    protected override void OnFrame()
    {
        base.OnFrame();
        Owner.Rotation = Quaternion.Normalize(Rotations.FromEuler(Vector3.UnitY * (Rot * Time.Delta)) * Owner.Rotation);
    }
}

/// <summary>Rotates its object around its own axes.</summary>
public class AutoRotary : Component
{
    /// <summary>Speed for each axis, in degrees per second.</summary>
    public Vector3 vector;

    protected override void OnFrame()
    {
        base.OnFrame();
        Owner.LocalRotation = Quaternion.Normalize(Owner.LocalRotation * Rotations.FromEuler(vector * Time.Delta));
    }
}

/// <summary>
/// Gives its object a random rotation when it appears. The fields are the largest angles for each axis, in degrees.
/// </summary>
public class Red_randomRotation : Component
{
    public float rotationMaxX;
    public float rotationMaxY = 360;
    public float rotationMaxZ;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Owner.LocalRotation *= Rotations.FromEuler(
            new Vector3(DrawAngle(rotationMaxX), DrawAngle(rotationMaxY), DrawAngle(rotationMaxZ))
        );
    }

    private static float DrawAngle(float fMax) => LocalRandom.Range(-fMax, fMax);
}

/// <summary>Keeps its object turned towards the viewer, by giving it the rotation of the main camera.</summary>
public class BillBoard : Component
{
    protected override void OnFrame()
    {
        base.OnFrame();
        if (Camera.Main.OrNull() is { } vCamera)
            Owner.Rotation = vCamera.Owner.Rotation;
    }
}

/// <summary>
/// Moves its object back and forth at a constant speed, between its first position and a point in the distance of the
/// lengths.
/// </summary>
public class Rulemovement : Component
{
    public float x_length = 1;
    public float x_speed = 1;
    public float y_length = 1;
    public float y_speed = 1;

    /// <summary>The first position of the object.</summary>
    private Vector3 oldPostion;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        oldPostion = Owner.Position;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        float fOffsetX = GetOffset(Time.Now * x_speed, x_length);
        float fOffsetY = GetOffset(Time.Now * y_speed, y_length);
        Owner.Position = oldPostion + new Vector3(fOffsetX, fOffsetY, 0);
    }

    /// <summary>Returns a distance that grows from 0 to the length, then falls back to 0, and so on.</summary>
    private static float GetOffset(float fDistance, float fLength) =>
        fLength == 0 ? 0 : MathF.CopySign(MathF.IEEERemainder(fDistance, 2 * fLength), fLength);
}
