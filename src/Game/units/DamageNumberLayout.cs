using System.Runtime.InteropServices;

namespace Orvane.Game;

/// <summary>
/// Arranges all damage numbers on the screen. The numbers of each hit rise from their unit, and move up if they would
/// overlap others or a name. They are smaller if there are many, or if their unit is far away.
/// </summary>
internal sealed class DamageNumberLayout
{
    /// <summary>Most displays at one unit. A new one removes the oldest.</summary>
    private const int MaxDisplaysOfOneUnit = 4;

    /// <summary>Most displays at the player's own hero. More of them would hide the hero.</summary>
    private const int MaxDisplaysOfOwnHero = 2;

    // How far and how long numbers rise.
    private const float RiseHeight = 48;
    private const float RiseSeconds = 0.7f;

    /// <summary>
    /// Height above the numbers that must also be free of the panel, because they may have to move up.
    /// </summary>
    private const float SpaceAbove = 60;

    /// <summary>How quickly numbers move to a free place. A higher rate is quicker.</summary>
    private const float MoveRate = 60;

    /// <summary>How much the scale of the numbers grows in a second after there were many.</summary>
    private const float GrowthRate = 2;

    /// <summary>Number of displays up to which all have their normal size.</summary>
    private const float FewDisplays = 5;

    private const float LeastScale = 0.7f;

    /// <summary>Height on the screen of a unit whose numbers have their normal size.</summary>
    private const float NormalUnitHeight = 130;

    private readonly List<Entry> m_vEntries = new(64);
    private readonly List<FloatingPlace> m_vTakenPlaces = new(64);
    private long m_lArrangedFrame = -1;

    /// <summary>Scale of all numbers. It is smaller if there are many.</summary>
    private float m_fScale = 1;

    public static DamageNumberLayout a_inst => Client.State<DamageNumberLayout>();

    /// <summary>Adds a display whose numbers are about to be shown.</summary>
    /// <param name="vSize">Size of all its numbers.</param>
    public void Add(KQ_DamageCtrl vDisplay, Vector2 vSize)
    {
        RemoveOldestIfTooMany(vDisplay.a_vHostUnit);
        if (Camera.Main.OrNull() is { } vCamera)
        {
            m_vEntries.Add(
                new Entry
                {
                    Display = vDisplay,
                    HalfSize = vSize / 2,
                    OwnScale = GetScaleForUnit(vDisplay.a_vHostUnit, vCamera),
                    StartTime = Time.Now,
                }
            );
        }

        // Arranges all again, even if that has been done in this frame.
        m_lArrangedFrame = -1;
    }

    public void Remove(KQ_DamageCtrl vDisplay)
    {
        for (var i = m_vEntries.Count - 1; i >= 0; i--)
        {
            if (m_vEntries[i].Display == vDisplay)
                m_vEntries.RemoveAt(i);
        }
    }

    /// <summary>
    /// Makes the displays smaller if there are many of them. When there are fewer again, they grow slowly.
    /// </summary>
    private void UpdateScale(int iDisplays)
    {
        var fScaleForCount = MathF.Max(LeastScale, MathF.Sqrt(FewDisplays / MathF.Max(iDisplays, FewDisplays)));
        m_fScale = MathF.Min(fScaleForCount, m_fScale + GrowthRate * Time.Delta);
    }

    /// <summary>
    /// Arranges all numbers. Every display calls this in each frame, but only the first call has an effect.
    /// </summary>
    public void Arrange()
    {
        if (m_lArrangedFrame == Time.Frame || Camera.Main.OrNull() is not { } vCamera)
            return;

        m_lArrangedFrame = Time.Frame;
        var vEntries = CollectionsMarshal.AsSpan(m_vEntries);
        UpdateScale(vEntries.Length);

        // Share of the way to their places that the numbers move in this frame.
        var fMoveShare = 1 - MathF.Exp(-MoveRate * Time.Delta);
        foreach (ref var vEntry in vEntries)
            vEntry.UpdateWantedPlace(vCamera, m_fScale, fMoveShare);

        SortByHeight(vEntries);

        // Name plates have been arranged before, and numbers must not overlap them.
        m_vTakenPlaces.Clear();
        m_vTakenPlaces.AddRange(NamePlateLayout.a_inst.a_vTaken);

        // Hidden numbers go on moving, so that they are in the right place when they appear again.
        var fVisibleScale = AreNumbersHidden() ? 0 : m_fScale;
        foreach (ref var vEntry in vEntries)
        {
            var vPlace = vEntry.MoveToFreePlace(CollectionsMarshal.AsSpan(m_vTakenPlaces), fVisibleScale, fMoveShare);
            m_vTakenPlaces.Add(vPlace);
        }
    }

    /// <summary>
    /// Returns true during the entrance of a boss, and while the outcome of the stage is on the screen.
    /// </summary>
    private static bool AreNumbersHidden() =>
        Stage is { } vStage && (vStage.ShowsOutcome || !vStage.CutscenePopupCheck());

    /// <summary>
    /// Sorts the numbers from the lowest on the screen to the highest. The lower ones keep their places, and the others
    /// move up.
    /// </summary>
    private static void SortByHeight(Span<Entry> vEntries)
    {
        // PERF: the order hardly changes between two frames, so an insertion sort is quicker than a general sort.
        for (var i = 1; i < vEntries.Length; i++)
        {
            for (var j = i; j > 0 && vEntries[j].WantedPlace.Y < vEntries[j - 1].WantedPlace.Y; j--)
            {
                var vHigher = vEntries[j - 1];
                vEntries[j - 1] = vEntries[j];
                vEntries[j] = vHigher;
            }
        }
    }

    /// <summary>Returns a larger scale for a unit that looks large on the screen.</summary>
    private static float GetScaleForUnit(KQ_UnitBase? vUnit, Camera vCamera)
    {
        if (vUnit.OrNull() is not { } vExisting)
            return 1;

        var fDistance = MathF.Max(Vector3.Distance(vExisting.Owner.Position, vCamera.Owner.Position), 1);
        var fMetresInView = 2 * vCamera.HalfSizeAtOneMetre.Y * fDistance;
        var fHeightOnScreen = vExisting.a_fHeight / fMetresInView * Screen.Size.Y;
        return Math.Clamp(MathF.Sqrt(fHeightOnScreen / NormalUnitHeight), 0.8f, 1.1f);
    }

    /// <summary>Removes the oldest display at a unit if there are too many.</summary>
    private void RemoveOldestIfTooMany(KQ_UnitBase? vUnit)
    {
        if (vUnit == null)
            return;

        var iCount = 0;
        var iOldest = -1;
        for (var i = 0; i < m_vEntries.Count; i++)
        {
            if (m_vEntries[i].Display.a_vHostUnit != vUnit)
                continue;

            iCount++;
            if (iOldest < 0 || m_vEntries[i].StartTime < m_vEntries[iOldest].StartTime)
                iOldest = i;
        }

        var iMaxCount = vUnit == Stage?.a_vMainChar ? MaxDisplaysOfOwnHero : MaxDisplaysOfOneUnit;
        if (iCount >= iMaxCount)
        {
            // This also hides the display, which then removes its entry.
            m_vEntries[iOldest].Display.Owner.Recycle();
        }
    }

    /// <summary>Display with its place on the screen.</summary>
    private struct Entry()
    {
        public required KQ_DamageCtrl Display;

        /// <summary>Half the size of all numbers.</summary>
        public required Vector2 HalfSize;

        /// <summary>Own scale of the numbers. It is larger at a unit that looks large.</summary>
        public required float OwnScale;

        /// <summary>Time at which the numbers appeared.</summary>
        public required float StartTime;

        /// <summary>Place of the numbers if there were no others.</summary>
        public Vector2 WantedPlace;

        /// <summary>Point from which the numbers rise.</summary>
        private Vector2 vStartPoint;

        // Current distance from that point. Null until the numbers have been arranged for the first time.
        private float? fShownHeight;
        private float? fShownOffsetX;

        /// <summary>
        /// Calculates where the numbers would be if there were no others: above their starting point, and outside the
        /// buttons and gauges of the panel.
        /// </summary>
        public void UpdateWantedPlace(Camera vCamera, float fScale, float fMoveShare)
        {
            vStartPoint = FloatingPlace.GetScreenPoint(vCamera, Display.Owner.Position);
            WantedPlace = vStartPoint + Vector2.UnitY * GetRise();

            var vHalfSize = HalfSize * fScale * OwnScale;

            // The space above must be free, too, because other numbers may push these up.
            var vTopRight = WantedPlace + vHalfSize + Vector2.UnitY * SpaceAbove;
            var fWantedOffsetX = PanelArea.a_inst.GetWayOut(Rect.Between(WantedPlace - vHalfSize, vTopRight));

            // New numbers have no shown offset yet, so they are there at once. Others move smoothly.
            fShownOffsetX = Approach(fShownOffsetX, fWantedOffsetX, fMoveShare);
            WantedPlace.X += fShownOffsetX.Value;
        }

        /// <summary>
        /// Returns how far the numbers have risen: quickly at first, and then more and more slowly.
        /// </summary>
        private readonly float GetRise()
        {
            var fShareOfTimeLeft = 1 - Math.Clamp((Time.Now - StartTime) / RiseSeconds, 0, 1);
            return RiseHeight * (1 - fShareOfTimeLeft * fShareOfTimeLeft * fShareOfTimeLeft);
        }

        /// <summary>New numbers appear at their place. Others move smoothly, because it can change suddenly.</summary>
        private static float Approach(float? fCurrent, float fWanted, float fMoveShare) =>
            fCurrent == null ? fWanted : float.Lerp(fCurrent.Value, fWanted, fMoveShare);

        /// <summary>
        /// Moves the numbers towards the lowest free place at or above their wanted place. Returns the free place,
        /// although they may not have reached it yet.
        /// </summary>
        public FloatingPlace MoveToFreePlace(ReadOnlySpan<FloatingPlace> vTaken, float fScale, float fMoveShare)
        {
            var fShownScale = fScale * OwnScale;
            var vPlace = new FloatingPlace(WantedPlace, HalfSize * fShownScale);
            vPlace.MoveAbove(vTaken);

            var fHeight = Approach(fShownHeight, vPlace.Middle.Y - vStartPoint.Y, fMoveShare);
            fShownHeight = fHeight;

            // The lane is the parent of the numbers. Its position is relative to their starting point.
            if (Display.m_vLane.OrNull() is { } vLane)
            {
                vLane.LocalPosition = new Vector3(fShownOffsetX ?? 0, fHeight, 0);
                vLane.LocalScale = new Vector3(fShownScale, fShownScale, 1);
            }

            return vPlace;
        }
    }
}
