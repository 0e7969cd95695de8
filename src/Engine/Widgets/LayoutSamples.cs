namespace Orvane.Engine;

/// <summary>
/// The "sample" attributes of layouts: what the gallery shows where the game's code would fill something in.
/// </summary>
public sealed class LayoutSamples
{
    private const string Tap = "tap";

    private readonly Dictionary<SceneObject, string> values = [];

    public static LayoutSamples Current => Client.State<LayoutSamples>();

    /// <summary>Set before any layout is read; in play the attributes are thrown away.</summary>
    public bool AreRead { get; set; }

    /// <summary>A copy of the template with its samples filled in. The template itself is changed for good.</summary>
    /// <param name="isUnwanted">Components that are taken out first.</param>
    public SceneObject Show(SceneObject template, SceneObject parent, Predicate<Component> isUnwanted)
    {
        Prepare(template, isUnwanted);
        template.SetActive(true);
        return template.Clone(parent);
    }

    /// <summary>The names of the buttons that each lead to another state of the scene.</summary>
    public List<string> TapsOf(SceneObject template) =>
        template
            .FindAll<Button>(alsoInactive: true)
            .Select(button => button.Owner)
            .Where(button => values.GetValueOrDefault(button) == Tap)
            .Select(button => button.Name)
            .ToList();

    internal void Note(SceneObject made, string value)
    {
        if (AreRead)
            values[made] = value;
    }

    private static void NameEmptyLabel(SceneObject part)
    {
        if (
            part.Get<Label>().OrNull() is { Text: "" } label
            && !part.FindAbove<TextField>().Exists()
            && !part.FindAbove<Button>().Exists()
        )
        {
            label.Text = $"‹{part.Name}›";
        }
    }

    private void Prepare(SceneObject part, Predicate<Component> isUnwanted)
    {
        foreach (var component in Array.FindAll(part.Components.ToArray(), isUnwanted))
            part.RemoveNow(component);
        foreach (var child in part.ChildSpan)
            Prepare(child, isUnwanted);
        if (!values.Remove(part, out string? value))
        {
            NameEmptyLabel(part);
            return;
        }

        part.SetActive(value != "hide");
        if (value is not ("show" or "hide" or Tap))
            Fill(part, value, isUnwanted);
    }

    private void Fill(SceneObject part, string value, Predicate<Component> isUnwanted)
    {
        string[] words = value.Split(' ');
        if (part.Get<UiRoot>().Exists() && words is [var width, var height])
        {
            Screen.Resize(int.Parse(width), int.Parse(height));
        }
        else if (
            part.Get<Widget>().OrNull() is { } frame
            && frame.Stretch == Vector2.One
            && words is [var across, var down]
            && float.TryParse(across, out float length)
        )
        {
            (frame.Stretch, frame.Size) = (Vector2.Zero, new Vector2(length, float.Parse(down)));
        }
        else if (part.Get<ListView>().OrNull() is { } list && list.Row.OrNull() is { } row)
        {
            Prepare(row, isUnwanted);
            list.SampleRows = int.Parse(value);
        }
        else if (Assets.Find<SceneObject>(words[0]).OrNull() is { } item)
        {
            Prepare(item, isUnwanted);
            for (int left = words.Length > 1 ? int.Parse(words[1]) : 1; left > 0; left--)
                new Cloner().Copy(item).SetParent(part);
        }
        else if (part.Get<TextField>().OrNull() is { } field)
        {
            field.Text = value;
        }
        else if (part.Get<Sprite>().OrNull() is { } sprite && Assets.FindBundle(value, typeof(Drawing)).Exists())
        {
            sprite.SpriteName = value;
        }
        else if (part.Find<Label>().OrNull() is { } label)
        {
            label.Owner.Get<LocalizedLabel>().OrNull()?.Key = "";
            label.Text = Localization.Get(value);
        }
    }
}
