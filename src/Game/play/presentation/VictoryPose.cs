namespace Orvane.Game;

/// <summary>Turns the winner to the camera, which comes close and leaves him at the left, beside the result window.</summary>
public sealed class VictoryPose : KQ_CompBase
{
    private const int VictoryGesture = 1;

    /// <summary>From the hero's feet, seen along the camera's last direction: right, up and ahead.</summary>
    public Vector3 Place = new(0, 1.5f, -4.6f);

    /// <summary>How far the camera then slides to the right.</summary>
    public float Aside = 1.75f;

    /// <summary>Of the approach, and of the slide after it.</summary>
    public float Seconds = 1;

    private static KQ_CharacterCtrl? Winner =>
        (KQ_UIBase.a_vCurrentUI as KQ_UIBaseMMO).OrNone()?.a_vMainChar.OrNone() is { } vChar && !vChar.IsDie() ? vChar : null;

    public IEnumerator Approach()
    {
        if (Winner.OrNone() is not { } vWinner || KQ_UIBaseEx.a_vCurrent3D.OrNone()?.a_vCamera3D.OrNone() is not { } vControl)
            yield break;

        // It keeps its direction: that is the one from which a place is known to be open.
        vControl.Enabled = false;
        var (vCamera, vHero) = (vControl.Owner, vWinner.Owner);
        var (vFrom, qFrom, qHero) = (vCamera.Position, vCamera.Rotation, vHero.Rotation);
        var fBearing = Rotations.Bearing(vCamera.Forward);
        var qAlong = Rotations.FromEuler(new Vector3(0, fBearing, 0));
        for (var fTime = 0f; fTime < 2.2f * Seconds && vCamera.Exists() && vHero.Exists(); fTime += Time.Delta)
        {
            var fNear = Smooth(fTime / Seconds);
            var vPlace = Place + Vector3.UnitX * Aside * Smooth(fTime / Seconds - 1.2f);
            vCamera.Position = Vector3.Lerp(vFrom, vHero.Position + Vector3.Transform(vPlace, qAlong), fNear);
            vCamera.Rotation = Quaternion.Slerp(qFrom, Rotations.FromEuler(new Vector3(5, fBearing, 0)), fNear);
            vHero.Rotation = Quaternion.Slerp(qHero, Rotations.FromEuler(new Vector3(0, fBearing + 165, 0)), Smooth(2 * fTime / Seconds));
            yield return null;
        }
    }

    public IEnumerator Cheer()
    {
        yield return Winner.OrNone()?.Gesture(VictoryGesture);
    }

    private static float Smooth(float fShare) => Math.Clamp(fShare, 0, 1) is var f ? f * f * (3 - 2 * f) : 0;
}
