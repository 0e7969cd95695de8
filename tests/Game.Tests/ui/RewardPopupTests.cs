namespace Orvane.Game.Tests;

/// <summary>
/// Tests the popup that explains a reward or a buff. It has a picture, a name, an explanation, and for buffs the time
/// that is left. Some rewards are halcons, with which players upgrade their gear. There is a kind for each element.
/// </summary>
public sealed class RewardPopupTests : IDisposable
{
    // The buff "Battle Fervour".
    private const int Fervour = 3;

    private const int AncientSoul = (int)KQ_BuffID.AncientSoul;

    // An ancient set for the class of the hero.
    private const int EmberSet = 21101;
    private const string SignOfEmberSet = "sign_andarasa_s";

    private const string LevelRewardKey = "text_key_levelup_reward";

    private readonly ScreenClient game = new();
    private readonly KQ_CharacterDB hero;
    private readonly KQ_RewardPopupCtrl popup;

    public RewardPopupTests()
    {
        TestTables.Load();
        SampleGame.Begin();
        hero = SampleGame.Account.GetCharacterDB()!;
        popup = game.Screen.OpenRewardInfoCTRL()!;
    }

    private Sprite Icon => popup.Owner.Find<KQ_IconCtrl>()!.Owner.Find<Sprite>()!;

    private string Name => TextOf(KQ_RewardPopupCtrl.Label.name);

    private string Explanation => TextOf(KQ_RewardPopupCtrl.Label.explain);

    private string TimeLeft => TextOf(KQ_RewardPopupCtrl.Label.timeleft);

    private bool ShowsLevelReward => !game.IsTextAbsent(LevelRewardKey);

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_reward_of_a_mission_is_explained()
    {
        var mission = CreateMissionWithHalconAsReward((int)KQ_ElementType.Thunder);

        popup.ResetMissionReward(mission, iCount: 1500);
        game.WaitForAnimations();

        Assert.Equal("Thunder Halcon", game.TextOf("rewardName"));
        Assert.Equal("1,500", game.TextOf("value"));
        Assert.Equal("halcon_thunder", Icon.SpriteName);
        Assert.True(game.Shows("thunder gear"));
    }

    [Fact]
    public void Another_reward_replaces_the_one_that_is_open()
    {
        popup.ResetMissionReward(CreateMissionWithHalconAsReward((int)KQ_ElementType.Thunder), iCount: 1500);
        game.WaitForAnimations();

        // Now the player looks at two items in a mail.
        game.Screen.OpenRewardInfoCTRL()!.ResetLetterReward(KQ_ResourceType.item, iShopID: 1, iCount: 2);
        game.WaitForAnimations();

        // The texts about the halcon are gone. The items have no name in this test, so the title is only "Reward".
        Assert.Equal(1, game.OpenPopupCount);
        Assert.Equal("Reward", game.TextOf("rewardName"));
        Assert.Equal("2", game.TextOf("value"));
        Assert.Equal("", game.TextOf("explain"));
    }

    [Fact]
    public void Escape_closes_the_explanation_of_a_reward_but_does_not_leave_the_screen()
    {
        // The popup explains the reward of a mission.
        popup.ResetMissionReward(CreateMissionWithHalconAsReward((int)KQ_ElementType.Thunder), iCount: 1500);
        game.WaitForAnimations();

        game.PressEscape();

        Assert.Equal(0, game.OpenPopupCount);
        Assert.Equal("menu", Scenes.Current);
    }

    [Fact]
    public void The_message_about_a_level_reward_closes_by_itself()
    {
        ShowLevelReward(KQ_ResourceType.gold);
        game.Wait(1);
        Assert.True(ShowsLevelReward);
        Assert.Equal("Gold ×1", game.TextOf("name"));

        game.Wait(2);
        Assert.False(ShowsLevelReward);
    }

    [Fact]
    public void If_the_level_reward_is_a_key_its_message_stays_open_for_a_minute_so_that_the_player_can_open_a_box()
    {
        ShowLevelReward(KQ_ResourceType.mysterybox_key);

        // The message about another reward would close within three seconds.
        game.Wait(55);
        Assert.True(ShowsLevelReward);

        // Nobody is there.
        game.Wait(6);
        Assert.False(ShowsLevelReward);
    }

    [Fact]
    public void A_message_tells_players_that_they_have_got_a_halcon_for_a_new_level()
    {
        game.Screen.OnLevelUpReward(CreateMissionWithHalconAsReward((int)KQ_ElementType.Dark));
        game.WaitForAnimations();

        Assert.True(ShowsLevelReward);
    }

    [Theory]
    [InlineData(-1)]
    [InlineData((int)KQ_ElementType.Count)]
    public void There_is_no_message_about_a_level_reward_if_the_element_of_the_halcon_does_not_exist(int unknownElement)
    {
        game.Screen.OnLevelUpReward(CreateMissionWithHalconAsReward(unknownElement));
        game.WaitForAnimations();

        // The only popup is the one that has been open from the start.
        Assert.Same(popup.Owner, Assert.Single(game.Screen.a_vPopupUIs!.Children));
    }

    [Fact]
    public void The_time_of_a_buff_is_shown_as_a_clock_if_it_is_less_than_a_day()
    {
        const int Minute = 60;
        const int Hour = 60 * Minute;
        const int Day = 24 * Hour;

        // Parts of a second are left out.
        popup.ShowBuffTime(Hour + 2 * Minute + 5.9f);
        Assert.Equal("01:02:05", TimeLeft);

        popup.ShowBuffTime(Day - 1);
        Assert.Equal("23:59:59", TimeLeft);

        popup.ShowBuffTime(Day + Hour);
        Assert.Equal("1d left", TimeLeft);

        // The buff has ended.
        popup.ShowBuffTime(-5);
        Assert.Equal("00:00:00", TimeLeft);
    }

    [Fact]
    public void A_buff_is_explained()
    {
        hero.a_vBuffCMD.AddBuff(Fervour, iDuration: 3, iCool: 0);

        popup.InitBuff(Fervour);
        game.WaitForAnimations();

        Assert.Equal("Battle Fervour", game.TextOf("rewardName"));
        Assert.Equal("buff_damage", Icon.SpriteName);
        Assert.True(game.Shows("Damage dealt +"));
        Assert.True(game.Shows("Applies to: Adventure"));
    }

    [Fact]
    public void The_time_of_a_buff_counts_down_and_stays_at_zero()
    {
        const int Seconds = 3;
        hero.a_vBuffCMD.AddBuff(Fervour, Seconds, iCool: 0);
        popup.InitBuff(Fervour);

        // 2.5 seconds are left.
        game.Wait(0.5f);
        Assert.Equal("00:00:02", game.TextOf("timeLeft"));

        game.Wait(4);
        Assert.Equal("00:00:00", game.TextOf("timeLeft"));
    }

    [Fact]
    public void A_buff_that_lasts_for_a_whole_run_shows_no_time()
    {
        // The player has bought this buff for one run. It has a time limit of a day, which does not matter.
        hero.a_vBuffCMD.AddBuff(KQ_StageConsumables.m_iAttackBuff, iDuration: 86_400, iCool: 0);

        popup.InitBuff(KQ_StageConsumables.m_iAttackBuff);
        game.WaitForAnimations();

        Assert.Equal("", TimeLeft);
    }

    [Fact]
    public void An_unknown_buff_closes_the_popup()
    {
        const int UnknownBuff = 999;
        popup.InitBuff(UnknownBuff);
        game.Step();

        Assert.Equal(0, game.OpenPopupCount);
    }

    /// <summary>
    /// The explanation of this buff says how strong it is. That depends on the ancient gear set of the hero.
    /// </summary>
    [Fact]
    public void The_ancient_soul_has_no_explanation_for_a_hero_without_an_ancient_set()
    {
        popup.InitBuff(AncientSoul);

        Assert.Equal("", Explanation);

        // The popup still shows the icon, and where the buff works.
        Assert.Equal("buff_ancient_soul", Icon.SpriteName);
        Assert.Equal("Applies to: Adventure", TextOf(KQ_RewardPopupCtrl.Label.stage));
    }

    /// <summary>
    /// Players summon the ancient soul as a buff, and can do so again after a cooldown. Once they have unlocked the
    /// ancient gear set of the hero, the soul always helps.
    /// </summary>
    [Fact]
    public void The_ancient_soul_of_an_unlocked_set_has_a_normal_icon_and_shows_no_cooldown()
    {
        SelectEmberSet(isUnlocked: true);

        // "NoBuff" means that the player has not summoned the soul.
        popup.InitNoBuff(KQ_NoBuff.AncientSoul);

        Assert.Equal("Soul of Ember", Name);
        Assert.Equal(SpriteEffect.None, Icon.ShownEffect);
        Assert.DoesNotContain("Cooldown", Explanation);

        // Players can only unlock a set that is complete.
        Assert.Contains("Set progress: 100%", Explanation);
    }

    [Fact]
    public void The_ancient_soul_of_a_locked_set_has_a_grey_icon_and_shows_its_cooldown()
    {
        SelectEmberSet(isUnlocked: false);

        popup.InitNoBuff(KQ_NoBuff.AncientSoul);

        Assert.Equal("Soul of Ember", Name);
        Assert.Equal(SpriteEffect.Grey, Icon.ShownEffect);

        // The player can summon the soul at once.
        Assert.Contains("Cooldown: 00:00:00", Explanation);
    }

    /// <summary>The popup checks the cooldown in each frame, so garbage would make the game stutter.</summary>
    [Fact]
    public void The_cooldown_of_the_ancient_soul_allocates_no_memory()
    {
        SelectEmberSet(isUnlocked: false);
        popup.InitNoBuff(KQ_NoBuff.AncientSoul);
        game.WaitForAnimations();

        Assert.Equal(0, game.BytesAllocatedInFrames());
    }

    [Fact]
    public void The_cooldown_of_the_ancient_soul_counts_down_while_the_popup_is_open()
    {
        SelectEmberSet(isUnlocked: false);
        var now = new DateTime(2030, 1, 1);
        SampleGame.Account.SetServerDateNow(now);
        var buff = TestTables.Row($"BuffID={AncientSoul}");
        var endOfCooldown = now.AddHours(1).AddSeconds(10);
        KQ_JSONCtrl.Set(buff, "Cool", endOfCooldown);
        hero.a_vBuffCMD.AddBuffDB(buff);

        popup.InitNoBuff(KQ_NoBuff.AncientSoul);

        game.WaitForText("Cooldown: 01:00:09");
        game.WaitForText("Cooldown: 01:00:08");
        game.WaitForText("Cooldown: 01:00:07");
    }

    /// <summary>The ancient force is a buff that raises the stat "chemistry" by 10 %.</summary>
    [Fact]
    public void Heroes_have_the_ancient_force_if_they_have_equipped_all_ten_items_of_their_ancient_set()
    {
        SelectEmberSet();
        EquipItemsOfEmberSet(count: 10);

        // This explains the buff, and says whether the hero has it.
        popup.InitNoBuff(KQ_NoBuff.AncientForce);

        Assert.Equal("Heir of Ember", Name);
        Assert.Equal(SignOfEmberSet, Icon.SpriteName);

        // If the hero did not have the buff, the icon would be grey, and the popup would not show the 10 %.
        Assert.Equal(SpriteEffect.None, Icon.ShownEffect);
        Assert.Contains("Chemistry +10%", Explanation);
    }

    [Fact]
    public void If_an_item_is_missing_the_ancient_force_has_a_grey_icon_and_the_popup_says_how_to_get_it()
    {
        SelectEmberSet();
        EquipItemsOfEmberSet(count: 9);

        popup.InitNoBuff(KQ_NoBuff.AncientForce);

        Assert.Equal("Heir of Ember", Name);
        Assert.Equal(SignOfEmberSet, Icon.SpriteName);
        Assert.Equal(SpriteEffect.Grey, Icon.ShownEffect);
        Assert.Contains("Equip all ten pieces of the Ember set", Explanation);
    }

    private static KQ_MissionBase CreateMissionWithHalconAsReward(int element)
    {
        const int halcon = (int)KQ_MissionRewardType.halcon;
        var row = TestTables.CreateRow<KQ_MissionData>(
            $"btRewardType={halcon} iRewardGroupID={element} iRewardValue=3"
        );
        return new KQ_MissionBase(row);
    }

    private void ShowLevelReward(KQ_ResourceType reward) =>
        game.Screen.OnExtraReward(LevelRewardKey, KQ_ExtraRewardTYPE.resource, (int)reward, iCount: 1);

    /// <summary>Selects the ancient set of the hero.</summary>
    /// <param name="isUnlocked">True if the player has unlocked the skill of the set.</param>
    private void SelectEmberSet(bool isUnlocked = false) =>
        hero.a_dicAncientForce[EmberSet] = new KQ_AncientForce(EmberSet, bApplying: true, isUnlocked);

    private void EquipItemsOfEmberSet(int count)
    {
        var itemsOfSet = KQ_ItemData.a_vBookItemData.Where(row => row.a_iSetGroup == EmberSet);
        foreach (var item in itemsOfSet.Where(row => (int)row.a_eEquipPartID < count))
            hero.EquipGEAR(KQ_ItemBase.CreateItem<KQ_GearItem>(item));
    }

    private string TextOf(KQ_RewardPopupCtrl.Label label) => popup.GetLabel(label)!.PlainText;
}
