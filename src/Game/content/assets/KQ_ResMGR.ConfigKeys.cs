using static Orvane.Game.ConfigEntry;

namespace Orvane.Game;

// The keys of the local configuration. Their spelling and order are those of the files that players already have.
public partial class KQ_ResMGR
{
    public const string m_strKeyLanguage = "Language";
    public const string m_strAccountKEY = "Account ID";
    public const string m_strKeyBgmVolume = "BgmVolume";
    public const string m_strKeyRealTimeDuelInvite = "RealTimeDuelInvite";
    public const string m_strKeyUpgradeSelectOneLevel = "UpgradeSelectOneLevel";
    public const string m_strKeySuppressionAutoPotion = "SuppressionAutoPotion";
    public const string m_strKeyBattleAutoUsePotion = "BattleAutoUsePotion";
    public const string m_strKeySuppressionPotionState = "SuprressionAutoUsePotionState";
    public const string m_strKeyBattleFieldPotionState = "BattleFieldAutoUsePotionState";
    public const string m_strKeyAutoType = "AutoType";
    public const string m_strKeyBattlefieldInviteOption = "BattlefieldInviteOption";
    public const string m_strKeyNaverCafeApp = "NaverCafeApp";
    public const string m_strKeyUseCache = "UseCache";
    public const string m_strKeyAutoSellCode = "AutoSellCode";
    public const string m_strTutorialKEY = "Tutorial_{0}";

    private static readonly IReadOnlyList<(string Key, KQ_WebDownloadType Type)> DownloadVersionKeys =
    [
        ("Banner Version", KQ_WebDownloadType.banner),
        ("Package Version", KQ_WebDownloadType.package),
        ("Button Version", KQ_WebDownloadType.button_img),
        ("Localizaion Version", KQ_WebDownloadType.localization),
        ("Town Popup Version", KQ_WebDownloadType.town_popup),
        ("Town Package Version", KQ_WebDownloadType.town_package),
        ("Shop Popup Version", KQ_WebDownloadType.shop_popup),
    ];

    private ConfigEntry[] AllEntries() =>
    [
        Number("Bundle Version", () => m_iBundleVersion, value => m_iBundleVersion = value, BuiltInBundleVersion),
        Words(m_strKeyLanguage, () => Localization.Language, RestoreLanguage),
        .. IdentityEntries(Account),
        .. OptionEntries(),
        .. HabitEntries(),
        .. ExplanationEntries(),
        .. ReinforceEntries(),
        .. FeedbackEntries(),
        Flag(m_strKeyBattlefieldInviteOption, () => a_BattleFieldInviteOption, value => a_BattleFieldInviteOption = value),
        .. TutorialEntries(),
        .. DownloadVersionKeys.Select(entry => DownloadVersionEntry(entry.Key, entry.Type)),
        Number("WorldServerID", () => a_iWorldServerID, value => a_iWorldServerID = value),
        Number(m_strKeyNaverCafeApp, () => a_iNaverCafeApp, value => a_iNaverCafeApp = value),
        Step("GameSoundVolume", FullVolume, () => a_iGameSoundVolume, value => a_iGameSoundVolume = value, FullVolume),
        .. ClassLevelEntries(),
        Flag(m_strKeyUseCache, () => a_bUseCache, value => a_bUseCache = value),
        .. FieldHabitEntries(),
        .. Enumerable.Range(0, SlotCount).SelectMany(slot => MercenaryTitleEntries(slot).Append(MiniGameEntry(slot))),
    ];

    private static ConfigEntry[] IdentityEntries(KQ_AccountCtrl account) =>
    [
        Byte("Account Type", () => (byte)account.a_eAccountType, value => account.a_eAccountType = (KQ_AccountType)value, true),
        Words("Nick Name", () => account.a_strNickName, value => account.a_strNickName = value),
        Words(m_strAccountKEY, () => account.a_strAccountID, value => account.a_strAccountID = value),
        Long("Serial No", () => account.a_lSerialNO, value => account.a_lSerialNO = value),
        Byte("IconMode",
            () => (byte)account.a_eInventoryIconType, value => account.a_eInventoryIconType = (KQ_InventoryIconType)value, true),
    ];

    private ConfigEntry[] OptionEntries() =>
    [
        Number("AutoExpeditionVibration", () => a_AutoExpeditionVibration, value => a_AutoExpeditionVibration = value),
        Step(m_strKeyBgmVolume, TopVolumeStep, () => a_BackGroundMusicVolume, value => a_BackGroundMusicVolume = value),
        Flag("Controller", () => a_ControllerFixed, value => a_ControllerFixed = value),
        Flag(m_strKeyRealTimeDuelInvite, () => a_bRealtimeDuelInvite, value => a_bRealtimeDuelInvite = value),
        Flag(m_strKeyUpgradeSelectOneLevel, () => a_bSelectUpgradeOneLevel, value => a_bSelectUpgradeOneLevel = value),
        Number("AutoCloseScreen", () => a_AutoCloseScreen, value => a_AutoCloseScreen = value),
        Step("GraphicQuality", Quality.Names.Count - 1, () => a_GraphicQuality, value => a_GraphicQuality = value),
        Fraction(m_strKeySuppressionAutoPotion, () => a_SubjugateAutoUsePotion, value => a_SubjugateAutoUsePotion = value),
        Fraction(m_strKeyBattleAutoUsePotion, () => a_BattleFieldAutoUsePotion, value => a_BattleFieldAutoUsePotion = value),
        Step("EffectVolume", TopVolumeStep, () => a_EffectVolume, value => a_EffectVolume = value),
        Number("HideHelmet", () => a_HelmetHide, value => a_HelmetHide = value),
        Number("Vibration", () => a_Vibration, value => a_Vibration = value),
    ];

    /// <summary>What a player has chosen to spend and to leave to the game, in places that then no longer ask.</summary>
    private ConfigEntry[] HabitEntries() =>
    [
        Number(m_strKeyAutoType, () => (int)a_eAutoPlayType, value => a_eAutoPlayType = (KQ_AutoPlayType)value),
        Number("PremiumType", () => (int)a_eArenaPremiumType, value => a_eArenaPremiumType = (KQ_ShopPriceType)value,
            (int)KQ_ShopPriceType.arenakey),
        Flag("ArenaMessageBox", () => a_bArenaDoNotSeeAgain, value => a_bArenaDoNotSeeAgain = value),
        Number(m_strKeySuppressionPotionState, () => a_iSubjugateAutoUsePotionState, value => a_iSubjugateAutoUsePotionState = value),
        Number(m_strKeyBattleFieldPotionState,
            () => a_iBattleFieldAutoUsePotionState, value => a_iBattleFieldAutoUsePotionState = value),
        Number("UseGoldBoost", () => a_iUseGoldBoost, value => a_iUseGoldBoost = value),
        Number("UseExpBoost", () => a_iUseExpBoost, value => a_iUseExpBoost = value),
        Number("UseItemBoost", () => a_iUseItemBoost, value => a_iUseItemBoost = value),
    ];

    private ConfigEntry[] FieldHabitEntries() =>
    [
        Number(m_strKeyAutoSellCode, () => a_iSuppressionAutoSellCode, value => a_iSuppressionAutoSellCode = value, AutoSellOff),
        Flag("AutoAncientSkill", () => a_bAutoAncientSkill, value => a_bAutoAncientSkill = value),
    ];

    /// <summary>What belongs to the player and not to the machine.</summary>
    private ConfigEntry[] PlayerEntries() =>
    [
        .. HabitEntries(),
        .. FieldHabitEntries(),
        .. ExplanationEntries(),
        .. ReinforceEntries(),
        .. ClassLevelEntries(),
        .. Enumerable.Range(0, SlotCount).SelectMany(MercenaryTitleEntries),
    ];

    /// <summary>In the order of <see cref="KQ_ExplanatinTYPE"/>.</summary>
    private ConfigEntry[] ExplanationEntries() =>
    [
        Flag("SuppressionExplanation", () => a_CheckSuppressionExplanation, value => a_CheckSuppressionExplanation = value),
        Flag("BattlefieldExplanation", () => a_CheckBattlefieldExplanation, value => a_CheckBattlefieldExplanation = value),
        Flag("RaidExplanation", () => a_CheckRaidExplanation, value => a_CheckRaidExplanation = value),
        Flag("KayaExplanation", () => a_CheckKayaExplanation, value => a_CheckKayaExplanation = value),
        Flag("DailyExplanation", () => a_CheckDailyExplanation, value => a_CheckDailyExplanation = value),
        Flag("ArenaExplanation", () => a_CheckArenaExplanation, value => a_CheckArenaExplanation = value),
        Flag("GuildExplanation", () => a_CheckGuildExplanation, value => a_CheckGuildExplanation = value),
    ];

    /// <summary>In the order of <see cref="KQ_ReinforceCostType"/>.</summary>
    private ConfigEntry[] ReinforceEntries() =>
    [
        Byte("Reinforce_Normal", () => a_btReinforce_Normal, value => a_btReinforce_Normal = value),
        Byte("Reinforce_Premium", () => a_btReinforce_Premium, value => a_btReinforce_Premium = value),
        Byte("Reinforce_Back", () => a_btReinforce_Back, value => a_btReinforce_Back = value),
    ];

    private ConfigEntry[] FeedbackEntries() =>
    [
        Number("FBF", () => (int)a_eFeedbackFlag, value => a_eFeedbackFlag = (KQ_FeedbackFlag)value),
        Date("FBAWS", () => a_dtFeedbackAfterWardsSec, value => a_dtFeedbackAfterWardsSec = value),
        Number("FBSC3_7", () => a_iFeedbackStageClear3_7, value => a_iFeedbackStageClear3_7 = value),
    ];

    private static IEnumerable<ConfigEntry> TutorialEntries()
    {
        var tutorials = KQ_TutorialMGR.a_inst;
        return Enumerable.Range(0, (int)KQ_TutorialTYPE.Count).Select(type => Flag(
            string.Format(m_strTutorialKEY, type),
            () => tutorials.a_vCanINIT[type] && tutorials.a_vCanEXEC[type],
            value => tutorials.a_vCanINIT[type] = tutorials.a_vCanEXEC[type] = value));
    }

    private static ConfigEntry DownloadVersionEntry(string key, KQ_WebDownloadType type) =>
        Number(key, () => KQ_ShopMGR.a_inst.GetWebDownVER(type), value => KQ_ShopMGR.a_inst.SetWebDownVER(type, value));

    private IEnumerable<ConfigEntry> ClassLevelEntries() => Enumerable.Range(0, SlotCount)
        .Select(slot => Number($"ClassLevel{slot}", () => a_iClassLevel[slot], value => a_iClassLevel[slot] = value));

    private ConfigEntry[] MercenaryTitleEntries(int slot) =>
    [
        Number($"TitleMercenaryType_{slot}",
            () => (int)a_eTitleMercenaryType[slot], value => a_eTitleMercenaryType[slot] = (KQ_MercenaryKindType)value,
            (int)KQ_MercenaryKindType.None),

        // Stored the other way round: 0 means weekly.
        Flag($"TitleMercenaryWeek_{slot}", () => !a_bTitleMercenaryWeek[slot], value => a_bTitleMercenaryWeek[slot] = !value),
        Number($"TitleMercenaryGradeType_{slot}",
            () => (int)a_eTitleMercenaryGradeType[slot], value => a_eTitleMercenaryGradeType[slot] = (KQ_MercenaryGradeType)value),
    ];

    private ConfigEntry MiniGameEntry(int slot) =>
        Number($"MiniGameClearCount_{slot}", () => a_iMiniGameClearCount[slot], value => a_iMiniGameClearCount[slot] = value);
}
