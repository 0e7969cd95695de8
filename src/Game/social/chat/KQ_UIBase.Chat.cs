namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_ChatCtrl? m_vChattingCTRL;

    public KQ_ChatCtrl? a_vChattingCTRL
    {
        get => m_vChattingCTRL.OrNull();
        set => m_vChattingCTRL = value;
    }

    public KQ_ChatPreViewCtrl? FindChatPreView() => m_vRootUI.OrNull()?.Find<KQ_ChatPreViewCtrl>(alsoInactive: true);

    public KQ_ChatNoticeCtrl? FindChatNotice() => m_vRootUI.OrNull()?.Find<KQ_ChatNoticeCtrl>();

    /// <summary>After every new line, for a screen whose chat button has a mark.</summary>
    public virtual void OnNewChattingMsgNotify() { }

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
        HeedCallForHelp(vRecord.m_eShowType, vRecord.m_eShowKind);
    }

    /// <summary>A guild mate's call to join his plunder lights the way there.</summary>
    public void HeedCallForHelp(SHOW_TYPE eType, SHOW_KIND eKind)
    {
        if ((eType, eKind) == (SHOW_TYPE.Guild, SHOW_KIND.Guild_Help))
            OnPlunderOutlune(true);
    }

    public void OnPlunderOutlune(bool bActive) => Account.a_bPlunderCall = bActive;

    public virtual void OpenChattingCTRL()
    {
        m_vMiniGameCtrl.OrNull()?.DoStop(false);
        if (!m_vChattingCTRL.Exists())
            AddDynamicUI(KQ_Constant.m_strChatPopupUI, m_vPopupUIs);
    }

    public virtual void CloseChattingCTRL()
    {
        if (m_vChattingCTRL.Exists() && !m_vChattingCTRL.ChildPopupClose())
            ClosePopup(ref m_vChattingCTRL);
    }
}
