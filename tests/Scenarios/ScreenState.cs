namespace Orvane.Scenarios;

/// <summary>
/// Everything that a screen shows, except for clocks and animations. Tests use it to compare a screen that has been
/// open for a while with a freshly opened one.
/// </summary>
public sealed class ScreenState
{
    // Parts of the interface that may differ although nothing is wrong. Examples are menus that fold by themselves,
    // rotating banners, tooltips, chat previews and relative times.
    private static readonly string[] IgnoredParts =
    [
        "/hud/buttons/side has",
        "/packagePoints/",
        "/ui_chat_preview/",
        "/chat/unread",
        "/hud/buttons/arena/count",
        "/hud/buttons/arena/outline",
        "/foldBadge/",
        "/tooltip",
        "/age says",
    ];

    // The displayed values by object path and property. Siblings with the same name share an entry.
    private readonly Dictionary<string, List<string>> values = [];

    /// <summary>Names of the values that change while the screen is open.</summary>
    private readonly HashSet<string> changingValues = [];

    /// <summary>
    /// Reads the screen several times in a little more than a second, and leaves out all values that change.
    /// </summary>
    public static ScreenState Of(Player player)
    {
        var first = ReadOnce(player);
        for (int repetition = 0; repetition < 4; repetition++)
        {
            player.Wait(0.31f);
            var next = ReadOnce(player);
            foreach (string name in first.values.Keys.Union(next.values.Keys).ToList())
            {
                var firstValues = first.values.GetValueOrDefault(name, []);
                var nextValues = next.values.GetValueOrDefault(name, []);
                if (!firstValues.SequenceEqual(nextValues))
                    first.changingValues.Add(name);
            }
        }

        return first;
    }

    /// <summary>Returns the differences from a freshly opened screen, one per line, or an empty string.</summary>
    public string Differences(ScreenState fresh)
    {
        var differences = new List<string>();
        foreach (string name in values.Keys.Union(fresh.values.Keys).Order(StringComparer.Ordinal))
        {
            if (changingValues.Contains(name) || fresh.changingValues.Contains(name))
                continue;

            var ownValues = values.GetValueOrDefault(name);
            var freshValues = fresh.values.GetValueOrDefault(name);
            if (!(ownValues ?? []).SequenceEqual(freshValues ?? []))
                differences.Add($"{name}: {Describe(ownValues)}, fresh {Describe(freshValues)}");
        }

        return string.Join('\n', differences);
    }

    private static string Describe(List<string>? values) => values == null ? "not there" : string.Join(" | ", values);

    private static ScreenState ReadOnce(Player player)
    {
        player.Client.MakeCurrent();
        Ui.Layout();
        var state = new ScreenState();
        foreach (var root in Scenes.FindAll<UiRoot>())
            state.Read(root.Owner, "");
        return state;
    }

    private void Read(SceneObject parent, string path)
    {
        foreach (var child in parent.Children.Where(child => child.Active && !child.IsPendingDestroy))
        {
            // Invisible objects are only updated when they appear again, so their values may be outdated.
            if (child.Get<Widget>() is { Alpha: 0 })
                continue;

            string childPath = $"{path}/{child.Name}";
            if (child.Get<Label>() is { } label && child.Get<CountdownLabel>() is not { IsRunning: true })
                AddValue($"{childPath} says", label.Text);
            if (child.Get<Widget>() is { } widget)
                AddValue($"{childPath} has colour", $"{widget.Colour}");
            if (child.Get<Sprite>() is { } sprite)
                AddValue($"{childPath} shows", sprite.SpriteName);
            if (child.Get<Button>() is { } button)
            {
                string usability = button.Usable ? "usable" : "unusable";
                AddValue($"{childPath} is", button.Chosen ? $"{usability}, chosen" : usability);
            }

            if (child.Get<Toggle>() is { } toggle)
                AddValue($"{childPath} is", toggle.Value ? "on" : "off");
            if (child.Get<ProgressBar>() is { } bar)
                AddValue($"{childPath} is filled to", $"{bar.Value:F3}");
            Read(child, childPath);
        }
    }

    private void AddValue(string name, string? value)
    {
        if (Array.Exists(IgnoredParts, name.Contains))
            return;
        if (!values.TryGetValue(name, out var list))
        {
            list = [];
            values[name] = list;
        }

        list.Add(value ?? "");
    }
}
