namespace Orvane.Engine;

/// <summary>The element "trigger": an invisible list of callbacks that code can run.</summary>
internal sealed class TriggerShorthand : WidgetShorthand
{
    protected override void Build() => AddButton(new Button());
}

/// <summary>
/// The element "button": a button with a caption, an icon or both. Its look comes from a style of the theme.
/// </summary>
internal class ButtonShorthand : WidgetShorthand
{
    // Space between the edges of a button and its caption.
    private const float CaptionMargin = 20;

    // Space between a switch or tick box and the caption beside it.
    private const float CaptionGap = 8;

    // The width of a caption beside a switch, unless the layout says another.
    private const float DefaultCaptionWidth = 240;

    // Styles that move their caption further than this have a raised plate.
    private const float MinSinkOfRaisedPlate = 2;

    /// <summary>The style, unless the layout says another.</summary>
    protected virtual string DefaultStyle => "secondary";

    /// <summary>
    /// Adds the background, the caption, the icon and the keycap, as far as the layout asks for them.
    /// </summary>
    protected override void Build()
    {
        string styleName = Node.Take("style")?.Value ?? DefaultStyle;
        var style = FindNamed(Theme.Buttons, styleName, "button style");
        Node.Move("sprite", Node, nameof(Sprite.SpriteName));
        var plate = PlaceSprite(style.Sprite, style.Size);
        var area = AddArea();

        // A raised plate has a visible edge at the bottom, so the middle of its upper side is a little higher.
        bool isRaised = style.Sink > MinSinkOfRaisedPlate;
        var face = Part("face", "object").Set("size", "fill").Set("at", isRaised ? "center 0 -2" : "center 0 0");
        var button = new Button
        {
            Style = styleName,
            Plate = plate,
            Sound = style.Sound,
            Shortcut = style.Key,
        };
        Link<Widget>(face, found => button.Face = found);

        bool hasText = Node.Has("key") || Node.Has("text");
        float widthBeside = ReadWidthBeside(styleName, hasText);
        if (widthBeside > 0)
            IncludeCaption(area, plate, widthBeside);

        // Raised buttons always have a caption, because code can give them a text later.
        var caption = hasText || isRaised ? AddCaption(button, style, face, widthBeside) : null;
        if (Node.Has("icon"))
            AddIcon(button, face, styleName == "icon" ? null : caption);

        var key = Node.Take("keycap");
        if (key != null)
        {
            var keycap = Part("keycap", "keycap").Set("at", "bottom 0 12").Set("sign", key.Value);
            Link<Widget>(keycap, found => button.Keycap = found);
        }

        AddButton(button);
    }

    /// <summary>Returns the width of the caption beside a switch or tick box. Returns 0 for other buttons.</summary>
    private float ReadWidthBeside(string styleName, bool hasText)
    {
        bool isBox = styleName is "switch" or "tick";
        return isBox ? Element.Take("captionWidth", hasText ? DefaultCaptionWidth : 0) : 0;
    }

    /// <summary>Enlarges the touch area to the right, so that the player can also click the caption.</summary>
    private static void IncludeCaption(TouchArea area, Sprite plate, float captionWidth)
    {
        float addedWidth = captionWidth + CaptionGap;
        area.Size = plate.Size + new Vector2(addedWidth, 0);
        area.Offset = new Vector2(addedWidth / 2, 0);
    }

    /// <summary>
    /// Adds the caption. It is below the icon of an icon button, beside a switch or tick box, and otherwise on the
    /// button.
    /// </summary>
    private LayoutNode AddCaption(Button button, ButtonStyle style, LayoutNode face, float widthBeside)
    {
        var size = button.Plate!.Size;
        var caption = Part("caption", "label", face);
        Node.Move("key", caption).Move("text", caption);
        Link<Label>(caption, found => button.Caption = found);
        if (button.Style == "icon" && Node.Has("icon"))
            return caption.Set("style", "iconLabel").Set("at", "bottom 0 24").Set("size", $"{size.X + 32} 22");

        if (button.Style is "switch" or "tick")
            return caption.Set("at", $"left {size.X + CaptionGap} 0").Set("size", $"{widthBeside} {size.Y}");

        float fontSize = button.Style == "tab" ? Theme.Texts["body"].Size : Theme.CaptionSize(size.Y);
        caption
            .Set("fontSize", $"{fontSize}")
            .Set("weight", $"{style.Weight}")
            .Set("colour", $"#{style.Colour}")
            .Set("shadow", $"{style.Shadow}");

        // With an icon, the caption is only as wide as its text, so that both are centred together.
        if (Node.Has("icon"))
            return caption;

        float margin = MathF.Min(CaptionMargin, size.X / 8);
        return caption.Set("size", $"{-margin} -8").Set("lineSpacing", "-4");
    }

    /// <summary>Adds the icon: in the middle of the button, or before the caption, as in a price.</summary>
    /// <param name="face">The part that contains caption and icon.</param>
    /// <param name="caption">The caption that follows the icon, or null if the icon is in the middle.</param>
    private void AddIcon(Button button, LayoutNode face, LayoutNode? caption)
    {
        const float heightInMiddle = 2 / 3f;
        const float heightBeforeCaption = 0.55f;

        float defaultSize = MathF.Round(
            button.Plate!.Height * (caption == null ? heightInMiddle : heightBeforeCaption)
        );
        float size = Element.Take("iconSize", defaultSize);
        var icon = Part("icon", "sprite", caption ?? face).Set("size", $"{size}");
        Node.Move("icon", icon, "sprite");
        Link<Sprite>(icon, found => button.Icon = found);
        if (caption == null)
            return;

        // The caption moves to the right by half of what the icon needs, so that both together are in the middle.
        const float gap = 6;
        caption.Set("at", $"center {size / 2 + gap / 2} 0");
        icon.Set("at", $"left {-size - gap} 0");
    }
}

/// <summary>The element "toggle": a button that is on or off, see <see cref="Toggle"/>.</summary>
internal sealed class ToggleShorthand : ButtonShorthand
{
    protected override string DefaultStyle => "switch";

    protected override void Build()
    {
        // A click reaches the components in this order, so the callbacks of the button see the new value of the toggle.
        Element.Add<Toggle>();
        base.Build();
    }
}

/// <summary>The element "gauge": a <see cref="ProgressBar"/> in a style of the theme.</summary>
internal sealed class GaugeShorthand : WidgetShorthand
{
    /// <summary>Adds the background and the bar, which is inset by the margins of the style.</summary>
    protected override void Build()
    {
        var style = FindNamed(Theme.Gauges, Node.Take("style")?.Value ?? "progress", "gauge style");
        var bar = Part("bar", "sprite")
            .Set("sprite", style.Fill)
            .Set("at", $"{style.Inset.X} {style.Inset.Y}")
            .Set("size", $"{-style.Inset.X - style.Inset.Z} {-style.Inset.Y - style.Inset.W}");
        Node.Move("colour", bar);
        PlaceSprite(style.Back, new Vector2(240, 24));
        var progress = Element.Add<ProgressBar>();
        Link<Sprite>(bar, found => progress.Bar = found);
    }
}

/// <summary>The element "slider": a <see cref="Slider"/>.</summary>
internal sealed class SliderShorthand : WidgetShorthand
{
    /// <summary>Adds the track, the bar and the knob.</summary>
    protected override void Build()
    {
        Place(new Widget(), new Vector2(240, 44));
        AddArea().KeepsDrag = true;
        Part("track", "sprite").Set("sprite", "slider_track").Set("size", "-24 16");
        var bar = Part("bar", "sprite").Set("sprite", "slider_fill").Set("size", "-28 12");
        var knob = Part("knob", "sprite", bar).Set("sprite", "slider_knob").Set("size", "36 44");
        var slider = Element.Add<Slider>();
        Link<Sprite>(bar, found => slider.Bar = found);
        Link<Sprite>(knob, found => slider.Knob = found!.Owner);
    }
}

/// <summary>The element "input": a <see cref="TextField"/> with one or several lines.</summary>
internal sealed class InputShorthand : WidgetShorthand
{
    /// <summary>
    /// Adds the background, the labels for text and hint, and the sprites that show the caret and the selection.
    /// </summary>
    protected override void Build()
    {
        var plate = PlaceSprite("field", new Vector2(320, 48));
        AddArea().KeepsDrag = true;
        var view = Part("view", "panel").Set("size", "-28 -8").Set("clips", "true");
        bool multiline = Node.Peek("multiline") == "true";
        var label = AddLabel("label", view, multiline).Set("readsTags", "false");

        // The hint begins a little further to the right, so that the caret does not cover its first letter.
        var hint = AddLabel("hint", view, multiline)
            .Set("colour", "text3")
            .Set("at", multiline ? "top-left 5 6" : "left 5 0");
        var caret = AddMark("caret", label);
        Node.Move("hint", hint, "key").Move("hintText", hint, "text");
        var field = Element.Add<TextField>();
        field.Plate = plate;
        Link<Label>(label, found => field.Label = found);
        Link<Label>(hint, found => field.Hint = found);
        Link<Sprite>(caret, found => field.Caret = found);
        if (!multiline)
            return;

        Link<Sprite>(AddMark("middle", label), found => field.MiddleMark = found);
        Link<Sprite>(AddMark("last", label), found => field.LastMark = found);
    }

    private LayoutNode AddLabel(string name, LayoutNode view, bool multiline) =>
        multiline
            ? Part(name, "label", view).Set("at", "top-left 2 6").Set("width", "-6")
            : Part(name, "label", view).Set("at", "left 2 0");

    /// <summary>Adds a sprite that shows the caret or marks selected text.</summary>
    private LayoutNode AddMark(string name, LayoutNode label) =>
        Part(name, "sprite", label)
            .Set("sprite", "solid")
            .Set("size", "2 22")
            .Set("pivot", "top-left")
            .Set("colour", "accent");
}

/// <summary>The element "figure": a <see cref="FigureView"/>, which the player can turn.</summary>
internal sealed class FigureShorthand : WidgetShorthand
{
    /// <summary>Adds the view and lets the player drag it.</summary>
    protected override void Build()
    {
        Place(new FigureView(), new Vector2(320, 440));
        AddArea().KeepsDrag = true;
    }
}
