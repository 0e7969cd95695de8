namespace Orvane.Game;

/// <summary>Spins its object round the world's vertical axis.</summary>
public class Rotate : Component
{
    /// <summary>Degrees a second.</summary>
    public float Rot = 80;

    protected override void OnFrame()
    {
        base.OnFrame();
        Owner.Rotation = Quaternion.Normalize(Rotations.FromEuler(Vector3.UnitY * (Rot * Time.Delta)) * Owner.Rotation);
    }
}

/// <summary>Spins its object round its own axes.</summary>
public class AutoRotary : Component
{
    /// <summary>Degrees a second for each axis.</summary>
    public Vector3 vector;

    protected override void OnFrame()
    {
        base.OnFrame();
        Owner.LocalRotation = Quaternion.Normalize(Owner.LocalRotation * Rotations.FromEuler(vector * Time.Delta));
    }
}

/// <summary>Turns its object once by chance, up to so many degrees either way round each of its own axes.</summary>
public class Red_randomRotation : Component
{
    public float rotationMaxX;
    public float rotationMaxY = 360;
    public float rotationMaxZ;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Owner.LocalRotation *= Rotations.FromEuler(
            new Vector3(Within(rotationMaxX), Within(rotationMaxY), Within(rotationMaxZ))
        );
    }

    private static float Within(float fLimit) => LocalRandom.Range(-fLimit, fLimit);
}

/// <summary>Keeps its object turned as the main camera is.</summary>
public class BillBoard : Component
{
    protected override void OnFrame()
    {
        base.OnFrame();
        if (Camera.Main.OrNull() is { } vCamera)
            Owner.Rotation = vCamera.Owner.Rotation;
    }
}

/// <summary>Moves its object to and fro along x and y: each over a length from where it started, at a speed.</summary>
public class Rulemovement : Component
{
    public float x_length = 1;
    public float x_speed = 1;
    public float y_length = 1;
    public float y_speed = 1;

    private Vector3 oldPostion;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        oldPostion = Owner.Position;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        Owner.Position =
            oldPostion + new Vector3(ToAndFro(Time.Now * x_speed, x_length), ToAndFro(Time.Now * y_speed, y_length), 0);
    }

    private static float ToAndFro(float fWay, float fLength) =>
        fLength == 0 ? 0 : MathF.CopySign(MathF.IEEERemainder(fWay, 2 * fLength), fLength);
}
