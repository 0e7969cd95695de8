namespace Orvane.Engine;

/// <summary>The tooltip and the focus frame, which lie over every scene. Their objects are made when first needed.</summary>
internal sealed class UiOverlay
{
    private const float TipDelay = 0.4f;
    private const float TipWidth = 320;
    private const float TipGap = 8;
    private const float FrameMargin = 6;
    private const float FillingAlpha = 0.45f;
    private const float HintSeconds = 2;
    [TextKey] private const string HoldKey = "text_key_ui_hold";

    // Whoever has pressed a button in a fight leaves his mouse there, and the tip would hide what lies below until the end.
    private const float TipSeconds = 8;

    private static readonly Vector2 TipPadding = new(16, 12);
    private static readonly Vector2 SignPadding = new(7, 2);

    private SceneObject? root;
    private Sprite? frame;
    private Sprite? filling;
    private Sprite? tip;
    private Label? tipText;
    private TextPlate? tipPlate;
    private Component? tipCause;
    private bool isTipForPad;
    private Widget? hiddenKeycap;
    private float tipDue;

    public void Update(Ui ui)
    {
        ui.Keyboard.SettleFrame();
        var focus = ui.IsTyping ? null : ui.Keyboard.Focus;
        UpdateFrame(focus);
        var spots = ui.Canvas.Spots;
        UpdateFilling(ui.Intent.Held is { } held ? SpotOf(spots, held.Target) : null, ui.Intent.Held?.Share ?? 0);
        if (HintOn(ui, spots, focus) is { } hinted)
            UpdateTip(hinted, delay: 0, float.PositiveInfinity);
        else
        {
            var point = focus?.ScreenBounds.Centre ?? ui.Pointers.RestingPoint;
            UpdateTip(point == null ? null : TipAt(spots, point.Value), TipDelay, TipSeconds);
        }
    }

    /// <summary>What has to be pressed in another way than the player does, or is used to.</summary>
    private static Spot? HintOn(Ui ui, ReadOnlySpan<Spot> spots, Spot? focus)
    {
        var (target, at) = ui.Intent.Unheard;
        if (target.Exists() && Time.Watched - at < HintSeconds && SpotOf(spots, target) is { } tapped)
            return tapped;
        return focus is { } framed && ui.Intent.AnswersNoBlow(framed.Source.Owner) ? framed : null;
    }

    private static Spot? SpotOf(ReadOnlySpan<Spot> spots, SceneObject target)
    {
        foreach (ref readonly var spot in spots)
        {
            if (spot.Source is TouchArea && spot.Source.Owner == target)
                return spot;
        }

        return null;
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

    private void UpdateFrame(Spot? focus)
    {
        frame.OrNone()?.Owner.SetActive(focus != null);
        var keycap = focus?.Source.Owner.Get<Button>().OrNone()?.Keycap;
        if (keycap != hiddenKeycap)
        {
            hiddenKeycap.OrNone()?.Alpha = 1;
            keycap.OrNone()?.Alpha = 0;
            hiddenKeycap = keycap;
        }

        if (focus is not { } spot)
            return;
        frame = frame.OrNone() ?? NewSprite("focus");
        var bounds = spot.ScreenBounds.Intersect(spot.Clip).Grown(FrameMargin);
        frame.Size = Vector2.Max(Vector2.Zero, bounds.Size);
        frame.Owner.LocalPosition = new Vector3(bounds.Centre, 0);
    }

    /// <summary>Shows how much of it has been held.</summary>
    private void UpdateFilling(Spot? held, float share)
    {
        filling.OrNone()?.Owner.SetActive(held != null);
        if (held is not { } spot)
            return;
        filling = filling.OrNone() ?? NewSprite("solid");
        filling.Alpha = FillingAlpha;
        var bounds = spot.ScreenBounds.Grown(-FrameMargin);
        filling.Size = bounds.Size * new Vector2(Math.Clamp(share, 0, 1), 1);
        filling.Owner.LocalPosition = new Vector3(bounds.Min + filling.Size / 2, 0);
    }

    private void UpdateTip(Spot? cause, float delay, float seconds)
    {
        if (cause?.Source != tipCause || Input.ByPad != isTipForPad)
        {
            (tipCause, isTipForPad, tipDue) = (cause?.Source, Input.ByPad, Time.Running + delay);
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
        bool isSign = IsSign(cause);
        var padding = isSign ? SignPadding : TipPadding;
        tipPlate.OrNone()?.Padding = 2 * padding.X;
        tip.SpriteName = !isSign ? "tooltip" : Input.ByPad ? "" : "keycap";
        tipText.Apply(Theme.Texts[isSign && !Input.ByPad ? "keycap" : "small"]);
        tipText.Text = TextOf(cause.Source);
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
        float lift = IsSign(cause) ? -over.Height / 2 : (over.Height / 2 + TipGap + tip.Height / 2) * (cause.Source is TouchArea ? -1 : 1);
        var centre = over.Centre + new Vector2(0, MathF.Abs(over.Centre.Y + lift) <= limit.Y ? lift : -lift);
        tip.Owner.LocalPosition = new Vector3(Vector2.Clamp(centre, -limit, limit), 0);
    }

    private static bool IsSign(in Spot cause) => cause.Source is TouchArea && Ui.Current.Intent.AnswersNoBlow(cause.Source.Owner);

    private static string TextOf(Component cause) => cause switch
    {
        Label cut => ColourTags.Quote(cut.PlainText),
        Tooltip tooltip => string.Join('\n', tooltip.More.Prepend(tooltip.Text).Select(key => Localization.Get(key))),
        _ when !Ui.Current.Intent.AnswersNoBlow(cause.Owner) => Localization.Get(HoldKey),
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
