namespace Orvane.Game;

/// <summary>
/// Lets a bone swing when its model moves, such as a strand of hair. The bone points at an imaginary weight on a
/// spring.
/// </summary>
public class JiggleBoneMax : Component
{
    /// <summary>Seconds of a frame for which the values of the spring are made.</summary>
    private const float fFRAME = 0.015f;

    /// <summary>Direction of the bone at rest. Its x value is mirrored when the bone is created.</summary>
    public Vector3 boneAxis = Vector3.UnitX;

    /// <summary>Distance in metres from the bone to the weight at rest.</summary>
    public float targetDistance = 2;

    // Values of the spring.
    public float bStiffness = 0.1f;
    public float bMass = 0.9f;
    public float bDamping = 0.75f;
    public float bGravity;

    /// <summary>If true, the bone becomes longer and thinner while it swings.</summary>
    public bool SquashAndStretch;

    /// <summary>How much thinner the bone becomes for each metre of swing.</summary>
    public float sideStretch = 0.15f;

    /// <summary>How much longer the bone becomes for each metre of swing.</summary>
    public float frontStretch = 0.2f;

    /// <summary>Current position of the weight.</summary>
    private Vector3 dynamicPos;

    private Vector3 vel;

    /// <summary>True if the bone stops when <see cref="bDISABLE"/> is set.</summary>
    private bool _static;

    /// <summary>If true, the bones don't swing. Every screen sets this when it is created.</summary>
    public static bool bDISABLE
    {
        get => Client.State<Switch>().bDISABLE;
        set => Client.State<Switch>().bDISABLE = value;
    }

    /// <summary>
    /// If false, new bones always swing, whatever <see cref="bDISABLE"/> says. Menus use this for their heroes.
    /// </summary>
    public static bool bSTATIC
    {
        get => Client.State<Switch>().bSTATIC;
        set => Client.State<Switch>().bSTATIC = value;
    }

    private bool IsSwitchedOff => _static && bDISABLE;

    protected override void OnCreate()
    {
        base.OnCreate();
        _static = bSTATIC;
        Enabled &= !IsSwitchedOff;
        boneAxis.X = -boneAxis.X;
        dynamicPos = Owner.Position + Vector3.Transform(boneAxis * targetDistance, Owner.Rotation);
    }

    /// <summary>Moves the weight on its spring, and turns the bone towards it.</summary>
    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        if (IsSwitchedOff)
        {
            Enabled = false;
            return;
        }

        // The rest position doesn't depend on the rotation of the bone.
        var vRestPosition = Owner.Position + boneAxis * targetDistance;

        // This is not exact physics: the force also moves the weight directly. The models have values for this formula,
        // in which the length of a frame matters for the way, but not for the change of the speed.
        var vForce = (vRestPosition - dynamicPos) * bStiffness - Vector3.UnitY * (bGravity / 10);
        vel += vForce / bMass * (1 - bDamping);
        dynamicPos += (vel + vForce) * Time.Delta / fFRAME;

        // The bone lies along its X axis, and not along the Z axis as things that look somewhere. So turn it by 90
        // degrees.
        Owner.Rotation = Rotations.LookAlong(dynamicPos - Owner.Position) * Rotations.FromEuler(new Vector3(0, 90, 0));
        if (SquashAndStretch)
            Stretch(Vector3.Distance(dynamicPos, vRestPosition));
    }

    private void Stretch(float fSwing)
    {
        var vStretch = new Vector3(GetStretch(boneAxis.X), GetStretch(boneAxis.Y), GetStretch(boneAxis.Z));
        Owner.LocalScale = Vector3.One + fSwing * vStretch;
    }

    /// <summary>
    /// Returns how much the bone is scaled along an axis: longer in its own direction, thinner in all others.
    /// </summary>
    private float GetStretch(float fBoneAxis) => fBoneAxis != 0 ? frontStretch : -sideStretch;

    private sealed class Switch
    {
        public bool bDISABLE = true;
        public bool bSTATIC = true;
    }
}
