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
    /// Moves all arrows along the way. They fade in and out at both ends of their row, and near the goal.
    /// </summary>
    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        m_fSeconds += Time.Delta;
        var fWayLength = FindWay() ? LengthOf(m_vPath.Corners) : 0;

        // Distance of the next arrow from the hero. It grows while the arrows run towards the goal. It also depends on
        // the way that is left: otherwise, the arrows would move over the ground together with the hero.
        var fMetresRun = m_fSeconds * Speed;
        var fDistance = (fWayLength + fMetresRun) % MetresApart;

        var fFadeIn = MathF.Min(m_fSeconds / SecondsToAppear, 1);
        var fFadeAtGoal = Math.Clamp(fWayLength - ReachedDistance, 0, 1);
        var fRowLength = m_vArrows.Count * MetresApart;
        foreach (var vArrow in m_vArrows)
        {
            PlaceOnWay(vArrow.Owner, fDistance);
            var fFadeNearHero = FadeOver(fDistance, FadeNear);
            var fFadeAtRowEnd = FadeOver(fRowLength - fDistance, FadeFar);
            var fFadeAtWayEnd = FadeOver(fWayLength - fDistance, FadeNear);
            var fVisibility = fFadeNearHero * fFadeAtRowEnd * fFadeAtWayEnd;
            vArrow.Colour = vArrow.Colour with { A = fVisibility * (fFadeIn * fFadeAtGoal) };
            fDistance += MetresApart;
        }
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
    /// Calculates the way from the hero to this object. Returns false if there is none, or if the hero is dead.
    /// </summary>
    private bool FindWay() =>
        Stage?.a_vMainChar.OrNull() is { } vHero && !vHero.IsDead() && vHero.CanMoveTo(Owner, m_vPath);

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
