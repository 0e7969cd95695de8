using static Orvane.Game.Tests.Controls;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the potion button of a stage. One press drinks as many potions as the hero needs for full health.
/// </summary>
public sealed class PotionTests : IDisposable
{
    private const int HealthPerPotion = 3000;
    private const int Cooldown = 5;

    /// <summary>Not all health, so the hero is still alive.</summary>
    private const int MuchHealth = 90_000;

    private const KQ_StageType Adventure = KQ_StageType.mission;
    private const KQ_StageType Trial = KQ_StageType.subjugate;

    private readonly ControlsClient game = new();

    private static KQ_AccountCtrl Account => SampleGame.Account;

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_stage_that_allows_no_potions_has_no_potion_button()
    {
        var potion = game.Stage.AddPotion(owned: 9, Adventure, allowedUses: 0);

        Assert.False(potion.Owner.Active);
    }

    [Fact]
    public void Outside_of_stages_there_is_no_potion_button()
    {
        const KQ_StageType noStage = KQ_StageType.count;

        var potion = game.Stage.AddPotion(owned: 9, noStage, allowedUses: 5);

        Assert.False(potion.Owner.Active);
    }

    [Theory]
    [InlineData(1000, 1)] // A potion restores 3,000.
    [InlineData(HealthPerPotion + 1, 2)]
    public void One_press_drinks_as_many_potions_as_the_hero_needs_for_full_health(int missingHealth, int neededPotions)
    {
        const int owned = 9;
        game.Stage.AddPotion(owned);
        game.Hero.MissingHealth = missingHealth;
        game.Step();

        // The button says what a press will do.
        Assert.Equal($"Drink {neededPotions}", game.TextOf("quantity"));
        Assert.True(LooksUsable);

        game.Tap("drink");

        Assert.Equal(0, game.Hero.MissingHealth);
        Assert.Equal($"{owned - neededPotions}", game.TextOf("owned"));
        Assert.True(ShowsCooldown);

        // At the end of the run, the game reports this number to the service.
        Assert.Equal(neededPotions, Account.a_iUsePotionCount);
    }

    [Fact]
    public void A_player_with_too_few_potions_drinks_all_of_them()
    {
        // The hero needs two potions, but has only one.
        game.Stage.AddPotion(owned: 1);
        game.Hero.MissingHealth = HealthPerPotion + 1;
        game.Step();
        Assert.Equal("Drink 1", game.TextOf("quantity"));

        game.Tap("drink");

        // One point of health is still missing.
        Assert.Equal(1, game.Hero.MissingHealth);
        Assert.Equal("0", game.TextOf("owned"));
    }

    [Fact]
    public void With_full_health_a_press_drinks_nothing_and_starts_no_cooldown()
    {
        game.Stage.AddPotion(owned: 9);
        game.Step();

        // There are potions, so the button looks usable, but it names no quantity.
        Assert.True(LooksUsable);
        Assert.Equal("", game.TextOf("quantity"));

        game.Tap("drink");

        Assert.Equal("9", game.TextOf("owned"));
        Assert.Equal(0, Account.a_iUsePotionCount);
        Assert.False(ShowsCooldown);
    }

    [Fact]
    public void Without_potions_the_button_looks_unusable_and_does_nothing()
    {
        const int missingHealth = 5000;
        game.Stage.AddPotion(owned: 0);
        game.Hero.MissingHealth = missingHealth;
        game.Step();
        Assert.False(LooksUsable);
        Assert.Equal("", game.TextOf("quantity"));

        game.Tap("drink");

        Assert.Equal(missingHealth, game.Hero.MissingHealth);
        Assert.False(ShowsCooldown);
    }

    /// <summary>
    /// Each use is followed by a short cooldown. This stage allows two uses, and two more after each recharge.
    /// </summary>
    [Fact]
    public void After_the_last_allowed_use_potions_recharge_instead_of_the_usual_cooldown()
    {
        const int recharge = 30;
        var potion = game.Stage.AddPotion(owned: 9, allowedUses: 2, rechargeSeconds: recharge);

        AssertSecondsBetweenUses(potion, Cooldown, recharge, Cooldown, recharge);
    }

    /// <summary>This stage allows five uses, but not more than the player has potions at the start.</summary>
    [Fact]
    public void A_player_who_starts_with_two_potions_can_use_them_only_twice_before_they_recharge()
    {
        const int recharge = 30;
        var potion = game.Stage.AddPotion(owned: 2, allowedUses: 5, rechargeSeconds: recharge);

        // More potions during the fight don't change this.
        potion.a_iHavePotion = 9;

        AssertSecondsBetweenUses(potion, Cooldown, recharge);
    }

    [Fact]
    public void Potions_that_never_recharge_cannot_be_used_more_often_than_allowed()
    {
        const float noRecharge = 0;
        const float never = float.PositiveInfinity;
        var potion = game.Stage.AddPotion(owned: 9, allowedUses: 2, rechargeSeconds: noRecharge);

        AssertSecondsBetweenUses(potion, Cooldown, never);
    }

    /// <summary>
    /// Without a limit, the potions never recharge. So this column of the table contains the cooldown after each use: 0
    /// stands for the usual one, and -1 for none at all.
    /// </summary>
    [Theory]
    [InlineData(10, 10)]
    [InlineData(0, Cooldown)]
    [InlineData(-1, 0)]
    public void A_stage_without_a_limit_for_potions_can_have_its_own_cooldown(
        float cooldownInTable,
        float expectedCooldown
    )
    {
        var potion = game.Stage.AddPotion(owned: 9, allowedUses: QuietStage.NoLimit, rechargeSeconds: cooldownInTable);

        AssertSecondsBetweenUses(potion, expectedCooldown, expectedCooldown);
    }

    [Fact]
    public void While_potions_recharge_the_button_looks_unusable_and_shows_the_remaining_time()
    {
        var potion = game.Stage.AddPotion(owned: 9, allowedUses: 1, rechargeSeconds: 20);
        game.Hero.MissingHealth = 1;

        game.Press(DrinkPotion);
        game.Wait(5);

        Assert.False(LooksUsable);

        // The player still owns potions, but this stage allows only one use until they have recharged.
        Assert.Equal("None left", game.TextOf("quantity"));

        // Of the 20 seconds, 15 are left.
        Assert.Equal("15.0", game.TextOf("in_game_potion/seconds"));
        Assert.Equal(15 / 20f, potion.m_vChargeGauge!.Fill, 0.005f);
    }

    [Fact]
    public void If_the_player_changes_the_language_the_potion_button_is_translated()
    {
        game.Stage.AddPotion(owned: 9, allowedUses: 1, rechargeSeconds: 20);
        game.Hero.MissingHealth = 1;
        game.Press(DrinkPotion);
        game.Step();

        // The only allowed use is over, so the potions have to recharge.
        Assert.Equal("None left", game.TextOf("quantity"));

        Localization.Language = "한국어";
        game.Step();

        Assert.Equal("사용 불가", game.TextOf("quantity"));
    }

    [Fact]
    public void Only_a_press_that_drinks_a_potion_causes_a_sound_and_an_effect_on_the_hero()
    {
        game.Stage.AddPotion(owned: 9);
        game.Hero.m_vPotionFX = Assets.Find<SceneObject>("Prefabs/FX/fx_potion");
        var speaker = new RecordingSpeaker();
        Sounds.Output = speaker;

        // The hero has full health, so this press does nothing.
        game.Press(DrinkPotion);
        Assert.Empty(speaker.PlayedSounds);

        // Now the hero needs a potion.
        game.Hero.MissingHealth = 1;
        game.Press(DrinkPotion);
        Assert.Equal("potion", Assert.Single(speaker.PlayedSounds).Name);
        Assert.Contains(ComponentRegistry<ParticleEmitter>.Shown.ToArray(), effect =>
            effect.Owner.Position == game.Hero.Owner.Position
        );
    }

    /// <summary>With less than 35 % of their health, a hero should drink a potion. With 0 %, they are dead.</summary>
    [Theory]
    [InlineData(40, 9, false)]
    [InlineData(30, 9, true)]
    [InlineData(30, 0, false)]
    [InlineData(0, 9, false)]
    public void The_potion_button_is_highlighted_if_a_living_hero_has_little_health_and_owns_potions(
        int percentageOfHealth,
        int ownedPotions,
        bool isHighlighted
    )
    {
        game.Stage.AddPotion(ownedPotions);

        game.Hero.MissingHealth = QuietHero.FullHealth / 100 * (100 - percentageOfHealth);
        game.Step();

        Assert.Equal(isHighlighted, game.Find("in_game_potion/urgent") != null);
    }

    [Fact]
    public void The_potion_hint_is_shown_until_the_player_drinks_for_the_first_time()
    {
        const int withoutCooldown = -1;
        game.Stage.AddPotion(owned: 99, rechargeSeconds: withoutCooldown);
        game.Hero.MissingHealth = MuchHealth;
        game.Step();
        game.Picture("first potion");
        Assert.True(ShowsHint());

        game.Press(DrinkPotion);
        game.Step();
        Assert.False(ShowsHint());

        // The hero needs a potion again, but now the player knows the button.
        game.Hero.MissingHealth = MuchHealth;
        game.Step();
        Assert.False(ShowsHint());

        bool ShowsHint() => game.Find("in_game_potion/lesson") != null;
    }

    [Fact]
    public void A_dead_hero_cannot_drink_potions()
    {
        game.Stage.AddPotion(owned: 9);

        // Without any health, the hero is dead.
        game.Hero.MissingHealth = QuietHero.FullHealth;

        game.Tap("drink");

        Assert.Equal(9, Account.a_iHPPotion);
    }

    [Fact]
    public void A_hero_drinks_potions_automatically_only_after_the_player_has_switched_that_on()
    {
        game.Stage.AddPotion(owned: 99, KQ_StageType.battlefield);
        game.Hero.MissingHealth = MuchHealth;
        game.Step(3);
        Assert.Equal(MuchHealth, game.Hero.MissingHealth);

        // The button says that automatic potions are off. A tap switches them on.
        game.Tap("autoOff");
        game.Step(3);
        Assert.Equal(0, game.Hero.MissingHealth);
    }

    [Fact]
    public void Switching_on_automatic_potions_in_a_battlefield_is_saved_only_for_battlefields()
    {
        // Create the file in which the options are saved.
        KQ_ResMGR.a_inst.SaveLocalConfig(iVersion: 1);
        game.Stage.AddPotion(owned: 99, KQ_StageType.battlefield);
        game.Step();

        game.Tap("autoOff");
        game.WaitFor(() => !game.Client.HasBackgroundWork);

        // For trials ("Suppression"), they are still off.
        var savedOptions = KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath);
        Assert.Equal(1, KQ_JSONCtrl.GetINT(savedOptions, KQ_ResMGR.m_strKeyBattleFieldPotionState));
        Assert.Equal(0, KQ_JSONCtrl.GetINT(savedOptions, KQ_ResMGR.m_strKeySuppressionPotionState));
    }

    [Fact]
    public void Adventures_have_no_automatic_potions()
    {
        // The player has switched them on in both modes that have them.
        KQ_ResMGR.a_inst.a_iSubjugateAutoUsePotionState = 1;
        KQ_ResMGR.a_inst.a_iBattleFieldAutoUsePotionState = 1;

        game.Stage.AddPotion(owned: 99, Adventure);
        game.Hero.MissingHealth = MuchHealth;
        game.Step(3);

        Assert.Equal(MuchHealth, game.Hero.MissingHealth);
        Assert.True(game.IsTextAbsent("text_key_auto_potion_on"));
    }

    [Fact]
    public void In_a_room_the_game_asks_the_room_for_potions_and_changes_nothing_before_the_reply()
    {
        // This number tells the room that a request is about potions, and not about a hit.
        const byte usePotion = 3;

        const int neededPotions = 2;
        const int missingHealth = HealthPerPotion + 1;
        game.Stage.AddPotion(owned: 9, Trial, isShared: true);
        game.Hero.MissingHealth = missingHealth;

        game.Tap("drink");

        var request = Assert.Single(game.Stage.Requests);
        Assert.Equal(usePotion, request.m_btAction);
        Assert.Equal(game.Hero.m_lUnitID, request.m_lTargetID);

        // The fields for the attacker and the damage contain the number of potions and the health that they restore.
        Assert.Equal(neededPotions, request.m_lAttackHost);
        Assert.Equal(neededPotions * HealthPerPotion, request.m_iDamage);

        // Without a reply, the player still has all potions, and the hero is not healed.
        Assert.Equal(missingHealth, game.Hero.MissingHealth);
        Assert.Equal(9, Account.a_iHPPotion);
    }

    [Fact]
    public void Without_a_reply_of_the_room_the_player_can_ask_for_potions_again_after_some_seconds()
    {
        game.Stage.AddPotion(owned: 9, Trial, isShared: true);
        game.Hero.MissingHealth = 1;
        game.Tap("drink");

        // This is too early, so the press sends nothing.
        game.Wait(KQ_PotionCtrl.AnswerSeconds - 1);
        game.Tap("drink");
        Assert.Single(game.Stage.Requests);

        game.Wait(1);
        game.Tap("drink");
        Assert.Equal(2, game.Stage.Requests.Count);
    }

    /// <summary>The service charges reported potions, so the player would pay for these twice.</summary>
    [Fact]
    public void Potions_for_which_the_room_has_charged_the_player_are_not_reported_at_the_end_of_the_run()
    {
        const int neededPotions = 2;
        var potion = game.Stage.AddPotion(owned: 9, Trial, isShared: true);
        game.Hero.MissingHealth = HealthPerPotion + 1;
        game.Tap("drink");

        // The room replies that the hero can have the potions.
        potion.UsingPotionResponse();

        Assert.Equal(9 - neededPotions, Account.a_iHPPotion);
        int reportedPotions = Account.a_iUsePotionCount;
        Assert.Equal(0, reportedPotions);
    }

    private bool LooksUsable => game.Find("in_game_potion/usable") != null;

    private bool ShowsCooldown => game.Find("in_game_potion/seconds") != null;

    /// <summary>Uses a potion, and then checks the seconds until each of the next uses is possible.</summary>
    private void AssertSecondsBetweenUses(KQ_PotionCtrl potion, params float[] expectedSeconds)
    {
        game.Hero.MissingHealth = 1;
        potion.DoUsingPotion();
        Assert.Equal(0, game.Hero.MissingHealth);

        foreach (float expected in expectedSeconds)
            Assert.Equal(expected, MeasureSecondsUntilNextUse(potion), 0.1f);
    }

    /// <summary>Returns infinity if no potion can be used within 40 seconds.</summary>
    private float MeasureSecondsUntilNextUse(KQ_PotionCtrl potion)
    {
        const float step = 0.05f;
        game.Hero.MissingHealth = 1;
        for (float seconds = 0; seconds < 40; seconds += step)
        {
            potion.DoUsingPotion();
            if (game.Hero.MissingHealth == 0)
                return seconds;
            game.Step(1, step);
        }

        return float.PositiveInfinity;
    }
}
