namespace Orvane.Game;

// Reads and writes the local configuration: a file with the player's options and other values of this device. It is
// written completely, or only some of its values are changed.
public partial class KQ_ResMGR
{
    private const string Korean = "한국어";
    private const string English = "English";

    /// <summary>Is added to the name of a file that cannot be read.</summary>
    private const string DamagedSuffix = ".damaged";

    private static BackgroundWrite ConfigWrite => Client.State<BackgroundWrite>();

    /// <summary>Loads the texts and the configuration, and applies the options to sound, graphics and device.</summary>
    public void LoadLocalConfig()
    {
        if (Load<TextAsset>("KQ_LOCALIZATION") is { } vTexts)
            Localization.Load(vTexts.Text);

        if (ReadConfig() is { } vFile)
            ApplyConfig(vFile);
        else
            SetDefaultConfig();

        CheckContentSource();
        Device.Current.Forum.ShowWidgetWhenClosed = a_bUseCafeWidget;
        bool bMayTurnScreenOff = a_AutoCloseScreen != 0;
        Device.Current.KeepScreenAwake = !bMayTurnScreenOff;
        Quality.Level = a_GraphicQuality;

        // The game always starts with a service. Only tests and measurements do without.
        a_bOFFLINE = false;
    }

    private void ApplyConfig(JsonNode vFile)
    {
        foreach (var vEntry in AllEntries())
            vEntry.Read(vFile);

        Sounds.MasterVolume = a_iGameSoundVolume / (float)FullVolume;
    }

    /// <summary>Sets what depends on the device. All other options have their default values at the start.</summary>
    private void SetDefaultConfig()
    {
        PickLanguage();
        a_GraphicQuality = DefaultGraphicQuality;

        // Nothing is installed yet, so the update will download everything.
        m_iBundleVersion = 0;
    }

    /// <summary>Selects the language of the device.</summary>
    public void PickLanguage() =>
        Localization.Language = Device.Current.Language == DeviceLanguage.Korean ? Korean : English;

    /// <summary>Writes all values. Other values in the file are kept.</summary>
    /// <param name="iVersion">The version of the installed content.</param>
    public void SaveLocalConfig(int iVersion)
    {
        m_iBundleVersion = iVersion;
        WriteConfig(ReadConfig() ?? JsonNode.Object(), AllEntries());
    }

    /// <summary>
    /// Writes all values on another thread. Reading or writing the file waits until this write has finished, and so
    /// does the end of the game.
    /// </summary>
    public Job SaveLocalConfigSoon(int iVersion)
    {
        m_iBundleVersion = iVersion;
        string strPath = a_strConfigPath;
        var vFile = ReadConfig() ?? JsonNode.Object();
        foreach (var vEntry in AllEntries())
            vEntry.Write(vFile);
        return ConfigWrite.Start("save the configuration", () => KQ_JSONCtrl.SaveToFile(strPath, vFile));
    }

    /// <summary>Writes all values on another thread. The coroutine ends when the file has been written.</summary>
    public IEnumerator SaveLocalConfigInBackground(int iVersion)
    {
        // PERF: .NET must compile the code at the first save, so the save begins in a new frame.
        m_iBundleVersion = iVersion;
        yield return null;
        yield return SaveLocalConfigSoon(iVersion);
    }

    /// <summary>Saves that the player has seen the explanation of a mode.</summary>
    public void SaveCheckExplanation(KQ_ExplanatinTYPE eTYPE)
    {
        if (ExplanationEntries().ElementAtOrDefault((int)eTYPE) is { } vEntry)
            SaveEntries([vEntry]);
    }

    public void SaveSuppresionAutoSellCode(int iCode)
    {
        if (iCode == a_iSuppressionAutoSellCode)
            return;

        a_iSuppressionAutoSellCode = iCode;
        SaveNumber(m_strKeyAutoSellCode, iCode);
    }

    public void SaveFeedbackRelation() => SaveEntries(FeedbackEntries());

    public void SaveTutorial() => SaveEntries(TutorialEntries());

    public void SaveAutoHuntMode(KQ_AutoPlayType eTYPE) => SaveNumber(m_strKeyAutoType, (int)eTYPE);

    public void SaveBattleFieldInviteFlag(int iState) => SaveNumber(m_strKeyBattlefieldInviteOption, iState);

    public void SaveNaverCafeApp() => SaveNumber(m_strKeyNaverCafeApp, a_iNaverCafeApp);

    public void SaveClassLevel() => SaveEntries(ClassLevelEntries());

    /// <summary>Sets and saves whether the smithy no longer asks before an attempt of this kind.</summary>
    public void SaveReinforceInfo(KQ_ReinforceCostType eType, byte btEnable)
    {
        if (ReinforceEntries().ElementAtOrDefault((int)eType) is not { } vEntry || ReadConfig() is not { } vFile)
            return;

        KQ_JSONCtrl.Set(vFile, vEntry.Key, btEnable);
        vEntry.Read(vFile);
        WriteConfig(vFile, []);
    }

    public void SaveRealtimeduelInvite() => SaveNumber(m_strKeyRealTimeDuelInvite, a_bRealtimeDuelInvite ? 1 : 0);

    public void SaveSelectUpgradeOneLevel() =>
        SaveNumber(m_strKeyUpgradeSelectOneLevel, a_bSelectUpgradeOneLevel ? 1 : 0);

    public void SaveSuppressionAutoUsePotionValue(int iValue) => SaveNumber(m_strKeySuppressionAutoPotion, iValue);

    public void SaveBattleFieldAutoUsePotionValue(int iValue) => SaveNumber(m_strKeyBattleAutoUsePotion, iValue);

    /// <summary>
    /// Sets and saves whether the game uses potions by itself in a mode. Does nothing if the mode has no such option.
    /// </summary>
    public void SaveAutoUsePotionState(KQ_StageType eType, int iState)
    {
        string? strKey = StageMode.Get(eType).AutoPotion?.Key;
        if (Array.Find(HabitEntries(), vEntry => vEntry.Key == strKey) is not { } vOption)
            return;

        // An entry can take its value only from a file.
        var vFile = JsonNode.Object();
        KQ_JSONCtrl.Set(vFile, vOption.Key, iState);
        vOption.Read(vFile);
        SaveEntries([vOption]);
    }

    public void SaveHasUsedPotion()
    {
        if (a_bHasUsedPotion)
            return;

        a_bHasUsedPotion = true;
        SaveNumber(m_strKeyHasDrunk, 1);
    }

    public void SaveUseCache() => SaveNumber(m_strKeyUseCache, a_bUseCache ? 1 : 0);

    /// <summary>
    /// Reads which messages the player has seen. The messages come from a table, so it must be loaded before.
    /// </summary>
    public void LoadMessageReuse()
    {
        if (ReadConfig() is not { } vFile)
            return;

        foreach (var vFirstStep in FirstMessageSteps())
        {
            if (vFirstStep.a_strConfigKEY is { Length: > 0 } strKey)
                vFirstStep.a_iReuse = KQ_JSONCtrl.GetINT(vFile, strKey);
        }
    }

    /// <summary>Saves that the player has seen a message. Does nothing if the message is always shown.</summary>
    public void SaveMessageReuse(int iMessageID)
    {
        var vFirstStep = KQ_MessageData.a_dicMessageDATA.GetValueOrDefault(iMessageID)?.FirstOrDefault();
        if (vFirstStep?.a_strConfigKEY is not { Length: > 0 } strKey)
            return;

        bool isSaved = SaveNumber(strKey, 1);
        if (isSaved)
            vFirstStep.a_iReuse = 1;
    }

    /// <summary>Returns true if the player has seen all messages with these names. Unknown names are ignored.</summary>
    public bool CheckReuseMsgSET(string[] strKEYs)
    {
        foreach (string strKey in strKEYs)
        {
            var vFirstStep = FirstMessageSteps().FirstOrDefault(vStep => vStep.a_strConfigKEY == strKey);
            if (vFirstStep is { a_iReuse: 0 })
                return false;
        }
        return true;
    }

    /// <summary>
    /// Resets how the player fights and pays, what is sold automatically, and the titles, because another player has
    /// signed in on this device. All other settings are kept.
    /// </summary>
    public void ForgetPlayer()
    {
        // From an empty file, all entries take their default values.
        var vEmptyFile = JsonNode.Object();
        foreach (var vEntry in PlayerEntries())
            vEntry.Read(vEmptyFile);

        if (ReadConfig() is { } vFile)
            WriteConfig(vFile, PlayerEntries());
    }

    /// <summary>Returns the first step of each message. It keeps whether the player has seen the message.</summary>
    private static IEnumerable<KQ_MessageData> FirstMessageSteps() =>
        KQ_MessageData.a_dicMessageDATA.Values.Where(vRows => vRows.Count > 0).Select(vRows => vRows[0]);

    /// <summary>
    /// Makes the update replace all content if the installed content comes from another build or service. Its tables
    /// and versions would not fit.
    /// </summary>
    private void CheckContentSource()
    {
        string strBefore = m_strContentSource;
        string strNow = Device.Current.ContentSource;
        bool isUnknown = strNow.Length == 0;
        if (isUnknown || strNow == strBefore)
            return;

        m_strContentSource = strNow;
        bool isFirstStart = strBefore.Length == 0;
        if (isFirstStart)
            return;

        Log.Info($"The installed content is that of {strBefore}, so that of {strNow} takes its place.");
        ForgetInstalledContent();
    }

    private void RestoreLanguage(string strLanguage)
    {
        if (strLanguage.Length == 0)
            PickLanguage();
        else
            Localization.Language = strLanguage;
    }

    /// <summary>Changes one value in the file. Returns false if there is no file yet.</summary>
    private static bool SaveNumber(string strKey, int iValue)
    {
        if (ReadConfig() is not { } vFile)
            return false;

        KQ_JSONCtrl.Set(vFile, strKey, iValue);
        WriteConfig(vFile, []);
        return true;
    }

    /// <summary>Writes some values into the file. Does nothing if there is no file yet.</summary>
    private static void SaveEntries(IEnumerable<ConfigEntry> vEntries)
    {
        if (ReadConfig() is { } vFile)
            WriteConfig(vFile, vEntries);
    }

    /// <summary>
    /// Reads the file. Returns null if there is none, or if it is damaged. A damaged file gets another name, so that it
    /// is not overwritten.
    /// </summary>
    private static JsonNode? ReadConfig()
    {
        ConfigWrite.Finish();
        if (!File.Exists(a_strConfigPath))
            return null;

        bool isReadable = KQ_JSONCtrl.TryLoadFromFile(a_strConfigPath, out var vFile, out var strError);
        if (isReadable && vFile!.Kind == JsonKind.Object)
            return vFile;

        string strDamagedPath = a_strConfigPath + DamagedSuffix;
        Log.Warning($"The configuration cannot be read and is kept as {strDamagedPath}. {strError}");
        Storage.Try("set the configuration aside", () => File.Move(a_strConfigPath, strDamagedPath, overwrite: true));
        return null;
    }

    /// <param name="vEntries">Values to write into the file before it is saved.</param>
    private static void WriteConfig(JsonNode vFile, IEnumerable<ConfigEntry> vEntries)
    {
        foreach (var vEntry in vEntries)
            vEntry.Write(vFile);

        // If the disk is full, the old file stays as it is, and the game continues with the values in memory.
        Storage.Try("save the configuration", () => KQ_JSONCtrl.SaveToFile(a_strConfigPath, vFile));
    }
}
