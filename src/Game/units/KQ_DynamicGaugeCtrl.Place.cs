using System.Runtime.InteropServices;

namespace Orvane.Game;

// Place of the name plate: over the head of the unit, but not under the panel or over the plate of another hero.
public partial class KQ_DynamicGaugeCtrl
{
    // How quickly the plate becomes transparent, and moves to a free place. A higher rate is quicker.
    private const float FadeRate = 6;
    private const float MoveRate = 14;

    // Half the size of the health gauge, and half the height of a line of text.
    private const float HalfGaugeWidth = 32;
    private const float HalfLineHeight = 10;

    /// <summary>
    /// How far the plate can be beside its unit. Further away, it would seem to belong to another one.
    /// </summary>
    private const float LargestDistanceAside = 24;

    /// <summary>Opacity of an ally's plate while it covers the player's own hero.</summary>
    private const float AlphaOverOwnHero = 0.25f;

    /// <summary>Distance on the screen between the plate and the head.</summary>
    private Vector2 m_vPlateOffset;

    private bool m_bPlaced;
    private float m_fAlpha = 1;

    /// <summary>Point on the screen over the unit's head.</summary>
    internal Vector2 a_vScreenPoint { get; private set; }

    internal void UpdateScreenPoint(Camera vCamera) =>
        a_vScreenPoint = FloatingPlace.GetScreenPoint(vCamera, Owner.Position);

    /// <summary>
    /// Moves the plate out of the panel, and above the plates of other heroes. Hides it if there is no place near the
    /// unit.
    /// </summary>
    /// <param name="vTaken">Places of the heroes' plates. If this is one, its place is added.</param>
    internal void MoveToFreePlace(List<FloatingPlace> vTaken)
    {
        if (m_vBaseParent.OrNull() is not { } vPlate)
            return;

        var (vUsualMiddle, vSize) = MeasurePlate();
        var fShiftOutOfPanel = PanelArea.a_inst.GetWayOut(Rect.Around(vUsualMiddle, vSize));
        var vMiddle = vUsualMiddle + Vector2.UnitX * fShiftOutOfPanel;
        var vArea = Rect.Around(vMiddle, vSize);
        var isHidden = !IsReadableAt(vArea, fShiftOutOfPanel);
        UpdateAlpha(vArea, isHidden);
        if (isHidden)
            return;

        // The plates of heroes don't overlap each other.
        var vPlace = new FloatingPlace(vMiddle, vSize / 2);
        if (IsCharacter)
        {
            vPlace.MoveAbove(CollectionsMarshal.AsSpan(vTaken));
            vTaken.Add(vPlace);
        }

        MoveSmoothly(vPlate, vPlace.Middle - vUsualMiddle, fShiftAtOnce: fShiftOutOfPanel);
    }

    /// <summary>Returns true if players can read the plate at a place, and see to which unit it belongs.</summary>
    private static bool IsReadableAt(Rect vArea, float fShiftOutOfPanel)
    {
        // If the unit is behind the panel, its name would be beside the panel, over nobody.
        var isOverNobody = MathF.Abs(fShiftOutOfPanel) > vArea.Size.X / 2 + LargestDistanceAside;
        return !isOverNobody && !PanelArea.a_inst.IsBehindMiddlePart(vArea);
    }

    /// <summary>
    /// Moves the plate a part of the way to its new place. Only the way out of the panel is taken at once. Otherwise
    /// the name of a running hero would be under the panel for a moment.
    /// </summary>
    private void MoveSmoothly(SceneObject vPlate, Vector2 vOffset, float fShiftAtOnce)
    {
        m_vPlateOffset = m_bPlaced
            ? Vector2.Lerp(m_vPlateOffset, vOffset, 1 - MathF.Exp(-MoveRate * Time.Delta))
            : vOffset;
        m_bPlaced = true;
        if (MathF.Abs(m_vPlateOffset.X) < MathF.Abs(fShiftAtOnce))
            m_vPlateOffset.X = fShiftAtOnce;

        vPlate.LocalPosition = new Vector3(m_vPlateOffset, 0);
    }

    protected override void OnShown()
    {
        base.OnShown();
        NamePlateLayout.a_inst.Add(this);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        NamePlateLayout.a_inst.Remove(this);
        m_bPlaced = false;
    }

    /// <summary>Returns the usual place and the size of the gauge with all visible texts.</summary>
    private (Vector2 UsualMiddle, Vector2 Size) MeasurePlate()
    {
        // The gauge is at the point over the head. The plate reaches from half a line below to fTop above that point.
        var fHalfWidth = HalfGaugeWidth;
        var fTop = HalfLineHeight;
        MakeRoomForLabel(m_vNameLabel, ref fHalfWidth, ref fTop);
        MakeRoomForLabel(m_vGuildNameLabel, ref fHalfWidth, ref fTop);
        foreach (var vTitle in m_vMercenaryTitleLocalize ?? [])
            MakeRoomForLabel(vTitle.OrNull()?.Owner.Get<Label>(), ref fHalfWidth, ref fTop);

        var vUsualMiddle = a_vScreenPoint + Vector2.UnitY * (fTop - HalfLineHeight) / 2;
        return (vUsualMiddle, new Vector2(fHalfWidth * 2, fTop + HalfLineHeight));
    }

    private static void MakeRoomForLabel(Label? vLabel, ref float fHalfWidth, ref float fTop)
    {
        if (vLabel.OrNull() is not { Owner.ActiveInTree: true, IsEmpty: false } vVisible)
            return;

        fHalfWidth = MathF.Max(fHalfWidth, vVisible.Size.X / 2);
        fTop = MathF.Max(fTop, vVisible.Owner.LocalPosition.Y + HalfLineHeight);
    }

    /// <summary>Makes the plate of an ally almost transparent while it covers the player's own hero.</summary>
    private void UpdateAlpha(Rect vArea, bool isHidden)
    {
        var vOwnHero = (CurrentScreen as KQ_UIBaseMMO).OrNull()?.a_vMainChar;
        var isAllyOfPlayer = IsCharacter && a_eRelationType != KQ_RelationType.enemy && a_vHostUnit != vOwnHero;
        var isOverOwnHero = isAllyOfPlayer && !vArea.Intersect(NamePlateLayout.a_inst.a_vPlaceOfHero).IsEmpty;
        var fGoal = isOverOwnHero ? AlphaOverOwnHero : 1;
        m_fAlpha = float.Lerp(m_fAlpha, fGoal, 1 - MathF.Exp(-FadeRate * Time.Delta));
        m_vDisplay.OrNull()?.Get<Widget>()?.Alpha = isHidden ? 0 : m_fAlpha;
    }
}
