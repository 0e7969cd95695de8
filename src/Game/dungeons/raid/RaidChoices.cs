namespace Orvane.Game;

/// <summary>Entry of a difficulty in the menu of the party raid.</summary>
public class KQ_RaidDifficultyItemCtrl : KQ_SimpleComp
{
    /// <summary>Names of the difficulties, by <see cref="KQ_RaidStageDifficulty"/>.</summary>
    [TextKey]
    public static readonly IReadOnlyList<string> NameKeys =
    [
        "text_key_stage_very_easy",
        "text_key_stage_easy",
        "text_key_stage_normal",
        "text_key_stage_difficult",
        "text_key_stage_very_difficult",
    ];

    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public Label? m_vItemName,
        m_vItemLevel,
        m_vItemRcommValue;

    /// <summary>Shown while the difficulty is locked.</summary>
    [Needed]
    public SceneObject m_vLock = null!;

    private Action<KQ_RaidStageDifficulty>? m_vSelectResponse;

    public KQ_RaidStageDifficulty difficulty { get; private set; } = KQ_RaidStageDifficulty.count;

    public KQ_StageData? a_vStageDATA { get; private set; }

    public void ResetITEM(
        KQ_RaidStageDifficulty eDifficulty,
        KQ_StageData vStage,
        Action<KQ_RaidStageDifficulty>? select
    )
    {
        difficulty = eDifficulty;
        a_vStageDATA = vStage;
        m_vSelectResponse = select;
        ResetDifficultyInfo(vStage);
    }

    public void UpdateSelectITEM(KQ_RaidStageDifficulty eDifficulty) => m_vButton.Chosen = eDifficulty == difficulty;

    public void DoSelectResponse() => m_vSelectResponse?.Invoke(difficulty);

    private void ResetDifficultyInfo(KQ_StageData vStage)
    {
        ResetFormatKEY(m_vItemName, vStage.a_strNameKey);
        ResetFormatKEY(m_vItemLevel, NameKeys.ElementAtOrDefault((int)difficulty));
        DungeonMenu.ShowRating(m_vItemRcommValue, KQ_CoreLevelData.GetCoreLevelData(vStage.a_iCoreLevel));
        m_vLock.SetActive(!DungeonMenu.IsUnlocked(vStage));
    }
}

/// <summary>
/// Reward card for a kind of gear. The shop has an entry for each difficulty, and the card shows that of the selected
/// one.
/// </summary>
public class KQ_RaidRewardSlotCtrl : KQ_SimpleComp
{
    /// <summary>Names by <see cref="KQ_RaidRewardKindType"/>.</summary>
    [TextKey]
    private static readonly IReadOnlyList<string> kREWARDTITLEs =
    [
        "text_key_ui_weapon_summon_ticket",
        "text_key_ui_armor_summon_ticket",
        "text_key_ui_subweapon_ticket",
        "text_key_ui_acaccessory_summon_ticket",
    ];

    /// <summary>Pictures by <see cref="KQ_RaidRewardKindType"/>.</summary>
    private static readonly IReadOnlyList<string> kICONs =
    [
        "card_weapon_gold",
        "card_armor_n_weapon_gold",
        "card_sub_armor_gold",
        "card_accessory_gold",
    ];

    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public Label? m_vTITLE,
        m_vRating,
        m_vQuantity;

    [Needed]
    public Sprite m_vICON = null!;

    /// <summary>Shown while the card is selected.</summary>
    [Needed]
    public SceneObject m_vSelectTween = null!;

    /// <summary>The shop entries of this kind of gear, one for each difficulty.</summary>
    private KQ_ShopData[] m_vDifficultyByReward = [];
    private Action<KQ_RaidRewardKindType>? m_vResponse;

    public KQ_RaidRewardKindType a_eRewardType { get; private set; } = KQ_RaidRewardKindType.count;

    public bool IsSelect => m_vSelectTween.Active;

    /// <summary>Id of the reward group for the selected difficulty, or 0 if the shop has none.</summary>
    public int a_iGambleGroupID { get; private set; }

    /// <summary>Sets up the card for a kind of gear.</summary>
    public void InitRaidReward(
        KQ_RaidRewardKindType eKind,
        Action<KQ_RaidRewardKindType> select,
        IEnumerable<KQ_ShopData> vEntries
    )
    {
        a_eRewardType = eKind;
        m_vResponse = select;
        m_vDifficultyByReward = [.. vEntries];
        ResetFormatKEY(m_vTITLE, kREWARDTITLEs[(int)eKind]);
        m_vICON.SpriteName = kICONs[(int)eKind];
    }

    /// <summary>Shows the reward for a difficulty. Without a shop entry, the card cannot be selected.</summary>
    public void ResetRewardINFO(KQ_RaidStageDifficulty eDifficulty)
    {
        var vEntry = Array.Find(m_vDifficultyByReward, vOffer => vOffer.a_btDifficult == (int)eDifficulty);
        a_iGambleGroupID = vEntry?.a_iGambleGroupID ?? 0;
        m_vButton.Usable = vEntry != null;
        ResetFormatKEY(m_vRating, vEntry?.a_strContents);
        ResetFormatKEY(m_vQuantity, "text_key_ui_format_magnification_val", vEntry?.a_iRank ?? 0);
    }

    /// <summary>Highlights the card if it is the selected one, and returns whether it is.</summary>
    public bool DoSelectReward(KQ_RaidRewardKindType eKind)
    {
        bool bIsSelected = eKind == a_eRewardType;
        m_vButton.Chosen = bIsSelected;
        m_vSelectTween.SetActive(bIsSelected);
        return IsSelect;
    }

    public void TrySelectReward() => m_vResponse?.Invoke(a_eRewardType);
}

/// <summary>One of the three slots in the party of a raid.</summary>
public class KQ_RaidInviteSlotCtrl : KQ_SimpleComp
{
    public KQ_RaidSlotInfo m_eSLOTINDEX = KQ_RaidSlotInfo.count;

    /// <summary>[0] shown while the slot is taken, [1] shown while it is free.</summary>
    public SceneObject?[]? m_vSlotState;

    [Needed]
    public Sprite m_vFaceIcon = null!;

    [Needed]
    public Label? m_vNickName,
        m_vRating;

    /// <summary>The hero in this slot, or null if it is free.</summary>
    private KQ_CharacterDB? m_vCharDB;

    public KQ_RaidSlotInfo eINDEX => m_eSLOTINDEX;

    public bool IsEmpty => m_vCharDB == null;

    /// <summary>Puts a hero into the slot. Null makes it free.</summary>
    /// <param name="vStage">Stage for which the rating is shown.</param>
    public void ResetSLOT(KQ_CharacterDB? vRecord, object vName, KQ_StageData? vStage)
    {
        m_vCharDB = vRecord;
        ResetFormatKEY(m_vNickName, PlainValueKey, vName);
        CalcSLOTSTATE(vStage);
    }

    /// <summary>Shows the slot with the rating that its hero has in a stage.</summary>
    public void CalcSLOTSTATE(KQ_StageData? vStage)
    {
        m_vSlotState.ShowOnly(IsEmpty ? 1 : 0);
        if (m_vCharDB == null)
            return;

        m_vFaceIcon.SpriteName = m_vCharDB.a_strUIIcon;
        DungeonMenu.ShowRating(m_vRating, DungeonMenu.GetRatingInStage(vStage, m_vCharDB));
    }
}

/// <summary>Message in which another player asks the player to join a raid, with its difficulty and price.</summary>
public class KQ_InviteRaidScreenCtrl : KQ_SimpleComp
{
    public Label? m_vMsgLabel,
        m_vStageLevelLabel,
        m_vKeyCountLabel;

    /// <summary>Shows how many of the player's dungeon keys the raid costs.</summary>
    public void UpdateKeyCount()
    {
        var vAccount = Account;
        if (vAccount.GetCharacterDB() == null)
            return;

        long lKeys = vAccount.GetResources(KQ_ResourceType.raid_key);
        ResetFormatKEY(m_vKeyCountLabel, "text_key_ui_format_key_count", 1, lKeys);
    }

    public void UpdateMsg(string strName) =>
        ResetFormatKEY(m_vMsgLabel, "text_key_format_participation_raid_req", ColourTags.Escape(strName));

    public void UpdateStageLevel(KQ_RaidStageDifficulty eDifficulty) =>
        ResetFormatKEY(m_vStageLevelLabel, KQ_RaidDifficultyItemCtrl.NameKeys.ElementAtOrDefault((int)eDifficulty));

    protected override void OnCreate()
    {
        base.OnCreate();
        UpdateKeyCount();
    }
}
