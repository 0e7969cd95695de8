namespace Orvane.Game.Tests;

/// <summary>
/// Tests the settings of the game. Most of them are on a page with sliders, each with the buttons "less" and "more".
/// Two sliders say how low the health must be before the hero drinks a potion, one for each kind of field.
/// </summary>
public sealed class OptionTests : IDisposable
{
    // Languages of this edition of the game.
    private const string KoreanAndEnglish = "iID=2 btKorean=1 btEnglish=1";
    private const string OnlyEnglish = "iID=2 btEnglish=1";

    private const string KoreanAndEnglishOfOtherEdition = "iID=1 btKorean=1 btEnglish=1";

    private readonly ScreenClient client = new();

    public OptionTests()
    {
        TestTables.Load((KQ_ChartType.Language, [KoreanAndEnglish]));
        Options.SaveLocalConfig(iVersion: 1);
    }

    private static KQ_ResMGR Options => KQ_ResMGR.a_inst;

    private static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    public void Dispose() => client.Dispose();

    /// <summary>A slider only stores which part of it is filled, so a percentage could change by rounding.</summary>
    [Fact]
    public void Opening_the_settings_does_not_change_the_volume()
    {
        for (int percent = 0; percent <= 100; percent++)
        {
            Options.a_iGameSoundVolume = percent;

            client.Screen.OptionSettingOpen(KQ_UseOption.GameSetting, vHidden: null);

            Assert.Equal(percent, Options.a_iGameSoundVolume);
            Assert.Equal($"{percent}%", client.TextOf("volume/value"));

            client.Screen.OnCloseOptionSetting();
            client.Step();
        }
    }

    [Fact]
    public void Opening_the_settings_does_not_change_the_potion_thresholds()
    {
        const int HighestThreshold = 50;
        for (int percent = 0; percent <= HighestThreshold; percent++)
        {
            // The other threshold is different, so that the test would notice if they were mixed up.
            int otherPercent = HighestThreshold - percent;
            Options.a_SubjugateAutoUsePotion = percent;
            Options.a_BattleFieldAutoUsePotion = otherPercent;

            client.Screen.OptionSettingOpen(KQ_UseOption.GameSetting, vHidden: null);

            Assert.Equal(percent, Options.a_SubjugateAutoUsePotion);
            Assert.Equal(otherPercent, Options.a_BattleFieldAutoUsePotion);
            Assert.Equal($"{percent}%", client.TextOf("subjugation/value"));

            client.Screen.OnCloseOptionSetting();
            client.Step();
        }
    }

    [Theory]
    [InlineData(25, "more", 30)]
    [InlineData(33, "less", 28)]
    [InlineData(0, "less", 0)]
    [InlineData(48, "more", 50)] // This is the highest threshold.
    public void The_buttons_of_a_potion_threshold_change_it_by_five_points_and_leave_the_other_one_alone(
        int before,
        string button,
        int after
    )
    {
        const int otherThreshold = 33;
        Options.a_SubjugateAutoUsePotion = otherThreshold;
        Options.a_BattleFieldAutoUsePotion = before;
        Options.SaveLocalConfig(iVersion: 1);
        OpenGameSettings();

        client.Tap($"battlefield/{button}");

        Assert.Equal($"{after}%", client.TextOf("battlefield/value"));
        Assert.Equal(after, SavedNumber(KQ_ResMGR.m_strKeyBattleAutoUsePotion));
        Assert.Equal(otherThreshold, SavedNumber(KQ_ResMGR.m_strKeySuppressionAutoPotion));
    }

    [Fact]
    public void A_dragged_potion_threshold_is_rounded_down_to_a_whole_number()
    {
        OpenGameSettings();

        // The slider ends at 50 percent, so a third of it is 16.7 percent.
        client.Widget("subjugation/slider").Get<Slider>()!.Value = 0.333f;

        Assert.Equal("16%", client.TextOf("subjugation/value"));
        Assert.Equal(16, Options.a_SubjugateAutoUsePotion);
    }

    [Fact]
    public void A_dragged_potion_threshold_is_saved_at_the_end_of_the_drag()
    {
        OpenGameSettings();

        // Drag it to its right end, which stands for 50 percent.
        client.Drag("subjugation/slider", new Vector2(400, 0));

        Assert.Equal(50, SavedNumber(KQ_ResMGR.m_strKeySuppressionAutoPotion));
    }

    [Fact]
    public void The_volume_button_lowers_the_volume_by_one_until_it_is_zero()
    {
        var settings = OpenGameSettings();

        // The volume is 100 at first.
        for (int expected = 99; expected >= 0; expected--)
        {
            settings.GameSoundDecrease();
            Assert.Equal(expected, Options.a_iGameSoundVolume);
        }

        settings.GameSoundDecrease();
        Assert.Equal(0, Options.a_iGameSoundVolume);
    }

    [Fact]
    public void A_graphics_quality_takes_effect_only_after_Apply()
    {
        const int Medium = 2;
        const int Low = 1;
        OpenGameSettings();

        client.Tap("quality/less");
        Assert.Equal(Medium, Quality.Level);

        client.Tap("apply");
        Assert.Equal(Low, Quality.Level);
        Assert.Equal(Low, Options.a_GraphicQuality);
    }

    [Fact]
    public void Only_a_new_graphics_quality_can_be_applied()
    {
        OpenGameSettings();

        // The current quality is medium. Select a higher one.
        client.Tap("quality/more");
        Assert.Equal("High", client.TextOf("quality/value"));
        Assert.True(client.CanTap("apply"));

        // Go back to the current one.
        client.Tap("quality/less");
        Assert.False(client.CanTap("apply"));
        Assert.True(client.Shows("Applied"));

        // Select a lower one and apply it. Then that is the current one.
        client.Tap("quality/less");
        client.Tap("apply");
        Assert.False(client.CanTap("apply"));
    }

    [Fact]
    public void The_hint_that_all_settings_are_saved_automatically_is_hidden_while_a_new_quality_must_be_applied()
    {
        OpenGameSettings();

        client.Tap("quality/more");
        Assert.True(client.IsTextAbsent("text_key_ui_option_saved_hint"));

        // Go back to the current quality.
        client.Tap("quality/less");
        Assert.True(client.Shows("saved automatically"));
    }

    [Fact]
    public void Every_graphics_quality_has_a_name() =>
        Assert.All(Quality.Names, name =>
            Assert.True(Localization.Has($"text_key_ui_graphicquality_{name.ToLowerInvariant()}"))
        );

    [Fact]
    public void The_setting_for_a_fixed_stick_applies_at_once_to_a_running_stage()
    {
        const int Up = 0;
        const int NoDirection = -1;
        const float HeightOfFixedStick = -200;
        var finger = new Vector2(-504, -100);
        using var game = OpenSettingsInStage();
        var stick = Scenes.Find<KQ_JoystickCtrl>()!;

        // The first tap turns the setting on. A fixed stick is always visible and stays in its place. So a touch above
        // it moves the hero up.
        game.Tap("popup_setting/stick");
        Assert.True(stick.m_vJoystick!.Active);
        CloseSettings(game);
        AssertTouch(game, stick, finger, HeightOfFixedStick, expectedDirection: Up);

        // The second tap turns the setting off. Now the stick is hidden until it appears under the finger. So the same
        // touch is in the middle of the stick, and does not move the hero.
        OpenSettings(game);
        game.Tap("popup_setting/stick");
        Assert.False(stick.m_vJoystick.Active);
        CloseSettings(game);
        AssertTouch(game, stick, finger, expectedStickHeight: finger.Y, NoDirection);
    }

    /// <summary>The hero drinks a potion as soon as their health is below the threshold for the mode.</summary>
    [Theory]
    [InlineData("inSubjugation", "subjugation", "battlefield")]
    [InlineData("onBattlefield", "battlefield", "subjugation")]
    public void A_new_potion_threshold_applies_at_once_to_a_stage_of_its_mode(
        string stageButton,
        string ownThreshold,
        string otherThreshold
    )
    {
        // The button "wound" lowers the health to 40 percent. Both thresholds are 33 percent, and each tap adds 5.
        using var game = OpenSettingsInStage(stageButton, "wound");

        // Raise the threshold of the other mode above 40 percent. This makes no difference here.
        game.Tap($"{otherThreshold}/more");
        game.Tap($"{otherThreshold}/more");

        // Raise the own threshold, but not above 40 percent.
        game.Tap($"{ownThreshold}/more");
        Assert.Equal("Potion at 38%", game.TextOf("onLimit"));
        AssertHero(healthPercentage: 40, usedPotions: 0);

        // Raise it above 40 percent, so that the hero drinks a potion.
        game.Tap($"{ownThreshold}/more");
        Assert.Equal("Potion at 43%", game.TextOf("onLimit"));
        AssertHero(healthPercentage: 100, usedPotions: 1);
    }

    [Theory]
    [InlineData("game", "volume")]
    [InlineData("general", "accountID")]
    public void Each_entry_of_the_settings_menu_opens_its_own_page(string entry, string partOfPage)
    {
        client.Screen.OpenOptionSettingMenu();
        client.WaitForAnimations();
        client.Tap($"popup_setting_menu/{entry}");
        client.WaitForAnimations();

        // The page has replaced the menu.
        Assert.Equal(1, client.OpenPopupCount);
        string[] partsOfAllPages = ["volume", "accountID", "languageTab"];
        Assert.Equal([partOfPage], partsOfAllPages.Where(name => client.Find(name) != null));
    }

    [Theory]
    [InlineData(KoreanAndEnglish, true)]
    [InlineData(OnlyEnglish, false)]
    [InlineData(KoreanAndEnglishOfOtherEdition, false)]
    public void The_settings_menu_offers_languages_only_if_there_is_a_choice(string languages, bool isOffered)
    {
        TestTables.Load((KQ_ChartType.Language, [languages]));

        client.Screen.OpenOptionSettingMenu();
        client.WaitForAnimations();

        Assert.Equal(isOffered, client.CanTap("language"));

        // The other buttons are there in any case.
        Assert.True(client.CanTap("exit"));
    }

    [Fact]
    public void Changes_are_saved_even_if_the_scene_changes_while_the_settings_are_open()
    {
        const int HighestVolume = 4;
        OpenGameSettings();

        // The music has the highest volume at first.
        client.Tap("music/less");
        client.GoTo("without_menu");

        Assert.Equal(HighestVolume - 1, SavedNumber(KQ_ResMGR.m_strKeyBgmVolume));
    }

    [Fact]
    public void A_new_language_is_saved_even_if_the_scene_changes_while_the_languages_are_open()
    {
        client.Screen.OpenLanguageSet();
        client.WaitForAnimations();

        client.Tap("한국어");
        client.GoTo("without_menu");

        Assert.Equal("한국어", KQ_JSONCtrl.Get(ReadSettingsFile(), KQ_ResMGR.m_strKeyLanguage));
    }

    [Fact]
    public void Only_the_current_language_is_marked_as_selected()
    {
        client.Screen.OpenLanguageSet();
        client.WaitForAnimations();

        // Tapping the current language again changes nothing.
        TapAndCheck("English");
        TapAndCheck("한국어");
        TapAndCheck("한국어");
        TapAndCheck("English");

        void TapAndCheck(string language)
        {
            client.Tap(language);
            Assert.Equal(language, Localization.Language);
            var languages = client.Screen.a_vSettingLanguageCTRL!.Owner.FindAll<KQ_LanguageItemCtrl>();
            var marked = Assert.Single(languages, item => item.a_vSelectMark!.Active);
            Assert.Equal(language, marked.a_strItemName);
        }
    }

    [Fact]
    public void Enter_on_a_button_that_changes_the_graphics_quality_does_not_move_the_focus()
    {
        OpenGameSettings();
        var less = client.Widget("quality/less");
        int qualityBefore = Quality.Level;
        client.FocusedControl = less;

        // The first press makes the button Apply available. But the player may want to press the same button again, so
        // the focus must stay there.
        PressEnter();
        PressEnter();

        Assert.Equal(less, client.FocusedControl);

        // If the focus had moved to Apply, the second press would have changed the quality.
        Assert.Equal(qualityBefore, Quality.Level);
    }

    [Fact]
    public void Enter_selects_a_language_and_moves_on_if_it_is_already_selected()
    {
        client.Screen.OpenLanguageSet();
        client.WaitForAnimations();
        client.FocusedControl = client.Widget("한국어").FindAbove<Button>()!.Owner;

        // The first press selects the language, and the focus stays in the list.
        PressEnter();
        Assert.NotEqual("done", client.FocusedControl?.Name);

        PressEnter();
        Assert.Equal("done", client.FocusedControl?.Name);
    }

    [Fact]
    public void Turning_off_the_cache_deletes_its_pictures()
    {
        var cacheOption = OpenSettingsWithCachedPictures();

        cacheOption.Value = false;
        client.AnswerMessageBox("text_key_ui_usecache_delete_check", "text_key_ui_ok");

        Assert.False(Directory.Exists(KQ_ResMGR.a_strWebCachePath));
        Assert.False(cacheOption.Value);
        Assert.False(Options.a_bUseCache);
        Assert.Equal(0, SavedNumber(KQ_ResMGR.m_strKeyUseCache));
    }

    [Fact]
    public void The_cache_stays_on_if_the_player_does_not_want_to_delete_its_pictures()
    {
        var cacheOption = OpenSettingsWithCachedPictures();

        cacheOption.Value = false;
        client.AnswerMessageBox("text_key_ui_usecache_delete_check", "text_key_ui_cancel");

        Assert.True(Directory.Exists(KQ_ResMGR.a_strWebCachePath));
        Assert.True(cacheOption.Value);
        Assert.True(Options.a_bUseCache);
        Assert.Equal(1, SavedNumber(KQ_ResMGR.m_strKeyUseCache));
    }

    [Fact]
    public void The_address_of_the_coupon_page_contains_the_escaped_id_of_the_account_and_the_server()
    {
        const string EscapedId = "a1b2c3d4%26server%3D9";
        const int Server = 3;
        const int Platform = 2;

        // Without escaping, the page could read another server from this ID.
        Account.a_strAccountID = "a1b2c3d4&server=9";
        Options.a_iWorldServerID = Server;

        // The game replaces these placeholders by the ID of the account, its type, the server and the platform.
        OpenPageForCoupons("https://example.com/{0}/{1}/{2}/{3}");

        int accountType = (int)Account.a_eAccountType;
        Assert.Equal([$"https://example.com/{EscapedId}/{accountType}/{Server}/{Platform}"], client.OpenedPages);
    }

    [Fact]
    public void The_log_contains_the_id_of_the_account_neither_as_it_is_nor_in_an_address()
    {
        Account.a_strAccountID = "a1b2c3d4&server=9";

        Log.Info($"Signed in as {Account.a_strAccountID}");

        // The address of this page contains the id, and the game logs the pages that it opens.
        OpenPageForCoupons("https://example.com/{0}");

        Assert.DoesNotContain(client.LogLines, line => line.Contains("a1b2c3d4"));
    }

    /// <summary>Opens a stage, taps some of its buttons, and opens the settings of the game there.</summary>
    private static GameClient OpenSettingsInStage(params string[] buttons)
    {
        var game = new GameClient();
        TestTables.Load();
        game.GoTo("dev_controls");
        foreach (string button in buttons)
            game.Tap(button);
        OpenSettings(game);
        return game;
    }

    private static void OpenSettings(GameClient game)
    {
        game.WaitAndTap("options");
        game.Wait(0.3f);
        game.Tap("popup_setting_menu/game");
        game.Wait(0.3f);
    }

    private static void CloseSettings(GameClient game)
    {
        game.PressEscape();
        game.Wait(0.3f);
    }

    /// <summary>Touches the screen, and checks where the stick is then and how it moves the hero.</summary>
    private static void AssertTouch(
        GameClient game,
        KQ_JoystickCtrl stick,
        Vector2 finger,
        float expectedStickHeight,
        int expectedDirection
    )
    {
        game.InputQueue.TouchDown(finger);
        game.Step();
        Assert.Equal(expectedStickHeight, stick.m_vJoystick!.Position.Y);
        Assert.Equal(expectedDirection, stick.a_iDIR);
        game.InputQueue.TouchUp(finger);
    }

    private static void AssertHero(float healthPercentage, int usedPotions)
    {
        Assert.Equal(healthPercentage, Scenes.Find<KQ_CharacterCtrl>()!.a_fHPpercentage, 0.5f);
        Assert.Equal(usedPotions, SampleGame.Account.a_iUsePotionCount);
    }

    private KQ_SettingCtrl OpenGameSettings()
    {
        client.Screen.OptionSettingOpen(KQ_UseOption.GameSetting, vHidden: null);
        client.WaitForAnimations();
        return Scenes.Find<KQ_SettingCtrl>()!;
    }

    /// <summary>Opens the settings with the cache switched on, and returns the option for it.</summary>
    private Toggle OpenSettingsWithCachedPictures()
    {
        var cacheOption = OpenGameSettings().m_vGeneralCheckup.m_UseCacheToggle!;
        cacheOption.Value = true;

        // Switching it on asks nothing, so only the settings are open.
        Assert.Equal(1, client.OpenPopupCount);
        Directory.CreateDirectory(Path.Combine(KQ_ResMGR.a_strWebCachePath, "pictures"));
        return cacheOption;
    }

    private void OpenPageForCoupons(string address)
    {
        var link = client.CreateFromLayout($"""<object><KQ_UrlCtrl m_vUrlKEYs="{address}" /></object>""");
        OpenGameSettings().CouponRegist(link.Get<KQ_UrlCtrl>());
    }

    private void PressEnter()
    {
        client.Press(Key.Enter);
        client.Wait(0.5f);
    }

    private int SavedNumber(string name) => (int)KQ_JSONCtrl.GetFLOAT(ReadSettingsFile(), name);

    private JsonNode ReadSettingsFile()
    {
        client.WaitFor(() => !client.Client.HasBackgroundWork);
        return KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath);
    }
}
