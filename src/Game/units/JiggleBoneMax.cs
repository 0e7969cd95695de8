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

    /// <summary>How strongly the spring pulls the weight back. With 0.1, it is a tenth of the way in a frame.</summary>
    public float bStiffness = 0.1f;

    /// <summary>How slowly the weight gets and loses speed.</summary>
    public float bMass = 0.9f;

    /// <summary>How little the weight swings, from 0 to 1. With 1, it only follows the bone.</summary>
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

        var vRestPosition = Owner.Position + boneAxis * targetDistance;
        MoveWeight(vRestPosition);
        LookAtWeight();

        // dynamicPos is the position of the weight.
        if (SquashAndStretch)
            Stretch(fSwing: Vector3.Distance(dynamicPos, vRestPosition));
    }

    /// <summary>
    /// Moves the weight for a frame. This is not exact physics, because the force also moves the weight directly, but
    /// the values of all models are made for it.
    /// </summary>
    private void MoveWeight(Vector3 vRestPosition)
    {
        var vForce = (vRestPosition - dynamicPos) * bStiffness - Vector3.UnitY * (bGravity / 10);
        vel += vForce / bMass * (1 - bDamping);
        dynamicPos += (vel + vForce) * Time.Delta / fFRAME;
    }

    private void LookAtWeight()
    {
        // LookAlong turns the Z axis to the weight. The bone lies along its X axis.
        var vFromZToX = Rotations.FromEuler(new Vector3(0, 90, 0));
        Owner.Rotation = Rotations.LookAlong(dynamicPos - Owner.Position) * vFromZToX;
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
