namespace Orvane.Engine.Tests;

/// <summary>
/// Base class for tests of one screen, which is given as the content of a layout. "#ear.Hear(word)" records the word.
/// </summary>
public abstract class InterfaceTest : IDisposable
{
    protected TestClient Player { get; } = new();

    protected SceneObject Root { get; private set; } = null!;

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
