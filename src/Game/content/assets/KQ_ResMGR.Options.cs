namespace Orvane.Game;

// The player's options, and what they have selected last. Changes apply at once. They are written to the configuration
// by the Save methods in KQ_ResMGR.Config.cs.
public partial class KQ_ResMGR
{
    /// <summary>The value of <see cref="a_iSuppressionAutoSellCode"/> while the automatic sale is off.</summary>
    public const int AutoSellOff = 255;

    /// <summary>Number of heroes that an account can have.</summary>
    private const int SlotCount = 3;
    private const int DefaultGraphicQuality = 2;
    private const int MaxVolumeStep = 4;
    private const int FullVolume = 100;

    public float a_fWarmingUP { get; set; }

    public int a_GraphicQuality { get; set; } = DefaultGraphicQuality;

    /// <summary>
    /// In the Trial of Valour, the game uses a potion if the hero has this percentage of their health or less.
    /// </summary>
    public double a_SubjugateAutoUsePotion { get; set; } = 33;

    /// <summary>
    /// In the Battlefield, the game uses a potion if the hero has this percentage of their health or less.
    /// </summary>
    public double a_BattleFieldAutoUsePotion { get; set; } = 33;

    public int a_HelmetHide { get; set; }

    public bool a_ControllerFixed { get; set; }

    /// <summary>Volume of the whole game in percent.</summary>
    public int a_iGameSoundVolume { get; set; } = FullVolume;

    /// <summary>Volume of the music, from 0 to 4.</summary>
    public int a_BackGroundMusicVolume
    {
        get;
        set
        {
            field = value;
            Sounds.MusicVolume = value / (float)MaxVolumeStep;
        }
    } = MaxVolumeStep;

    /// <summary>Volume of the effects, from 0 to 4.</summary>
    public int a_EffectVolume
    {
        get;
        set
        {
            field = value;
            Sounds.EffectVolume = value / (float)MaxVolumeStep;
        }
    } = MaxVolumeStep;

    public int a_Vibration { get; set; } = 1;

    public int a_AutoExpeditionVibration { get; set; } = 1;

    /// <summary>0 if the screen stays on. Otherwise the device can turn it off.</summary>
    public int a_AutoCloseScreen { get; set; }

    public bool a_bPlayMovie { get; set; } = true;

    /// <summary>True if the game sends no web calls and enters no rooms.</summary>
    public bool a_bOFFLINE { get; set; }

    public KQ_AutoPlayType a_eAutoPlayType { get; set; }

    public KQ_ShopPriceType a_eArenaPremiumType { get; set; } = KQ_ShopPriceType.arenakey;

    public bool a_bArenaDoNotSeeAgain { get; set; }

    public int a_iSubjugateAutoUsePotionState { get; set; }

    public int a_iBattleFieldAutoUsePotionState { get; set; }

    public int a_iUseGoldBoost { get; set; }

    public int a_iUseExpBoost { get; set; }

    public int a_iUseItemBoost { get; set; }

    public bool a_CheckSuppressionExplanation { get; set; }

    public bool a_CheckBattlefieldExplanation { get; set; }

    public bool a_CheckRaidExplanation { get; set; }

    public bool a_CheckKayaExplanation { get; set; }

    public bool a_CheckDailyExplanation { get; set; }

    public bool a_CheckArenaExplanation { get; set; }

    public bool a_CheckGuildExplanation { get; set; }

    public byte a_btReinforce_Normal { get; set; }

    public byte a_btReinforce_Premium { get; set; }

    public byte a_btReinforce_Back { get; set; }

    public bool a_BattleFieldInviteOption { get; set; } = true;

    public int a_iWorldServerID { get; set; }

    public int a_iNaverCafeApp { get; set; }

    /// <summary>For each hero, their level at the last visit to the skill screen.</summary>
    public int[] a_iClassLevel { get; set; } = new int[SlotCount];

    public bool a_bRealtimeDuelInvite { get; set; }

    public bool a_bSelectUpgradeOneLevel { get; set; } = true;

    public DateTime a_dtFeedbackAfterWardsSec { get; set; } = DateTime.MinValue;

    public KQ_FeedbackFlag a_eFeedbackFlag { get; set; }

    public int a_iFeedbackStageClear3_7 { get; set; }

    /// <summary>
    /// Settings of the automatic sale. The lowest byte is the highest grade that is sold, and the next byte is a
    /// <see cref="KQ_SellCondition"/>.
    /// </summary>
    public int a_iSuppressionAutoSellCode { get; set; } = AutoSellOff;

    /// <summary>Highest grade of the items that are sold automatically.</summary>
    public KQ_ItemGradeType HighestSoldGrade => (KQ_ItemGradeType)(a_iSuppressionAutoSellCode & 0xFF);

    /// <summary>Says which items of <see cref="HighestSoldGrade"/> are sold.</summary>
    private KQ_SellCondition SellCondition => (KQ_SellCondition)((a_iSuppressionAutoSellCode >> 8) & 0xFF);

    public bool a_bAutoAncientSkill { get; set; }

    /// <summary>True if the player has used a potion before. Then the game does not explain potions any more.</summary>
    public bool a_bHasUsedPotion { get; set; }

    public KQ_MercenaryKindType[] a_eTitleMercenaryType { get; set; } =
    [.. Enumerable.Repeat(KQ_MercenaryKindType.None, SlotCount)];

    public bool[] a_bTitleMercenaryWeek { get; set; } = new bool[SlotCount];

    public KQ_MercenaryGradeType[] a_eTitleMercenaryGradeType { get; set; } = new KQ_MercenaryGradeType[SlotCount];

    public int[] a_iMiniGameClearCount { get; set; } = new int[SlotCount];

    public bool a_bUseCache { get; set; }

    public bool a_bIsLowDevice { get; set; }

    /// <summary>
    /// True until the town has opened the forum by itself. It does this only once after the start of the game.
    /// </summary>
    public bool m_bCafeOpenCheck { get; set; } = true;

    public bool a_bUseCafeWidget => !a_bIsLowDevice && a_iNaverCafeApp > 0;

    public bool a_UsingAncientForce => true;

    /// <summary>
    /// Returns true if the player's settings for the automatic sale apply to a found item. Items without random options
    /// are never sold.
    /// </summary>
    public bool IsAutoSellItem(KQ_ItemBase? vITEM)
    {
        if (a_iSuppressionAutoSellCode == AutoSellOff || vITEM?.a_vItemData == null)
            return false;

        int iOptionCount = vITEM.a_dicItemOptions.Count;
        if (iOptionCount == 0 || vITEM.a_eGrade > HighestSoldGrade)
            return false;

        // The condition restricts only the highest grade.
        bool isLowerGrade = vITEM.a_eGrade < HighestSoldGrade;
        return SellCondition switch
        {
            KQ_SellCondition.none => true,
            KQ_SellCondition.under3 => isLowerGrade || iOptionCount < 3,
            KQ_SellCondition.under2 => isLowerGrade || iOptionCount < 2,
            _ => false,
        };
    }
}
