namespace Orvane.Game;

/// <summary>What the panel covers. Whatever floats over the figures keeps out of it.</summary>
internal sealed class PanelSides
{
    /// <summary>It rarely changes.</summary>
    private const int FramesToALook = 10;

    /// <summary>From the middle of the screen, where nothing can give way sideways.</summary>
    private const float Aside = 240;

    /// <summary>What stands so close to a bar at the top looks like a piece of it.</summary>
    private const float Beside = 60;

    /// <summary>What is wider is no part but the shade behind some.</summary>
    private const float WidestPart = 440;

    private readonly List<Rect> m_vParts = new(64),
        m_vMiddle = new(16),
        m_vButtons = new(32);
    private long m_lLooked = -FramesToALook;

    public static PanelSides a_inst => Client.State<PanelSides>();

    /// <summary>Whether it lies under a bar or a score in the middle, or between these at the top.</summary>
    public bool Hides(Rect vPlace)
    {
        Look();
        foreach (var vPart in m_vMiddle)
        {
            if (!vPart.Intersect(vPlace).IsEmpty)
                return true;
        }

        return false;
    }

    /// <summary>How far that place must move from the edge of the screen for the panel to leave it free.</summary>
    public float WayOut(Rect vPlace)
    {
        Look();
        var (fWay, bLeft) = (0f, vPlace.Centre.X < 0);
        for (var i = 0; i < m_vParts.Count; i++)
        {
            var vPart = m_vParts[i];
            if (vPart.Centre.X < 0 != bLeft || vPlace.Moved(new Vector2(fWay, 0)).Intersect(vPart).IsEmpty)
                continue;

            // There it may meet one that it was clear of.
            fWay = bLeft ? vPart.Max.X - vPlace.Min.X + 1 : vPart.Min.X - vPlace.Max.X - 1;
            i = -1;
        }

        return fWay;
    }

    /// <summary>
    /// Where the picture is free of buttons and stick between two heights: from the last on the left to the first on
    /// the right.
    /// </summary>
    public (float Left, float Right) FreeAt(float fLow, float fHigh)
    {
        Look();
        var (fLeft, fRight) = (Screen.Bounds.Min.X, Screen.Bounds.Max.X);
        foreach (var vButton in m_vButtons)
        {
            if (vButton.Min.Y >= fHigh || vButton.Max.Y <= fLow)
                continue;

            if (vButton.Centre.X < 0)
                fLeft = MathF.Max(fLeft, vButton.Max.X);
            else
                fRight = MathF.Min(fRight, vButton.Min.X);
        }

        return (fLeft, fRight);
    }

    private void Look()
    {
        if (Time.Frame - m_lLooked < FramesToALook)
            return;

        m_lLooked = Time.Frame;
        m_vParts.Clear();
        m_vMiddle.Clear();
        m_vButtons.Clear();
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vScreen)
            return;

        CollectFrom(vScreen.a_vGameUIs);
        foreach (var vPanel in vScreen.m_vPanels ?? [])
            CollectFrom(vPanel);

        if (
            (vScreen as KQ_UIBaseMMO)?.a_vJoystickCtrl.OrNull()?.a_vFixedStick.OrNull() is { ActiveInTree: true } vStick
        )
        {
            AddButton(vStick.Get<Widget>()!);
        }
    }

    private void CollectFrom(SceneObject? vPanel)
    {
        if (vPanel.OrNull() is { ActiveInTree: true } vShown)
            Collect(vShown, Screen.Bounds);
    }

    private void AddButton(Widget vWidget)
    {
        if (MathF.Abs(vWidget.ScreenBounds.Centre.X) > Aside)
            m_vButtons.Add(vWidget.ScreenBounds);
    }

    private static Rect ToTheTop(Rect vPart) =>
        Rect.Between(vPart.Min - Vector2.UnitX * Beside, new Vector2(vPart.Max.X + Beside, Screen.Bounds.Max.Y));

    private void Collect(SceneObject vParent, Rect vSeen)
    {
        foreach (var vChild in vParent.ChildSpan)
        {
            if (!vChild.Active)
                continue;

            var vWidget = vChild.Get<Widget>();
            if (vWidget.Exists() && vChild.Get<Button>().Exists())
                AddButton(vWidget);

            var bDrawn = vWidget is Sprite { Effect: not SpriteEffect.Glow } or Label { IsEmpty: false };
            if (bDrawn && vWidget is { Enabled: true, Alpha: > 0, Width: < WidestPart })
            {
                var vPart = vWidget.ScreenBounds.Intersect(vSeen);
                if (!vPart.IsEmpty && MathF.Abs(vPart.Centre.X) > Aside)
                    m_vParts.Add(vPart);
                else if (!vPart.IsEmpty)
                    m_vMiddle.Add(vPart.Centre.Y < 0 ? vPart : ToTheTop(vPart));
            }
            else
            {
                Collect(vChild, vWidget is Panel { Clips: true } ? vWidget.ScreenBounds.Intersect(vSeen) : vSeen);
            }
        }
    }
}
