namespace Orvane.Game;

// The player's options and remembered choices. A change holds at once; it reaches the file with its saver or the next
// whole save.
public partial class KQ_ResMGR
{
    private const int SlotCount = 3;
    private const int DefaultGraphicQuality = 2;
    private const int TopVolumeStep = 4;
    private const int FullVolume = 100;
    public const int AutoSellOff = 255;

    public float a_fWarmingUP { get; set; }

    public int a_GraphicQuality { get; set; } = DefaultGraphicQuality;

    /// <summary>The percentage of life at or below which subjugation stages use a potion.</summary>
    public double a_SubjugateAutoUsePotion { get; set; } = 33;

    /// <summary>The percentage of life at or below which battlefield stages use a potion.</summary>
    public double a_BattleFieldAutoUsePotion { get; set; } = 33;

    public int a_HelmetHide { get; set; }

    public bool a_ControllerFixed { get; set; }

    /// <summary>The master volume in percent.</summary>
    public int a_iGameSoundVolume { get; set; } = FullVolume;

    /// <summary>The music's volume, a step from 0 to 4.</summary>
    public int a_BackGroundMusicVolume
    {
        get;
        set => Sounds.MusicVolume = (field = value) / (float)TopVolumeStep;
    } = TopVolumeStep;

    /// <summary>The effects' volume, a step from 0 to 4.</summary>
    public int a_EffectVolume
    {
        get;
        set => Sounds.EffectVolume = (field = value) / (float)TopVolumeStep;
    } = TopVolumeStep;

    public int a_Vibration { get; set; } = 1;

    public int a_AutoExpeditionVibration { get; set; } = 1;

    /// <summary>0 keeps the screen awake; anything else leaves its sleep to the device.</summary>
    public int a_AutoCloseScreen { get; set; }

    public bool a_bPlayMovie { get; set; } = true;

    /// <summary>While on, the account sends no web calls and screens open no session.</summary>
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

    /// <summary>By character slot: the level at the last visit to the skill screen.</summary>
    public int[] a_iClassLevel { get; set; } = new int[SlotCount];

    public bool a_bRealtimeDuelInvite { get; set; }

    public bool a_bSelectUpgradeOneLevel { get; set; } = true;

    public DateTime a_dtFeedbackAfterWardsSec { get; set; } = DateTime.MinValue;

    public KQ_FeedbackFlag a_eFeedbackFlag { get; set; }

    public int a_iFeedbackStageClear3_7 { get; set; }

    /// <summary>
    /// The highest grade to sell in the low byte, a <see cref="KQ_SellCondition"/> in the next; 255 sells nothing.
    /// </summary>
    public int a_iSuppressionAutoSellCode { get; set; } = AutoSellOff;

    public bool a_bAutoAncientSkill { get; set; }

    /// <summary>Whether the player has ever drunk a potion, and so knows how.</summary>
    public bool a_bHasUsedPotion { get; set; }

    public KQ_MercenaryKindType[] a_eTitleMercenaryType { get; set; } =
    [.. Enumerable.Repeat(KQ_MercenaryKindType.None, SlotCount)];

    public bool[] a_bTitleMercenaryWeek { get; set; } = new bool[SlotCount];

    public KQ_MercenaryGradeType[] a_eTitleMercenaryGradeType { get; set; } = new KQ_MercenaryGradeType[SlotCount];

    public int[] a_iMiniGameClearCount { get; set; } = new int[SlotCount];

    public bool a_bUseCache { get; set; }

    public bool a_bIsLowDevice { get; set; }

    /// <summary>True until the town has opened the forum by itself, which it does once a run.</summary>
    public bool m_bCafeOpenCheck { get; set; } = true;

    public bool a_bUseCafeWidget => !a_bIsLowDevice && a_iNaverCafeApp > 0;

    public bool a_UsingAncientForce => true;

    /// <summary>Whether a newly found item falls under the player's rule for selling loot.</summary>
    public bool IsAutoSellItem(KQ_ItemBase? vITEM)
    {
        if (
            a_iSuppressionAutoSellCode == AutoSellOff
            || vITEM is not { a_vItemData: not null, a_dicItemOptions.Count: > 0 and var iOptions }
        )
        {
            return false;
        }

        var eLimit = (KQ_ItemGradeType)(a_iSuppressionAutoSellCode & 0xFF);
        return vITEM.a_eGrade <= eLimit
            && (KQ_SellCondition)((a_iSuppressionAutoSellCode >> 8) & 0xFF) switch
            {
                KQ_SellCondition.none => true,
                KQ_SellCondition.under3 => vITEM.a_eGrade < eLimit || iOptions < 3,
                KQ_SellCondition.under2 => vITEM.a_eGrade < eLimit || iOptions < 2,
                _ => false,
            };
    }
}
