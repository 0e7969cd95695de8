using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Finds and presses every button of the town, of the menus behind it, and of the windows that these buttons open.
/// </summary>
public abstract class EveryButton : IDisposable
{
    protected const float SecondsToHear = 0.5f;

    private readonly Scenario scenario = new();
    protected readonly Player player;
    private readonly Queue<Place> places;
    private readonly HashSet<string> known;
    protected Place? place;

    /// <summary>The window whose buttons are pressed, or null if the buttons of the scene itself are pressed.</summary>
    private SceneObject? ground;
    private readonly bool byPad;

    /// <param name="byPad">True if the player uses only a gamepad.</param>
    /// <param name="begin">The scenes to begin in, or null for the town.</param>
    /// <param name="leave">The scenes to skip because another test class covers them.</param>
    /// <param name="wealth">What the player has, besides 500,000 odin and what every hero of their level has.</param>
    protected EveryButton(
        bool byPad = false,
        string[]? begin = null,
        string[]? leave = null,
        (KQ_ResourceType Type, long Amount)[]? wealth = null
    )
    {
        this.byPad = byPad;
        begin ??= [KQ_Constant.m_strSceneTown];
        (places, known) = (new(begin.Select(static scene => new Place(scene))), [.. begin, .. leave ?? []]);
        player = scenario.StartInTown(level: 60, prepare: (_, ledger) =>
            Scenario.Hold(ledger, [(odin, 500_000), .. wealth ?? []])
        );
        player.RequireReactionTime();
        player.FramesAtOnce = 3;
    }

    protected static bool IsLoading => KQ_ResMGR.a_inst.a_bIsSwitching;

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        scenario.Dispose();
    }

    /// <param name="look">Runs in each place before any button is pressed there.</param>
    protected void TryAll(Action<(string Name, SceneObject Owner, Vector2 Point), bool> tryOut, Action? look = null)
    {
        while (places.TryDequeue(out var next))
        {
            Enter(next);
            look?.Invoke();
            while (Buttons().Find(button => known.Add(button.Name)) is { Name: { } name })
            {
                foreach (bool byKey in byPad ? new[] { true } : [false, true])
                {
                    if (Find(name) is { Owner: not null } button)
                        tryOut(button, byKey);
                    Enter(next);
                }
            }
        }
    }

    /// <summary>Presses the button. Returns false if no window or scene has opened.</summary>
    protected bool Opens((string Name, SceneObject Owner, Vector2 Point) button, bool byKey)
    {
        Press(button, byKey);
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

        // A window that has closed itself may have left an animation that cannot be skipped.
        if (player.FrontPopup?.Window == ground || player.FrontPopup == null)
            return false;
        if (ground == null && known.Add($"{place} {button.Name}"))
            places.Enqueue(place! with { Opener = button.Name });
        return true;
    }

    /// <summary>Returns to the place where the button was found, and searches for the button again.</summary>
    protected (string Name, SceneObject Owner, Vector2 Point) FindAgain(string name)
    {
        Enter(place!);
        return Find(name);
    }

    private void Press((string Name, SceneObject Owner, Vector2 Point) button, bool byKey)
    {
        if (byKey)
            player.PressByKeys(button.Owner, byPad ? Key.PadSouth : Key.Enter);
        else
            player.TapAt(button.Point);
    }

    private void Enter(Place next)
    {
        player.WaitFor(() => !IsLoading, Player.FramesToAScene);
        if (place == next && IsThere() && player.FrontPopup?.Window == ground)
            return;
        (place, ground) = (next, null);
        for (int window = 0; window < 8 && player.FrontPopup != null && IsThere(); window++)
        {
            player.Back();
            player.Wait(SecondsToHear);
        }

        if (player.FrontPopup != null || !IsThere() || (next.Opener != null && Find(next.Opener).Owner == null))
        {
            player.GoTo(next.Scene);
            if (next.Scene == KQ_Constant.m_strSceneTown)
                player.SettleInTown();
            player.Idle();
        }

        // The button is missing if its window can be opened only once.
        if (next.Opener == null || Find(next.Opener) is not { Owner: not null } opener)
            return;
        Press(opener, byPad);
        AwaitOther(null);
        player.Wait(SecondsToHear);
        ground = player.FrontPopup?.Window;

        bool IsThere() => !IsLoading && Scenes.Current == next.Scene && KQ_UIBase.a_vCurrentUI is not KQ_PlayUI;
    }

    private void AwaitOther(SceneObject? window)
    {
        for (int step = 0; step < 10 && player.FrontPopup?.Window == window && !IsLoading; step++)
            player.WaitFrames(player.FramesAtOnce);
    }

    private (string Name, SceneObject Owner, Vector2 Point) Find(string name) =>
        Buttons().Find(button => button.Name == name);

    protected List<(string Name, SceneObject Owner, Vector2 Point)> Buttons()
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

    // All rows of a list get the same name.
    private static string NameOf(SceneObject button)
    {
        var names = new Stack<string>();
        for (var above = button; above.Parent != null; above = above.Parent)
            names.Push(above.Name);
        return string.Join('/', names.TakeLast(4)).TrimEnd([.. "0123456789"]);
    }

    /// <param name="Opener">The button that opens the window, or null for the scene itself.</param>
    protected sealed record Place(string Scene, string? Opener = null)
    {
        public override string ToString() => Opener == null ? Scene : $"{Scene}, behind {Opener}";
    }
}
