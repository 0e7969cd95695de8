using System.Runtime.InteropServices;

namespace Orvane.Game;

// It asks one question: does everybody who matters stand in the part of the picture that the panel leaves free? While
// they do, it rests. Otherwise it looks aside and ahead, or back, as far as it takes. Only for those who must be whole
// does it step away as well, since a view that kept growing and shrinking with every pack would be no calm one. Against
// a chief it does so for every foe, or an archer behind the hero would push the giant before him under the bars.
public partial class KQ_CameraCtrl
{
    // Of half the picture's width, how far from its middle the target may stand.
    private const float TargetAside = 0.45f;

    // Whoever must be whole stands between so many degrees below and above the middle, which lie between the buttons
    // and the bars.
    private const float LowestFeet = 12.5f,
        HighestHead = 15;

    // For all others the picture ends so far from its middle, as a share of its half height.
    private const float Edge = 0.95f;

    // Further ahead than so many metres they are seen along a flatter line, by a degree a metre.
    private const float Steep = 4,
        FlattestPitch = 22;

    // From the point at which it looks.
    private const float FurthestAway = 25;

    // On the way to the least distance that does, to a centimetre.
    private const int Halvings = 10;

    // Metres and degrees by which it may stand elsewhere than it must, so that it rests while they sway.
    private const float Slack = 1.5f;

    /// <summary>How quickly it gets there, per second.</summary>
    private const float ViewRate = 3;

    // Of half the picture's width.
    private const float ShareBesideWindow = 0.6f;

    private const float StandsMetres = 3,
        StandsFlatter = 15;

    // Its target, then those who must be whole, then the other foes, then his mates.
    private readonly List<Seen> m_vMatters = new(32);
    private int m_iMates;

    // Where it goes, where it is and how fast: metres to the right, ahead and away, and degrees by which it looks along
    // a flatter line.
    private Vector4 m_vGoal,
        m_vView,
        m_vViewSpeed;

    /// <summary>It looks on from the stands.</summary>
    [NotContent]
    public bool a_bFromStands { get; set; }

    /// <summary>A window covers the right half of the picture.</summary>
    [NotContent]
    public bool a_bBesideWindow { get; set; }

    // The window may have stopped the game's time.
    private float Passed => a_bBesideWindow ? Time.UnscaledDelta : Time.Delta;

    private void KeepInView(KQ_UnitBase vTarget)
    {
        if (Owner.Get<Camera>().OrNull() is not { } vCamera)
            return;

        m_vMatters.Clear();
        CollectWhoMatters(vTarget, vCamera);
        m_vGoal =
            a_bBesideWindow ? new(ShareBesideWindow * m_fDistance * vCamera.HalfSizeAtOneMetre.X, 0, 0, 0)
            : a_bFromStands ? new(0, 0, StandsMetres, StandsFlatter)
            : m_vMatters.Count > 1 ? FindView(vCamera, vTarget.a_vCamTarget.Y - vTarget.Owner.Position.Y)
            : default;

        // It gathers speed, and loses it, by and by.
        var (vWay, fLeft) = (m_vView - m_vGoal, MathF.Exp(-ViewRate * Passed));
        var vPush = (m_vViewSpeed + ViewRate * vWay) * Passed;
        m_vView = m_vGoal + (vWay + vPush) * fLeft;
        m_vViewSpeed = (m_vViewSpeed - ViewRate * vPush) * fLeft;
    }

    private Vector4 FindView(Camera vCamera, float fPoint)
    {
        var vMatters = CollectionsMarshal.AsSpan(m_vMatters);
        var vWhole = vMatters[..(m_vMatters.FindLastIndex(static vOne => vOne.IsWhole) + 1)];
        var (fUsual, fFurthest) = (m_fBasePitch + m_vROT.X, 0f);
        foreach (ref readonly var vOne in vWhole)
            fFurthest = MathF.Max(fFurthest, vOne.Ahead);

        var fFlatter = Math.Clamp(fFurthest - Steep, 0, MathF.Max(fUsual - FlattestPitch, 0));
        var vLook = new Look(vCamera.HalfSizeAtOneMetre, float.DegreesToRadians(fUsual - fFlatter), fPoint);
        var (fNear, fFar) = (m_fDistance, MathF.Max(FurthestAway, m_fDistance));
        var vHeld = Chief != null ? vMatters[..^m_iMates] : vWhole;
        if (vLook.Lacks(vHeld, fNear))
        {
            for (var i = 0; i < Halvings; i++)
            {
                var fMiddle = (fNear + fFar) / 2;
                (fNear, fFar) = vLook.Lacks(vHeld, fMiddle) ? (fMiddle, fFar) : (fNear, fMiddle);
            }

            fNear = fFar;
        }

        var fAway = Math.Clamp(m_vGoal.Z, fNear - m_fDistance, fNear - m_fDistance + Slack);
        var fAhead = Rest(m_vGoal.Y, vLook.RoomAhead(vMatters, m_fDistance + fAway));
        var fAside = Rest(m_vGoal.X, vLook.RoomAside(vMatters, m_fDistance + fAway, fAhead));

        // The target itself comes first.
        var fMost = vLook.MostAside(m_fDistance + fAway);
        return new(Math.Clamp(fAside, -fMost, fMost), fAhead, fAway, fFlatter);
    }

    /// <summary>Stays where it is if it may, and near the usual view.</summary>
    private static float Rest(float fNow, Vector2 vRoom)
    {
        var fLeast = Nearest(0, vRoom);
        return Nearest(Math.Clamp(fNow, fLeast - Slack, fLeast + Slack), vRoom);
    }

    /// <summary>Where there is no room for all, the upper end counts.</summary>
    private static float Nearest(float fTo, Vector2 vRoom) => MathF.Min(MathF.Max(fTo, vRoom.X), vRoom.Y);

    /// <summary>Where somebody stands, in metres from the target and along the camera's direction.</summary>
    /// <param name="IsWhole">He must be seen from head to foot, and not only be there.</param>
    private readonly record struct Seen(float Aside, float Ahead, float Feet, float Head, bool IsWhole);

    /// <summary>What a camera of that pitch sees, whose point lies so high above the target's feet.</summary>
    private readonly struct Look(Vector2 vOpening, float fPitch, float fPoint)
    {
        private readonly (float Sin, float Cos) m_vPitch = MathF.SinCos(fPitch);
        private readonly float m_fLowest = MathF.Tan(fPitch + MathF.Atan(vOpening.Y * Edge));
        private readonly float m_fHighest = MathF.Max(MathF.Tan(fPitch - MathF.Atan(vOpening.Y * Edge)), 0.01f);
        private readonly float m_fLowestFeet = MathF.Tan(fPitch + float.DegreesToRadians(LowestFeet));
        private readonly float m_fHighestHead = MathF.Tan(fPitch - float.DegreesToRadians(HighestHead));

        public bool Lacks(ReadOnlySpan<Seen> vMatters, float fDistance)
        {
            var vAhead = RoomAhead(vMatters, fDistance);
            var vAside = RoomAside(vMatters, fDistance, Nearest(0, vAhead));
            var fMost = MostAside(fDistance);
            return vAhead.X > vAhead.Y || MathF.Max(vAside.X, -fMost) > MathF.Min(vAside.Y, fMost);
        }

        /// <summary>
        /// From where to where it may look ahead for all to be neither below the picture nor above it.
        /// </summary>
        public Vector2 RoomAhead(ReadOnlySpan<Seen> vMatters, float fDistance)
        {
            var (fHeight, vRoom) = (fPoint + fDistance * m_vPitch.Sin, new Vector2(float.MinValue, float.MaxValue));
            foreach (ref readonly var vOne in vMatters)
            {
                var fAhead = fDistance * m_vPitch.Cos + vOne.Ahead;
                vRoom.X = MathF.Max(
                    vRoom.X,
                    fAhead - (fHeight - vOne.Head) / (vOne.IsWhole ? m_fHighestHead : m_fHighest)
                );
                vRoom.Y = MathF.Min(
                    vRoom.Y,
                    fAhead - (fHeight - vOne.Feet) / (vOne.IsWhole ? m_fLowestFeet : m_fLowest)
                );
            }

            return vRoom;
        }

        /// <summary>
        /// From where to where it may look aside for all to stand between the buttons on the left and on the right.
        /// </summary>
        public Vector2 RoomAside(ReadOnlySpan<Seen> vMatters, float fDistance, float fAhead)
        {
            var (vRoom, vSize) = (new Vector2(float.MinValue, float.MaxValue), Engine.Screen.Size / 2);
            var fHeight = fPoint + fDistance * m_vPitch.Sin;
            foreach (ref readonly var vOne in vMatters[1..])
            {
                var (fLevel, fBelow) = (
                    fDistance * m_vPitch.Cos - fAhead + vOne.Ahead,
                    fHeight - (vOne.Feet + vOne.Head) / 2
                );
                var fUnits = vSize.Y / (vOpening.Y * MathF.Max(fLevel * m_vPitch.Cos + fBelow * m_vPitch.Sin, 1));
                var fHalf = (vOne.Head - vOne.Feet) / 2 * fUnits;
                var fMiddle = MathF.Max((fLevel * m_vPitch.Sin - fBelow * m_vPitch.Cos) * fUnits, fHalf - vSize.Y);
                var (fLeft, fRight) = PanelSides.a_inst.FreeAt(fMiddle - fHalf, fMiddle + fHalf);
                vRoom.X = MathF.Max(vRoom.X, vOne.Aside - (fRight - fHalf) / fUnits);
                vRoom.Y = MathF.Min(vRoom.Y, vOne.Aside - (fLeft + fHalf) / fUnits);
            }

            return vRoom;
        }

        public float MostAside(float fDistance) => TargetAside * fDistance * vOpening.X;
    }
}
