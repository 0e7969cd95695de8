namespace Orvane.Game;

/// <summary>
/// Brings the camera close to the main character and then leaves him at the left, beside the result window.
/// </summary>
public sealed class HeroCloseUp : KQ_CompBase
{
    private const int VictoryGesture = 1;
    private const float FacingCamera = 165;
    private const float FollowRate = 5;

    // From the brighter one on no lamp is lit, and up to the dimmer one all of it.
    private const float BrightSun = 0.75f,
        DimSun = 0.55f,
        LampIntensity = 1.3f;

    // The directions that it tries, in degrees apart.
    private const float Turn = 30;

    // To either side of the line from the camera to the hero.
    private const float ChiefsRoom = 3;

    // Of one who lies: the share of the way from his feet to his chest, his height beside that of one who stands, and
    // half his length.
    private const float Waist = 0.7f,
        Flat = 0.4f,
        HalfLength = 1.2f;

    // As seen by the camera, from the winner's feet.
    private static readonly Vector3 m_vLampPlace = new(-1.6f, 2.8f, -3);

    private static readonly Vector3[] m_vSpots =
    [
        new(-1.2f, 0.3f, 0),
        new(-1.2f, 1.8f, 0),
        new(0, 0.3f, 0),
        new(0, 1.8f, 0),
        new(1.2f, 1, 0),
    ];

    /// <summary>From the hero's feet, seen along the camera's direction: right, up and ahead.</summary>
    public Vector3 Place = new(0, 1.5f, -4.6f);

    /// <summary>Added until the slide begins, while the winners hold up their weapons.</summary>
    public Vector3 StepBack;

    /// <summary>Falls on the winners where the sun does not. It starts dark.</summary>
    public PointLight? Lamp;

    /// <summary>Degrees that the camera looks down from there.</summary>
    public float Pitch = 5;

    /// <summary>
    /// Both in place of these once somebody stands before a fallen hero, to look at him over all heads.
    /// </summary>
    public Vector3 HighPlace = new(0, 5.2f, -2.9f);

    public float HighPitch = 58;

    /// <summary>How far it then slides to the right.</summary>
    public float Aside = 1.75f;

    /// <summary>Of the approach, and of the slide.</summary>
    public float Seconds = 1;

    /// <summary>Seconds from the start of the approach to that of the slide.</summary>
    public float SlideDelay = 1.2f;

    private static KQ_CharacterCtrl? Hero => (KQ_UIBase.a_vCurrentUI as KQ_UIBaseMMO).OrNull()?.a_vMainChar.OrNull();

    private static KQ_CameraCtrl? Control => KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_vCamera3D.OrNull();

    private static float Bearing => Rotations.Bearing(Control.OrNull()?.Owner.Forward ?? Vector3.UnitZ);

    /// <summary>The winner turns to the camera, which stays with him.</summary>
    public IEnumerator ShowWinner()
    {
        if (Hero.OrNull() is not { } vHero || vHero.IsDie())
            yield break;

        KQ_UIBase.CurrentMode.OnWinnerShown();
        var fTurn = FindTurn(vHero);
        (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.LineUpParty(vHero.Owner.Position, Bearing + fTurn);
        yield return Approach(vHero, fTurn);

        // His words would hang over the window of the result.
        vHero.a_vSpeechBubbleCtrl?.SetSpeechNPC(null);
    }

    /// <summary>
    /// The camera goes back to following him when he has been revived. With one who has lost without falling it stays.
    /// </summary>
    public IEnumerator ShowFallen()
    {
        if (Hero.OrNull() is not { } vHero)
            yield break;

        var bStands = !vHero.IsDie();
        yield return Approach(vHero, FindTurn(vHero));
        if (bStands)
            yield break;

        Control.OrNull()?.SetWarpTIME();
        Control.OrNull()?.Hold(false);
        Control.OrNull()?.Owner.Get<Camera>().OrNull()?.SeesThroughFigures = false;
    }

    public IEnumerator Cheer()
    {
        Spectators.Cheer(CheerReason.Victory);
        yield return Hero.OrNull()?.Gesture(VictoryGesture);
    }

    private static float Smooth(float fShare)
    {
        fShare = Math.Clamp(fShare, 0, 1);
        return fShare * fShare * (3 - 2 * fShare);
    }

    private static Vector3 MiddleOf(KQ_CharacterCtrl vChar)
    {
        var vFeet = vChar.Owner.Position;
        return vChar.IsDie() ? Vector3.Lerp(vFeet, vChar.GetHitPoint() with { Y = vFeet.Y }, Waist) : vFeet;
    }

    /// <summary>Degrees away from where the fight was seen: no more than it takes to find an open direction.</summary>
    private float FindTurn(KQ_CharacterCtrl vChar) =>
        Scenery.Clearest(
            Enumerable.Range(0, (int)(360 / Turn)).Select(iStep => (iStep + 1) / 2 * (iStep % 2 == 0 ? -Turn : Turn)),
            fTurn => CountHidden(vChar, Rotations.FromEuler(new Vector3(0, Bearing + fTurn, 0)))
        );

    /// <summary>
    /// How much of the hero and of what is beside him stands behind something, from both ends of its way aside.
    /// </summary>
    private int CountHidden(KQ_CharacterCtrl vChar, Quaternion vTurn)
    {
        var (vMiddle, fHeight) = (MiddleOf(vChar), vChar.IsDie() ? Flat : 1);
        Vector3 At(Vector3 vPlace) => vMiddle + Vector3.Transform(vPlace, vTurn);
        Vector3 Seen(Vector3 vSpot) => Vector3.Transform(vSpot - vMiddle, Quaternion.Conjugate(vTurn));

        // A chief who has fallen is no scenery, and as large.
        var vChief = Control.OrNull()?.a_vGaugeTarget.OrNull()?.GetHitPoint() ?? vMiddle;
        var vWay = Seen(vChief);
        var iHidden = vWay.Z < -0.5f && MathF.Abs(vWay.X) < ChiefsRoom ? 1 : 0;
        foreach (var vWhole in m_vSpots)
        {
            var vSpot = vWhole with { Y = vWhole.Y * fHeight };
            iHidden += Scenery.HasLineOfSight(At(vSpot), At(Place + StepBack)) ? 0 : 1;
            iHidden += Scenery.HasLineOfSight(At(vSpot), At(Place + Vector3.UnitX * Aside)) ? 0 : 1;
        }

        return iHidden + CountBefore(vChar, vMiddle, vTurn);
    }

    /// <summary>Those who stand before one who lies. He is seen through them, and would seem to lie on them.</summary>
    private int CountBefore(KQ_CharacterCtrl vChar, Vector3 vMiddle, Quaternion vTurn)
    {
        var iCount = 0;
        if (!vChar.IsDie() || KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vStage)
            return 0;

        foreach (var vUnit in vStage.a_dicUNIT.Values)
        {
            if (
                vUnit is KQ_AnimatableUnit
                && vUnit != vChar
                && !vUnit.IsDead()
                && IsBefore(
                    Vector3.Transform(vUnit.Owner.Position - vMiddle, Quaternion.Conjugate(vTurn)),
                    vUnit.a_fRadius
                )
            )
            {
                iCount++;
            }
        }

        return iCount;
    }

    /// <summary>
    /// Whether one who is there stands between one who lies and the camera, once that has gone aside.
    /// </summary>
    private bool IsBefore(Vector3 vSpot, float fRadius)
    {
        var fShare = vSpot.Z / Place.Z;
        return fShare is > 0 and < 1 && MathF.Abs(vSpot.X - Aside * fShare) < HalfLength * (1 - fShare) + fRadius;
    }

    private void Shine(Vector3 vPlace, float fShare)
    {
        if (Lamp.OrNull() is not { } vLamp)
            return;

        var fSun = ComponentRegistry<Atmosphere>.Shown is [.., var vAir] ? vAir.SunStrength : 1;
        vLamp.Owner.Position = vPlace;
        vLamp.Intensity = LampIntensity * Math.Clamp((BrightSun - fSun) / (BrightSun - DimSun), 0, 1) * fShare;
    }

    // It stays with a fallen hero until he rises, since a giant may still hold him or throw him away.
    private IEnumerator Approach(KQ_CharacterCtrl vChar, float fTurn)
    {
        if (Control.OrNull() is not { } vControl)
            yield break;

        vControl.Hold(true);
        var (vCamera, vHero, bFallen) = (vControl.Owner, vChar.Owner, vChar.IsDie());

        // Those who have struck him down crowd round him.
        vCamera.Get<Camera>().OrNull()?.SeesThroughFigures = bFallen;
        var (fBearing, fPitch) = (Bearing, float.RadiansToDegrees(-MathF.Asin(vCamera.Forward.Y)));
        var (vQHero, vMiddle) = (vHero.Rotation, MiddleOf(vChar));
        var vFrom = Vector3.Transform(vCamera.Position - vMiddle, Quaternion.Conjugate(Turned(0, 0)));
        var fRise = 0f;
        for (
            var fTime = 0f;
            (bFallen || fTime < SlideDelay + Seconds) && vChar.Exists() && vChar.IsDie() == bFallen;
            fTime += Time.Delta
        )
        {
            vMiddle = Vector3.Lerp(vMiddle, MiddleOf(vChar), 1 - MathF.Exp(-FollowRate * Time.Delta));
            var fNear = Smooth(fTime / Seconds);
            if (fRise > 0 || CountBefore(vChar, vMiddle, Turned(0, fTurn)) > 0)
                fRise += Time.Delta / Seconds;

            var fHigh = Smooth(fRise);
            var vPlace =
                Vector3.Lerp(Place, HighPlace, fHigh)
                + Vector3.Lerp(StepBack, Vector3.UnitX * Aside, Smooth((fTime - SlideDelay) / Seconds));
            vCamera.Position =
                vMiddle + Vector3.Transform(Vector3.Lerp(vFrom, vPlace, fNear), Turned(0, fTurn * fNear));
            vCamera.Rotation = Turned(float.Lerp(fPitch, float.Lerp(Pitch, HighPitch, fHigh), fNear), fTurn * fNear);
            if (!bFallen)
            {
                // The stick holds him to its last direction, so it has to turn with him.
                vHero.Rotation = Quaternion.Slerp(vQHero, Turned(0, fTurn + FacingCamera), Smooth(2 * fTime / Seconds));
                vChar.a_vNetstick.ResetDIR(vHero.Rotation, vHero.Position);
                Shine(vMiddle + Vector3.Transform(m_vLampPlace, Turned(0, fTurn)), fNear);
            }

            yield return null;
        }

        Quaternion Turned(float fPitch, float fYaw) => Rotations.FromEuler(new Vector3(fPitch, fBearing + fYaw, 0));
    }
}
