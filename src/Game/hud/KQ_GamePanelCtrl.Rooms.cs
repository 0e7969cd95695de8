namespace Orvane.Game;

public enum KQ_NotifyType
{
    Join,
    Quit,
    Update,
}

// Multiplayer parts of the panel: the channel and the player lists.
public partial class KQ_GamePanelCtrl
{
    public enum KQ_PlayerlistType
    {
        Subjugate,
        Battlefield,
        FreeFight,
    }

    /// <summary>Reloads the stage when the player changes the channel.</summary>
    public KQ_StageCtrl? m_vWorldLocal;

    /// <summary>Channel number.</summary>
    public Label? m_vWorldLocalLabel;

    /// <summary>Parent of the channel number. Shown in fields only.</summary>
    public SceneObject? m_vWorldLocalDisplay;

    /// <summary>Buttons that open a player list. The index is a <see cref="KQ_PlayerlistType"/>.</summary>
    public SceneObject?[]? m_vPlayerListButtons;

    /// <summary>Player list for battlefield and plunder.</summary>
    public KQ_BattlefieldPlayerListCtrl? m_vBattlefieldPlayerListCtrl;

    /// <summary>Player list for the Trial of Valour.</summary>
    public FieldPlayerList? m_vSubjugatePlayerListCtrl;

    /// <summary>Player list for free fights.</summary>
    public FieldPlayerList? m_vFreeFightPlayerListCtrl;

    /// <summary>Nicknames on the damage board, by row. The first is the player's own.</summary>
    public Label?[]? m_vDamageBarCharName;

    public KQ_BattlefieldPlayerListCtrl? a_vBattlefieldPlayerListCtrl => m_vBattlefieldPlayerListCtrl;

    public FieldPlayerList? a_vSubjugatePlayerListCtrl => m_vSubjugatePlayerListCtrl;

    public void InitStageInfo(KQ_StageData vStage)
    {
        m_vAdPointObj.OrNull()?.SetActive(false);
        var vMode = ModeOf(vStage.a_eType);
        var bListShowsBossDamage = vMode.TeamShareOfBossHealth > 0;
        if (bListShowsBossDamage)
            vMode.FindPlayerList(this).OrNull()?.InitContributeLabel();
    }

    public void InitPlayerListButton(KQ_StageType eType)
    {
        var vMode = ModeOf(eType);
        ShowPlayerList(vMode.FindPlayerList(this).OrNull());
        m_vDamageBarCharName.At(0)?.Text = Account.a_strNickName;
        m_vDamageFaces.At(0)?.SpriteName = CurrentHero?.a_strUIIcon ?? "";
        vMode.SetUpPanel(this);
    }

    public void Notify(KQ_NotifyType eNotify, long lUnitID, long lHostID, bool bMercenarySkill, bool bComeBackPlayer) =>
        Mode.FindPlayerList(this).OrNull()?.Notify(eNotify, lUnitID, lHostID, bMercenarySkill, bComeBackPlayer);

    public void InitChannelDisplay(KQ_StageType eType)
    {
        var bHasChannels = StageMode.Get(eType) is FieldMode;
        m_vWorldLocalDisplay.OrNull()?.SetActive(bHasChannels);
        if (!bHasChannels || GameRoom is not { } vRoom)
            return;

        var iChannel = KQ_TopMenuCtrl.ChannelNumber(vRoom.a_iGroupID);
        ResetFormatKEY(m_vWorldLocalLabel, "text_key_ui_world_local_format", iChannel);
    }

    public void OnChangeChannel() => CurrentScreen?.OpenChannelPopup();

    public virtual void DoChangeChannel(int iMapID)
    {
        if (iMapID > 0)
            m_vWorldLocal.OrNull()?.LoadStage(iMapID);
    }

    /// <summary>
    /// Returns the mode of the running stage if it has the given type. Otherwise returns the shared mode of that type,
    /// which keeps no state.
    /// </summary>
    private static StageMode ModeOf(KQ_StageType eType) => Mode.Type == eType ? Mode : StageMode.Get(eType);

    /// <summary>Shows the given list and its button, and hides the others. Hides all for null.</summary>
    private void ShowPlayerList(FieldPlayerList? vShown)
    {
        // In the order of KQ_PlayerlistType.
        FieldPlayerList?[] vLists =
        [
            m_vSubjugatePlayerListCtrl,
            m_vBattlefieldPlayerListCtrl,
            m_vFreeFightPlayerListCtrl,
        ];
        if (vShown == null)
            m_vPlayerListButtons.HideAll();
        else
            m_vPlayerListButtons.ShowOnly(Array.IndexOf(vLists, vShown));

        foreach (var vList in vLists)
            vList.OrNull()?.Owner.SetActive(vList == vShown);
    }
}
