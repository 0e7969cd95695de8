namespace Orvane.Game;

/// <summary>
/// The arrows below it run before the hero, along his way to this object from wherever he has strayed.
/// </summary>
public sealed class WayArrows : KQ_CompBase
{
    private const float MetresApart = 1.6f,
        Speed = 4;
    private const float FadeNear = 1,
        FadeFar = 5;
    private const float SecondsToAppear = 0.6f;

    // So near, the hero wakes the mark, which goes and takes them along.
    private const float Reached = 2.4f;

    private readonly NavPath m_vPath = new();
    private readonly List<ParticleEmitter> m_vArrows = [];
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

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        m_fSeconds += Time.Delta;
        var fLength = FindWay() ? LengthOf(m_vPath.Corners) : 0;

        // Counted from the goal, so that they do not slip over the ground while the hero runs.
        var fAhead = (fLength + m_fSeconds * Speed) % MetresApart;
        var fShown = MathF.Min(m_fSeconds / SecondsToAppear, 1) * Math.Clamp(fLength - Reached, 0, 1);
        foreach (var vArrow in m_vArrows)
        {
            Place(vArrow.Owner, fAhead);
            var fSeen =
                Rise(fAhead, FadeNear)
                * Rise(m_vArrows.Count * MetresApart - fAhead, FadeFar)
                * Rise(fLength - fAhead, FadeNear);
            vArrow.Colour = vArrow.Colour with { A = fSeen * fShown };
            fAhead += MetresApart;
        }
    }

    private static float Rise(float fMetres, float fOver) => Math.Clamp(fMetres / fOver - 0.5f, 0, 1);

    private static float LengthOf(ReadOnlySpan<Vector3> vCorners)
    {
        float fLength = 0;
        for (var i = 1; i < vCorners.Length; i++)
            fLength += Vector3.Distance(vCorners[i - 1], vCorners[i]);
        return fLength;
    }

    private bool FindWay() =>
        Stage?.a_vMainChar.OrNull() is { } vHero && !vHero.IsDead() && vHero.CanMoveTo(Owner, m_vPath);

    private void Place(SceneObject vArrow, float fAhead)
    {
        var vCorners = m_vPath.Corners;
        for (var i = 1; i < vCorners.Length; i++)
        {
            var vWay = vCorners[i] - vCorners[i - 1];
            var fLength = vWay.Length();
            if (fAhead < fLength)
            {
                // A way's corners lie on the ground, but what is between them may be stairs or an arched bridge.
                Navigation.TryFindNearest(vCorners[i - 1] + vWay * (fAhead / fLength), 2, out var vSpot);
                vArrow.Position = vSpot;
                vArrow.Forward = vWay;
                return;
            }

            fAhead -= fLength;
        }
    }
}
