namespace Orvane.Game;

/// <summary>
/// Calculates the camera's keys for a cutscene that introduces a unit, so that the unit is shown completely and in the
/// middle of the picture, whatever its size and shape.
/// </summary>
public sealed class PortraitKeys : KQ_CompBase
{
    // The camera stays at least this many metres above the unit's feet.
    private const float MinCameraHeight = 0.35f;

    /// <summary>Largest part of the picture's width and height that the figure fills.</summary>
    private static readonly Vector2 MaxFilled = new(0.8f, 0.61f);

    /// <summary>
    /// How far the figure is below the middle of the picture, as a share of half the picture's height. The name may
    /// cover its feet, but the speech bubble needs room above everything that the figure holds up.
    /// </summary>
    private const float Lowered = 0.1f;

    // Other camera angles for a unit that is hidden behind something: degrees to the side and upwards, best ones first.
    private static readonly Vector2[] m_vAlternativeAngles =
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

    // Points beside the unit that should be visible: shares of half the picture's width, and metres above the ground.
    private static readonly float[] m_vSharesOfWayToEdge = [-0.6f, -0.2f, 0.2f, 0.6f],
        m_vHeights = [0.4f, 1.6f];

    private static Vector2 HalfPictureAtOneMetre => Camera.Main.OrNull()?.HalfSizeAtOneMetre ?? Vector2.One;

    /// <summary>Track of the camera. It has to be at the unit's place and turned like the unit.</summary>
    [Needed]
    public ActorTrack m_vTrack = null!;

    /// <summary>Registry id of the unit.</summary>
    public int m_iUnitID;

    /// <summary>
    /// Times and distances of the keys. X is the time in seconds. Y is the distance of the camera: at 1, the unit just
    /// fills its part of the picture.
    /// </summary>
    public Vector2[] m_vKeys = [];

    // Components of the heroes that are switched off while the cutscene plays.
    private readonly List<Component> m_vHidden = [];

    /// <summary>Calculates the keys from the angle at which scenery hides the unit least.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        var vUnit = (CurrentScreen as KQ_UIBaseEx).OrNull()?.FindUnit<KQ_UnitBase>(m_iUnitID).OrNull()?.Owner;
        Camera.Main.OrNull()?.Subject = vUnit;

        var vPossibleKeys = m_vAlternativeAngles.Select(vAngle => CreateKeys(vUnit, vAngle));
        m_vTrack.Keys = Scenery.Clearest(vPossibleKeys, CountHidden);

        int CountHidden(TrackKey[] vKeys) =>
            vUnit.Exists() ? vKeys.Sum(vKey => CountHiddenPoints(vKey.Position, vUnit)) : 0;
    }

    /// <summary>
    /// Hides all heroes while the cutscene plays. Otherwise they would stand in front of the unit, or half in the
    /// picture.
    /// </summary>
    protected override void OnShown()
    {
        base.OnShown();
        var vUnits = (CurrentScreen as KQ_UIBaseEx).OrNull()?.a_dicUNIT.Values;
        foreach (var vHero in vUnits?.OfType<KQ_CharacterCtrl>() ?? [])
            m_vHidden.AddRange(vHero.Owner.FindAll<Component>().Where(IsVisiblePart));

        m_vHidden.ForEach(vPart => vPart.Enabled = false);

        static bool IsVisiblePart(Component vPart) =>
            vPart.Enabled && vPart is (Renderer or ParticleEmitter or GroundShadow or Trail or HelmetOption);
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

    /// <summary>
    /// Counts the points that scenery hides from the camera: some at the unit, and some between it and the edges of the
    /// picture.
    /// </summary>
    /// <param name="vPlace">Place of the camera in the unit's own space.</param>
    private static int CountHiddenPoints(Vector3 vPlace, SceneObject vUnit)
    {
        var vCamera = vUnit.Position + Vector3.Transform(vPlace, vUnit.Rotation);
        var vToRightEdge = WayToRightEdge(vUnit.Position - vCamera);
        var iHidden = 0;
        foreach (var fShareOfWay in m_vSharesOfWayToEdge)
        {
            foreach (var fHeight in m_vHeights)
            {
                // 1 would be at the right edge of the picture, 0 is at the unit, and -1 would be at the left edge.
                var vPoint = vUnit.Position + vToRightEdge * fShareOfWay + Vector3.UnitY * fHeight;
                if (!Scenery.HasLineOfSight(vCamera, vPoint))
                    iHidden++;
            }
        }

        return iHidden;
    }

    /// <summary>Returns the way from a unit in the middle of the picture to the right edge of the picture.</summary>
    /// <param name="vToUnit">Way from the camera to the unit.</param>
    private static Vector3 WayToRightEdge(Vector3 vToUnit)
    {
        // Half the picture's width grows with the distance. This vector is as long as the distance.
        var vRight = new Vector3(vToUnit.Z, 0, -vToUnit.X);
        return vRight * HalfPictureAtOneMetre.X;
    }

    /// <summary>Creates all keys for one of the alternative angles.</summary>
    private TrackKey[] CreateKeys(SceneObject? vUnit, Vector2 vAngle)
    {
        return Array.ConvertAll(m_vKeys, vKey =>
            CreateKey(fTime: vKey.X, fShare: vKey.X / m_vKeys[^1].X, fDistanceFactor: vKey.Y, vUnit, vAngle)
        );
    }

    /// <summary>Calculates place and direction of the camera at one moment.</summary>
    /// <param name="fTime">Seconds since the start.</param>
    /// <param name="fShare">The same moment as a share of the whole duration.</param>
    /// <param name="fDistanceFactor">Distance of the camera: at 1, the unit just fills its part of the picture.</param>
    /// <param name="vAngle">Additional degrees to the side and upwards.</param>
    private static TrackKey CreateKey(
        float fTime,
        float fShare,
        float fDistanceFactor,
        SceneObject? vUnit,
        Vector2 vAngle
    )
    {
        var vPortrait = vUnit.OrNull()?.Get<Portrait>().OrNull() ?? new Portrait();
        var fScale = vUnit.OrNull()?.WorldScale.Y ?? 1;
        var vMiddle = vPortrait.Middle * fScale;
        var vHalfSize = vPortrait.Size * fScale / 2;

        var vTurn = TurnAroundUnit(vPortrait, fShare, vAngle);
        var vDirectionToCamera = Vector3.Transform(Vector3.UnitZ, vTurn);
        var fDistance = fDistanceFactor * DistanceToFillPicture(vHalfSize, vTurn);
        var vPlace = vMiddle + vDirectionToCamera * fDistance;
        vPlace.Y = MathF.Max(vPlace.Y, MinCameraHeight);

        // Look at a point above the figure's middle, so that the figure is a little lower in the picture.
        var fHalfPictureHeight = HalfPictureAtOneMetre.Y * fDistance;
        var vLookedAt = vMiddle + Vector3.UnitY * (Lowered * fHalfPictureHeight);
        return new TrackKey
        {
            At = fTime,
            Position = vPlace,
            Euler = AnglesOf(vLookedAt - vPlace),
        };
    }

    private static Quaternion TurnAroundUnit(Portrait vPortrait, float fShare, Vector2 vAngle)
    {
        var fSideAngle = float.Lerp(vPortrait.From, vPortrait.To, fShare) + vAngle.X;
        var fAngleAbove = vPortrait.Above + vAngle.Y;
        return Rotations.FromEuler(new Vector3(-fAngleAbove, fSideAngle, 0));
    }

    /// <summary>
    /// Returns the distance from which the figure fills as much of the picture's width or height as it may.
    /// </summary>
    /// <param name="vHalfSize">Half the size of the figure's box.</param>
    /// <param name="vCameraTurn">Rotation of the camera around the figure.</param>
    private static float DistanceToFillPicture(Vector3 vHalfSize, Quaternion vCameraTurn)
    {
        var vHalfPicture = HalfPictureAtOneMetre * MaxFilled;
        var vSeenHalfSize = SizeSeenByCamera(vHalfSize, vCameraTurn);
        var fDistanceForWidth = vSeenHalfSize.X / vHalfPicture.X;
        var fDistanceForHeight = vSeenHalfSize.Y / vHalfPicture.Y;

        // The front of the figure is nearer to the camera than its middle, and looks larger. So these distances count
        // from a point halfway between both.
        var fHalfwayToFront = vSeenHalfSize.Z * 0.5f;
        return fHalfwayToFront + MathF.Max(fDistanceForWidth, fDistanceForHeight);
    }

    /// <summary>Returns the width, height and depth of a box as a camera sees them that has turned around it.</summary>
    private static Vector3 SizeSeenByCamera(Vector3 vSize, Quaternion vCameraTurn)
    {
        return new(SizeAlong(Vector3.UnitX), SizeAlong(Vector3.UnitY), SizeAlong(Vector3.UnitZ));

        float SizeAlong(Vector3 vCameraAxis)
        {
            // All sides of the box add to its size in this direction, so the signs don't matter.
            var vAxis = Vector3.Abs(Vector3.Transform(vCameraAxis, vCameraTurn));
            return Vector3.Dot(vAxis, vSize);
        }
    }

    /// <summary>Returns the angles in degrees with which the camera looks in a direction.</summary>
    private static Vector3 AnglesOf(Vector3 vSight)
    {
        var fPitch = -float.RadiansToDegrees(MathF.Asin(vSight.Y / vSight.Length()));
        var fYaw = (Rotations.Bearing(vSight) + 360) % 360;
        return new Vector3(fPitch, fYaw, 0);
    }
}
