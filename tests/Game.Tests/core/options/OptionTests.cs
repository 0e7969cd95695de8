namespace Orvane.Game.Tests;

public sealed class OptionTests : IDisposable
{
    private readonly ScreenClient client = new();

    public OptionTests()
    {
        TestTables.Load();
        Options.SaveLocalConfig(1);
    }

    private static KQ_ResMGR Options => KQ_ResMGR.a_inst;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Potion_thresholds_and_volumes_are_restored_exactly()
    {
        for (int percent = 0; percent <= 100; percent++)
        {
            (Options.a_SubjugateAutoUsePotion, Options.a_BattleFieldAutoUsePotion) = (percent / 2, 50 - percent / 2);
            Options.a_iGameSoundVolume = percent;
            client.Screen.OptionSettingOpen(KQ_UseOption.GameSetting, null);

            Assert.Equal(
                (percent / 2, 50 - percent / 2),
                (Options.a_SubjugateAutoUsePotion, Options.a_BattleFieldAutoUsePotion)
            );
            Assert.Equal(percent, Options.a_iGameSoundVolume);
            Assert.Equal(
                ($"{percent / 2}%", $"{percent}%"),
                (client.TextOf("subjugation/value"), client.TextOf("volume/value"))
            );
            client.Screen.OnCloseOptionSetting();
            client.Step();
        }
    }

    [Theory]
    [InlineData(25, "more", 30)]
    [InlineData(33, "less", 28)]
    [InlineData(0, "less", 0)]
    [InlineData(48, "more", 50)]
    public void Potion_threshold_buttons_change_by_five_points_and_save_at_once(int before, string button, int after)
    {
        Options.a_BattleFieldAutoUsePotion = before;
        Options.SaveLocalConfig(1);
        Open();
        client.Tap($"battlefield/{button}");

        Assert.Equal($"{after}%", client.TextOf("battlefield/value"));
        Assert.Equal(
            (after, 33),
            (Stored(KQ_ResMGR.m_strKeyBattleAutoUsePotion), Stored(KQ_ResMGR.m_strKeySuppressionAutoPotion))
        );
    }

    [Fact]
    public void A_dragged_potion_threshold_is_rounded_down_to_a_whole_number()
    {
        Open();
        client.Widget("subjugation/slider").Get<Slider>()!.Value = 0.333f;
        Assert.Equal(("16%", 16), (client.TextOf("subjugation/value"), Options.a_SubjugateAutoUsePotion));
    }

    [Fact]
    public void A_dragged_potion_threshold_is_saved_at_the_end_of_the_drag()
    {
        Open();
        client.Drag("subjugation/slider", new Vector2(400, 0));
        Assert.Equal(50, Stored(KQ_ResMGR.m_strKeySuppressionAutoPotion));
    }

    [Fact]
    public void The_volume_buttons_change_the_volume_by_one()
    {
        var popup = Open();
        for (int expected = 99; expected >= -1; expected--)
        {
            popup.GameSoundDecrease();
            Assert.Equal(Math.Max(0, expected), Options.a_iGameSoundVolume);
        }
    }

    [Fact]
    public void A_graphics_quality_takes_effect_only_after_Apply()
    {
        Open();
        client.Tap("quality/more");
        Assert.Equal(("High", 2, true), (client.TextOf("quality/value"), Quality.Level, client.CanTap("apply")));
        Assert.True(client.Hides("text_key_ui_option_saved_hint"));

        client.Tap("quality/less");
        Assert.False(client.CanTap("apply"));
        Assert.True(client.Shows("Applied") && client.Shows("saved automatically"));

        client.Tap("quality/less");
        client.Tap("apply");
        Assert.Equal((1, 1, false), (Quality.Level, Options.a_GraphicQuality, client.CanTap("apply")));
    }

    [Fact]
    public void Every_graphics_quality_has_a_name() =>
        Assert.All(Quality.Names, name =>
            Assert.True(Localization.Has($"text_key_ui_graphicquality_{name.ToLowerInvariant()}"))
        );

    [Fact]
    public void The_fixed_stick_setting_applies_at_once_to_a_running_stage()
    {
        using var game = StageWithOptionsOpen();
        var stick = Scenes.Find<KQ_JoystickCtrl>()!;
        var aboveTheStick = new Vector2(-504, 0);
        foreach (bool isFixed in (bool[])[true, false])
        {
            game.Tap("popup_setting/stick");
            Assert.Equal(isFixed, stick.m_vJoystick!.Active);
            game.Back();
            game.Wait(0.3f);

            game.Feed.TouchDown(aboveTheStick);
            game.Step();
            Assert.Equal(isFixed ? (0, -200) : (-1, 0), (stick.a_iDIR, stick.m_vJoystick.Position.Y));
            game.Feed.TouchUp(aboveTheStick);
            OpenFromStage(game);
        }
    }

    [Theory]
    [InlineData("inSubjugation", "subjugation", "battlefield")]
    [InlineData("onBattlefield", "battlefield", "subjugation")]
    public void The_potion_threshold_of_the_current_mode_applies_at_once_to_a_running_stage(
        string stage,
        string own,
        string other
    )
    {
        using var game = StageWithOptionsOpen(stage, "wound");
        int Percent() => (int)MathF.Round(Scenes.Find<KQ_CharacterCtrl>()!.a_fHPpercentage);
        game.Tap($"{other}/more");
        game.Tap($"{other}/more");
        game.Tap($"{own}/more");
        Assert.Equal(
            ("Potion at 38%", 40, 0),
            (game.TextOf("onLimit"), Percent(), SampleGame.Account.a_iUsePotionCount)
        );

        game.Tap($"{own}/more");
        Assert.Equal(
            ("Potion at 43%", 100, 1),
            (game.TextOf("onLimit"), Percent(), SampleGame.Account.a_iUsePotionCount)
        );
    }

    [Theory]
    [InlineData("game", "volume")]
    [InlineData("general", "accountID")]
    public void The_settings_menu_opens_each_page_without_the_language_tab(string entry, string shown)
    {
        client.Screen.OpenOptionSettingMenu();
        client.Settle();
        client.Tap($"popup_setting_menu/{entry}");
        client.Settle();

        Assert.Equal(1, client.Popups);
        Assert.Equal([shown], new[] { "volume", "accountID", "languageTab" }.Where(name => client.Find(name) != null));
    }

    [Theory]
    [InlineData("iID=2 btKorean=1 btEnglish=1", true)]
    [InlineData("iID=2 btEnglish=1", false)]
    [InlineData("iID=1 btKorean=1 btEnglish=1", false)]
    public void The_settings_menu_offers_languages_only_if_there_is_a_choice(string row, bool offered)
    {
        TestTables.Load((KQ_ChartType.Language, [row]));
        client.Screen.OpenOptionSettingMenu();
        client.Settle();
        Assert.Equal((offered, true), (client.CanTap("language"), client.CanTap("exit")));
    }

    [Fact]
    public void Leaving_the_scene_saves_changes_made_in_open_settings_popups()
    {
        Open();
        client.Tap("music/less");
        client.GoTo("elsewhere");
        Assert.Equal(3, Stored(KQ_ResMGR.m_strKeyBgmVolume));

        client.Screen.OpenLanguageSet();
        client.Settle();
        client.Tap("한국어");
        client.GoTo("menu");
        Assert.Equal("한국어", KQ_JSONCtrl.Get(StoredFile(), KQ_ResMGR.m_strKeyLanguage));
    }

    [Fact]
    public void Only_the_current_language_is_marked_as_selected()
    {
        client.Screen.OpenLanguageSet();
        client.Settle();
        foreach (string language in (string[])["English", "한국어", "한국어", "English"])
        {
            client.Tap(language);
            var items = client.Screen.a_vSettingLanguageCTRL!.Owner.FindAll<KQ_LanguageItemCtrl>();
            Assert.Equal(language, Assert.Single(items, item => item.a_vSelectMark!.Active).a_strItemName);
            Assert.Equal(language, Localization.Language);
        }
    }

    [Fact]
    public void Enter_keeps_the_focus_on_quality_buttons_but_moves_on_from_the_current_language()
    {
        Open();
        client.FocusedControl = client.Widget("quality/less");
        int level = Quality.Level;
        client.Press(Key.Enter);
        client.Wait(0.5f);
        client.Press(Key.Enter);
        client.Wait(0.5f);
        Assert.Equal((level, client.Widget("quality/less")), (Quality.Level, client.FocusedControl));

        client.Screen.OpenLanguageSet();
        client.Settle();
        client.FocusedControl = client.Widget("한국어").FindAbove<Button>()!.Owner;
        client.Press(Key.Enter);
        client.Wait(0.5f);
        Assert.NotEqual("done", client.FocusedControl?.Name);
        client.Press(Key.Enter);
        client.Wait(0.5f);
        Assert.Equal("done", client.FocusedControl?.Name);
    }

    [Theory]
    [InlineData("text_key_ui_ok", false)]
    [InlineData("text_key_ui_cancel", true)]
    public void Turning_off_the_cache_asks_before_deleting_its_pictures(string answer, bool kept)
    {
        var toggle = Open().m_vGeneralCheckup.m_UseCacheToggle!;
        toggle.Value = true;
        Assert.Equal(1, client.Popups);
        Directory.CreateDirectory(Path.Combine(KQ_ResMGR.a_strWebCachePath, "pictures"));

        toggle.Value = false;
        client.Answer("text_key_ui_usecache_delete_check", answer);

        Assert.Equal(
            (kept, kept, kept),
            (Directory.Exists(KQ_ResMGR.a_strWebCachePath), toggle.Value, Options.a_bUseCache)
        );
        Assert.Equal(kept ? 1 : 0, Stored(KQ_ResMGR.m_strKeyUseCache));
    }

    [Fact]
    public void Account_IDs_are_escaped_in_page_addresses_and_masked_in_the_log()
    {
        const string id = "a1b2c3d4&server=9";
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.a_strAccountID = id;
        Options.a_iWorldServerID = 2;
        var popup = Open();
        var link = client.Make("""<object><KQ_UrlCtrl m_vUrlKEYs="https://example.com/{0}/{1}/{2}/{3}" /></object>""");
        popup.CouponRegist(link.Get<KQ_UrlCtrl>());
        Log.Info($"Signed in as {id}");

        int type = (int)KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.a_eAccountType;
        Assert.Equal([$"https://example.com/a1b2c3d4%26server%3D9/{type}/2/2"], client.OpenedPages);
        Assert.DoesNotContain(client.LogLines, line => line.Contains("a1b2c3d4"));
    }

    private static GameClient StageWithOptionsOpen(params string[] tappedFirst)
    {
        var game = new GameClient();
        TestTables.Load();
        game.GoTo("dev_controls");
        Array.ForEach(tappedFirst, game.Tap);
        OpenFromStage(game);
        return game;
    }

    private static void OpenFromStage(GameClient game)
    {
        game.WaitAndTap("options");
        game.Wait(0.3f);
        game.Tap("popup_setting_menu/game");
        game.Wait(0.3f);
    }

    private int Stored(string key) => (int)KQ_JSONCtrl.GetFLOAT(StoredFile(), key);

    private JsonNode StoredFile()
    {
        client.WaitFor(() => !client.Client.HasBackgroundWork);
        return KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath);
    }

    private KQ_SettingCtrl Open()
    {
        client.Screen.OptionSettingOpen(KQ_UseOption.GameSetting, null);
        client.Settle();
        return Scenes.Find<KQ_SettingCtrl>()!;
    }
}
