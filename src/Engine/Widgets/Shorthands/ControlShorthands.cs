namespace Orvane.Engine;

/// <summary>A list of callbacks that nobody sees or touches.</summary>
internal sealed class TriggerShorthand : WidgetShorthand
{
    protected override void Build() => AddButton(new Button());
}

internal class ButtonShorthand : WidgetShorthand
{
    private const float SideRoom = 20;
    private const float BesideGap = 8;

    protected virtual string DefaultStyle => "secondary";

    protected override void Build()
    {
        string styleName = Node.Take("style")?.Value ?? DefaultStyle;
        var style = Lookup(Theme.Buttons, styleName, "button style");
        Node.Move("sprite", Node, nameof(Sprite.SpriteName));
        var plate = PlaceSprite(style.Sprite, style.Size);
        var area = AddArea();

        // Plates that can be pressed have a lip at the bottom, so their middle lies higher.
        var face = Part("face", "object").Set("size", "fill").Set("at", $"center 0 {(style.Sink > 2 ? -2 : 0)}");
        var button = new Button
        {
            Style = styleName,
            Plate = plate,
            Sound = style.Sound,
            Shortcut = style.Key,
        };
        Link<Widget>(face, found => button.Face = found);

        // What a box or a switch has beside it is pressed with it.
        bool isNamed = Node.Has("key") || Node.Has("text");
        float beside = styleName is "switch" or "tick" ? Element.Take("captionWidth", isNamed ? 240f : 0) : 0;
        if (beside > 0)
        {
            (area.Size, area.Offset) = (
                plate.Size + new Vector2(beside + BesideGap, 0),
                new Vector2((beside + BesideGap) / 2, 0)
            );
        }
        var caption = isNamed || style.Sink > 2 ? AddCaption(button, style, face, beside) : null;
        if (Node.Has("icon"))
            AddIcon(button, face, styleName == "icon" ? null : caption);
        if (Node.Take("keycap") is { } cap)
        {
            var sign = Part("keycap", "keycap").Set("at", "bottom 0 12").Set("sign", cap.Value);
            Link<Widget>(sign, found => button.Keycap = found);
        }

        AddButton(button);
    }

    private LayoutNode AddCaption(Button button, ButtonStyle style, LayoutNode face, float beside)
    {
        var size = button.Plate!.Size;
        var caption = Part("caption", "label", face);
        Node.Move("key", caption).Move("text", caption);
        Link<Label>(caption, found => button.Caption = found);
        if (button.Style == "icon" && Node.Has("icon"))
            return caption.Set("style", "iconLabel").Set("at", "bottom 0 24").Set("size", $"{size.X + 32} 22");
        if (button.Style is "switch" or "tick")
            return caption.Set("at", $"left {size.X + BesideGap} 0").Set("size", $"{beside} {size.Y}");

        float fontSize = button.Style == "tab" ? Theme.Texts["body"].Size : Theme.CaptionSize(size.Y);
        caption
            .Set("fontSize", $"{fontSize}")
            .Set("weight", $"{style.Weight}")
            .Set("colour", $"#{style.Colour}")
            .Set("shadow", $"{style.Shadow}");
        return Node.Has("icon")
            ? caption
            : caption.Set("size", $"{-MathF.Min(SideRoom, size.X / 8)} -8").Set("lineSpacing", "-4");
    }

    /// <summary>In the middle, or before a caption, as a price has it.</summary>
    private void AddIcon(Button button, LayoutNode face, LayoutNode? caption)
    {
        float side = Element.Take("iconSize", MathF.Round(button.Plate!.Height * (caption == null ? 2 / 3f : 0.55f)));
        var icon = Part("icon", "sprite", caption ?? face).Set("size", $"{side}");
        Node.Move("icon", icon, "sprite");
        Link<Sprite>(icon, found => button.Icon = found);
        if (caption == null)
            return;
        caption.Set("at", $"center {side / 2 + 3} 0");
        icon.Set("at", $"left {-side - 6} 0");
    }
}

internal sealed class ToggleShorthand : ButtonShorthand
{
    protected override string DefaultStyle => "switch";

    protected override void Build()
    {
        // The toggle comes first, so that a click's callbacks see its new value.
        Element.Add<Toggle>();
        base.Build();
    }
}

internal sealed class GaugeShorthand : WidgetShorthand
{
    protected override void Build()
    {
        var style = Lookup(Theme.Gauges, Node.Take("style")?.Value ?? "progress", "gauge style");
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

internal sealed class SliderShorthand : WidgetShorthand
{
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

internal sealed class InputShorthand : WidgetShorthand
{
    protected override void Build()
    {
        var plate = PlaceSprite("field", new Vector2(320, 48));
        AddArea().KeepsDrag = true;
        var view = Part("view", "panel").Set("size", "-28 -8").Set("clips", "true");
        bool multiline = Node.Peek("multiline") == "true";
        var label = Text("label", view, multiline).Set("readsTags", "false");
        // A caret's width further on, or the caret would lie over its first letter.
        var hint = Text("hint", view, multiline)
            .Set("colour", "text3")
            .Set("at", multiline ? "top-left 5 6" : "left 5 0");
        var caret = Mark("caret", label);
        Node.Move("hint", hint, "key").Move("hintText", hint, "text");
        var field = Element.Add<TextField>();
        field.Plate = plate;
        Link<Label>(label, found => field.Label = found);
        Link<Label>(hint, found => field.Hint = found);
        Link<Sprite>(caret, found => field.Caret = found);
        if (!multiline)
            return;
        Link<Sprite>(Mark("middle", label), found => field.MiddleMark = found);
        Link<Sprite>(Mark("last", label), found => field.LastMark = found);
    }

    private LayoutNode Text(string name, LayoutNode view, bool multiline) =>
        multiline
            ? Part(name, "label", view).Set("at", "top-left 2 6").Set("width", "-6")
            : Part(name, "label", view).Set("at", "left 2 0");

    private LayoutNode Mark(string name, LayoutNode label) =>
        Part(name, "sprite", label)
            .Set("sprite", "solid")
            .Set("size", "2 22")
            .Set("pivot", "top-left")
            .Set("colour", "accent");
}

internal sealed class FigureShorthand : WidgetShorthand
{
    protected override void Build()
    {
        Place(new FigureView(), new Vector2(320, 440));
        AddArea().KeepsDrag = true;
    }
}
