using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Finds every button of the town, of the menus behind it, and of the windows that these buttons open. The tests of the
/// derived classes press each of them.
/// </summary>
public abstract class EveryButton : IDisposable
{
    /// <summary>A window must react to the player within this time.</summary>
    protected const float SecondsToReact = 0.5f;

    private readonly Scenario scenario = new();
    protected readonly Player player;
    private readonly bool hasOnlyGamepad;

    /// <summary>Places that have been found, but not visited.</summary>
    private readonly Queue<Place> places;

    /// <summary>Names of all scenes, windows and buttons that have been found so far.</summary>
    private readonly HashSet<string> known;

    /// <summary>The place whose buttons are tested now.</summary>
    protected Place? place;

    /// <summary>The window of <see cref="place"/>, or null if the buttons of the scene itself are tested.</summary>
    private SceneObject? placeWindow;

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
        hasOnlyGamepad = byPad;
        begin ??= [KQ_Constant.m_strSceneTown];
        places = new(begin.Select(static scene => new Place(scene)));
        known = [.. begin, .. leave ?? []];
        player = scenario.StartInTown(level: 60, prepare: (_, ledger) =>
            Scenario.SetAmounts(ledger, [(odin, 500_000), .. wealth ?? []])
        );
        player.RequireReactionTime();
        player.FramesAtOnce = 3;
    }

    protected static bool IsLoading => KQ_ResMGR.a_inst.a_bIsSwitching;

    protected static bool IsInFight => KQ_UIBase.a_vCurrentUI is KQ_PlayUI;

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        scenario.Dispose();
    }

    /// <summary>
    /// Goes to each button and runs the test there: once for the mouse and once for the keyboard, or only once for a
    /// gamepad.
    /// </summary>
    /// <param name="test">Gets the button, and true if the player uses a keyboard or gamepad.</param>
    /// <param name="beginPlace">Runs in each place before the test of its first button.</param>
    protected void ForEachButton(Action<PressableButton, bool> test, Action? beginPlace = null)
    {
        while (places.TryDequeue(out var next))
        {
            GoTo(next);
            beginPlace?.Invoke();
            while (Buttons().Find(button => known.Add(button.Name)) is { Name: var name })
            {
                foreach (bool byKey in hasOnlyGamepad ? new[] { true } : [false, true])
                {
                    if (FindButton(name) is { } button)
                        test(button, byKey);
                    GoTo(next);
                }
            }
        }
    }

    /// <summary>
    /// Presses the button. Returns false if no window or scene has opened, or if a fight has begun. The buttons of a
    /// new window or scene will be tested later.
    /// </summary>
    protected bool TryOpen(PressableButton button, bool byKey)
    {
        Press(button, byKey);
        WaitUntilFrontPopupIsNot(placeWindow);
        if (IsLoading)
        {
            player.WaitFor(() => !IsLoading, Player.FramesToAScene);
            if (IsInFight)
                return false;
            if (known.Add(Scenes.Current))
                places.Enqueue(new(Scenes.Current));
            player.WaitUntilIdle();
            return true;
        }

        // A window that has closed itself may have left an animation that cannot be skipped.
        if (player.FrontPopup == null || player.FrontPopup?.Window == placeWindow)
            return false;
        if (placeWindow == null && known.Add($"{place} {button.Name}"))
            places.Enqueue(place! with { Opener = button.Name });
        return true;
    }

    /// <summary>
    /// Returns to the place where the button was found, and searches for the button again. Returns null if it has gone.
    /// </summary>
    protected PressableButton? FindAgain(string name)
    {
        GoTo(place!);
        return FindButton(name);
    }

    /// <summary>Returns all buttons that the player can press now.</summary>
    protected List<PressableButton> Buttons()
    {
        player.Client.MakeCurrent();
        Ui.Layout();
        return
        [
            .. from touchable in Ui.Current.Canvas.Uncovered()
            let owner = touchable.Area.Owner
            where owner.Get<Button>() is { Usable: true } && Ui.Current.Reaches(owner)
            select new PressableButton(NameOf(owner), owner, touchable.Point),
        ];
    }

    private PressableButton? FindButton(string name) => Buttons().Find(button => button.Name == name);

    private void Press(PressableButton button, bool byKey)
    {
        if (byKey)
            player.FocusAndPress(button.Owner, hasOnlyGamepad ? Key.PadSouth : Key.Enter);
        else
            player.TapAt(button.Point);
    }

    private void GoTo(Place next)
    {
        player.WaitFor(() => !IsLoading, Player.FramesToAScene);
        if (place == next && IsInScene(next) && player.FrontPopup?.Window == placeWindow)
            return;
        place = next;
        placeWindow = null;

        // Close what the last button has opened.
        for (int window = 0; window < 8 && player.FrontPopup != null && IsInScene(next); window++)
        {
            player.PressEscape();
            player.Wait(SecondsToReact);
        }

        // If that doesn't lead back, load the scene again.
        bool hasOpener = next.Opener == null || FindButton(next.Opener) != null;
        if (player.FrontPopup != null || !IsInScene(next) || !hasOpener)
        {
            player.GoTo(next.Scene);
            if (next.Scene == KQ_Constant.m_strSceneTown)
                player.ArriveInTown();
            player.WaitUntilIdle();
        }

        // The button is missing if its window can be opened only once.
        if (next.Opener == null || FindButton(next.Opener) is not { } opener)
            return;
        Press(opener, hasOnlyGamepad);
        WaitUntilFrontPopupIsNot(null);
        player.Wait(SecondsToReact);
        placeWindow = player.FrontPopup?.Window;
    }

    private static bool IsInScene(Place place) => !IsLoading && Scenes.Current == place.Scene && !IsInFight;

    private void WaitUntilFrontPopupIsNot(SceneObject? window)
    {
        for (int step = 0; step < 10 && player.FrontPopup?.Window == window && !IsLoading; step++)
            player.WaitFrames(player.FramesAtOnce);
    }

    private static string NameOf(SceneObject button)
    {
        var names = new Stack<string>();
        for (var above = button; above.Parent != null; above = above.Parent)
            names.Push(above.Name);
        return string.Join('/', names.TakeLast(4)).TrimEnd([.. "0123456789"]);
    }

    /// <param name="Name">
    /// The names of the button and its parents, without a number at the end. All rows of a list have the same name, so
    /// only one of them is tested.
    /// </param>
    /// <param name="Point">A point of the button that nothing covers.</param>
    protected sealed record PressableButton(string Name, SceneObject Owner, Vector2 Point);

    /// <param name="Opener">The button that opens the window, or null for the scene itself.</param>
    protected sealed record Place(string Scene, string? Opener = null)
    {
        public override string ToString() => Opener == null ? Scene : $"{Scene}, behind {Opener}";
    }
}
