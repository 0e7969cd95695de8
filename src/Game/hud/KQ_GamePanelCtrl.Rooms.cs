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

    /// <summary>The names on the damage board, one's own first.</summary>
    public Label?[]? m_vDamageBarCharName;

    public KQ_BattlefieldPlayerListCtrl? a_vBattlefieldPlayerListCtrl => m_vBattlefieldPlayerListCtrl;

    public FieldPlayerList? a_vSubjugatePlayerListCtrl => m_vSubjugatePlayerListCtrl;

    public void InitStageInfo(KQ_StageData vStage)
    {
        m_vAdPointObj.OrNone()?.SetActive(false);
        var vMode = ModeOf(vStage.a_eType);
        if (vMode.BossPartOfASide > 0)
            vMode.ListOf(this).OrNone()?.InitContributeLabel();
    }

    public void InitPlayerListButton(KQ_StageType eType)
    {
        var vMode = ModeOf(eType);
        var vShown = vMode.ListOf(this).OrNone();
        FieldPlayerList?[] vLists = [m_vSubjugatePlayerListCtrl, m_vBattlefieldPlayerListCtrl, m_vFreeFightPlayerListCtrl];
        m_vPlayerListButtons.ShowOnly(vShown != null ? Array.IndexOf(vLists, vShown) : -1);
        foreach (var vList in vLists)
            vList.OrNone()?.Owner.SetActive(vList == vShown);

        m_vDamageBarCharName.At(0).OrNone()?.Text = Account.a_strNickName;
        m_vDamageFaces.At(0).OrNone()?.SpriteName = Account.GetCharacterDB()?.a_strUIIcon ?? "";
        vMode.ShowBoard(this);
    }

    public void Notify(KQ_NotifyType eNotify, long lUnitID, long lHostID, bool bMercenarySkill, bool bComeBackPlayer) =>
        Mode.ListOf(this).OrNone()?.Notify(eNotify, lUnitID, lHostID, bMercenarySkill, bComeBackPlayer);

    public void InitChannelDisplay(KQ_StageType eType)
    {
        var bField = StageMode.Of(eType) is FieldMode;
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
}
