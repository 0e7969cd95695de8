namespace Orvane.Game;

// Reads and writes the local configuration, whole or a few keys at a time.
public partial class KQ_ResMGR
{
    private const string Korean = "한국어";
    private const string English = "English";
    private const string SetAsideSuffix = ".damaged";

    private static BackgroundWrite ConfigWrite => Client.State<BackgroundWrite>();

    /// <summary>Loads the texts, restores what the configuration holds and applies the settings that belong to the device.</summary>
    public void LoadLocalConfig()
    {
        if (Load<TextAsset>("KQ_LOCALIZATION") is { } texts)
            Localization.Load(texts.Text);

        if (ReadConfig() is { } file)
        {
            foreach (var entry in AllEntries())
                entry.Read(file);

            Sounds.MasterVolume = a_iGameSoundVolume / (float)FullVolume;
        }
        else
        {
            PickLanguage();
            a_GraphicQuality = DefaultGraphicQuality;
            m_iBundleVersion = 0;
        }

        Device.Current.Forum.ShowWidgetWhenClosed = a_bUseCafeWidget;
        Device.Current.KeepScreenAwake = a_AutoCloseScreen == 0;
        Quality.Level = a_GraphicQuality;
        a_bOFFLINE = false;
    }

    public void PickLanguage() => Localization.Language = Device.Current.Language == DeviceLanguage.Korean ? Korean : English;

    /// <summary>Makes the version that of the installed content and writes every key. Keys of others stay in the file.</summary>
    public void SaveLocalConfig(int iVersion)
    {
        m_iBundleVersion = iVersion;
        WriteConfig(ReadConfig() ?? JsonNode.Object(), AllEntries());
    }

    /// <summary>The same without waiting for the disk. The next use of the file waits instead, and so does the end of the game.</summary>
    public Job SaveLocalConfigSoon(int iVersion)
    {
        m_iBundleVersion = iVersion;
        var (path, file) = (a_strConfigPath, ReadConfig() ?? JsonNode.Object());
        Array.ForEach(AllEntries(), entry => entry.Write(file));
        return ConfigWrite.Start("save the configuration", () => KQ_JSONCtrl.SaveToFile(path, file));
    }

    /// <summary>The same as a routine that ends when the file is written.</summary>
    public IEnumerator SaveLocalConfigInBackground(int iVersion)
    {
        // PERF: the first save of a run is mostly compiling, so it gets a frame of its own.
        m_iBundleVersion = iVersion;
        yield return null;
        yield return SaveLocalConfigSoon(iVersion);
    }

    public void SaveCheckExplanation(KQ_ExplanatinTYPE eTYPE)
    {
        if (ExplanationEntries().ElementAtOrDefault((int)eTYPE) is { } entry)
            SaveEntries([entry]);
    }

    public void SaveSuppresionAutoSellCode(int iCode)
    {
        if (iCode != a_iSuppressionAutoSellCode)
        {
            a_iSuppressionAutoSellCode = iCode;
            SaveNumber(m_strKeyAutoSellCode, iCode);
        }
    }

    public void SaveFeedbackRelation() => SaveEntries(FeedbackEntries());

    public void SaveTutorial() => SaveEntries(TutorialEntries());

    public void SaveAutoHuntMode(KQ_AutoPlayType eTYPE) => SaveNumber(m_strKeyAutoType, (int)eTYPE);

    public void SaveBattleFieldInviteFlag(int iState) => SaveNumber(m_strKeyBattlefieldInviteOption, iState);

    public void SaveNaverCafeApp() => SaveNumber(m_strKeyNaverCafeApp, a_iNaverCafeApp);

    public void SaveClassLevel() => SaveEntries(ClassLevelEntries());

    public void SaveReinforceInfo(KQ_ReinforceCostType eType, byte btEnable)
    {
        if (ReinforceEntries().ElementAtOrDefault((int)eType) is { } entry && ReadConfig() is { } file)
        {
            KQ_JSONCtrl.Set(file, entry.Key, btEnable);
            entry.Read(file);
            WriteConfig(file, []);
        }
    }

    public void SaveRealtimeduelInvite() => SaveNumber(m_strKeyRealTimeDuelInvite, a_bRealtimeDuelInvite ? 1 : 0);

    public void SaveSelectUpgradeOneLevel() => SaveNumber(m_strKeyUpgradeSelectOneLevel, a_bSelectUpgradeOneLevel ? 1 : 0);

    public void SaveSuppressionAutoUsePotionValue(int iValue) => SaveNumber(m_strKeySuppressionAutoPotion, iValue);

    public void SaveBattleFieldAutoUsePotionValue(int iValue) => SaveNumber(m_strKeyBattleAutoUsePotion, iValue);

    /// <summary>Sets and saves the switch of that kind of stage, if it has one.</summary>
    public void SaveAutoUsePotionState(KQ_StageType eType, int iState)
    {
        if (eType == KQ_StageType.subjugate)
            SaveNumber(m_strKeySuppressionPotionState, a_iSubjugateAutoUsePotionState = iState);
        else if (eType == KQ_StageType.battlefield)
            SaveNumber(m_strKeyBattleFieldPotionState, a_iBattleFieldAutoUsePotionState = iState);
    }

    public void SaveUseCache() => SaveNumber(m_strKeyUseCache, a_bUseCache ? 1 : 0);

    /// <summary>Tells every guided explanation that is shown only once whether the player has seen it.</summary>
    public void LoadMessageReuse()
    {
        if (ReadConfig() is not { } file)
            return;

        foreach (var first in FirstMessageRows())
        {
            if (first.a_strConfigKEY is { Length: > 0 } key)
                first.a_iReuse = KQ_JSONCtrl.GetINT(file, key);
        }
    }

    public void SaveMessageReuse(int iMessageID)
    {
        if (KQ_MessageData.a_dicMessageDATA.TryGetValue(iMessageID, out var rows)
            && rows is [{ a_strConfigKEY: { Length: > 0 } key } first, ..]
            && SaveNumber(key, 1))
            first.a_iReuse = 1;
    }

    /// <summary>True unless one of the keys belongs to an explanation that the player has not seen.</summary>
    public bool CheckReuseMsgSET(string[] strKEYs) =>
        strKEYs.All(key => FirstMessageRows().FirstOrDefault(first => first.a_strConfigKEY == key) is not { a_iReuse: 0 });

    /// <summary>For another player on this machine, who has chosen and been shown nothing yet.</summary>
    public void ForgetPlayer()
    {
        var nothing = JsonNode.Object();
        foreach (var entry in PlayerEntries())
            entry.Read(nothing);

        var file = ReadConfig();
        foreach (var first in FirstMessageRows())
        {
            first.a_iReuse = 0;
            if (file != null && first.a_strConfigKEY is { Length: > 0 } key)
                KQ_JSONCtrl.Set(file, key, 0);
        }

        if (file != null)
            WriteConfig(file, PlayerEntries());
    }

    private static IEnumerable<KQ_MessageData> FirstMessageRows() =>
        KQ_MessageData.a_dicMessageDATA.Values.Where(rows => rows.Count > 0).Select(rows => rows[0]);

    private void RestoreLanguage(string language)
    {
        if (language.Length == 0)
            PickLanguage();
        else
            Localization.Language = language;
    }

    /// <summary>Changes one key of an existing file; false when there is no file.</summary>
    private static bool SaveNumber(string key, int value)
    {
        if (ReadConfig() is not { } file)
            return false;

        KQ_JSONCtrl.Set(file, key, value);
        WriteConfig(file, []);
        return true;
    }

    private static void SaveEntries(IEnumerable<ConfigEntry> entries)
    {
        if (ReadConfig() is { } file)
            WriteConfig(file, entries);
    }

    /// <summary>The stored configuration, or null. An unreadable file is moved aside, where no later save overwrites it.</summary>
    private static JsonNode? ReadConfig()
    {
        ConfigWrite.Finish();
        if (!File.Exists(a_strConfigPath))
            return null;

        if (KQ_JSONCtrl.TryLoadFromFile(a_strConfigPath, out var file, out var error) && file.Kind == JsonKind.Object)
            return file;

        Log.Warning($"The configuration cannot be read and is kept as {a_strConfigPath}{SetAsideSuffix}. {error}");
        Storage.Try("set the configuration aside", () => File.Move(a_strConfigPath, a_strConfigPath + SetAsideSuffix, overwrite: true));
        return null;
    }

    private static void WriteConfig(JsonNode file, IEnumerable<ConfigEntry> entries)
    {
        foreach (var entry in entries)
            entry.Write(file);

        // On a full disk the earlier file stays whole and the game goes on with the values in memory.
        Storage.Try("save the configuration", () => KQ_JSONCtrl.SaveToFile(a_strConfigPath, file));
    }
}
