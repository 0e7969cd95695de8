using System.Numerics;
using System.Text.RegularExpressions;

namespace Orvane.Testing;

// Methods that use the interface like a player. A widget is found by its object's name, with the names of parents if
// necessary ("popup_msgbox/ok"), or by a text that it shows. If several widgets match, the topmost is used.
public partial class TestClient
{
    private const int DragFrames = 6;

    /// <summary>Texts that the player can read now, from back to front, without colour tags.</summary>
    public IReadOnlyList<string> Texts => [.. ShownLabels().Select(label => label.PlainText)];

    public bool Shows(string part) => Texts.Any(text => text.Contains(part));

    /// <summary>
    /// True if the player doesn't see a text of the game. It is given by its key, so that the test still notices the
    /// text after somebody has reworded it.
    /// </summary>
    public bool IsTextAbsent(string textKey)
    {
        var text = FindText(textKey);
        return !Texts.Any(text.IsMatch);
    }

    /// <summary>Returns what finds a text of the game, whatever its placeholders stand for.</summary>
    public Regex FindText(string textKey)
    {
        Client.MakeCurrent();
        if (!Localization.Has(textKey))
            Fail($"The game has no text with the key \"{textKey}\"");
        var fixedParts = Placeholder().Split(ColourTags.Strip(Localization.Get(textKey))).Select(Regex.Escape);
        return new Regex(string.Join(".*", fixedParts));
    }

    [GeneratedRegex(@"\{\d[^}]*\}")]
    private static partial Regex Placeholder();

    public void WaitForText(string part, int frames = 600) =>
        WaitFor(() => Shows(part), frames, what: $"the text \"{part}\"");

    /// <summary>The topmost popup and the time when it opened, or null if no popup is open.</summary>
    public (SceneObject Window, float Since)? FrontPopup
    {
        get
        {
            Client.MakeCurrent();
            Ui.Layout();
            foreach (var spot in Ui.Current.Canvas.Spots.ToArray().Reverse())
            {
                if (
                    spot.Source.Owner.Get<PopupLayer>() is { IsShown: true } arrival
                    && !spot.Source.Owner.IsPendingDestroy
                )
                {
                    return (spot.Source.Owner, arrival.Since);
                }
            }

            return null;
        }
    }

    /// <summary>Moves the focus to the button and presses the key.</summary>
    public void FocusAndPress(SceneObject button, Key key = Key.Enter)
    {
        FocusedControl = button;
        Press(key);
    }

    /// <summary>The object that has the focus.</summary>
    public SceneObject? FocusedControl
    {
        get
        {
            Client.MakeCurrent();
            Ui.Layout();
            return Ui.Current.Keyboard.FocusedControl?.Source.Owner;
        }
        set
        {
            Client.MakeCurrent();
            Ui.Current.Keyboard.SetFocus(value!);
        }
    }

    /// <summary>The control on which the layout lets the focus start, or null if it declares none.</summary>
    public SceneObject? DeclaredStart
    {
        get
        {
            Client.MakeCurrent();
            var starts = Ui.Current.FocusStarts.Select(InitialFocus.FindDeclared);
            return starts.FirstOrDefault(start => start != null)?.Owner;
        }
    }

    /// <summary>
    /// Returns the control itself and all controls that the arrow keys can reach from it without scrolling.
    /// </summary>
    public HashSet<SceneObject> ReachableFrom(SceneObject begin) =>
        [begin, .. FocusMovesFrom(begin).Select(static step => step.To)];

    /// <summary>
    /// Returns all focus moves that the arrow keys can make from this control, and from every control reached that way.
    /// </summary>
    public List<(SceneObject From, Vector2 Way, SceneObject To)> FocusMovesFrom(SceneObject begin)
    {
        Client.MakeCurrent();
        Ui.Layout();
        var controls = Ui
            .Current.Canvas.Spots.ToArray()
            .Where(spot => UiTargets.CanFocus(spot) || spot == Ui.Current.Keyboard.FocusedControl)
            .DistinctBy(static spot => spot.Source.Owner)
            .ToList();
        Queue<Spot> next = new(controls.Where(spot => spot.Source.Owner == begin));
        HashSet<SceneObject> found = [begin];
        List<(SceneObject From, Vector2 Way, SceneObject To)> steps = [];
        while (next.TryDequeue(out var from))
        {
            foreach (var direction in new[] { Vector2.UnitX, Vector2.UnitY, -Vector2.UnitX, -Vector2.UnitY })
            {
                if (ArrowNavigation.FindTarget(controls, from, direction) is not { } to)
                    continue;
                steps.Add((from.Source.Owner, direction, to.Source.Owner));
                if (found.Add(to.Source.Owner))
                    next.Enqueue(to);
            }
        }

        return steps;
    }

    /// <summary>
    /// Returns the keys that press several buttons at once. Escape is left out because it only affects the topmost
    /// popup, and the rows of a list may share a key.
    /// </summary>
    public List<string> KeysThatPressSeveralButtons()
    {
        Client.MakeCurrent();
        Ui.Layout();
        return
        [
            .. from owner in Ui
                .Current.Canvas.Spots.ToArray()
                .Where(static spot => UiTargets.IsReachable(spot))
                .Select(static spot => spot.Source.Owner)
                .Distinct()
            let key = owner.Get<Button>() is { IsShown: true, Shortcut: not Key.None } button ? button.Shortcut
            : owner.Get<KeyBinding>() is { IsShown: true } binding ? binding.Key
            : Key.None
            where key is not (Key.None or Key.Escape)
            group owner by (key, UiTargets.SidePanelOf(owner)) into takers
            where takers.Select(static owner => UiPointers.ScrollViewOf(owner)?.Owner ?? owner).Distinct().Count() > 1
            select $"{takers.Key.key} presses {string.Join(" or ", takers)}",
        ];
    }

    /// <summary>True if a control has the focus or the player is typing.</summary>
    public bool HasFocus => Ui.Current.IsTyping || Ui.Current.Keyboard.FocusedControl != null;

    /// <summary>Returns the active object of the interface with this name or text, or null if there is none.</summary>
    public SceneObject? Find(string name)
    {
        Client.MakeCurrent();
        Ui.Layout();
        var named = Scenes
            .FindAll<UiRoot>()
            .OrderBy(root => root.Depth)
            .SelectMany(root => ActiveBelow(root.Owner))
            .Where(candidate => Fits(candidate, name.Split('/')));
        var captioned = ShownLabels().Where(label => label.PlainText == name).Select(label => label.Owner);
        List<SceneObject> found = [.. captioned, .. named];
        return found.FindLast(candidate => Obstacle(candidate) == null) ?? found.LastOrDefault();
    }

    public SceneObject Widget(string name)
    {
        var found = Find(name);
        if (found == null)
            Fail($"Nothing on screen is named or says \"{name}\"");
        return found!;
    }

    /// <summary>Returns the text of the named label, or of the first label below the named object.</summary>
    public string TextOf(string name) => Widget(name).Find<Label>()?.PlainText ?? "";

    public bool CanTap(string name) => Find(name) is { } found && Obstacle(found) == null;

    /// <summary>
    /// Taps the centre of the widget. The test fails if the widget is covered or disabled, or if input is off.
    /// </summary>
    public void Tap(string name) => TapAt(Reach(name));

    public void Tap(SceneObject widget) => TapAt(Reach(widget));

    public void WaitAndTap(string name, int frames = 600)
    {
        WaitFor(() => CanTap(name), frames, what: $"a chance to tap \"{name}\"");
        Tap(name);
    }

    /// <summary>Taps a point of the interface. The origin is the centre of the screen, and y points up.</summary>
    public void TapAt(Vector2 point)
    {
        InputQueue.TouchDown(point);
        Step();
        InputQueue.TouchUp(point);
        Step();
    }

    /// <summary>
    /// Presses the centre of the widget, moves the finger by the given distance (y points up), and releases it.
    /// </summary>
    public void Drag(string name, Vector2 by)
    {
        var start = Reach(name);
        InputQueue.TouchDown(start);
        for (int i = 1; i <= DragFrames; i++)
        {
            Step();
            InputQueue.Move(start + by * i / DragFrames);
        }

        // The finger stops before it is lifted, so that a list does not keep scrolling.
        Wait(0.6f);
        InputQueue.TouchUp(start + by);
        Step();
    }

    public void Hover(string name)
    {
        InputQueue.Move(MiddleOf(Widget(name)));
        Step();
    }

    /// <summary>Types into the text field that has the keyboard focus.</summary>
    public void Type(string text)
    {
        InputQueue.Type(text);
        Step();
    }

    /// <summary>Holds all keys down together for one frame.</summary>
    public void Press(params Key[] keys)
    {
        Array.ForEach(keys, InputQueue.KeyDown);
        Step();
        Array.ForEach(keys, InputQueue.KeyUp);
        Step();
    }

    public void PressEscape() => Press(Key.Escape);

    /// <summary>
    /// Input queue for everything that the methods above do not cover: held keys, second fingers, the mouse wheel, the
    /// stick.
    /// </summary>
    public InputQueue InputQueue
    {
        get
        {
            Client.MakeCurrent();
            return InputQueue.Current;
        }
    }

    /// <summary>
    /// From now on, a press counts only if the player has had time to see what it hits, as in the real game. Otherwise,
    /// tests can press as fast as they like.
    /// </summary>
    public void RequireReactionTime() => InputQueue.ReactionSeconds = 0.35f;

    private static IEnumerable<SceneObject> ActiveBelow(SceneObject holder) =>
        holder
            .Children.Where(child => child.Active && !child.IsPendingDestroy)
            .SelectMany(child => ActiveBelow(child).Prepend(child));

    private static bool Fits(SceneObject candidate, string[] names)
    {
        int left = names.Length - 1;
        if (candidate.Name != names[left--])
            return false;
        for (var above = candidate.Parent; above != null && left >= 0; above = above.Parent)
            left -= above.Name == names[left] ? 1 : 0;
        return left < 0;
    }

    private static Vector2 MiddleOf(SceneObject widget)
    {
        var bounds = widget.Get<TouchArea>()?.Bounds ?? widget.Get<Widget>()?.Bounds ?? default;
        return Vector2.Transform(bounds.Centre, UiCanvas.ToScreen(widget));
    }

    private static string? Obstacle(SceneObject widget)
    {
        var own = widget.FindAbove<TouchArea>()?.Owner;
        var hit = Ui.Current.Canvas.AreaAt(MiddleOf(widget))?.Owner;
        return !Ui.Current.Reaches(widget) ? "input is switched off"
            : hit != null && (hit == own || hit.IsInside(widget)) ? null
            : own?.Get<TouchArea>() is { Enabled: false } ? "it is disabled"
            : hit != null ? $"the touch goes to {hit}"
            : "no touch area is there, or it is out of view";
    }

    private Vector2 Reach(string name) => Reach(Widget(name));

    private Vector2 Reach(SceneObject widget)
    {
        Client.MakeCurrent();
        Ui.Layout();
        if (Obstacle(widget) is { } obstacle)
            Fail($"{widget} can't be touched: {obstacle}");
        return MiddleOf(widget);
    }

    private List<Label> ShownLabels()
    {
        Client.MakeCurrent();
        Ui.Layout();
        return [.. Ui.Current.Canvas.Widgets.ToArray().Select(placed => placed.Widget).OfType<Label>()];
    }

    private string DescribeInterface()
    {
        string texts = string.Join(" | ", Texts);
        var buttons = Scenes.FindAll<Button>().Where(button => button.Usable && Obstacle(button.Owner) == null);
        return $"On screen: {texts}\nCan be tapped: {string.Join(", ", buttons.Select(button => button.Owner.Name))}"
            + (Ui.Current.TakesInput ? "" : "\nInput is switched off");
    }
}
