namespace Orvane.Game;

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

    public virtual void OpenOptionSettingMenu()
    {
        if (!m_vSettingMenuCTRL.Exists())
        {
            var bChoice = KQ_SettingLanguageCtrl.a_vOffer?.GetLanguageCount() >= 2;
            m_vSettingMenuCTRL = AddPopup<KQ_SettingMenuCtrl>(
                bChoice ? KQ_Constant.m_strSettingMenuUI : KQ_Constant.m_strSettingMenuSingleLanguageUI
            );
            m_vSettingMenuCTRL.OrNull()?.ResetHostUI(this);
        }
    }

    public void OnCloseOptionSettingMenu() => ClosePopup(ref m_vSettingMenuCTRL);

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
