namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_MercenaryRegisterMenuCtrl? m_vMercenaryRegisterMenuCTRL;
    protected KQ_MercenaryExitMenuCtrl? m_vMercenaryExitMenuCTRL;
    protected KQ_MercenaryResultCtrl? m_vMercenaryResultCTRL;
    protected KQ_MiniGameCtrl? m_vMiniGameCtrl;

    public KQ_MercenaryRegisterMenuCtrl? a_vMercenaryRegisterMenuCTRL => m_vMercenaryRegisterMenuCTRL.OrNull();

    public KQ_MiniGameCtrl? a_vMiniGameCtrl
    {
        get => m_vMiniGameCtrl.OrNull();
        set => m_vMiniGameCtrl = value;
    }

    public virtual void OpenMercenaryExitMenu()
    {
        if (!m_vMercenaryExitMenuCTRL.Exists())
            m_vMercenaryExitMenuCTRL = AddPopup<KQ_MercenaryExitMenuCtrl>(KQ_Constant.m_strMercenaryExitMenuUI);
    }

    public void OnCloseMercenaryExitMenu() => ClosePopup(ref m_vMercenaryExitMenuCTRL);

    /// <summary>Opens the registration menu, or closes it at once if its layout is incomplete.</summary>
    public virtual void OpenMercenaryRegisterMenu()
    {
        if (m_vMercenaryRegisterMenuCTRL.Exists())
            return;

        m_vMercenaryRegisterMenuCTRL = AddPopup<KQ_MercenaryRegisterMenuCtrl>(KQ_Constant.m_strMercenaryRegisterMenuUI);
        if (m_vMercenaryRegisterMenuCTRL.Exists() && !m_vMercenaryRegisterMenuCTRL.ResetCTRL())
            DestroyUI(m_vMercenaryRegisterMenuCTRL.Owner);
    }

    public void OnCloseMercenaryRegisterMenu() => ClosePopup(ref m_vMercenaryRegisterMenuCTRL);

    public virtual void OpenMercenaryResult()
    {
        if (!m_vMercenaryResultCTRL.Exists())
            m_vMercenaryResultCTRL = AddPopup<KQ_MercenaryResultCtrl>(KQ_Constant.m_strMercenaryResultUI);
    }

    public void OnCloseMercenaryResult() => ClosePopup(ref m_vMercenaryResultCTRL);

    /// <summary>
    /// Closes the menu when the hero has been registered as a mercenary, and the run log when the registration has
    /// ended.
    /// </summary>
    /// <param name="eType">None if the registration has ended.</param>
    public virtual void ExecMercenary(KQ_MercenaryType eType)
    {
        if (eType == KQ_MercenaryType.None)
            OnCloseMercenaryResult();
        else
            OnCloseMercenaryRegisterMenu();
    }

    /// <summary>Opens the banner that celebrates a valuable drop.</summary>
    public void AddJackPotUI(KQ_ResourceData? vDATA, int iCount, byte btKind) =>
        AddPopup<KQ_JackPotCtrl>(KQ_Constant.m_strJackPotUI).OrNull()?.ResetUI(vDATA, iCount, btKind);
}
