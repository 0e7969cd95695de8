using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class DungeonScenarios : IDisposable
{
    private const string Daily = "day_dungeon_prepare_popup";
    private const string Tower = "tower_of_kaya_prepare_popup";

    private readonly Scenario scenario = new();

    /// <summary>Name of the default button in the result window, which the Enter key presses.</summary>
    private static string Amber =>
        Scenes
            .Find<KQ_ResultCtrl>()!
            .Owner.FindAll<Button>()
            .Single(static way => way.Shortcut == Key.Enter && way.Owner.ActiveInTree)
            .Owner.Name;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_dungeon_NPC_keeps_talking_when_an_adventure_point_recharges()
    {
        var player = scenario
            .StartInTown(level: 9, prepare: (_, ledger) => ledger.Charge(adv_point, 5))
            .OpenContent("daily", Daily)
            .CloseHelp("daily.html");
        player.WaitAndTap("dailyElements");
        player.WaitAndTap("ice");
        player.Wait(0.5f);
        var talk = player.Ask(() => Scenes.Find<KQ_DayDungeonCtrl>()!.m_vNpcDialogue);
        string first = talk.m_vLine.PlainText;
        talk.Next();
        string second = talk.m_vLine.PlainText;
        long held = player.Account.a_lAdventurePoint;
        scenario.Advance(TimeSpan.FromMinutes(6));
        player.WaitFor(() => player.Account.a_lAdventurePoint > held);
        player.Step(5);
        player.WaitAndTap("normal");
        player.Step(5);
        Assert.Equal(second, talk.m_vLine.PlainText);
        Assert.NotEqual(first, second);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Enter_steps_through_the_daily_dungeon_choices_and_starts_it(bool withFrame)
    {
        var player = scenario.StartInTown(level: 9).OpenContent("daily", Daily).CloseHelp("daily.html");
        player.Wait(1);
        player.RequireReactionTime();
        if (withFrame)
            player.Press(Key.Tab);
        for (int strike = 0; strike < 5; strike++)
        {
            player.Press(Key.Enter);
            player.Wait(0.5f);
        }

        player.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_eStageType: KQ_StageType.daily },
            Player.FramesToAScene
        );
    }

    [Fact]
    public void The_daily_dungeon_costs_a_key_or_Odin_and_never_charges_Odin_without_asking()
    {
        var player = scenario.StartInTown(level: 9).OpenContent("daily", Daily).CloseHelp("daily.html");
        var today = KQ_DayDungeonCtrl.GetElementType(player.Account.GetCharacterDB()!.GetTodayReward());
        var (halcon, name) = (fire_halcon + (int)today, today.ToString().ToLowerInvariant());
        var (odinHeld, halconsHeld) = (player.Account.a_lOdin, player.Account.GetResources(halcon));
        player.Picture("daily_open");
        player.Tap("battles");
        player.Picture("battle_info");
        player.Back();
        player.WaitAndTap("dailyElements");
        player.Picture("daily_elements");
        player.WaitAndTap(name);
        player.WaitAndTap("dailyRate");
        player.Picture("daily_rates");
        player.WaitAndTap("rate3");
        player.WaitForText("24 – 36");
        player.Picture("daily_chosen");
        player.WaitAndTap("hard");
        player.WaitForText("(4-12) first.");
        player.Picture("daily_locked");
        player.WaitAndTap("dailyStart");
        player.Agree("first.");
        player.WaitAndTap("easy");
        player.WaitAndTap("dailyStart");
        player.Enters(StageIds.DailyDungeon + 100 * (int)today, () => player.Agree("Enter for 40 Odin?"));
        Assert.Equal((0, odinHeld - 40), (player.Account.GetResources(daily_key), player.Account.a_lOdin));
        player.Fight(() =>
            player.Stage.FindUnit<KQ_UnitBase>(10301).OrNull() is { } king && king.a_iHP < king.a_iMaxHP * 0.8
        );
        player.Picture("daily_king", 0);
        player.Win().Picture("daily_result");
        player.Tap("againDaily");
        player.WaitFor(() => player.Find(Daily) != null, 6000);

        Assert.InRange(player.Account.GetResources(halcon) - halconsHeld, 24, 36);
        Assert.Null(player.Find("popup_inapp_webview"));
        player.AssertInSync();

        // If the dungeon key is lost while the window is open, or a new day begins, the game must ask before it charges
        // Odin instead.
        long account = player.Account.a_lSerialNO;
        ChooseForAKey();
        scenario.InService(service => new Ledger(service, account, "test").Charge(daily_key, 1));
        player.Run(player.Account.DoAPI_LOAD_RESOURCE(null));
        player.WaitFor(() => player.Find("keyCost") == null);
        player.WaitAndTap("dailyStart");
        player.Answer("Enter for 20 Odin?", "text_key_ui_cancel");
        ChooseForAKey();
        scenario.Advance(TimeSpan.FromDays(1));
        player.WaitAndTap("dailyStart");
        player.Answer("Enter for 20 Odin?", "text_key_ui_cancel");

        // The second reward rate costs 20 Odin in addition to the entry price, and the third rate costs 40.
        int spare = (int)player.Account.a_lOdin - 45;
        scenario.InService(service => new Ledger(service, account, "test").Charge(odin, spare));
        player.Run(player.Account.DoAPI_LOAD_RESOURCE(null));
        player.WaitAndTap("dailyRate");
        Assert.Equal(
            [Theme.Colours["text1"], Theme.Colours["danger"]],
            new[] { "fee2", "fee3" }.Select(fee => player.Widget(fee).Get<Label>()!.Colour)
        );

        void ChooseForAKey()
        {
            scenario.InService(service => new Ledger(service, account, "test").Pay(daily_key, 1));
            player.Run(player.Account.DoAPI_LOAD_RESOURCE(null));
            player.WaitAndTap("dailyElements");
            player.WaitAndTap(name);
            player.WaitAndTap("dailyRate");
            player.WaitAndTap("rate1");
            Assert.NotNull(player.Find("keyCost"));
        }
    }

    [Fact]
    public void An_open_drop_down_list_stays_open_when_resources_change()
    {
        var player = scenario
            .StartInTown(level: 9, prepare: (_, ledger) => ledger.Charge(adv_point, 5))
            .OpenContent("daily", Daily)
            .CloseHelp("daily.html");
        player.WaitAndTap("dailyElements");
        player.WaitAndTap("ice");
        player.WaitAndTap("dailyElements");
        player.WaitFor(() => player.CanTap("fire"));
        long held = player.Account.GetResources(adv_point);

        // One adventure point recharges.
        scenario.Advance(TimeSpan.FromMinutes(6));
        player.WaitFor(() => player.Account.GetResources(adv_point) != held, 3000);
        player.Wait(0.5f);
        Assert.NotNull(player.Find("fire"));
    }

    [Fact]
    public void Tower_floors_can_be_climbed_until_keys_run_out_and_progress_survives_a_restart()
    {
        var player = scenario.StartInTown(level: 14).OpenContent("kaya", Tower).CloseHelp("kaya.html");
        long odinHeld = player.Account.a_lOdin;
        player.TapInRow("Floor 2");
        player.Picture("tower_locked");
        player.Press(Key.Enter);
        player.Agree("Clear the previous stage first.");
        player.WaitAndTap("current");

        player.Enters(StageIds.TowerFloor, () => Array.ForEach([1, 2], _ => player.Press(Key.Enter)));
        Assert.Equal(2, player.Account.GetResources(kaya_key));
        player.Wait(1);
        player.Back();
        player.Picture("tower_pause");
        player.WaitAndTap("resume");
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
        player.Win().Picture("tower_result");
        Assert.Equal("nextFloor", Amber);
        player.Enters(4000002, () => player.Tap("nextFloor")).Win();
        player.Enters(4000002, () => player.Tap("againFloor")).Win();
        player.Picture("tower_last_key");
        Assert.Equal("lobby", Amber);
        player.Tap("nextFloor");
        player.Agree("No keys left");
        player.SettleInTown().AssertInSync();

        Assert.Equal(
            (odinHeld + 20, 46, 104),
            (
                player.Account.a_lOdin,
                player.Account.GetResources(ancient_bless),
                player.Account.GetResources(ancient_wreckage)
            )
        );
        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.SettleInTown().OpenContent("kaya", Tower);
        Assert.Equal("Floor 3", player.TextOf("floorName"));
        player.Picture("tower");
    }

    [Fact]
    public void A_party_raid_does_not_change_the_companions_heroes_and_remembers_the_party()
    {
        var player = scenario.StartInTown(level: 20, prepare: (hero, _) =>
        {
            Veterans.CreateHero(hero.Service, hero.Account, 15, slot: 1);
            Characters.SelectHero(hero);
            Friends.AddFriendship(
                hero.Service,
                Veterans.CreatePlayer(hero.Service, "Brynn", 25, "elsewhere", slot: 2).Account,
                hero.Account
            );
        });
        var other = player.Account.GetCharDB(1)!;
        string Worn() => string.Join(' ', other.a_vITEMs.Select(item => item.ToJSON())) + other.GetSTAT(KQ_StatType.AP);
        var (worn, bag, odinHeld) = (Worn(), player.Account.GetCharacterDB()!.a_vITEMs.Count, player.Account.a_lOdin);
        player.OpenContent("raid", "popup_raid_select").Picture("raid_select");
        player.Tap("partyRaid");
        player.CloseHelp("raid.html").Press(Key.Enter);
        player.Agree("Choose a reward card");
        player.WaitAndTap("card3");
        player.Press(Key.Enter);
        player.Agree("two companions");
        player.WaitAndTap("raidCompanion1");
        player.WaitForText("Brynn");
        player.Picture("raid_companions");
        player.TapInRow("Brynn", "look");
        player.WaitFor(() => player.Town.ShowsProfile);
        player.Wait(0.5f);
        player.Back();
        player.Wait(0.5f);
        player.TapInRow("Brynn", "invite");
        player.WaitAndTap("raidCompanion2");
        player.Wait(1);
        Assert.Single(player.Texts, text => text == "Brynn");
        player.TapInRow("Lv. 15", "invite");
        player.Picture("raid");

        player.Enters(StageIds.Raid, () => player.Press(Key.Enter)).Wait(2);
        var companion = player.Stage.GetBotChar(1)!;
        Assert.DoesNotContain(companion.a_vCharacterDB!.a_dicSKILLs.Values, other.a_dicSKILLs.ContainsValue);
        companion.SetHP(0);
        companion.Start(companion.OnDIE());

        // A revival with a lost reply is granted without a second payment, even if the first payment took the last
        // Odin.
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => new Ledger(service, account, "test").TryCharge(odin, (int)odinHeld - 100));
        player.Run(player.Account.DoAPI_LOAD_RESOURCE(null));
        scenario.Faults.Fail(KQ_API.kq_bot_rivival, Fault.Lost, 2);
        player.WaitAndTap("revive");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.WaitAndTap("revive");
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.WaitAndTap("revive");
        player.WaitFor(() => !companion.IsDie() && player.Account.a_lOdin == 0);
        player.Fight(() => player.Stage.a_vGamePanel!.a_fRaidContribution.Sum() > 0.4f).Picture("raid_fight", 0);
        player.Back();
        player.Picture("raid_pause");
        player.WaitAndTap("resume");
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
        player.Win().Picture("raid_cards", 2);
        Assert.All(player.Stage.a_vGamePanel!.a_fRaidContribution, share => Assert.InRange(share, 0.01f, 0.9f));
        while (!player.CanTap("againRaid"))
        {
            player.Back();
            player.Wait(1);
        }

        player.Picture("raid_result");
        Assert.Equal("againRaid", Amber);
        player.Enters(StageIds.Raid, () => player.Tap("againRaid")).Wait(1);
        Assert.Equal("Brynn", player.Stage.GetBotChar(0)!.a_strNickName);
        player.Stage.a_vMainChar!.SetHP(0);
        player.Stage.a_vMainChar.Start(player.Stage.a_vMainChar.OnDIE());
        player.WaitFor(() => player.CanTap("giveUp"));
        player.Picture("raid_death");
        player.Tap("giveUp");
        player.Picture("raid_failed");
        player.WaitAndTap("lobby");
        player.SettleInTown().AssertInSync();

        var won = Assert.Single(player.Account.GetCharacterDB()!.a_vITEMs.Skip(bag));
        Assert.Equal(
            (KQ_ItemGradeType.rare, true, worn),
            (won.a_eGrade, won.a_vItemData!.a_eEquipPartID >= KQ_EquipPart.amulet, Worn())
        );
        player.OpenContent("raid", "popup_raid_select").Tap("partyRaid");
        player.Wait(0.5f);
        player.Enters(StageIds.Raid, () => player.Press(Key.Enter));
    }

    [Theory]
    [InlineData(StageIds.DailyDungeon)]
    [InlineData(3010201)]
    [InlineData(3010302)]
    [InlineData(3010502)]
    [InlineData(4000040)]
    [InlineData(5000002)]
    [InlineData(5000003)]
    [InlineData(5000005)]
    public void Heroes_of_the_stages_level_win_dungeons_on_auto_play(int stageId)
    {
        var row = scenario.InService(_ => StageRun.FindStageData(stageId)!);
        var player = scenario.StartHero(level: row.a_iCoreLevel, slot: (byte)(stageId % 3));
        var party = new KQ_RaidConfig();
        var twin = KQ_RaidAlong.Own(player.Account.GetCharacterDB()!);
        party.ResetConfig(default, 0, default, [twin, twin]);
        party.CreateBots(KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, stageId)!);
        var door = new SceneObject("door");

        player.Enters(
            stageId,
            door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stageId }).LoadScene
        );

        player.Win();
    }
}
