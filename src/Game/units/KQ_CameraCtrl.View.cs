using System.Runtime.InteropServices;

namespace Orvane.Game;

// Finds a view that shows everything in m_vSubjects in the part of the screen that the panel leaves free. While all are
// in view, the camera rests. Otherwise it looks to the side or ahead. It moves back only for units that must be whole,
// because it would never be calm if it did so for each group of monsters. In a boss fight, it moves back for every
// enemy. Otherwise an archer behind the hero could push the boss under the gauges at the top.
public partial class KQ_CameraCtrl
{
    /// <summary>How far the hero may be from the centre of the screen, as a share of half its width.</summary>
    private const float LargestHeroOffset = 0.45f;

    // Units that must be whole are between these angles below and above the centre. The buttons are below, the gauges
    // above.
    private const float LowestFeetDegrees = 12.5f;
    private const float HighestHeadDegrees = 15;

    /// <summary>How far all other units may be from the centre of the screen, as a share of half its height.</summary>
    private const float ScreenEdge = 0.95f;

    /// <summary>
    /// Distance in metres of a unit ahead from which the camera looks at a flatter angle: by one degree per metre.
    /// </summary>
    private const float FlatterFromDistance = 4;

    /// <summary>Flattest angle in degrees at which the camera looks down.</summary>
    private const float FlattestPitch = 22;

    /// <summary>Largest distance in metres between the camera and the point at which it looks.</summary>
    private const float LargestDistance = 25;

    /// <summary>Steps of the search for the right distance. After ten, it is accurate to a few centimetres.</summary>
    private const int DistanceSearchSteps = 10;

    /// <summary>
    /// Metres by which the camera may differ from the ideal place. Without them, it would follow every small movement.
    /// </summary>
    private const float Tolerance = 1.5f;

    /// <summary>How quickly the camera moves to a new view. A higher rate is quicker.</summary>
    private const float ViewRate = 3;

    /// <summary>
    /// How far the hero is from the centre while a window is open, as a share of half the screen's width.
    /// </summary>
    private const float OffsetBesideWindow = 0.6f;

    // View of a spectator: metres further away, and degrees flatter.
    private const float SpectatorDistance = 3;
    private const float SpectatorFlatter = 15;

    /// <summary>
    /// Everything that should be in view. The order is: the hero, other units that must be whole, enemies, allies.
    /// </summary>
    private readonly List<Subject> m_vSubjects = new(32);

    private int m_iAllyCount;

    private ReadOnlySpan<Subject> SubjectsWithoutAllies => CollectionsMarshal.AsSpan(m_vSubjects)[..^m_iAllyCount];

    /// <summary>The hero, and all other units that must be in view from head to foot.</summary>
    private ReadOnlySpan<Subject> WholeSubjects
    {
        get
        {
            var iCount = m_vSubjects.FindLastIndex(static vSubject => vSubject.IsWhole) + 1;
            return CollectionsMarshal.AsSpan(m_vSubjects)[..iCount];
        }
    }

    // Changes to the usual view: the goal, the current state and its speed.
    private ViewChange m_vViewGoal;
    private ViewChange m_vView;
    private ViewChange m_vViewSpeed;

    /// <summary>True while the player watches a fight of others.</summary>
    [NotContent]
    public bool a_bIsSpectator { get; set; }

    /// <summary>True while a window covers the right half of the screen.</summary>
    [NotContent]
    public bool a_bBesideWindow { get; set; }

    /// <summary>
    /// Seconds since the last frame. While a window is open, the game may be paused, but the camera still moves.
    /// </summary>
    private float FrameSeconds => a_bBesideWindow ? Time.UnscaledDelta : Time.Delta;

    /// <summary>Moves the camera smoothly to a view that shows all important units. Runs in every frame.</summary>
    private void UpdateView(KQ_UnitBase vHero)
    {
        if (Owner.Get<Camera>().OrNull() is not { } vCamera)
            return;

        m_vSubjects.Clear();
        CollectSubjects(vHero, vCamera);
        m_vViewGoal = FindViewGoal(vHero, vCamera);
        MoveToViewGoal();
    }

    /// <summary>
    /// Moves the view towards its goal like a critically damped spring, which accelerates and stops smoothly.
    /// </summary>
    private void MoveToViewGoal()
    {
        // The formulas of such a spring, with the difference d to the goal, the speed v, the rate r and the time t:
        //     new d = (d + (v + d * r) * t) * exp(-r * t)
        //     new v = (v - (v + d * r) * t * r) * exp(-r * t)
        var vDifference = m_vView - m_vViewGoal;
        var fDamping = MathF.Exp(-ViewRate * FrameSeconds);
        var vPartOfBoth = (m_vViewSpeed + vDifference * ViewRate) * FrameSeconds;
        m_vView = m_vViewGoal + (vDifference + vPartOfBoth) * fDamping;
        m_vViewSpeed = (m_vViewSpeed - vPartOfBoth * ViewRate) * fDamping;
    }

    /// <summary>Returns how the view should differ from the usual one.</summary>
    private ViewChange FindViewGoal(KQ_UnitBase vHero, Camera vCamera)
    {
        // The window covers the right half of the screen, so the hero must be in the left half.
        if (a_bBesideWindow)
            return new() { ToRight = OffsetBesideWindow * m_fDistance * vCamera.HalfSizeAtOneMetre.X };

        if (a_bIsSpectator)
            return new() { Away = SpectatorDistance, Flatter = SpectatorFlatter };

        var isHeroAlone = m_vSubjects.Count <= 1;
        return isHeroAlone ? default : FindViewOfSubjects(vCamera, vHero.a_vCamTarget.Y - vHero.Owner.Position.Y);
    }

    /// <summary>
    /// Returns the smallest change to the usual view that shows everything in <see cref="m_vSubjects"/>. The camera
    /// only moves further away for units that must be in view from head to foot, and in a boss fight for all enemies.
    /// </summary>
    /// <param name="fPointHeight">Height above the hero's feet of the point at which the camera looks.</param>
    private ViewChange FindViewOfSubjects(Camera vCamera, float fPointHeight)
    {
        // First the angle, then the distance, and then the point at which the camera looks, because each depends on
        // those before it.
        var fUsualPitch = m_fBasePitch + m_vROT.X;
        var fFlatter = FindFlatterAngle(WholeSubjects, fUsualPitch);
        var vLens = new Lens(vCamera.HalfSizeAtOneMetre, float.DegreesToRadians(fUsualPitch - fFlatter), fPointHeight);
        var fExtraDistance = FindExtraDistance(vLens);
        var (fToRight, fAhead) = FindLookPoint(vLens, m_fDistance + fExtraDistance);
        return new(fToRight, fAhead, fExtraDistance, fFlatter);
    }

    /// <summary>
    /// Returns how many metres to the right and ahead of the usual point the camera should look, so that all subjects
    /// are in view.
    /// </summary>
    private (float ToRight, float Ahead) FindLookPoint(in Lens vLens, float fDistance)
    {
        var vSubjects = CollectionsMarshal.AsSpan(m_vSubjects);
        var fAhead = StayNearUsualView(m_vViewGoal.Ahead, vLens.GetLimitsAhead(vSubjects, fDistance));
        var vOthers = vSubjects[1..];
        var fToRight = StayNearUsualView(m_vViewGoal.ToRight, vLens.GetLimitsAside(vOthers, fDistance, fAhead));

        // The hero is more important than all others, and must stay near the centre.
        var fLargestAside = vLens.GetLargestAside(fDistance);
        return (Math.Clamp(fToRight, -fLargestAside, fLargestAside), fAhead);
    }

    /// <summary>
    /// Returns by how many metres the camera moves away from the hero. In a boss fight, it does so for all enemies, but
    /// never for allies.
    /// </summary>
    private float FindExtraDistance(in Lens vLens)
    {
        var vSubjects = Boss != null ? SubjectsWithoutAllies : WholeSubjects;
        var fLeastAway = FindDistance(vLens, vSubjects) - m_fDistance;

        // The camera stays at its distance while that is enough and not much too large. So it doesn't move all the
        // time.
        return Math.Clamp(m_vViewGoal.Away, fLeastAway, fLeastAway + Tolerance);
    }

    /// <summary>Returns by how many degrees the camera looks flatter, so that it sees units far ahead.</summary>
    private static float FindFlatterAngle(ReadOnlySpan<Subject> vSubjects, float fUsualPitch)
    {
        var fFurthestAhead = 0f;
        foreach (ref readonly var vSubject in vSubjects)
            fFurthestAhead = MathF.Max(fFurthestAhead, vSubject.Ahead);

        var fLargestChange = MathF.Max(fUsualPitch - FlattestPitch, 0);
        return Math.Clamp(fFurthestAhead - FlatterFromDistance, 0, fLargestChange);
    }

    /// <summary>
    /// Returns the smallest distance from which the camera shows all subjects, or the largest possible one if there is
    /// none.
    /// </summary>
    private float FindDistance(in Lens vLens, ReadOnlySpan<Subject> vSubjects)
    {
        var fUsualDistance = m_fDistance;
        if (vLens.CanShowAll(vSubjects, fUsualDistance))
            return fUsualDistance;

        // Binary search: each step halves the range in which the right distance is.
        var fTooNear = fUsualDistance;
        var fFarEnough = MathF.Max(LargestDistance, fUsualDistance);
        for (var i = 0; i < DistanceSearchSteps; i++)
        {
            var fMiddle = (fTooNear + fFarEnough) / 2;
            if (vLens.CanShowAll(vSubjects, fMiddle))
                fFarEnough = fMiddle;
            else
                fTooNear = fMiddle;
        }

        return fFarEnough;
    }

    /// <summary>
    /// Returns a value within the limits that is near the usual view, which is 0. If the current value is almost as
    /// good, returns that one, so that the camera rests.
    /// </summary>
    private static float StayNearUsualView(float fCurrent, Limits vLimits)
    {
        var fBest = vLimits.Clamp(0);
        return vLimits.Clamp(Math.Clamp(fCurrent, fBest - Tolerance, fBest + Tolerance));
    }

    /// <summary>Difference between a view and the usual one.</summary>
    /// <param name="ToRight">Metres by which the camera looks at a point further to the right.</param>
    /// <param name="Ahead">Metres by which the camera looks at a point further ahead.</param>
    /// <param name="Away">Metres by which the camera is further away from this point.</param>
    /// <param name="Flatter">Degrees by which the camera looks down less.</param>
    private readonly record struct ViewChange(float ToRight, float Ahead, float Away, float Flatter)
    {
        public static ViewChange operator +(ViewChange vA, ViewChange vB) =>
            new(vA.ToRight + vB.ToRight, vA.Ahead + vB.Ahead, vA.Away + vB.Away, vA.Flatter + vB.Flatter);

        public static ViewChange operator -(ViewChange vA, ViewChange vB) => vA + vB * -1;

        public static ViewChange operator *(ViewChange vA, float fFactor) =>
            new(vA.ToRight * fFactor, vA.Ahead * fFactor, vA.Away * fFactor, vA.Flatter * fFactor);
    }

    /// <summary>Lowest and highest value of a number. If they contradict each other, the highest one counts.</summary>
    private readonly record struct Limits(float Min, float Max)
    {
        public static Limits None => new(float.MinValue, float.MaxValue);

        /// <summary>Returns the limits of a value that must be within both.</summary>
        public Limits Intersect(Limits vOther) => new(MathF.Max(Min, vOther.Min), MathF.Min(Max, vOther.Max));

        public float Clamp(float fValue) => MathF.Min(MathF.Max(fValue, Min), Max);
    }

    /// <summary>Unit or point that should be in view. All values are metres from the hero.</summary>
    /// <param name="Aside">Distance to the right, as seen by the camera.</param>
    /// <param name="Ahead">Distance away from the camera.</param>
    /// <param name="Bottom">Height of the feet.</param>
    /// <param name="Top">Height of the head, or of the name plate above it.</param>
    /// <param name="IsWhole">True if the whole unit must be in view, from head to foot.</param>
    private readonly record struct Subject(float Aside, float Ahead, float Bottom, float Top, bool IsWhole);

    /// <summary>Calculates what a camera shows that looks at a point near the hero.</summary>
    /// <param name="vHalfSizeAtOneMetre">Half of the width and height that the camera sees there.</param>
    /// <param name="fPitch">Angle in radians at which the camera looks down.</param>
    /// <param name="fPointHeight">Height of the point above the hero's feet.</param>
    private readonly struct Lens(Vector2 vHalfSizeAtOneMetre, float fPitch, float fPointHeight)
    {
        private readonly (float Sin, float Cos) m_vPitch = MathF.SinCos(fPitch);

        // Slopes of the lines from the camera to the edges of the area in which a subject must be.
        private readonly float m_fSlopeToBottom = MathF.Tan(fPitch + MathF.Atan(vHalfSizeAtOneMetre.Y * ScreenEdge));
        private readonly float m_fSlopeToTop = MathF.Max(
            MathF.Tan(fPitch - MathF.Atan(vHalfSizeAtOneMetre.Y * ScreenEdge)),
            0.01f
        );
        private readonly float m_fSlopeToLowestFeet = MathF.Tan(fPitch + float.DegreesToRadians(LowestFeetDegrees));
        private readonly float m_fSlopeToHighestHead = MathF.Tan(fPitch - float.DegreesToRadians(HighestHeadDegrees));

        /// <summary>Returns true if there is a point at which the camera can look to show all subjects.</summary>
        public bool CanShowAll(ReadOnlySpan<Subject> vSubjects, float fDistance)
        {
            var vAhead = GetLimitsAhead(vSubjects, fDistance);
            if (vAhead.Min > vAhead.Max)
                return false;

            var vOthers = vSubjects[1..];
            var vAside = GetLimitsAside(vOthers, fDistance, vAhead.Clamp(0));
            var fLargestAside = GetLargestAside(fDistance);
            return MathF.Max(vAside.Min, -fLargestAside) <= MathF.Min(vAside.Max, fLargestAside);
        }

        /// <summary>
        /// Returns how many metres ahead of the hero the camera may look, so that no subject is above or below the
        /// screen.
        /// </summary>
        public Limits GetLimitsAhead(ReadOnlySpan<Subject> vSubjects, float fDistance)
        {
            var vLimitsOfAll = Limits.None;
            foreach (ref readonly var vSubject in vSubjects)
                vLimitsOfAll = vLimitsOfAll.Intersect(GetLimitsAhead(vSubject, fDistance));

            return vLimitsOfAll;
        }

        /// <summary>Returns how far ahead of the hero the camera may look to show a subject.</summary>
        private Limits GetLimitsAhead(in Subject vSubject, float fDistance)
        {
            // Seen from the side, the screen shows what is between two lines that lead down from the camera:
            //
            //     camera - . _
            //        \         ` - . _   fTopSlope: the head must be below, so at most fFarthestForHead away
            //         \
            //          \   fBottomSlope: the feet must be above, so at least fNearestForFeet away
            //
            // The slopes say by how many metres the lines fall for each metre ahead. A unit that must be whole has
            // other lines, between which no button or gauge covers it.
            var fTopSlope = vSubject.IsWhole ? m_fSlopeToHighestHead : m_fSlopeToTop;
            var fBottomSlope = vSubject.IsWhole ? m_fSlopeToLowestFeet : m_fSlopeToBottom;
            var fCameraHeight = fPointHeight + fDistance * m_vPitch.Sin;
            var fFarthestForHead = (fCameraHeight - vSubject.Top) / fTopSlope;
            var fNearestForFeet = (fCameraHeight - vSubject.Bottom) / fBottomSlope;

            // Each metre by which the camera looks further ahead brings it one metre nearer to the subject. At the
            // minimum, it is just near enough for the head. At the maximum, it is just far enough away for the feet.
            var fDistanceWhenLookingAtHero = fDistance * m_vPitch.Cos + vSubject.Ahead;
            return new(
                Min: fDistanceWhenLookingAtHero - fFarthestForHead,
                Max: fDistanceWhenLookingAtHero - fNearestForFeet
            );
        }

        /// <summary>
        /// Returns how far to the right of the hero the camera may look, so that no subject is behind the buttons at
        /// the sides.
        /// </summary>
        /// <param name="vOthers">All subjects except the hero, who stays near the centre anyway.</param>
        /// <param name="fLookAhead">Metres ahead of the hero at which the camera looks.</param>
        public Limits GetLimitsAside(ReadOnlySpan<Subject> vOthers, float fDistance, float fLookAhead)
        {
            var vLimitsOfAll = Limits.None;
            foreach (ref readonly var vSubject in vOthers)
                vLimitsOfAll = vLimitsOfAll.Intersect(GetLimitsAside(vSubject, fDistance, fLookAhead));

            return vLimitsOfAll;
        }

        /// <summary>Returns how far to the right of the hero the camera may look to show a subject.</summary>
        private Limits GetLimitsAside(in Subject vSubject, float fDistance, float fLookAhead)
        {
            // Place and size on the screen. Half of the subject's height also serves as half of its width.
            var (fMiddle, fHalfSize, fUnitsPerMetre) = Project(vSubject, fDistance, fLookAhead);

            // Edges of the free space between the buttons at both sides, at the height of the subject.
            var (fLeft, fRight) = PanelArea.a_inst.GetFreeWidth(fMiddle - fHalfSize, fMiddle + fHalfSize);

            // Places between which the subject is in the free space, in metres to the right of the screen's centre (0).
            var fLeftmost = (fLeft + fHalfSize) / fUnitsPerMetre;
            var fRightmost = (fRight - fHalfSize) / fUnitsPerMetre;

            // The further to the right the camera looks, the further to the left the subject appears. So it is at its
            // rightmost place at the minimum, and at its leftmost place at the maximum.
            return new(Min: vSubject.Aside - fRightmost, Max: vSubject.Aside - fLeftmost);
        }

        /// <summary>
        /// Returns how high the middle of a subject is above that of the screen, half of the subject's height there,
        /// and the scale. A subject below the screen counts as standing on its lower edge.
        /// </summary>
        private (float Middle, float HalfHeight, float UnitsPerMetre) Project(
            in Subject vSubject,
            float fDistance,
            float fLookAhead
        )
        {
            // Way from the camera to the middle of the subject: metres along the ground, and metres down.
            var fCameraHeight = fPointHeight + fDistance * m_vPitch.Sin;
            var fHorizontal = fDistance * m_vPitch.Cos - fLookAhead + vSubject.Ahead;
            var fBelowCamera = fCameraHeight - (vSubject.Bottom + vSubject.Top) / 2;

            // The camera looks down by its pitch, so both parts add to the depth along its line of sight.
            var fDepth = MathF.Max(fHorizontal * m_vPitch.Cos + fBelowCamera * m_vPitch.Sin, 1);
            var fHalfScreen = Engine.Screen.Size.Y / 2;
            var fUnitsPerMetre = fHalfScreen / (vHalfSizeAtOneMetre.Y * fDepth);
            var fHalfHeight = (vSubject.Top - vSubject.Bottom) / 2 * fUnitsPerMetre;
            var fMiddle = (fHorizontal * m_vPitch.Sin - fBelowCamera * m_vPitch.Cos) * fUnitsPerMetre;
            return (MathF.Max(fMiddle, fHalfHeight - fHalfScreen), fHalfHeight, fUnitsPerMetre);
        }

        /// <summary>Returns how far to the side the camera may look, so that the hero stays near the centre.</summary>
        public float GetLargestAside(float fDistance) => LargestHeroOffset * fDistance * vHalfSizeAtOneMetre.X;
    }
}
