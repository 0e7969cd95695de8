namespace Orvane.Scenarios;

/// <summary>
/// Everything that a screen shows, except for clocks and animations. Tests use it to compare a screen that has been
/// open for a while with a freshly opened one.
/// </summary>
public sealed class ScreenState
{
    // Parts of the interface that may differ although nothing is wrong. Examples are menus that fold by themselves,
    // rotating banners, tooltips, chat previews and relative times.
    private static readonly string[] Wandering =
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

    /// <summary>
    /// Reads the screen several times in a little more than a second, and leaves out all values that change.
    /// </summary>
    public static ScreenState Of(Player player)
    {
        var first = Glance(player);
        for (int glance = 0; glance < 4; glance++)
        {
            player.Wait(0.31f);
            var next = Glance(player);
            foreach (string what in first.values.Keys.Union(next.values.Keys).ToList())
            {
                if (!first.values.GetValueOrDefault(what, []).SequenceEqual(next.values.GetValueOrDefault(what, [])))
                    first.values[what] = [];
            }
        }

        return first;
    }

    /// <summary>Returns the differences from a freshly opened screen, one per line, or an empty string.</summary>
    public string Differences(ScreenState fresh) =>
        string.Join(
            '\n',
            from what in values.Keys.Union(fresh.values.Keys).Order(StringComparer.Ordinal)
            let mine = values.GetValueOrDefault(what)
            let theirs = fresh.values.GetValueOrDefault(what)

            // Skip everything that is changing on one of the two screens.
            where mine is not { Count: 0 } && theirs is not { Count: 0 } && !(mine ?? []).SequenceEqual(theirs ?? [])
            select $"{what}: {Words(mine)}, fresh {Words(theirs)}"
        );

    private static string Words(List<string>? values) => values == null ? "not there" : string.Join(" | ", values);

    private static ScreenState Glance(Player player)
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

            string here = $"{path}/{child.Name}";
            if (child.Get<Label>() is { } label && child.Get<CountdownLabel>() is not { IsRunning: true })
                Note($"{here} says", label.Text);
            if (child.Get<Widget>() is { } widget)
                Note($"{here} has colour", $"{widget.Colour}");
            if (child.Get<Sprite>() is { } sprite)
                Note($"{here} shows", sprite.SpriteName);
            if (child.Get<Button>() is { } button)
                Note($"{here} is", $"{(button.Usable ? "usable" : "unusable")}{(button.Chosen ? ", chosen" : "")}");
            if (child.Get<Toggle>() is { } toggle)
                Note($"{here} is", toggle.Value ? "on" : "off");
            if (child.Get<ProgressBar>() is { } bar)
                Note($"{here} is filled to", $"{bar.Value:F3}");
            Read(child, here);
        }
    }

    private void Note(string what, string? value)
    {
        if (Array.Exists(Wandering, what.Contains))
            return;
        if (!values.TryGetValue(what, out var list))
            values[what] = list = [];
        list.Add(value ?? "");
    }
}
