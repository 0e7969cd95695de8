/*
 * Passes the menu's button presses to the screen given to ResetHostUI, which also holds the
 * reference to this menu and closes it; without that host the buttons do nothing.
 */
namespace Orvane.Game;

/// <summary>The short menu that opens the options and the language list, or quits the game.</summary>
public class KQ_SettingMenuCtrl : KQ_SimpleComp
{
    private KQ_UIBase? m_vHostUI;

    public void ResetHostUI(KQ_UIBase? vHostUI) => m_vHostUI = vHostUI;

    public void OnLanguageSetting()
    {
        m_vHostUI.OrNull()?.OpenLanguageSet();
        OnCloseUI();
    }

    public void OnGeneralSetting() => OpenPage(KQ_UseOption.GeneralSettinge);

    public void OnGameSetting() => OpenPage(KQ_UseOption.GameSetting);

    public void OnExitGame()
    {
        m_vHostUI.OrNull()?.OnQuitApplication();
        OnCloseUI();
    }

    public void OnCloseUI() => m_vHostUI.OrNull()?.OnCloseOptionSettingMenu();

    private void OpenPage(KQ_UseOption ePage)
    {
        // Leaves out the language tab. If the options are already open, the base implementation
        // ignores the requested page.
        m_vHostUI.OrNull()?.OptionSettingOpen(ePage, [KQ_UseOption.LanguageSetting]);
        OnCloseUI();
    }
}
