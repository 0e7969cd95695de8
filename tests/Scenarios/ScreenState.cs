namespace Orvane.Scenarios;

/// <summary>All that a screen shows but for clocks and running motion, to hold one that stands open against a fresh one.</summary>
public sealed class ScreenState
{
    // What folds away or turns over after a while, what comes with a line said or the pointer, and the town's marks of the day's visit.
    private static readonly string[] Wandering =
    [
        "/hud/buttons/side has", "/packagePoints/", "/ui_chat_preview/", "/chat/unread", "/hud/buttons/arena/count",
        "/hud/buttons/arena/outline", "/foldBadge/", "/tooltip/",
    ];

    // By the way to the object and what is read of it; alike siblings share one.
    private readonly Dictionary<string, List<string>> values = [];

    /// <summary>Looks for a little more than a second, and leaves out whatever changes meanwhile.</summary>
    public static ScreenState Of(Player player)
    {
        var first = Glance(player);
        for (int glance = 0; glance < 4; glance++)
        {
            player.Pass(0.31f);
            var next = Glance(player);
            foreach (string what in first.values.Keys.Union(next.values.Keys).ToList())
            {
                if (!first.values.GetValueOrDefault(what, []).SequenceEqual(next.values.GetValueOrDefault(what, [])))
                    first.values[what] = [];
            }
        }

        return first;
    }

    /// <summary>What differs, a line each; empty if nothing does.</summary>
    public string Differences(ScreenState fresh) => string.Join('\n',
        from what in values.Keys.Union(fresh.values.Keys).Order(StringComparer.Ordinal)
        let mine = values.GetValueOrDefault(what)
        let theirs = fresh.values.GetValueOrDefault(what)

        // What moves in one of the two is left out of both.
        where mine is not { Count: 0 } && theirs is not { Count: 0 } && !(mine ?? []).SequenceEqual(theirs ?? [])
        select $"{what}: {Words(mine)}, fresh {Words(theirs)}");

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
        foreach (var child in parent.Children.Where(child => child.Active && !child.IsDoomed))
        {
            // What has faded away is written when it comes back.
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
