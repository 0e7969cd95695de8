using System.Reflection;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the settings file of the device. It also keeps who has signed in last, and which version of the content is
/// installed ("Bundle Version").
/// </summary>
public sealed class ConfigTests : IDisposable
{
    // The version of the installed content is always saved together with the settings. Most tests do not need it.
    private const int AnyVersion = 93;

    // The version if no content is installed.
    private const int NoContent = 0;

    // Public properties that look like options, but are only valid until the game closes.
    private static readonly string[] UnsavedProperties =
    [
        "a_fWarmingUP",
        "a_bPlayMovie",
        "a_bOFFLINE",
        "a_bIsLowDevice",
        "m_bCafeOpenCheck",
        "a_iCurrentStageID",
        "a_eMoveToNPC",
        "a_bArenaPremiumStart",
        "a_bKickState",
        "a_iMyGuildCoreTime",
        "a_eMercenaryType",
        "a_eMercenaryInfoType",
        "a_bTitleSET",
        "a_lMercenaryHost",
        "a_bSubjugateMercenaryReward",
        "a_bMainGame",
    ];

    private readonly TempFolder folder = new();
    private GameClient game;

    public ConfigTests() => game = new GameClient(folder.Path);

    private static KQ_ResMGR Resources => KQ_ResMGR.a_inst;

    private static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    private IEnumerable<double> HoursUntilReminders =>
        game.Reminders.Values.Select(reminder => reminder.Delay.TotalHours).Order();

    public void Dispose()
    {
        game.Dispose();
        folder.Dispose();
    }

    [Theory]
    [InlineData(DeviceLanguage.Korean, "한국어")]
    [InlineData(DeviceLanguage.German, "English")]
    public void The_first_start_takes_the_language_of_the_device_or_else_English(
        DeviceLanguage deviceLanguage,
        string language
    )
    {
        Device.Current.Language = deviceLanguage;

        Resources.Initialize();

        Assert.Equal(language, Localization.Language);
    }

    [Fact]
    public void The_first_start_is_online_and_has_default_options()
    {
        const int MediumQuality = 2;

        // Start from the opposite, so that the test notices if this is not set.
        Resources.a_bOFFLINE = true;

        Resources.Initialize();

        Assert.False(Resources.a_bOFFLINE);
        Assert.Equal(MediumQuality, Quality.Level);
        Assert.True(Device.Current.KeepScreenAwake);
    }

    [Fact]
    public void The_game_knows_its_version_and_a_valid_address_of_its_store()
    {
        Resources.Initialize();

        // The program has version 1.104. The last number is the version of the installed content.
        Assert.Equal($"Ver 1.104.{NoContent}", KQ_ResMGR.a_strAppVersion);
        Assert.NotNull(PageAddress.Resolve(KQ_ResMGR.a_strStoreURL));
    }

    [Fact]
    public void Every_option_is_saved_and_restored()
    {
        var options = FindSavedOptions();

        // Change one option at a time. Otherwise the test would not notice two options with the same name in the file.
        foreach (var changedOption in options)
        {
            ChangeValue(changedOption);
            var savedValues = GetValues(options);
            Resources.SaveLocalConfig(AnyVersion);

            // Now all options change, so only the file can bring the saved values back.
            options.ForEach(ChangeValue);
            Resources.LoadLocalConfig();

            Assert.Equal(savedValues, GetValues(options));
        }
    }

    [Fact]
    public void The_player_who_has_signed_in_last_is_known_after_a_restart()
    {
        Account.a_eAccountType = KQ_AccountType.google;
        Account.a_strAccountID = "id";
        Account.a_strNickName = "별";
        Account.a_lSerialNO = 5_000_000_000;
        Resources.SaveLocalConfig(AnyVersion);

        Restart();

        Assert.Equal(KQ_AccountType.google, Account.a_eAccountType);
        Assert.Equal("id", Account.a_strAccountID);
        Assert.Equal("별", Account.a_strNickName);
        Assert.Equal(5_000_000_000, Account.a_lSerialNO);
    }

    [Fact]
    public void Language_volume_and_content_version_stay_after_a_restart()
    {
        Localization.Language = "한국어";
        Resources.a_iGameSoundVolume = 40; // percent
        Resources.SaveLocalConfig(iVersion: 93);

        Restart();

        Assert.Equal("한국어", Localization.Language);
        Assert.Equal(0.4f, Sounds.MasterVolume);
        Assert.Equal(93, KQ_ResMGR.a_iBundleVersion);
    }

    [Fact]
    public void The_level_of_each_hero_stays_after_a_restart()
    {
        // Only the third hero has a level.
        Resources.a_iClassLevel[2] = 31;
        Resources.SaveLocalConfig(AnyVersion);

        Restart();

        Assert.Equal([0, 0, 31], Resources.a_iClassLevel);
    }

    [Fact]
    public void The_number_of_trainings_that_each_hero_has_won_stays_after_a_restart()
    {
        const int SecondHero = 1;

        // A single value can only be saved if there is a settings file.
        Resources.SaveLocalConfig(AnyVersion);

        // The hero wins a training.
        Resources.SaveMiniGameCount(SecondHero);

        Restart();

        Assert.Equal([0, 1, 0], Resources.a_iMiniGameClearCount);
    }

    [Fact]
    public void The_title_of_a_hero_stays_after_a_restart()
    {
        const int SecondHero = 1;
        const KQ_MercenaryGradeType Grade = KQ_MercenaryGradeType.Command_3;

        Resources.SaveLocalConfig(AnyVersion);

        // The hero gets a weekly title.
        Resources.SaveMercenaryTitle(SecondHero, KQ_MercenaryKindType.Command, bWeek: true, Grade);

        Restart();

        Assert.Equal(Grade, Resources.a_eTitleMercenaryGradeType[SecondHero]);
        Assert.Equal([false, true, false], Resources.a_bTitleMercenaryWeek);

        // Players have files in which 0 means that the title is weekly.
        Assert.Equal("0", SavedSettings()["TitleMercenaryWeek_1"]);
    }

    [Fact]
    public void An_unfinished_tutorial_is_known_after_a_restart()
    {
        // Only the tutorial for raids is not finished.
        const int Raid = (int)KQ_TutorialTYPE.Raid;
        bool[] isUnfinished = new bool[(int)KQ_TutorialTYPE.Count];
        isUnfinished[Raid] = true;

        KQ_TutorialMGR.a_inst.a_vCanEXEC[Raid] = true;
        Resources.SaveLocalConfig(AnyVersion);
        Restart();

        // Only unfinished tutorials can start.
        Assert.Equal(isUnfinished, KQ_TutorialMGR.a_inst.a_vCanEXEC);

        // The game also remembers what the file says about each tutorial.
        Assert.Equal(isUnfinished, KQ_TutorialMGR.a_inst.a_vCanINIT);
    }

    [Fact]
    public void Versions_of_downloaded_files_stay_after_a_restart()
    {
        KQ_ShopMGR.a_inst.SetWebDownVER(KQ_WebDownloadType.localization, 12);
        Resources.SaveLocalConfig(AnyVersion);

        Restart();

        Assert.Equal(12, KQ_ShopMGR.a_inst.GetWebDownVER(KQ_WebDownloadType.localization));

        // The name is misspelt, but players have files with this spelling.
        Assert.Equal("12", SavedSettings()["Localizaion Version"]);
    }

    [Fact]
    public void Missing_settings_are_0_with_three_exceptions()
    {
        const int VersionThatComesWithTheGame = 92;
        const int SellNothing = 255;
        const float FullVolume = 1;

        // The file contains no settings.
        WriteSettings();
        Restart();

        Assert.Equal(0, Quality.Level);
        Assert.Equal(0, Resources.a_Vibration);
        Assert.Equal(0d, Resources.a_SubjugateAutoUsePotion);

        // These are the exceptions.
        Assert.Equal(VersionThatComesWithTheGame, KQ_ResMGR.a_iBundleVersion);
        Assert.Equal(SellNothing, Resources.a_iSuppressionAutoSellCode);
        Assert.Equal(FullVolume, Sounds.MasterVolume);
    }

    [Fact]
    public void A_setting_that_is_no_number_counts_as_0()
    {
        WriteSettings(("HideHelmet", "many"));

        Restart();

        Assert.Equal(0, Resources.a_HelmetHide);
    }

    [Fact]
    public void The_device_may_switch_its_screen_off_if_the_player_has_allowed_it()
    {
        WriteSettings(("AutoCloseScreen", "1"));

        Restart();

        Assert.False(Device.Current.KeepScreenAwake);
    }

    [Fact]
    public void Settings_out_of_range_get_the_nearest_valid_value()
    {
        WriteSettings(("BgmVolume", "9"), ("EffectVolume", "-3"), ("GraphicQuality", "17"));

        Restart();

        // The volumes and the quality go from 0 to 4.
        Assert.Equal(4, Resources.a_BackGroundMusicVolume);
        Assert.Equal(0, Resources.a_EffectVolume);
        Assert.Equal(4, Resources.a_GraphicQuality);
    }

    [Fact]
    public void Settings_that_the_game_does_not_know_stay_in_the_file()
    {
        WriteSettings(("Foreign", "1"));

        Resources.SaveLocalConfig(AnyVersion);

        Assert.Equal("1", SavedSettings()["Foreign"]);
    }

    /// <summary>Each copy of the game gets its content from a source, such as the address of a service.</summary>
    [Fact]
    public void Installed_content_is_used_at_the_next_start()
    {
        const int Installed = 93;
        StartCopy(contentSource: "/first");
        Assert.Equal(NoContent, KQ_ResMGR.a_iBundleVersion);

        Resources.SaveLocalConfig(Installed);

        StartCopy(contentSource: "/first");
        Assert.Equal(Installed, KQ_ResMGR.a_iBundleVersion);

        // Without a source of its own, the game uses any installed content.
        StartCopy(contentSource: "");
        Assert.Equal(Installed, KQ_ResMGR.a_iBundleVersion);
    }

    /// <summary>
    /// Several copies of the game can use the same data folder. But content from another source does not fit, so each
    /// copy replaces it by its own.
    /// </summary>
    [Fact]
    public void Content_that_another_copy_of_the_game_has_installed_is_ignored()
    {
        const int Installed = 93;
        StartCopy(contentSource: "/first");
        Resources.SaveLocalConfig(Installed);

        // The second copy ignores the content of the first one, and replaces it.
        StartCopy(contentSource: "/second");
        Assert.Equal(NoContent, KQ_ResMGR.a_iBundleVersion);
        Resources.SaveLocalConfig(Installed);

        // So the first copy has to install its content again.
        StartCopy(contentSource: "/first");
        Assert.Equal(NoContent, KQ_ResMGR.a_iBundleVersion);
    }

    /// <summary>The game ignores installed content that comes from another source than its own.</summary>
    [Fact]
    public void A_start_without_a_source_does_not_change_from_where_the_installed_content_comes()
    {
        const int Installed = 93;
        StartCopy(contentSource: "/first");
        Resources.SaveLocalConfig(Installed);

        StartCopy(contentSource: "");
        Resources.SaveLocalConfig(Installed);

        // The content still comes from the first source, so it is ignored here.
        StartCopy(contentSource: "/second");
        Assert.Equal(NoContent, KQ_ResMGR.a_iBundleVersion);
    }

    [Fact]
    public void With_an_unreadable_settings_file_the_game_starts_as_if_there_was_none()
    {
        const int FullVolume = 4;
        folder.Write("Config.quib", "damaged");

        Restart();

        Assert.Equal(NoContent, KQ_ResMGR.a_iBundleVersion);
        Assert.Equal(FullVolume, Resources.a_BackGroundMusicVolume);
    }

    [Fact]
    public void An_unreadable_settings_file_is_kept_when_a_new_one_is_saved()
    {
        folder.Write("Config.quib", "damaged");
        Restart();

        Resources.SaveLocalConfig(iVersion: 5);

        Assert.Equal("5", SavedSettings()["Bundle Version"]);
        Assert.Equal("damaged", File.ReadAllText(KQ_ResMGR.a_strConfigPath + ".damaged"));
    }

    [Fact]
    public void The_game_keeps_running_if_the_settings_cannot_be_saved()
    {
        // A folder has the name of the file.
        Directory.CreateDirectory(KQ_ResMGR.a_strConfigPath);

        Resources.SaveLocalConfig(iVersion: 5);

        Assert.Equal(5, KQ_ResMGR.a_iBundleVersion);
        Assert.Contains(game.LogLines, line => line.Contains("Could not save the configuration"));
    }

    [Fact]
    public void A_setting_that_changes_while_the_file_is_being_written_is_saved_as_well()
    {
        // The first line starts writing the file in the background. The second one changes a setting meanwhile.
        Resources.SaveLocalConfigSoon(iVersion: 5);
        Resources.SaveBattleFieldAutoUsePotionValue(37);
        game.WaitFor(() => !game.Client.HasBackgroundWork);

        Assert.Equal("5", SavedSettings()["Bundle Version"]);
        Assert.Equal("37", SavedSettings()[KQ_ResMGR.m_strKeyBattleAutoUsePotion]);
    }

    [Fact]
    public void Saving_a_new_value_for_a_setting_changes_nothing_else_in_the_file()
    {
        // Create the file with all settings. Reinforce_Back is usually 0, so the 0 below would not be a new value.
        Resources.a_btReinforce_Back = 1;
        Resources.SaveLocalConfig(AnyVersion);

        // Each line saves one setting, and then finds only this setting with its new value in the file.
        CheckOnlyChange("AutoSellCode", "515", () => Resources.SaveSuppresionAutoSellCode(515));
        CheckOnlyChange("AutoType", "2", () => Resources.SaveAutoHuntMode(KQ_AutoPlayType.only_basic));
        CheckOnlyChange("BattlefieldInviteOption", "0", () => Resources.SaveBattleFieldInviteFlag(0));
        CheckOnlyChange("Reinforce_Back", "0", () => Resources.SaveReinforceInfo(KQ_ReinforceCostType.back, 0));
        CheckOnlyChange("SuppressionAutoPotion", "15", () => Resources.SaveSuppressionAutoUsePotionValue(15));
        CheckOnlyChange("BattleAutoUsePotion", "27", () => Resources.SaveBattleFieldAutoUsePotionValue(27));
    }

    [Fact]
    public void Saving_one_setting_does_not_save_other_settings_that_have_changed()
    {
        // This creates the file with all settings.
        Resources.SaveLocalConfig(AnyVersion);

        // All these settings change, but are not saved yet.
        Resources.a_CheckKayaExplanation = true;
        Resources.a_CheckRaidExplanation = true;
        Resources.a_bRealtimeDuelInvite = true;
        Resources.a_bSelectUpgradeOneLevel = false;
        Resources.a_iNaverCafeApp = 1;
        Resources.a_bUseCache = true;
        Resources.a_iClassLevel[1] = 8;
        Resources.a_eFeedbackFlag = KQ_FeedbackFlag.Complete;
        KQ_TutorialMGR.a_inst.a_vCanEXEC[2] = true;

        // Each line saves one of them, and then finds only this setting with its new value in the file.
        CheckOnlyChange("KayaExplanation", "1", () => Resources.SaveCheckExplanation(KQ_ExplanatinTYPE.Kaya));
        CheckOnlyChange("RealTimeDuelInvite", "1", Resources.SaveRealtimeduelInvite);
        CheckOnlyChange("UpgradeSelectOneLevel", "0", Resources.SaveSelectUpgradeOneLevel);
        CheckOnlyChange("NaverCafeApp", "1", Resources.SaveNaverCafeApp);
        CheckOnlyChange("UseCache", "1", Resources.SaveUseCache);
        CheckOnlyChange("ClassLevel1", "8", Resources.SaveClassLevel);
        CheckOnlyChange("FBF", "2", Resources.SaveFeedbackRelation);
        CheckOnlyChange("Tutorial_2", "1", Resources.SaveTutorial);
    }

    /// <summary>
    /// Without a file, all settings have their default values. In a file with a single setting, the others would be 0.
    /// </summary>
    [Fact]
    public void Saving_a_single_setting_never_creates_the_file()
    {
        // There is no file yet, and each of these methods would save one setting.
        Resources.SaveCheckExplanation(KQ_ExplanatinTYPE.Kaya);
        Resources.SaveSuppresionAutoSellCode(3);
        Resources.SaveAutoHuntMode(KQ_AutoPlayType.only_basic);
        Resources.SaveBattleFieldInviteFlag(0);
        Resources.SaveReinforceInfo(KQ_ReinforceCostType.back, 0);
        Resources.SaveSuppressionAutoUsePotionValue(15);
        Resources.SaveBattleFieldAutoUsePotionValue(27);
        Resources.SaveRealtimeduelInvite();
        Resources.SaveSelectUpgradeOneLevel();
        Resources.SaveNaverCafeApp();
        Resources.SaveUseCache();
        Resources.SaveClassLevel();
        Resources.SaveFeedbackRelation();
        Resources.SaveTutorial();

        Assert.False(File.Exists(KQ_ResMGR.a_strConfigPath));
    }

    [Fact]
    public void A_new_setting_is_used_even_if_there_is_no_file_to_save_it()
    {
        Resources.SaveSuppresionAutoSellCode(3);

        Assert.Equal(3, Resources.a_iSuppressionAutoSellCode);
    }

    /// <summary>
    /// Before the smithy reforges an item, which can make it worse, it asks for confirmation. The player can switch
    /// this question off. The code calls reforging "back".
    /// </summary>
    [Fact]
    public void The_question_of_the_smithy_can_be_switched_on_or_off_only_if_the_choice_can_be_saved()
    {
        const byte Asks = 0;
        const byte DoesNotAsk = 1;
        Resources.a_btReinforce_Back = DoesNotAsk;

        // There is no settings file yet. Other settings would change until the game closes, but this one does not.
        Resources.SaveReinforceInfo(KQ_ReinforceCostType.back, Asks);
        Assert.Equal(DoesNotAsk, Resources.a_btReinforce_Back);

        // Now the file exists.
        Resources.SaveLocalConfig(AnyVersion);
        Resources.SaveReinforceInfo(KQ_ReinforceCostType.back, Asks);
        Assert.Equal(Asks, Resources.a_btReinforce_Back);
    }

    /// <summary>The device shows reminders after 6 and after 24 hours, to invite the player to come back.</summary>
    [Fact]
    public void Two_reminders_are_scheduled_while_the_game_is_paused_or_minimised()
    {
        game.Client.SetPaused(true);
        Assert.Equal([6, 24], HoursUntilReminders);

        game.Client.SetPaused(false);
        Assert.Empty(HoursUntilReminders);

        game.Client.SetMinimised(true);
        Assert.Equal([6, 24], HoursUntilReminders);

        game.Client.SetMinimised(false);
        Assert.Empty(HoursUntilReminders);
    }

    [Fact]
    public void Reminders_contain_texts_instead_of_text_keys()
    {
        game.Client.SetPaused(true);

        Assert.NotEmpty(game.Reminders);
        Assert.DoesNotContain(game.Reminders.Values, reminder => reminder.Message.StartsWith("text_key"));
    }

    [Fact]
    public void Two_reminders_are_scheduled_when_the_game_closes()
    {
        // This closes the game.
        game.Client.Dispose();

        Assert.Equal(2, game.Reminders.Count);
    }

    private static List<PropertyInfo> FindSavedOptions()
    {
        var options = typeof(KQ_ResMGR)
            .GetProperties(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly)
            .Where(option =>
                option.SetMethod is { IsPublic: true }
                && option.PropertyType.IsValueType
                && !UnsavedProperties.Contains(option.Name)
            )
            .ToList();

        // This only makes sure that the search has found the options.
        Assert.True(options.Count > 35);
        return options;
    }

    private static List<(string Name, object? Value)> GetValues(List<PropertyInfo> options) =>
        options.ConvertAll(option => (option.Name, option.GetValue(Resources)));

    /// <summary>Gives an option another valid value.</summary>
    private static void ChangeValue(PropertyInfo option) =>
        option.SetValue(Resources, OtherValue(option.GetValue(Resources)!));

    private static object OtherValue(object value) =>
        value switch
        {
            bool flag => !flag,
            double share => share == 12.5 ? 20d : 12.5,
            DateTime date => date == DateTime.MinValue ? new DateTime(2031, 4, 5, 6, 7, 8, 9) : DateTime.MinValue,
            Enum choice => Enum.ToObject(choice.GetType(), Convert.ToInt32(choice) == 1 ? 2 : 1),
            _ => Convert.ChangeType(Convert.ToInt32(value) == 3 ? 1 : 3, value.GetType()),
        };

    /// <summary>Checks that saving changes only this setting in the file.</summary>
    private static void CheckOnlyChange(string setting, string newValue, Action save)
    {
        var before = SavedSettings();
        save();
        Assert.Equal([new(setting, newValue)], SavedSettings().Except(before));
    }

    private static Dictionary<string, string?> SavedSettings() =>
        KQ_JSONCtrl
            .LoadFromFile(KQ_ResMGR.a_strConfigPath)
            .Members.ToDictionary(member => member.Key, member => FieldText.Decode(member.Value.Text));

    private static void WriteSettings(params (string Name, string Value)[] settings)
    {
        var file = JsonNode.Object();
        foreach (var (name, value) in settings)
            KQ_JSONCtrl.Set(file, name, value);
        KQ_JSONCtrl.SaveToFile(KQ_ResMGR.a_strConfigPath, file);
    }

    private void Restart()
    {
        game.Dispose();
        game = new GameClient(folder.Path);
    }

    /// <summary>Starts a copy of the game whose content comes from this source.</summary>
    private void StartCopy(string contentSource)
    {
        Restart();
        Device.Current.ContentSource = contentSource;
        Resources.Initialize();
    }
}
