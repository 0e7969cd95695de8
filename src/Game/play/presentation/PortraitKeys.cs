namespace Orvane.Game;

/// <summary>
/// Gives a cutscene's camera the keys that show a unit whole and in the middle, whatever its size and shape.
/// </summary>
public sealed class PortraitKeys : KQ_CompBase
{
    private const float Floor = 0.35f;

    /// <summary>The shares of half the picture that the figure fills at most.</summary>
    private static readonly Vector2 Room = new(0.8f, 0.61f);

    /// <summary>
    /// How far below the middle of the picture its own middle appears, as a share of half the height. Its feet may lie
    /// under its name, but what it says must find room over all that it holds up.
    /// </summary>
    private const float Lowered = 0.1f;

    // Degrees round him and upwards by which the camera leaves his best side to whatever stands in its way.
    private static readonly Vector2[] Detours =
    [
        new(0, 0),
        new(0, 6),
        new(25, 0),
        new(-25, 0),
        new(0, 12),
        new(25, 12),
        new(-25, 12),
        new(50, 6),
        new(-50, 6),
        new(0, 20),
    ];

    // Shares of half the picture, and metres above the ground.
    private static readonly float[] m_vAsides = [-0.6f, -0.2f, 0.2f, 0.6f],
        m_vHeights = [0.4f, 1.6f];

    /// <summary>The track of the camera, which stands where the unit stands and is turned like it.</summary>
    [Needed]
    public ActorTrack m_vTrack = null!;

    /// <summary>The registry id of the unit.</summary>
    public int m_iUnitID;

    /// <summary>
    /// Seconds of the keys, and how many times the distance at which the unit fills the picture the camera is then
    /// away.
    /// </summary>
    public Vector2[] m_vKeys = [];

    private readonly List<Component> m_vHidden = [];

    protected override void OnCreate()
    {
        base.OnCreate();
        var vUnit = (CurrentScreen as KQ_UIBaseEx).OrNull()?.FindUnit<KQ_UnitBase>(m_iUnitID).OrNull()?.Owner;
        Camera.Main.OrNull()?.Subject = vUnit;
        m_vTrack.Keys = Scenery.Clearest(
            Detours.Select(vDetour =>
                Array.ConvertAll(m_vKeys, vKey => KeyAt(vKey.X, vKey.X / m_vKeys[^1].X, vKey.Y, vUnit, vDetour))
            ),
            vKeys => vUnit.Exists() ? vKeys.Sum(vKey => CountHidden(vKey.Position, vUnit)) : 0
        );
    }

    // Heroes would crowd before him, or stand half in the picture.
    protected override void OnShown()
    {
        base.OnShown();
        foreach (
            var vHero in (CurrentScreen as KQ_UIBaseEx).OrNull()?.a_dicUNIT.Values.OfType<KQ_CharacterCtrl>() ?? []
        )
        {
            m_vHidden.AddRange(
                vHero
                    .Owner.FindAll<Component>()
                    .Where(vPart =>
                        vPart.Enabled && vPart is (Renderer or ParticleEmitter or GroundShadow or Trail or HelmetOption)
                    )
            );
        }

        m_vHidden.ForEach(vPart => vPart.Enabled = false);
    }

    protected override void OnHidden()
    {
        foreach (var vPart in m_vHidden)
        {
            if (vPart.Exists())
                vPart.Enabled = true;
        }

        m_vHidden.Clear();
        base.OnHidden();
    }

    /// <summary>How much of the picture, to either side of the unit too, lies behind something of the place.</summary>
    private static int CountHidden(Vector3 vPlace, SceneObject vUnit)
    {
        var vEye = vUnit.Position + Vector3.Transform(vPlace, vUnit.Rotation);
        var vAway = (vUnit.Position - vEye) with { Y = 0 };
        var vAside = new Vector3(vAway.Z, 0, -vAway.X) * (Camera.Main.OrNull()?.HalfSizeAtOneMetre.X ?? 1);
        var iHidden = 0;
        foreach (var fAside in m_vAsides)
        {
            foreach (var fHeight in m_vHeights)
            {
                iHidden += Scenery.HasLineOfSight(vEye, vUnit.Position + vAside * fAside + Vector3.UnitY * fHeight)
                    ? 0
                    : 1;
            }
        }

        return iHidden;
    }

    private static TrackKey KeyAt(float fTime, float fShare, float fAway, SceneObject? vUnit, Vector2 vDetour)
    {
        var vPortrait = vUnit.OrNull()?.Get<Portrait>().OrNull() ?? new Portrait();
        var (fScale, vOpening) = (
            vUnit.OrNull()?.WorldScale.Y ?? 1,
            Camera.Main.OrNull()?.HalfSizeAtOneMetre ?? Vector2.One
        );
        var (vMiddle, vHalf) = (vPortrait.Middle * fScale, vPortrait.Size * fScale / 2);
        var vTurn = Rotations.FromEuler(
            new Vector3(-vPortrait.Above - vDetour.Y, float.Lerp(vPortrait.From, vPortrait.To, fShare) + vDetour.X, 0)
        );
        var vWay = Vector3.Transform(Vector3.UnitZ, vTurn);

        // Seen from there: how wide, how high and how deep the box is.
        float Reach(Vector3 vAxis) => Vector3.Dot(Vector3.Abs(Vector3.Transform(vAxis, vTurn)), vHalf);
        var fDistance =
            fAway
            * (
                Reach(Vector3.UnitZ) * 0.5f
                + MathF.Max(Reach(Vector3.UnitX) / (vOpening.X * Room.X), Reach(Vector3.UnitY) / (vOpening.Y * Room.Y))
            );
        var vPlace = vMiddle + vWay * fDistance;
        vPlace.Y = MathF.Max(vPlace.Y, Floor);
        var vSight = vMiddle + Vector3.UnitY * (Lowered * vOpening.Y * fDistance) - vPlace;
        var fPitch = -float.RadiansToDegrees(MathF.Asin(vSight.Y / vSight.Length()));
        return new TrackKey
        {
            At = fTime,
            Position = vPlace,
            Euler = new Vector3(fPitch, (Rotations.Bearing(vSight) + 360) % 360, 0),
        };
    }
}
