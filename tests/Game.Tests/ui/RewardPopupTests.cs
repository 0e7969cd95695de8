namespace Orvane.Game.Tests;

/// <summary>
/// Tests the popup that explains a reward or a buff. It has a picture, a name, an explanation, and for buffs the time
/// that is left.
/// </summary>
public sealed class RewardPopupTests : IDisposable
{
    // The buff "Battle Fervour".
    private const int Fervour = 3;

    private const int AncientSoul = (int)KQ_BuffID.AncientSoul;

    // An ancient set for the class of the hero.
    private const int EmberSet = 21101;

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

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_reward_of_a_mission_is_explained()
    {
        // Reward type 6 is a halcon, and 2 stands for thunder.
        var mission = new KQ_MissionBase(TestTables.Make<KQ_MissionData>("btRewardType=6 iRewardGroupID=2"));

        popup.ResetMissionReward(mission, 1500);
        game.Settle();

        Assert.Equal("Thunder Halcon", game.TextOf("rewardName"));
        Assert.Equal("1,500", game.TextOf("value"));
        Assert.Equal("halcon_thunder", Icon.SpriteName);
        Assert.True(game.Shows("thunder gear"));
    }

    [Fact]
    public void Another_reward_replaces_the_one_that_is_open()
    {
        // First, the popup explains a halcon, which is the reward of a mission.
        popup.ResetMissionReward(new KQ_MissionBase(TestTables.Make<KQ_MissionData>("btRewardType=6")), 1500);
        game.Settle();

        // Then the player looks at two items in a mail.
        game.Screen.OpenRewardInfoCTRL()!.ResetLetterReward(KQ_ResourceType.item, iShopID: 1, iCount: 2);
        game.Settle();

        // Nothing of the old explanation is left.
        Assert.Equal(1, game.Popups);
        Assert.Equal("Reward", game.TextOf("rewardName"));
        Assert.Equal("2", game.TextOf("value"));
        Assert.Equal("", game.TextOf("explain"));

        game.Back();
        Assert.Equal(0, game.Popups);
        Assert.Equal("menu", Scenes.Current);
    }

    [Theory]
    [InlineData(KQ_ResourceType.gold, false)]
    [InlineData(KQ_ResourceType.mysterybox_key, true)] // The player can open a box with it.
    public void An_extra_reward_disappears_unless_the_player_can_open_something(KQ_ResourceType reward, bool stays)
    {
        game.Screen.OnExtraReward("text_key_levelup_reward", KQ_ExtraRewardTYPE.resource, (int)reward, iCount: 1);
        game.Wait(1);
        Assert.True(game.Shows("Level reward"));

        // Most rewards disappear after three seconds at the latest.
        game.Wait(2);

        Assert.Equal(stays, game.Shows("Level reward"));
    }

    /// <summary>The reward type 6 is a halcon. Its elements have the numbers from 0 to 4.</summary>
    [Theory]
    [InlineData(4, true)]
    [InlineData(5, false)]
    [InlineData(-1, false)]
    public void A_halcon_for_a_new_level_is_shown_only_if_its_element_exists(int element, bool isShown)
    {
        var row = TestTables.Make<KQ_MissionData>($"btRewardType=6 iRewardGroupID={element} iRewardValue=3");

        game.Screen.OnLevelUpReward(new(row));
        game.Settle();

        // The popup of this test is open, too.
        Assert.Equal(isShown ? 2 : 1, game.Popups);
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
        game.Settle();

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
        game.Settle();

        Assert.Equal("", TimeLeft);
    }

    [Fact]
    public void An_unknown_buff_closes_the_popup()
    {
        const int UnknownBuff = 999;
        popup.InitBuff(UnknownBuff);
        game.Step();

        Assert.Equal(0, game.Popups);
    }

    [Fact]
    public void The_buff_ancient_soul_has_no_explanation_for_a_hero_without_an_ancient_set()
    {
        popup.InitBuff(AncientSoul);

        Assert.Equal("buff_ancient_soul", Icon.SpriteName);
        Assert.Equal("", Explanation);

        // The popup still says where the buff would apply.
        Assert.Equal("Applies to: Adventure", TextOf(KQ_RewardPopupCtrl.Label.stage));
    }

    [Fact]
    public void Players_who_do_not_have_the_buff_ancient_soul_now_see_how_complete_its_set_is()
    {
        // The hero has unlocked the set, so its progress is complete and the buff can appear again.
        hero.a_dicAncientForce[EmberSet] = new KQ_AncientForce(EmberSet, bApplying: true, bLiberate: true);

        popup.InitNoBuff(KQ_NoBuff.AncientSoul);

        Assert.Equal("Soul of Ember", Name);
        Assert.Contains("Set progress: 100%", Explanation);
        // Only a buff whose set is not unlocked has a grey icon.
        Assert.Equal(SpriteEffect.None, Icon.ShownEffect);
    }

    [Fact]
    public void The_icon_of_the_buff_ancient_soul_is_grey_while_its_set_is_not_unlocked()
    {
        hero.a_dicAncientForce[EmberSet] = new KQ_AncientForce(EmberSet, bApplying: true, bLiberate: false);

        // This explains a buff that the hero does not have now.
        popup.InitNoBuff(KQ_NoBuff.AncientSoul);

        Assert.Equal("Soul of Ember", Name);
        Assert.Contains("Cooldown: 00:00:00", Explanation);
        Assert.Equal(SpriteEffect.Grey, Icon.ShownEffect);

        // The popup checks the cooldown in each frame, which must cause no garbage.
        game.Settle();
        Assert.Equal(0, game.BytesOfFrames());
    }

    [Fact]
    public void The_cooldown_of_the_ancient_soul_counts_down_while_the_popup_is_open()
    {
        hero.a_dicAncientForce[EmberSet] = new KQ_AncientForce(EmberSet, bApplying: true);
        SampleGame.Account.SetServerDateNow(new DateTime(2030, 1, 1, 10, 0, 0));
        var buff = TestTables.Row($"BuffID={AncientSoul}");
        KQ_JSONCtrl.Set(buff, "Cool", new DateTime(2030, 1, 1, 11, 0, 10));
        hero.a_vBuffCMD.AddBuffDB(buff);

        // This explains a buff that the hero does not have now.
        popup.InitNoBuff(KQ_NoBuff.AncientSoul);

        // An hour and ten seconds are left, so this text appears three seconds later.
        game.WaitForText("Cooldown: 01:00:07");
    }

    [Theory]
    [InlineData(10, "Chemistry +10%", SpriteEffect.None)]
    [InlineData(9, "Equip all ten pieces of the Ember set", SpriteEffect.Grey)]
    public void The_ancient_force_applies_only_with_the_complete_set(
        int equippedItems,
        string explanation,
        SpriteEffect effect
    )
    {
        hero.a_dicAncientForce[EmberSet] = new KQ_AncientForce(EmberSet, bApplying: true);
        var itemsOfSet = KQ_ItemData.a_vBookItemData.Where(row => row.a_iSetGroup == EmberSet);
        foreach (var item in itemsOfSet.Where(row => (int)row.a_eEquipPartID < equippedItems))
            hero.EquipGEAR(KQ_ItemBase.CreateItem<KQ_GearItem>(item));

        // This popup says what the hero needs for the buff "ancient force".
        popup.InitNoBuff(KQ_NoBuff.AncientForce);

        Assert.Equal("Heir of Ember", Name);
        Assert.Contains(explanation, Explanation);
        Assert.Equal("sign_andarasa_s", Icon.SpriteName);
        Assert.Equal(effect, Icon.ShownEffect);
    }

    private string TextOf(KQ_RewardPopupCtrl.Label label) => popup.GetLabel(label)!.PlainText;
}
