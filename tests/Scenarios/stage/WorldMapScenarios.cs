using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class WorldMapScenarios : WorldMapTest
{
    private const string Chapter1 = "The Green Marches";
    private const string Chapter2 = "Frost and Flame";
    private const string Chapter3 = "The Rotting Wood";

    [Fact]
    public void The_map_opens_on_the_heros_chapter_and_Enter_opens_the_heros_next_stage()
    {
        var player = StartOnMap(level: 15);

        // The hero has cleared two stages of this chapter, with three stars each.
        Assert.Equal(Chapter2, player.TextOf("chapterTitle"));
        Assert.Equal("6 / 36", player.TextOf("starCount"));
        Assert.NotNull(player.Find("stage3/here"));
        Assert.Null(player.Find("stage3/lock"));
        Assert.NotNull(player.Find("stage4/lock"));
        Assert.NotNull(player.Find("stage4/special_reward"));
        player.Picture("second chapter");

        player.Press(Key.Enter);
        WaitForStageWindow(player, "2-3");
    }

    [Fact]
    public void Arrow_keys_a_button_and_a_list_change_the_chapter_and_Escape_leads_to_the_town()
    {
        var player = StartOnMap(level: 15);

        // The map has opened on chapter 2. The next chapter is still locked.
        player.Press(Key.Right);
        WaitForMap(player);
        Assert.Equal(Chapter3, player.TextOf("chapterTitle"));
        Assert.NotNull(player.Find("stage1/lock"));

        // Go back two chapters. The hero has won all stars and special rewards of the first one.
        player.Press(Key.Left);
        WaitForMap(player).Press(Key.Left);
        WaitForMap(player);
        Assert.Equal(Chapter1, player.TextOf("chapterTitle"));
        Assert.Equal("36 / 36", player.TextOf("starCount"));
        Assert.Null(player.Find("special_reward"));
        player.Picture("first chapter");

        player.Tap("nextChapter");
        WaitForMap(player);
        Assert.Equal(Chapter2, player.TextOf("chapterTitle"));

        player.Tap("chapters");
        player.Picture("chapters");
        player.WaitAndTap(Chapter1);
        WaitForMap(player);
        Assert.Equal("Chapter 1", player.TextOf("chapterNumber"));

        player.Back();
        player.WaitForTown();
    }

    [Fact]
    public void The_map_opens_on_the_next_chapter_when_the_selected_one_is_finished()
    {
        // This hero has cleared all of chapter 1, and nothing else. The player has selected this chapter.
        var player = StartOnMap(level: 13);
        player.HeroRecord.a_iChapterID = 1;

        ReopenMap(player);

        Assert.Equal(Chapter2, player.TextOf("chapterTitle"));
    }

    [Fact]
    public void The_map_stays_on_a_finished_chapter_if_the_next_one_has_been_started()
    {
        var player = StartOnMap(level: 15);

        // This hero has cleared chapter 1, and two stages of the next one. The player has selected chapter 1.
        player.HeroRecord.a_iChapterID = 1;

        ReopenMap(player);

        Assert.Equal(Chapter1, player.TextOf("chapterTitle"));
    }

    [Fact]
    public void Enter_on_the_map_opens_the_stage_that_the_current_hero_viewed_last()
    {
        // The account has a second hero, who is a saber.
        var player = StartOnMap(level: 15, (hero, _) =>
        {
            Veterans.CreateHero(hero.Service, hero.Account, 15, slot: 1);
            Characters.SelectHero(hero);
        });

        // View stage 2-1, and leave the map. When the player comes back, Enter opens this stage again.
        OpenStage(player, number: 1).Back();
        WaitForMap(player);
        ReopenMap(player).Press(Key.Enter);
        WaitForStageWindow(player, "2-1");

        // The other hero has not viewed a stage yet. At level 15, they have cleared 2-1 and 2-2. So 2-3 comes next.
        player.GoTo(KQ_ResMGR.CharacterScene).Choose("saber").Tap("start");
        WaitForMap(player.WaitForTown().GoTo(Map)).Press(Key.Enter);
        WaitForStageWindow(player, "2-3");
    }

    [Fact]
    public void The_M_key_opens_the_map_from_every_menu()
    {
        var player = StartOnMap(level: 60, (hero, _) => StartBuffs(hero));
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
            player.GoTo(menu).Idle();
            player.Press(Key.M);
            WaitForMap(player.RunTo(Map));
        }
    }

    [Fact]
    public void Clearing_a_stage_brings_stars_and_a_first_clear_reward_and_opens_the_next_stage()
    {
        var player = StartOnMap(level: 4);
        OpenStage(player, number: 4);
        long oldOdin = player.Account.a_lOdin;

        // Win the stage, and continue from the result window.
        player.Press(Key.Enter);
        player.WaitForStage().Fight().WaitAndTap("next", Player.FramesToAScene);

        player.WaitForText("First clear reward", Player.FramesToAScene);
        player.Picture("extra reward");
        player.Back();
        Assert.Null(player.Find("popup_extra_reward"));
        const int FirstClearReward = 20;
        Assert.Equal(oldOdin + FirstClearReward, player.Account.a_lOdin);

        // The window of the next stage opens.
        DeclineBetterGearUntil(player, () => player.CanTap("start"));
        Assert.Equal("1-5", player.TextOf("prepare/number"));

        // Back on the map, the hero is at the next stage.
        player.Back();
        WaitForMap(player);
        Assert.NotNull(player.Find("stage4/star1"));
        Assert.Null(player.Find("stage4/special_reward"));
        Assert.NotNull(player.Find("stage5/here"));
        player.AssertInSync();
    }

    [Fact]
    public void An_unclaimed_reward_card_is_revealed_on_arrival_in_town()
    {
        // The hero has won the last stage of the chapter, but has not seen its reward yet.
        const int LastStageOfChapter1 = 11200;
        var player = scenario.StartHero(level: 13, prepare: (hero, _) =>
            hero.Record.GetStageDB(LastStageOfChapter1)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting
        );
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI?.a_vADScreenCTRL != null, Player.FramesToAScene);
        player.WaitAndTap("popup_ad_screen/close");
        player.WaitForText("Boss Gear ×1");
        int itemCount = player.HeroRecord.a_vITEMs.Count;
        player.Picture("card");

        player.WaitAndTap("Reveal");
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vShopResultCTRL.Exists());
        player.SettleInTown();

        var record = player.HeroRecord.GetStageDB(LastStageOfChapter1)!;
        Assert.Equal(KQ_ExtraRewardSTATE.complete, record.a_eExtraRewardSTATE);
        player.AssertInSync();

        // The item was already in the bag. The card only shows it.
        Assert.Equal(itemCount, player.HeroRecord.a_vITEMs.Count);
    }

    [Fact]
    public void Automatic_play_is_announced_once_after_the_third_chapter_is_finished()
    {
        const int LastStageOfChapter3 = 31200;
        var player = StartOnMap(level: 3).GoTo(OtherMenu);

        // The hero finishes the chapter. On the map, a message announces automatic play.
        player.HeroRecord.GetStageDB(LastStageOfChapter3)!.a_iSucceeded[(int)KQ_StageResult.Good]++;
        player.GoTo(Map).Answer("text_key_ui_activate_auto_play", "text_key_ui_ok");
        WaitForMap(player);

        // At the next visit, there is no message.
        ReopenMap(player);

        Assert.Null(player.Find("popup_msgbox"));
    }

    [Fact]
    public void The_sage_gives_a_speech_before_the_final_boss()
    {
        // The hero has won the stage before the last one, so the last one is open.
        const int StageBeforeFinalBoss = 241100;
        var player = StartOnMap(level: 3, (hero, _) =>
            hero.Record.GetStageDB(StageBeforeFinalBoss)!.a_iSucceeded[(int)KQ_StageResult.Good]++
        );

        player.Tap("stage12");

        player.WaitForText("Every road you have walked");
        Assert.NotNull(player.Find("popup_msgbox/sage"));
        player.Picture("last boss");
        player.Press(Key.Enter);
        WaitForStageWindow(player, "24-12");
    }

    [Fact]
    public void A_key_given_by_a_stage_can_open_the_mystery_box_on_the_map()
    {
        const int StageWithKey = 20600;
        var player = StartOnMap(level: 20).GoTo(OtherMenu);

        // The stage has given a key that the player has not seen yet. Both the service and the game know this.
        long heroId = player.HeroRecord.a_lSerialNO;
        scenario.InService(service =>
        {
            var hero = Hero.FindById(service, heroId)!;
            hero.Record.GetStageDB(StageWithKey)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
            hero.Save();
        });
        player.HeroRecord.GetStageDB(StageWithKey)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;

        player.GoTo(Map).WaitForText("First clear reward", Player.FramesToAScene);
        player.Picture("key");
        player.WaitAndTap(player.Ask(() => Localization.Get(KQ_Constant.m_strOpenBoxBT)));
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vMysteryBoxCTRL.Exists());
        player.Picture("box", afterSeconds: 1.5f);

        // Close the box and its prize.
        player.WaitFor(() =>
        {
            if (KQ_UIBase.a_vCurrentUI!.IsExtraRewardSTEP())
                player.Back();
            return player.CanTap("chapters");
        });
        player.AssertInSync();
    }

    [Fact]
    public void The_icon_of_a_purchased_challenge_shows_the_reward_for_its_next_level()
    {
        const int LevelChallenge = 6050;
        var player = StartOnMap(level: 12, (hero, _) => StartBuffs(hero));
        player.Run(player.Account.LoadShopDataFromAPI(vWaitUI: null));
        player.Run(player.Account.DoAPI_SHOP_PURCHASE(LevelChallenge, OnFinish: null));
        ReopenMap(player);
        player.Picture("buffs");

        // With so many buffs, the player has to scroll to the icon of the challenge.
        player.Drag("ui_buff_items/open", new Vector2(-200, 0));
        var icons = KQ_UIBase.a_vCurrentUI!.a_vBuffRoot!.Owner.FindAll<KQ_BuffItemCtrl>();
        player.Tap(icons.Single(icon => icon.a_iBuffID == (int)KQ_BuffID.ChallengeLevel100).Owner);

        player.WaitFor(() => player.Find("ui_challenge_level_item") != null);
        player.Picture("challenge");

        // The hero has level 12. The next level with a reward is 25, and the reward is 200.
        Assert.True(player.Shows("level 25"));
        Assert.True(player.Shows("200"));
    }

    [Fact]
    public void Adventure_points_and_their_timer_are_correct_after_an_hour_offline()
    {
        // A new point comes every three minutes. So an hour brings twenty points to the first ten.
        var player = StartOnMap(level: 3, (hero, _) => hero.SetAmount(KQ_ResourceType.adv_point, 10));
        scenario.Quit(player);
        scenario.Advance(TimeSpan.FromMinutes(61));

        player = scenario.Start("Aldric");
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        WaitForMap(player.GoTo(Map));

        // One minute of the 61 counts for the next point, which comes in less than two minutes.
        Assert.Equal("30/60", player.TextOf("life"));
        Assert.StartsWith("01:", player.TextOf("lifeTime"));
    }

    [Fact]
    public void The_request_for_a_rating_waits_until_the_player_is_back_in_town()
    {
        var player = scenario.StartInTown(level: 30).GoTo(Map);

        // After a victory in this stage, the game wants to ask for a rating. It doesn't do so on the map.
        KQ_FeedbackMGR.NoteStageCleared(KQ_Constant.m_iFeedbackShowStage);
        OpenStage(WaitForMap(player), number: 2).Wait(4);
        Assert.True(player.Hides("text_key_ui_feedback_msg"));

        player.GoTo(KQ_Constant.m_strSceneTown);

        player.WaitForText("Are you enjoying Orvane?", frames: 3000);
    }

    /// <summary>Starts four buffs, whose icons fill the bar on the map.</summary>
    private static void StartBuffs(Hero hero)
    {
        foreach (int buff in (int[])[1, 2, 3, 4])
            Buffs.Start(hero, buff);
    }

    private static void DeclineBetterGearUntil(Player player, Func<bool> condition) =>
        player.WaitFor(() =>
        {
            KQ_ShiftItemMGR.a_inst.a_vCtrl.OrNull()?.DoNextStep(bEquip: false);
            return condition();
        });
}
