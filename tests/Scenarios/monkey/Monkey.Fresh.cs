namespace Orvane.Scenarios;

// Checks that an open menu shows the same as a newly opened one.
public sealed partial class Monkey
{
    private const double ShareHeldAgainstFresh = 0.3;

    /// <summary>Buttons of the town that open no view, or not always the same view.</summary>
    private static readonly string[] OtherButtons = ["chest", "more", "fold", "portrait"];

    /// <summary>
    /// Buttons that turn a page or change a value. The buttons themselves do not show which page or value is selected.
    /// </summary>
    private static readonly string[] Turns = ["next", "prev", "fold", "category", "subCategory", "sort", "order"];

    /// <summary>The contents of views in which nothing has been selected yet.</summary>
    private readonly HashSet<string> freshLooks = [];

    private (KQ_UIBase? Screen, string Door) place;

    /// <summary>
    /// The town button that opened the current view, or "" if the button leads to a scene of its own.
    /// </summary>
    private string passedDoor = "";

    private readonly HashSet<(KQ_UIBase? Screen, string Door)> turned = [];

    /// <summary>
    /// True if no call is running and the mouse is in use. The item book and the hero selection are left out because
    /// each of their buttons opens another view, and the raid's waiting room because it soon starts a countdown.
    /// </summary>
    private bool IsInSettledMenu =>
        IsSignedIn
        && Screen is not (null or KQ_PlayUI or KQ_LoginUI or KQ_ItemAtlasUI or KQ_CharacterUI or KQ_RealTimeRaidUI)
        && IsIdle
        && Player.Account.a_bDBSync
        && !Player.HasFocus
        && !KQ_TutorialMGR.a_inst.m_vTutorialCTRL.Exists()
        && !Controls().Exists(control => control.Owner.FindAbove<KQ_MessageBoxCtrl>().Exists());

    /// <summary>
    /// The player's choices in the view, and the controls that are available because of them. Characters in town are
    /// left out because they come and go.
    /// </summary>
    private string Look =>
        string.Join(
            '\n',
            [
                Scenes.Current,
                .. ScreenState.Glance(Player).Choices,
                .. Controls().Select(control => control.Name).Where(name => !name.Contains("Post/")).Distinct().Order(),
                .. Screen!.a_vPopupUIs.OrNull()?.Children.Where(popup => popup.Active).Select(popup => popup.Name)
                    ?? [],
            ]
        );

    private void NoteWay(Control control)
    {
        if (
            Screen is KQ_SquareUI { a_bShowsPopup: false }
            && !control.Name.StartsWith("town/", StringComparison.Ordinal)
            && Controls().Exists(one => one.Owner.Name == "items")
        )
        {
            passedDoor = OtherButtons.Contains(control.Owner.Name) ? "" : control.Owner.Name;
            if (passedDoor != "")
                turned.Remove((Screen, passedDoor));
        }

        if (Array.Exists(Turns, control.Owner.Name.StartsWith))
            turned.Add((Screen, passedDoor));
    }

    /// <summary>
    /// Fails if a settled menu shows something else than a newly opened one. Unless the monkey is leaving, only views
    /// without any choice are checked, so that the monkey keeps its place.
    /// </summary>
    public void HoldAgainstFresh(bool isLeaving)
    {
        Player.Client.MakeCurrent();
        if (Screen != place.Screen)
            passedDoor = "";
        bool hasArrived = place != (Screen, passedDoor);
        place = (Screen, passedDoor);
        if (turned.Contains((Screen, "")) || turned.Contains(place) || !IsInSettledMenu)
            return;
        if (hasArrived && (passedDoor != "" || !Screen!.a_bShowsPopup))
        {
            freshLooks.Add(Look);
        }
        else if (
            (isLeaving || run.Sometimes(ShareHeldAgainstFresh))
            && Look is var look
            && (isLeaving || freshLooks.Contains(look))
        )
        {
            Compare(look);
        }
    }

    /// <summary>
    /// The values that may change by themselves between two checks: the minute, recent chat lines, and recharged points
    /// or keys.
    /// </summary>
    private (int Minute, int Heard, DateTime Charged) ByItself =>
        (
            run.Scenario.Service.Now.Minute,
            KQ_ChattingMGR.a_inst.a_vChatLog.Count(line => KQ_ChatInfo.AgeOf(line.a_vWriteTime).TotalMinutes < 1),
            Enum.GetValues<KQ_ResourceType>()
                .Select(Player.Account.GetResourceChargeTime)
                .Where(time => time < DateTime.MaxValue)
                .DefaultIfEmpty()
                .Max()
        );

    private void Compare(string look)
    {
        Note($"is held against a fresh view {passedDoor}");
        Mishap[] planned = [.. mishaps];
        mishaps.Clear();
        Player.Feed.Move(Vector2.Zero);
        Wait(Frame);
        var (scene, before) = (Scenes.Current, ByItself);
        var open = ScreenState.Of(Player, Frame);
        var fresh = Look == look ? Reopen(scene, open) : null;

        // A difference that also exists between two newly opened views comes from the time or from chance.
        if (
            fresh != null
            && Look == look
            && open.Differences(fresh) is not "" and var difference
            && Reopen(scene, open) is { } second
            && fresh.Differences(second) == ""
            && before == ByItself
        )
        {
            Player.Fail($"What stands open does not show what a fresh view does:\n{difference}");
        }
        place = (Screen, passedDoor);
        Array.ForEach(planned, mishaps.Enqueue);
    }

    /// <summary>Opens the view again. Returns null if something else has opened meanwhile.</summary>
    private ScreenState? Reopen(string scene, ScreenState wanted)
    {
        Player.Client.MakeCurrent();
        if (!IsInSettledMenu)
            return null;
        KQ_ResMGR.a_inst.LoadScene(scene);
        Wait(Frame);
        for (int frame = 0; frame < 100 && !(Scenes.Current == scene && IsInSettledMenu); frame++)
            Wait(Frame);
        Wait(1);
        if (passedDoor != "")
        {
            Enter(passedDoor);
            Wait(1);
        }

        // Select the tabs and rows again, beginning with the outermost.
        for (int tries = 0; tries < 5; tries++)
        {
            var missing = wanted.Choices.Except(ScreenState.Glance(Player).Choices).ToList();
            if (Controls().Find(control => missing.Contains(ScreenState.NameChoice(control.Owner))) is not { } choice)
                break;
            TapAt(choice.Point);
            AwaitControls();
            Wait(1);
        }

        Player.Feed.Move(Vector2.Zero);
        Wait(Frame);
        return Scenes.Current == scene && IsInSettledMenu ? ScreenState.Of(Player, Frame) : null;
    }
}
