namespace Orvane.Scenarios;

// A menu that stands open shows what it would if it were opened now.
public sealed partial class Monkey
{
    private const double ShareHeldAgainstFresh = 0.3;

    /// <summary>These buttons of the town open no view, or not always the same.</summary>
    private static readonly string[] OtherButtons = ["chest", "more", "fold", "portrait"];

    /// <summary>Buttons that turn a page or a value. Which one is shown then can't be told from the buttons.</summary>
    private static readonly string[] Turns = ["next", "prev", "fold", "category", "subCategory", "sort", "order"];

    /// <summary>The looks of views in which nothing has been chosen yet.</summary>
    private readonly HashSet<string> freshLooks = [];

    private (KQ_UIBase? Screen, string Door) place;

    /// <summary>The town's button behind which the monkey is, unless a whole scene lies there.</summary>
    private string passedDoor = "";

    private readonly HashSet<(KQ_UIBase? Screen, string Door)> turned = [];

    /// <summary>
    /// No call is out, and the pointer leads. In the item book and before the heroes every button turns to another
    /// view, and the hall of a raid soon counts down.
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
    /// What the player has chosen there, and what is on offer because of it. The town's people come and go.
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
    /// Fails if a settled menu does not show what a fresh one would. On a journey it is asked for only where nothing
    /// has been chosen yet, so that the monkey keeps its place.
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
    /// What may come between two looks: the next minute, news in the chat or their age, a recharged point or key.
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
        Pass(Frame);
        var (scene, before) = (Scenes.Current, ByItself);
        var open = ScreenState.Of(Player, Frame);
        var fresh = Look == look ? Reopen(scene, open) : null;

        // What differs between two fresh ones too is the hour's or chance's doing.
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

    /// <summary>Null if something else has come up meanwhile.</summary>
    private ScreenState? Reopen(string scene, ScreenState wanted)
    {
        Player.Client.MakeCurrent();
        if (!IsInSettledMenu)
            return null;
        KQ_ResMGR.a_inst.LoadScene(scene);
        Pass(Frame);
        for (int frame = 0; frame < 100 && !(Scenes.Current == scene && IsInSettledMenu); frame++)
            Pass(Frame);
        Pass(1);
        if (passedDoor != "")
        {
            Enter(passedDoor);
            Pass(1);
        }

        // Tabs and rows are chosen again, the outermost first.
        for (int tries = 0; tries < 5; tries++)
        {
            var missing = wanted.Choices.Except(ScreenState.Glance(Player).Choices).ToList();
            if (Controls().Find(control => missing.Contains(ScreenState.NameChoice(control.Owner))) is not { } choice)
                break;
            TapAt(choice.Point);
            AwaitControls();
            Pass(1);
        }

        Player.Feed.Move(Vector2.Zero);
        Pass(Frame);
        return Scenes.Current == scene && IsInSettledMenu ? ScreenState.Of(Player, Frame) : null;
    }
}
