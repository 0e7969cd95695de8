namespace Orvane.Game.Tests;

public sealed class RewardPopupTests : IDisposable
{
    private const int Fervour = 3;
    private const int Soul = (int)KQ_BuffID.AncientSoul;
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

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_mission_reward_is_explained_until_another_popup_replaces_it()
    {
        popup.ResetMissionReward(
            new KQ_MissionBase(TestTables.Make<KQ_MissionData>("btRewardType=6 iRewardGroupID=2")),
            1500
        );
        game.Settle();
        Assert.Equal(
            ("Thunder Halcon", "1,500", "halcon_thunder"),
            (game.TextOf("rewardName"), game.TextOf("value"), Icon.SpriteName)
        );
        Assert.True(game.Shows("thunder gear"));

        game.Screen.OpenRewardInfoCTRL()!.ResetLetterReward(KQ_ResourceType.item, 1, 2);
        game.Settle();
        Assert.Equal(1, game.Popups);
        Assert.Equal("Reward", game.TextOf("rewardName"));
        Assert.Equal("2", game.TextOf("value"));
        Assert.Equal("", game.TextOf("explain"));

        game.Back();
        Assert.Equal((0, "menu"), (game.Popups, Scenes.Current));
    }

    [Theory]
    [InlineData(KQ_ResourceType.gold, false)]
    [InlineData(KQ_ResourceType.mysterybox_key, true)]
    public void An_extra_reward_disappears_unless_the_player_can_open_something(KQ_ResourceType reward, bool stays)
    {
        game.Screen.OnExtraReward("text_key_levelup_reward", KQ_ExtraRewardTYPE.resource, (int)reward, 1);
        game.Wait(1);
        Assert.True(game.Shows("Level reward"));

        game.Wait(2);

        Assert.Equal(stays, game.Shows("Level reward"));
    }

    [Theory]
    [InlineData(3725.9, "01:02:05")]
    [InlineData(86399, "23:59:59")]
    [InlineData(90000, "1d left")]
    [InlineData(-5, "00:00:00")]
    public void Buff_times_below_a_day_are_shown_as_a_clock(float seconds, string text)
    {
        popup.ShowBuffTime(seconds);
        Assert.Equal(text, Text(KQ_RewardPopupCtrl.Label.timeleft));
    }

    [Fact]
    public void The_buff_popup_counts_down_and_stays_open_at_zero()
    {
        hero.a_vBuffCMD.AddBuff(Fervour, 3, 0);
        popup.InitBuff(Fervour);
        game.Wait(0.5f);
        Assert.Equal(
            ("Battle Fervour", "00:00:02", "buff_damage"),
            (game.TextOf("rewardName"), game.TextOf("timeLeft"), Icon.SpriteName)
        );
        Assert.True(game.Shows("Damage dealt +") && game.Shows("Applies to: Adventure"));

        game.Wait(4);
        Assert.Equal("00:00:00", game.TextOf("timeLeft"));
    }

    [Fact]
    public void A_supply_buff_lasts_for_the_run_and_shows_no_countdown()
    {
        hero.a_vBuffCMD.AddBuff(KQ_StageConsumables.m_iAttackBuff, 86_400, 0);
        popup.InitBuff(KQ_StageConsumables.m_iAttackBuff);
        game.Settle();
        Assert.Equal("", Text(KQ_RewardPopupCtrl.Label.timeleft));
    }

    [Theory]
    [InlineData(4, 2)]
    [InlineData(5, 1)]
    [InlineData(-1, 1)]
    public void Level_up_rewards_show_halcons_only_for_valid_elements(int element, int popups)
    {
        game.Screen.OnLevelUpReward(
            new(TestTables.Make<KQ_MissionData>($"btRewardType=6 iRewardGroupID={element} iRewardValue=3"))
        );
        game.Settle();
        Assert.Equal(popups, game.Popups);
    }

    [Fact]
    public void An_unknown_buff_closes_the_popup()
    {
        popup.InitBuff(999);
        game.Step();
        Assert.Equal(0, game.Popups);
    }

    [Fact]
    public void The_ancient_soul_has_no_explanation_for_a_hero_without_a_set()
    {
        popup.InitBuff(Soul);
        Assert.Equal(("buff_ancient_soul", ""), (Icon.SpriteName, Text(KQ_RewardPopupCtrl.Label.explain)));
        Assert.Equal("Applies to: Adventure", Text(KQ_RewardPopupCtrl.Label.stage));
    }

    [Theory]
    [InlineData(true, "Set progress: 100%", SpriteEffect.None)]
    [InlineData(false, "Cooldown: 00:00:00", SpriteEffect.Grey)]
    public void A_missing_ancient_soul_is_grey_unless_its_set_is_unlocked(
        bool liberated,
        string text,
        SpriteEffect effect
    )
    {
        hero.a_dicAncientForce[EmberSet] = new KQ_AncientForce(EmberSet, true, liberated);
        popup.InitNoBuff(KQ_NoBuff.AncientSoul);

        Assert.Equal(("Soul of Ember", effect), (Text(KQ_RewardPopupCtrl.Label.name), Icon.ShownEffect));
        Assert.Contains(text, Text(KQ_RewardPopupCtrl.Label.explain));
        game.Settle();
        Assert.Equal(0, game.BytesOfFrames());
    }

    [Fact]
    public void The_cooldown_of_the_ancient_soul_counts_down_while_the_popup_is_open()
    {
        hero.a_dicAncientForce[EmberSet] = new KQ_AncientForce(EmberSet, true);
        SampleGame.Account.SetServerDateNow(new DateTime(2030, 1, 1, 10, 0, 0));
        var record = TestTables.Row($"BuffID={Soul}");
        KQ_JSONCtrl.Set(record, "Cool", new DateTime(2030, 1, 1, 11, 0, 10));
        hero.a_vBuffCMD.AddBuffDB(record);
        popup.InitNoBuff(KQ_NoBuff.AncientSoul);

        game.WaitForText("Cooldown: 01:00:07");
    }

    [Theory]
    [InlineData(10, "Chemistry +10%", SpriteEffect.None)]
    [InlineData(9, "Equip all ten pieces of the Ember set", SpriteEffect.Grey)]
    public void The_ancient_force_applies_only_with_the_complete_set(int parts, string text, SpriteEffect effect)
    {
        hero.a_dicAncientForce[EmberSet] = new KQ_AncientForce(EmberSet, true);
        foreach (
            var row in KQ_ItemData.a_vBookItemData.Where(row =>
                row.a_iSetGroup == EmberSet && (int)row.a_eEquipPartID < parts
            )
        )
        {
            hero.EquipGEAR(KQ_ItemBase.CreateItem<KQ_GearItem>(row));
        }
        popup.InitNoBuff(KQ_NoBuff.AncientForce);

        Assert.Equal(("sign_andarasa_s", effect), (Icon.SpriteName, Icon.ShownEffect));
        Assert.Equal("Heir of Ember", Text(KQ_RewardPopupCtrl.Label.name));
        Assert.Contains(text, Text(KQ_RewardPopupCtrl.Label.explain));
    }

    private string Text(KQ_RewardPopupCtrl.Label label) => popup.GetLabel(label)!.PlainText;
}
