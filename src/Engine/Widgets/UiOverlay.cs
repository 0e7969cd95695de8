namespace Orvane.Engine;

/// <summary>The tooltip and the focus frame, which lie over every scene. Their objects are made when first needed.</summary>
internal sealed class UiOverlay
{
    private const float TipDelay = 0.4f;
    private const float TipWidth = 320;
    private const float TipGap = 8;
    private const float SignHeight = 18;
    private const float FrameMargin = 6;
    private const float ShadeAlpha = 0.5f;
    private const float HintSeconds = 2;
    private const float Swelling = 0.4f;

    // Whoever has pressed a button in a fight leaves his mouse there, and the tip would hide what lies below until the end.
    private const float TipSeconds = 8;

    private static readonly Vector2 TipPadding = new(16, 12);
    private static readonly Vector2 SignPadding = new(7, 2);

    private SceneObject? root;
    private Sprite? frame;
    private Sprite? shade;
    private Sprite? tip;
    private Label? tipText;
    private TextPlate? tipPlate;
    private Component? tipCause;
    private bool isTipForPad;
    private string? tipAdvice;
    private (Widget? Own, Widget? Amber) hiddenKeycaps;
    private float tipDue;

    public void Update(Ui ui)
    {
        ui.Keyboard.SettleFrame();
        var focus = ui.Keyboard.SeenFocus;
        UpdateFrame(focus);
        var spots = ui.Canvas.Spots;

        // A way back may have no button of its own. With the amber one, the whole window gets ready.
        var shaded = ui.Intent.Unheard.OrNone() is not { } unheard ? null
            : UiReach.IsControl(unheard) ? ui.Canvas.SpotOf(unheard) : UiReach.Default;
        UpdateShade(shaded, 1 - ui.Intent.Rested);
        var (target, at) = ui.Blows.Unheard;
        float hint = MathF.Max(0, 1 - (Time.Watched - at) / HintSeconds);
        var struck = hint > 0 && target.Exists() && ui.Canvas.SpotOf(target) is { } button && UiReach.IsReachable(button)
            ? button
            : (Spot?)null;
        if ((struck ?? (focus is { } framed && IsSign(framed) ? focus : null)) is { } signed)
            UpdateTip(signed, delay: 0, float.PositiveInfinity, struck == null ? null : ui.Blows.Advice);
        else
        {
            var point = focus?.ScreenBounds.Centre ?? ui.Pointers.RestingPoint;

            // What is off can only say why.
            float seconds = focus is { TakesTouches: false } ? float.PositiveInfinity : TipSeconds;
            UpdateTip(point == null ? null : TipAt(spots, point.Value), TipDelay, seconds);
        }

        // Whoever has struck a button in vain cannot miss which key presses it.
        tip.OrNone()?.Owner.LocalScale = Vector3.One * (struck == null ? 1 : 1 + Swelling * hint);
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
                covering = covering.OrNone() ?? source.Owner;
            else if (source is Label or Tooltip { Text.Length: > 0 })
                return covering.OrNone()?.IsInside(source.Owner) == false ? null : spots[i];
        }

        return null;
    }

    private static Widget? KeycapOf(Spot? button) => button?.Source.Owner.Get<Button>().OrNone()?.Keycap;

    private void UpdateFrame(Spot? focus)
    {
        frame.OrNone()?.Owner.SetActive(focus != null);

        // What presses the amber button over a fight is for the framed one now, which shows its sign.
        var amber = focus is { } signed && IsSign(signed) ? UiReach.Default : null;
        var keycaps = (KeycapOf(focus), KeycapOf(amber));
        if (keycaps != hiddenKeycaps)
        {
            hiddenKeycaps.Own.OrNone()?.Alpha = 1;
            hiddenKeycaps.Amber.OrNone()?.Alpha = 1;
            keycaps.Item1.OrNone()?.Alpha = 0;
            keycaps.Item2.OrNone()?.Alpha = 0;
            hiddenKeycaps = keycaps;
        }

        if (focus is not { } spot)
            return;
        frame = frame.OrNone() ?? NewSprite("focus");
        var bounds = spot.ScreenBounds.Intersect(spot.Clip).Grown(FrameMargin);
        frame.Size = Vector2.Max(Vector2.Zero, bounds.Size);

        // What is coming or going would leave an empty frame.
        frame.Alpha = UiCanvas.AlphaOf(spot.Source.Owner);
        frame.Owner.LocalPosition = new Vector3(bounds.Centre, 0);
    }

    /// <summary>Shows whoever has pressed a button in vain that it gets ready while he lets it rest.</summary>
    private void UpdateShade(Spot? unheard, float share)
    {
        shade.OrNone()?.Owner.SetActive(unheard != null && share > 0);
        if (unheard is not { } spot || share <= 0)
            return;
        shade = shade.OrNone() ?? NewSprite("shade");
        var plate = spot.Source.Owner.Get<Button>().OrNone()?.Plate.OrNone();
        var bounds = plate?.ScreenBounds ?? spot.ScreenBounds;
        (shade.SpriteName, shade.Colour) = (plate?.SpriteName ?? "solid", Colour.Black with { A = ShadeAlpha });
        (shade.Fill, shade.FillStyle) = (share, FillStyle.FromRight);
        shade.Size = bounds.Size;
        shade.Owner.LocalPosition = new Vector3(bounds.Centre, 0);
    }

    /// <param name="advice">The key of a text about the sign that would stand there.</param>
    private void UpdateTip(Spot? cause, float delay, float seconds, string? advice = null)
    {
        if (cause?.Source != tipCause || Input.ByPad != isTipForPad || advice != tipAdvice)
        {
            (tipCause, isTipForPad, tipAdvice, tipDue) = (cause?.Source, Input.ByPad, advice, Time.Running + delay);
            tip.OrNone()?.Owner.SetActive(false);
        }

        bool due = cause != null && Time.Running >= tipDue && Time.Running - tipDue < seconds;
        if (due && tip.OrNone() is not { IsShown: true })
            ShowTip(cause!.Value);
        tip.OrNone()?.Owner.SetActive(due);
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

        // The sign of a key sits where the button has it, which the frame covers. A gamepad's is a plate already.
        bool isSign = IsPlainSign(cause);
        var padding = isSign ? SignPadding : TipPadding;
        tipPlate.OrNone()?.Padding = 2 * padding.X;
        tip.SpriteName = !isSign ? "tooltip" : Input.ByPad ? "" : "keycap";
        tipText.Apply(Theme.Texts[isSign && !Input.ByPad ? "keycap" : tipAdvice == null ? "small" : "value"]);
        string text = TextOf(cause.Source);
        tipText.Text = tipAdvice == null ? text : Localization.Format(tipAdvice, text);
        (tipText.Overflow, tipText.Width) = (TextOverflow.Wrap, TipWidth - 2 * TipPadding.X);

        // With no room to spare, the least change of measure would push the last letter onto a line of its own.
        if (tipText.Block.Lines.Length == 1)
            tipText.Overflow = TextOverflow.Free;
        else
            tipText.Width = tipText.TextSize.X + 1;
        tip.Size = tipText.Size + 2 * padding;
    }

    /// <summary>Its cause may move, and the window change its size.</summary>
    private void PlaceTip(in Spot cause)
    {
        if (!tip.Exists())
            return;

        // Where there is room, above its cause, so that the pointer does not hide it; but above a button stands what it answers.
        var over = cause.ScreenBounds;
        var limit = Screen.Bounds.Max - tip.Size / 2 - new Vector2(TipGap);
        float lift = IsPlainSign(cause)
            ? -over.Height / 2
            : (over.Height / 2 + (tipAdvice == null ? TipGap : SignHeight) + tip.Height / 2) * (cause.Source is TouchArea ? -1 : 1);
        if (MathF.Abs(over.Centre.Y + lift) > limit.Y)
            lift = -lift;

        // It leaps over a row of buttons that it would hide.
        if (cause.Source is not TouchArea && HiddenAt(lift)?.ScreenBounds is { } row)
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
                if (spot.TakesTouches && !bounds.Intersect(spot.ScreenBounds).IsEmpty && UiReach.CanFocus(spot))
                    return spot;
            }

            return null;
        }
    }

    /// <summary>A button that is off says why instead.</summary>
    private static bool IsSign(in Spot cause) =>
        cause is { Source: TouchArea, TakesTouches: true } && Ui.Current.Blows.AreKeptFrom(cause.Source.Owner);

    private bool IsPlainSign(in Spot cause) => tipAdvice == null && IsSign(cause);

    private static string TextOf(Component cause) => cause switch
    {
        Label cut => ColourTags.Quote(cut.PlainText),
        Tooltip tooltip => string.Join('\n', tooltip.More.Prepend(tooltip.Text).Select(key => Localization.Get(key))),
        _ when cause.Owner.Get<Button>() is { Shortcut: Key.Escape } => "[Pause]",
        _ => cause.Owner.FindAbove<Proposal>() is { IsFree: true } ? "[GoOn]" : "[Answer]",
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
