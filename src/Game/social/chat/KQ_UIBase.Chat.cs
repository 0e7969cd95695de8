namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_ChatCtrl? m_vChattingCTRL;

    /// <summary>The open chat window, or null.</summary>
    public KQ_ChatCtrl? a_vChattingCTRL
    {
        get => m_vChattingCTRL.OrNull();
        set => m_vChattingCTRL = value;
    }

    /// <summary>Finds the preview, which shows the newest lines of the chat outside its window.</summary>
    public KQ_ChatPreViewCtrl? FindChatPreView() => m_vRootUI.OrNull()?.Find<KQ_ChatPreViewCtrl>(alsoInactive: true);

    /// <summary>Finds the bar for announcements.</summary>
    public KQ_ChatNoticeCtrl? FindChatNotice() => m_vRootUI.OrNull()?.Find<KQ_ChatNoticeCtrl>();

    /// <summary>
    /// Called after each new line. Screens whose chat button has a mark for new messages show it here.
    /// </summary>
    public virtual void OnNewChattingMsgNotify() { }

    /// <summary>Adds a message of another player in the same room to the chat.</summary>
    public virtual void OnCC_CHAT(CC_CHAT vRecord)
    {
        var vLine = KQ_ChatInfo.Now(
            vRecord.m_eTYPE,
            vRecord.m_eShowType,
            ColourTags.Escape(vRecord.m_strMSG),
            vRecord.m_strNAME,
            vRecord.m_lUnitID
        );
        vLine.a_eShowKind = vRecord.m_eShowKind;
        KQ_ChattingMGR.a_inst.AddChatLog(vLine);
        HighlightPlunderIfGuildNeedsHelp(vRecord.m_eShowType, vRecord.m_eShowKind);
    }

    /// <summary>
    /// Highlights the way to the plunder if a member of the player's guild has called for help there.
    /// </summary>
    public void HighlightPlunderIfGuildNeedsHelp(SHOW_TYPE eType, SHOW_KIND eKind)
    {
        var bIsCallForHelp = eType == SHOW_TYPE.Guild && eKind == SHOW_KIND.Guild_Help;
        if (bIsCallForHelp)
            OnPlunderOutlune(bActive: true);
    }

    /// <summary>Turns the highlight on the button that leads to the plunder on or off.</summary>
    public void OnPlunderOutlune(bool bActive) => FindChatPreView().OrNull()?.OnPlunderOutline(bActive);

    /// <summary>Opens the chat window and stops a running minigame.</summary>
    public virtual void OpenChattingCTRL()
    {
        m_vMiniGameCtrl.OrNull()?.DoStop(bClear: false);
        if (!m_vChattingCTRL.Exists())
            AddDynamicUI(KQ_Constant.m_strChatPopupUI, m_vPopupUIs);
    }

    /// <summary>Closes the chat window. If a panel is open in it, only that panel is closed.</summary>
    public virtual void CloseChattingCTRL()
    {
        if (m_vChattingCTRL.Exists() && !m_vChattingCTRL.ChildPopupClose())
            ClosePopup(ref m_vChattingCTRL);
    }
}
