namespace Orvane.Scenarios;

public sealed class OptionScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Every_setting_applies_at_once_and_after_a_restart(bool closeFirst)
    {
        var player = scenario.Start().SignIn();
        Open(player, "game");
        string[] taps =
        [
            "quality/more",
            "apply",
            "volume/less",
            "music/less",
            "music/less",
            "effects/less",
            "subjugation/more",
            "battlefield/less",
            "helmet",
            "duels",
            "stick",
            "generalTab",
            "screenOff",
        ];
        foreach (string tap in taps)
            player.WaitAndTap(tap);

        AssertChanged(player);
        if (closeFirst)
            player.Back();
        player = scenario.Restart(player).RunTo(KQ_ResMGR.PatchScene);
        AssertChanged(player);

        Open(player.SignIn(), "game");
        string[] sliders = ["quality", "volume", "music", "effects", "subjugation", "battlefield"];
        Assert.Equal(
            ["High", "99%", "2", "3", "38%", "28%"],
            sliders.Select(slider => player.TextOf($"{slider}/value"))
        );
        Assert.All(["helmet", "duels", "stick"], (string toggle) =>
            Assert.True(player.Widget(toggle).Get<Toggle>()!.Value)
        );
        AssertChanged(player);
    }

    [Fact]
    public void Hiding_helmets_applies_at_once_and_after_a_restart()
    {
        static int Helmets(Player player) =>
            player.Ask(() =>
                Scenes
                    .FindAll<SkinnedMeshRenderer>()
                    .Count(renderer => renderer is { IsShown: true, Owner.Name: "part_helmet" })
            );

        var player = scenario.Start().SignIn();
        Open(player, "game");
        player.Picture("game");
        Assert.Equal(3, Helmets(player));
        player.Tap("helmet");
        player.Step();
        Assert.Equal(0, Helmets(player));

        player = scenario.Restart(player).SignIn();
        Open(player, "game");
        Assert.Equal(0, Helmets(player));
        player.Tap("helmet");
        player.Step();
        Assert.Equal(3, Helmets(player));
    }

    [Fact]
    public void Switching_the_language_shows_the_same_texts_as_starting_in_it()
    {
        var player = scenario.Start().SignIn().StartAndReturn("saber");
        player.Wait(0.5f);
        var english = player.Texts;
        Choose(player, "한국어");
        var switched = player.Texts;
        Assert.DoesNotContain("Play", switched);

        player = scenario.Restart(player).SignIn();
        player.Wait(0.5f);
        Assert.Equal(switched, player.Texts);
        Choose(player, "English");
        Assert.Equal(english, player.Texts);
    }

    [Theory]
    [InlineData("English")]
    [InlineData("한국어", Key.Up, Key.Enter)]
    public void Keyboard_focus_starts_on_the_current_language_and_moves_to_the_done_button(
        string chosen,
        params Key[] way
    )
    {
        var player = scenario.Start().SignIn();
        player.WaitAndTap("options");
        player.PressByKeys(player.Widget("popup_setting_menu/language"));
        player.Wait(0.6f);
        Assert.Equal("English", player.FocusedControl?.Find<Label>()?.Text);
        Press(player, way);
        Assert.Equal(chosen, player.FocusedControl?.Find<Label>()?.Text);
        Press(player, Key.Enter);
        Assert.Same(player.Widget("popup_language_list/done"), player.FocusedControl);
        Press(player, Key.Enter);
        Assert.Equal((chosen, false), (player.Ask(() => Localization.Language), player.Shows(chosen)));
    }

    [Fact]
    public void Up_and_Down_reach_every_game_setting()
    {
        var player = scenario.Start().SignIn();
        player.WaitAndTap("options");
        player.PressByKeys(player.Widget("popup_setting_menu/game"));
        player.Wait(0.6f);

        string[] settings =
        [
            "quality/slider",
            "volume/slider",
            "music/slider",
            "effects/slider",
            "subjugation/slider",
            "battlefield/slider",
            "helmet",
            "duels",
            "stick",
            "done",
        ];
        foreach (string setting in settings)
        {
            Assert.Same(player.Widget($"popup_setting/{setting}"), player.FocusedControl);
            player.Press(Key.Down);
            player.Wait(0.2f);
        }

        foreach (string setting in settings.Reverse())
        {
            Assert.Same(player.Widget($"popup_setting/{setting}"), player.FocusedControl);
            player.Press(Key.Up);
            player.Wait(0.2f);
        }
    }

    [Fact]
    public void The_account_ID_can_be_copied_and_used_on_web_pages_but_is_never_logged()
    {
        var player = scenario.Start().SignIn();
        string id = player.Account.a_strAccountID;
        Open(player, "general");
        player.Picture("general");
        player.Tap("copy");
        Assert.Equal((id, id), (player.TextOf("accountID"), player.Device.Clipboard.Text));

        int loads = scenario.Faults.CountOf(KQ_API.kq_load_mail);
        foreach (var (page, name) in new[] { ("support", "Customer support"), ("redeem", "Coupons") })
        {
            player.WaitAndTap(page);
            player.WaitForText(name);
            player.Picture(page);
            player.WaitAndTap("popup_inapp_webview/done");
        }

        player.WaitFor(() => scenario.Faults.CountOf(KQ_API.kq_load_mail) == loads + 1 && player.CanTap("copy"));
        Assert.DoesNotContain(player.LogLines, line => line.Contains(id));
    }

    [Fact]
    public void Deleting_the_account_requires_a_click_on_Continue_and_returns_to_sign_in()
    {
        var player = scenario.Start().SignIn().CreateHero("blade");
        Open(player, "general");
        player.Tap("leave");
        player.Picture("leave");
        player.Press(Key.Enter);
        player.Wait(0.3f);
        player.TapButton("text_key_ui_cancel");
        player.WaitAndTap("leave");
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_delete_account));

        player.TapButton("text_key_ui_continue");
        player.RunTo(KQ_ResMGR.LoginScene).SignIn();
        Assert.Equal(0, player.Account.GetCharacterDB(2)!.a_lSerialNO);
    }

    private static void Open(Player player, string entry)
    {
        player.WaitAndTap("options");
        player.WaitAndTap($"popup_setting_menu/{entry}");
        player.Wait(0.3f);
    }

    private static void Press(Player player, params Key[] keys)
    {
        foreach (var key in keys)
        {
            player.Press(key);
            player.Wait(0.6f);
        }
    }

    private static void Choose(Player player, string language)
    {
        Open(player, "language");
        player.Tap(language);
        player.Picture("languages");
        player.Back();
        player.Step();
    }

    private static void AssertChanged(Player player)
    {
        var options = player.Ask(() => KQ_ResMGR.a_inst);
        Assert.Equal(3, Quality.Level);
        Assert.Equal(0.5f, Sounds.MusicVolume);
        Assert.Equal(0.75f, Sounds.EffectVolume);
        Assert.False(player.Device.KeepScreenAwake);
        Assert.Equal(0.99f, Sounds.MasterVolume, 0.001f);
        Assert.Equal((38, 28), (options.a_SubjugateAutoUsePotion, options.a_BattleFieldAutoUsePotion));
        Assert.Equal((1, true, true), (options.a_HelmetHide, options.a_bRealtimeDuelInvite, options.a_ControllerFixed));
    }
}
