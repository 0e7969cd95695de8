namespace Orvane.Game;

// The party's slots, the board of its damage, the phases of a real-time raid, and the paid revival of a helper.
// Slot j belongs to the member at position j + 1 of the party; the board goes by position, the player's own first.
public partial class KQ_GamePanelCtrl
{
    private const int m_iNeedRivivalOdin = 100;
    private const int BoardPlaces = 3;

    private static readonly KQ_RealTimeRaidBossID[] m_vRaidPhases =
        [KQ_RealTimeRaidBossID.first, KQ_RealTimeRaidBossID.second, KQ_RealTimeRaidBossID.third, KQ_RealTimeRaidBossID.last];

    /// <summary>The party's slots; all start hidden.</summary>
    public SceneObject?[]? m_vBotInfo;

    /// <summary>By slot.</summary>
    public Label?[]? m_vBotName;

    /// <summary>By slot.</summary>
    public Sprite?[]? m_vBotIcon;

    /// <summary>By slot: the buttons with which a host steers the mercenary there.</summary>
    public SceneObject?[]? m_vMercenarySkillRoot;

    /// <summary>By bot.</summary>
    public SceneObject?[]? m_vBotRivivalButton;

    /// <summary>By position; all but the first start hidden.</summary>
    public SceneObject?[]? m_vDamageRows;

    /// <summary>By position.</summary>
    public Label?[]? m_vDamageCalcLabel, m_vDamageCalcPercentLabel, m_vDamageCalcTitleLabel;

    /// <summary>By position.</summary>
    public ProgressBar?[]? m_vDamageSlider;

    /// <summary>The points of a territory battle.</summary>
    public Label? m_vPlayerPointLabel;

    /// <summary>The frame of a real-time raid's phases.</summary>
    public SceneObject? m_vRealTimeGauge;

    /// <summary>One for each of its four bosses.</summary>
    public Sprite?[]? m_vRealTimeRaidGaugeIcons;

    /// <summary>The three stretches between them.</summary>
    public Sprite?[]? m_vRealTimeRaidGauges;

    /// <summary>Of an icon at rest, and of the first three while their boss is being fought.</summary>
    public Colour[] m_vRealTimeRaideIconColors = [];

    /// <summary>The opponent of an arena.</summary>
    public KQ_RealTimeGaugeCtrl? m_vRealTimeGaugeCtrl;

    // A label may have cut its text.
    private readonly Dictionary<int, string> m_dicSlotPlayers = [];
    private readonly long[] m_vBoardDamage = new long[BoardPlaces];
    private long[]? m_lMercenaryID;
    private long m_lShownTerritoryPoint = -1;
    private int m_iCurrentSelectBot;
    private Routine? m_vBotRevival;

    /// <summary>Each member's share of the bosses' life, from 0 to 1.</summary>
    public float[] a_fRaidContribution { get; } = new float[BoardPlaces];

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
        m_vBotIcon.At(iSlot).OrNone()?.SpriteName = vCHAR.a_vCharacterDB?.a_strUIIcon ?? "";
        if (lHostID == Account.a_lSerialNO && m_vMercenarySkillRoot.At(iSlot).OrNone() is { } vRoot)
        {
            vRoot.SetActive(!isBot);
            MercenaryIDs[iSlot] = lMercenaryID;
            SetMercenarySkillButton(lMercenaryID, bMercenarySkill, bComeBack: false);
        }

        BindSlot(vCHAR, iSlot);
        vCHAR.a_iMercenaryIndex = iSlot;
        SetPartyMemberUnitID(vCHAR.m_lUnitID);
    }

    /// <summary>The member keeps the life that he came with, or the others would disagree with him about it.</summary>
    public virtual void ReCalcHPGauge(KQ_CharacterCtrl? vCHAR)
    {
        if (!vCHAR.Exists())
            return;

        var iPosition = a_vPartyMemberNo.IndexOf(vCHAR.m_lUnitID);
        BindSlot(vCHAR, iPosition - 1);

        // His character has been built anew, and must not start the board from nothing again.
        vCHAR.m_lDmgCrystal = m_vBoardDamage.ElementAtOrDefault(iPosition);
    }

    public void ResetBotIcon(int iSlot, int iClass) =>
        m_vBotIcon.At(iSlot).OrNone()?.SpriteName = KQ_UIBase.GetClassSprite((KQ_ClassType)iClass);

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

    public void ResetRealtimeGauge(KQ_CharacterCtrl? vCHAR)
    {
        if (vCHAR.Exists())
            m_vRealTimeGaugeCtrl.OrNone()?.ResetTargetINFO(vCHAR);
    }

    /// <summary>
    /// Shows the raid as far as that boss, also to a member who has missed the earlier ones, and gives the segment that his life fills.
    /// </summary>
    public virtual Sprite? ResetRealTimeRaidGauge(int iUnitID)
    {
        if (m_vStageData?.a_eType != KQ_StageType.realtimeraid)
            return null;

        m_vRealTimeGauge.OrNone()?.SetActive(true);
        var iPhase = Array.IndexOf(m_vRaidPhases, (KQ_RealTimeRaidBossID)iUnitID);
        for (var i = 0; iPhase >= 0 && i <= iPhase + 1; i++)
        {
            var iColour = i == iPhase ? i + 1 : 0;
            m_vRealTimeRaidGaugeIcons.At(i).OrNone()?.Owner.SetActive(true);
            m_vRealTimeRaidGaugeIcons.At(i).OrNone()?.Colour =
                iColour < m_vRealTimeRaideIconColors.Length ? m_vRealTimeRaideIconColors[iColour] : Colour.White;
            if (i <= iPhase && m_vRealTimeRaidGauges.At(i).OrNone() is { } vSegment)
            {
                vSegment.Owner.SetActive(true);
                vSegment.Fill = i < iPhase ? 1 : 0;
            }
        }

        return m_vRealTimeRaidGauges.At(iPhase);
    }

    public virtual void UpdateDamageUI(long lDamage, long lUnitID)
    {
        var i = a_vPartyMemberNo.IndexOf(lUnitID);
        if (i < 0 || i >= BoardPlaces)
            return;

        m_vBoardDamage[i] = lDamage;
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

    public virtual void ShowPlayerPointLabel(bool bShow) => m_vPlayerPointLabel.OrNone()?.Owner.SetActive(bShow);

    public virtual void UpdateTerritoryPlayerPoint()
    {
        if (Account.GetCharacterDB() is { } vDB && vDB.a_lTerritoryPoint != m_lShownTerritoryPoint)
            ResetFormatKEY(m_vPlayerPointLabel, "text_key_ui_format_territory_point", m_lShownTerritoryPoint = vDB.a_lTerritoryPoint);
    }

    public virtual void BotRivivalUI()
    {
        for (var i = 0; i < m_vBotRivivalButton?.Length; i++)
            m_vBotRivivalButton[i].OrNone()?.SetActive(Stage.OrNone()?.GetBotChar(i).OrNone()?.IsDie() == true);
    }

    public void OnClickBotResurrection(KQ_IndexCtrl? vIndex)
    {
        if (m_vBotRevival is not { IsDone: false } && vIndex.Exists() && NeedOdinCheck(vIndex.a_iIndex))
            m_vBotRevival = Stage!.Start(Account.DoAPI_BOT_RIVIVAL(m_iNeedRivivalOdin));
    }

    /// <summary>Whether that bot can be revived; if not, the player has been told why.</summary>
    public bool NeedOdinCheck(int iBotIndex)
    {
        m_iCurrentSelectBot = iBotIndex;
        var vBot = Stage.OrNone()?.GetBotChar(iBotIndex).OrNone();
        if (Account.GetResources(KQ_ResourceType.odin) < m_iNeedRivivalOdin)
            Stage.OrNone()?.SimpleMessageBox(Localization.Get("text_key_error_odin_shortage"));
        else if (vBot?.IsDie() == false)
            Stage!.Tell(Localization.Get("text_key_ui_char_have_hp"));
        else
            return vBot.Exists();

        return false;
    }

    /// <summary>The revival has been paid for.</summary>
    public void RivivalBotHP()
    {
        if (Stage.OrNone()?.GetBotChar(m_iCurrentSelectBot).OrNone() is not { } vBot || !vBot.IsDie())
            return;

        vBot.Revival(vBot.a_iRevival + 1, null);
        foreach (var vSkill in vBot.a_vCharacterDB?.GetActiveCharSLOTSKILLs() ?? [])
        {
            vSkill?.ResetCoolTime();
            vSkill?.ResetOverforceCoolTime();
        }
    }

    private static void ShowAll(Component?[] vWidgets, bool bShow) =>
        Array.ForEach(vWidgets, vWidget => vWidget.OrNone()?.Owner.SetActive(bShow));

    private void BindSlot(KQ_CharacterCtrl vCHAR, int iSlot)
    {
        if (m_vBotHP.At(iSlot).OrNone() is not { } vGauge)
            return;

        vCHAR.a_bCheckUnitUI = false;
        vCHAR.ResetUnitUI(vGauge, null, null, null, MercenaryIDs.ElementAtOrDefault(iSlot) != 0 ? m_vMercenarySkillRoot.At(iSlot) : null);
    }
}

public partial class KQ_AccountCtrl
{
    private const int BotRevivalOdinShort = -10;

    public IEnumerator DoAPI_BOT_RIVIVAL(long lOdin) =>
        APIUpdate(STEP.API_BOT_RIVIVAL, null, m_strGameDB, Device.Current.Id, a_lSerialNO, lOdin);

    public void OnAPI_BOT_RIVIVAL(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).Refuse(BotRevivalOdinShort, "text_key_error_odin_shortage").Apply(vReply =>
        {
            OnAPI_RESOURCE_UPDATE(vReply["table1"]);
            (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNone()?.a_vGamePanel.OrNone()?.RivivalBotHP();
        });
}
