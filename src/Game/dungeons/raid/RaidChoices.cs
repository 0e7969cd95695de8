namespace Orvane.Game;

/// <summary>One difficulty of the party raid.</summary>
public class KQ_RaidDifficultyItemCtrl : KQ_SimpleComp
{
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
        (difficulty, a_vStageDATA, m_vSelectResponse) = (eDifficulty, vStage, select);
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

/// <summary>The reward card of one kind of gear. It has an entry of the catalogue for each difficulty.</summary>
public class KQ_RaidRewardSlotCtrl : KQ_SimpleComp
{
    [TextKey]
    private static readonly IReadOnlyList<string> kREWARDTITLEs =
    [
        "text_key_ui_weapon_summon_ticket",
        "text_key_ui_armor_summon_ticket",
        "text_key_ui_subweapon_ticket",
        "text_key_ui_acaccessory_summon_ticket",
    ];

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

    [Needed]
    public SceneObject m_vSelectTween = null!;

    private KQ_ShopData[] m_vDifficultyByReward = [];
    private Action<KQ_RaidRewardKindType>? m_vResponse;

    public KQ_RaidRewardKindType a_eRewardType { get; private set; } = KQ_RaidRewardKindType.count;

    public bool IsSelect => m_vSelectTween.Active;

    /// <summary>Of the difficulty that it shows; 0 without an entry.</summary>
    public int a_iGambleGroupID { get; private set; }

    public void InitRaidReward(
        KQ_RaidRewardKindType eKind,
        Action<KQ_RaidRewardKindType> select,
        IEnumerable<KQ_ShopData> vEntries
    )
    {
        (a_eRewardType, m_vResponse, m_vDifficultyByReward) = (eKind, select, [.. vEntries]);
        ResetFormatKEY(m_vTITLE, kREWARDTITLEs[(int)eKind]);
        m_vICON.SpriteName = kICONs[(int)eKind];
    }

    public void ResetRewardINFO(KQ_RaidStageDifficulty eDifficulty)
    {
        var vEntry = Array.Find(m_vDifficultyByReward, vOne => vOne.a_btDifficult == (int)eDifficulty);
        (a_iGambleGroupID, m_vButton.Usable) = (vEntry?.a_iGambleGroupID ?? 0, vEntry != null);
        ResetFormatKEY(m_vRating, vEntry?.a_strContents);
        ResetFormatKEY(m_vQuantity, "text_key_ui_format_magnification_val", vEntry?.a_iRank ?? 0);
    }

    public bool DoSelectReward(KQ_RaidRewardKindType eKind)
    {
        m_vSelectTween.SetActive(m_vButton.Chosen = eKind == a_eRewardType);
        return IsSelect;
    }

    public void TrySelectReward() => m_vResponse?.Invoke(a_eRewardType);
}

/// <summary>One of the three places in a raid's party.</summary>
public class KQ_RaidInviteSlotCtrl : KQ_SimpleComp
{
    public KQ_RaidSlotInfo m_eSLOTINDEX = KQ_RaidSlotInfo.count;

    /// <summary>Its look with somebody in it, and without.</summary>
    public SceneObject?[]? m_vSlotState;

    [Needed]
    public Sprite m_vFaceIcon = null!;

    [Needed]
    public Label? m_vNickName,
        m_vRating;

    private KQ_CharacterDB? m_vCharDB;

    public KQ_RaidSlotInfo eINDEX => m_eSLOTINDEX;

    public bool IsEmpty => m_vCharDB == null;

    public void ResetSLOT(KQ_CharacterDB? vRecord, string strNickName, KQ_StageData? vStage)
    {
        m_vCharDB = vRecord;
        ResetFormatKEY(m_vNickName, m_strValueKEY, ColourTags.Escape(strNickName));
        CalcSLOTSTATE(vStage);
    }

    public void CalcSLOTSTATE(KQ_StageData? vStage)
    {
        m_vSlotState.ShowOnly(IsEmpty ? 1 : 0);
        if (m_vCharDB == null)
            return;
        m_vFaceIcon.SpriteName = m_vCharDB.a_strUIIcon;
        DungeonMenu.ShowRating(m_vRating, DungeonMenu.GetRatingInStage(vStage, m_vCharDB));
    }
}

/// <summary>A request to join a raid, with its difficulty and price.</summary>
public class KQ_InviteRaidScreenCtrl : KQ_SimpleComp
{
    public Label? m_vMsgLabel,
        m_vStageLevelLabel,
        m_vKeyCountLabel;

    public void UpdateKeyCount()
    {
        if (Account is var vAccount && vAccount.GetCharacterDB() != null)
        {
            ResetFormatKEY(
                m_vKeyCountLabel,
                "text_key_ui_format_key_count",
                1,
                vAccount.GetResources(KQ_ResourceType.raid_key)
            );
        }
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
