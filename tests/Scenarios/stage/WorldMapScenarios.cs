using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class WorldMapScenarios : WorldMapTest
{
    private const string Chapter1 = "The Green Marches";
    private const string Chapter2 = "Frost and Flame";
    private const string Chapter3 = "The Rotting Wood";

    [Fact]
    public void The_map_opens_on_the_heros_chapter_and_shows_the_progress_in_each_chapter()
    {
        // The hero has cleared all of chapter 1 and two stages of chapter 2, with three stars each. A chapter has 12
        // stages, so 36 stars are possible.
        var player = StartOnMap(level: 15);
        Assert.Equal(Chapter2, player.TextOf("chapterTitle"));
        Assert.Equal("6 / 36", player.TextOf("starCount"));

        // Stage 3 is next. Stage 4 is still locked, and shows the special reward for clearing it.
        Assert.NotNull(player.Find("stage3/here"));
        Assert.Null(player.Find("stage3/lock"));
        Assert.NotNull(player.Find("stage4/lock"));
        Assert.NotNull(player.Find("stage4/special_reward"));
        player.Picture("second chapter");

        // In chapter 1, no special reward is left.
        player.Press(Key.Left);
        WaitForMap(player);
        Assert.Equal("36 / 36", player.TextOf("starCount"));
        Assert.Null(player.Find("special_reward"));
        player.Picture("first chapter");
    }

    [Fact]
    public void Arrow_keys_a_button_and_a_list_change_the_chapter_and_Escape_leads_to_the_town()
    {
        // The map opens on chapter 2. The next chapter can be viewed, although it is still locked.
        var player = StartOnMap(level: 15);
        PressOnMap(player, Key.Right);
        Assert.Equal(Chapter3, player.TextOf("chapterTitle"));
        Assert.NotNull(player.Find("stage1/lock"));

        PressOnMap(player, Key.Left);
        PressOnMap(player, Key.Left);
        Assert.Equal(Chapter1, player.TextOf("chapterTitle"));

        player.Tap("nextChapter");
        WaitForMap(player);
        Assert.Equal(Chapter2, player.TextOf("chapterTitle"));

        // Choose chapter 1 in the list.
        player.Tap("chapters");
        player.Picture("chapters");
        player.WaitAndTap(Chapter1);
        WaitForMap(player);
        Assert.Equal("Chapter 1", player.TextOf("chapterNumber"));

        player.PressEscape();
        player.WaitForTown();
    }

    [Fact]
    public void The_map_opens_on_the_chapter_that_the_player_has_seen_last_even_if_it_is_finished()
    {
        // This hero has cleared all of chapter 1, and nothing else.
        var player = StartOnMap(level: 13);
        player.HeroRecord.a_iChapterID = 1;

        ReopenMap(player);

        Assert.Equal(Chapter1, player.TextOf("chapterTitle"));
    }

    [Fact]
    public void Enter_on_the_map_opens_the_next_stage_or_the_one_that_this_hero_viewed_last()
    {
        // The player has two heroes. Both have cleared 2-1 and 2-2, so 2-3 is next.
        var player = StartOnMap(level: 15, (firstHero, _) =>
        {
            Veterans.CreateHero(firstHero.Service, firstHero.Account, level: 15, slot: 1);

            // This has also selected the second hero. Begin with the first one.
            Characters.SelectHero(firstHero);
        });

        // The first hero has not viewed a stage yet, so Enter opens the next one.
        player.Press(Key.Enter);
        WaitForStageWindow(player, "2-3");
        player.PressEscape();

        // View stage 2-1, and leave the map. When the player comes back, Enter opens this stage again.
        OpenStage(WaitForMap(player), number: 1).PressEscape();
        WaitForMap(player);
        ReopenMap(player).Press(Key.Enter);
        WaitForStageWindow(player, "2-1");

        // The second hero is a saber, who has not viewed a stage yet. So Enter opens the next one.
        player.GoTo(KQ_ResMGR.CharacterScene).SelectHero("saber").Tap("start");
        WaitForMap(player.WaitForTown().GoTo(Map)).Press(Key.Enter);
        WaitForStageWindow(player, "2-3");
    }

    /// <summary>
    /// The key belongs to an object in the top bar, and works only while nothing covers that object. The icons of buffs
    /// must leave it free.
    /// </summary>
    [Fact]
    public void The_M_key_opens_the_map_from_every_menu_even_if_buffs_fill_the_top_bar()
    {
        var player = StartOnMap(level: 60, (hero, _) => StartFourBuffs(hero));
        string[] menus =
        [
            KQ_Constant.m_strSceneInven,
            KQ_Constant.m_strSceneShop,
            KQ_Constant.m_strSceneItemAtlas,
            KQ_Constant.m_strSceneCostumeShop,
            KQ_Constant.m_strSceneAncientForce,
        ];
        foreach (string menu in menus)
        {
            player.GoTo(menu).WaitUntilIdle();
            player.Press(Key.M);
            WaitForMap(player.WaitForScene(Map));
        }
    }

    [Fact]
    public void Clearing_a_stage_brings_stars_and_a_first_clear_reward_and_opens_the_next_stage()
    {
        const int FirstClearReward = 20;
        var player = StartAtStage(number: 4, level: 4);
        long oldOdin = player.Account.a_lOdin;
        WinOpenStage(player);

        // The map first shows the reward, which is odin.
        CloseFirstClearReward(player);
        Assert.Equal(oldOdin + FirstClearReward, player.Account.a_lOdin);

        // Then it may suggest better gear. After that, it opens the window of the next stage.
        DeclineBetterGearUntil(player, () => player.CanTap("start"));
        Assert.Equal("1-5", player.TextOf("prepare/number"));

        // Behind that window, stage 4 has its stars and no more reward, and the hero is at stage 5.
        player.PressEscape();
        WaitForMap(player);
        Assert.NotNull(player.Find("stage4/star1"));
        Assert.Null(player.Find("stage4/special_reward"));
        Assert.NotNull(player.Find("stage5/here"));
        player.AssertSameDataAsService();
    }

    /// <summary>
    /// Some stages give an item once. The player sees it on a card that they turn over.
    /// </summary>
    [Fact]
    public void A_reward_card_that_the_player_has_not_seen_yet_waits_in_town()
    {
        const int StageWithItem = 20600;

        // The hero has earned the item, but the player has not seen it yet.
        var player = scenario.StartHero(level: 20, prepare: (hero, _) =>
            hero.Record.GetStageDB(StageWithItem)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting
        );

        // In town, an advertisement opens first, and then the card.
        CloseAdvertisement(player);
        player.WaitForText("Prize Gear ×1");
        player.Picture("card");
        int itemCount = player.HeroRecord.a_vITEMs.Count;
        TurnCard(player);

        // The item has been in the bag since the card appeared. Turning the card only shows it.
        Assert.Equal(itemCount, player.HeroRecord.a_vITEMs.Count);
        var stage = player.HeroRecord.GetStageDB(StageWithItem)!;
        Assert.Equal(KQ_ExtraRewardSTATE.complete, stage.a_eExtraRewardSTATE);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Automatic_play_is_announced_once_after_the_third_chapter_is_finished()
    {
        const int LastStageOfChapter3 = 31200;
        var player = StartOnMap(level: 3).GoTo(OtherMenu);

        // Count a victory in this stage. Then a message on the map announces automatic play.
        player.HeroRecord.GetStageDB(LastStageOfChapter3)!.a_iSucceeded[(int)KQ_StageResult.Good]++;
        player.GoTo(Map).AnswerMessageBox("text_key_ui_activate_auto_play", "text_key_ui_ok");
        WaitForMap(player);

        // At the next visit, there is no message.
        ReopenMap(player);
        Assert.Null(player.Find("popup_msgbox"));
    }

    [Fact]
    public void The_sage_gives_a_speech_before_the_final_boss()
    {
        // The hero has won stage 11 of the last chapter. The map opens there, and the final boss is in stage 12.
        const int StageBeforeFinalBoss = 241100;
        var player = StartOnMap(level: 3, (hero, _) =>
            hero.Record.GetStageDB(StageBeforeFinalBoss)!.a_iSucceeded[(int)KQ_StageResult.Good]++
        );

        player.Tap("stage12");
        player.WaitForText("Every road you have walked");
        Assert.NotNull(player.Find("popup_msgbox/sage"));
        player.Picture("last boss");

        // Enter closes the speech. Now the player can prepare for the stage.
        player.Press(Key.Enter);
        WaitForStageWindow(player, "24-12");
    }

    /// <summary>Some stages give a key for the mystery box when a hero has cleared them for the first time.</summary>
    [Fact]
    public void The_map_offers_to_open_the_mystery_box_with_a_key_from_a_stage()
    {
        const int StageWithKey = 11200;
        var player = StartOnMap(level: 20).GoTo(OtherMenu);
        EarnRewardWithoutGettingIt(player, StageWithKey);

        // The map shows the key as a reward, with a button that opens the box.
        player.GoTo(Map).WaitForText("First clear reward", Player.FramesToAScene);
        player.Picture("key");
        player.TapButton(KQ_Constant.m_strOpenBoxBT);
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vMysteryBoxCTRL.Exists());
        player.Picture("box", afterSeconds: 1.5f);

        CloseBoxAndPrize(player);
        player.AssertSameDataAsService();
    }

    /// <summary>A player who has bought the challenge gets a reward at certain levels.</summary>
    [Fact]
    public void The_icon_of_the_level_challenge_shows_the_next_level_with_a_reward()
    {
        const int LevelChallenge = 6050;
        var player = StartOnMap(level: 12, (hero, _) => StartFourBuffs(hero));

        // Buy the challenge in the shop. After that, the map shows its icon, behind those of the hero's four buffs.
        player.Run(player.Account.LoadShopDataFromAPI(vWaitUI: null));
        player.Run(player.Account.DoAPI_SHOP_PURCHASE(LevelChallenge, OnFinish: null));
        ReopenMap(player);
        player.Picture("buffs");

        // There is no room for five icons, so scroll to the last one and click it.
        player.Drag("ui_buff_items/open", new Vector2(-200, 0));
        var icons = KQ_UIBase.a_vCurrentUI!.a_vBuffRoot!.Owner.FindAll<KQ_BuffItemCtrl>();
        player.Tap(icons.Single(icon => icon.a_iBuffID == (int)KQ_BuffID.ChallengeLevel100).Owner);

        player.WaitFor(() => player.Find("ui_challenge_level_item") != null);
        player.Picture("challenge");

        // The hero has level 12. The next reward is 200 odin, at level 25.
        Assert.True(player.Shows("level 25"));
        Assert.True(player.Shows("200"));
    }

    [Fact]
    public void Players_get_an_adventure_point_every_three_minutes_while_the_game_is_closed()
    {
        const int OldPoints = 10;
        const int NewPoints = 20;
        const int MaxPoints = 60;
        var player = StartOnMap(level: 3, (hero, _) => hero.SetAmount(KQ_ResourceType.adv_point, OldPoints));

        // Close the game until one of the three minutes for the next point has passed.
        scenario.QuitGame(player);
        scenario.AdvanceClock(TimeSpan.FromMinutes(3 * NewPoints + 1));

        player = scenario.StartGame("Aldric");
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        WaitForMap(player.GoTo(Map));

        // Signing in has taken some seconds, so the next point comes in less than two minutes.
        Assert.Equal($"{OldPoints + NewPoints}/{MaxPoints}", player.TextOf("life"));
        Assert.StartsWith("01:", player.TextOf("lifeTime"));
    }

    [Fact]
    public void Players_who_have_won_stage_7_of_chapter_3_are_asked_for_a_review_on_the_map()
    {
        const int Stage7OfChapter3 = 30700;

        // Start with the level that heroes usually have when they reach this stage.
        int levelForStage = scenario.InService(_ => Veterans.LevelAt(StageRun.FindStageData(Stage7OfChapter3)!));
        var player = scenario.StartInTown(level: levelForStage).EnterStage(Stage7OfChapter3);

        player.WinStage();
        player.WaitFor(() => player.CanTap("result_window/lobby"));
        player.LeaveStage().GoTo(Map);

        player.WaitForMessageBox("text_key_ui_feedback_msg");
    }

    /// <summary>Presses a key that changes the chapter, and waits until the map can be used again.</summary>
    private static void PressOnMap(Player player, Key key)
    {
        player.Press(key);
        WaitForMap(player);
    }

    /// <summary>Starts and wins the stage whose window is open, and continues from the result window.</summary>
    private static void WinOpenStage(Player player)
    {
        player.Press(Key.Enter);
        player.WaitForStage().Fight().WaitAndTap("next", Player.FramesToAScene);
    }

    private static void CloseFirstClearReward(Player player)
    {
        player.WaitForText("First clear reward", Player.FramesToAScene);
        player.Picture("extra reward");
        player.Press(Key.Enter);
        Assert.Null(player.Find("popup_extra_reward"));
    }

    private static void CloseAdvertisement(Player player)
    {
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI?.a_vADScreenCTRL != null, Player.FramesToAScene);
        player.WaitAndTap("popup_ad_screen/close");
    }

    /// <summary>Turns a card over to see the item on it, and closes it.</summary>
    private static void TurnCard(Player player)
    {
        player.WaitAndTap("popup_extra_reward/ok");
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vShopResultCTRL.Exists());
        player.ArriveInTown();
    }

    /// <summary>
    /// Notes that the hero has earned the reward of a stage, but has not got it yet. Both the service and the running
    /// game must know this.
    /// </summary>
    private void EarnRewardWithoutGettingIt(Player player, int stage)
    {
        long heroId = player.HeroRecord.a_lSerialNO;
        scenario.InService(service =>
        {
            var hero = Hero.FindById(service, heroId)!;
            hero.Record.GetStageDB(stage)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
            hero.Save();
        });
        player.HeroRecord.GetStageDB(stage)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
    }

    /// <summary>Presses Escape, which closes first the mystery box and then its prize.</summary>
    private static void CloseBoxAndPrize(Player player) =>
        player.WaitFor(() =>
        {
            if (KQ_UIBase.a_vCurrentUI!.IsExtraRewardSTEP())
                player.PressEscape();
            return player.CanTap("chapters");
        });

    /// <summary>Starts four buffs, whose icons fill the bar on the map.</summary>
    private static void StartFourBuffs(Hero hero)
    {
        foreach (int buff in (int[])[1, 2, 3, 4])
            Buffs.Start(hero, buff);
    }
}
