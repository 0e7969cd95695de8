namespace Orvane.Engine.Tests;

/// <summary>
/// Base class for tests of one screen, which is given as the content of a layout. It records which controls the player
/// clicks. "#log.Add(word)" in a layout records any other event.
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

    /// <summary>
    /// Returns what "#log.Add(word)" has recorded since the last call. The words are separated by spaces.
    /// </summary>
    protected string TakeRecordedEvents()
    {
        var words = Client.State<EventLog.Entries>().Words;
        string log = string.Join(' ', words);
        words.Clear();
        return log;
    }

    /// <summary>Shows the elements of a layout on an empty screen of 1280 x 720 pixels.</summary>
    protected void Show(string layout)
    {
        Root = Player.CreateFromLayout($"""<ui><UiCamera /><EventLog id="log" />{layout}</ui>""");
        RecordClicks(Root);
        Player.Step();
    }

    /// <summary>Adds a hero to the screen. From now on, the arrow keys move this hero.</summary>
    protected static TestHero AddHero() => new SceneObject("hero").Add<TestHero>();

    /// <summary>Returns the component of this type on the object with the id, or on the first object below.</summary>
    protected T Get<T>(string id)
        where T : class => Root.FindDescendant(id)!.Find<T>(alsoInactive: true)!;

    /// <summary>
    /// Returns the bounds of the widget in whole pixels, measured from the top left corner of the window.
    /// </summary>
    protected Rect BoundsOf(string id)
    {
        var bounds = Get<Widget>(id).ScreenBounds;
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

/// <summary>A hero on the screen, who uses the arrow keys and the letter keys.</summary>
public sealed class TestHero : Component, IHeroScreen
{
    /// <summary>True if the hero also uses the D-pad of a gamepad.</summary>
    public bool IsDPadForHero { get; set; } = true;

    public bool AreArrowsForHero => IsShown && !Owner.IsPendingDestroy;

    protected override void OnShown()
    {
        base.OnShown();
        Input.HeroScreen = this;
    }
}

/// <summary>Counts how often its object is laid out.</summary>
public sealed class LayoutCounter : Component, ILayoutListener
{
    public int LayoutCount { get; private set; }

    void ILayoutListener.Arrange() => LayoutCount++;
}

/// <summary>
/// Records words that a layout adds with "#log.Add(word)". On a touch area, it also records everything that a finger
/// does there.
/// </summary>
public sealed class EventLog : Component, ITouchListener
{
    public void Add(string word) => Client.State<Entries>().Words.Add(word);

    public void OnPress(bool pressed) => Add(pressed ? "press" : "release");

    public void OnDrag(Vector2 delta) => Add($"drag{delta.X:+0;-0}{delta.Y:+0;-0}");

    public void OnClick() => Add("click");

    internal sealed class Entries
    {
        public List<string> Words { get; } = [];
    }
}
