namespace Orvane.Game;

// Opens and closes the short menu, the options and the list of languages.
public partial class KQ_UIBase
{
    protected KQ_SettingMenuCtrl? m_vSettingMenuCTRL;
    protected KQ_SettingCtrl? m_vSettingCTRL;
    protected KQ_SettingLanguageCtrl? m_vSettingLanguageCTRL;

    public KQ_SettingLanguageCtrl? a_vSettingLanguageCTRL
    {
        get => m_vSettingLanguageCTRL.OrNull();
        set => m_vSettingLanguageCTRL = value;
    }

    /// <summary>Opens the short menu. It has a button for languages only if there are several.</summary>
    public virtual void OpenOptionSettingMenu()
    {
        if (m_vSettingMenuCTRL.Exists())
            return;

        var bSeveralLanguages = KQ_SettingLanguageCtrl.AvailableLanguages?.GetLanguageCount() >= 2;
        var strTemplate = bSeveralLanguages
            ? KQ_Constant.m_strSettingMenuUI
            : KQ_Constant.m_strSettingMenuSingleLanguageUI;
        m_vSettingMenuCTRL = AddPopup<KQ_SettingMenuCtrl>(strTemplate);
        m_vSettingMenuCTRL.OrNull()?.ResetHostUI(this);
    }

    public void OnCloseOptionSettingMenu() => ClosePopup(ref m_vSettingMenuCTRL);

    /// <summary>Opens the options.</summary>
    /// <param name="eActive">The page that is shown first.</param>
    /// <param name="vHidden">Pages without a tab.</param>
    public virtual void OptionSettingOpen(KQ_UseOption eActive, KQ_UseOption[]? vHidden)
    {
        if (!m_vSettingCTRL.Exists())
        {
            m_vSettingCTRL = AddPopup<KQ_SettingCtrl>(KQ_Constant.m_strSettingPopupUI);
            m_vSettingCTRL.OrNull()?.InitializationSetting(eActive, vHidden);
        }
    }

    public void OnCloseOptionSetting() => ClosePopup(ref m_vSettingCTRL);

    public void OpenLanguageSet()
    {
        if (!m_vSettingLanguageCTRL.Exists())
            m_vSettingLanguageCTRL = AddPopup<KQ_SettingLanguageCtrl>(KQ_Constant.m_strLanguageListPopupUI);
    }

    public void CloseLanguageSet() => ClosePopup(ref m_vSettingLanguageCTRL);
}
