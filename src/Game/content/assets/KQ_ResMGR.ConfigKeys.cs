using static Orvane.Game.ConfigEntry;

namespace Orvane.Game;

// The values of the local configuration. Names and order must stay as they are, because players have such files
// already.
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
    public const string m_strKeyHasDrunk = "HasDrunk";
    public const string m_strTutorialKEY = "Tutorial_{0}";

    /// <summary>Names of the versions of downloaded pictures and texts.</summary>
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
            Number("Bundle Version", () => m_iBundleVersion, iValue => m_iBundleVersion = iValue, BuiltInBundleVersion),
            Words(m_strKeyLanguage, () => Localization.Language, RestoreLanguage),
            .. IdentityEntries(Account),
            .. OptionEntries(),
            .. HabitEntries(),
            .. ExplanationEntries(),
            .. ReinforceEntries(),
            .. FeedbackEntries(),
            Flag(
                m_strKeyBattlefieldInviteOption,
                () => a_BattleFieldInviteOption,
                bValue => a_BattleFieldInviteOption = bValue
            ),
            .. TutorialEntries(),
            .. DownloadVersionKeys.Select(vEntry => DownloadVersionEntry(vEntry.Key, vEntry.Type)),
            Number("WorldServerID", () => a_iWorldServerID, iValue => a_iWorldServerID = iValue),
            Number(m_strKeyNaverCafeApp, () => a_iNaverCafeApp, iValue => a_iNaverCafeApp = iValue),
            Step(
                "GameSoundVolume",
                FullVolume,
                () => a_iGameSoundVolume,
                iValue => a_iGameSoundVolume = iValue,
                FullVolume
            ),
            .. ClassLevelEntries(),
            Flag(m_strKeyUseCache, () => a_bUseCache, bValue => a_bUseCache = bValue),
            .. FieldHabitEntries(),
            .. Enumerable
                .Range(0, SlotCount)
                .SelectMany(iSlot => MercenaryTitleEntries(iSlot).Append(MiniGameEntry(iSlot))),
            Words("Content Source", () => m_strContentSource, strValue => m_strContentSource = strValue),
        ];

    /// <summary>Who has signed in last, and how.</summary>
    private static ConfigEntry[] IdentityEntries(KQ_AccountCtrl vAccount) =>
        [
            Byte(
                "Account Type",
                () => (byte)vAccount.a_eAccountType,
                btValue => vAccount.a_eAccountType = (KQ_AccountType)btValue,
                keepWhenMissing: true
            ),
            Words("Nick Name", () => vAccount.a_strNickName, strValue => vAccount.a_strNickName = strValue),
            Words(m_strAccountKEY, () => vAccount.a_strAccountID, strValue => vAccount.a_strAccountID = strValue),
            Long("Serial No", () => vAccount.a_lSerialNO, lValue => vAccount.a_lSerialNO = lValue),
            Byte(
                "IconMode",
                () => (byte)vAccount.a_eInventoryIconType,
                btValue => vAccount.a_eInventoryIconType = (KQ_InventoryIconType)btValue,
                keepWhenMissing: true
            ),
        ];

    /// <summary>Options of the device, which are valid for all players.</summary>
    private ConfigEntry[] OptionEntries() =>
        [
            Number(
                "AutoExpeditionVibration",
                () => a_AutoExpeditionVibration,
                iValue => a_AutoExpeditionVibration = iValue
            ),
            Step(
                m_strKeyBgmVolume,
                MaxVolumeStep,
                () => a_BackGroundMusicVolume,
                iValue => a_BackGroundMusicVolume = iValue
            ),
            Flag("Controller", () => a_ControllerFixed, bValue => a_ControllerFixed = bValue),
            Flag(m_strKeyRealTimeDuelInvite, () => a_bRealtimeDuelInvite, bValue => a_bRealtimeDuelInvite = bValue),
            Flag(
                m_strKeyUpgradeSelectOneLevel,
                () => a_bSelectUpgradeOneLevel,
                bValue => a_bSelectUpgradeOneLevel = bValue
            ),
            Number("AutoCloseScreen", () => a_AutoCloseScreen, iValue => a_AutoCloseScreen = iValue),
            Step(
                "GraphicQuality",
                Quality.Names.Count - 1,
                () => a_GraphicQuality,
                iValue => a_GraphicQuality = iValue
            ),
            Fraction(
                m_strKeySuppressionAutoPotion,
                () => a_SubjugateAutoUsePotion,
                dValue => a_SubjugateAutoUsePotion = dValue
            ),
            Fraction(
                m_strKeyBattleAutoUsePotion,
                () => a_BattleFieldAutoUsePotion,
                dValue => a_BattleFieldAutoUsePotion = dValue
            ),
            Step("EffectVolume", MaxVolumeStep, () => a_EffectVolume, iValue => a_EffectVolume = iValue),
            Number("HideHelmet", () => a_HelmetHide, iValue => a_HelmetHide = iValue),
            Number("Vibration", () => a_Vibration, iValue => a_Vibration = iValue),
        ];

    /// <summary>
    /// What the player has selected when they played last: automatic play, potions, boosts, and how they pay for duels.
    /// </summary>
    private ConfigEntry[] HabitEntries() =>
        [
            Number(m_strKeyAutoType, () => (int)a_eAutoPlayType, iValue => a_eAutoPlayType = (KQ_AutoPlayType)iValue),
            Number(
                "PremiumType",
                () => (int)a_eArenaPremiumType,
                iValue => a_eArenaPremiumType = (KQ_ShopPriceType)iValue,
                (int)KQ_ShopPriceType.arenakey
            ),
            Flag("ArenaMessageBox", () => a_bArenaDoNotSeeAgain, bValue => a_bArenaDoNotSeeAgain = bValue),
            Number(
                m_strKeySuppressionPotionState,
                () => a_iSubjugateAutoUsePotionState,
                iValue => a_iSubjugateAutoUsePotionState = iValue
            ),
            Number(
                m_strKeyBattleFieldPotionState,
                () => a_iBattleFieldAutoUsePotionState,
                iValue => a_iBattleFieldAutoUsePotionState = iValue
            ),
            Number("UseGoldBoost", () => a_iUseGoldBoost, iValue => a_iUseGoldBoost = iValue),
            Number("UseExpBoost", () => a_iUseExpBoost, iValue => a_iUseExpBoost = iValue),
            Number("UseItemBoost", () => a_iUseItemBoost, iValue => a_iUseItemBoost = iValue),
        ];

    /// <summary>
    /// What the player has selected for automatic sales and skills, and what they have found or used.
    /// </summary>
    private ConfigEntry[] FieldHabitEntries() =>
        [
            Number(
                m_strKeyAutoSellCode,
                () => a_iSuppressionAutoSellCode,
                iValue => a_iSuppressionAutoSellCode = iValue,
                AutoSellOff
            ),
            Flag("AutoAncientSkill", () => a_bAutoAncientSkill, bValue => a_bAutoAncientSkill = bValue),
            Flag(m_strKeyHasDrunk, () => a_bHasUsedPotion, bValue => a_bHasUsedPotion = bValue),
        ];

    /// <summary>All values that are reset when another player signs in.</summary>
    private ConfigEntry[] PlayerEntries() =>
        [
            .. HabitEntries(),
            .. FieldHabitEntries(),
            .. ReinforceEntries(),
            .. Enumerable.Range(0, SlotCount).SelectMany(MercenaryTitleEntries),
        ];

    /// <summary>
    /// Which explanations of modes the player has seen. The index is a <see cref="KQ_ExplanatinTYPE"/>.
    /// </summary>
    private ConfigEntry[] ExplanationEntries() =>
        [
            Flag(
                "SuppressionExplanation",
                () => a_CheckSuppressionExplanation,
                bValue => a_CheckSuppressionExplanation = bValue
            ),
            Flag(
                "BattlefieldExplanation",
                () => a_CheckBattlefieldExplanation,
                bValue => a_CheckBattlefieldExplanation = bValue
            ),
            Flag("RaidExplanation", () => a_CheckRaidExplanation, bValue => a_CheckRaidExplanation = bValue),
            Flag("KayaExplanation", () => a_CheckKayaExplanation, bValue => a_CheckKayaExplanation = bValue),
            Flag("DailyExplanation", () => a_CheckDailyExplanation, bValue => a_CheckDailyExplanation = bValue),
            Flag("ArenaExplanation", () => a_CheckArenaExplanation, bValue => a_CheckArenaExplanation = bValue),
            Flag("GuildExplanation", () => a_CheckGuildExplanation, bValue => a_CheckGuildExplanation = bValue),
        ];

    /// <summary>
    /// Whether the smithy no longer asks before it reinforces an item. The index is a
    /// <see cref="KQ_ReinforceCostType"/>.
    /// </summary>
    private ConfigEntry[] ReinforceEntries() =>
        [
            Byte("Reinforce_Normal", () => a_btReinforce_Normal, btValue => a_btReinforce_Normal = btValue),
            Byte("Reinforce_Premium", () => a_btReinforce_Premium, btValue => a_btReinforce_Premium = btValue),
            Byte("Reinforce_Back", () => a_btReinforce_Back, btValue => a_btReinforce_Back = btValue),
        ];

    /// <summary>Whether and when the game asks the player for a review.</summary>
    private ConfigEntry[] FeedbackEntries() =>
        [
            Number("FBF", () => (int)a_eFeedbackFlag, iValue => a_eFeedbackFlag = (KQ_FeedbackFlag)iValue),
            Date("FBAWS", () => a_dtFeedbackAfterWardsSec, dtValue => a_dtFeedbackAfterWardsSec = dtValue),
            Number("FBSC3_7", () => a_iFeedbackStageClear3_7, iValue => a_iFeedbackStageClear3_7 = iValue),
        ];

    /// <summary>Whether the player still has to finish each tutorial.</summary>
    private static IEnumerable<ConfigEntry> TutorialEntries()
    {
        var vDueInFile = KQ_TutorialMGR.a_inst.a_vCanINIT;
        var vDueNow = KQ_TutorialMGR.a_inst.a_vCanEXEC;
        for (int i = 0; i < (int)KQ_TutorialTYPE.Count; i++)
        {
            // A tutorial counts as finished if the file says so, or if the player has finished it since.
            int iType = i;
            yield return Flag(
                string.Format(m_strTutorialKEY, iType),
                () => vDueInFile[iType] && vDueNow[iType],
                bValue =>
                {
                    vDueInFile[iType] = bValue;
                    vDueNow[iType] = bValue;
                }
            );
        }
    }

    private static ConfigEntry DownloadVersionEntry(string strKey, KQ_WebDownloadType eType) =>
        Number(
            strKey,
            () => KQ_ShopMGR.a_inst.GetWebDownVER(eType),
            iValue => KQ_ShopMGR.a_inst.SetWebDownVER(eType, iValue)
        );

    /// <summary>For each hero, their level at the last visit to the skill screen.</summary>
    private IEnumerable<ConfigEntry> ClassLevelEntries() =>
        Enumerable
            .Range(0, SlotCount)
            .Select(iSlot =>
                Number($"ClassLevel{iSlot}", () => a_iClassLevel[iSlot], iValue => a_iClassLevel[iSlot] = iValue)
            );

    /// <summary>The mercenary title that a hero shows.</summary>
    private ConfigEntry[] MercenaryTitleEntries(int iSlot) =>
        [
            Number(
                $"TitleMercenaryType_{iSlot}",
                () => (int)a_eTitleMercenaryType[iSlot],
                iValue => a_eTitleMercenaryType[iSlot] = (KQ_MercenaryKindType)iValue,
                (int)KQ_MercenaryKindType.None
            ),
            // In the file, 0 means weekly.
            Flag(
                $"TitleMercenaryWeek_{iSlot}",
                () => !a_bTitleMercenaryWeek[iSlot],
                bValue => a_bTitleMercenaryWeek[iSlot] = !bValue
            ),
            Number(
                $"TitleMercenaryGradeType_{iSlot}",
                () => (int)a_eTitleMercenaryGradeType[iSlot],
                iValue => a_eTitleMercenaryGradeType[iSlot] = (KQ_MercenaryGradeType)iValue
            ),
        ];

    private ConfigEntry MiniGameEntry(int iSlot) =>
        Number(
            $"MiniGameClearCount_{iSlot}",
            () => a_iMiniGameClearCount[iSlot],
            iValue => a_iMiniGameClearCount[iSlot] = iValue
        );
}
