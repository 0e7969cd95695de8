namespace Orvane.Engine;

/// <summary>
/// Fills layouts with sample data for the gallery. The data comes from the "sample" attributes of the layouts, and
/// replaces what the game's code would show. content/LAYOUTS.md describes the attribute.
/// </summary>
public sealed class LayoutSamples
{
    // Values of the attribute with a special meaning.
    private const string Hidden = "hide";
    private const string Visible = "show";
    private const string StateButton = "tap";

    private readonly Dictionary<SceneObject, string> samples = [];

    public static LayoutSamples Current => Client.State<LayoutSamples>();

    /// <summary>
    /// True to keep the attributes when layouts are read. Set this before the first layout is read. The game leaves it
    /// false.
    /// </summary>
    public bool AreRead { get; set; }

    /// <summary>Returns a copy of a template with its sample data. This also changes the template.</summary>
    /// <param name="isUnwanted">Returns true for components that must be removed before.</param>
    public SceneObject Show(SceneObject template, SceneObject parent, Predicate<Component> isUnwanted)
    {
        Prepare(template, isUnwanted);
        template.SetActive(true);
        return template.Clone(parent);
    }

    /// <summary>Returns the names of the buttons that show other states of a scene. They have sample="tap".</summary>
    public List<string> GetStateButtons(SceneObject template)
    {
        List<string> names = [];
        foreach (var button in template.FindAll<Button>(alsoInactive: true))
        {
            if (samples.GetValueOrDefault(button.Owner) == StateButton)
                names.Add(button.Owner.Name);
        }

        return names;
    }

    /// <summary>Called for each "sample" attribute when a layout is read.</summary>
    internal void Note(SceneObject made, string value)
    {
        if (AreRead)
            samples[made] = value;
    }

    /// <summary>Shows the name of a label without a text, so that it is visible in the picture.</summary>
    private static void NameEmptyLabel(SceneObject part)
    {
        bool belongsToControl = part.FindAbove<TextField>().Exists() || part.FindAbove<Button>().Exists();
        bool hasTextKey = !string.IsNullOrEmpty(part.Get<LocalizedLabel>().OrNull()?.Key);
        if (!belongsToControl && !hasTextKey && part.Get<Label>().OrNull() is { Text: "" } label)
            label.Text = $"‹{part.Name}›";
    }

    /// <summary>Removes unwanted components from an object and its children, and applies their samples.</summary>
    private void Prepare(SceneObject part, Predicate<Component> isUnwanted)
    {
        foreach (var component in Array.FindAll(part.Components.ToArray(), isUnwanted))
            part.RemoveNow(component);

        foreach (var child in part.ChildSpan)
            Prepare(child, isUnwanted);

        if (!samples.Remove(part, out string? sample))
        {
            NameEmptyLabel(part);
            return;
        }

        part.SetActive(sample != Hidden);
        if (sample is not (Visible or Hidden or StateButton))
            Fill(part, sample, isUnwanted);
    }

    /// <summary>Applies a sample. What it means depends on the kind of object.</summary>
    private void Fill(SceneObject part, string sample, Predicate<Component> isUnwanted)
    {
        bool isHandled =
            TrySetSize(part, sample) || TryFillList(part, sample, isUnwanted) || TryAddItems(part, sample, isUnwanted);
        if (isHandled)
            return;

        var field = part.Get<TextField>().OrNull();
        if (field != null)
        {
            field.Text = sample;
            return;
        }

        var sprite = part.Get<Sprite>().OrNull();
        if (sprite != null && Assets.FindBundle(sample, typeof(Drawing)).Exists())
        {
            sprite.SpriteName = sample;
            return;
        }

        var label = part.Find<Label>().OrNull();
        if (label != null)
        {
            label.Owner.Get<LocalizedLabel>().OrNull()?.Key = "";
            label.Text = Localization.Get(sample);
        }
    }

    /// <summary>
    /// Handles a sample such as "640 360". It is the size of the window for a root, and the size of a frame that
    /// otherwise would fill the window.
    /// </summary>
    private static bool TrySetSize(SceneObject part, string sample)
    {
        string[] words = sample.Split(' ');
        if (words.Length != 2)
            return false;

        if (part.Get<UiRoot>().Exists())
        {
            Screen.Resize(int.Parse(words[0]), int.Parse(words[1]));
            return true;
        }

        var frame = part.Get<Widget>().OrNull();
        bool fillsWindow = frame != null && frame.Stretch == Vector2.One;
        if (!fillsWindow || !float.TryParse(words[0], out float width))
            return false;

        frame!.Stretch = Vector2.Zero;
        frame.Size = new Vector2(width, float.Parse(words[1]));
        return true;
    }

    /// <summary>Handles the sample of a list, which is the number of its rows.</summary>
    private bool TryFillList(SceneObject part, string sample, Predicate<Component> isUnwanted)
    {
        var list = part.Get<ListView>().OrNull();
        var row = list?.Row.OrNull();
        if (list == null || row == null)
            return false;

        Prepare(row, isUnwanted);
        list.SampleRows = int.Parse(sample);
        return true;
    }

    /// <summary>
    /// Handles a sample such as "Prefabs/UI/Common/ui_item 5", which adds copies of a template as children.
    /// </summary>
    private bool TryAddItems(SceneObject part, string sample, Predicate<Component> isUnwanted)
    {
        string[] words = sample.Split(' ');
        var template = Assets.Find<SceneObject>(words[0]).OrNull();
        if (template == null)
            return false;

        Prepare(template, isUnwanted);
        int count = words.Length > 1 ? int.Parse(words[1]) : 1;
        for (int i = 0; i < count; i++)
            new Cloner().Copy(template).SetParent(part);

        return true;
    }
}
