using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the daily dungeon, which pays halcons, and the tower, whose floors unlock one after the other. Halcons are
/// materials for gear. One run costs a dungeon key. <see cref="PartyRaidScenarios"/> tests raids.
/// </summary>
public sealed class DungeonScenarios : IDisposable
{
    private const int Boss = 10301;
    private const int FirstFloor = StageIds.TowerFloor;
    private const int SecondFloor = StageIds.TowerFloor + 1;

    // What a run of the easy daily dungeon pays.
    private const int FewestHalcons = 8;
    private const int MostHalcons = 12;

    private const int BlessingsOnFirstFloor = 46;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>Adventure points recharge by themselves. The game updates the open menu when that happens.</summary>
    [Fact]
    public void The_dungeon_NPC_does_not_start_over_when_the_menu_is_updated()
    {
        var player = StartWithoutAllAdventurePoints();
        player.OpenDailyDungeon().CloseHelp("daily.html");
        player.WaitAndTap("dailyElements");
        player.WaitAndTap("ice");
        player.Wait(0.5f);

        var dialogue = player.InGame(() => Scenes.Find<KQ_DayDungeonCtrl>()!.m_vNpcDialogue);
        string firstSentence = dialogue.m_vLine.PlainText;
        dialogue.Next();
        string secondSentence = dialogue.m_vLine.PlainText;
        Assert.NotEqual(firstSentence, secondSentence);

        // A new point updates the menu, but the NPC doesn't repeat the first sentence.
        RechargeAdventurePoint(player);
        player.Step(5);
        Assert.Equal(secondSentence, dialogue.m_vLine.PlainText);

        // After a choice, the NPC explains the boss from the beginning.
        player.WaitAndTap("normal");
        player.Step(5);
        Assert.Equal(firstSentence, dialogue.m_vLine.PlainText);
    }

    [Fact]
    public void An_open_drop_down_list_stays_open_when_an_adventure_point_recharges()
    {
        var player = StartWithoutAllAdventurePoints();
        player.OpenDailyDungeon().CloseHelp("daily.html");
        player.WaitAndTap("dailyElements");
        player.WaitAndTap("ice");

        // Open the list of elements again.
        player.WaitAndTap("dailyElements");
        player.WaitFor(() => player.CanTap("fire"));

        // The new point updates the menu, but the list is still open.
        RechargeAdventurePoint(player);
        player.Wait(0.5f);

        Assert.NotNull(player.Find("fire"));
    }

    /// <summary>Players have to choose an element and a reward rate before the daily dungeon can start.</summary>
    [Fact]
    public void Enter_alone_makes_both_choices_for_the_daily_dungeon_and_starts_it()
    {
        var player = OpenDailyDungeonAtNormalSpeed();

        // Two presses open the list of elements and choose one. The next two do the same with the rates. The last one
        // starts the dungeon.
        PressEnter(player, times: 5);

        WaitForDailyDungeon(player);
    }

    [Fact]
    public void Enter_also_starts_the_daily_dungeon_after_Tab_has_shown_the_focus()
    {
        var player = OpenDailyDungeonAtNormalSpeed();

        // At first, no control shows the focus. Tab shows it on the first choice.
        player.Press(Key.Tab);

        // As without Tab, each choice takes two presses of Enter, and the last one starts the dungeon.
        PressEnter(player, times: 5);

        WaitForDailyDungeon(player);
    }

    [Fact]
    public void The_daily_dungeon_costs_a_key_and_the_triple_reward_costs_odin_too()
    {
        const int PriceOfTripleReward = 40;
        var player = scenario.StartInTown(level: 9).OpenDailyDungeon().CloseHelp("daily.html");
        var halcon = HalconOf(player.ElementOfToday);
        long oldOdin = player.AmountOf(odin);
        long oldHalcons = player.AmountOf(halcon);
        ReadAboutBoss(player);
        ChooseTripleReward(player);
        AssertHardDungeonIsLocked(player);

        // The easy dungeon costs the player's only key.
        StartEasyDungeon(player, question: $"Enter for {PriceOfTripleReward} Odin?");
        Assert.Equal(0, player.AmountOf(daily_key));
        Assert.Equal(oldOdin - PriceOfTripleReward, player.AmountOf(odin));

        WinDailyDungeonAndReturnToMenu(player);
        Assert.InRange(player.AmountOf(halcon) - oldHalcons, 3 * FewestHalcons, 3 * MostHalcons);
        player.AssertSameDataAsService();
    }

    /// <summary>
    /// A key pays for one run, but only if the player chooses the element of the day. Every other run costs odin.
    /// </summary>
    [Fact]
    public void The_daily_dungeon_asks_before_it_charges_odin_if_the_key_can_no_longer_pay()
    {
        var player = scenario.StartInTown(level: 9).OpenDailyDungeon().CloseHelp("daily.html");
        var oldElement = player.ElementOfToday;

        // At first, the menu offers to pay with the key. Then the key disappears.
        player.ChooseDailyDungeon(oldElement, rate: 1);
        Assert.NotNull(player.Find("keyCost"));
        SetAmount(player, daily_key, 0);
        player.WaitFor(() => player.Find("keyCost") == null);
        player.WaitAndTap("dailyStart");
        player.AnswerMessageBox("Enter for 20 Odin?", "text_key_ui_cancel");

        // The player has a key again, so the menu offers to pay with it.
        SetAmount(player, daily_key, 1);
        player.ChooseDailyDungeon(oldElement, rate: 1);
        Assert.NotNull(player.Find("keyCost"));

        // A new day begins while the menu is open. Now the key pays only for the element of the new day.
        scenario.AdvanceClock(TimeSpan.FromDays(1));
        player.WaitAndTap("dailyStart");
        player.AnswerMessageBox("Enter for 20 Odin?", "text_key_ui_cancel");
    }

    [Fact]
    public void A_reward_rate_is_red_if_the_player_cannot_pay_it_together_with_the_entry()
    {
        // Without a key, the entry costs 20 odin. Rate 2 costs 20 more, and rate 3 costs 40 more. So 45 odin is enough
        // for rate 2, but not for rate 3.
        var player = scenario.StartInTown(level: 9, prepare: (hero, _) =>
        {
            hero.SetAmount(daily_key, 0);
            hero.SetAmount(odin, 45);
        });
        player.OpenDailyDungeon().CloseHelp("daily.html");
        player.ChooseDailyDungeon(player.ElementOfToday, rate: 1);

        player.WaitAndTap("dailyRate");

        // The price of rate 2 has the normal colour of texts, and that of rate 3 is red.
        Assert.Equal(Theme.Colours["text1"], player.Widget("fee2").Get<Label>()!.Colour);
        Assert.Equal(Theme.Colours["danger"], player.Widget("fee3").Get<Label>()!.Colour);
    }

    /// <summary>
    /// The floors of the tower pay materials: the first one ancient blessings, and the second one wreckage. The first
    /// victory on a floor also brings odin.
    /// </summary>
    [Fact]
    public void Players_can_climb_the_tower_until_their_keys_run_out_and_continue_after_a_restart()
    {
        const int OdinOfFirstVictory = 10;
        const int WreckageOnSecondFloor = 52;
        var player = scenario.StartInTown(level: 14).OpenTower().CloseHelp("kaya.html");
        long oldOdin = player.AmountOf(odin);
        AssertSecondFloorIsLocked(player);

        // The player has three keys: one for the first floor, and two for the second one.
        WinFirstFloor(player);
        WinSecondFloorTwice(player);
        ReturnToTownWithoutKeys(player);
        Assert.Equal(oldOdin + 2 * OdinOfFirstVictory, player.AmountOf(odin));
        Assert.Equal(BlessingsOnFirstFloor, player.AmountOf(ancient_bless));
        Assert.Equal(2 * WreckageOnSecondFloor, player.AmountOf(ancient_wreckage));

        // After a restart, the third floor is next.
        player = scenario.RestartGame(player).ReturnToTown().OpenTower();
        Assert.Equal("Floor 3", player.TextOf("floorName"));
        player.Picture("tower");
    }

    [Fact]
    public void A_bonus_event_doubles_the_halcons_of_the_daily_dungeon()
    {
        using var world = new Scenario(setup: new ServiceSetup { Timetable = true });
        var player = world.StartInTown(level: 30);

        // It is Wednesday, when there is a bonus event for halcons.
        Assert.Equal(DayOfWeek.Wednesday, world.Service.Now.DayOfWeek);
        var element = player.ElementOfToday;
        long oldHalcons = player.AmountOf(HalconOf(element));

        player.OpenDailyDungeon().CloseHelp("daily.html").WaitAndTap("easy");
        player.ChooseDailyDungeon(element, rate: 1);
        player.Picture("daily_hot");
        player.EnterStageBy(Player.DailyDungeonOf(element), () => player.WaitAndTap("dailyStart")).FightAndWin();
        player.Picture("daily_hot_result");

        long newHalcons = player.AmountOf(HalconOf(element)) - oldHalcons;
        Assert.InRange(newHalcons, 2 * FewestHalcons, 2 * MostHalcons);

        // The result shows separately what the event has added, which is as much as the dungeon itself pays.
        Assert.True(player.Shows($"{newHalcons / 2} (+{newHalcons / 2})"));

        // Players who want even more halcons can go from the result to the shop.
        OpenHalconShop(player);
    }

    /// <summary>
    /// Heroes who win a raid get a buff for some time. The tower pays ancient blessings, which are materials.
    /// </summary>
    [Fact]
    public void A_raid_buff_raises_what_the_tower_pays()
    {
        // The hero has won a raid, and its buff is still active.
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
            Buffs.Start(hero, (int)KQ_BuffID.RealTimeRaid4)
        );
        float bonusPercent = GetTowerBonus(player);
        Assert.True(bonusPercent > 0);

        // A lost run pays nothing, even with the buff. So only the second run counts.
        LoseFirstFloor(player);
        RepeatFirstFloorAndWin(player);

        int blessingsWithBuff = (int)(BlessingsOnFirstFloor * (1 + bonusPercent / 100));
        Assert.Equal(blessingsWithBuff, player.AmountOf(ancient_bless));
    }

    /// <summary>Each stage recommends a hero level.</summary>
    [Theory]
    // Daily dungeons: the easy one of fire, the normal one of ice, and the hard ones of thunder and darkness.
    [InlineData(3010100)]
    [InlineData(3010201)]
    [InlineData(3010302)]
    [InlineData(3010502)]
    // The 40th floor of the tower.
    [InlineData(4000040)]
    // The second, third and fifth party raid.
    [InlineData(5000002)]
    [InlineData(5000003)]
    [InlineData(5000005)]
    public void A_hero_of_the_recommended_level_wins_the_dungeon_on_auto_play(int stageId)
    {
        int recommendedLevel = scenario.InService(_ => StageRun.FindStageData(stageId)!.a_iCoreLevel);

        // The ID of the stage decides the hero's class, so that each of the three classes is tested.
        byte heroClass = (byte)(stageId % 3);
        var player = scenario.StartHero(level: recommendedLevel, slot: heroClass);

        // In a raid, two companions help the hero. The other dungeons ignore them.
        AddTwoTwinsToParty(player, stageId);
        EnterWithoutPaying(player, stageId);

        player.FightAndWin();
    }

    /// <summary>Selects the element of the day. The menu shows how many halcons the triple reward is.</summary>
    private static void ChooseTripleReward(Player player)
    {
        player.ChooseDailyDungeon(player.ElementOfToday, rate: 3);
        player.WaitForText($"{3 * FewestHalcons} – {3 * MostHalcons}");
        player.Picture("daily_chosen");
    }

    private static void AssertHardDungeonIsLocked(Player player)
    {
        player.WaitAndTap("hard");
        player.WaitForText("(4-12) first.");
        player.Picture("daily_locked");
        player.WaitAndTap("dailyStart");
        player.ConfirmMessageBox("first.");
    }

    /// <summary>Starts the dungeon of the selected element, and agrees to what it costs.</summary>
    private static void StartEasyDungeon(Player player, string question)
    {
        int dungeon = Player.DailyDungeonOf(player.ElementOfToday);
        player.WaitAndTap("easy");
        player.WaitAndTap("dailyStart");
        player.EnterStageBy(dungeon, () => player.ConfirmMessageBox(question));
    }

    /// <summary>Wins the dungeon. The menu doesn't open its help again, because this isn't the first visit.</summary>
    private static void WinDailyDungeonAndReturnToMenu(Player player)
    {
        // Take a picture of the boss after it has lost some health.
        player.Fight(() => player.FindLiving(Boss) is { } boss && boss.a_iHP < boss.a_iMaxHP * 0.8);
        player.Picture("daily_king", afterSeconds: 0);
        player.FightAndWin().Picture("daily_result");

        player.Tap("againDaily");
        player.WaitFor(() => player.Find("day_dungeon_prepare_popup") != null, frames: 6000);
        Assert.Null(player.Find("popup_inapp_webview"));
    }

    private static void AssertSecondFloorIsLocked(Player player)
    {
        player.TapInRow("Floor 2");
        player.Picture("tower_locked");
        player.Press(Key.Enter);
        player.ConfirmMessageBox("Clear the previous stage first.");
    }

    /// <summary>Starts the first floor with the keyboard, and wins. This costs one of three keys.</summary>
    private static void WinFirstFloor(Player player)
    {
        Assert.Equal(3, player.AmountOf(kaya_key));

        // The first press of Enter selects the floor that is next, and the second one starts it.
        player.WaitAndTap("current");
        player.EnterStageBy(FirstFloor, () =>
        {
            player.Press(Key.Enter);
            player.Press(Key.Enter);
        });
        Assert.Equal(2, player.AmountOf(kaya_key));

        PauseAndResume(player);
        player.FightAndWin().Picture("tower_result");
        Assert.Equal("nextFloor", DefaultButtonOfResult());
    }

    /// <summary>Continues from the result of the first floor.</summary>
    private static void WinSecondFloorTwice(Player player)
    {
        player.EnterStageBy(SecondFloor, () => player.Tap("nextFloor")).FightAndWin();
        player.EnterStageBy(SecondFloor, () => player.Tap("againFloor")).FightAndWin();
        player.Picture("tower_last_key");
    }

    /// <summary>Tries to play the next floor. Without a key, the player can only return to town.</summary>
    private static void ReturnToTownWithoutKeys(Player player)
    {
        Assert.Equal("lobby", DefaultButtonOfResult());
        player.Tap("nextFloor");
        player.ConfirmMessageBox("No keys left");
        player.ArriveInTown().AssertSameDataAsService();
    }

    /// <summary>Returns how much more the tower pays because of the hero's buffs, in percent.</summary>
    private static float GetTowerBonus(Player player)
    {
        var buffs = player.Account.GetCharacterDB()!.a_vBuffCMD;

        // KQ_StageType.count includes all buffs, wherever they work.
        return buffs.GetTotalBuffOptionRate(KQ_BuffOptionType.kaya_reward, KQ_StageType.count);
    }

    private static void LoseFirstFloor(Player player)
    {
        player.OpenTower().CloseHelp("kaya.html");
        player.Picture("tower_buff");
        player.EnterStageBy(FirstFloor, () => player.Press(Key.Enter));
        Player.KillHero(player.HeroInStage);
        player.WaitAndTap("giveUp");
        player.Picture("tower_failed", afterSeconds: 1);
    }

    /// <summary>Continues from the result of the lost run, and returns to town after the victory.</summary>
    private static void RepeatFirstFloorAndWin(Player player)
    {
        player.EnterStageBy(FirstFloor, () => player.WaitAndTap("againFloor")).FightAndWin();
        player.Picture("tower_buff_result");
        player.Tap("lobby");
        player.ArriveInTown().AssertSameDataAsService();
    }

    private static void PauseAndResume(Player player)
    {
        player.Wait(1);
        player.PressEscape();
        player.Picture("tower_pause");
        player.WaitAndTap("resume");
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
    }

    /// <summary>Lets two copies of the player's hero fight beside them in a raid.</summary>
    private static void AddTwoTwinsToParty(Player player, int stageId)
    {
        var party = new KQ_RaidConfig();
        var twin = KQ_RaidAlong.Own(player.Account.GetCharacterDB()!);
        party.ResetConfig(eReward: default, iGambleGroupID: 0, eDifficulty: default, [twin, twin]);
        party.CreateBots(KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, stageId)!);
    }

    private static void EnterWithoutPaying(Player player, int stageId)
    {
        var door = new SceneObject("door");
        var stageLoader = new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stageId };
        player.EnterStageBy(stageId, door.Add(stageLoader).LoadScene);
    }

    private static void PressEnter(Player player, int times)
    {
        for (int press = 0; press < times; press++)
        {
            player.Press(Key.Enter);
            player.Wait(0.5f);
        }
    }

    private static void WaitForDailyDungeon(Player player) =>
        player.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_eStageType: KQ_StageType.daily },
            Player.FramesToAScene
        );

    private static void ReadAboutBoss(Player player)
    {
        player.Picture("daily_open");
        player.Tap("battles");
        player.Picture("battle_info");
        player.PressEscape();
    }

    /// <summary>Opens the shop from the result, for players who need more halcons.</summary>
    private static void OpenHalconShop(Player player)
    {
        player.Tap("buyHalcons");
        player.WaitForScene(KQ_Constant.m_strSceneShop).WaitForShop().Picture("daily_shop");
    }

    /// <summary>Returns the name of the button in the result window that the Enter key presses.</summary>
    internal static string DefaultButtonOfResult()
    {
        var buttons = Scenes.Find<KQ_ResultCtrl>()!.Owner.FindAll<Button>();
        return buttons.Single(button => button.Shortcut == Key.Enter && button.Owner.ActiveInTree).Owner.Name;
    }

    private static KQ_ResourceType HalconOf(KQ_ElementType element) => fire_halcon + (int)element;

    /// <summary>
    /// Opens the menu. From now on, a key press counts only if the player has had time to see what it does.
    /// </summary>
    private Player OpenDailyDungeonAtNormalSpeed()
    {
        var player = scenario.StartInTown(level: 9).OpenDailyDungeon().CloseHelp("daily.html");
        player.Wait(1);
        player.RequireReactionTime();
        return player;
    }

    /// <summary>Starts in town with a hero who has spent some adventure points, so that they recharge.</summary>
    private Player StartWithoutAllAdventurePoints() =>
        scenario.StartInTown(level: 9, prepare: (_, ledger) => ledger.Charge(adv_point, 5));

    private void RechargeAdventurePoint(Player player)
    {
        long oldPoints = player.AmountOf(adv_point);
        scenario.AdvanceClock(TimeSpan.FromMinutes(6));
        player.WaitFor(() => player.AmountOf(adv_point) > oldPoints, frames: 3000);
        player.Step(5);
    }

    /// <summary>Changes what the player owns while the game is running.</summary>
    private void SetAmount(Player player, KQ_ResourceType type, long amount)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => Scenario.SetAmounts(new Ledger(service, account, "test"), (type, amount)));
        player.Run(player.Account.DoAPI_LOAD_RESOURCE(null));
    }
}
