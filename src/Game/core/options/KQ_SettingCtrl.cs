namespace Orvane.Game;

/// <summary>The pages of the options popup. Count means none.</summary>
public enum KQ_UseOption
{
    GameSetting = 0,
    LanguageSetting = 1,
    GeneralSettinge = 2,
    Count = 3,
}

/// <summary>The options popup with its pages. It saves the options when it closes, and when the game quits.</summary>
public class KQ_SettingCtrl : KQ_SettingBase
{
    [TextKey]
    private const string DeletionQuestionKey = "text_key_confirm_leave_game";

    [TextKey]
    private const string ContinueKey = "text_key_ui_continue";

    [TextKey]
    private const string CopiedKey = "text_key_ui_option_id_copied";

    /// <summary>An animation for each tab, which runs while the page of the tab is not shown. By page.</summary>
    public Tween?[]? m_vTabTweens;

    /// <summary>The tabs, by page.</summary>
    public Toggle?[]? m_vTabButtons;

    /// <summary>The pages, by <see cref="KQ_UseOption"/>.</summary>
    public SceneObject?[]? m_vTabPages;

    private KQ_UseOption m_eUseOption = KQ_UseOption.Count;

    /// <summary>Shows the tabs of all pages but the hidden ones, and opens the active page.</summary>
    public void InitializationSetting(KQ_UseOption eActive, KQ_UseOption[]? vHidden)
    {
        for (var ePage = KQ_UseOption.GameSetting; ePage < KQ_UseOption.Count; ePage++)
        {
            bool bHidden = vHidden != null && vHidden.Contains(ePage);
            m_vTabButtons.At((int)ePage).OrNull()?.Owner.SetActive(!bHidden);
        }

        m_vDeviceSetup.Reset();
        AttributeChange(eActive < KQ_UseOption.Count ? eActive : KQ_UseOption.GameSetting);
    }

    public void OnGameSetupTab() => AttributeChange(KQ_UseOption.GameSetting);

    public void OnGeneralSetupTab() => AttributeChange(KQ_UseOption.GeneralSettinge);

    /// <summary>Opens a page of the options window, and shows the saved options there.</summary>
    public void AttributeChange(KQ_UseOption eNewPage)
    {
        if (eNewPage == m_eUseOption)
            return;

        for (var ePage = KQ_UseOption.GameSetting; ePage < KQ_UseOption.Count; ePage++)
        {
            // A tab can have an animation that runs while its page is not shown.
            m_vTabTweens.At((int)ePage).OrNull()?.Enabled = ePage != eNewPage;
            m_vTabButtons.At((int)ePage).OrNull()?.Value = ePage == eNewPage;
        }

        m_vTabPages.ShowOnly((int)eNewPage);
        GroupOf(eNewPage)?.Reset();
        m_eUseOption = eNewPage;
    }

    /// <summary>Asks whether to delete the account.</summary>
    public void LeaveGame()
    {
        var vDelete = CreateEventDelegate(this, nameof(DeleteAccount));
        var vQuestion = CurrentScreen?.MessageBox(
            KQ_MBType.TwoButton,
            Localization.Get(DeletionQuestionKey),
            [ContinueKey, m_strCancelKEY],
            [
                [vDelete],
            ]
        );
        KQ_MessageBoxCtrl.MarkFirstButtonAsDangerous(vQuestion);
    }

    public void DeleteAccount() => StartOnScreen(Account.DoAPI_DELETE_ACCOUNT());

    public void CopyAccountID()
    {
        Device.Current.Clipboard.Text = Account.a_strAccountID;
        CurrentScreen?.SimpleMessageBox(Localization.Get(CopiedKey));
    }

    public void Save() => KQ_ResMGR.a_inst.SaveLocalConfigSoon(KQ_ResMGR.a_iBundleVersion);

    public void OnCloseSetting() => CurrentScreen?.OnCloseOptionSetting();

    protected override void OnAppQuit()
    {
        base.OnAppQuit();
        Save();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (!Client.Current.HasQuit)
            Save();
    }

    private KQ_OptionAttribute? GroupOf(KQ_UseOption ePage) =>
        ePage switch
        {
            KQ_UseOption.GameSetting => m_vGameSetup,
            KQ_UseOption.GeneralSettinge => m_vGeneralCheckup,
            _ => null,
        };
}
