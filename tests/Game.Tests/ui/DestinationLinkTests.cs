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

    private const string OpeningTime = "Opens at ";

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

    public void Dispose() => game.Dispose();

    [Fact]
    public void If_players_get_more_gold_at_only_one_place_the_game_asks_whether_to_go_there()
    {
        // Only the shop has more gold.
        TapLinkToMoreGold(Shop);
        Assert.True(game.Shows("Shop\nGo there now?"));
        game.Tap("No");
        Assert.False(KQ_ResMGR.a_inst.a_bIsSwitching);

        TapLinkToMoreGold(Shop);
        game.Tap("Yes");
        game.WaitFor(() => Scenes.Current == "ui_scene_shop");

        // The shop opens on the page that the table names.
        Assert.Equal(KQ_ShopTabType.boost, KQ_ShopMGR.a_inst.a_eShopCallTabType);
    }

    /// <summary>A valid row names either a mode or a page of the shop. The value -1 stands for none.</summary>
    [Theory]
    [InlineData] // There is no row.
    [InlineData("iStageType=-1 iShopTabType=-1")] // This row names neither a mode nor a page of the shop.
    [InlineData("iStageType=3")] // This row names a mode and the first page of the shop.
    public void A_link_without_a_valid_place_opens_nothing(params string[] places)
    {
        TapLinkToMoreGold(places);

        Assert.Equal(0, game.Popups);
    }

    [Theory]
    [InlineData(KQ_StageType.battlefield, "13:30")]
    [InlineData(KQ_StageType.subjugate, "12:10")]
    [InlineData(KQ_StageType.plunder, "21:00")]
    public void Instead_of_leading_to_a_closed_mode_the_link_shows_when_it_opens(KQ_StageType mode, string openingTime)
    {
        SetClocks(new DateTime(2030, 1, 1, 12, 0, 0), hoursAhead: 0);

        // The clock of this computer is a little slow, which must not change the time that players see.
        Time.DeviceNow = Time.DeviceNow.AddSeconds(-0.4);

        // It is noon. The service sends when each mode opens.
        SendSchedule();

        // Players get more gold in this mode and in the shop.
        TapLinkToMoreGold($"iStageType={(int)mode} iShopTabType=-1", Shop);
        game.Tap($"Opens at {openingTime}");
        game.Settle();

        Assert.True(game.Shows($"Next opening: {openingTime}"));
        game.Tap("OK");
        Assert.False(KQ_ResMGR.a_inst.a_bIsSwitching);
    }

    [Theory]
    [InlineData(KQ_StageType.battlefield)]
    [InlineData(KQ_StageType.subjugate)]
    [InlineData(KQ_StageType.plunder)]
    public void An_open_list_of_places_changes_when_a_mode_opens(KQ_StageType mode)
    {
        SetClocks(new DateTime(2030, 1, 1, 12, 0, 0), hoursAhead: 0);
        SendSchedule();
        // Players get more gold in this mode, which is still closed, and in the shop.
        TapLinkToMoreGold($"iStageType={(int)mode} iShopTabType=-1", Shop);
        Assert.True(game.Shows(OpeningTime));

        // All modes open, so the list leads there instead of showing the time.
        KQ_AccountCtrl.a_eBattleStatus = KQ_BattleStatusType.start;
        KQ_AccountCtrl.a_eSubjugateStatus = KQ_BattleStatusType.start;
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;

        game.WaitFor(() => !game.Shows(OpeningTime));
        game.Tap("Go");
        game.WaitForText("Go there now?");
    }

    [Fact]
    public void The_battlefield_opens_at_half_past_each_odd_hour_for_a_quarter_of_an_hour()
    {
        SendSchedule();
        // At 13:44, the battlefield is still open.
        Assert.Equal("13:30", OpeningTimeAt("13:44", KQ_BattleScheduleType.battlefield));

        // Now it has just closed.
        Assert.Equal("15:30", OpeningTimeAt("13:45", KQ_BattleScheduleType.battlefield));
        Assert.Equal("15:30", OpeningTimeAt("14:50", KQ_BattleScheduleType.battlefield));

        game.Screen.GetBattleSchedule(KQ_BattleScheduleType.battlefield, out var start, out var end);
        Assert.Equal(start.AddMinutes(15), end);
    }

    [Fact]
    public void After_a_plunder_the_next_one_opens_on_the_next_day()
    {
        SendSchedule();
        SetClocks(new DateTime(2030, 1, 1, 21, 14, 0), hoursAhead: 0);

        // One minute before its end, the plunder of this day still counts.
        game.Screen.GetBattleSchedule(KQ_BattleScheduleType.plunder, out var start, out _);
        Assert.Equal(new DateTime(2030, 1, 1, 21, 0, 0), start);

        SetClocks(new DateTime(2030, 1, 1, 21, 15, 0), hoursAhead: 0);
        game.Screen.GetBattleSchedule(KQ_BattleScheduleType.plunder, out start, out _);
        Assert.Equal(new DateTime(2030, 1, 2, 21, 0, 0), start);
    }

    [Fact]
    public void Opening_times_are_shown_in_the_time_of_this_computer()
    {
        // The service has another time zone. There, the battlefield opens at 13:30.
        SetClocks(new DateTime(2030, 1, 1, 13, 0, 0), hoursAhead: 3);
        SendSchedule();

        game.Screen.GetBattleSchedule(KQ_BattleScheduleType.battlefield, out var start, out _);

        Assert.Equal(new DateTime(2030, 1, 1, 13 + 3, 30, 0), start);
    }

    [Fact]
    public void A_mode_has_no_opening_time_if_the_service_has_sent_none()
    {
        // The service sends the opening times of three other modes.
        SendSchedule();

        Assert.False(game.Screen.GetBattleSchedule(KQ_BattleScheduleType.melee, out var start, out var end));

        // Both times are the same, so they describe no opening hours.
        Assert.Equal(start, end);
    }

    [Theory]
    [InlineData(0, "0 / 1")]
    [InlineData(1, "1 / 1")]
    [InlineData(2_500_000, "2,500K / 1")]
    public void The_list_shows_how_many_keys_players_have_for_a_place(long keyCount, string text)
    {
        Account.SetResources(KQ_ResourceType.daily_key, keyCount);

        // Players get more gold in the daily dungeon, which needs a key, and in the shop.
        TapLinkToMoreGold(DailyDungeon, Shop);

        // The player can have one key by recharging. From then on, the list says that this is the maximum.
        string[] maximum = keyCount > 0 ? ["Max"] : [];
        var list = game.Screen.a_vLinkResourcePopupCtrl!.m_vGrid!.Owner;
        Assert.Equal(
            ["Daily Dungeon", text, .. maximum, "Go", "Shop", "Go"],
            list.FindAll<Label>().Select(label => label.Text)
        );
    }

    [Fact]
    public void A_link_to_a_mode_leads_to_the_town_first()
    {
        // Players get more gold only in the daily dungeon.
        TapLinkToMoreGold(DailyDungeon);
        game.Tap("Yes");

        game.WaitFor(() => Scenes.Current == "ui_castle_town01");

        // This scene is the town. There, the hero walks to the person who opens the mode.
        Assert.Equal(KQ_ContentsMoveNPCType.dayli, KQ_ResMGR.a_inst.a_eMoveToNPC);
    }

    [Fact]
    public void In_the_town_a_link_to_a_mode_makes_the_hero_walk_to_the_NPC()
    {
        // This person opens the daily dungeon.
        var npc = new SceneObject("npc").Add<KQ_AnimatableUnit>();
        var town = new SceneObject("town").Add(
            new Town { m_vSceneUNITs = [npc], m_vPopupUIs = game.Screen.a_vPopupUIs }
        );
        SendSchedule();

        // Players get more gold at two places, and choose the first one.
        TapLinkToMoreGold(DailyDungeon, Battlefield);
        game.Tap("Go");
        game.WaitAndTap("Yes");
        game.Step();

        // The hero walks there. The list has closed, and the scene stays the same.
        Assert.Same(npc, town.Destination);
        Assert.Equal(0, game.Popups);
        Assert.False(KQ_ResMGR.a_inst.a_bIsSwitching);
    }

    /// <summary>Sets the clock of the service, and that of this computer.</summary>
    private static void SetClocks(DateTime serviceTime, int hoursAhead)
    {
        Account.SetServerDateNow(serviceTime);
        Time.DeviceNow = serviceTime.AddHours(hoursAhead);
    }

    /// <summary>Returns when the mode opens, or has opened if it is open at this time of the day.</summary>
    private string OpeningTimeAt(string now, KQ_BattleScheduleType mode)
    {
        SetClocks(DateTime.Parse($"2030-01-01 {now}"), hoursAhead: 0);
        Assert.True(game.Screen.GetBattleSchedule(mode, out var start, out _));
        return $"{start:HH:mm}";
    }

    /// <summary>Receives the opening times of three modes. Each is open for a quarter of an hour.</summary>
    private void SendSchedule()
    {
        // The last digit stands for odd or even hours. Before it come the seconds after the full hour.
        const int BattlefieldAtHalfPastOddHours = 1800_1;
        const int TrialAtTenPastEvenHours = 600_0;
        const int PlunderAtNineInTheEvening = 21 * 3600;
        const int Duration = 900;
        game.Screen.OnBattleSchedule(
            [BattlefieldAtHalfPastOddHours, PlunderAtNineInTheEvening, TrialAtTenPastEvenHours],
            [Duration, Duration, Duration]
        );
    }

    /// <summary>Taps the link of a resource that players get at these places. Another resource has its own.</summary>
    private void TapLinkToMoreGold(params string[] places)
    {
        const int Gold = 1;
        const int OtherResource = 2;
        string placeOfOtherResource = $"iID=9 iResourceType={OtherResource} {Shop}";
        var placesOfGold = places.Select((place, i) => $"iID={i + 1} iResourceType={Gold} {place}");
        TestTables.Fill(KQ_ChartType.LinkResource, [placeOfOtherResource, .. placesOfGold]);

        const string LinkOfGold = "Prefabs/UI/Common/ui_link_resource_button";
        var link = game.Screen.AddDynamicUI(LinkOfGold, game.Screen.a_vPopupUIs!.Parent)!;
        game.Step();
        game.Tap(link);
        game.Settle();
    }

    private sealed class Town : KQ_SquareUI
    {
        internal KQ_AnimatableUnit? Destination;

        public override void MoveMAIN(KQ_AnimatableUnit? vGOAL) => Destination = vGOAL;
    }
}
