using System.Reflection;

namespace Orvane.Game.Tests;

public sealed class ConfigTests : IDisposable
{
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
    public void A_first_start_takes_the_language_of_the_device_and_has_no_content_version(
        DeviceLanguage device,
        string language
    )
    {
        Device.Current.Language = device;
        Resources.a_bOFFLINE = true;
        Resources.Initialize();

        Assert.Equal(language, Localization.Language);
        Assert.Equal("Ver 1.104.0", KQ_ResMGR.a_strAppVersion);
        Assert.Equal(2, Quality.Level);
        Assert.False(Resources.a_bOFFLINE);
        Assert.NotNull(PageAddress.Resolve(KQ_ResMGR.a_strStoreURL));
        Assert.True(Device.Current.KeepScreenAwake);
    }

    // Options are tested one at a time, so that the test notices two options that share a key.
    [Fact]
    public void Every_saved_option_is_restored_under_its_own_key()
    {
        string[] unstored =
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
        var options = typeof(KQ_ResMGR)
            .GetProperties(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly)
            .Where(option =>
                option.SetMethod is { IsPublic: true }
                && option.PropertyType.IsValueType
                && !unstored.Contains(option.Name)
            )
            .ToList();
        Assert.True(options.Count > 35);

        foreach (var option in options)
        {
            option.SetValue(Resources, Other(option.GetValue(Resources)!));
            var saved = options.ConvertAll(each => each.GetValue(Resources));
            Resources.SaveLocalConfig(7);
            options.ForEach(each => each.SetValue(Resources, Other(each.GetValue(Resources)!)));
            Resources.LoadLocalConfig();
            Assert.Equal(options.Zip(saved), options.Select(each => (each, each.GetValue(Resources))));
        }
    }

    [Fact]
    public void Account_language_tutorials_and_picture_versions_survive_a_restart()
    {
        (Account.a_eAccountType, Account.a_strAccountID, Account.a_strNickName, Account.a_lSerialNO) = (
            KQ_AccountType.google,
            "id",
            "별",
            1L << 40
        );
        Localization.Language = "한국어";
        Resources.a_iClassLevel[2] = 31;
        Resources.a_iGameSoundVolume = 40;
        KQ_TutorialMGR.a_inst.a_vCanEXEC[5] = true;
        KQ_ShopMGR.a_inst.SetWebDownVER(KQ_WebDownloadType.localization, 12);
        Resources.SaveLocalConfig(93);
        Resources.SaveMercenaryTitle(1, KQ_MercenaryKindType.Command, true, KQ_MercenaryGradeType.Command_3);
        Resources.SaveMiniGameCount(1);
        Restart();

        Assert.Equal(KQ_AccountType.google, Account.a_eAccountType);
        Assert.Equal("id", Account.a_strAccountID);
        Assert.Equal("별", Account.a_strNickName);
        Assert.Equal(1L << 40, Account.a_lSerialNO);
        Assert.Equal(("한국어", 93, 0.4f), (Localization.Language, KQ_ResMGR.a_iBundleVersion, Sounds.MasterVolume));
        Assert.Equal([0, 0, 31], Resources.a_iClassLevel);
        Assert.Equal([0, 1, 0], Resources.a_iMiniGameClearCount);
        Assert.Equal([false, true, false], Resources.a_bTitleMercenaryWeek);
        Assert.Equal(KQ_MercenaryGradeType.Command_3, Resources.a_eTitleMercenaryGradeType[1]);
        Assert.Equal(
            [5],
            Enumerable
                .Range(0, 9)
                .Where(type => KQ_TutorialMGR.a_inst.a_vCanINIT[type] || KQ_TutorialMGR.a_inst.a_vCanEXEC[type])
        );
        Assert.Equal(12, KQ_ShopMGR.a_inst.GetWebDownVER(KQ_WebDownloadType.localization));
        Assert.Equal(("12", "0"), (Stored()["Localizaion Version"], Stored()["TitleMercenaryWeek_1"]));
    }

    [Fact]
    public void Missing_settings_are_zero_with_three_exceptions_and_out_of_range_values_are_clamped()
    {
        Store(
            ("BgmVolume", "9"),
            ("EffectVolume", "-3"),
            ("AutoCloseScreen", "1"),
            ("HideHelmet", "many"),
            ("Foreign", "1")
        );
        Restart();

        Assert.Equal(
            (92, 1f, 255),
            (KQ_ResMGR.a_iBundleVersion, Sounds.MasterVolume, Resources.a_iSuppressionAutoSellCode)
        );
        Assert.Equal(0, Quality.Level);
        Assert.Equal(0, Resources.a_Vibration);
        Assert.Equal(0d, Resources.a_SubjugateAutoUsePotion);
        Assert.Equal(0, Resources.a_HelmetHide);
        Assert.Equal((4, 0), (Resources.a_BackGroundMusicVolume, Resources.a_EffectVolume));
        Assert.False(Device.Current.KeepScreenAwake);

        Resources.SaveLocalConfig(93);
        Assert.Equal("1", Stored()["Foreign"]);

        Store(("GraphicQuality", "17"));
        Restart();
        Assert.Equal(4, Resources.a_GraphicQuality);
    }

    [Fact]
    public void Content_installed_by_another_build_is_ignored()
    {
        List<int> versions = [];
        foreach (string source in (string[])["/mine", "/mine", "", "/other", "/mine"])
        {
            Device.Current.ContentSource = source;
            Resources.Initialize();
            versions.Add(KQ_ResMGR.a_iBundleVersion);
            Resources.SaveLocalConfig(93);
            Restart();
        }

        Assert.Equal([0, 93, 93, 0, 0], versions);
    }

    [Fact]
    public void An_unreadable_settings_file_is_ignored_and_kept_as_a_backup()
    {
        folder.Write("Config.quib", "torn");
        Restart();

        Assert.Equal((0, 4), (KQ_ResMGR.a_iBundleVersion, Resources.a_BackGroundMusicVolume));
        Resources.SaveLocalConfig(5);
        Assert.Equal("5", Stored()["Bundle Version"]);
        Assert.Equal("torn", File.ReadAllText(KQ_ResMGR.a_strConfigPath + ".damaged"));
    }

    [Fact]
    public void The_game_keeps_running_if_the_settings_cannot_be_saved()
    {
        Directory.CreateDirectory(KQ_ResMGR.a_strConfigPath);
        Resources.SaveLocalConfig(5);

        Assert.Equal(5, KQ_ResMGR.a_iBundleVersion);
        Assert.Contains(game.LogLines, line => line.Contains("Could not save the configuration"));
    }

    [Fact]
    public void Background_saves_keep_their_order_and_none_is_lost()
    {
        Resources.SaveLocalConfigSoon(5);
        Resources.SaveBattleFieldAutoUsePotionValue(37);
        game.WaitFor(() => !game.Client.HasBackgroundWork);

        Assert.Equal(("5", "37"), (Stored()["Bundle Version"], Stored()[KQ_ResMGR.m_strKeyBattleAutoUsePotion]));
    }

    [Fact]
    public void Saving_one_setting_changes_only_its_key_and_never_creates_the_file()
    {
        (Action Save, string Key, string Value)[] savers =
        [
            (() => Resources.SaveCheckExplanation(KQ_ExplanatinTYPE.Kaya), "KayaExplanation", "1"),
            (
                () => Resources.SaveSuppresionAutoSellCode(Resources.a_iSuppressionAutoSellCode == 3 ? 515 : 3),
                "AutoSellCode",
                "515"
            ),
            (() => Resources.SaveAutoHuntMode(KQ_AutoPlayType.only_basic), "AutoType", "2"),
            (() => Resources.SaveBattleFieldInviteFlag(0), "BattlefieldInviteOption", "0"),
            (() => Resources.SaveReinforceInfo(KQ_ReinforceCostType.back, 0), "Reinforce_Back", "0"),
            (() => Resources.SaveSuppressionAutoUsePotionValue(15), "SuppressionAutoPotion", "15"),
            (() => Resources.SaveBattleFieldAutoUsePotionValue(27), "BattleAutoUsePotion", "27"),
            (Resources.SaveRealtimeduelInvite, "RealTimeDuelInvite", "1"),
            (Resources.SaveSelectUpgradeOneLevel, "UpgradeSelectOneLevel", "0"),
            (Resources.SaveNaverCafeApp, "NaverCafeApp", "1"),
            (Resources.SaveUseCache, "UseCache", "1"),
            (Resources.SaveClassLevel, "ClassLevel1", "8"),
            (Resources.SaveFeedbackRelation, "FBF", "2"),
            (Resources.SaveTutorial, "Tutorial_2", "1"),
        ];
        Resources.a_btReinforce_Back = 1;
        Array.ForEach(savers, saver => saver.Save());
        Assert.False(File.Exists(KQ_ResMGR.a_strConfigPath));
        Assert.Equal((3, 1), (Resources.a_iSuppressionAutoSellCode, Resources.a_btReinforce_Back));

        Resources.SaveLocalConfig(1);
        Resources.a_CheckKayaExplanation = Resources.a_CheckRaidExplanation = true;
        Resources.a_bRealtimeDuelInvite = Resources.a_bUseCache = true;
        (Resources.a_bSelectUpgradeOneLevel, Resources.a_iNaverCafeApp, Resources.a_iClassLevel[1]) = (false, 1, 8);
        (Resources.a_eFeedbackFlag, KQ_TutorialMGR.a_inst.a_vCanEXEC[2]) = (KQ_FeedbackFlag.Complete, true);
        foreach (var (save, key, value) in savers)
        {
            var before = Stored();
            save();
            Assert.Equal([new(key, value)], Stored().Except(before));
        }

        Assert.Equal(0, Resources.a_btReinforce_Back);
    }

    [Fact]
    public void Leaving_schedules_two_reminders_and_coming_back_cancels_them()
    {
        foreach (var leave in new Action<bool>[] { game.Client.SetPaused, game.Client.SetMinimised })
        {
            leave(true);
            Assert.Equal(
                [(0, 24d), (1, 6d)],
                game.Reminders.Values.Select(reminder => (reminder.Id, reminder.Delay.TotalHours)).Order()
            );
            Assert.DoesNotContain(game.Reminders.Values, reminder => reminder.Message.StartsWith("text_key"));

            leave(false);
            Assert.Empty(game.Reminders);
        }

        game.Client.Dispose();
        Assert.Equal(2, game.Reminders.Count);
    }

    private static object Other(object value) =>
        value switch
        {
            bool flag => !flag,
            double share => share == 12.5 ? 20d : 12.5,
            DateTime date => date == DateTime.MinValue ? new DateTime(2031, 4, 5, 6, 7, 8, 9) : DateTime.MinValue,
            Enum choice => Enum.ToObject(choice.GetType(), Convert.ToInt32(choice) == 1 ? 2 : 1),
            _ => Convert.ChangeType(Convert.ToInt32(value) == 3 ? 1 : 3, value.GetType()),
        };

    private static Dictionary<string, string?> Stored() =>
        KQ_JSONCtrl
            .LoadFromFile(KQ_ResMGR.a_strConfigPath)
            .Members.ToDictionary(member => member.Key, member => FieldText.Decode(member.Value.Text));

    private static void Store(params (string Key, string Value)[] entries)
    {
        var file = JsonNode.Object();
        Array.ForEach(entries, entry => KQ_JSONCtrl.Set(file, entry.Key, entry.Value));
        KQ_JSONCtrl.SaveToFile(KQ_ResMGR.a_strConfigPath, file);
    }

    private void Restart()
    {
        game.Dispose();
        game = new GameClient(folder.Path);
    }
}
