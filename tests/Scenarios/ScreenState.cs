namespace Orvane.Scenarios;

/// <summary>
/// All that a screen shows but for clocks and running motion, to hold one that stands open against a fresh one.
/// </summary>
public sealed class ScreenState
{
    // What folds away or turns over after a while, what comes with a line said or the pointer, the town's marks of the
    // day's visit, hints that are given once, how long ago something was, the players and guilds that a list
    // recommends, the targets of a training that rests, what others have won for the guild since its standings were
    // asked for, who has come to a channel since, and pictures that the web has failed to bring.
    private static readonly string[] Wandering =
    [
        "/hud/buttons/side has",
        "/packagePoints/",
        "/bannerPoints/",
        "/bannerPages/",
        "/ui_chat_preview/",
        "/chat/unread",
        "/hud/buttons/arena/count",
        "/hud/buttons/arena/outline",
        "/foldBadge/",
        "/tooltip",
        "/ui_item_buff/time",
        "/ground/info/new",
        "/findTab/news",
        "/ownedTab/ownedNew",
        "/weaponNew",
        "/armorNew",
        "/accessoryNew",
        "/costumeNew",
        "/ui_costume_item/open/new",
        "/foldHot",
        "/strangers/",
        "/guilds/scroll/rows/",
        "/keeper/",
        "/seen says",
        "/age says",
        "/popup_mail_preview_msg",
        "/lanes/",
        "/plunderPoints says",
        "/valor/open",
        "/ui_channel_item/name",
    ];

    // The rows keep their order while what they are ordered by changes.
    private static readonly string[] SteadyRows = ["/costumes/rows/", "/friendList/rows/"];

    private static readonly string[] OverHeads = ["/plate", "/bubble", "/body"];

    // By the way to the object and what is read of it; alike siblings share one.
    private readonly Dictionary<string, List<string>> values = [];

    private readonly List<string> faded = [];

    /// <summary>What the player has chosen: tabs, ticks, words and places in lists.</summary>
    public List<string> Choices { get; } = [];

    /// <summary>Looks for a little more than a second, and leaves out whatever changes meanwhile.</summary>
    public static ScreenState Of(Player player, float frameSeconds = Player.FrameSeconds)
    {
        var first = Glance(player);
        for (int glance = 0; glance < 4; glance++)
        {
            player.Step((int)MathF.Ceiling(0.31f / frameSeconds), frameSeconds);
            var next = Glance(player);
            foreach (string what in first.values.Keys.Union(next.values.Keys).ToList())
            {
                if (!first.values.GetValueOrDefault(what, []).SequenceEqual(next.values.GetValueOrDefault(what, [])))
                    first.values[what] = [];
            }
        }

        return first;
    }

    public static ScreenState Glance(Player player)
    {
        player.Client.MakeCurrent();
        Ui.Layout();
        var state = new ScreenState();
        foreach (var root in Scenes.FindAll<UiRoot>())
            state.Read(root.Owner, "");
        return state;
    }

    /// <summary>Alike buttons of a list differ by their place.</summary>
    public static string NameChoice(SceneObject button) => $"{button.Name} at {button.Position:F0}";

    /// <summary>What differs, a line each; empty if nothing does.</summary>
    public string Differences(ScreenState fresh) =>
        string.Join(
            '\n',
            from what in values.Keys.Union(fresh.values.Keys).Order(StringComparer.Ordinal)
            let mine = RowsOf(this, what)
            let theirs = RowsOf(fresh, what)

            // What moves or has faded in one of the two is left out of both.
            where !faded.Concat(fresh.faded).Any(what.StartsWith)
            where mine is not { Count: 0 } && theirs is not { Count: 0 } && !(mine ?? []).SequenceEqual(theirs ?? [])
            select $"{what}: {Words(mine)}, fresh {Words(theirs)}"
        );

    private static List<string>? RowsOf(ScreenState state, string what)
    {
        var found = state.values.GetValueOrDefault(what);
        return Array.Exists(SteadyRows, what.Contains) ? found?.Order(StringComparer.Ordinal).ToList() : found;
    }

    private static string Words(List<string>? values) => values == null ? "not there" : string.Join(" | ", values);

    private void Read(SceneObject parent, string path)
    {
        foreach (var child in parent.Children.Where(child => child.Active && !child.IsPendingDestroy))
        {
            // A slot has a place for the picture of each kind of gear, and keeps the one that it used first.
            string here = $"{path}/{(path.EndsWith("/info/picture", StringComparison.Ordinal) ? "any" : child.Name)}";

            // What has faded away is written when it comes back.
            if (child.Get<Widget>() is { Alpha: 0 })
            {
                faded.Add($"{here}/");
                continue;
            }

            // Of a list that keeps its order and is longer than its window, two views show different parts.
            if (
                Array.Exists(SteadyRows, $"{here}/rows/".EndsWith)
                && child.Get<ScrollView>()?.Thumb is { Enabled: true }
            )
            {
                faded.Add($"{here}/rows/");
            }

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
            NoteChoice(child, here);
            Read(child, here);
        }
    }

    private void NoteChoice(SceneObject owner, string here)
    {
        if (
            owner.Get<Button>() is { Chosen: true }
            || owner.Get<Toggle>() is { Value: true }
            || owner.Get<Sprite>()?.SpriteName is "check_on" or "slot_picked"
        )
        {
            Choices.Add(NameChoice(owner));
        }
        if (owner.Get<TextField>() is { Text: not "" } field)
            Choices.Add($"{here}: {field.Text}");
        if (owner.Get<ScrollView>() is { Offset: > 1, TurnsAfter: 0 } scroll)
            Choices.Add($"{here} at {scroll.Offset:F0}");
    }

    private void Note(string what, string? value)
    {
        if (Array.Exists(Wandering, what.Contains) || Array.Exists(OverHeads, what.StartsWith))
            return;
        if (!values.TryGetValue(what, out var list))
            values[what] = list = [];
        list.Add(value ?? "");
    }
}
