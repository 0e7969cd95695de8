namespace Orvane.Game;

// The camera moves around giants. A giant between the camera and the hero hides the hero. A long one behind the hero is
// hidden itself, because its head is behind that of the hero. So the camera moves aside until both stand side by side.
// It returns when its usual direction is free.
//
// All angles are in degrees. The angle of a giant is that between the camera's direction and the direction from the
// hero to the giant: 0 if the giant is behind the hero, 180 if it is in front.
public partial class KQ_CameraCtrl
{
    /// <summary>Height in metres from which a unit is a giant.</summary>
    private const float GiantHeight = 2.3f;

    /// <summary>
    /// A giant is long if its radius is more than this share of its height. Then its head reaches to its enemy.
    /// </summary>
    private const float LongGiantRadius = 0.4f;

    /// <summary>Angle from which a giant hides the hero.</summary>
    private const float HidesHeroAngle = 135;

    /// <summary>Angle below which the camera can return to its usual direction.</summary>
    private const float ReturnAngle = 100;

    /// <summary>Angle below which the hero hides the head of a long giant.</summary>
    private const float HiddenByHeroAngle = 18;

    /// <summary>Angle above which the camera can return to its usual direction from a long giant.</summary>
    private const float ReturnFromLongGiantAngle = 32;

    /// <summary>Angle to which the camera moves if a giant hides the hero.</summary>
    private const float SideBySideAngle = 108;

    /// <summary>Angle to which the camera moves if the hero hides the head of a long giant.</summary>
    private const float SlantingAngle = 45;

    /// <summary>Angle up to which the camera leaves its usual direction.</summary>
    private const float LargestTurn = 100;

    /// <summary>
    /// Distance in metres up to which a giant can hide the hero. From further away, the camera sees over it.
    /// </summary>
    private const float HidesHeroDistance = 5;

    /// <summary>Distance in metres from which the camera returns to its usual direction.</summary>
    private const float ReturnDistance = 6.5f;

    /// <summary>Seconds for which the camera waits before it moves, because most giants only pass by.</summary>
    private const float TurnDelay = 0.6f;

    /// <summary>How quickly the camera moves around. A higher rate is quicker.</summary>
    private const float TurnRate = 2;

    // Angles from the usual direction: where the camera moves to, where it is, and where it was when the player last
    // steered.
    private float m_fTurnGoal;
    private float m_fTurn;
    private float m_fTurnForSteering;

    /// <summary>Speed of the turn in degrees per second.</summary>
    private float m_fTurnSpeed;

    /// <summary>Seconds for which the camera has been in a bad place.</summary>
    private float m_fBadPlaceTime;

    private bool m_bSteered;

    private enum Move
    {
        None,
        BackToUsualPlace,

        /// <summary>To where hero and giant stand side by side, because the giant hides the hero.</summary>
        BesideGiant,

        /// <summary>To where the camera sees the head of a long giant behind the hero.</summary>
        PastHero,
    }

    /// <summary>
    /// Tells the camera in each frame whether the player holds a direction. While they do, the camera stays where it
    /// is, because otherwise the hero would turn with it.
    /// </summary>
    public void Steer(bool bHeld)
    {
        m_bSteered = bHeld;
        if (bHeld)
            m_fTurnForSteering = m_fTurn;
    }

    private static float AngleBetween(float fFirst, float fSecond) =>
        MathF.Abs(MathF.IEEERemainder(fFirst - fSecond, 360));

    /// <summary>Returns true if a giant's head reaches so far ahead that the hero could hide it.</summary>
    private static bool IsLong(KQ_UnitBase vGiant) => vGiant.a_fRadius > vGiant.a_fHeight * LongGiantRadius;

    private static Vector3 GetHorizontalWay(KQ_UnitBase vFrom, KQ_UnitBase vTo) =>
        (vTo.Owner.Position - vFrom.Owner.Position) with
        {
            Y = 0,
        };

    /// <summary>
    /// Moves the camera around the hero if a giant hides the hero, or if the hero hides the head of a long giant. Runs
    /// in every frame.
    /// </summary>
    private void TurnAroundGiant(KQ_UnitBase vHero)
    {
        var vGiant = FindNearGiant(vHero);

        // Seen from the usual direction of the camera, a giant at 0 degrees is behind the hero, and at 180 in front.
        var fGiantAngle = vGiant != null ? Rotations.Bearing(GetHorizontalWay(vHero, vGiant)) - m_fDIR : 0;

        // The camera waits for a moment before it moves, because most giants only pass by.
        var eMove = FindMove(vGiant, fGiantAngle);
        m_fBadPlaceTime = eMove == Move.None ? 0 : m_fBadPlaceTime + Time.Delta;
        if (m_fBadPlaceTime > TurnDelay)
        {
            m_fBadPlaceTime = 0;
            m_fTurnGoal = eMove switch
            {
                // The giant hides the hero.
                Move.BesideGiant => FindTurn(vHero, fGiantAngle, SideBySideAngle),

                // The hero hides the head of a long giant.
                Move.PastHero => FindTurn(vHero, fGiantAngle, SlantingAngle),

                // The usual direction is good again.
                _ => 0,
            };
        }

        UpdateTurn();
    }

    /// <summary>Returns where the camera should move so that hero and giant don't hide each other.</summary>
    private Move FindMove(KQ_UnitBase? vGiant, float fGiantAngle)
    {
        var isGoalUsualPlace = m_fTurnGoal == 0;
        if (vGiant == null || IsUsualPlaceGood(vGiant, fGiantAngle))
            return isGoalUsualPlace ? Move.None : Move.BackToUsualPlace;

        // The same angle, but seen after the turn by m_fTurnGoal: 180 if the giant is in front of the hero, and 0 if it
        // is behind.
        var fAngleFromHere = AngleBetween(fGiantAngle, m_fTurnGoal);
        if (fAngleFromHere > HidesHeroAngle)
            return Move.BesideGiant;

        var isHeadHidden = IsLong(vGiant) && fAngleFromHere < HiddenByHeroAngle;
        return isHeadHidden ? Move.PastHero : Move.None;
    }

    /// <summary>
    /// Returns the opponent or boss if it is a giant and so near that it can hide the hero, otherwise null.
    /// </summary>
    private KQ_UnitBase? FindNearGiant(KQ_UnitBase vHero)
    {
        var vEnemy = MainEnemy.OrNull();
        if (m_eCamTYPE != KQ_CamTYPE.free || vEnemy == null || vEnemy.a_fHeight <= GiantHeight)
            return null;

        var fLargestDistance = m_fTurnGoal == 0 ? HidesHeroDistance : ReturnDistance;
        return GetHorizontalWay(vHero, vEnemy).Length() < fLargestDistance ? vEnemy : null;
    }

    /// <summary>Returns true if the camera would show both the hero and the giant from its usual direction.</summary>
    private static bool IsUsualPlaceGood(KQ_UnitBase vGiant, float fGiantAngle)
    {
        var fUsualAngle = AngleBetween(fGiantAngle, 0);
        return fUsualAngle < ReturnAngle && (!IsLong(vGiant) || fUsualAngle > ReturnFromLongGiantAngle);
    }

    /// <summary>Moves the camera smoothly towards its goal, except while the player steers.</summary>
    private void UpdateTurn()
    {
        var fAcceleration = TurnRate * (TurnRate * (m_fTurnGoal - m_fTurn) - 2 * m_fTurnSpeed);
        m_fTurnSpeed += fAcceleration * Time.Delta;
        if (m_bSteered)
            m_fTurnSpeed = 0;

        m_fTurn += m_fTurnSpeed * Time.Delta;
    }

    /// <summary>
    /// Returns by how many degrees the camera must turn to see a giant at the wanted angle beside the hero. It can turn
    /// to either side, and takes the one that is nearer to where it is now, unless scenery is in the way.
    /// </summary>
    private float FindTurn(KQ_UnitBase vHero, float fGiantAngle, float fWantedAngle)
    {
        // IEEERemainder brings the turns into the range from -180 to 180.
        var fTurnWithGiantRight = MathF.IEEERemainder(fGiantAngle - fWantedAngle, 360);
        var fTurnWithGiantLeft = MathF.IEEERemainder(fGiantAngle + fWantedAngle, 360);
        var isRightNearer = AngleBetween(fTurnWithGiantRight, m_fTurn) <= AngleBetween(fTurnWithGiantLeft, m_fTurn);
        var fNearTurn = isRightNearer ? fTurnWithGiantRight : fTurnWithGiantLeft;
        var fFarTurn = isRightNearer ? fTurnWithGiantLeft : fTurnWithGiantRight;
        if (IsTurnFree(vHero, fNearTurn))
            return fNearTurn;

        // If both sides are blocked, the camera keeps its present goal.
        return IsTurnFree(vHero, fFarTurn) ? fFarTurn : m_fTurnGoal;
    }

    /// <summary>
    /// Returns true if a turn is not too large, and no scenery is between the hero and the camera there.
    /// </summary>
    private bool IsTurnFree(KQ_UnitBase vHero, float fTurn)
    {
        var vHeroPoint = vHero.a_vCamTarget;
        var vRotation = Rotations.FromEuler(new Vector3(m_fBasePitch + m_vROT.X, m_fDIR + fTurn, 0));
        var vCameraPoint = vHeroPoint - Vector3.Transform(Vector3.UnitZ * m_fDistance, vRotation);
        return MathF.Abs(fTurn) < LargestTurn && Scenery.HasLineOfSight(vHeroPoint, vCameraPoint);
    }
}
