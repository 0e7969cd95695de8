namespace Orvane.Engine;

/// <summary>
/// The tooltip and the focus frame, which lie over every scene. Their objects are made when first needed.
/// </summary>
internal sealed class UiOverlay
{
    private const float TipDelay = 0.4f;
    private const float TipWidth = 320;
    private const float TipGap = 8;
    private const float FrameMargin = 6;
    private const float ShadeAlpha = 0.5f;

    // Whoever has pressed a button in a fight leaves his mouse there, and the tip would hide what lies below until the
    // end.
    private const float TipSeconds = 8;

    private static readonly Vector2 TipPadding = new(16, 12);

    private SceneObject? root;
    private Sprite? frame;
    private Sprite? shade;
    private Sprite? tip;
    private Label? tipText;
    private TextPlate? tipPlate;
    private Component? tipCause;
    private bool isTipForPad;
    private float tipDue;
    private Widget? idleKeycap;

    public void Update(Ui ui)
    {
        ui.Keyboard.UpdateFocus();
        var focus = ui.Keyboard.Highlighted;
        UpdateFrame(focus);
        var spots = ui.Canvas.Spots;

        // A way back may have no button of its own. With the amber one, the whole window gets ready.
        var shaded =
            ui.PressFilter.BlockedTarget.OrNull() is not { } unheard ? null
            : UiTargets.IsControl(unheard) ? ui.Canvas.SpotOf(unheard)
            : UiTargets.DefaultButton;
        UpdateShade(shaded, 1 - ui.PressFilter.PauseProgress);
        var point = focus?.ScreenBounds.Centre ?? ui.Pointers.RestingPoint;

        // What is off can only say why.
        float seconds = focus is { TakesTouches: false } ? float.PositiveInfinity : TipSeconds;
        UpdateTip(point == null ? null : TipAt(spots, point.Value), seconds);
    }

    private static Spot? TipAt(ReadOnlySpan<Spot> spots, Vector2 point)
    {
        SceneObject? covering = null;
        for (int i = spots.Length - 1; i >= 0; i--)
        {
            var source = spots[i].Source;
            if (!source.IsShown || !spots[i].Contains(point))
                continue;
            if (source is TouchArea)
                covering = covering.OrNull() ?? source.Owner;
            else if (source is Label or Tooltip { Text.Length: > 0 })
                return covering.OrNull()?.IsInside(source.Owner) == false ? null : spots[i];
        }

        return null;
    }

    private void UpdateFrame(Spot? focus)
    {
        frame.OrNull()?.Owner.SetActive(focus != null);

        // With the frame elsewhere, the key of the amber button is for that.
        var idle =
            focus is { } framed && UiTargets.DefaultButton is { } amber && amber.Source.Owner != framed.Source.Owner
                ? amber.Source.Owner.Get<Button>().OrNull()?.Keycap
                : null;
        if (idle != idleKeycap)
        {
            idleKeycap.OrNull()?.Alpha = 1;
            idle.OrNull()?.Alpha = 0;
            idleKeycap = idle;
        }

        if (focus is not { } spot)
            return;
        frame = frame.OrNull() ?? NewSprite("focus");

        // The sign of its key hangs over the button's edge.
        var whole = spot.Source.Owner.Get<Button>().OrNull()?.Keycap.OrNull() is { IsShown: true } sign
            ? spot.ScreenBounds.Union(sign.ScreenBounds)
            : spot.ScreenBounds;
        var bounds = whole.Intersect(spot.Clip).Grown(FrameMargin);
        frame.Size = Vector2.Max(Vector2.Zero, bounds.Size);

        // What is coming or going would leave an empty frame.
        frame.Alpha = UiCanvas.AlphaOf(spot.Source.Owner);
        frame.Owner.LocalPosition = new Vector3(bounds.Centre, 0);
    }

    /// <summary>Shows whoever has pressed a button in vain that it gets ready while he lets it rest.</summary>
    private void UpdateShade(Spot? unheard, float share)
    {
        shade.OrNull()?.Owner.SetActive(unheard != null && share > 0);
        if (unheard is not { } spot || share <= 0)
            return;
        shade = shade.OrNull() ?? NewSprite("shade");
        var plate = spot.Source.Owner.Get<Button>().OrNull()?.Plate.OrNull();
        var bounds = plate?.ScreenBounds ?? spot.ScreenBounds;
        (shade.SpriteName, shade.Colour) = (plate?.SpriteName ?? "solid", Colour.Black with { A = ShadeAlpha });
        (shade.Fill, shade.FillStyle) = (share, FillStyle.FromRight);
        shade.Size = bounds.Size;
        shade.Owner.LocalPosition = new Vector3(bounds.Centre, 0);
    }

    private void UpdateTip(Spot? cause, float seconds)
    {
        if (cause?.Source != tipCause || Input.IsUsingGamepad != isTipForPad)
        {
            (tipCause, isTipForPad, tipDue) = (cause?.Source, Input.IsUsingGamepad, Time.UnscaledNow + TipDelay);
            tip.OrNull()?.Owner.SetActive(false);
        }

        bool due = cause != null && Time.UnscaledNow >= tipDue && Time.UnscaledNow - tipDue < seconds;
        if (due && tip.OrNull() is not { IsShown: true })
            ShowTip(cause!.Value);
        tip.OrNull()?.Owner.SetActive(due);
        if (due)
            PlaceTip(cause!.Value);
    }

    private void ShowTip(Spot cause)
    {
        if (!tip.Exists() || !tipText.Exists())
        {
            // The frame lies beneath it.
            if (!frame.Exists())
                (frame = NewSprite("focus")).Owner.SetActive(false);
            tip = NewSprite("tooltip");
            tipText = new SceneObject("text", tip.Owner).Add(new Label { Align = new Vector2(0, 0.5f) });
            tipPlate = tip.Owner.Add(new TextPlate { Label = tipText });
        }

        tipPlate.OrNull()?.Padding = 2 * TipPadding.X;
        tipText.Apply(Theme.Texts["small"]);
        tipText.Text = TextOf(cause.Source);
        (tipText.Overflow, tipText.Width) = (TextOverflow.Wrap, TipWidth - 2 * TipPadding.X);

        // With no room to spare, the least change of measure would push the last letter onto a line of its own.
        if (tipText.Block.Lines.Length == 1)
            tipText.Overflow = TextOverflow.Free;
        else
            tipText.Width = tipText.TextSize.X + 1;
        tip.Size = tipText.Size + 2 * TipPadding;
    }

    /// <summary>Its cause may move, and the window change its size.</summary>
    private void PlaceTip(in Spot cause)
    {
        if (!tip.Exists())
            return;

        // Where there is room, above its cause, so that the pointer does not hide it.
        var over = cause.ScreenBounds;
        var limit = Screen.Bounds.Max - tip.Size / 2 - new Vector2(TipGap);
        float lift = over.Height / 2 + TipGap + tip.Height / 2;
        if (MathF.Abs(over.Centre.Y + lift) > limit.Y)
            lift = -lift;

        // It leaps over a row of buttons that it would hide.
        if (HiddenAt(lift)?.ScreenBounds is { } row)
        {
            float beyond = row.Centre.Y - over.Centre.Y + MathF.Sign(lift) * (row.Height / 2 + TipGap + tip.Height / 2);
            lift = HiddenAt(beyond) == null ? beyond : lift;
        }

        tip.Owner.LocalPosition = new Vector3(PlaceAt(lift), 0);

        Vector2 PlaceAt(float y) => Vector2.Clamp(over.Centre + new Vector2(0, y), -limit, limit);

        Spot? HiddenAt(float y)
        {
            var bounds = Rect.Around(PlaceAt(y), tip.Size);
            foreach (ref readonly var spot in Ui.Current.Canvas.Spots)
            {
                if (spot.TakesTouches && !bounds.Intersect(spot.ScreenBounds).IsEmpty && UiTargets.CanFocus(spot))
                    return spot;
            }

            return null;
        }
    }

    private static string TextOf(Component cause) =>
        cause switch
        {
            Label cut => ColourTags.Escape(cut.PlainText),
            Tooltip tooltip => string.Join(
                '\n',
                tooltip.More.Prepend(tooltip.Text).Select(key => Localization.Get(key))
            ),
            _ => "",
        };

    private Sprite NewSprite(string name)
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
