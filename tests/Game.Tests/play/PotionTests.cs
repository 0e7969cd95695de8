namespace Orvane.Game.Tests;

public sealed class PotionTests : IDisposable
{
    private const int LifePerPotion = 3000;
    private const float Cooldown = 5;

    private readonly ControlsClient game = new();

    private static KQ_AccountCtrl Account => SampleGame.Account;

    private int Missing
    {
        get => QuietHero.FullLife - game.Hero.a_iHP;
        set => game.Hero.a_iHP = QuietHero.FullLife - value;
    }

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("btType=0 btPotion=0")]
    [InlineData("btType=14 btPotion=5")]
    public void Stages_without_potions_show_no_potion_button(string row) =>
        Assert.False(game.Stage.AddPotion(row, 9).Owner.Active);

    [Theory]
    [InlineData(0, 9, 0, 0)]
    [InlineData(1000, 9, 1, 0)]
    [InlineData(LifePerPotion + 1, 9, 2, 0)]
    [InlineData(LifePerPotion + 1, 1, 1, 1)]
    [InlineData(4 * LifePerPotion, 0, 0, 4 * LifePerPotion)]
    public void Drinking_uses_as_many_potions_as_needed_and_owned(int missing, int owned, int used, int stillMissing)
    {
        var potion = game.Stage.AddPotion("btType=0 btPotion=255", owned);
        Missing = missing;
        game.Step();
        string quantity = used > 0 ? $"Uses {used}" : "";
        Assert.Equal((quantity, owned > 0), (game.TextOf("quantity"), LooksUsable));

        game.Tap("drink");
        Assert.Equal(
            (stillMissing, used, $"{owned - used}"),
            (Missing, Account.a_iUsePotionCount, game.TextOf("owned"))
        );
        Assert.Equal(used > 0, game.Find("in_game_potion/seconds") != null);
    }

    // The waits are the seconds from each use until the next one is possible, or -1 if no further use is possible.
    [Theory]
    [InlineData("btPotion=2 fPotionTime=30", 9, new[] { Cooldown, 30, Cooldown, 30 })]
    [InlineData("btPotion=255 fPotionTime=10", 9, new[] { 10f, 10 })]
    [InlineData("btPotion=255 fPotionTime=0", 9, new[] { Cooldown, Cooldown })]
    [InlineData("btPotion=255 fPotionTime=-1", 9, new[] { 0f, 0 })]
    [InlineData("btPotion=2 fPotionTime=0", 9, new[] { Cooldown, -1 })]
    [InlineData("btPotion=5 fPotionTime=30", 2, new[] { Cooldown, 30 })]
    public void Potions_have_a_cooldown_and_the_last_allowed_one_waits_for_a_recharge(
        string row,
        int owned,
        float[] waits
    )
    {
        const float patience = 40,
            step = 0.05f;
        var potion = game.Stage.AddPotion($"btType=0 {row}", owned);
        potion.a_iHavePotion = 9;
        Missing = 1;
        potion.DoUsingPotion();
        foreach (float wait in waits)
        {
            Missing = 1;
            float waited = 0;
            for (potion.DoUsingPotion(); Missing > 0 && waited < patience; potion.DoUsingPotion(), waited += step)
                game.Step(1, step);
            Assert.Equal(wait < 0 ? patience : wait, waited, 2 * step);
        }
    }

    [Fact]
    public void A_potion_recharge_shows_its_seconds_and_empties_its_gauge()
    {
        var potion = game.Stage.AddPotion("btType=0 btPotion=1 fPotionTime=20", 9);
        Missing = 1;
        game.Press(Key.Q);
        game.Wait(5);
        Assert.Equal(
            ("15.0", "None left", false),
            (game.TextOf("in_game_potion/seconds"), game.TextOf("quantity"), LooksUsable)
        );
        Assert.Equal(0.75f, MathF.Round(potion.m_vChargeGauge!.Fill, 2));

        Localization.Language = "한국어";
        game.Step();
        Assert.Equal("사용 불가", game.TextOf("quantity"));
    }

    [Fact]
    public void Drinking_a_potion_plays_a_sound_and_an_effect_on_the_hero()
    {
        game.Stage.AddPotion("btType=0 btPotion=255", 9);
        game.Hero.m_vPotionFX = Assets.Find<SceneObject>("Prefabs/FX/fx_potion");
        var ears = new Ears();
        Sounds.Output = ears;
        game.Press(Key.Q);
        Assert.Empty(ears.Heard);

        Missing = 1;
        game.Press(Key.Q);
        Assert.Equal("potion", Assert.Single(ears.Heard).Name);
        Assert.Contains(ComponentRegistry<ParticleEmitter>.Shown.ToArray(), emitter =>
            emitter.Owner.Position == game.Hero.Owner.Position
        );
    }

    [Theory]
    [InlineData(0.6f, 9, false)]
    [InlineData(0.7f, 9, true)]
    [InlineData(0.7f, 0, false)]
    [InlineData(1f, 9, false)]
    public void The_potion_button_is_highlighted_when_health_is_low(float missing, int owned, bool pointedOut)
    {
        game.Stage.AddPotion("btType=0 btPotion=255", owned);
        Missing = (int)(missing * QuietHero.FullLife);
        game.Step();
        Assert.Equal(pointedOut, game.Find("in_game_potion/urgent") != null);
    }

    [Fact]
    public void The_potion_hint_is_shown_until_the_player_drinks_for_the_first_time()
    {
        game.Stage.AddPotion("btType=0 btPotion=255 fPotionTime=-1", 99);
        Missing = 70_000;
        game.Step();
        game.Picture("first potion");
        Assert.True(IsShownHow());

        game.Press(Key.Q);
        game.Step();
        Assert.False(IsShownHow());
        Missing = 70_000;
        game.Step();
        Assert.False(IsShownHow());

        bool IsShownHow() => game.Find("in_game_potion/lesson") != null;
    }

    [Fact]
    public void A_dead_hero_cannot_drink_potions()
    {
        game.Stage.AddPotion("btType=0 btPotion=255", 9);
        Missing = QuietHero.FullLife;
        game.Tap("drink");
        Assert.Equal(9, Account.a_iHPPotion);
    }

    [Fact]
    public void Auto_potion_starts_only_when_switched_on_and_is_saved_for_that_mode()
    {
        KQ_ResMGR.a_inst.SaveLocalConfig(1);
        game.Stage.AddPotion("btType=2 btPotion=255", 99);
        Missing = 90_000;
        game.Step(3);
        Assert.Equal(90_000, Missing);

        game.Tap("autoOff");
        game.WaitFor(() => !game.Client.HasBackgroundWork);
        var stored = KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath);
        Assert.Equal(
            (0, 1, 0),
            (
                Missing,
                KQ_JSONCtrl.GetINT(stored, KQ_ResMGR.m_strKeyBattleFieldPotionState),
                KQ_JSONCtrl.GetINT(stored, KQ_ResMGR.m_strKeySuppressionPotionState)
            )
        );
    }

    [Fact]
    public void Campaign_stages_have_no_auto_potion()
    {
        KQ_ResMGR.a_inst.a_iSubjugateAutoUsePotionState = KQ_ResMGR.a_inst.a_iBattleFieldAutoUsePotionState = 1;
        game.Stage.AddPotion("btType=0 btPotion=255", 99);
        Missing = 90_000;
        game.Step(3);
        Assert.Equal((90_000, false), (Missing, game.Shows("Potion at")));
    }

    [Fact]
    public void In_a_room_a_second_potion_waits_for_the_reply_or_its_timeout()
    {
        var potion = game.Stage.AddPotion("btType=1 btPotion=255 btUseNET=1", 9);
        Missing = 4000;
        game.Tap("drink");
        game.Wait(KQ_PotionCtrl.AnswerSeconds - 1);
        game.Tap("drink");
        var request = Assert.Single(game.Stage.Requests);
        Assert.Equal(3, (int)request.m_btAction);
        Assert.Equal(2L, request.m_lAttackHost);
        Assert.Equal(6000, request.m_iDamage);
        Assert.Equal(77L, request.m_lTargetID);
        Assert.Equal((4000, 9), (Missing, Account.a_iHPPotion));

        game.Wait(1);
        game.Tap("drink");
        Assert.Equal(2, game.Stage.Requests.Count);

        // The room has already charged the two potions.
        potion.UsingPotionResponse();
        Assert.Equal((7, 0), (Account.a_iHPPotion, Account.a_iUsePotionCount));
    }

    private bool LooksUsable => game.Find("in_game_potion/usable") != null;
}
