namespace Orvane.Engine;

/// <summary>
/// The element "object": any object of a scene. It becomes a widget only if it has an attribute that needs one.
/// </summary>
internal sealed class ObjectShorthand : WidgetShorthand
{
    // Attributes that only widgets can have.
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

/// <summary>The element "ui": the root of a tree of widgets.</summary>
internal sealed class UiShorthand : WidgetShorthand
{
    protected override void Build() => Element.Add<UiRoot>();
}

/// <summary>The element "panel": a <see cref="Panel"/>.</summary>
internal sealed class PanelShorthand : WidgetShorthand
{
    protected override void Build() => PlaceFrame(new Panel());
}

/// <summary>
/// The element "sprite": a <see cref="Sprite"/>, in the size of its drawing unless the layout says another.
/// </summary>
internal sealed class SpriteShorthand : WidgetShorthand
{
    /// <summary>Creates a sprite, whose drawing is later read from the attribute "sprite".</summary>
    public static Sprite Prepare(LayoutNode node)
    {
        node.Move("sprite", node, nameof(Sprite.SpriteName));
        return new Sprite();
    }

    protected override void Build()
    {
        var sprite = Prepare(Node);
        var drawing = Assets.Find<Drawing>(Node.Peek(nameof(Sprite.SpriteName))).OrNull();
        Place(sprite, drawing?.Size ?? default);
    }
}

/// <summary>
/// The element "veil": darkens the screen behind a popup, and prevents touches on everything behind it.
/// </summary>
internal sealed class VeilShorthand : WidgetShorthand
{
    /// <summary>Adds a large dark sprite that gets all touches.</summary>
    protected override void Build()
    {
        // Covers the whole window, even if the popup is inside a small widget at its edge.
        const float size = 16000;
        Node.Default("colour", "veil");
        var veil = PlaceSprite("solid", new Vector2(size));

        // The veil appears as slowly as the veil of another popup disappears. Otherwise the screen would flicker when
        // one popup replaces another.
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

/// <summary>The element "label": a <see cref="Label"/> with a text or a text key.</summary>
internal sealed class LabelShorthand : WidgetShorthand
{
    /// <summary>Adds the label in a text style of the theme.</summary>
    protected override void Build()
    {
        var label = new Label();
        label.Apply(FindNamed(Theme.Texts, Node.Take("style")?.Value ?? "body", "text style"));
        label.Face = new FontFace(
            Element.Take("weight", label.Face.Weight),
            Element.Take("condensed", label.Face.Condensed)
        );
        label.Overflow = ChooseOverflow();
        var align = TakePoint("align");
        Place(label);
        label.Align = align ?? label.Pivot with { Y = 0.5f };
        Element.Add<LocalizedLabel>();
    }

    /// <summary>The label adapts to its text in the directions for which the layout says no size.</summary>
    private TextOverflow ChooseOverflow()
    {
        if (Node.Has("size") || Node.Has("height"))
            return TextOverflow.Fit;

        return Node.Has("width") ? TextOverflow.Wrap : TextOverflow.Free;
    }
}

/// <summary>The element "plate": a short text on a sprite that adapts its width, such as a badge or a title.</summary>
internal sealed class PlateShorthand : WidgetShorthand
{
    /// <summary>Adds the sprite and the label on it.</summary>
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

/// <summary>The element "keycap": shows which key the player has to press, see <see cref="Keycap"/>.</summary>
internal sealed class KeycapShorthand : WidgetShorthand
{
    /// <summary>Adds the sprite of a key and the label on it.</summary>
    protected override void Build()
    {
        var label = Part("label", "label").Set("style", "keycap").Set("at", "center 0 -2");
        var plate = PlaceSprite("keycap", new Vector2(24));
        string sign = Node.Take("sign")?.Value ?? "";
        FindNamed(KeyPrompts.All, sign, "key");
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

/// <summary>
/// The element "window": a framed panel with an optional title and close button. Without a size, its height adapts to
/// its content.
/// </summary>
internal sealed class WindowShorthand : WidgetShorthand
{
    /// <summary>
    /// Adds the background with its shadow, and the title and close button if the layout asks for them.
    /// </summary>
    protected override void Build()
    {
        const float shadowWidth = 48;
        Node.Default("motion", "open");
        bool adaptsHeight = !Node.Has("size") && !Node.Has("height");
        var frame = Place(new Widget(), new Vector2(480, 232));
        if (adaptsHeight)
            Element.RunWhenBuilt(() => AdaptHeight(frame));

        if (Node.Peek("motion") != "none")
            Element.Object.Add<Afterimage>();

        AddArea();

        // A click on the window can skip an animation, for example. This button has no style, so the window does not
        // count as a control and gets no focus.
        if (Node.Has("click"))
            AddButton(new Button());

        Part("shadow", "sprite")
            .Set("sprite", "shadow")
            .Set("at", "center 0 8")
            .Set("size", "fill")
            .Set("extra", $"{shadowWidth}");
        Part("plate", "sprite").Set("sprite", "window").Set("size", "fill");
        if (Node.Has("title") || Node.Has("titleText"))
            AddTitle();

        if (Node.Has("close"))
            AddCloseButton();
    }

    /// <summary>
    /// Makes the window high enough for the children that are anchored to its top, and for its row of buttons.
    /// </summary>
    private void AdaptHeight(Widget frame)
    {
        float? lowestEdge = null;
        foreach (var child in frame.Owner.Children)
        {
            var widget = child.Get<Widget>();
            if (widget is not { Anchor.Y: 1, Stretch.Y: 0 })
                continue;

            float lowerEdge = child.LocalPosition.Y + widget.Bounds.Min.Y;
            lowestEdge = lowestEdge == null ? lowerEdge : MathF.Min(lowestEdge.Value, lowerEdge);
        }

        bool hasFoot = Node.Children.Exists(child => child.Name == "foot");
        float footHeight = hasFoot ? FootShorthand.Height + FootShorthand.Gap : 0;
        frame.Height = frame.Bounds.Max.Y - (lowestEdge ?? 0) + footHeight + FootShorthand.Margin;
    }

    /// <summary>Adds the title, on a plate that is at least as wide as usual and adapts to long titles.</summary>
    private void AddTitle()
    {
        var plate = Part("heading", "sprite")
            .Set("sprite", "window_title")
            .Set("at", "top 0 -28")
            .Set("size", "208 56");
        var label = Part("title", "label", plate).Set("style", "plate").Set("at", "center 0 -1");
        Node.Move("title", label, "key").Move("titleText", label, "text");
        Element.RunWhenBuilt(() =>
        {
            var titleLabel = ((SceneObject)label.Made!).Get<Label>();
            ((SceneObject)plate.Made!).Add(
                new TextPlate
                {
                    Label = titleLabel,
                    Padding = 112,
                    LeastWidth = 208,
                }
            );
        });
    }

    /// <summary>Adds the close button, which Escape also clicks.</summary>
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

/// <summary>Base of elements that arrange their children.</summary>
internal abstract class ChildLayoutShorthand<T> : WidgetShorthand
    where T : ChildLayout, new()
{
    protected override void Build()
    {
        var align = TakePoint("align");
        var frame = PlaceFrame(new Widget());

        // The children begin at the point to which the element is anchored, so that they grow away from it. If the
        // element fills its frame, they begin at the top left.
        bool fillsFrame = frame.Stretch == Vector2.One;
        var defaultAlign = fillsFrame || frame.Anchor == null ? Vector2.UnitY : frame.Anchor.Value;
        Element.Add<T>().Align = align ?? defaultAlign;
    }
}

/// <summary>The element "grid": arranges its children in cells of equal size.</summary>
internal sealed class GridShorthand : ChildLayoutShorthand<Grid>;

/// <summary>The element "table": arranges children of different sizes in rows and columns.</summary>
internal sealed class TableShorthand : ChildLayoutShorthand<Table>;

/// <summary>The element "foot": the row of buttons at the lower edge of a window.</summary>
internal sealed class FootShorthand : ChildLayoutShorthand<Table>
{
    public const float Margin = 24;
    public const float Height = 56;
    public const float Gap = 16;

    /// <summary>Adds a table with a single row in the middle of the lower edge.</summary>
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

/// <summary>The element "scroll": a panel that the player can scroll, with a scroll bar.</summary>
internal class ScrollShorthand : WidgetShorthand
{
    /// <summary>Adds the panel, and a scroll bar whose thumb can be dragged.</summary>
    protected override void Build()
    {
        PlaceFrame(new Panel { Clips = true });
        AddArea();
        var view = Element.Add<ScrollView>();

        // Horizontal views usually have no scroll bar.
        bool hasBar = Element.Take("bar", !view.Horizontal);
        if (!hasBar)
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

/// <summary>The element "list": a <see cref="ListView"/>, with a text for an empty list.</summary>
internal sealed class ListShorthand : ScrollShorthand
{
    /// <summary>Adds the object that contains the rows, and the text for an empty list.</summary>
    protected override void Build()
    {
        base.Build();
        var list = Element.Add<ListView>();
        var rows = Part("rows", "object").Set("at", "top-left").Set("pivot", "top-left");
        var empty = Part("empty", "label").Set("width", "-64").Set("colour", "text2").Set("active", "false");
        Node.Move("emptyKey", empty, "key");
        var icon = Node.Take("emptyIcon");
        if (icon != null)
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
