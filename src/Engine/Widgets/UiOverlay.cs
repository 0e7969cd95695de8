namespace Orvane.Engine;

/// <summary>
/// Shows the tooltip and the highlight of the focused control. They are in front of everything else and stay when
/// another scene opens. Their objects are created when they are first needed.
/// </summary>
internal sealed class UiOverlay
{
    // How long the mouse or the focus must rest on a control before its tooltip appears.
    private const float SecondsUntilTooltip = 0.4f;

    // How long a tooltip is shown. After a click in a fight, the mouse often stays where it is, and the tooltip would
    // hide a part of the fight until the end.
    private const float TooltipSeconds = 8;

    private const float TooltipWidth = 320;
    private const float TooltipGap = 8;

    /// <summary>Greatest distance between the centres of a tooltip and of what it describes.</summary>
    private const float FarthestTooltip = 200;

    private const float HighlightMargin = 6;

    /// <summary>How long the highlight stays invisible in a new window, and then how long it fades in.</summary>
    private const float HighlightFadeSeconds = 0.1f;

    private static readonly Vector2 TooltipPadding = new(16, 12);

    private SceneObject? root;
    private Sprite? highlight;

    // The popup in front when the highlight was last invisible, and when it begins to fade in.
    private PopupLayer? highlightedPopup;
    private float highlightAppearsAt;

    private Sprite? tooltip;
    private Label? tooltipLabel;
    private TextPlate? tooltipPlate;

    // What the tooltip describes, and when it appears.
    private Component? tooltipSource;
    private float tooltipAppearsAt;
    private bool isTooltipForGamepad;

    // The keycap of the default button while it is hidden.
    private Widget? hiddenKeycap;

    /// <summary>Updates everything in each frame, before the interface is laid out.</summary>
    public void Update(Ui ui)
    {
        ui.Keyboard.Focus.Update();
        var focus = ui.Keyboard.FocusedControl;
        UpdateHighlight(focus ?? ui.Keyboard.Focus.ControlDuringAnimation);
        UpdateKeycapOfDefaultButton(focus);
        UpdateTooltip(ui, focus);
    }

    /// <summary>Places the highlight around the focused control.</summary>
    private void UpdateHighlight(Spot? focus)
    {
        // When one popup follows another, the screen behind them gets the focus in between. The highlight would flash
        // up there if it appeared at once.
        if (focus == null || highlightedPopup != UiTargets.FrontPopup)
        {
            highlightedPopup = UiTargets.FrontPopup;
            highlightAppearsAt = Time.CappedNow + HighlightFadeSeconds;
        }

        highlight.OrNull()?.Owner.SetActive(focus != null);
        if (focus is not { } spot)
            return;

        highlight = highlight.OrNull() ?? CreateSprite("focus");
        var visibleBounds = IncludeKeycap(spot).Intersect(spot.Clip).Grown(HighlightMargin);
        highlight.Size = Vector2.Max(Vector2.Zero, visibleBounds.Size);
        highlight.Owner.LocalPosition = new Vector3(visibleBounds.Centre, 0);

        // While a window opens or closes, its controls are transparent. The highlight must not be visible without them.
        float fadedIn = Math.Clamp((Time.CappedNow - highlightAppearsAt) / HighlightFadeSeconds, 0, 1);
        highlight.Alpha = fadedIn * UiCanvas.AlphaOf(spot.Owner);
    }

    /// <summary>Returns the bounds of a control and its keycap, which extends beyond the edge of the button.</summary>
    private static Rect IncludeKeycap(Spot spot)
    {
        var keycap = spot.Owner.Get<Button>().OrNull()?.Keycap.OrNull();
        return keycap is { IsShown: true } ? spot.ScreenBounds.Union(keycap.ScreenBounds) : spot.ScreenBounds;
    }

    /// <summary>
    /// Hides the keycap of the default button while another control has the focus, because the key then clicks that
    /// control.
    /// </summary>
    private void UpdateKeycapOfDefaultButton(Spot? focus)
    {
        var keycap = FindUnusedKeycap(focus);
        if (keycap == hiddenKeycap)
            return;

        hiddenKeycap.OrNull()?.Alpha = 1;
        keycap.OrNull()?.Alpha = 0;
        hiddenKeycap = keycap;
    }

    private static Widget? FindUnusedKeycap(Spot? focus)
    {
        if (focus is not { } focused || UiTargets.DefaultButton is not { } defaultButton)
            return null;

        bool hasFocus = defaultButton.Owner == focused.Owner;
        return hasFocus ? null : defaultButton.Owner.Get<Button>().OrNull()?.Keycap;
    }

    /// <summary>Shows the tooltip of the focused control, or of what is under the mouse.</summary>
    private void UpdateTooltip(Ui ui, Spot? focus)
    {
        var mouse = ui.Pointers.HasJustClicked ? null : ui.Pointers.RestingPoint;
        var point = focus?.ScreenBounds.Centre ?? mouse;
        var source = point == null ? null : FindTooltipAt(ui.Canvas.Spots, point.Value);

        bool hasSourceChanged = source?.Source != tooltipSource || Input.IsUsingGamepad != isTooltipForGamepad;
        if (hasSourceChanged)
        {
            tooltipSource = source?.Source;
            isTooltipForGamepad = Input.IsUsingGamepad;
            tooltipAppearsAt = Time.UnscaledNow + SecondsUntilTooltip;
            tooltip.OrNull()?.Owner.SetActive(false);
        }

        // The tooltip of a focused control that is disabled explains why, so it stays.
        bool isFocusDisabled = focus is { TakesTouches: false };
        float maxSeconds = isFocusDisabled ? float.PositiveInfinity : TooltipSeconds;
        float secondsShown = Time.UnscaledNow - tooltipAppearsAt;
        bool isVisible = source != null && secondsShown >= 0 && secondsShown < maxSeconds;
        if (isVisible && tooltip.OrNull() is not { IsShown: true })
        {
            FillTooltip(source!.Value);
            if (source.Value.Source is Tooltip && IsOnScreen(tooltipLabel!.PlainText))
            {
                // The player can read it already, and the tooltip might even cover it. So its time counts as over.
                tooltipAppearsAt = float.NegativeInfinity;
                isVisible = false;
            }
        }

        tooltip.OrNull()?.Owner.SetActive(isVisible);
        if (isVisible)
            PlaceTooltip(source!.Value);
    }

    /// <summary>
    /// Returns the topmost tooltip or cut label at a point. Returns null if a control that does not belong to it covers
    /// it.
    /// </summary>
    private static Spot? FindTooltipAt(ReadOnlySpan<Spot> spots, Vector2 point)
    {
        SceneObject? topmostControl = null;
        for (int i = spots.Length - 1; i >= 0; i--)
        {
            var source = spots[i].Source;
            if (!source.IsShown || !spots[i].Contains(point))
                continue;

            if (source is TouchArea)
            {
                topmostControl = topmostControl.OrNull() ?? source.Owner;
            }
            else if (source is Label or Tooltip { Text.Length: > 0 })
            {
                bool isCovered = topmostControl.Exists() && !topmostControl.IsInside(source.Owner);
                return isCovered ? null : spots[i];
            }
        }

        return null;
    }

    private static bool IsOnScreen(string text)
    {
        foreach (ref readonly var placed in Ui.Current.Canvas.Widgets)
        {
            if (placed.Widget.OrNull() is Label { Block.IsCut: false } label && label.PlainText == text)
                return true;
        }

        return false;
    }

    /// <summary>Shows the text of a tooltip, and adapts the size to it.</summary>
    private void FillTooltip(Spot source)
    {
        if (!tooltip.Exists() || !tooltipLabel.Exists())
            CreateTooltip();

        tooltipPlate.OrNull()?.Padding = 2 * TooltipPadding.X;
        tooltipLabel!.Apply(Theme.Texts["small"]);
        tooltipLabel.Text = GetTooltipText(source.Source);
        tooltipLabel.Overflow = TextOverflow.Wrap;
        tooltipLabel.Width = TooltipWidth - 2 * TooltipPadding.X;

        // Makes the tooltip only as wide as its text. Several lines need a little more, because a rounding error could
        // otherwise move the last word to another line.
        if (tooltipLabel.Block.Lines.Length == 1)
            tooltipLabel.Overflow = TextOverflow.Free;
        else
            tooltipLabel.Width = tooltipLabel.TextSize.X + 1;

        tooltip!.Size = tooltipLabel.Size + 2 * TooltipPadding;
    }

    /// <summary>Creates the objects of the tooltip when it is first needed.</summary>
    private void CreateTooltip()
    {
        // Objects that are created later are in front, so the highlight must exist before the tooltip.
        if (!highlight.Exists())
        {
            highlight = CreateSprite("focus");
            highlight.Owner.SetActive(false);
        }

        tooltip = CreateSprite("tooltip");
        tooltipLabel = new SceneObject("text", tooltip.Owner).Add(new Label { Align = new Vector2(0, 0.5f) });
        tooltipPlate = tooltip.Owner.Add(new TextPlate { Label = tooltipLabel });
    }

    /// <summary>
    /// Places the tooltip above its source, or below if there is not enough space. Runs in each frame, because the
    /// source can move.
    /// </summary>
    private void PlaceTooltip(in Spot source)
    {
        if (!tooltip.Exists())
            return;

        var sourceBounds = source.ScreenBounds;
        var centre = sourceBounds.Centre;
        var limit = Screen.Bounds.Max - tooltip.Size / 2 - new Vector2(TooltipGap);
        float shift = sourceBounds.Height / 2 + TooltipGap + tooltip.Height / 2;
        if (MathF.Abs(centre.Y + shift) > limit.Y)
            shift = -shift;

        // If the tooltip would cover another control, it moves beyond that one. If there are more controls, or if the
        // control is so large that the tooltip would be far from its source, the tooltip stays.
        var covered = FindControlUnderTooltip(ClampToScreen(centre, shift, limit));
        if (covered != null)
        {
            var coveredBounds = covered.Value.ScreenBounds;
            float distance = coveredBounds.Height / 2 + TooltipGap + tooltip.Height / 2;
            float shiftBeyond = coveredBounds.Centre.Y - centre.Y + MathF.Sign(shift) * distance;
            bool isNearSource = MathF.Abs(shiftBeyond) <= FarthestTooltip;
            if (isNearSource && FindControlUnderTooltip(ClampToScreen(centre, shiftBeyond, limit)) == null)
                shift = shiftBeyond;
        }

        tooltip.Owner.LocalPosition = new Vector3(ClampToScreen(centre, shift, limit), 0);
    }

    private static Vector2 ClampToScreen(Vector2 centre, float shift, Vector2 limit) =>
        Vector2.Clamp(centre + new Vector2(0, shift), -limit, limit);

    /// <summary>Returns a control that the tooltip would cover at a place, or null.</summary>
    private Spot? FindControlUnderTooltip(Vector2 tooltipCentre)
    {
        var bounds = Rect.Around(tooltipCentre, tooltip!.Size);
        foreach (ref readonly var spot in Ui.Current.Canvas.Spots)
        {
            if (spot.TakesTouches && !bounds.Intersect(spot.ScreenBounds).IsEmpty && UiTargets.CanFocus(spot))
                return spot;
        }

        return null;
    }

    /// <summary>Returns the lines of a tooltip, or the whole text of a label that is cut off.</summary>
    private static string GetTooltipText(Component source) =>
        source switch
        {
            Label cutLabel => ColourTags.Escape(cutLabel.PlainText),
            Tooltip tip => string.Join('\n', tip.More.Prepend(tip.Text).Select(key => Localization.Get(key))),
            _ => "",
        };

    private Sprite CreateSprite(string name)
    {
        if (!root.Exists())
        {
            root = new SceneObject("ui_overlay");
            root.Add(new UiRoot { Depth = int.MaxValue });
            root.KeepAcrossScenes();
        }

        return new SceneObject(name, root).Add(new Sprite { SpriteName = name });
    }
}
