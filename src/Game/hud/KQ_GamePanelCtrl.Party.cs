namespace Orvane.Game;

// The party's slots, and the board of its damage.
// Slot j belongs to the member at position j + 1 of the party; the board goes by position, the player's own first.
public partial class KQ_GamePanelCtrl
{
    private const int BoardPlaces = 3;

    /// <summary>The party's slots; all start hidden.</summary>
    public SceneObject?[]? m_vBotInfo;

    /// <summary>By slot.</summary>
    public Label?[]? m_vBotName;

    /// <summary>By slot.</summary>
    public Sprite?[]? m_vBotIcon;

    /// <summary>By slot: the buttons with which a host steers the mercenary there.</summary>
    public SceneObject?[]? m_vMercenarySkillRoot;

    /// <summary>By position; all but the first start hidden.</summary>
    public SceneObject?[]? m_vDamageRows;

    /// <summary>By position. The player's other heroes bear his name too, and only their faces tell them from him.</summary>
    public Sprite?[]? m_vDamageFaces;

    /// <summary>By position.</summary>
    public Label?[]? m_vDamageCalcLabel, m_vDamageCalcPercentLabel, m_vDamageCalcTitleLabel;

    /// <summary>By position.</summary>
    public ProgressBar?[]? m_vDamageSlider;

    // A label may have cut its text.
    private readonly Dictionary<int, string> m_dicSlotPlayers = [];
    private readonly Dictionary<long, long> m_dicBoardDamage = [];
    private long[]? m_lMercenaryID;

    /// <summary>Each member's share of the bosses' life, from 0 to 1.</summary>
    public float[] a_fRaidContribution { get; } = new float[BoardPlaces];

    /// <summary>By id, also those who are away.</summary>
    internal Dictionary<long, RaidMember> Allies { get; } = [];

    /// <summary>By slot: the mercenary whom this client steers; 0 for none.</summary>
    private long[] MercenaryIDs => m_lMercenaryID ??= new long[m_vBotInfo?.Length ?? 0];

    /// <summary>A player who returns gets his slot back; a bot always takes a new one.</summary>
    public virtual void ResetPartyMemberDATA(KQ_CharacterCtrl? vCHAR, bool isBot, long lHostID, long lMercenaryID, bool bMercenarySkill)
    {
        if (!vCHAR.Exists() || m_vBotInfo == null)
            return;

        var iSlot = Enumerable.Range(0, m_vBotInfo.Length).FirstOrDefault(
            i => m_vBotInfo[i].OrNone()?.Active == false || (!isBot && m_dicSlotPlayers.GetValueOrDefault(i) == vCHAR.m_strNickName), -1);
        if (iSlot < 0)
            return;

        m_dicSlotPlayers[iSlot] = vCHAR.m_strNickName;
        SetActiveBotInfo(iSlot, true);
        ResetBotName(iSlot, vCHAR.m_strNickName);
        ResetBotFace(iSlot, vCHAR.a_vCharacterDB?.a_strUIIcon ?? "");
        if (lHostID == Account.a_lSerialNO && m_vMercenarySkillRoot.At(iSlot).OrNone() is { } vRoot)
        {
            vRoot.SetActive(!isBot);
            MercenaryIDs[iSlot] = lMercenaryID;
            SetMercenarySkillButton(lMercenaryID, bMercenarySkill, bComeBack: false);
        }

        BindSlot(vCHAR, iSlot);
        vCHAR.a_iMercenaryIndex = iSlot;
        SetPartyMemberUnitID(vCHAR.m_lUnitID);
        if (vCHAR.a_vCharacterDB is { } vRecord)
            Allies[vCHAR.m_lUnitID] = new(vCHAR.m_strNickName, vRecord);
    }

    /// <summary>The member keeps the life that he came with, or the others would disagree with him about it.</summary>
    public virtual void ReCalcHPGauge(KQ_CharacterCtrl? vCHAR)
    {
        if (!vCHAR.Exists())
            return;

        BindSlot(vCHAR, a_vPartyMemberNo.IndexOf(vCHAR.m_lUnitID) - 1);

        // His character is new here, but what he has done may be known already, and must not start from nothing.
        vCHAR.m_lDmgCrystal = m_dicBoardDamage.GetValueOrDefault(vCHAR.m_lUnitID);
        UpdateDamageUI(vCHAR.m_lDmgCrystal, vCHAR.m_lUnitID);
    }

    public void ResetBotIcon(int iSlot, int iClass) => ResetBotFace(iSlot, KQ_UIBase.GetClassSprite((KQ_ClassType)iClass));

    public void ResetBotName(int iSlot, string strName)
    {
        ResetFormatKEY(m_vBotName.At(iSlot), m_strValueKEY, strName);
        ResetFormatKEY(m_vDamageBarCharName.At(iSlot + 1), m_strValueKEY, strName);
    }

    public void SetActiveBotInfo(int iSlot, bool bActive)
    {
        m_vBotInfo.At(iSlot).OrNone()?.SetActive(bActive);
        m_vDamageRows.At(iSlot + 1).OrNone()?.SetActive(bActive);
    }

    public virtual void UpdateDamageUI(long lDamage, long lUnitID)
    {
        m_dicBoardDamage[lUnitID] = lDamage;
        var i = a_vPartyMemberNo.IndexOf(lUnitID);
        if (i < 0 || i >= BoardPlaces)
            return;

        var lPercent = a_iRaidBossHP < 100 ? 0 : lDamage / (a_iRaidBossHP / 100);
        ResetFormatKEY(m_vDamageCalcLabel.At(i), lDamage < 1000 ? m_strValueKEY : "text_key_format_damge_unit", lDamage < 1000 ? lDamage
            : lDamage / 1000);
        ResetFormatKEY(m_vDamageCalcPercentLabel.At(i), "text_key_ui_format_val_rate_bracket", lPercent);
        a_fRaidContribution[i] = lPercent / 100f;
        m_vDamageSlider.At(i).OrNone()?.Value = a_fRaidContribution[i];
    }

    public virtual void ShowDamageLabel(bool bShow) =>
        ShowAll([.. m_vDamageCalcLabel ?? [], .. m_vDamageCalcPercentLabel ?? [], .. m_vDamageCalcTitleLabel ?? []], bShow);

    public virtual void ShowDamageSlider(bool bShow) => ShowAll([.. m_vDamageSlider ?? []], bShow);

    private static void ShowAll(Component?[] vWidgets, bool bShow) =>
        Array.ForEach(vWidgets, vWidget => vWidget.OrNone()?.Owner.SetActive(bShow));

    private void ResetBotFace(int iSlot, string strSprite)
    {
        m_vBotIcon.At(iSlot).OrNone()?.SpriteName = strSprite;
        m_vDamageFaces.At(iSlot + 1).OrNone()?.SpriteName = strSprite;
    }

    private void BindSlot(KQ_CharacterCtrl vCHAR, int iSlot)
    {
        if (m_vBotHP.At(iSlot).OrNone() is not { } vGauge)
            return;

        vCHAR.a_bCheckUnitUI = false;
        vCHAR.ResetUnitUI(vGauge, null, null, null, MercenaryIDs.ElementAtOrDefault(iSlot) != 0 ? m_vMercenarySkillRoot.At(iSlot) : null);
    }
}
