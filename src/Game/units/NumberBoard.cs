using System.Runtime.InteropServices;

namespace Orvane.Game;

/// <summary>
/// Where the numbers of a fight stand on the screen. Each blow's rise from its target and lift whatever is in their
/// way, so that none lie on others or on a player's name. The more there are, and the smaller their target looks, the
/// smaller they are.
/// </summary>
internal sealed class NumberBoard
{
    /// <summary>
    /// Of one target. The oldest make way, and soon those of the player's own hero, whom a column of them would hide.
    /// </summary>
    private const int MostOfOneTarget = 4,
        MostOfTheHero = 2;

    private const float Rise = 48,
        RiseSeconds = 0.7f;

    /// <summary>What is lifted out of others' way must be clear of the panel too.</summary>
    private const float RoomAbove = 60;

    /// <summary>
    /// How quickly one that is in the way is lifted, and how quickly all grow again after a crowd, per second.
    /// </summary>
    private const float LiftRate = 60,
        GrowthRate = 2;

    /// <summary>From so many blows on their numbers shrink, down to the least size.</summary>
    private const float FewBlows = 5,
        LeastSize = 0.7f;

    /// <summary>The height on the screen of a target that gets numbers of the usual size.</summary>
    private const float UsualTarget = 130;

    private readonly List<Spot> m_vSpots = new(64);
    private readonly List<FloatingPlace> m_vTaken = new(64);
    private long m_lArranged = -1;
    private float m_fSize = 1;

    public static NumberBoard a_inst => Client.State<NumberBoard>();

    /// <param name="vBlow">Its numbers are about to be shown.</param>
    /// <param name="vRoom">What they take at their usual size.</param>
    public void Add(KQ_DamageCtrl vBlow, Vector2 vRoom)
    {
        MakeWay(vBlow.a_vHostUnit);
        if (Camera.Main.OrNull() is { } vCamera)
        {
            m_vSpots.Add(
                new Spot
                {
                    Blow = vBlow,
                    Half = vRoom / 2,
                    Size = SizeFor(vBlow.a_vHostUnit, vCamera),
                    Since = Time.Now,
                }
            );
        }

        m_lArranged = -1;
    }

    public void Remove(KQ_DamageCtrl vBlow)
    {
        for (var i = m_vSpots.Count - 1; i >= 0; i--)
        {
            if (m_vSpots[i].Blow == vBlow)
                m_vSpots.RemoveAt(i);
        }
    }

    /// <summary>Once a frame, whoever asks first.</summary>
    public void Arrange()
    {
        if (m_lArranged == Time.Frame || Camera.Main.OrNull() is not { } vCamera)
            return;

        m_lArranged = Time.Frame;
        var vSpots = CollectionsMarshal.AsSpan(m_vSpots);
        m_fSize = MathF.Min(
            MathF.Max(LeastSize, MathF.Sqrt(FewBlows / MathF.Max(vSpots.Length, FewBlows))),
            m_fSize + GrowthRate * Time.Delta
        );
        var fShare = 1 - MathF.Exp(-LiftRate * Time.Delta);
        foreach (ref var vSpot in vSpots)
            vSpot.Aim(vCamera, m_fSize, fShare);

        // The lowest keep their places. The order hardly changes from frame to frame.
        for (var i = 1; i < vSpots.Length; i++)
        {
            for (var j = i; j > 0 && vSpots[j].Wanted.Y < vSpots[j - 1].Wanted.Y; j--)
                (vSpots[j], vSpots[j - 1]) = (vSpots[j - 1], vSpots[j]);
        }

        m_vTaken.Clear();
        m_vTaken.AddRange(PlateBoard.a_inst.a_vTaken);

        // They would lie on the words of a result, or float through a chief's entrance.
        var fSize = Stage is { } vStage && (vStage.ShowsOutcome || !vStage.CutscenePopupCheck()) ? 0 : m_fSize;
        foreach (ref var vSpot in vSpots)
            m_vTaken.Add(vSpot.Settle(CollectionsMarshal.AsSpan(m_vTaken), fSize, fShare));
    }

    private static float SizeFor(KQ_UnitBase? vUnit, Camera vCamera)
    {
        if (vUnit.OrNull() is not { } vTarget)
            return 1;

        var fDistance = MathF.Max(Vector3.Distance(vTarget.Owner.Position, vCamera.Owner.Position), 1);
        var fHeight = vTarget.a_fHeight / (2 * vCamera.HalfSizeAtOneMetre.Y * fDistance) * Screen.Size.Y;
        return Math.Clamp(MathF.Sqrt(fHeight / UsualTarget), 0.8f, 1.1f);
    }

    private void MakeWay(KQ_UnitBase? vUnit)
    {
        var (iCount, iOldest) = (0, -1);
        for (var i = 0; i < m_vSpots.Count && vUnit != null; i++)
        {
            if (m_vSpots[i].Blow.a_vHostUnit != vUnit)
                continue;

            iCount++;
            if (iOldest < 0 || m_vSpots[i].Since < m_vSpots[iOldest].Since)
                iOldest = i;
        }

        if (iCount >= (vUnit == Stage?.a_vMainChar ? MostOfTheHero : MostOfOneTarget))
            m_vSpots[iOldest].Blow.Owner.Recycle();
    }

    /// <summary>The numbers of one blow, in units of the screen.</summary>
    private struct Spot()
    {
        public required KQ_DamageCtrl Blow;

        /// <summary>Of the room that they take.</summary>
        public required Vector2 Half;

        public required float Size,
            Since;

        /// <summary>Where they would stand if they were the only ones.</summary>
        public Vector2 Wanted;

        private Vector2 vTarget;
        private float fLift = float.NaN,
            fAside = float.NaN;

        public void Aim(Camera vCamera, float fSize, float fShare)
        {
            vTarget = FloatingPlace.On(vCamera, Blow.Owner.Position);
            var fLeft = 1 - Math.Clamp((Time.Now - Since) / RiseSeconds, 0, 1);
            Wanted = vTarget + Vector2.UnitY * Rise * (1 - fLeft * fLeft * fLeft);

            var vHalf = Half * fSize * Size;
            var fWay = PanelSides.a_inst.WayOut(
                Rect.Between(Wanted - vHalf, Wanted + vHalf + Vector2.UnitY * RoomAbove)
            );
            fAside = float.IsNaN(fAside) ? fWay : float.Lerp(fAside, fWay, fShare);
            Wanted.X += fAside;
        }

        public FloatingPlace Settle(ReadOnlySpan<FloatingPlace> vBelow, float fSize, float fShare)
        {
            fSize *= Size;
            var vPlace = new FloatingPlace(Wanted, Half * fSize);
            vPlace.Climb(vBelow);
            var fHeight = vPlace.Middle.Y - vTarget.Y;
            fLift = float.IsNaN(fLift) ? fHeight : float.Lerp(fLift, fHeight, fShare);

            if (Blow.m_vLane.OrNull() is { } vLane)
                (vLane.LocalPosition, vLane.LocalScale) = (new Vector3(fAside, fLift, 0), new Vector3(fSize, fSize, 1));

            return vPlace;
        }
    }
}
