namespace Orvane.Scenarios;

/// <summary>Tests the options that the character screen opens, and their menus.</summary>
public sealed class OptionScenarios : IDisposable
{
    private const string English = "English";
    private const string Korean = "한국어";

    /// <summary>The controls in the game settings, from top to bottom.</summary>
    private static readonly string[] GameSettings =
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

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Changed_settings_apply_at_once_and_are_kept_after_a_restart()
    {
        var player = scenario.StartGame().SignIn();
        ChangeEverySetting(player);
        AssertSettingsAreChanged(player);
        player.PressEscape();

        // After a restart, they apply even before the player signs in.
        player = scenario.RestartGame(player).WaitForScene(KQ_ResMGR.PatchScene);
        AssertSettingsAreChanged(player);

        Open(player.SignIn(), "game");
        AssertMenuShowsChangedSettings(player);

        // Opening the menu has not changed anything.
        AssertSettingsAreChanged(player);
    }

    [Fact]
    public void Settings_are_also_saved_if_the_game_quits_while_they_are_open()
    {
        var player = scenario.StartGame().SignIn();
        ChangeEverySetting(player);

        // The player quits without closing the settings.
        player = scenario.RestartGame(player).WaitForScene(KQ_ResMGR.PatchScene);

        AssertSettingsAreChanged(player);
    }

    [Fact]
    public void Hiding_helmets_applies_at_once_and_after_a_restart()
    {
        // The character screen shows one hero of each of the three classes.
        var player = scenario.StartGame().SignIn();
        Open(player, "game");
        player.Picture("game");
        Assert.Equal(3, CountHelmets(player));
        player.Tap("helmet");
        player.Step();
        Assert.Equal(0, CountHelmets(player));

        // After a restart, the helmets are still hidden. Show them again.
        player = scenario.RestartGame(player).SignIn();
        Open(player, "game");
        Assert.Equal(0, CountHelmets(player));
        player.Tap("helmet");
        player.Step();
        Assert.Equal(3, CountHelmets(player));
    }

    [Fact]
    public void Switching_the_language_shows_the_same_texts_as_starting_in_it()
    {
        // The character screen has more texts if there is a hero, such as the button "Play".
        var player = scenario.StartGame().SignIn().StartAndReturn("saber");
        player.Wait(0.5f);
        var englishTexts = player.Texts;

        ChooseLanguage(player, Korean);
        var koreanTexts = player.Texts;
        Assert.DoesNotContain("Play", koreanTexts);

        // After a restart, the game starts in Korean, and shows the same texts.
        player = scenario.RestartGame(player).SignIn();
        player.Wait(0.5f);
        Assert.Equal(koreanTexts, player.Texts);

        // Back in English, the texts are those of the first start.
        ChooseLanguage(player, English);
        Assert.Equal(englishTexts, player.Texts);
    }

    [Fact]
    public void Pressing_Enter_twice_in_the_language_list_closes_it_and_keeps_the_language()
    {
        var player = OpenLanguagesByKeys();
        Assert.Equal(English, FocusedText(player));

        // The first press moves the focus from the current language to the done button.
        Press(player, Key.Enter);
        Assert.Same(player.Widget("popup_language_list/done"), player.FocusedControl);

        // The second press closes the list.
        Press(player, Key.Enter);
        Assert.False(player.Shows(English));
        Assert.Equal(English, player.InGame(() => Localization.Language));
    }

    [Fact]
    public void Another_language_can_be_chosen_with_the_arrow_keys_and_Enter()
    {
        var player = OpenLanguagesByKeys();

        // Korean is above English, where the focus begins.
        Press(player, Key.Up);
        Press(player, Key.Enter);
        Assert.Equal(Korean, FocusedText(player));

        // Another Enter moves the focus to the done button.
        Press(player, Key.Enter);
        Assert.Same(player.Widget("popup_language_list/done"), player.FocusedControl);

        // The last one closes the list.
        Press(player, Key.Enter);
        Assert.False(player.Shows(Korean));
        Assert.Equal(Korean, player.InGame(() => Localization.Language));
    }

    [Fact]
    public void Up_and_Down_reach_every_game_setting()
    {
        var player = scenario.StartGame().SignIn();
        player.WaitAndTap("options");
        player.FocusAndPress(player.Widget("popup_setting_menu/game"));
        player.Wait(0.6f);

        AssertFocusMovesThrough(player, GameSettings, Key.Down);

        // The focus stays on the last control, and Up leads all the way back.
        AssertFocusMovesThrough(player, GameSettings.Reverse(), Key.Up);
    }

    [Fact]
    public void The_account_ID_can_be_copied_but_never_appears_in_the_log()
    {
        var player = scenario.StartGame().SignIn();
        string id = player.Account.a_strAccountID;

        Open(player, "general");
        player.Picture("general");
        player.Tap("copy");
        Assert.Equal(id, player.TextOf("accountID"));
        Assert.Equal(id, player.Device.Clipboard.Text);

        // The game sends the ID to these web pages.
        OpenAndCloseWebPage(player, "support", "Customer support");
        OpenAndCloseWebPage(player, "redeem", "Coupons");
        Assert.DoesNotContain(player.LogLines, line => line.Contains(id));
    }

    /// <summary>Players redeem coupons on a web page, and get the goods by mail.</summary>
    [Fact]
    public void The_game_loads_the_mail_when_the_coupon_page_closes()
    {
        var player = scenario.StartGame().SignIn();
        Open(player, "general");
        int oldLoads = scenario.Faults.CountOf(KQ_API.kq_load_mail);

        OpenAndCloseWebPage(player, "redeem", "Coupons");

        player.WaitFor(() => scenario.Faults.CountOf(KQ_API.kq_load_mail) == oldLoads + 1);
    }

    [Fact]
    public void Players_can_sign_out_in_town()
    {
        var player = scenario.StartInTown();
        Open(player, "general");
        player.Picture("general");

        player.Tap("signOut");
        player.AnswerMessageBox("text_key_ui_logout_check", "text_key_ui_ok");

        player.WaitForMessageBox("text_key_ui_login_init");
    }

    [Fact]
    public void Deleting_the_account_requires_a_click_on_Continue_and_returns_to_the_sign_in()
    {
        var player = scenario.StartGame().SignIn().CreateHero("blade");
        Assert.True(HasBlade());
        Open(player, "general");
        player.Tap("leave");
        player.Picture("leave");

        // A deleted account is lost for good, so neither Enter nor Cancel may delete it.
        player.Press(Key.Enter);
        player.Wait(0.3f);
        player.TapButton("text_key_ui_cancel");
        player.WaitAndTap("leave");
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_delete_account));

        player.TapButton("text_key_ui_continue");

        // The player signs in again, and gets a new account without heroes.
        player.WaitForScene(KQ_ResMGR.LoginScene).SignIn();
        Assert.False(HasBlade());

        // The third place on the character screen is for the blade. Its hero has no number if there is none.
        bool HasBlade() => player.Account.GetCharacterDB(btSlot: 2)!.a_lSerialNO != 0;
    }

    /// <summary>Opens the options and then one of their menus.</summary>
    private static void Open(Player player, string menu)
    {
        player.WaitAndTap("options");
        player.WaitAndTap($"popup_setting_menu/{menu}");
        player.Wait(0.3f);
    }

    /// <summary>Presses a button of the general settings that opens a web page, and returns to the settings.</summary>
    private static void OpenAndCloseWebPage(Player player, string button, string title)
    {
        player.WaitAndTap(button);
        player.WaitForText(title);
        player.Picture(button);
        player.WaitAndTap("popup_inapp_webview/done");
        player.WaitFor(() => player.CanTap(button));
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
        var options = player.InGame(() => KQ_ResMGR.a_inst);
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

    /// <summary>
    /// Fails unless the open menu shows the changed values. At first, the quality is medium, the volumes are 100%, 4
    /// and 4, and the boxes are not ticked.
    /// </summary>
    private static void AssertMenuShowsChangedSettings(Player player)
    {
        Assert.Equal("High", player.TextOf("quality/value"));
        Assert.Equal("99%", player.TextOf("volume/value"));
        Assert.Equal("2", player.TextOf("music/value"));
        Assert.Equal("3", player.TextOf("effects/value"));
        Assert.True(player.Widget("helmet").Get<Toggle>()!.Value);
        Assert.True(player.Widget("duels").Get<Toggle>()!.Value);
        Assert.True(player.Widget("stick").Get<Toggle>()!.Value);

        // Heroes drink potions when their health is below these values. Both were 33% before, and a step is 5%.
        Assert.Equal("38%", player.TextOf("subjugation/value"));
        Assert.Equal("28%", player.TextOf("battlefield/value"));
    }

    private static int CountHelmets(Player player) =>
        player.InGame(() =>
            Scenes
                .FindAll<SkinnedMeshRenderer>()
                .Count(renderer => renderer is { IsShown: true, Owner.Name: "part_helmet" })
        );

    private static void ChooseLanguage(Player player, string language)
    {
        Open(player, "language");
        player.Tap(language);
        player.Picture("languages");
        player.PressEscape();
        player.Step();
    }

    private Player OpenLanguagesByKeys()
    {
        var player = scenario.StartGame().SignIn();
        player.WaitAndTap("options");
        player.FocusAndPress(player.Widget("popup_setting_menu/language"));
        player.Wait(0.6f);
        return player;
    }

    private static string? FocusedText(Player player) => player.FocusedControl?.Find<Label>()?.Text;

    /// <summary>Checks that one setting after the other has the focus, and presses the key after each check.</summary>
    private static void AssertFocusMovesThrough(Player player, IEnumerable<string> settings, Key key)
    {
        foreach (string setting in settings)
        {
            Assert.Same(player.Widget($"popup_setting/{setting}"), player.FocusedControl);
            player.Press(key);
            player.Wait(0.2f);
        }
    }

    private static void Press(Player player, Key key)
    {
        player.Press(key);
        player.Wait(0.6f);
    }
}
