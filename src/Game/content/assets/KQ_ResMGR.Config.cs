namespace Orvane.Game;

// Reads and writes the local configuration, whole or a few keys at a time.
public partial class KQ_ResMGR
{
    private const string Korean = "한국어";
    private const string English = "English";
    private const string SetAsideSuffix = ".damaged";

    private static BackgroundWrite ConfigWrite => Client.State<BackgroundWrite>();

    /// <summary>
    /// Loads the texts, restores what the configuration holds and applies the settings that belong to the device.
    /// </summary>
    public void LoadLocalConfig()
    {
        if (Load<TextAsset>("KQ_LOCALIZATION") is { } vTexts)
            Localization.Load(vTexts.Text);

        if (ReadConfig() is { } vFile)
        {
            foreach (var vEntry in AllEntries())
                vEntry.Read(vFile);

            Sounds.MasterVolume = a_iGameSoundVolume / (float)FullVolume;
        }
        else
        {
            PickLanguage();
            a_GraphicQuality = DefaultGraphicQuality;
            m_iBundleVersion = 0;
        }

        CheckContentSource();
        Device.Current.Forum.ShowWidgetWhenClosed = a_bUseCafeWidget;
        Device.Current.KeepScreenAwake = a_AutoCloseScreen == 0;
        Quality.Level = a_GraphicQuality;
        a_bOFFLINE = false;
    }

    public void PickLanguage() =>
        Localization.Language = Device.Current.Language == DeviceLanguage.Korean ? Korean : English;

    /// <summary>
    /// Makes the version that of the installed content and writes every key. Keys of others stay in the file.
    /// </summary>
    public void SaveLocalConfig(int iVersion)
    {
        m_iBundleVersion = iVersion;
        WriteConfig(ReadConfig() ?? JsonNode.Object(), AllEntries());
    }

    /// <summary>
    /// The same without waiting for the disk. The next use of the file waits instead, and so does the end of the game.
    /// </summary>
    public Job SaveLocalConfigSoon(int iVersion)
    {
        m_iBundleVersion = iVersion;
        var (strPath, vFile) = (a_strConfigPath, ReadConfig() ?? JsonNode.Object());
        Array.ForEach(AllEntries(), vEntry => vEntry.Write(vFile));
        return ConfigWrite.Start("save the configuration", () => KQ_JSONCtrl.SaveToFile(strPath, vFile));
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
        if (ExplanationEntries().ElementAtOrDefault((int)eTYPE) is { } vEntry)
            SaveEntries([vEntry]);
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
        if (ReinforceEntries().ElementAtOrDefault((int)eType) is { } vEntry && ReadConfig() is { } vFile)
        {
            KQ_JSONCtrl.Set(vFile, vEntry.Key, btEnable);
            vEntry.Read(vFile);
            WriteConfig(vFile, []);
        }
    }

    public void SaveRealtimeduelInvite() => SaveNumber(m_strKeyRealTimeDuelInvite, a_bRealtimeDuelInvite ? 1 : 0);

    public void SaveSelectUpgradeOneLevel() =>
        SaveNumber(m_strKeyUpgradeSelectOneLevel, a_bSelectUpgradeOneLevel ? 1 : 0);

    public void SaveSuppressionAutoUsePotionValue(int iValue) => SaveNumber(m_strKeySuppressionAutoPotion, iValue);

    public void SaveBattleFieldAutoUsePotionValue(int iValue) => SaveNumber(m_strKeyBattleAutoUsePotion, iValue);

    /// <summary>Sets and saves the switch of that kind of stage, if it has one.</summary>
    public void SaveAutoUsePotionState(KQ_StageType eType, int iState)
    {
        if (Array.Find(HabitEntries(), vOne => vOne.Key == StageMode.Get(eType).AutoPotion?.Key) is { } vEntry)
        {
            var vChoice = JsonNode.Object();
            KQ_JSONCtrl.Set(vChoice, vEntry.Key, iState);
            vEntry.Read(vChoice);
            SaveEntries([vEntry]);
        }
    }

    public void SaveHasUsedPotion()
    {
        if (!a_bHasUsedPotion)
        {
            a_bHasUsedPotion = true;
            SaveNumber(m_strKeyHasDrunk, 1);
        }
    }

    public void SaveFoundGear() => SaveEntries([FoundGearEntry()]);

    public void SaveUseCache() => SaveNumber(m_strKeyUseCache, a_bUseCache ? 1 : 0);

    /// <summary>Tells every guided explanation that is shown only once whether the player has seen it.</summary>
    public void LoadMessageReuse()
    {
        if (ReadConfig() is not { } vFile)
            return;

        foreach (var vFirst in FirstMessageRows())
        {
            if (vFirst.a_strConfigKEY is { Length: > 0 } strKey)
                vFirst.a_iReuse = KQ_JSONCtrl.GetINT(vFile, strKey);
        }
    }

    public void SaveMessageReuse(int iMessageID)
    {
        if (
            KQ_MessageData.a_dicMessageDATA.TryGetValue(iMessageID, out var vRows)
            && vRows is [{ a_strConfigKEY: { Length: > 0 } strKey } vFirst, ..]
            && SaveNumber(strKey, 1)
        )
        {
            vFirst.a_iReuse = 1;
        }
    }

    /// <summary>True unless one of the keys belongs to an explanation that the player has not seen.</summary>
    public bool CheckReuseMsgSET(string[] strKEYs) =>
        strKEYs.All(strKey =>
            FirstMessageRows().FirstOrDefault(vFirst => vFirst.a_strConfigKEY == strKey) is not { a_iReuse: 0 }
        );

    /// <summary>For another player on this machine, who has chosen and been shown nothing yet.</summary>
    public void ForgetPlayer()
    {
        var vNothing = JsonNode.Object();
        foreach (var vEntry in PlayerEntries())
            vEntry.Read(vNothing);

        var vFile = ReadConfig();
        foreach (var vFirst in FirstMessageRows())
        {
            vFirst.a_iReuse = 0;
            if (vFile != null && vFirst.a_strConfigKEY is { Length: > 0 } strKey)
                KQ_JSONCtrl.Set(vFile, strKey, 0);
        }

        if (vFile != null)
            WriteConfig(vFile, PlayerEntries());
    }

    private static IEnumerable<KQ_MessageData> FirstMessageRows() =>
        KQ_MessageData.a_dicMessageDATA.Values.Where(vRows => vRows.Count > 0).Select(vRows => vRows[0]);

    /// <summary>
    /// What another build or service has left in the data folder fits neither this one's tables nor its versions.
    /// </summary>
    private void CheckContentSource()
    {
        var (strBefore, strNow) = (m_strContentSource, Device.Current.ContentSource);
        if (strNow.Length == 0 || strNow == strBefore)
            return;

        m_strContentSource = strNow;
        if (strBefore.Length == 0)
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

    /// <summary>Changes one key of an existing file; false when there is no file.</summary>
    private static bool SaveNumber(string strKey, int iValue)
    {
        if (ReadConfig() is not { } vFile)
            return false;

        KQ_JSONCtrl.Set(vFile, strKey, iValue);
        WriteConfig(vFile, []);
        return true;
    }

    private static void SaveEntries(IEnumerable<ConfigEntry> vEntries)
    {
        if (ReadConfig() is { } vFile)
            WriteConfig(vFile, vEntries);
    }

    /// <summary>
    /// The stored configuration, or null. An unreadable file is moved aside, where no later save overwrites it.
    /// </summary>
    private static JsonNode? ReadConfig()
    {
        ConfigWrite.Finish();
        if (!File.Exists(a_strConfigPath))
            return null;

        if (
            KQ_JSONCtrl.TryLoadFromFile(a_strConfigPath, out var vFile, out var strError)
            && vFile.Kind == JsonKind.Object
        )
        {
            return vFile;
        }

        Log.Warning($"The configuration cannot be read and is kept as {a_strConfigPath}{SetAsideSuffix}. {strError}");
        Storage.Try("set the configuration aside", () =>
            File.Move(a_strConfigPath, a_strConfigPath + SetAsideSuffix, overwrite: true)
        );
        return null;
    }

    private static void WriteConfig(JsonNode vFile, IEnumerable<ConfigEntry> vEntries)
    {
        foreach (var vEntry in vEntries)
            vEntry.Write(vFile);

        // On a full disk the earlier file stays whole and the game goes on with the values in memory.
        Storage.Try("save the configuration", () => KQ_JSONCtrl.SaveToFile(a_strConfigPath, vFile));
    }
}
