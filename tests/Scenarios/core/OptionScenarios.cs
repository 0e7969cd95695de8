namespace Orvane.Scenarios;

/// <summary>Tests the options that the character screen opens, and their menus.</summary>
public sealed class OptionScenarios : IDisposable
{
    private const string English = "English";
    private const string Korean = "한국어";

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Every_setting_applies_at_once_and_after_a_restart()
    {
        // Change each setting by a step or two.
        var player = scenario.Start().SignIn();
        ChangeEverySetting(player);
        AssertSettingsAreChanged(player);
        player.Back();

        // The settings apply even before the player signs in.
        player = scenario.Restart(player).RunTo(KQ_ResMGR.PatchScene);
        AssertSettingsAreChanged(player);

        // The menu shows the changed settings. The volume, for example, was 100% before.
        Open(player.SignIn(), "game");
        Assert.Equal("High", player.TextOf("quality/value"));
        Assert.Equal("99%", player.TextOf("volume/value"));
        Assert.Equal("2", player.TextOf("music/value"));
        Assert.Equal("3", player.TextOf("effects/value"));
        Assert.Equal("38%", player.TextOf("subjugation/value"));
        Assert.Equal("28%", player.TextOf("battlefield/value"));
        Assert.True(player.Widget("helmet").Get<Toggle>()!.Value);
        Assert.True(player.Widget("duels").Get<Toggle>()!.Value);
        Assert.True(player.Widget("stick").Get<Toggle>()!.Value);
        AssertSettingsAreChanged(player);
    }

    [Fact]
    public void Settings_are_also_saved_if_the_game_quits_while_they_are_open()
    {
        var player = scenario.Start().SignIn();
        ChangeEverySetting(player);

        // The player quits without closing the settings.
        player = scenario.Restart(player).RunTo(KQ_ResMGR.PatchScene);

        AssertSettingsAreChanged(player);
    }

    [Fact]
    public void Hiding_helmets_applies_at_once_and_after_a_restart()
    {
        // The character screen shows one hero of each of the three classes.
        var player = scenario.Start().SignIn();
        Open(player, "game");
        player.Picture("game");
        Assert.Equal(3, CountHelmets(player));
        player.Tap("helmet");
        player.Step();
        Assert.Equal(0, CountHelmets(player));

        // After a restart, the helmets are still hidden. Show them again.
        player = scenario.Restart(player).SignIn();
        Open(player, "game");
        Assert.Equal(0, CountHelmets(player));
        player.Tap("helmet");
        player.Step();
        Assert.Equal(3, CountHelmets(player));
    }

    [Fact]
    public void Switching_the_language_shows_the_same_texts_as_starting_in_it()
    {
        var player = scenario.Start().SignIn().StartAndReturn("saber");
        player.Wait(0.5f);
        var englishTexts = player.Texts;
        ChooseLanguage(player, Korean);
        var koreanTexts = player.Texts;
        Assert.DoesNotContain("Play", koreanTexts);

        // The game starts in Korean now.
        player = scenario.Restart(player).SignIn();
        player.Wait(0.5f);
        Assert.Equal(koreanTexts, player.Texts);
        ChooseLanguage(player, English);
        Assert.Equal(englishTexts, player.Texts);
    }

    [Fact]
    public void Enter_on_the_current_language_moves_the_focus_to_the_done_button()
    {
        var player = OpenLanguagesByKeys();
        Assert.Equal(English, FocusedText(player));

        // The first press accepts the language, and the second one closes the list.
        Press(player, Key.Enter);
        Assert.Same(player.Widget("popup_language_list/done"), player.FocusedControl);

        Press(player, Key.Enter);
        Assert.Equal(English, player.Ask(() => Localization.Language));
        Assert.False(player.Shows(English));
    }

    [Fact]
    public void Arrows_and_Enter_choose_another_language()
    {
        var player = OpenLanguagesByKeys();

        Press(player, Key.Up);
        Press(player, Key.Enter);
        Assert.Equal(Korean, FocusedText(player));

        // Press Enter again to leave the list, and then to close it.
        Press(player, Key.Enter);
        Assert.Same(player.Widget("popup_language_list/done"), player.FocusedControl);
        Press(player, Key.Enter);
        Assert.Equal(Korean, player.Ask(() => Localization.Language));
        Assert.False(player.Shows(Korean));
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

        // The focus stays on the last control, and Up leads all the way back.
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
        Assert.Equal(id, player.TextOf("accountID"));
        Assert.Equal(id, player.Device.Clipboard.Text);

        int mailLoadsBefore = scenario.Faults.CountOf(KQ_API.kq_load_mail);
        OpenWebPage("support", "Customer support");
        OpenWebPage("redeem", "Coupons");

        // Coupons are paid by mail, so the game loads it again after their page.
        player.WaitFor(() =>
            scenario.Faults.CountOf(KQ_API.kq_load_mail) == mailLoadsBefore + 1 && player.CanTap("copy")
        );
        Assert.DoesNotContain(player.LogLines, line => line.Contains(id));

        void OpenWebPage(string button, string title)
        {
            player.WaitAndTap(button);
            player.WaitForText(title);
            player.Picture(button);
            player.WaitAndTap("popup_inapp_webview/done");
        }
    }

    [Fact]
    public void Deleting_the_account_requires_a_click_on_Continue_and_returns_to_sign_in()
    {
        var player = scenario.Start().SignIn().CreateHero("blade");
        Open(player, "general");
        player.Tap("leave");
        player.Picture("leave");

        // Enter must not delete the account. The question stays open until the player clicks a button.
        player.Press(Key.Enter);
        player.Wait(0.3f);
        player.TapButton("text_key_ui_cancel");
        player.WaitAndTap("leave");
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_delete_account));

        player.TapButton("text_key_ui_continue");
        player.RunTo(KQ_ResMGR.LoginScene).SignIn();

        // The deleted account had the blade in the third place. The new account has no hero there.
        Assert.Equal(0, player.Account.GetCharacterDB(btSlot: 2)!.a_lSerialNO);
    }

    /// <summary>Opens the options and then one of their menus.</summary>
    private static void Open(Player player, string menu)
    {
        player.WaitAndTap("options");
        player.WaitAndTap($"popup_setting_menu/{menu}");
        player.Wait(0.3f);
    }

    /// <summary>Opens the game settings, and changes each by one or two steps.</summary>
    private static void ChangeEverySetting(Player player)
    {
        Open(player, "game");
        string[] buttons =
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
        foreach (string button in buttons)
            player.WaitAndTap(button);
    }

    /// <summary>Fails unless everything is as <see cref="ChangeEverySetting"/> has left it.</summary>
    private static void AssertSettingsAreChanged(Player player)
    {
        var options = player.Ask(() => KQ_ResMGR.a_inst);
        Assert.Equal(3, Quality.Level);
        Assert.Equal(0.99f, Sounds.MasterVolume, 0.001f);

        // Music and effects have four steps.
        Assert.Equal(2 / 4f, Sounds.MusicVolume);
        Assert.Equal(3 / 4f, Sounds.EffectVolume);

        Assert.Equal(38, options.a_SubjugateAutoUsePotion);
        Assert.Equal(28, options.a_BattleFieldAutoUsePotion);
        Assert.Equal(1, options.a_HelmetHide);
        Assert.True(options.a_bRealtimeDuelInvite);
        Assert.True(options.a_ControllerFixed);
        Assert.False(player.Device.KeepScreenAwake);
    }

    private static int CountHelmets(Player player) =>
        player.Ask(() =>
            Scenes
                .FindAll<SkinnedMeshRenderer>()
                .Count(renderer => renderer is { IsShown: true, Owner.Name: "part_helmet" })
        );

    private static void ChooseLanguage(Player player, string language)
    {
        Open(player, "language");
        player.Tap(language);
        player.Picture("languages");
        player.Back();
        player.Step();
    }

    private Player OpenLanguagesByKeys()
    {
        var player = scenario.Start().SignIn();
        player.WaitAndTap("options");
        player.PressByKeys(player.Widget("popup_setting_menu/language"));
        player.Wait(0.6f);
        return player;
    }

    private static string? FocusedText(Player player) => player.FocusedControl?.Find<Label>()?.Text;

    private static void Press(Player player, Key key)
    {
        player.Press(key);
        player.Wait(0.6f);
    }
}
