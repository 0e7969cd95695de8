namespace Orvane.Game.Tests;

public sealed class DestinationLinkTests : IDisposable
{
    private const string Daily = "iStageType=3 iShopTabType=-1";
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

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_link_with_a_single_destination_offers_it_directly()
    {
        TapLink(Shop);
        game.Tap("No");
        Assert.False(KQ_ResMGR.a_inst.a_bIsSwitching);

        TapLink(Shop);
        Assert.True(game.Shows("Shop\nGo there now?"));
        game.Tap("Yes");
        game.WaitFor(() => Scenes.Current == "ui_scene_shop");
        Assert.Equal(KQ_ShopTabType.boost, KQ_ShopMGR.a_inst.a_eShopCallTabType);
    }

    [Theory]
    [InlineData]
    [InlineData("iStageType=-1 iShopTabType=-1")]
    [InlineData("iStageType=3")]
    public void A_link_without_a_valid_destination_opens_nothing(params string[] rows)
    {
        TapLink(rows);
        Assert.Equal(0, game.Popups);
    }

    [Theory]
    [InlineData(KQ_StageType.battlefield, "13:30")]
    [InlineData(KQ_StageType.subjugate, "12:10")]
    [InlineData(KQ_StageType.plunder, "21:00")]
    public void A_closed_destination_only_shows_when_it_opens(KQ_StageType stage, string time)
    {
        SetClocks(new DateTime(2030, 1, 1, 12, 0, 0), 0);
        Time.DeviceNow = Time.DeviceNow.AddSeconds(-0.4);
        game.Screen.OnBattleSchedule([18001, 75600, 6000], [900, 900, 900]);
        TapLink($"iStageType={(int)stage} iShopTabType=-1", Shop);
        game.Tap($"Opens at {time}");
        game.Settle();
        Assert.True(game.Shows($"Next opening: {time}"));
        game.Tap("OK");
        Assert.False(KQ_ResMGR.a_inst.a_bIsSwitching);

        (KQ_AccountCtrl.a_eBattleStatus, KQ_AccountCtrl.a_eSubjugateStatus) = (
            KQ_BattleStatusType.start,
            KQ_BattleStatusType.start
        );
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;
        game.WaitFor(() => !game.Shows($"Opens at {time}"));
        game.Tap("Go");
        game.WaitForText("Go there now?");
    }

    [Theory]
    [InlineData(KQ_BattleScheduleType.battlefield, "13:44", "01 16:30")]
    [InlineData(KQ_BattleScheduleType.battlefield, "13:45", "01 18:30")]
    [InlineData(KQ_BattleScheduleType.battlefield, "14:50", "01 18:30")]
    [InlineData(KQ_BattleScheduleType.plunder, "20:14", "01 23:00")]
    [InlineData(KQ_BattleScheduleType.plunder, "20:15", "02 23:00")]
    [InlineData(KQ_BattleScheduleType.melee, "20:15", null)]
    public void The_battle_schedule_shows_the_current_or_next_battle_in_local_time(
        KQ_BattleScheduleType battle,
        string serverTime,
        string? opens
    )
    {
        SetClocks(DateTime.Parse($"2030-01-01 {serverTime}"), 3);
        game.Screen.OnBattleSchedule([18001, 72000], [900, 900]);

        Assert.Equal(
            opens,
            game.Screen.GetBattleSchedule(battle, out var start, out var end) ? $"{start:dd HH:mm}" : null
        );
        Assert.Equal(opens == null ? 0 : 900, (end - start).TotalSeconds);
    }

    [Theory]
    [InlineData(0, "0 / 1", false)]
    [InlineData(1, "1 / 1", true)]
    [InlineData(2_500_000, "2,500K / 1", true)]
    public void Destination_rows_show_the_keys_owned_for_them(long keys, string count, bool atMaximum)
    {
        Account.SetResources(KQ_ResourceType.daily_key, keys);
        TapLink(Daily, Shop);

        var texts = game.Screen.a_vLinkResourcePopupCtrl!.m_vGrid!.Owner.FindAll<Label>().Select(label => label.Text);
        Assert.Equal(
            ["Daily Dungeon", count, .. atMaximum ? ["Max"] : Array.Empty<string>(), "Go", "Shop", "Go"],
            texts
        );
    }

    [Fact]
    public void Links_to_a_stage_lead_through_the_town()
    {
        TapLink(Daily);
        game.Tap("Yes");
        game.WaitFor(() => Scenes.Current == "ui_castle_town01");
        Assert.Equal(KQ_ContentsMoveNPCType.dayli, KQ_ResMGR.a_inst.a_eMoveToNPC);
    }

    [Fact]
    public void In_town_a_stage_link_makes_the_hero_walk_to_the_NPC()
    {
        var keeper = new SceneObject("keeper").Add<KQ_AnimatableUnit>();
        var town = new SceneObject("town").Add(
            new Town { m_vSceneUNITs = [keeper], m_vPopupUIs = game.Screen.a_vPopupUIs }
        );
        game.Screen.OnBattleSchedule([18001], [900]);
        TapLink(Daily, "iStageType=2 iShopTabType=-1");
        game.Tap("Go");
        game.WaitAndTap("Yes");
        game.Step();

        Assert.Same(keeper, town.Goal);
        Assert.Equal((0, false), (game.Popups, KQ_ResMGR.a_inst.a_bIsSwitching));
    }

    private static void SetClocks(DateTime server, int hoursAhead)
    {
        Account.SetServerDateNow(server);
        Time.DeviceNow = server.AddHours(hoursAhead);
    }

    private void TapLink(params string[] rows)
    {
        var placesOfGold = rows.Select((row, i) => $"iID={i + 1} iResourceType=1 {row}");
        TestTables.Fill(KQ_ChartType.LinkResource, [$"iID=9 iResourceType=2 {Shop}", .. placesOfGold]);
        var link = game.Screen.AddDynamicUI(
            "Prefabs/UI/Common/ui_link_resource_button",
            game.Screen.a_vPopupUIs!.Parent
        )!;
        game.Step();
        game.Tap(link);
        game.Settle();
    }

    private sealed class Town : KQ_SquareUI
    {
        internal KQ_AnimatableUnit? Goal;

        public override void MoveMAIN(KQ_AnimatableUnit? vGOAL) => Goal = vGOAL;
    }
}
