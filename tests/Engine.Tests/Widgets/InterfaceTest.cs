namespace Orvane.Engine.Tests;

/// <summary>
/// Base class for tests of one screen, which is given as the content of a layout. It records which controls the player
/// clicks. "#ear.Hear(word)" in a layout records any other word.
/// </summary>
/// <example><code>
/// Show("""&lt;button id="sword" at="top" /&gt;&lt;button id="shield" at="bottom" /&gt;""");
/// Press("Tab", leadsTo: "sword");
/// Press("Down", leadsTo: "shield");
/// Press("Enter", clicks: "shield");
/// </code></example>
public abstract class InterfaceTest : IDisposable
{
    /// <summary>Use this for <see cref="Press"/> if the keys must not click any control.</summary>
    protected const string Nothing = "";

    private readonly ClickLog clickLog = new();

    protected TestClient Player { get; } = new();

    protected SceneObject Root { get; private set; } = null!;

    /// <summary>The id of the control that has the keyboard focus, or null if there is none.</summary>
    protected string? Focused => Player.FocusedControl?.Name;

    /// <summary>Presses keys one after the other, without a pause.</summary>
    /// <param name="keys">Names of the keys, separated by spaces.</param>
    /// <param name="clicks">The id of the only control that the keys must click, or null to check nothing.</param>
    /// <param name="leadsTo">The id of the control that must then have the focus, or null to check nothing.</param>
    protected void Press(string keys, string? clicks = null, string? leadsTo = null)
    {
        clickLog.Names.Clear();
        foreach (string key in keys.Split(' '))
            Player.Press(Enum.Parse<Key>(key));

        if (clicks != null)
            Assert.Equal(clicks, TakeClicks());
        if (leadsTo != null)
            Assert.Equal(leadsTo, Focused);
    }

    /// <summary>Returns the ids of the controls that were clicked since the last call, separated by spaces.</summary>
    protected string TakeClicks()
    {
        string clicks = string.Join(' ', clickLog.Names);
        clickLog.Names.Clear();
        return clicks;
    }

    /// <summary>Waits 0.6 seconds. In this time, windows open and close, and a calm player looks at them.</summary>
    protected void Wait() => Player.Wait(0.6f);

    protected void Appear(string id) => Root.FindDescendant(id)!.SetActive(true);

    protected void Disappear(string id) => Root.FindDescendant(id)!.SetActive(false);

    /// <summary>Loads a scene from <see cref="TestClient.AddLayouts"/>, and records the clicks there.</summary>
    protected void OpenScreen(string scene)
    {
        Scenes.Load(scene);
        foreach (var root in Scenes.Roots)
            RecordClicks(root);
    }

    /// <summary>Returns the words that were recorded since the last call.</summary>
    protected string Heard()
    {
        var words = Client.State<TouchEar.Notes>().Words;
        string heard = string.Join(' ', words);
        words.Clear();
        return heard;
    }

    protected void Show(string inside)
    {
        Root = Player.Make($"""<ui><UiCamera /><TouchEar id="ear" />{inside}</ui>""");
        RecordClicks(Root);
        Player.Step();
    }

    protected T The<T>(string name)
        where T : class => Root.FindDescendant(name)!.Find<T>(alsoInactive: true)!;

    /// <summary>
    /// Returns the bounds of the widget in whole pixels, measured from the top left corner of the window.
    /// </summary>
    protected Rect PlaceOf(string name)
    {
        var bounds = The<Widget>(name).ScreenBounds;
        var corner = Vector2.Round(new Vector2(bounds.X, -bounds.Max.Y) + Screen.Size / 2);
        return new Rect(corner.X, corner.Y, MathF.Round(bounds.Width), MathF.Round(bounds.Height));
    }

    public void Dispose()
    {
        Player.Dispose();
        GC.SuppressFinalize(this);
    }

    private void RecordClicks(SceneObject root)
    {
        foreach (var button in root.FindAll<Button>(alsoInactive: true))
            button.Clicked.Insert(0, new Callback(clickLog, nameof(ClickLog.Add), button.Owner.Name));
        foreach (var binding in root.FindAll<KeyBinding>(alsoInactive: true))
            binding.Pressed.Insert(0, new Callback(clickLog, nameof(ClickLog.Add), binding.Owner.Name));
    }

    private sealed class ClickLog
    {
        public List<string> Names { get; } = [];

        public void Add(string name) => Names.Add(name);
    }
}

/// <summary>Marks a button as part of a fight.</summary>
public sealed class Struck : Component;

/// <summary>Uses the arrow keys while it is shown, like a hero.</summary>
public sealed class Steering : Component, IHeroScreen
{
    public bool IsCrossForHero { get; set; } = true;

    public bool AreArrowsForHero => IsShown && !Owner.IsPendingDestroy;

    protected override void OnShown()
    {
        base.OnShown();
        Input.HeroScreen = this;
    }
}

/// <summary>Counts how often its object is laid out.</summary>
public sealed class Laid : Component, ILayoutListener
{
    public int Times { get; private set; }

    void ILayoutListener.Arrange() => Times++;
}

public sealed class TouchEar : Component, ITouchListener
{
    public void Hear(string word) => Client.State<Notes>().Words.Add(word);

    public void OnPress(bool pressed) => Hear(pressed ? "press" : "release");

    public void OnDrag(Vector2 delta) => Hear($"drag{delta.X:+0;-0}{delta.Y:+0;-0}");

    public void OnClick() => Hear("click");

    internal sealed class Notes
    {
        public List<string> Words { get; } = [];
    }
}
