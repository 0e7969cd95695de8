namespace Orvane.Game;

/// <summary>
/// Area of the screen that the panel covers with its buttons, gauges and texts. Name plates and damage numbers stay
/// outside.
/// </summary>
internal sealed class PanelArea
{
    /// <summary>Frames between two updates. The panel rarely changes.</summary>
    private const int FramesBetweenUpdates = 10;

    /// <summary>
    /// Distance from the centre up to which a part is in the middle. Names cannot move to the side of such a part.
    /// </summary>
    private const float MiddleWidth = 240;

    /// <summary>Distance up to which a name would look like a piece of a gauge at the top.</summary>
    private const float SpaceBesideGauge = 60;

    /// <summary>Width from which a picture is only a background and covers nothing.</summary>
    private const float BackgroundWidth = 440;

    private readonly List<Rect> m_vSideParts = new(64);
    private readonly List<Rect> m_vMiddleParts = new(16);
    private long m_lLastUpdate = -FramesBetweenUpdates;

    public static PanelArea a_inst => Client.State<PanelArea>();

    /// <summary>Returns true if a place is behind a part in the middle, or between the gauges at the top.</summary>
    public bool IsBehindMiddlePart(Rect vPlace)
    {
        UpdateParts();
        foreach (var vPart in m_vMiddleParts)
        {
            if (!vPart.Intersect(vPlace).IsEmpty)
                return true;
        }

        return false;
    }

    /// <summary>
    /// Returns how far a place must move towards the centre so that no part at the sides covers it. Negative values are
    /// to the left.
    /// </summary>
    public float GetWayOut(Rect vPlace)
    {
        UpdateParts();
        var fWay = 0f;
        var isLeft = vPlace.Centre.X < 0;

        // After each step, another part can cover the place.
        while (FindCoveringPart(vPlace.Moved(new Vector2(fWay, 0)), isLeft) is { } vPart)
            fWay = isLeft ? vPart.Max.X - vPlace.Min.X + 1 : vPart.Min.X - vPlace.Max.X - 1;

        return fWay;
    }

    /// <summary>Returns a part at this side of the screen that covers a place, or null if there is none.</summary>
    private Rect? FindCoveringPart(Rect vPlace, bool isLeft)
    {
        foreach (var vPart in m_vSideParts)
        {
            var isOnSameSide = vPart.Centre.X < 0 == isLeft;
            if (isOnSameSide && !vPlace.Intersect(vPart).IsEmpty)
                return vPart;
        }

        return null;
    }

    private static bool IsInMiddle(Rect vPart) => MathF.Abs(vPart.Centre.X) <= MiddleWidth;

    /// <summary>Extends a gauge to the top of the screen, and a little to the sides.</summary>
    private static Rect ExtendToTop(Rect vPart) =>
        Rect.Between(
            vPart.Min - Vector2.UnitX * SpaceBesideGauge,
            new Vector2(vPart.Max.X + SpaceBesideGauge, Screen.Bounds.Max.Y)
        );

    /// <summary>Collects all visible parts of the panel, if the last update was long enough ago.</summary>
    private void UpdateParts()
    {
        if (Time.Frame - m_lLastUpdate < FramesBetweenUpdates)
            return;

        m_lLastUpdate = Time.Frame;
        m_vSideParts.Clear();
        m_vMiddleParts.Clear();
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vScreen)
            return;

        CollectPartsOfPanel(vScreen.a_vGameUIs);
        foreach (var vPanel in vScreen.m_vPanels ?? [])
            CollectPartsOfPanel(vPanel);
    }

    private void CollectPartsOfPanel(SceneObject? vPanel)
    {
        if (vPanel.OrNull() is { ActiveInTree: true } vShownPanel)
            CollectPartsBelow(vShownPanel, Screen.Bounds);
    }

    /// <summary>
    /// Returns true for a visible picture or text. Large pictures are only backgrounds, and a glow hides nothing, so
    /// they don't count.
    /// </summary>
    private static bool IsPart(Widget? vWidget)
    {
        var hasPictureOrText = vWidget is Sprite { Effect: not SpriteEffect.Glow } or Label { IsEmpty: false };
        return hasPictureOrText && vWidget is { Enabled: true, Alpha: > 0, Width: < BackgroundWidth };
    }

    /// <summary>Collects the buttons, pictures and texts below an object.</summary>
    /// <param name="vVisibleArea">Area outside which nothing is drawn, because a panel clips it.</param>
    private void CollectPartsBelow(SceneObject vParent, Rect vVisibleArea)
    {
        foreach (var vChild in vParent.ChildSpan)
        {
            if (!vChild.Active)
                continue;

            var vWidget = vChild.Get<Widget>();
            if (IsPart(vWidget))
            {
                // What is below a picture or text belongs to it, and isn't searched.
                AddPart(vWidget!.ScreenBounds.Intersect(vVisibleArea));
                continue;
            }

            var isClipping = vWidget is Panel { Clips: true };
            CollectPartsBelow(vChild, isClipping ? vWidget!.ScreenBounds.Intersect(vVisibleArea) : vVisibleArea);
        }
    }

    private void AddPart(Rect vPart)
    {
        if (vPart.IsEmpty)
            return;

        if (!IsInMiddle(vPart))
            m_vSideParts.Add(vPart);
        else
            m_vMiddleParts.Add(vPart.Centre.Y < 0 ? vPart : ExtendToTop(vPart));
    }
}
