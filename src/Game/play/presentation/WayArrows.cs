namespace Orvane.Game;

/// <summary>
/// Shows the main character the way to this object. The particle emitters below this object are arrows that run ahead
/// of the hero.
/// </summary>
public sealed class WayArrows : KQ_CompBase
{
    // Distance between the arrows, and their speed in metres per second.
    private const float MetresApart = 1.6f,
        Speed = 4;

    // Arrows fade in and out over these distances: near the hero and the goal, and at the far end of the row.
    private const float FadeNear = 1,
        FadeFar = 5;
    private const float SecondsToAppear = 0.6f;

    // At this distance, the hero has reached the goal, and the arrows disappear.
    private const float ReachedDistance = 2.4f;

    private readonly NavPath m_vPath = new();
    private readonly List<ParticleEmitter> m_vArrows = [];

    // Seconds since the arrows were shown.
    private float m_fSeconds;

    protected override void OnCreate()
    {
        base.OnCreate();
        Owner.FindAll(m_vArrows);
    }

    protected override void OnShown()
    {
        base.OnShown();
        m_fSeconds = 0;
    }

    /// <summary>
    /// Moves all arrows along the way. They fade in at first, and fade out when the hero comes near the goal.
    /// </summary>
    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        m_fSeconds += Time.Delta;
        var fWayLength = UpdateWay();
        var fDistance = DistanceOfFirstArrow(fWayLength);
        var fFadeIn = MathF.Min(m_fSeconds / SecondsToAppear, 1);
        var fFadeAtGoal = Math.Clamp(fWayLength - ReachedDistance, 0, 1);
        foreach (var vArrow in m_vArrows)
        {
            PlaceOnWay(vArrow.Owner, fDistance);
            vArrow.Colour = vArrow.Colour with { A = VisibilityInRow(fDistance, fWayLength) * (fFadeIn * fFadeAtGoal) };
            fDistance += MetresApart;
        }
    }

    /// <summary>Returns how far the first arrow is from the hero.</summary>
    /// <param name="fWayLength">Metres that are left to the goal.</param>
    private float DistanceOfFirstArrow(float fWayLength)
    {
        // The arrows run towards the goal. They do not move with the hero: when the hero goes a metre, the way gets
        // shorter by a metre, and so does the distance to the arrow.
        var fMetresRun = m_fSeconds * Speed;
        return (fWayLength + fMetresRun) % MetresApart;
    }

    /// <summary>
    /// Visibility of an arrow, from 0 to 1. The arrows fade at both ends of their row, and at the goal.
    /// </summary>
    private float VisibilityInRow(float fDistance, float fWayLength)
    {
        var fRowLength = m_vArrows.Count * MetresApart;
        var fFadeNearHero = FadeOver(fDistance, FadeNear);
        var fFadeAtRowEnd = FadeOver(fRowLength - fDistance, FadeFar);
        var fFadeAtWayEnd = FadeOver(fWayLength - fDistance, FadeNear);
        return fFadeNearHero * fFadeAtRowEnd * fFadeAtWayEnd;
    }

    /// <summary>
    /// Visibility of an arrow at a distance from the end of the row: 0 up to half of the fading distance, and then
    /// rising to 1.
    /// </summary>
    private static float FadeOver(float fMetres, float fFadingDistance) =>
        Math.Clamp(fMetres / fFadingDistance - 0.5f, 0, 1);

    private static float LengthOf(ReadOnlySpan<Vector3> vCorners)
    {
        float fLength = 0;
        for (var i = 1; i < vCorners.Length; i++)
            fLength += Vector3.Distance(vCorners[i - 1], vCorners[i]);
        return fLength;
    }

    /// <summary>
    /// Updates the way from the hero to this object. Returns its length, or 0 if there is none or the hero is dead.
    /// </summary>
    private float UpdateWay()
    {
        var hasWay = Stage?.a_vMainChar.OrNull() is { } vHero && !vHero.IsDead() && vHero.CanMoveTo(Owner, m_vPath);
        return hasWay ? LengthOf(m_vPath.Corners) : 0;
    }

    /// <summary>
    /// Puts an arrow on the way, at a certain distance from the hero, and lets it point along the way. Beyond the end
    /// of the way, the arrow is invisible and stays where it is.
    /// </summary>
    private void PlaceOnWay(SceneObject vArrow, float fDistance)
    {
        var vCorners = m_vPath.Corners;
        for (var i = 1; i < vCorners.Length; i++)
        {
            var vSection = vCorners[i] - vCorners[i - 1];
            var fLength = vSection.Length();
            if (fDistance < fLength)
            {
                // Only the corners are surely on the ground. Between them may be stairs or an arched bridge. If there
                // is no ground nearby, vGround is the straight place.
                var vStraightPlace = vCorners[i - 1] + vSection * (fDistance / fLength);
                Navigation.TryFindNearest(vStraightPlace, within: 2, out var vGround);
                vArrow.Position = vGround;
                vArrow.Forward = vSection;
                return;
            }

            fDistance -= fLength;
        }
    }
}
