namespace Orvane.Engine;

/// <summary>Any object. It becomes a widget only by an attribute that needs one.</summary>
internal sealed class ObjectShorthand : WidgetShorthand
{
    private static readonly string[] WidgetAttributes =
    [
        "at",
        "size",
        "width",
        "height",
        "alpha",
        "depth",
        "motion",
        "touch",
        "click",
    ];

    protected override void Build()
    {
        if (Node.Has("sprite"))
            PlaceFrame(SpriteShorthand.Prepare(Node));
        else if (WidgetAttributes.Any(Node.Has))
            PlaceFrame(new Widget());
    }
}

internal sealed class UiShorthand : WidgetShorthand
{
    protected override void Build() => Element.Add<UiRoot>();
}

internal sealed class PanelShorthand : WidgetShorthand
{
    protected override void Build() => PlaceFrame(new Panel());
}

internal sealed class SpriteShorthand : WidgetShorthand
{
    public static Sprite Prepare(LayoutNode node)
    {
        node.Move("sprite", node, nameof(Sprite.SpriteName));
        return new Sprite();
    }

    protected override void Build() =>
        Place(Prepare(Node), Assets.Find<Drawing>(Node.Peek(nameof(Sprite.SpriteName))).OrNull()?.Size ?? default);
}

/// <summary>Darkens the whole screen behind a popup and takes the touches meant for it.</summary>
internal sealed class VeilShorthand : WidgetShorthand
{
    protected override void Build()
    {
        // Far larger than any frame that a popup may be placed in.
        const float reach = 16000;
        Node.Default("colour", "veil");
        var veil = PlaceSprite("solid", new Vector2(reach));

        // It comes as gradually as it goes, so the screen does not flicker when one popup follows another.
        Element.Object.Add(
            new FadeTween
            {
                To = veil.Alpha,
                Duration = Theme.Motions["close"].Seconds,
                Ease = Ease.QuadIn,
                Replays = true,
            }
        );
        Element.Object.Add<Afterimage>();
        Element.Object.Add<PopupLayer>();
        AddArea();
        if (Node.Has("click"))
            AddButton(new Button());
    }
}

internal sealed class LabelShorthand : WidgetShorthand
{
    protected override void Build()
    {
        var label = new Label();
        label.Apply(Lookup(Theme.Texts, Node.Take("style")?.Value ?? "body", "text style"));
        label.Face = new FontFace(
            Element.Take("weight", label.Face.Weight),
            Element.Take("condensed", label.Face.Condensed)
        );
        label.Overflow =
            Node.Has("size") || Node.Has("height") ? TextOverflow.Fit
            : Node.Has("width") ? TextOverflow.Wrap
            : TextOverflow.Free;
        var align = TakePoint("align");
        Place(label);
        label.Align = align ?? label.Pivot with { Y = 0.5f };
        Element.Add<LocalizedLabel>();
    }
}

/// <summary>A short text on a sprite that grows with it: a badge, a key cap, a ribbon, a title.</summary>
internal sealed class PlateShorthand : WidgetShorthand
{
    protected override void Build()
    {
        var label = Part("label", "label").Set("at", $"center 0 {Element.Take("drop", 0f)}");
        Node.Default("style", "badge").Move("style", label).Move("key", label).Move("text", label);
        var sprite = Place(SpriteShorthand.Prepare(Node.Default("sprite", "badge")), new Vector2(24));
        var plate = Element.Object.Add(
            new TextPlate { LeastWidth = sprite.Width, Padding = Element.Take("padding", 14f) }
        );
        Link<Label>(label, found => plate.Label = found);
    }
}

internal sealed class KeycapShorthand : WidgetShorthand
{
    protected override void Build()
    {
        var label = Part("label", "label").Set("style", "keycap").Set("at", "center 0 -2");
        var plate = PlaceSprite("keycap", new Vector2(24));
        string sign = Node.Take("sign")?.Value ?? "";
        Lookup(KeyPrompts.All, sign, "key");
        var cap = Element.Object.Add(
            new Keycap
            {
                Sign = sign,
                Plate = plate,
                LeastWidth = plate.Width,
                Touched = Element.Take("touched", ""),
            }
        );
        Link<Label>(label, found => cap.Letters = found);
    }
}

internal sealed class WindowShorthand : WidgetShorthand
{
    protected override void Build()
    {
        const float shadow = 48;
        Node.Default("motion", "open");
        bool fits = !Node.Has("size") && !Node.Has("height");
        var frame = Place(new Widget(), new Vector2(480, 232));
        if (fits)
            Element.RunWhenBuilt(() => Fit(frame));
        if (Node.Peek("motion") != "none")
            Element.Object.Add<Afterimage>();
        AddArea();

        // A click anywhere on it may hurry what it shows, but that makes it no control.
        if (Node.Has("click"))
            AddButton(new Button());
        Part("shadow", "sprite")
            .Set("sprite", "shadow")
            .Set("at", "center 0 8")
            .Set("size", "fill")
            .Set("extra", $"{shadow}");
        Part("plate", "sprite").Set("sprite", "window").Set("size", "fill");
        if (Node.Has("title") || Node.Has("titleText"))
            AddTitle();
        if (Node.Has("close"))
            AddCloseButton();
    }

    /// <summary>Makes it as high as what holds on to its top, and its foot, need.</summary>
    private void Fit(Widget frame)
    {
        float? lowest = frame
            .Owner.Children.Select(child => child.Get<Widget>())
            .Where(part => part is { Anchor.Y: 1, Stretch.Y: 0 })
            .Min(part => part?.Owner.LocalPosition.Y + part?.Bounds.Min.Y);
        float foot = Node.Children.Exists(child => child.Name == "foot") ? FootShorthand.Height + FootShorthand.Gap : 0;
        frame.Height = frame.Bounds.Max.Y - (lowest ?? 0) + foot + FootShorthand.Margin;
    }

    private void AddTitle()
    {
        var plate = Part("heading", "sprite")
            .Set("sprite", "window_title")
            .Set("at", "top 0 -28")
            .Set("size", "208 56");
        var label = Part("title", "label", plate).Set("style", "plate").Set("at", "center 0 -1");
        Node.Move("title", label, "key").Move("titleText", label, "text");
        Element.RunWhenBuilt(() =>
            ((SceneObject)plate.Made!).Add(
                new TextPlate
                {
                    Label = ((SceneObject)label.Made!).Get<Label>(),
                    Padding = 112,
                    LeastWidth = 208,
                }
            )
        );
    }

    private void AddCloseButton()
    {
        var button = Part("close", "button")
            .Set("style", "icon")
            .Set("icon", "btn_close")
            .Set("at", "top-right 12 -16")
            .Set("depth", "1");
        Node.Move("close", button.Set("shortcut", nameof(Key.Escape)).Set("sound", "ui_close"), "click");
    }
}

internal abstract class ChildLayoutShorthand<T> : WidgetShorthand
    where T : ChildLayout, new()
{
    protected override void Build()
    {
        var align = TakePoint("align");
        var frame = PlaceFrame(new Widget());

        // Children grow away from the edge or the middle that the layout itself holds on to.
        Element.Add<T>().Align = align ?? (frame.Stretch == Vector2.One ? null : frame.Anchor) ?? Vector2.UnitY;
    }
}

internal sealed class GridShorthand : ChildLayoutShorthand<Grid>;

internal sealed class TableShorthand : ChildLayoutShorthand<Table>;

/// <summary>The row of buttons at the foot of a window.</summary>
internal sealed class FootShorthand : ChildLayoutShorthand<Table>
{
    public const float Margin = 24;
    public const float Height = 56;
    public const float Gap = 16;

    protected override void Build()
    {
        Node.Default("at", $"bottom 0 {-Margin}")
            .Default("size", $"{-2 * Margin} {Height}")
            .Default("align", "center")
            .Default("columns", "0")
            .Default("gap", $"{Gap} 0");
        base.Build();
    }
}

internal class ScrollShorthand : WidgetShorthand
{
    protected override void Build()
    {
        PlaceFrame(new Panel { Clips = true });
        AddArea();
        var view = Element.Add<ScrollView>();
        if (!Element.Take("bar", !view.Horizontal))
            return;
        var thumb = Part("thumb", "sprite")
            .Set("sprite", "scroll_thumb")
            .Set("size", "12")
            .Set("depth", "1")
            .Set("enabled", "false");
        thumb.AddChild(nameof(TouchArea)).Set(nameof(TouchArea.KeepsDrag), "true");
        thumb.AddChild(nameof(ScrollThumb));
        Link<Sprite>(thumb, found => view.Thumb = found);
    }
}

internal sealed class ListShorthand : ScrollShorthand
{
    protected override void Build()
    {
        base.Build();
        var list = Element.Add<ListView>();
        var rows = Part("rows", "object").Set("at", "top-left").Set("pivot", "top-left");
        var empty = Part("empty", "label").Set("width", "-64").Set("colour", "text2").Set("active", "false");
        Node.Move("emptyKey", empty, "key");
        if (Node.Take("emptyIcon") is { } icon)
        {
            Part("emptyIcon", "sprite", empty)
                .Set("sprite", icon.Value)
                .Set("at", "top 0 -108")
                .Set("size", "96")
                .Set("alpha", "0.3");
        }
        Link<Widget>(rows, found => list.Extent = found);
        Link<Label>(empty, found => list.Empty = found);
    }
}
