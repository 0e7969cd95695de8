using System.Collections.Frozen;

namespace Orvane.Engine;

/// <summary>
/// Base of all layout elements that create widgets. Reads the attributes that they have in common: place, size, sample,
/// click, tooltip and motion. content/LAYOUTS.md describes them.
/// </summary>
internal abstract class WidgetShorthand : Shorthand
{
    // Indices of the coordinates of a vector.
    private const int XAxis = 0;
    private const int YAxis = 1;

    // Names of points of a rectangle. (0, 0) is bottom left, (1, 1) is top right.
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

    // The children that the element has added itself.
    private readonly List<LayoutNode> parts = [];

    /// <summary>The element that is being built.</summary>
    protected LayoutElement Element { get; private set; } = null!;

    /// <summary>The attributes and children of the element.</summary>
    protected LayoutNode Node => Element.Node;

    public sealed override void Build(LayoutElement element)
    {
        Element = element;
        Build();

        var sample = Node.Take("sample");
        if (sample != null)
            LayoutSamples.Current.Note(element.Object, sample.Value);

        if (Node.Has("click") || Node.Has("touch"))
            AddTouch();

        var tooltip = Node.Take("tooltip");
        if (tooltip != null)
            AddTooltip(tooltip);

        var motion = Node.Take("motion");
        if (motion != null && motion.Value != "none")
            AddMotion(motion);
    }

    /// <summary>Creates what is special about this kind of element.</summary>
    protected abstract void Build();

    /// <summary>Adds a widget to the object, and reads its place and size.</summary>
    /// <param name="size">The size, unless the layout says another.</param>
    protected T Place<T>(T widget, Vector2 size = default)
        where T : Widget
    {
        Element.Object.Add(widget);
        widget.Size = size;
        // The attribute "size" has one number for both directions, or two.
        string[] sizeWords = SplitWords(Node.Take("size"));
        ReadLength(widget, XAxis, Node.Take("width")?.Value ?? sizeWords.FirstOrDefault());
        ReadLength(widget, YAxis, Node.Take("height")?.Value ?? sizeWords.LastOrDefault());

        var at = Node.Take("at");
        if (at != null)
            ReadPlace(widget, at);
        else if (widget.Stretch != Vector2.Zero)
            widget.Anchor = Points["center"];

        // A label grows away from the point to which it is anchored.
        var defaultPivot = widget is Label && widget.Anchor != null ? widget.Anchor.Value : widget.Pivot;
        widget.Pivot = TakePoint("pivot") ?? defaultPivot;
        Element.Fill(widget);
        widget.Alpha = Element.Take("alpha", widget.Alpha);
        widget.Enabled = Element.Take("enabled", otherwise: true);
        widget.UpdateAnchor();
        return widget;
    }

    /// <summary>
    /// Adds a widget that draws nothing itself. Without the attribute "at", it is as large as the widget above it. With
    /// "at" but without a size, it is only a point.
    /// </summary>
    protected T PlaceFrame<T>(T widget)
        where T : Widget
    {
        if (!Node.Has("at"))
            Node.Default("size", "fill");
        return Place(widget);
    }

    /// <summary>Adds a sprite to the object, see <see cref="Place"/>.</summary>
    protected Sprite PlaceSprite(string? name, Vector2 size = default) => Place(new Sprite { SpriteName = name }, size);

    /// <summary>
    /// Reads an attribute with the name of a point, such as "top-left". Returns null if it is missing.
    /// </summary>
    protected Vector2? TakePoint(string name)
    {
        var point = Node.Take(name);
        return point == null ? null : FindNamed(Points, point.Value, name);
    }

    /// <summary>
    /// Adds a child that belongs to this kind of element, such as the caption of a button. The layout can refer to it
    /// as "#id/name". Parts are behind the children that the layout adds.
    /// </summary>
    /// <param name="inside">The part that contains the new one. Null for the element itself.</param>
    protected LayoutNode Part(string name, string element, LayoutNode? inside = null)
    {
        var holder = inside ?? Node;
        var part = holder.AddChild(element, holder.Children.Count(parts.Contains));
        parts.Add(part);
        (Node.Inner ??= new LayoutScope()).Nodes.TryAdd(name, part);
        return part.Set("name", name);
    }

    /// <summary>Calls <paramref name="set"/> with a component of a part, as soon as the part has been
    /// created.</summary>
    protected void Link<T>(LayoutNode part, Action<T?> set)
        where T : Component
    {
        Element.RunWhenBuilt(() =>
        {
            var made = part.Made.OrNull() as SceneObject;
            set(made.OrNull()?.Get<T>());
        });
    }

    /// <summary>Returns the entry with a name. If there is none, the error lists all names.</summary>
    /// <param name="name">The name that the layout contains.</param>
    /// <param name="what">What the name stands for, for the error.</param>
    protected static T FindNamed<T>(FrozenDictionary<string, T> table, string name, string what)
    {
        if (table.TryGetValue(name, out var found))
            return found;

        string names = string.Join(", ", table.Keys.Order());
        throw new FormatException($"There is no {what} \"{name}\": write one of {names}");
    }

    /// <summary>Adds a button that runs the callbacks of the attribute "click".</summary>
    protected Button AddButton(Button button)
    {
        Node.Move("click", Node, nameof(Button.Clicked));
        return Element.Fill(Element.Object.Add(button));
    }

    /// <summary>Adds a touch area. The attribute "touch" says its shape, and "usable" whether it is enabled.</summary>
    protected TouchArea AddArea()
    {
        var area = Element.Object.GetOrAdd<TouchArea>();
        area.Shape = Element.Take("touch", area.Shape);
        area.Enabled = Element.Take("usable", area.Enabled);
        return area;
    }

    private static string[] SplitWords(LayoutAttribute? attribute) =>
        attribute?.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries) ?? [];

    private static float ParseNumber(string word) =>
        float.TryParse(word, out float number) ? number : throw new FormatException($"\"{word}\" is no number");

    /// <summary>
    /// Sets the width or height of a widget. "fill" makes it as large as its frame, and a negative number smaller than
    /// its frame by that number.
    /// </summary>
    private static void ReadLength(Widget widget, int axis, string? word)
    {
        if (word == null)
            return;

        bool fills = word == "fill";
        float length = fills ? 0 : ParseNumber(word);
        if (fills || length < 0)
        {
            widget.Stretch = widget.Stretch.WithElement(axis, 1);
            widget.Extra = widget.Extra.WithElement(axis, length);
        }
        else
        {
            widget.Size = widget.GivenSize.WithElement(axis, length);
        }
    }

    /// <summary>
    /// Reads the attribute "at": the point of the frame to which the widget is anchored, and how far the widget is to
    /// the right of that point and below it. Without a point, the numbers count from the top left corner.
    /// </summary>
    private void ReadPlace(Widget widget, LayoutAttribute at)
    {
        string[] words = SplitWords(at);
        bool hasPoint = words.Length is 1 or 3;
        bool hasDistances = words.Length is 2 or 3;
        if (!hasPoint && !hasDistances)
            throw new FormatException($"at=\"{at.Value}\": write a point such as top-left, two numbers, or both");

        widget.Anchor = FindNamed(Points, hasPoint ? words[0] : "top-left", "point");
        if (hasDistances)
            Element.Object.LocalPosition += new Vector3(ParseNumber(words[^2]), -ParseNumber(words[^1]), 0);
    }

    /// <summary>Makes any element clickable.</summary>
    private void AddTouch()
    {
        AddArea();
        if (Node.Has("click"))
            AddButton(new Button { Style = "plain", Sound = Theme.Buttons["plain"].Sound });
    }

    /// <summary>Adds a tooltip. The attribute contains the text key of each line.</summary>
    private void AddTooltip(LayoutAttribute tooltip)
    {
        string[] keys = SplitWords(tooltip);
        Element.Object.Add(new Tooltip { Text = keys.FirstOrDefault(""), More = [.. keys.Skip(1)] });
        foreach (string key in keys)
            LayoutChecks.Current.CheckTextKey?.Invoke(tooltip.Place, key);
    }

    /// <summary>
    /// Adds the animation with which the element appears. The attribute contains its name in the theme, and optionally
    /// the side from which the element comes, and its order in a group of which each one starts a little later.
    /// </summary>
    private void AddMotion(LayoutAttribute motion)
    {
        string[] words = SplitWords(motion);
        var style = FindNamed(Theme.Motions, words.FirstOrDefault(""), "motion");
        var direction = Vector2.Zero;
        int order = 0;
        foreach (string word in words.Skip(1))
        {
            if (char.IsDigit(word[0]))
            {
                order = (int)ParseNumber(word);
            }
            else
            {
                // Converts a point of a rectangle to the direction in which it is, from -1 to 1.
                direction = FindNamed(Points, word, "side") * 2 - Vector2.One;
            }
        }

        var tween = Element.Object.Add(MotionTween.Of(style, direction, order));
        tween.Replays = true;

        // The callbacks can refer to objects that do not exist yet.
        var finishedCallbacks = Node.Take("moved");
        if (finishedCallbacks != null)
            Element.RunWhenBuilt(() => tween.Finished.AddRange(Element.Read<List<Callback>>(finishedCallbacks, [])));
    }
}
