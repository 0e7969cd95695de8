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
        "materials",
        "mercenaryOff",
        "ancients",
        "guild",
        "territory",
        "warResults",
    ];

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Every_town_button_opens_something_and_Escape_leads_back_and_finally_asks_to_quit()
    {
        var player = scenario.StartInTown(level: 60);

        // The results of a war only appear when there are some.
        foreach (string button in SideButtons.Except(["warResults"]))
            OpenAndReturn(() => player.TapSideButton(button));
        foreach (string button in RowButtons.Except(["more", "friends", "fold"]))
            OpenAndReturn(() => player.WaitAndTap(button));
        foreach (
            string button in new[]
            {
                "chest",
                "chat",
                "mail",
                "items",
                "skills",
                "missions",
                "shop",
                "channel",
                "options",
            }
        )
        {
            OpenAndReturn(() => player.WaitAndTap(button));
        }

        player.Back();
        player.WaitForBox("text_key_ui_quit_game");
        player.Back();

        // The portrait leads to the other heroes.
        player.WaitAndTap("portrait");
        player.RunTo(KQ_ResMGR.CharacterScene);

        // Some buttons open a window, and others another screen.
        void OpenAndReturn(Action press)
        {
            var town = player.Town;
            press();
            player.WaitFor(() => !town.Exists() || !town.EnableKeyINPUT());
            player.WaitFor(
                () => !KQ_ResMGR.a_inst.a_bIsSwitching && !player.Account.m_bAPIProcess,
                Player.FramesToAScene
            );
            if (!town.Exists())
                player.GoTo(KQ_Constant.m_strSceneTown);
            player.SettleInTown();
        }
    }

    /// <summary>
    /// Newcomers unlock one feature after the other. Each case names the last button of both lists that this level has.
    /// </summary>
    [Theory]
    [InlineData(2, "more", "costumes")]
    [InlineData(5, "arena", "costumes")]
    [InlineData(7, "daily", "mercenaryOff")]
    [InlineData(13, "raid", "ancients")]
    [InlineData(17, "fold", "ancients")]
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

        // Features are unlocked in the order of the two lists. So each button up to the last one must be there.
        var visibleRowButtons = RowButtons.Where(player.CanTap);
        Assert.Equal(RowButtons[..(Array.IndexOf(RowButtons, lastRowButton) + 1)], visibleRowButtons);

        var visibleSideButtons = SideButtons.Where(button => player.Find($"side/{button}") != null);
        Assert.Equal(SideButtons[..(Array.IndexOf(SideButtons, lastSideButton) + 1)], visibleSideButtons);
    }

    [Fact]
    public void Town_buttons_appear_as_soon_as_their_feature_is_unlocked()
    {
        var player = scenario.StartInTown(level: 2);

        // At level 2, the player can already have friends, but the arena is still locked.
        player.TapSideButton("friends");
        player.WaitFor(() => player.Town.a_vFriendScreen != null);
        player.SettleInTown();
        Assert.False(player.CanTap("arena"));

        // The hero reaches level 17 while the town is open.
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => Veterans.RaiseToLevel(Hero.FindCurrent(service, account)!, 17));
        player.Run(player.Account.Load(onFinish: null));

        player.WaitFor(
            () => player.CanTap("arena") && player.CanTap("battlefield") && player.CanTap("fold"),
            frames: 60
        );
        player.Picture("opened");
    }

    [Theory]
    [InlineData(Key.Tab)]
    [InlineData(Key.PadUp)]
    public void Side_buttons_stay_open_while_the_focus_is_visible_and_fold_when_the_hero_walks(Key focusKey)
    {
        var player = scenario.StartInTown(level: 60).SettleInTown();
        if (!player.CanTap("side/friends"))
            player.Tap("more");
        player.Wait(0.5f);

        // The first press shows the focus, which is on another button. The side buttons don't fold.
        player.Press(focusKey);
        Assert.False(player.FocusedControl!.IsInside(player.Widget("side")));
        player.WaitLong(8);
        Assert.True(player.CanTap("side/friends"));

        // Walking hides the focus, so they fold after some seconds.
        player.Feed.KeyDown(Key.D);
        player.Wait(0.5f);
        player.Feed.KeyUp(Key.D);
        player.WaitLong(6);
        Assert.False(player.CanTap("side/friends"));
    }

    [Fact]
    public void The_side_buttons_fold_automatically_unless_the_mouse_is_over_them()
    {
        var player = scenario.StartInTown();

        // Unfold the buttons.
        player.Town.FoldRightGroup(bFolded: false);
        player.Wait(0.5f);

        // While the mouse is over one of them, they stay.
        player.Hover("rankings");
        player.WaitLong(7);
        Assert.True(player.CanTap("rankings"));

        // When the mouse is over another button, they fold after some seconds.
        player.Hover("adventure");
        player.WaitLong(7);
        Assert.False(player.CanTap("rankings"));
    }

    /// <summary>
    /// Daily missions lead players to different modes, such as the arena. The town marks the buttons of these modes.
    /// </summary>
    [Fact]
    public void The_modes_of_open_daily_missions_are_marked()
    {
        var player = scenario.StartInTown(level: 60);
        player.Picture("missions");
        var marks = player.Town.m_vOutlineIconCount!;
        var openMissions = GetOpenDailyMissions();

        // Some missions can be done anywhere, and mark no button.
        var expectedMarks = openMissions
            .Select(mission => marks.At(mission.a_vMissionData.a_btStageType))
            .OfType<SceneObject>()
            .ToHashSet();
        Assert.NotEmpty(expectedMarks);
        Assert.Equal(expectedMarks, marks.OfType<SceneObject>().Where(mark => mark.Active).ToHashSet());

        // When all missions are complete, another button suggests what to do.
        Assert.False(player.CanTap("compass"));
        openMissions.ForEach(mission => mission.a_bComplete = true);
        player.GoTo(Map).GoTo(KQ_Constant.m_strSceneTown).SettleInTown().Picture("compass");
        player.Tap("compass");
        player.Picture("contents");

        static List<KQ_MissionBase> GetOpenDailyMissions() =>
            [.. KQ_MissionMGR.a_inst.GetMissionBase(KQ_MissionType.daily)!.Where(mission => !mission.a_bComplete)];
    }

    [Fact]
    public void The_shop_button_offers_the_free_draw_or_shows_when_the_next_one_is_possible()
    {
        var player = scenario.StartInTown(level: 60);
        string freeDraw = Localization.Get("text_key_ui_free_item_ticket");
        Assert.Equal(freeDraw, player.TextOf("freeItem"));

        // The next free draw is possible in 62 minutes.
        var draws = KQ_ShopMGR.a_inst.a_dicShop[KQ_ShopTabType.gear];
        draws.ForEach(draw => draw.a_dtEnableBuyTime = player.Account.GetServerDateNow().AddMinutes(62));
        player.GoTo(Map).GoTo(KQ_Constant.m_strSceneTown).SettleInTown();

        // The button shows one hour, and one or two minutes.
        Assert.Matches(@"1\D+[12]\D+$", player.TextOf("freeItem"));

        scenario.Advance(TimeSpan.FromMinutes(63));
        player.WaitForText(freeDraw);
    }

    [Fact]
    public void A_bonus_event_for_gold_is_marked_in_town_and_on_the_map_while_it_lasts()
    {
        using var world = StartOnTuesday();
        world.AdvanceTo(11, 30);
        var playerInTown = world.StartInTown(level: 20);
        var playerOnMap = world.StartInTown("Brenna", level: 20);
        Assert.Null(playerInTown.Find("adventure/hot"));

        // The event lasts from 12:00 to 14:00.
        world.AdvanceTo(12, 30);
        playerInTown.WaitFor(() => playerInTown.Find("adventure/hot") != null);
        playerOnMap.WaitFor(() => playerOnMap.Find("adventure/hot") != null);

        // Only adventures bring more gold, so the button of the arena has no mark.
        Assert.Null(playerOnMap.Find("arena/hot"));
        playerOnMap.GoTo(Map).WaitForText("Gold X1.5");

        world.AdvanceTo(14, 1);
        playerInTown.WaitFor(() => playerInTown.Find("adventure/hot") == null);
        playerOnMap.WaitFor(() => !playerOnMap.Shows("Gold X1.5"));
    }

    /// <summary>The row of buttons for the modes can be folded.</summary>
    [Fact]
    public void Bonus_events_and_open_modes_are_marked_even_while_the_button_row_is_folded()
    {
        using var world = StartOnTuesday();
        var player = world.StartInTown(level: 20);

        // From 12:00 to 14:00, a bonus event raises the gold of adventures.
        world.AdvanceTo(12, 30);
        player.WaitFor(() => player.Find("adventure/hot") != null);

        // The battlefield is open too.
        player.Ask(() => KQ_AccountCtrl.a_eBattleStatus = KQ_BattleStatusType.start);

        // While the row is folded, one mark stands for the event, and another for the open battlefield.
        player.Tap("fold");
        player.Picture("folded");
        Assert.False(player.CanTap("arena"));
        Assert.True(IsEventMarkedOnFold());
        Assert.True(player.CanTap("battlefieldOpen"));

        // The unfolded row has marks of its own.
        player.Tap("fold");
        player.Picture("marks");
        Assert.False(IsEventMarkedOnFold());
        Assert.False(player.CanTap("battlefieldOpen"));

        bool IsEventMarkedOnFold() =>
            player.Town.GetSquareUIObject(KQ_SquareUI.KQ_SquareUIGroupType.battle_hottime_icon)!.Active;
    }

    [Fact]
    public void A_run_during_a_bonus_event_earns_extra_gold()
    {
        // From 12:00 to 14:00, a bonus event raises gold by half.
        using var world = StartOnTuesday();
        world.AdvanceTo(12, 30);
        var player = world.StartInTown(level: 30).EnterStage(StageIds.Adventure);
        long oldGold = player.Account.a_lGold;

        player.Fight();

        // The event adds half of each amount of gold that the hero collects. Each is rounded down, so the sum can be
        // less than half.
        var hero = player.Account.GetCharacterDB()!;
        long usualGold = hero.a_lStageGold;
        long extraGold = hero.a_lEventGold;
        Assert.InRange(extraGold, usualGold / 4 + 1, usualGold / 2);
        player.LeaveStage().AssertInSync();
        Assert.True(player.Account.a_lGold >= oldGold + usualGold + extraGold);
    }

    /// <summary>On Tuesdays, the bonus event for gold at noon is the only one before the evening.</summary>
    private static Scenario StartOnTuesday() =>
        new(setup: new() { Timetable = true, Date = new DateTime(2030, 1, 8, 10, 0, 0) });
}
