namespace Orvane.Game;

// Party member slots and the damage board.
// The slots show the other members only. The board's first row is the player's own, so slot 0 belongs to row 1.
public partial class KQ_GamePanelCtrl
{
    private const int DamageRowCount = 3;

    /// <summary>Party member slots. All are hidden at first.</summary>
    public SceneObject?[]? m_vBotInfo;

    /// <summary>Nicknames, by slot.</summary>
    public Label?[]? m_vBotName;

    /// <summary>Class portraits, by slot.</summary>
    public Sprite?[]? m_vBotIcon;

    /// <summary>
    /// Buttons for commanding a mercenary, by slot. Only shown to the player who hired the mercenary.
    /// </summary>
    public SceneObject?[]? m_vMercenarySkillRoot;

    /// <summary>Rows of the damage board. All but the first are hidden at first.</summary>
    public SceneObject?[]? m_vDamageRows;

    /// <summary>Class portraits, by row. They tell the player's own heroes apart, who all have the same name.</summary>
    public Sprite?[]? m_vDamageFaces;

    /// <summary>Damage, percentage and title, by row.</summary>
    public Label?[]? m_vDamageCalcLabel,
        m_vDamageCalcPercentLabel,
        m_vDamageCalcTitleLabel;

    /// <summary>Damage bars, by row.</summary>
    public ProgressBar?[]? m_vDamageSlider;

    // Nicknames by slot. They cannot be read back from the labels, which may shorten a long name.
    private readonly Dictionary<int, string> m_dicSlotPlayers = [];

    // Damage dealt to the bosses, by unit id.
    private readonly Dictionary<long, long> m_dicBossDamage = [];

    private long[]? m_lMercenaryID;

    /// <summary>Share of the bosses' total health that each member has taken, from 0 to 1, by row.</summary>
    public float[] a_fRaidContribution { get; } = new float[DamageRowCount];

    /// <summary>Unit ids of the mercenaries that this player commands, by slot. 0 if there is none.</summary>
    private long[] MercenaryIDs => m_lMercenaryID ??= new long[m_vBotInfo?.Length ?? 0];

    /// <summary>Shows a new party member in a free slot. A player who returns gets their old slot back.</summary>
    /// <param name="lHostID">Account number of the player who hired the member as a mercenary, otherwise 0.</param>
    public virtual void ResetPartyMemberDATA(
        KQ_CharacterCtrl? vCHAR,
        bool isBot,
        long lHostID,
        long lMercenaryID,
        bool bMercenarySkill
    )
    {
        if (!vCHAR.Exists() || FindSlotFor(vCHAR, isBot) is not { } iSlot)
            return;

        m_dicSlotPlayers[iSlot] = vCHAR.m_strNickName;
        SetActiveBotInfo(iSlot, bActive: true);
        ResetBotName(iSlot, vCHAR.m_strNickName);
        SetPortrait(iSlot, vCHAR.a_vCharacterDB?.a_strUIIcon ?? "");

        var bCommandedByPlayer = lHostID == Account.a_lSerialNO;
        if (bCommandedByPlayer && m_vMercenarySkillRoot.At(iSlot) is { } vButtons)
        {
            vButtons.SetActive(!isBot);
            MercenaryIDs[iSlot] = lMercenaryID;
            SetMercenarySkillButton(lMercenaryID, bMercenarySkill, bComeBack: false);
        }

        AttachSlotGauge(vCHAR, iSlot);
        vCHAR.a_iMercenaryIndex = iSlot;
        SetPartyMemberUnitID(vCHAR.m_lUnitID);
    }

    /// <summary>Shows the health and damage of a party member whose character has just been created.</summary>
    /// <remarks>Does not recalculate the health: the other players in the room would see a different value.</remarks>
    public virtual void ReCalcHPGauge(KQ_CharacterCtrl? vCHAR)
    {
        if (!vCHAR.Exists())
            return;

        var iRow = a_vPartyMemberNo.IndexOf(vCHAR.m_lUnitID);
        AttachSlotGauge(vCHAR, iRow - 1);

        // The member may have dealt damage before this character was created, for example before a reconnect.
        vCHAR.m_lDmgCrystal = m_dicBossDamage.GetValueOrDefault(vCHAR.m_lUnitID);
        UpdateDamageUI(vCHAR.m_lDmgCrystal, vCHAR.m_lUnitID);
    }

    public void ResetBotIcon(int iSlot, int iClass) =>
        SetPortrait(iSlot, KQ_UIBase.GetClassSprite((KQ_ClassType)iClass));

    public void ResetBotName(int iSlot, string strName)
    {
        ResetFormatKEY(m_vBotName.At(iSlot), PlainValueKey, strName);
        ResetFormatKEY(m_vDamageBarCharName.At(iSlot + 1), PlainValueKey, strName);
    }

    public void SetActiveBotInfo(int iSlot, bool bActive)
    {
        m_vBotInfo.At(iSlot)?.SetActive(bActive);
        m_vDamageRows.At(iSlot + 1)?.SetActive(bActive);
    }

    /// <summary>Updates a party member's row on the damage board.</summary>
    /// <param name="lDamage">Total damage that the member has dealt to the bosses.</param>
    public virtual void UpdateDamageUI(long lDamage, long lUnitID)
    {
        m_dicBossDamage[lUnitID] = lDamage;
        var iRow = a_vPartyMemberNo.IndexOf(lUnitID);
        if (iRow < 0 || iRow >= DamageRowCount)
            return;

        ShowDamage(iRow, lDamage);
        ShowContribution(iRow, lDamage);
    }

    private void ShowDamage(int iRow, long lDamage)
    {
        if (lDamage < 1000)
            ResetFormatKEY(m_vDamageCalcLabel.At(iRow), PlainValueKey, lDamage);
        else
            ResetFormatKEY(m_vDamageCalcLabel.At(iRow), "text_key_format_damge_unit", lDamage / 1000);
    }

    /// <summary>
    /// Shows how much of the bosses' health a member has destroyed. The result window shows the same share later.
    /// </summary>
    private void ShowContribution(int iRow, long lDamage)
    {
        var iHealthPerPercent = a_iRaidBossHP / 100;
        var lPercent = iHealthPerPercent > 0 ? lDamage / iHealthPerPercent : 0;
        ResetFormatKEY(m_vDamageCalcPercentLabel.At(iRow), "text_key_ui_format_val_rate_bracket", lPercent);
        a_fRaidContribution[iRow] = lPercent / 100f;
        m_vDamageSlider.At(iRow)?.Value = a_fRaidContribution[iRow];
    }

    public virtual void ShowDamageLabel(bool bShow)
    {
        ShowAll(m_vDamageCalcLabel, bShow);
        ShowAll(m_vDamageCalcPercentLabel, bShow);
        ShowAll(m_vDamageCalcTitleLabel, bShow);
    }

    public virtual void ShowDamageSlider(bool bShow) => ShowAll(m_vDamageSlider, bShow);

    private static void ShowAll(Component?[]? vWidgets, bool bShow)
    {
        foreach (var vWidget in vWidgets ?? [])
            vWidget.OrNull()?.Owner.SetActive(bShow);
    }

    /// <summary>
    /// Finds the first place in the list of the party that is free, or that the same player had before a lost
    /// connection. Returns null if all are taken.
    /// </summary>
    private int? FindSlotFor(KQ_CharacterCtrl vMember, bool isBot)
    {
        var vPartySlots = m_vBotInfo ?? [];
        for (var iSlot = 0; iSlot < vPartySlots.Length; iSlot++)
        {
            var bIsFree = vPartySlots.At(iSlot) is { Active: false };

            // Several bots can have the same name, so only players are recognised by it.
            var bIsOldSlot = !isBot && m_dicSlotPlayers.GetValueOrDefault(iSlot) == vMember.m_strNickName;
            if (bIsFree || bIsOldSlot)
                return iSlot;
        }

        return null;
    }

    private void SetPortrait(int iSlot, string strSprite)
    {
        m_vBotIcon.At(iSlot)?.SpriteName = strSprite;
        m_vDamageFaces.At(iSlot + 1)?.SpriteName = strSprite;
    }

    private void AttachSlotGauge(KQ_CharacterCtrl vMember, int iSlot)
    {
        if (m_vBotHP.At(iSlot) is not { } vGauge)
            return;

        var bIsMercenary = MercenaryIDs.ElementAtOrDefault(iSlot) != 0;
        AttachGauge(vMember, vGauge, vMercenaryButtons: bIsMercenary ? m_vMercenarySkillRoot.At(iSlot) : null);
    }
}
