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

    // Public properties that look like options, but are only valid until the game closes.
    private static readonly string[] UnsavedProperties =
    [
        "a_fWarmingUP",
        "a_bPlayMovie",
        "a_bOFFLINE",
        "a_bIsLowDevice",
        "m_bCafeOpenCheck",
        "a_iCurrentStageID",
        "a_bPlaysAgain",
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
    public void The_first_start_has_default_options_and_is_online()
    {
        const int MediumQuality = 2;
        // The start must switch this off.
        Resources.a_bOFFLINE = true;

        Resources.Initialize();

        Assert.False(Resources.a_bOFFLINE);
        Assert.Equal(MediumQuality, Quality.Level);
        Assert.True(Device.Current.KeepScreenAwake);
        Assert.Equal("Ver 1.104.0", KQ_ResMGR.a_strAppVersion);

        // The store has a valid address.
        Assert.NotNull(PageAddress.Resolve(KQ_ResMGR.a_strStoreURL));
    }

    [Fact]
    public void Every_option_is_saved_and_restored()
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

        // Change one option at a time. Otherwise the test would not notice two options with the same name in the file.
        foreach (var changedOption in options)
        {
            ChangeValue(changedOption);
            var savedValues = options.ConvertAll(option => option.GetValue(Resources));
            Resources.SaveLocalConfig(iVersion: 7);
            options.ForEach(ChangeValue);

            Resources.LoadLocalConfig();

            foreach (var (option, savedValue) in options.Zip(savedValues))
            {
                Assert.True(
                    Equals(savedValue, option.GetValue(Resources)),
                    $"{option.Name} should be {savedValue} after a change of {changedOption.Name}"
                );
            }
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
        Resources.a_iGameSoundVolume = 40;
        Resources.SaveLocalConfig(iVersion: 93);

        Restart();

        Assert.Equal("한국어", Localization.Language);
        Assert.Equal(0.4f, Sounds.MasterVolume);
        Assert.Equal(93, KQ_ResMGR.a_iBundleVersion);
    }

    [Fact]
    public void What_heroes_and_mercenaries_have_reached_stays_after_a_restart()
    {
        // The hero in the third slot has level 31. The one in the second slot has a title, and has won a training game.
        Resources.a_iClassLevel[2] = 31;
        Resources.SaveLocalConfig(AnyVersion);
        const int SecondSlot = 1;
        const bool IsWeekly = true;
        const KQ_MercenaryGradeType Grade = KQ_MercenaryGradeType.Command_3;
        Resources.SaveMercenaryTitle(SecondSlot, KQ_MercenaryKindType.Command, IsWeekly, Grade);
        Resources.SaveMiniGameCount(SecondSlot);

        Restart();

        Assert.Equal([0, 0, 31], Resources.a_iClassLevel);
        Assert.Equal([0, 1, 0], Resources.a_iMiniGameClearCount);
        Assert.Equal([false, true, false], Resources.a_bTitleMercenaryWeek);
        Assert.Equal(Grade, Resources.a_eTitleMercenaryGradeType[SecondSlot]);

        // In the file, 0 means that the title is weekly.
        Assert.Equal("0", SavedSettings()["TitleMercenaryWeek_1"]);
    }

    [Fact]
    public void A_tutorial_that_has_begun_is_known_after_a_restart()
    {
        const int Tutorial = 5;
        KQ_TutorialMGR.a_inst.a_vCanEXEC[Tutorial] = true;
        Resources.SaveLocalConfig(AnyVersion);

        Restart();

        var tutorials = KQ_TutorialMGR.a_inst;

        // A tutorial is known if it can begin or has begun.
        var known = Enumerable.Range(0, 9).Where(type => tutorials.a_vCanINIT[type] || tutorials.a_vCanEXEC[type]);
        Assert.Equal([Tutorial], known);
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
        WriteSettings(("AutoCloseScreen", "1"), ("HideHelmet", "many"));

        Restart();

        // This is the version of the content that comes with the game. The sound is on.
        Assert.Equal(92, KQ_ResMGR.a_iBundleVersion);
        Assert.Equal(1, Sounds.MasterVolume);

        // This value means that no items are sold automatically.
        Assert.Equal(255, Resources.a_iSuppressionAutoSellCode);

        // These settings are missing, too.
        Assert.Equal(0, Quality.Level);
        Assert.Equal(0, Resources.a_Vibration);
        Assert.Equal(0d, Resources.a_SubjugateAutoUsePotion);

        // This is no number in the file.
        Assert.Equal(0, Resources.a_HelmetHide);

        // This setting is in the file: the device may switch its screen off.
        Assert.False(Device.Current.KeepScreenAwake);
    }

    [Fact]
    public void Settings_out_of_range_get_the_nearest_valid_value()
    {
        WriteSettings(("BgmVolume", "9"), ("EffectVolume", "-3"), ("GraphicQuality", "17"));

        Restart();

        // The volumes and the quality end at 4.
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

    [Fact]
    public void Content_that_another_copy_of_the_game_has_installed_is_ignored()
    {
        // At the first start, no content is installed, which is the version 0. Later, the same copy finds it.
        Assert.Equal(0, VersionAfterStart(contentSource: "/mine"));
        Assert.Equal(93, VersionAfterStart(contentSource: "/mine"));

        // A copy that does not say where its content comes from uses it, too.
        Assert.Equal(93, VersionAfterStart(contentSource: ""));

        // Each other copy has to install its own.
        Assert.Equal(0, VersionAfterStart(contentSource: "/other"));
        Assert.Equal(0, VersionAfterStart(contentSource: "/mine"));

        // Returns the version of the installed content, and then installs version 93.
        int VersionAfterStart(string contentSource)
        {
            Device.Current.ContentSource = contentSource;
            Resources.Initialize();
            int version = KQ_ResMGR.a_iBundleVersion;
            Resources.SaveLocalConfig(iVersion: 93);
            Restart();
            return version;
        }
    }

    [Fact]
    public void An_unreadable_settings_file_is_ignored_and_kept_as_a_backup()
    {
        folder.Write("Config.quib", "damaged");
        Restart();

        // The game starts as if it had no settings: nothing is installed, and the music is at its full volume.
        Assert.Equal(0, KQ_ResMGR.a_iBundleVersion);
        Assert.Equal(4, Resources.a_BackGroundMusicVolume);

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
    public void Saving_a_single_setting_changes_nothing_else_in_the_file()
    {
        // All settings are saved once, so that the file exists.
        Resources.a_btReinforce_Back = 1;
        Resources.SaveLocalConfig(iVersion: 1);

        // These methods take the new value.
        CheckChange("AutoSellCode", "515", () => Resources.SaveSuppresionAutoSellCode(515));
        CheckChange("AutoType", "2", () => Resources.SaveAutoHuntMode(KQ_AutoPlayType.only_basic));
        CheckChange("BattlefieldInviteOption", "0", () => Resources.SaveBattleFieldInviteFlag(0));
        CheckChange("Reinforce_Back", "0", () => Resources.SaveReinforceInfo(KQ_ReinforceCostType.back, 0));
        CheckChange("SuppressionAutoPotion", "15", () => Resources.SaveSuppressionAutoUsePotionValue(15));
        CheckChange("BattleAutoUsePotion", "27", () => Resources.SaveBattleFieldAutoUsePotionValue(27));

        // These save what has changed before. They must not save the other changes.
        Resources.a_CheckKayaExplanation = true;
        Resources.a_CheckRaidExplanation = true;
        Resources.a_bRealtimeDuelInvite = true;
        Resources.a_bSelectUpgradeOneLevel = false;
        Resources.a_iNaverCafeApp = 1;
        Resources.a_bUseCache = true;
        Resources.a_iClassLevel[1] = 8;
        Resources.a_eFeedbackFlag = KQ_FeedbackFlag.Complete;
        KQ_TutorialMGR.a_inst.a_vCanEXEC[2] = true;
        CheckChange("KayaExplanation", "1", () => Resources.SaveCheckExplanation(KQ_ExplanatinTYPE.Kaya));
        CheckChange("RealTimeDuelInvite", "1", Resources.SaveRealtimeduelInvite);
        CheckChange("UpgradeSelectOneLevel", "0", Resources.SaveSelectUpgradeOneLevel);
        CheckChange("NaverCafeApp", "1", Resources.SaveNaverCafeApp);
        CheckChange("UseCache", "1", Resources.SaveUseCache);
        CheckChange("ClassLevel1", "8", Resources.SaveClassLevel);
        CheckChange("FBF", "2", Resources.SaveFeedbackRelation);
        CheckChange("Tutorial_2", "1", Resources.SaveTutorial);

        static void CheckChange(string name, string value, Action save)
        {
            var before = SavedSettings();
            save();
            Assert.Equal([new(name, value)], SavedSettings().Except(before));
        }
    }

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

        // The new setting is valid until the game closes.
        Assert.Equal(3, Resources.a_iSuppressionAutoSellCode);
    }

    [Fact]
    public void The_smithy_asks_again_only_if_this_wish_could_be_saved()
    {
        const byte Asks = 0;
        const byte DoesNotAsk = 1;

        // The player wants to be asked again. But there is no settings file yet, so nothing can be saved.
        Resources.a_btReinforce_Back = DoesNotAsk;
        Resources.SaveReinforceInfo(KQ_ReinforceCostType.back, Asks);
        Assert.Equal(DoesNotAsk, Resources.a_btReinforce_Back);

        // This creates the file, so now the wish of the player can be saved.
        Resources.SaveLocalConfig(iVersion: 1);
        Resources.SaveReinforceInfo(KQ_ReinforceCostType.back, Asks);
        Assert.Equal(Asks, Resources.a_btReinforce_Back);
    }

    /// <summary>The device shows them later, to invite the player to come back.</summary>
    [Fact]
    public void Two_reminders_are_scheduled_while_the_game_is_paused_or_minimised()
    {
        CheckReminders(game.Client.SetPaused);
        CheckReminders(game.Client.SetMinimised);

        void CheckReminders(Action<bool> setAway)
        {
            setAway(true);

            // They appear after 6 and 24 hours, with a text instead of its key.
            Assert.Equal([6, 24], game.Reminders.Values.Select(reminder => reminder.Delay.TotalHours).Order());
            Assert.DoesNotContain(game.Reminders.Values, reminder => reminder.Message.StartsWith("text_key"));

            setAway(false);
            Assert.Empty(game.Reminders);
        }
    }

    /// <summary>The device shows them later, to invite the player to come back.</summary>
    [Fact]
    public void Two_reminders_are_scheduled_when_the_game_closes()
    {
        // This closes the game.
        game.Client.Dispose();

        Assert.Equal(2, game.Reminders.Count);
    }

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
}
