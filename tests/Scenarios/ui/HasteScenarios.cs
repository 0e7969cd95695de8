using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Finds every button of the town, of the menus behind it and of the windows that these open, and presses it. Whatever opens must hear a
/// player who strikes on, and must not take his odin twice.
/// </summary>
public sealed class HasteScenarios : IDisposable
{
    private const float SecondsToHear = 0.5f;

    private static readonly float[] StrokesPerSecond = [1.5f, 2, 2.5f, 3, 5, 8];

    private readonly Scenario scenario = new();
    private readonly Player player;
    private readonly Queue<Place> places = new([new(KQ_Constant.m_strSceneTown)]);
    private readonly HashSet<string> known = [];
    private Place? place;

    /// <summary>The window whose buttons are pressed; none in a scene.</summary>
    private SceneObject? ground;

    public HasteScenarios()
    {
        player = scenario.StartInTown(level: 60, prepare: (_, ledger) => Scenario.Hold(ledger, (odin, 500_000)));
        player.Feed.ReactionSeconds = 0.35f;
    }

    private static bool IsLoading => KQ_ResMGR.a_inst.a_bIsSwitching;

    public void Dispose() => scenario.Dispose();

    /// <param name="turn">Each button is pressed at another rate in each turn.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Whatever_a_button_opens_hears_the_keys_within_half_a_second(int turn)
    {
        List<string> deaf = [];
        int opened = 0;
        TryAll((button, byKey) =>
        {
            if (!Opens(button, byKey))
                return;
            float rate = StrokesPerSecond[(2 * turn + opened++) % StrokesPerSecond.Length];
            if (!Hears(Key.Escape, rate) && !Hears(Key.Enter, rate))
                deaf.Add($"{place}: {button.Name} by {(byKey ? "key" : "mouse")}, then {rate} strokes a second");
        });
        Assert.True(deaf.Count == 0, string.Join('\n', deaf));
        Assert.InRange(opened, 200, 2000);
    }

    [Fact]
    public void Whoever_presses_a_button_and_strikes_on_pays_odin_no_more_than_once()
    {
        List<string> costly = [];
        int paid = 0;
        TryAll((button, byKey) =>
        {
            Opens(button, byKey);
            long had = player.Account.a_lOdin;
            int payments = 0;
            new Hand(player, byKey ? "Enter" : "mouse", button.Point).StrikeOn(4, 3, until: () =>
            {
                long has = player.Account.a_lOdin;
                payments += has < had ? 1 : 0;
                had = has;
                return IsLoading || KQ_UIBase.a_vCurrentUI is KQ_PlayUI;
            });
            paid += Math.Min(1, payments);
            if (payments > 1)
                costly.Add($"{place}: {button.Name} by {(byKey ? "key" : "mouse")}: {payments} payments");
        });
        Assert.True(costly.Count == 0, string.Join('\n', costly));
        Assert.InRange(paid, 5, 100);
    }

    private void TryAll(Action<(string Name, SceneObject Owner, Vector2 Point), bool> tryOut)
    {
        while (places.TryDequeue(out var next))
        {
            Enter(next);
            while (Buttons().Find(button => known.Add(button.Name)) is { Name: { } name })
            {
                foreach (bool byKey in new[] { false, true })
                {
                    if (Find(name) is { Owner: not null } button)
                        tryOut(button, byKey);
                    Enter(next);
                }
            }
        }
    }

    private bool Opens((string Name, SceneObject Owner, Vector2 Point) button, bool byKey)
    {
        if (byKey)
            player.PressByKeys(button.Owner);
        else
            player.TapAt(button.Point);
        AwaitOther(ground);
        if (IsLoading)
        {
            player.WaitFor(() => !IsLoading, Player.FramesToAScene);
            if (KQ_UIBase.a_vCurrentUI is KQ_PlayUI)
                return false;
            if (known.Add(Scenes.Current))
                places.Enqueue(new(Scenes.Current));
            player.Idle();
            return true;
        }

        // A window that has closed itself may have left a show, which nothing hurries.
        if (player.Front?.Window == ground || player.Front == null)
            return false;
        if (ground == null && known.Add($"{place} {button.Name}"))
            places.Enqueue(place! with { Opener = button.Name });
        return true;
    }

    /// <summary>Strikes on until something comes of it, or until a stroke has been lost that was late enough.</summary>
    private bool Hears(Key key, float rate)
    {
        var (scene, window) = (Scenes.Current, player.Front);
        float since = window?.Since ?? player.Ask(() => Time.Running);
        for (float seconds = 0; seconds < SecondsToHear;)
        {
            player.Step((int)(60 / rate) - 2);
            seconds = player.Ask(() => Time.Running) - since;

            // A lesson and a training turn Escape away, and Enter leads on in them.
            var texts = player.Texts;
            player.Press(key);
            if (IsLoading || Scenes.Current != scene || player.Front != window
                || (key == Key.Enter && !player.Texts.SequenceEqual(texts)))
                return true;
        }

        return false;
    }

    private void Enter(Place next)
    {
        player.WaitFor(() => !IsLoading, Player.FramesToAScene);
        if (place == next && IsThere() && player.Front?.Window == ground)
            return;
        (place, ground) = (next, null);
        for (int window = 0; window < 8 && player.Front != null && IsThere(); window++)
        {
            player.Back();
            player.Pass(SecondsToHear);
        }

        if (player.Front != null || !IsThere() || (next.Opener != null && Find(next.Opener).Owner == null))
        {
            player.GoTo(next.Scene);
            if (next.Scene == KQ_Constant.m_strSceneTown)
                player.SettleInTown();
            player.Idle();
        }

        // What can be had only once has gone by now.
        if (next.Opener == null || Find(next.Opener) is not { Owner: not null } opener)
            return;
        player.TapAt(opener.Point);
        AwaitOther(null);
        player.Pass(SecondsToHear);
        ground = player.Front?.Window;

        bool IsThere() => !IsLoading && Scenes.Current == next.Scene && KQ_UIBase.a_vCurrentUI is not KQ_PlayUI;
    }

    private void AwaitOther(SceneObject? window)
    {
        for (int frame = 0; frame < 30 && player.Front?.Window == window && !IsLoading; frame++)
            player.Step();
    }

    private (string Name, SceneObject Owner, Vector2 Point) Find(string name) => Buttons().Find(button => button.Name == name);

    private List<(string Name, SceneObject Owner, Vector2 Point)> Buttons()
    {
        player.Client.MakeCurrent();
        Ui.Layout();
        return
        [
            .. from touchable in Ui.Current.Canvas.Uncovered()
               let owner = touchable.Area.Owner
               where owner.Get<Button>() is { Usable: true } && Ui.Current.Reaches(owner)
               select (NameOf(owner), owner, touchable.Point),
        ];
    }

    // The same for all rows of a list.
    private static string NameOf(SceneObject button)
    {
        var names = new Stack<string>();
        for (var above = button; above.Parent != null; above = above.Parent)
            names.Push(above.Name);
        return string.Join('/', names.TakeLast(4)).TrimEnd([.. "0123456789"]);
    }

    /// <param name="Opener">The button behind which the window lies; none for the scene itself.</param>
    private sealed record Place(string Scene, string? Opener = null)
    {
        public override string ToString() => Opener == null ? Scene : $"{Scene}, behind {Opener}";
    }
}
