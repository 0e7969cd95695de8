using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the buttons of the town. The row for the modes can be folded with "fold". The buttons on the right side
/// ("side") unfold with "more", and fold again by themselves.
/// </summary>
public sealed class TownButtonScenarios : IDisposable
{
    private const string Map = KQ_Constant.m_strSceneStage;

    /// <summary>Buttons of the row in the order in which their features are unlocked.</summary>
    private static readonly string[] RowButtons =
    [
        "adventure",
        "kaya",
        "more",
        "friends",
        "arena",
        "daily",
        "raid",
        "valor",
        "battlefield",
        "fold",
    ];

    /// <summary>Buttons on the right side in the order in which their features are unlocked.</summary>
    private static readonly string[] SideButtons =
    [
        "friends",
        "rankings",
        "costumes",
        "mercenaryOff",
        "ancients",
        "materials",
        "guild",
        "territory",
        "warResults",
    ];

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Every_town_button_opens_something_and_Escape_asks_whether_to_quit_if_nothing_is_open()
    {
        var player = scenario.StartInTown(level: 60);

        // Leave out "warResults", because there has been no war.
        foreach (string button in SideButtons.Except(["warResults"]))
            CheckThatThisOpensSomething(player, () => player.TapSideButton(button));

        // Leave out "more" and "fold", which only show or hide other buttons, and "friends", which was tested above.
        foreach (string button in RowButtons.Except(["more", "fold", "friends"]))
            CheckThatThisOpensSomething(player, () => player.WaitAndTap(button));

        string[] otherButtons = ["chest", "chat", "mail", "items", "skills", "missions", "shop", "channel", "options"];
        foreach (string button in otherButtons)
            CheckThatThisOpensSomething(player, () => player.WaitAndTap(button));

        // Nothing is open now, so Escape asks whether to quit. The second Escape closes the question.
        player.PressEscape();
        player.WaitForMessageBox("text_key_ui_quit_game");
        player.PressEscape();

        // The portrait leads to the other heroes.
        player.WaitAndTap("portrait");
        player.WaitForScene(KQ_ResMGR.CharacterScene);
    }

    /// <summary>
    /// Players unlock more buttons at certain levels, in a fixed order. Each case names the last visible button of the
    /// row, and the last one on the right side.
    /// </summary>
    [Theory]
    [InlineData(2, "friends", "ancients")]
    [InlineData(5, "arena", "ancients")]
    [InlineData(7, "daily", "materials")]
    [InlineData(13, "raid", "materials")]
    [InlineData(17, "fold", "materials")]
    [InlineData(20, "fold", "guild")]
    [InlineData(30, "fold", "warResults")]
    public void The_town_shows_a_newcomer_only_the_buttons_of_unlocked_features(
        int level,
        string lastRowButton,
        string lastSideButton
    )
    {
        var player = scenario.StartInTown(level: level);
        player.Wait(0.5f);
        player.Picture($"level {level}");

        var visibleRowButtons = RowButtons.Where(player.CanTap);
        Assert.Equal(TakeUntil(lastRowButton, RowButtons), visibleRowButtons);

        var visibleSideButtons = SideButtons.Where(button => player.Find($"side/{button}") != null);
        Assert.Equal(TakeUntil(lastSideButton, SideButtons), visibleSideButtons);
    }

    [Fact]
    public void Town_buttons_appear_as_soon_as_their_feature_is_unlocked()
    {
        // At level 2, the button for friends works, but there is none for the arena.
        var player = scenario.StartInTown(level: 2);
        player.TapSideButton("friends");
        player.WaitFor(() => player.Town.a_vFriendScreen != null);
        player.ArriveInTown();
        Assert.False(player.CanTap("arena"));

        // While the town is open, the hero reaches level 17. That unlocks the arena, the battlefield and others.
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => Veterans.RaiseToLevel(Hero.FindCurrent(service, account)!, 17));
        player.Run(player.Account.Load(onFinish: null));

        // Their buttons appear, and another one that folds the row.
        player.WaitFor(
            () => player.CanTap("arena") && player.CanTap("battlefield") && player.CanTap("fold"),
            frames: 60
        );
        player.Picture("opened");
    }

    [Fact]
    public void The_side_buttons_fold_five_seconds_after_they_were_unfolded()
    {
        var player = scenario.StartInTown();
        player.Town.FoldRightGroup(bFolded: true);
        player.Wait(0.5f);

        player.Tap("more");
        player.Wait(4);
        Assert.True(player.CanTap("rankings"));

        // They also fold while the mouse is over them.
        player.Hover("rankings");
        player.Wait(2);
        Assert.False(player.CanTap("rankings"));
    }

    [Fact]
    public void If_the_side_buttons_fold_behind_a_window_the_focus_returns_to_the_button_that_unfolds_them()
    {
        var player = scenario.StartInTown(level: 60);
        player.Town.FoldRightGroup(bFolded: false);
        player.Wait(0.5f);
        player.FocusedControl = player.Widget("rankings");
        player.Press(Key.Enter);
        player.WaitForText("All classes");

        player.Town.FoldRightGroup(bFolded: true);
        player.Wait(1);
        player.PressEscape();
        player.Wait(1);

        // The free draw is nearer to the rankings, but has nothing to do with them.
        Assert.Equal("more", player.FocusedControl?.Name);
    }

    /// <summary>
    /// Daily missions lead players to different modes, such as the arena. The town marks the buttons of these modes.
    /// The compass suggests what else the player can do.
    /// </summary>
    [Fact]
    public void The_town_marks_modes_with_open_daily_missions_and_has_a_compass_when_all_are_complete()
    {
        var player = scenario.StartInTown(level: 60);
        player.Picture("missions");
        var openMissions = KQ_MissionMGR
            .a_inst.GetMissionBase(KQ_MissionType.daily)!
            .Where(mission => !mission.a_bComplete)
            .ToList();

        // The index of a mark is the number of its mode. Missions that can be done anywhere have no mark.
        var marks = player.Town.m_vOutlineIconCount!;
        var expectedMarks = openMissions.Select(mission => marks.At(mission.a_vMissionData.a_btStageType));
        var visibleMarks = marks.Where(mark => mark is { Active: true });
        Assert.NotEmpty(visibleMarks);
        Assert.Equal(expectedMarks.Where(mark => mark != null).ToHashSet(), visibleMarks.ToHashSet());
        Assert.False(player.CanTap("compass"));

        // Complete all missions. Now there is a compass, which opens a list of places.
        openMissions.ForEach(mission => mission.a_bComplete = true);
        player.GoTo(Map).GoTo(KQ_Constant.m_strSceneTown).ArriveInTown().Picture("compass");
        player.Tap("compass");
        player.Picture("contents");
        Assert.NotEmpty(player.Widget("popup_contents_move").FindAll<KQ_ContentsMoveItemCtrl>());
    }

    /// <summary>From time to time, players can draw an item in the shop for free.</summary>
    [Fact]
    public void The_shop_button_offers_the_free_draw_or_shows_when_the_next_one_is_possible()
    {
        var player = scenario.StartInTown(level: 60);
        string freeDraw = Localization.Get("text_key_ui_free_item_ticket");
        Assert.Equal(freeDraw, player.TextOf("freeItem"));

        // The next free draw is possible in a little more than 62 minutes.
        var draws = KQ_ShopMGR.a_inst.a_dicShop[KQ_ShopTabType.gear];
        draws.ForEach(draw => draw.a_dtEnableBuyTime = player.Account.GetServerDateNow().AddMinutes(62.5));
        player.GoTo(Map).GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();
        Assert.Equal("1h 2m left", player.TextOf("freeItem"));

        scenario.AdvanceClock(TimeSpan.FromMinutes(63));
        player.WaitForText(freeDraw);
    }

    /// <summary>From 12:00 to 14:00, a bonus event raises the gold of adventures by half.</summary>
    [Fact]
    public void A_bonus_event_is_marked_in_town_and_on_the_map_while_it_lasts()
    {
        const string MarkInTown = "adventure/hot";
        const string MarkOnMap = "Gold X1.5";
        using var world = StartOnTuesday();
        world.AdvanceClockTo(11, 30);
        var playerInTown = world.StartInTown(level: 20);
        var playerOnMap = world.StartInTown("Brenna", level: 20).GoTo(Map);
        Assert.Null(playerInTown.Find(MarkInTown));
        Assert.False(playerOnMap.Shows(MarkOnMap));

        // During the event, the button for adventures is marked, but not the one for the arena.
        world.AdvanceClockTo(12, 30);
        playerInTown.WaitFor(() => playerInTown.Find(MarkInTown) != null);
        Assert.Null(playerInTown.Find("arena/hot"));
        playerOnMap.WaitForText(MarkOnMap);

        world.AdvanceClockTo(14, 1);
        playerInTown.WaitFor(() => playerInTown.Find(MarkInTown) == null);
        playerOnMap.WaitFor(() => !playerOnMap.Shows(MarkOnMap));
    }

    /// <summary>
    /// The town has a row of buttons for the modes, which players can fold. Then there are other marks beside it.
    /// </summary>
    [Fact]
    public void Bonus_events_and_open_modes_are_marked_even_while_the_button_row_is_folded()
    {
        const string MarkOfEvent = "foldHot";
        const string MarkOfBattlefield = "battlefieldOpen";

        // From 12:00 to 14:00, a bonus event raises the gold of adventures. The battlefield is open too.
        using var world = StartOnTuesday();
        var player = world.StartInTown(level: 20);
        world.AdvanceClockTo(12, 30);
        player.WaitFor(() => player.Find("adventure/hot") != null);
        player.InGame(() => KQ_AccountCtrl.a_eBattleStatus = KQ_BattleStatusType.start);

        // Fold the row. Its buttons disappear, and the marks appear.
        player.Tap("fold");
        player.Picture("folded");
        Assert.False(player.CanTap("arena"));
        Assert.NotNull(player.Find(MarkOfEvent));
        Assert.NotNull(player.Find(MarkOfBattlefield));

        // Unfold it. The buttons have marks of their own.
        player.Tap("fold");
        player.Picture("marks");
        Assert.Null(player.Find(MarkOfEvent));
        Assert.Null(player.Find(MarkOfBattlefield));
    }

    /// <summary>When a boss has appeared, the button of the trials is also beside the unfolded row.</summary>
    [Fact]
    public void The_mark_of_a_trial_boss_covers_no_button_whether_or_not_the_row_is_folded()
    {
        const string MarkOfTrials = "valorOpen";

        var player = scenario.StartInTown(level: 60);
        player.InGame(() => KQ_AccountCtrl.a_eSubjugateStatus = KQ_BattleStatusType.start);
        player.InGame(() =>
        {
            KQ_UIBase.a_vCurrentUI!.OnCS_BOSSSPAWN_ACK(new CS_BOSSSPAWN_ACK { btAction = 1 });
            return true;
        });

        player.Picture("boss_unfolded");
        foreach (string button in (string[])[MarkOfTrials, "arena", "kaya", "battlefield", "fold", "chat"])
            Assert.True(player.CanTap(button), button);

        player.Tap("fold");
        player.Picture("boss_folded");
        foreach (string button in (string[])[MarkOfTrials, "adventure", "fold"])
            Assert.True(player.CanTap(button), button);
    }

    [Fact]
    public void A_run_during_a_bonus_event_earns_extra_gold()
    {
        using var world = StartOnTuesday();
        world.AdvanceClockTo(12, 30);
        var player = world.StartInTown(level: 30).EnterStage(StageIds.Adventure);
        long oldGold = player.Account.a_lGold;

        player.Fight();

        // Each monster leaves some gold, and the extra gold for it is rounded down. So the sum can be less than half of
        // the usual gold. But it must be more than a quarter.
        var hero = player.Account.GetCharacterDB()!;
        long usualGold = hero.a_lStageGold;
        long extraGold = hero.a_lEventGold;
        Assert.True(extraGold <= usualGold / 2);
        Assert.True(extraGold > usualGold / 4);

        // The player gets both, and possibly a bonus for a good victory.
        player.LeaveStage().AssertSameDataAsService();
        Assert.True(player.Account.a_lGold >= oldGold + usualGold + extraGold);
    }

    /// <summary>Returns the first buttons, up to the given one.</summary>
    private static string[] TakeUntil(string lastButton, string[] buttons) =>
        buttons[..(Array.IndexOf(buttons, lastButton) + 1)];

    /// <summary>
    /// Presses a button that opens a window or another screen. Waits for that, and returns to the town.
    /// </summary>
    private static void CheckThatThisOpensSomething(Player player, Action press)
    {
        var town = player.Town;
        press();
        player.WaitFor(() => !town.Exists() || !town.EnableKeyINPUT());
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching && !player.Account.m_bAPIProcess, Player.FramesToAScene);
        if (!town.Exists())
            player.GoTo(KQ_Constant.m_strSceneTown);
        player.ArriveInTown();
    }

    /// <summary>On Tuesdays, the bonus event for gold at noon is the only one before the evening.</summary>
    private static Scenario StartOnTuesday() =>
        new(setup: new() { Timetable = true, Date = new DateTime(2030, 1, 8, 10, 0, 0) });
}
