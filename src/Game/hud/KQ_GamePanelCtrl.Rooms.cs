namespace Orvane.Game;

public enum KQ_NotifyType
{
    Join,
    Quit,
    Update,
}

// The panel's share in a room: its channel, and which list of players and which board a stage shows.
public partial class KQ_GamePanelCtrl
{
    public enum KQ_PlayerlistType
    {
        Subjugate,
        Battlefield,
        FreeFight,
    }

    private const int ChannelsOfGroup = 100_000;

    /// <summary>Loads the stage anew, in the channel that the player has moved to.</summary>
    public KQ_StageCtrl? m_vWorldLocal;

    /// <summary>The channel's number.</summary>
    public Label? m_vWorldLocalLabel;

    /// <summary>Its frame, shown in fields only.</summary>
    public SceneObject? m_vWorldLocalDisplay;

    /// <summary>By <see cref="KQ_PlayerlistType"/>.</summary>
    public SceneObject?[]? m_vPlayerListButtons;

    /// <summary>The players of a battlefield or a plunder.</summary>
    public KQ_BattlefieldPlayerListCtrl? m_vBattlefieldPlayerListCtrl;

    /// <summary>The players of a subjugation.</summary>
    public FieldPlayerList? m_vSubjugatePlayerListCtrl;

    /// <summary>The players of a free fight.</summary>
    public FieldPlayerList? m_vFreeFightPlayerListCtrl;

    /// <summary>The damage board of a raid.</summary>
    public SceneObject? m_vRaidHostObject;

    /// <summary>The names on the damage board, one's own first.</summary>
    public Label?[]? m_vDamageBarCharName;

    public KQ_BattlefieldPlayerListCtrl? a_vBattlefieldPlayerListCtrl => m_vBattlefieldPlayerListCtrl;

    public FieldPlayerList? a_vSubjugatePlayerListCtrl => m_vSubjugatePlayerListCtrl;

    public void InitStageInfo(KQ_StageData vStage)
    {
        m_eStageType = vStage.a_eType;
        m_vAdPointObj.OrNone()?.SetActive(false);
        if (m_eStageType is KQ_StageType.subjugate or KQ_StageType.battlefield)
            ListOf(m_eStageType).List.OrNone()?.InitContributeLabel();

        var strGuild = m_eStageType == KQ_StageType.plunder ? KQ_AccountMGR.a_inst.a_vTerritoryConfig?.a_strPlunderAttackGuild : null;
        var vName = GetPlunderLabel(KQ_PlunderLabel.plunder_guild_name).OrNone();
        vName?.Owner.SetActive(strGuild != null);
        vName?.Text = strGuild ?? "";
    }

    public void InitPlayerListButton(KQ_StageType eType)
    {
        var (iButton, vShown) = ListOf(eType);
        m_vPlayerListButtons.ShowOnly(iButton);
        foreach (var vList in (FieldPlayerList?[])[m_vBattlefieldPlayerListCtrl, m_vSubjugatePlayerListCtrl, m_vFreeFightPlayerListCtrl])
            vList.OrNone()?.Owner.SetActive(vList == vShown);

        if (eType is KQ_StageType.raid or KQ_StageType.realtimeraid)
            m_vRaidHostObject.OrNone()?.SetActive(true);

        if (eType is KQ_StageType.raid or KQ_StageType.realtimeraid or KQ_StageType.territory)
            m_vDamageBarCharName.At(0).OrNone()?.Text = Account.a_strNickName;

        if (eType == KQ_StageType.plunder)
        {
            ResetPlunderScoreboard(Account.a_vGuild?.a_iPlunderRank ?? 0, Account.a_vGuild?.a_iPlunderPoint ?? 0);
            Stage.OrNone()?.AllyGuildCoreTimer(KQ_ResMGR.a_inst.a_iMyGuildCoreTime);
        }
    }

    public void Notify(KQ_NotifyType eNotify, long lUnitID, long lHostID, bool bMercenarySkill, bool bComeBackPlayer) =>
        ListOf(m_vStageData?.a_eType).List.OrNone()?.Notify(eNotify, lUnitID, lHostID, bMercenarySkill, bComeBackPlayer);

    public void InitChannelDisplay(KQ_StageType eType)
    {
        var bField = eType is KQ_StageType.subjugate or KQ_StageType.battlefield;
        m_vWorldLocalDisplay.OrNone()?.SetActive(bField);
        if (bField && KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is { } vRoom)
            ResetFormatKEY(m_vWorldLocalLabel, "text_key_ui_world_local_format", vRoom.a_iGroupID % ChannelsOfGroup);
    }

    public void OnChangeChannel() => Screen?.OpenChannelPopup();

    public virtual void DoChangeChannel(int iMapID)
    {
        if (iMapID > 0)
            m_vWorldLocal.OrNone()?.LoadStage(iMapID);
    }

    private (int Button, FieldPlayerList? List) ListOf(KQ_StageType? eType) => eType switch
    {
        KQ_StageType.subjugate => ((int)KQ_PlayerlistType.Subjugate, m_vSubjugatePlayerListCtrl),
        KQ_StageType.battlefield or KQ_StageType.plunder => ((int)KQ_PlayerlistType.Battlefield, m_vBattlefieldPlayerListCtrl),
        KQ_StageType.freefight => ((int)KQ_PlayerlistType.FreeFight, m_vFreeFightPlayerListCtrl),
        _ => (-1, null),
    };
}
