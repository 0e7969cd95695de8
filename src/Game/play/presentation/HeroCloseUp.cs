namespace Orvane.Game;

/// <summary>Brings the camera close to the main character and then leaves him at the left, beside the result window.</summary>
public sealed class HeroCloseUp : KQ_CompBase
{
    private const int VictoryGesture = 1;
    private const float FacingCamera = 165;
    private const float FollowRate = 5;

    /// <summary>From the hero's feet, seen along the camera's last direction: right, up and ahead.</summary>
    public Vector3 Place = new(0, 1.5f, -4.6f);

    /// <summary>Degrees that the camera looks down from there.</summary>
    public float Pitch = 5;

    /// <summary>How far it then slides to the right.</summary>
    public float Aside = 1.75f;

    /// <summary>Of the approach, and of the slide.</summary>
    public float Seconds = 1;

    /// <summary>Seconds from the start of the approach to that of the slide.</summary>
    public float SlideDelay = 1.2f;

    private static KQ_CharacterCtrl? Hero => (KQ_UIBase.a_vCurrentUI as KQ_UIBaseMMO).OrNone()?.a_vMainChar.OrNone();

    private static KQ_CameraCtrl? Control => KQ_UIBaseEx.a_vCurrent3D.OrNone()?.a_vCamera3D.OrNone();

    /// <summary>The winner turns to the camera, which stays with him.</summary>
    public IEnumerator ShowWinner()
    {
        if (Hero.OrNone() is not { } vHero || vHero.IsDie())
            yield break;

        if (Control.OrNone() is { } vControl)
            (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNone()?.LineUpParty(vHero.Owner.Position, Rotations.Bearing(vControl.Owner.Forward));

        yield return Approach(vHero);

        // His words would hang over the window of the result.
        vHero.a_vSpeechBubbleCtrl?.SetSpeechNPC(null);
    }

    /// <summary>
    /// The camera goes back to following him when he has been revived. With one who has lost without falling it stays.
    /// </summary>
    public IEnumerator ShowFallen()
    {
        if (Hero.OrNone() is not { } vHero)
            yield break;

        var bStands = !vHero.IsDie();
        yield return Approach(vHero);
        if (bStands)
            yield break;

        Control.OrNone()?.SetWarpTIME();
        Control.OrNone()?.Hold(false);
        Control.OrNone()?.Owner.Get<Camera>().OrNone()?.SeesThroughFigures = false;
    }

    public IEnumerator Cheer()
    {
        yield return Hero.OrNone()?.Gesture(VictoryGesture);
    }

    private static float Smooth(float fShare)
    {
        fShare = Math.Clamp(fShare, 0, 1);
        return fShare * fShare * (3 - 2 * fShare);
    }

    // The camera keeps its direction: that is the one from which a place is known to be open.
    // It stays with a fallen hero until he rises, since a giant may still hold him or throw him away.
    private IEnumerator Approach(KQ_CharacterCtrl vChar)
    {
        if (Control.OrNone() is not { } vControl)
            yield break;

        vControl.Hold(true);
        var (vCamera, vHero, bFallen) = (vControl.Owner, vChar.Owner, vChar.IsDie());

        // Those who have struck him down crowd round him.
        vCamera.Get<Camera>().OrNone()?.SeesThroughFigures = bFallen;
        var (vFrom, vQFrom, vQHero) = (vCamera.Position, vCamera.Rotation, vHero.Rotation);
        var (fBearing, vFeet) = (Rotations.Bearing(vCamera.Forward), vHero.Position);
        for (var fTime = 0f; (bFallen || fTime < SlideDelay + Seconds) && vChar.Exists() && vChar.IsDie() == bFallen; fTime += Time.Delta)
        {
            vFeet = Vector3.Lerp(vFeet, vHero.Position, 1 - MathF.Exp(-FollowRate * Time.Delta));
            var fNear = Smooth(fTime / Seconds);
            var vPlace = Place + Vector3.UnitX * Aside * Smooth((fTime - SlideDelay) / Seconds);
            vCamera.Position = Vector3.Lerp(vFrom, vFeet + Vector3.Transform(vPlace, Turned(0, 0)), fNear);
            vCamera.Rotation = Quaternion.Slerp(vQFrom, Turned(Pitch, 0), fNear);
            if (!bFallen)
            {
                // The stick holds him to its last direction, so it has to turn with him.
                vHero.Rotation = Quaternion.Slerp(vQHero, Turned(0, FacingCamera), Smooth(2 * fTime / Seconds));
                vChar.a_vNetstick.ResetDIR(vHero.Rotation, vHero.Position);
            }

            yield return null;
        }

        Quaternion Turned(float fPitch, float fYaw) => Rotations.FromEuler(new Vector3(fPitch, fBearing + fYaw, 0));
    }
}
