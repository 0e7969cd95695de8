namespace Orvane.Scenarios;

/// <summary>
/// Everything that a screen shows, except for clocks and animations. Tests use it to compare a screen that has been
/// open for a while with a freshly opened one.
/// </summary>
public sealed class ScreenState
{
    // Parts of the interface that may differ although nothing is wrong. Examples are menus that fold by themselves,
    // rotating banners, tooltips, chat previews, badges for new things, relative times, random recommendations, and
    // values that other players change in the meantime.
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

    // Lists that are not sorted again while they are open. Their rows are compared regardless of the order.
    private static readonly string[] SteadyRows = ["/costumes/rows/", "/friendList/rows/"];

    private static readonly string[] OverHeads = ["/plate", "/bubble", "/body"];

    // The displayed values by object path and property. Siblings with the same name share an entry.
    private readonly Dictionary<string, List<string>> values = [];

    private readonly List<string> faded = [];

    /// <summary>The player's selections: tabs, check boxes, entered text and scroll positions.</summary>
    public List<string> Choices { get; } = [];

    /// <summary>
    /// Reads the screen several times in a little more than a second, and leaves out all values that change.
    /// </summary>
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

    /// <summary>Names a button by its position too, because the buttons of a list have the same name.</summary>
    public static string NameChoice(SceneObject button) => $"{button.Name} at {button.Position:F0}";

    /// <summary>Returns the differences from a freshly opened screen, one per line, or an empty string.</summary>
    public string Differences(ScreenState fresh) =>
        string.Join(
            '\n',
            from what in values.Keys.Union(fresh.values.Keys).Order(StringComparer.Ordinal)
            let mine = RowsOf(this, what)
            let theirs = RowsOf(fresh, what)

            // Skip everything that is changing or invisible on one of the two screens.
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
            // An item slot has a picture object for each kind of gear. Which one it uses depends on the first item
            // that it showed, so all of them get the same path.
            string here = $"{path}/{(path.EndsWith("/info/picture", StringComparison.Ordinal) ? "any" : child.Name)}";

            // Invisible objects are only updated when they appear again, so their values may be outdated.
            if (child.Get<Widget>() is { Alpha: 0 })
            {
                faded.Add($"{here}/");
                continue;
            }

            // Skip long lists that are not sorted again, because the two screens show different parts of them.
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
