namespace Orvane.Game;

/// <summary>A bone that swings after the motion of its model: it looks at a point that hangs on a spring.</summary>
public class JiggleBoneMax : Component
{
    private const float fFRAME = 0.015f;

    /// <summary>The bone's direction at rest; its x is mirrored at creation.</summary>
    public Vector3 boneAxis = Vector3.UnitX;

    /// <summary>How far ahead the point rests.</summary>
    public float targetDistance = 2;

    /// <summary>The spring.</summary>
    public float bStiffness = 0.1f,
        bMass = 0.9f,
        bDamping = 0.75f,
        bGravity;

    /// <summary>Whether the bone is scaled as it swings.</summary>
    public bool SquashAndStretch;

    /// <summary>By how much, across and along.</summary>
    public float sideStretch = 0.15f,
        frontStretch = 0.2f;

    private Vector3 dynamicPos;
    private Vector3 vel;
    private bool _static;

    /// <summary>Keeps such bones still. Every screen sets it when it is created.</summary>
    public static bool bDISABLE
    {
        get => Client.State<Switch>().bDISABLE;
        set => Client.State<Switch>().bDISABLE = value;
    }

    /// <summary>Bones that are created while this is off do not obey that switch.</summary>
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

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        if (IsSwitchedOff)
        {
            Enabled = false;
            return;
        }

        // The rest point is taken as if the bone were not turned at all.
        var vRest = Owner.Position + boneAxis * targetDistance;
        var vForce = (vRest - dynamicPos) * bStiffness - Vector3.UnitY * (bGravity / 10);
        vel += vForce / bMass * (1 - bDamping);
        dynamicPos += (vel + vForce) * Time.Delta / fFRAME;
        Owner.Rotation = Rotations.LookAlong(dynamicPos - Owner.Position) * Rotations.FromEuler(new Vector3(0, 90, 0));
        if (!SquashAndStretch)
            return;

        var fSwing = Vector3.Distance(dynamicPos, vRest);
        Owner.LocalScale =
            Vector3.One + fSwing * new Vector3(StretchOf(boneAxis.X), StretchOf(boneAxis.Y), StretchOf(boneAxis.Z));
    }

    private float StretchOf(float fAxis) => fAxis != 0 ? frontStretch : -sideStretch;

    private sealed class Switch
    {
        public bool bDISABLE = true;
        public bool bSTATIC = true;
    }
}
