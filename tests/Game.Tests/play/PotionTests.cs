using static Orvane.Game.Tests.Controls;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the potion button of a stage. One press drinks as many potions as the hero needs for full health.
/// </summary>
public sealed class PotionTests : IDisposable
{
    private const int HealthPerPotion = 3000;
    private const int Cooldown = 5;

    private readonly ControlsClient game = new();

    private static KQ_AccountCtrl Account => SampleGame.Account;

    public void Dispose() => game.Dispose();

    /// <summary>The first place is an adventure that allows no potions. The second one is no stage.</summary>
    [Theory]
    [InlineData(KQ_StageType.mission, 0)]
    [InlineData(KQ_StageType.count, 5)]
    public void Stages_without_potions_and_other_places_show_no_potion_button(KQ_StageType type, byte allowedUses)
    {
        var potion = game.Stage.AddPotion(owned: 9, type, allowedUses);

        Assert.False(potion.Owner.Active);
    }

    /// <summary>A potion restores 3000 health. If one more point is missing, the hero needs a second one.</summary>
    [Theory]
    [InlineData(1000, 1)]
    [InlineData(HealthPerPotion + 1, 2)]
    public void One_press_drinks_as_many_potions_as_the_hero_needs(int missingHealth, int neededPotions)
    {
        game.Stage.AddPotion(owned: 9);
        game.Hero.MissingHealth = missingHealth;
        game.Step();
        Assert.Equal($"Drinks {neededPotions}", game.TextOf("quantity"));
        Assert.True(LooksUsable);

        game.Tap("drink");

        Assert.Equal(0, game.Hero.MissingHealth);
        Assert.Equal(neededPotions, Account.a_iUsePotionCount);
        Assert.Equal($"{9 - neededPotions}", game.TextOf("owned"));

        // The button shows the seconds of its cooldown.
        Assert.NotNull(game.Find("in_game_potion/seconds"));
    }

    [Fact]
    public void A_player_with_too_few_potions_drinks_all_of_them()
    {
        // The hero needs two potions, but has only one.
        game.Stage.AddPotion(owned: 1);
        game.Hero.MissingHealth = HealthPerPotion + 1;
        game.Step();
        Assert.Equal("Drinks 1", game.TextOf("quantity"));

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
        Assert.Equal("", game.TextOf("quantity"));
        Assert.True(LooksUsable);

        game.Tap("drink");

        Assert.Equal(0, Account.a_iUsePotionCount);
        Assert.Equal("9", game.TextOf("owned"));

        // The button would show the seconds of a cooldown.
        Assert.Null(game.Find("in_game_potion/seconds"));
    }

    [Fact]
    public void Without_potions_the_button_looks_unusable_and_does_nothing()
    {
        game.Stage.AddPotion(owned: 0);
        game.Hero.MissingHealth = 5000;
        game.Step();
        Assert.Equal("", game.TextOf("quantity"));
        Assert.False(LooksUsable);

        game.Tap("drink");

        Assert.Equal(5000, game.Hero.MissingHealth);

        // No cooldown has started.
        Assert.Null(game.Find("in_game_potion/seconds"));
    }

    [Fact]
    public void Potions_have_a_cooldown_and_recharge_after_the_last_allowed_use()
    {
        var potion = game.Stage.AddPotion(owned: 9, allowedUses: 2, rechargeSeconds: 30);

        // After the second use, the potions recharge for 30 seconds. Then two uses are possible again.
        AssertWaitsBetweenUses(potion, Cooldown, 30, Cooldown, 30);
    }

    [Fact]
    public void A_player_with_fewer_potions_than_allowed_uses_has_to_recharge_after_the_last_potion()
    {
        var potion = game.Stage.AddPotion(owned: 2, allowedUses: 5, rechargeSeconds: 30);

        // The player gets more potions during the fight.
        potion.a_iHavePotion = 9;

        // The player had two potions at first, so the second use was the last one.
        AssertWaitsBetweenUses(potion, Cooldown, 30);
    }

    [Fact]
    public void Potions_that_never_recharge_cannot_be_used_more_often_than_allowed()
    {
        var potion = game.Stage.AddPotion(owned: 9, allowedUses: 2, rechargeSeconds: 0);

        // After the second use, the player can wait as long as they like.
        AssertWaitsBetweenUses(potion, Cooldown, float.PositiveInfinity);
    }

    /// <summary>With a time of 0, the usual cooldown counts. With -1, there is no wait at all.</summary>
    [Theory]
    [InlineData(10, 10)]
    [InlineData(0, Cooldown)]
    [InlineData(-1, 0)]
    public void Without_a_limit_the_recharge_time_replaces_the_cooldown(float rechargeSeconds, float expectedWait)
    {
        var potion = game.Stage.AddPotion(owned: 9, rechargeSeconds: rechargeSeconds);

        AssertWaitsBetweenUses(potion, expectedWait, expectedWait);
    }

    [Fact]
    public void A_potion_recharge_shows_its_seconds_and_empties_its_gauge()
    {
        var potion = game.Stage.AddPotion(owned: 9, allowedUses: 1, rechargeSeconds: 20);
        game.Hero.MissingHealth = 1;

        game.Press(DrinkPotion);
        game.Wait(5);

        // Of the 20 seconds, 15 are left.
        Assert.Equal("15.0", game.TextOf("in_game_potion/seconds"));
        Assert.Equal(15 / 20f, potion.m_vChargeGauge!.Fill, 0.005f);
        Assert.Equal("None left", game.TextOf("quantity"));
        Assert.False(LooksUsable);

        // If the player changes the language, the text follows.
        Localization.Language = "한국어";
        game.Step();
        Assert.Equal("사용 불가", game.TextOf("quantity"));
    }

    [Fact]
    public void Drinking_a_potion_plays_a_sound_and_an_effect_on_the_hero()
    {
        game.Stage.AddPotion(owned: 9);
        game.Hero.m_vPotionFX = Assets.Find<SceneObject>("Prefabs/FX/fx_potion");
        var speaker = new Ears();
        Sounds.Output = speaker;

        // With full health, the hero drinks nothing.
        game.Press(DrinkPotion);
        Assert.Empty(speaker.Heard);

        // Now the hero needs a potion.
        game.Hero.MissingHealth = 1;
        game.Press(DrinkPotion);
        Assert.Equal("potion", Assert.Single(speaker.Heard).Name);
        var placesOfEffects = ComponentRegistry<ParticleEmitter>
            .Shown.ToArray()
            .Select(effect => effect.Owner.Position);
        Assert.Contains(game.Hero.Owner.Position, placesOfEffects);
    }

    /// <summary>The limit is 35 % of the full health. If all health is missing, the hero is dead.</summary>
    [Theory]
    [InlineData(60, 9, false)]
    [InlineData(70, 9, true)]
    [InlineData(70, 0, false)]
    [InlineData(100, 9, false)]
    public void The_potion_button_is_highlighted_if_a_living_hero_has_little_health_and_potions(
        int percentOfHealthMissing,
        int ownedPotions,
        bool isHighlighted
    )
    {
        game.Stage.AddPotion(ownedPotions);

        game.Hero.MissingHealth = QuietHero.FullHealth / 100 * percentOfHealthMissing;
        game.Step();

        Assert.Equal(isHighlighted, game.Find("in_game_potion/urgent") != null);
    }

    [Fact]
    public void The_potion_hint_is_shown_until_the_player_drinks_for_the_first_time()
    {
        // These potions have no cooldown.
        game.Stage.AddPotion(owned: 99, rechargeSeconds: -1);
        game.Hero.MissingHealth = 70_000;
        game.Step();
        game.Picture("first potion");
        Assert.NotNull(game.Find("in_game_potion/lesson"));

        game.Press(DrinkPotion);
        game.Step();
        Assert.Null(game.Find("in_game_potion/lesson"));

        // The hero needs a potion again, but now the player knows the button.
        game.Hero.MissingHealth = 70_000;
        game.Step();
        Assert.Null(game.Find("in_game_potion/lesson"));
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
    public void Automatic_potions_start_only_when_switched_on_and_are_saved_for_that_mode()
    {
        // Create the file in which the options are saved.
        KQ_ResMGR.a_inst.SaveLocalConfig(iVersion: 1);

        game.Stage.AddPotion(owned: 99, KQ_StageType.battlefield);
        game.Hero.MissingHealth = 90_000;
        game.Step(3);
        Assert.Equal(90_000, game.Hero.MissingHealth);

        // The button says that automatic potions are off. A tap switches them on.
        game.Tap("autoOff");
        game.WaitFor(() => !game.Client.HasBackgroundWork);

        Assert.Equal(0, game.Hero.MissingHealth);

        // The battlefield has its own option. The one for trials is still off.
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

        game.Stage.AddPotion(owned: 99, KQ_StageType.mission);
        game.Hero.MissingHealth = 90_000;
        game.Step(3);

        Assert.Equal(90_000, game.Hero.MissingHealth);
        Assert.True(game.Hides("text_key_auto_potion_on"));
    }

    [Fact]
    public void In_a_room_a_second_potion_waits_for_the_reply_or_its_timeout()
    {
        var potion = game.Stage.AddPotion(owned: 9, KQ_StageType.subjugate, isShared: true);
        game.Hero.MissingHealth = HealthPerPotion + 1000;

        // The second press comes before the timeout, so it sends nothing.
        game.Tap("drink");
        game.Wait(KQ_PotionCtrl.AnswerSeconds - 1);
        game.Tap("drink");
        var request = Assert.Single(game.Stage.Requests);
        const byte usePotion = 3;
        Assert.Equal(usePotion, request.m_btAction);
        Assert.Equal(game.Hero.m_lUnitID, request.m_lTargetID);
        Assert.Equal(2 * HealthPerPotion, request.m_iDamage);

        // This field contains the number of potions.
        Assert.Equal(2, request.m_lAttackHost);

        // Nothing changes before the reply.
        Assert.Equal(HealthPerPotion + 1000, game.Hero.MissingHealth);
        Assert.Equal(9, Account.a_iHPPotion);

        // Now the timeout has passed, so the next press sends a request again.
        game.Wait(1);
        game.Tap("drink");
        Assert.Equal(2, game.Stage.Requests.Count);

        // The room has already charged the two potions, so the client must not report them again.
        potion.UsingPotionResponse();
        Assert.Equal(9 - 2, Account.a_iHPPotion);
        Assert.Equal(0, Account.a_iUsePotionCount);
    }

    private bool LooksUsable => game.Find("in_game_potion/usable") != null;

    /// <summary>Uses a potion, and then checks the seconds until each of the next uses is possible.</summary>
    private void AssertWaitsBetweenUses(KQ_PotionCtrl potion, params float[] expectedSeconds)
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
