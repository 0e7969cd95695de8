using System.Collections.Frozen;

namespace Orvane.Engine;

/// <summary>
/// What the elements of the interface have in common: place, size, tooltip, motion and touch. See content/LAYOUTS.md.
/// </summary>
internal abstract class WidgetShorthand : Shorthand
{
    private static readonly FrozenDictionary<string, Vector2> Points = new Dictionary<string, Vector2>
    {
        ["top-left"] = new(0, 1),
        ["top"] = new(0.5f, 1),
        ["top-right"] = new(1, 1),
        ["left"] = new(0, 0.5f),
        ["center"] = new(0.5f),
        ["centre"] = new(0.5f),
        ["right"] = new(1, 0.5f),
        ["bottom-left"] = new(0, 0),
        ["bottom"] = new(0.5f, 0),
        ["bottom-right"] = new(1, 0),
    }.ToFrozenDictionary();

    private readonly List<LayoutNode> parts = [];

    protected LayoutElement Element { get; private set; } = null!;

    protected LayoutNode Node => Element.Node;

    public sealed override void Build(LayoutElement element)
    {
        Element = element;
        Build();
        if (Node.Take("sample") is { } sample)
            LayoutSamples.Current.Note(element.Object, sample.Value);
        if (Node.Has("click") || Node.Has("touch"))
            AddTouch();
        if (Node.Take("tooltip") is { } tooltip)
            AddTooltip(tooltip);
        if (Node.Take("motion") is { Value: not "none" } motion)
            AddMotion(motion);
    }

    protected abstract void Build();

    /// <summary>Adds the object's widget, in the given size unless the layout names another.</summary>
    protected T Place<T>(T widget, Vector2 size = default)
        where T : Widget
    {
        Element.Object.Add(widget);
        widget.Size = size;
        string[] both = Words(Node.Take("size"));
        ReadLength(widget, 0, Node.Take("width")?.Value ?? both.FirstOrDefault());
        ReadLength(widget, 1, Node.Take("height")?.Value ?? both.LastOrDefault());
        if (Node.Take("at") is { } at)
            ReadPlace(widget, at);
        else if (widget.Stretch != Vector2.Zero)
            widget.Anchor = Points["center"];
        widget.Pivot = TakePoint("pivot") ?? (widget is Label ? widget.Anchor : null) ?? widget.Pivot;
        Element.Fill(widget);
        widget.Alpha = Element.Take("alpha", widget.Alpha);
        widget.Enabled = Element.Take("enabled", true);
        widget.UpdateAnchor();
        return widget;
    }

    /// <summary>
    /// A widget that draws nothing: as large as its frame, or a mere point if it is given a place and no size.
    /// </summary>
    protected T PlaceFrame<T>(T widget)
        where T : Widget
    {
        if (!Node.Has("at"))
            Node.Default("size", "fill");
        return Place(widget);
    }

    protected Sprite PlaceSprite(string? name, Vector2 size = default) => Place(new Sprite { SpriteName = name }, size);

    protected Vector2? TakePoint(string name) =>
        Node.Take(name) is { } point ? Lookup(Points, point.Value, name) : null;

    /// <summary>
    /// Adds a child that the layout can refer to as "#id/part". Parts lie below the children that the layout gives.
    /// </summary>
    protected LayoutNode Part(string name, string element, LayoutNode? inside = null)
    {
        var holder = inside ?? Node;
        var part = holder.AddChild(element, holder.Children.Count(parts.Contains));
        parts.Add(part);
        (Node.Inner ??= new LayoutScope()).Nodes.TryAdd(name, part);
        return part.Set("name", name);
    }

    /// <summary>Hands over a part's component once it is built.</summary>
    protected void Link<T>(LayoutNode part, Action<T?> set)
        where T : Component => Element.RunWhenBuilt(() => set((part.Made.OrNull() as SceneObject).OrNull()?.Get<T>()));

    protected static T Lookup<T>(FrozenDictionary<string, T> table, string name, string what) =>
        table.TryGetValue(name, out var found)
            ? found
            : throw new FormatException(
                $"There is no {what} \"{name}\": write one of {string.Join(", ", table.Keys.Order())}"
            );

    protected Button AddButton(Button button)
    {
        Node.Move("click", Node, nameof(Button.Clicked));
        return Element.Fill(Element.Object.Add(button));
    }

    protected TouchArea AddArea()
    {
        var area = Element.Object.GetOrAdd<TouchArea>();
        area.Shape = Element.Take("touch", area.Shape);
        area.Enabled = Element.Take("usable", area.Enabled);
        return area;
    }

    private static string[] Words(LayoutAttribute? attribute) =>
        attribute?.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries) ?? [];

    private static float Number(string word) =>
        float.TryParse(word, out float number) ? number : throw new FormatException($"\"{word}\" is no number");

    private static void ReadLength(Widget widget, int axis, string? word)
    {
        if (word == null)
            return;
        float length = word == "fill" ? 0 : Number(word);
        bool stretches = word == "fill" || length < 0;
        if (stretches)
        {
            (widget.Stretch, widget.Extra) = (
                widget.Stretch.WithElement(axis, 1),
                widget.Extra.WithElement(axis, length)
            );
        }
        else
        {
            widget.Size = widget.GivenSize.WithElement(axis, length);
        }
    }

    private void ReadPlace(Widget widget, LayoutAttribute at)
    {
        var (point, x, y) = Words(at) switch
        {
            [var name] => (name, "0", "0"),
            [var right, var down] => ("top-left", right, down),
            [var name, var right, var down] => (name, right, down),
            _ => throw new FormatException($"at=\"{at.Value}\": write a point such as top-left, two numbers, or both"),
        };
        widget.Anchor = Lookup(Points, point, "point");
        Element.Object.LocalPosition += new Vector3(Number(x), -Number(y), 0);
    }

    private void AddTouch()
    {
        AddArea();
        if (Node.Has("click"))
            AddButton(new Button { Style = "plain", Sound = Theme.Buttons["plain"].Sound });
    }

    private void AddTooltip(LayoutAttribute tooltip)
    {
        string[] keys = Words(tooltip);
        Element.Object.Add(new Tooltip { Text = keys.FirstOrDefault(""), More = [.. keys.Skip(1)] });
        foreach (string key in keys)
            LayoutChecks.Current.CheckTextKey?.Invoke(tooltip.Place, key);
    }

    private void AddMotion(LayoutAttribute motion)
    {
        string[] words = Words(motion);
        var style = Lookup(Theme.Motions, words.FirstOrDefault(""), "motion");
        var side = Vector2.Zero;
        int order = 0;
        foreach (string word in words.Skip(1))
        {
            if (char.IsDigit(word[0]))
                order = (int)Number(word);
            else
                side = Lookup(Points, word, "side") * 2 - Vector2.One;
        }

        var tween = Element.Object.Add(MotionTween.Of(style, side, order));
        tween.Replays = true;
        if (Node.Take("moved") is { } moved)
            Element.RunWhenBuilt(() => tween.Finished.AddRange(Element.Read<List<Callback>>(moved, [])));
    }
}
