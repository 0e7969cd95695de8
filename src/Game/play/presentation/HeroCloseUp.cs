namespace Orvane.Game;

/// <summary>
/// Moves the camera close to the main character at the end of a fight, and then aside, so that the hero stands on the
/// left of the result window.
/// </summary>
public sealed class HeroCloseUp : KQ_CompBase
{
    private const int VictoryGesture = 1;

    // Degrees between the direction of the camera and that of the winner, who looks almost into the camera.
    private const float FacingCamera = 165;

    // How fast the camera follows a hero who is moved during the close-up.
    private const float FollowRate = 5;

    // The lamp is off if the sun is at least as strong as BrightSun, and fully on if it is weaker than DimSun.
    private const float BrightSun = 0.75f,
        DimSun = 0.55f,
        LampIntensity = 1.3f;

    // Degrees between the directions from which the hero could be shown.
    private const float DegreesBetweenViews = 30;

    // A boss hides the hero if they are this close to the line between camera and hero.
    private const float BossRadius = 3;

    // Measures of a dead hero, who lies on the ground: where the middle of the body is, as a share of the way from the
    // feet to the chest, the height compared with a standing hero, and half the length in metres.
    private const float LyingMiddle = 0.7f,
        LyingHeight = 0.4f,
        HalfLyingLength = 1.2f;

    // Place of the lamp, seen from the winner's feet in the direction of the camera.
    private static readonly Vector3 m_vLampPlace = new(-1.6f, 2.8f, -3);

    // Points on and beside a standing hero that should be visible.
    private static readonly Vector3[] m_vVisiblePoints =
    [
        new(-1.2f, 0.3f, 0),
        new(-1.2f, 1.8f, 0),
        new(0, 0.3f, 0),
        new(0, 1.8f, 0),
        new(1.2f, 1, 0),
    ];

    /// <summary>
    /// Place of the camera, seen from the hero's feet in the direction of the camera: right, up and forward.
    /// </summary>
    public Vector3 Place = new(0, 1.5f, -4.6f);

    /// <summary>Added to the place until the camera moves aside, because winners lift their weapons.</summary>
    public Vector3 StepBack;

    /// <summary>Light on the winner in dark places. Off at the start.</summary>
    public PointLight? Lamp;

    /// <summary>Degrees by which the camera looks down.</summary>
    public float Pitch = 5;

    /// <summary>Used instead of the place if units stand in front of a dead hero, to look over their heads.</summary>
    public Vector3 HighPlace = new(0, 5.2f, -2.9f);

    /// <summary>Degrees by which the camera looks down from the high place.</summary>
    public float HighPitch = 58;

    /// <summary>Metres by which the camera moves to the right at the end.</summary>
    public float Aside = 1.75f;

    /// <summary>Duration of the approach, and of the move aside.</summary>
    public float Seconds = 1;

    /// <summary>Seconds between the start of the approach and the start of the move aside.</summary>
    public float SlideDelay = 1.2f;

    private static KQ_CharacterCtrl? Hero => (KQ_UIBase.a_vCurrentUI as KQ_UIBaseMMO).OrNull()?.a_vMainChar.OrNull();

    private static KQ_CameraCtrl? CameraCtrl => KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_vCamera3D.OrNull();

    /// <summary>Direction in which the camera looks, in degrees.</summary>
    private static float Bearing => Rotations.Bearing(CameraCtrl.OrNull()?.Owner.Forward ?? Vector3.UnitZ);

    /// <summary>Shows the winner, with their companions behind them. The camera stays there.</summary>
    public IEnumerator ShowWinner()
    {
        if (Hero.OrNull() is not { } vHero || vHero.IsDie())
            yield break;

        KQ_UIBase.CurrentMode.OnWinnerShown();

        // Degrees by which the camera turns around the hero, so that nothing is in the way.
        var fTurn = FindTurn(vHero);
        (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.LineUpParty(vHero.Owner.Position, Bearing + fTurn);
        yield return Approach(vHero, fTurn);

        // The speech bubble would cover the result window.
        vHero.a_vSpeechBubbleCtrl?.SetSpeechNPC(strSpeeshKEY: null);
    }

    /// <summary>Shows a hero who has lost. If they are dead, the close-up ends with their revival.</summary>
    public IEnumerator ShowLoser()
    {
        if (Hero.OrNull() is not { } vHero)
            yield break;

        var isAlive = !vHero.IsDie();

        // With a dead hero, this takes until their revival.
        yield return Approach(vHero, FindTurn(vHero));
        if (!isAlive)
            ReleaseCamera();
    }

    /// <summary>Lets the camera move smoothly back to its usual place, and follow the hero again.</summary>
    private void ReleaseCamera()
    {
        if (CameraCtrl.OrNull() is not { } vControl)
            return;

        vControl.SetWarpTIME();
        vControl.Hold(false);
        vControl.Owner.Get<Camera>().OrNull()?.SeesThroughFigures = false;
    }

    /// <summary>Lets the winner and the spectators cheer.</summary>
    public IEnumerator Cheer()
    {
        Spectators.Cheer(CheerReason.Victory);
        yield return Hero.OrNull()?.Gesture(VictoryGesture);
    }

    /// <summary>Makes a movement from 0 to 1 begin and end slowly.</summary>
    private static float Smooth(float fShare)
    {
        fShare = Math.Clamp(fShare, 0, 1);
        return fShare * fShare * (3 - 2 * fShare);
    }

    /// <summary>Point on the ground below the middle of the hero's body.</summary>
    private static Vector3 MiddleOf(KQ_CharacterCtrl vChar)
    {
        var vFeet = vChar.Owner.Position;
        if (!vChar.IsDie())
            return vFeet;

        var vBelowChest = vChar.GetHitPoint() with { Y = vFeet.Y };
        return Vector3.Lerp(vFeet, vBelowChest, LyingMiddle);
    }

    /// <summary>
    /// Returns by how many degrees the camera has to turn around the hero to see them best. Small turns are preferred,
    /// so that the player still knows where they are.
    /// </summary>
    private float FindTurn(KQ_CharacterCtrl vChar)
    {
        var iViewCount = (int)(360 / DegreesBetweenViews);
        var vTurns = Enumerable.Range(0, iViewCount).Select(TurnOfView);
        return Scenery.Clearest(vTurns, fTurn =>
            CountObstacles(vChar, Rotations.FromEuler(new Vector3(0, Bearing + fTurn, 0)))
        );

        // 0, 30, -30, 60, -60 and so on.
        static float TurnOfView(int iView)
        {
            var iStep = (iView + 1) / 2;
            return iStep * (iView % 2 == 0 ? -DegreesBetweenViews : DegreesBetweenViews);
        }
    }

    /// <summary>
    /// Counts what would hide the hero if the camera looked from a certain direction: scenery, a boss, and units in
    /// front of a dead hero.
    /// </summary>
    /// <param name="vTurn">Rotation of the camera.</param>
    private int CountObstacles(KQ_CharacterCtrl vChar, Quaternion vTurn)
    {
        // At first the camera is a step back, because winners lift their weapons. At the end it is to the right
        // instead, so that the result window has room.
        var vFirstPlace = Place + StepBack;
        var vFinalPlace = Place + Vector3.UnitX * Aside;

        var vMiddle = MiddleOf(vChar);
        var iBosses = IsBossInFront(vMiddle, vTurn) ? 1 : 0;
        return iBosses
            + CountHiddenPoints(vChar, vFirstPlace, vTurn)
            + CountHiddenPoints(vChar, vFinalPlace, vTurn)
            + CountUnitsInFront(vChar, vMiddle, vTurn);
    }

    /// <summary>Counts the points on and beside the hero that scenery hides from the camera.</summary>
    /// <param name="vPlace">Place of the camera, counted from the hero: right, up and forward.</param>
    /// <param name="vTurn">Rotation of the camera.</param>
    private static int CountHiddenPoints(KQ_CharacterCtrl vChar, Vector3 vPlace, Quaternion vTurn)
    {
        var vMiddle = MiddleOf(vChar);
        var vCamera = FromHero(vPlace);
        var iHidden = 0;

        // The points are those of a standing hero. A dead hero lies on the ground, so the points are lower.
        var fHeightFactor = vChar.IsDie() ? LyingHeight : 1;
        foreach (var vPoint in m_vVisiblePoints)
        {
            var vLoweredPoint = vPoint with { Y = vPoint.Y * fHeightFactor };
            if (!Scenery.HasLineOfSight(FromHero(vLoweredPoint), vCamera))
                iHidden++;
        }

        return iHidden;

        // Turns an offset from the hero into a place in the stage.
        Vector3 FromHero(Vector3 vOffset) => vMiddle + Vector3.Transform(vOffset, vTurn);
    }

    /// <summary>
    /// True if the boss is between the hero and the camera. A dead boss is as large as scenery, but isn't part of it.
    /// </summary>
    private bool IsBossInFront(Vector3 vMiddle, Quaternion vTurn)
    {
        if ((KQ_UIBase.a_vCurrentUI as KQ_UIBaseMMO).OrNull()?.Bosses().FirstOrDefault() is not { } vBoss)
            return false;

        // In the direction of the camera, X is to the right, and a negative Z is towards the camera.
        var vSeenPlace = Vector3.Transform(vBoss.GetHitPoint() - vMiddle, Quaternion.Conjugate(vTurn));
        return vSeenPlace.Z < -0.5f && MathF.Abs(vSeenPlace.X) < BossRadius;
    }

    /// <summary>
    /// Counts the units between the camera and a dead hero. They would not hide the hero, because the camera sees
    /// through them, but the hero would seem to lie on top of them. Returns 0 for a hero who is alive.
    /// </summary>
    /// <param name="vMiddle">Place of the hero.</param>
    /// <param name="vTurn">Rotation of the camera.</param>
    private int CountUnitsInFront(KQ_CharacterCtrl vChar, Vector3 vMiddle, Quaternion vTurn)
    {
        if (!vChar.IsDie() || KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vStage)
            return 0;

        var iCount = 0;
        foreach (var vUnit in vStage.a_dicUNIT.Values)
        {
            // The hero has no health, but may not have fallen yet.
            var isHero = vUnit == vChar;
            var isStandingFigure = vUnit is KQ_AnimatableUnit && !vUnit.IsDead();
            if (isStandingFigure && !isHero && IsInFront(PlaceSeenByCamera(vUnit), vUnit.a_fRadius))
                iCount++;
        }

        return iCount;

        // Offset of a unit from the hero, as the camera sees it: right, up and forward.
        Vector3 PlaceSeenByCamera(KQ_UnitBase vUnit) =>
            Vector3.Transform(vUnit.Owner.Position - vMiddle, Quaternion.Conjugate(vTurn));
    }

    /// <summary>True if a unit is between a dead hero and the camera, after the camera has moved aside.</summary>
    /// <param name="vSeenPlace">Place of the unit, seen from the hero in the direction of the camera.</param>
    private bool IsInFront(Vector3 vSeenPlace, float fRadius)
    {
        // 0 at the hero, 1 at the camera.
        var fShareOfWay = vSeenPlace.Z / Place.Z;
        if (fShareOfWay is <= 0 or >= 1)
            return false;

        // The picture of the hero gets narrower towards the camera.
        var fDistanceToLine = MathF.Abs(vSeenPlace.X - Aside * fShareOfWay);
        return fDistanceToLine < HalfLyingLength * (1 - fShareOfWay) + fRadius;
    }

    /// <summary>Puts the lamp beside the winner, and lights it as far as the place is dark.</summary>
    /// <param name="fShare">How far the approach has come, from 0 to 1.</param>
    private void UpdateLamp(Vector3 vPlace, float fShare)
    {
        if (Lamp.OrNull() is not { } vLamp)
            return;

        var fSun = ComponentRegistry<Atmosphere>.Shown is [.., var vAtmosphere] ? vAtmosphere.SunStrength : 1;
        var fDarkness = Math.Clamp((BrightSun - fSun) / (BrightSun - DimSun), 0, 1);
        vLamp.Owner.Position = vPlace;
        vLamp.Intensity = LampIntensity * fDarkness * fShare;
    }

    /// <summary>
    /// Moves the camera to the hero and then aside. Ends after that, but with a dead hero only when they are revived,
    /// because a giant may still hold them or throw them away.
    /// </summary>
    /// <param name="fTurn">Degrees by which the camera turns around the hero.</param>
    private IEnumerator Approach(KQ_CharacterCtrl vChar, float fTurn)
    {
        if (CameraCtrl.OrNull() is not { } vControl)
            yield break;

        vControl.Hold(true);
        var vCamera = vControl.Owner;
        var vHero = vChar.Owner;
        var isDead = vChar.IsDie();

        // The enemies who have killed the hero stand around them.
        vCamera.Get<Camera>().OrNull()?.SeesThroughFigures = isDead;

        var fStartBearing = Bearing;
        var fStartPitch = float.RadiansToDegrees(-MathF.Asin(vCamera.Forward.Y));
        var vStartRotation = vHero.Rotation;
        var vMiddle = MiddleOf(vChar);
        var vStartPlace = Vector3.Transform(vCamera.Position - vMiddle, Quaternion.Conjugate(RotationOf(0, 0)));

        var fSecondsRaised = 0f;
        var fTime = 0f;
        while (vChar.Exists() && vChar.IsDie() == isDead)
        {
            var isFinished = fTime >= SlideDelay + Seconds;
            if (isFinished && !isDead)
                break;

            vMiddle = Vector3.Lerp(vMiddle, MiddleOf(vChar), 1 - MathF.Exp(-FollowRate * Time.Delta));
            var fNear = Smooth(fTime / Seconds);
            var fAside = Smooth((fTime - SlideDelay) / Seconds);

            // Once somebody stands in front of a dead hero, the camera rises and stays up.
            if (fSecondsRaised > 0 || CountUnitsInFront(vChar, vMiddle, RotationOf(0, fTurn)) > 0)
                fSecondsRaised += Time.Delta / Seconds;

            var fRaised = Smooth(fSecondsRaised);
            var vEndPlace =
                Vector3.Lerp(Place, HighPlace, fRaised) + Vector3.Lerp(StepBack, Vector3.UnitX * Aside, fAside);
            var fEndPitch = float.Lerp(Pitch, HighPitch, fRaised);
            vCamera.Position =
                vMiddle + Vector3.Transform(Vector3.Lerp(vStartPlace, vEndPlace, fNear), RotationOf(0, fTurn * fNear));
            vCamera.Rotation = RotationOf(float.Lerp(fStartPitch, fEndPitch, fNear), fTurn * fNear);

            if (!isDead)
            {
                var vEndRotation = RotationOf(0, fTurn + FacingCamera);
                vHero.Rotation = Quaternion.Slerp(vStartRotation, vEndRotation, Smooth(2 * fTime / Seconds));

                // Otherwise the joystick would turn the hero back to its last direction.
                vChar.a_vNetstick.ResetDIR(vHero.Rotation, vHero.Position);
                UpdateLamp(vMiddle + Vector3.Transform(m_vLampPlace, RotationOf(0, fTurn)), fNear);
            }

            yield return null;
            fTime += Time.Delta;
        }

        // Rotation that differs from the first one of the camera by some degrees.
        Quaternion RotationOf(float fPitch, float fYaw) =>
            Rotations.FromEuler(new Vector3(fPitch, fStartBearing + fYaw, 0));
    }
}
