namespace Orvane.Game.Tests;

/// <summary>
/// Tests the button beside a resource, here gold, that leads to places where players get more of it. If there are
/// several places, it lists them.
/// </summary>
public sealed class DestinationLinkTests : IDisposable
{
    // Rows of the table of places. Each names a mode or a page of the shop.
    private const string DailyDungeon = "iStageType=3 iShopTabType=-1";
    private const string Battlefield = "iStageType=2 iShopTabType=-1";
    private const string Shop = "iStageType=-1 iShopTabType=4";

    private readonly ScreenClient game = new();

    public DestinationLinkTests()
    {
        TestTables.Load();
        game.AddLayouts(
            ("scenes/ui_scene_shop", """<scene base="plain"><KQ_UIBase /></scene>"""),
            ("scenes/ui_castle_town01", """<scene base="plain"><KQ_SquareUI /></scene>""")
        );
    }

    private static KQ_AccountCtrl Account => TestTables.Charts.a_vAccountCtrl;

    private static bool IsChangingScene => KQ_ResMGR.a_inst.a_bIsSwitching;

    public void Dispose() => game.Dispose();

    /// <summary>If there are several places, the game lists them first.</summary>
    [Fact]
    public void If_players_get_more_gold_at_only_one_place_the_game_asks_whether_to_go_there()
    {
        TapLinkToMoreGold(Shop);
        Assert.True(game.Shows("Shop\nGo there now?"));

        game.Tap("No");
        Assert.False(IsChangingScene);
    }

    [Fact]
    public void A_link_to_the_shop_opens_the_page_with_the_resource()
    {
        // Players get more gold on the page with boosts.
        TapLinkToMoreGold(Shop);
        game.Tap("Yes");

        game.WaitFor(() => Scenes.Current == "ui_scene_shop");
        Assert.Equal(KQ_ShopTabType.boost, KQ_ShopMGR.a_inst.a_eShopCallTabType);
    }

    /// <summary>A valid place is either a mode or a page of the shop. The value -1 stands for none.</summary>
    [Theory]
    [InlineData] // There is no place at all.
    [InlineData("iStageType=-1 iShopTabType=-1")] // This is neither a mode nor a page of the shop.
    [InlineData("iStageType=3 iShopTabType=0")] // This is both: mode 3 and page 0.
    public void A_link_without_a_valid_place_opens_nothing(params string[] places)
    {
        TapLinkToMoreGold(places);

        Assert.Equal(0, game.OpenPopupCount);
    }

    [Theory]
    [InlineData(KQ_StageType.battlefield, "13:30")]
    [InlineData(KQ_StageType.subjugate, "12:10")]
    [InlineData(KQ_StageType.plunder, "21:00")]
    public void Instead_of_leading_to_a_closed_mode_the_link_shows_when_it_opens(KQ_StageType mode, string openingTime)
    {
        // The service has said when each mode opens. At 12:00, all of them are closed.
        SetTime("12:00");
        ReceiveOpeningTimes();

        // The link lists this mode and the shop.
        TapLinkToMoreGold(PlaceOf(mode), Shop);
        game.Tap($"Open from {openingTime}");
        game.WaitForAnimations();

        Assert.True(game.Shows($"Next opening: {openingTime}"));
        game.Tap("OK");
        Assert.False(IsChangingScene);
    }

    /// <summary>
    /// By a clock that is 0.4 seconds slow, the battlefield opens at 13:29:59.6. Players must still see 13:30.
    /// </summary>
    [Fact]
    public void A_slightly_slow_clock_does_not_change_the_opening_times_that_players_see()
    {
        SetTime("12:00");
        Time.DeviceNow = Time.DeviceNow.AddSeconds(-0.4);
        ReceiveOpeningTimes();

        // The link lists three modes, which are all closed at noon. Each has its own opening time.
        TapLinkToMoreGold(Battlefield, PlaceOf(KQ_StageType.subjugate), PlaceOf(KQ_StageType.plunder));
        Assert.True(game.Shows("Open from 13:30"));
        Assert.True(game.Shows("Open from 12:10"));
        Assert.True(game.Shows("Open from 21:00"));

        game.Tap("Open from 13:30");
        game.WaitForAnimations();
        Assert.True(game.Shows("Next opening: 13:30"));
    }

    [Theory]
    [InlineData(KQ_StageType.battlefield, "Battlefield")]
    [InlineData(KQ_StageType.subjugate, "Trial of Valour")]
    [InlineData(KQ_StageType.plunder, "Plunder")]
    public void The_list_of_places_leads_to_a_mode_as_soon_as_it_opens(KQ_StageType mode, string name)
    {
        // The list shows when this mode opens.
        SetTime("12:00");
        ReceiveOpeningTimes();
        TapLinkToMoreGold(PlaceOf(mode), Shop);
        Assert.True(game.Shows("Open from"));

        OpenAllModes();

        game.WaitFor(() => !game.Shows("Open from"));
        TapGoBeside(name);
        game.WaitForText($"{name}\nGo there now?");
    }

    [Theory]
    [InlineData("13:44", "13:30", "13:45")] // The battlefield is still open.
    [InlineData("13:45", "15:30", "15:45")] // It has just closed.
    [InlineData("14:50", "15:30", "15:45")]
    public void The_battlefield_opens_at_half_past_each_odd_hour_for_a_quarter_of_an_hour(
        string now,
        string expectedStart,
        string expectedEnd
    )
    {
        ReceiveOpeningTimes();
        SetTime(now);

        game.Screen.GetBattleSchedule(KQ_BattleScheduleType.battlefield, out var start, out var end);

        Assert.Equal(Today(expectedStart), start);
        Assert.Equal(Today(expectedEnd), end);
    }

    [Fact]
    public void After_a_plunder_the_next_one_opens_on_the_next_day()
    {
        ReceiveOpeningTimes();

        // The plunder ends at 21:15. One minute before, the one of this day still counts.
        SetTime("21:14");
        game.Screen.GetBattleSchedule(KQ_BattleScheduleType.plunder, out var start, out _);
        Assert.Equal(Today("21:00"), start);

        SetTime("21:15");
        game.Screen.GetBattleSchedule(KQ_BattleScheduleType.plunder, out start, out _);
        Assert.Equal(Today("21:00").AddDays(1), start);
    }

    [Fact]
    public void Opening_times_are_shown_in_the_time_of_this_computer()
    {
        // The service is in another time zone, where the battlefield opens in half an hour, at 13:30.
        SetClocks(ofService: "13:00", ofThisComputer: "16:00");
        ReceiveOpeningTimes();

        game.Screen.GetBattleSchedule(KQ_BattleScheduleType.battlefield, out var start, out _);

        Assert.Equal(Today("16:30"), start);
    }

    [Fact]
    public void A_mode_has_no_opening_time_if_the_service_has_sent_none()
    {
        // The service sends the opening times of three other modes.
        ReceiveOpeningTimes();

        Assert.False(game.Screen.GetBattleSchedule(KQ_BattleScheduleType.melee, out var start, out var end));

        // Both times are the same, so they describe no opening hours.
        Assert.Equal(start, end);
    }

    /// <summary>Keys for the daily dungeon recharge until the player has one. Then the list also says "Max".</summary>
    [Theory]
    [InlineData(0, "0 / 1")]
    [InlineData(1, "1 / 1", "Max")]
    [InlineData(2_500_000, "2,500K / 1", "Max")] // Only recharging stops at the maximum.
    public void The_list_shows_how_many_keys_players_have_for_a_place(long keyCount, params string[] textsAboutKeys)
    {
        Account.SetResources(KQ_ResourceType.daily_key, keyCount);

        // The daily dungeon needs a key, and the shop does not.
        TapLinkToMoreGold(DailyDungeon, Shop);

        var list = game.Screen.a_vLinkResourcePopupCtrl!.m_vGrid!.Owner;
        Assert.Equal(
            ["Daily Dungeon", .. textsAboutKeys, "Go", "Shop", "Go"],
            list.FindAll<Label>().Select(label => label.Text)
        );
    }

    /// <summary>Players enter each mode through an NPC in the town.</summary>
    [Fact]
    public void A_link_to_a_mode_leads_to_the_town_first()
    {
        // Players get more gold only in the daily dungeon.
        TapLinkToMoreGold(DailyDungeon);
        game.Tap("Yes");

        game.WaitFor(() => Scenes.Current == "ui_castle_town01");

        // This scene is the town. There, the hero will walk to the NPC of the daily dungeon.
        Assert.Equal(KQ_ContentsMoveNPCType.dayli, KQ_ResMGR.a_inst.a_eMoveToNPC);
    }

    [Fact]
    public void In_the_town_a_link_to_a_mode_makes_the_hero_walk_to_the_NPC()
    {
        // The player is in the town, which has only the NPC of the daily dungeon.
        var npc = new SceneObject("npc").Add<KQ_AnimatableUnit>();
        var town = new SceneObject("town").Add(
            new Town { m_vSceneUNITs = [npc], m_vPopupUIs = game.Screen.a_vPopupUIs }
        );

        TapLinkToMoreGold(DailyDungeon, Shop);
        TapGoBeside("Daily Dungeon");
        game.WaitAndTap("Yes");
        game.Step();

        Assert.Same(npc, town.Destination);

        // The list has closed, and the player is still in the town.
        Assert.Equal(0, game.OpenPopupCount);
        Assert.False(IsChangingScene);
    }

    private static DateTime Today(string time) => DateTime.Parse($"2030-01-01 {time}");

    private static void SetTime(string now) => SetClocks(ofService: now, ofThisComputer: now);

    private static void SetClocks(string ofService, string ofThisComputer)
    {
        Account.SetServerDateNow(Today(ofService));
        Time.DeviceNow = Today(ofThisComputer);
    }

    private static void OpenAllModes()
    {
        KQ_AccountCtrl.a_eBattleStatus = KQ_BattleStatusType.start;
        KQ_AccountCtrl.a_eSubjugateStatus = KQ_BattleStatusType.start;
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;
    }

    /// <summary>Returns the row of the table of places that leads to this mode.</summary>
    private static string PlaceOf(KQ_StageType mode) => $"iStageType={(int)mode} iShopTabType=-1";

    /// <summary>Receives the opening times of three modes. Each is open for a quarter of an hour.</summary>
    private void ReceiveOpeningTimes()
    {
        // The last digit stands for odd or even hours. Before it come the seconds after the full hour.
        const int BattlefieldAtHalfPastOddHours = 1800_1;
        const int TrialAtTenPastEvenHours = 600_0;
        const int PlunderAtNineInTheEvening = 21 * 3600;
        const int Duration = 900;
        game.Screen.OnBattleSchedule(
            vStarts: [BattlefieldAtHalfPastOddHours, PlunderAtNineInTheEvening, TrialAtTenPastEvenHours],
            vDurations: [Duration, Duration, Duration]
        );
    }

    /// <summary>Taps the link of a resource that players get at these places. Another resource has its own.</summary>
    private void TapLinkToMoreGold(params string[] places)
    {
        const int Gold = 1;
        const int OtherResource = 2;
        string placeOfOtherResource = $"iID=9 iResourceType={OtherResource} {Shop}";
        var placesOfGold = places.Select((place, i) => $"iID={i + 1} iResourceType={Gold} {place}");
        TestTables.ReplaceTable(KQ_ChartType.LinkResource, [placeOfOtherResource, .. placesOfGold]);

        const string LinkOfGold = "Prefabs/UI/Common/ui_link_resource_button";
        var link = game.Screen.AddDynamicUI(LinkOfGold, game.Screen.a_vPopupUIs!.Parent)!;
        game.Step();
        game.Tap(link);
        game.WaitForAnimations();
    }

    /// <summary>Taps the button of a place in the list.</summary>
    private void TapGoBeside(string place)
    {
        var list = game.Screen.a_vLinkResourcePopupCtrl!.m_vGrid!.Owner;
        var row = list.FindAll<KQ_LinkResourceItemCtrl>()
            .Single(row => row.GetLabel(KQ_LinkResourceItemCtrl.KQ_Label.title)!.Text == place);
        game.Tap(row.GetLabel(KQ_LinkResourceItemCtrl.KQ_Label.button)!.Owner);
    }

    private sealed class Town : KQ_SquareUI
    {
        internal KQ_AnimatableUnit? Destination;

        public override void MoveMAIN(KQ_AnimatableUnit? vGOAL) => Destination = vGOAL;
    }
}
