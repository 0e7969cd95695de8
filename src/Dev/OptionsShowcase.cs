namespace Orvane.Dev;

/// <summary>The screen of the scene "dev_options", which opens the options in all of their states.</summary>
public class OptionsShowcase : KQ_UIBase
{
    /// <summary>Pretends to be the town, because the game asks for a review there.</summary>
    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.SquareUI;

    /// <summary>Opens the menu as players see it if there is only one language.</summary>
    public void ShowSingleLanguageMenu()
    {
        m_vSettingMenuCTRL = AddPopup<KQ_SettingMenuCtrl>(KQ_Constant.m_strSettingMenuSingleLanguageUI);
        m_vSettingMenuCTRL.OrNull()?.ResetHostUI(this);
    }

    /// <summary>Opens a page of the options. The language page is hidden unless it is that page.</summary>
    public void ShowPage(KQ_UseOption ePage)
    {
        KQ_UseOption[]? vHiddenPages = ePage == KQ_UseOption.LanguageSetting ? null : [KQ_UseOption.LanguageSetting];
        OptionSettingOpen(ePage, vHiddenPages);
    }

    /// <summary>Selects another graphics quality that is not applied yet.</summary>
    public void ShowUnappliedQuality()
    {
        ShowPage(KQ_UseOption.GameSetting);
        m_vSettingCTRL.OrNull()?.GraphicQualityIncrease();
    }

    /// <summary>Changes most options from their default values and shows them.</summary>
    public void ShowOtherChoices()
    {
        var vOptions = KQ_ResMGR.a_inst;
        vOptions.a_HelmetHide = 1;
        vOptions.a_bRealtimeDuelInvite = true;
        vOptions.a_ControllerFixed = true;
        vOptions.a_SubjugateAutoUsePotion = 0;
        vOptions.a_BattleFieldAutoUsePotion = 50;
        vOptions.a_GraphicQuality = 0;
        vOptions.a_BackGroundMusicVolume = 0;
        vOptions.a_iGameSoundVolume = 53;
        ShowPage(KQ_UseOption.GameSetting);
    }

    public void ShowCopiedID()
    {
        ShowPage(KQ_UseOption.GeneralSettinge);
        m_vSettingCTRL.OrNull()?.CopyAccountID();
    }

    public void ShowCacheQuestion()
    {
        ShowPage(KQ_UseOption.GeneralSettinge);
        m_vSettingCTRL.OrNull()?.UseCacheDeleteMessageBox();
    }

    public void ShowDeleteQuestion()
    {
        ShowPage(KQ_UseOption.GeneralSettinge);
        m_vSettingCTRL.OrNull()?.LeaveGame();
    }

    public void ShowReviewQuestion() => KQ_FeedbackMGR.a_inst.DoAskFeedback();

    protected override void OnCreate()
    {
        SampleGame.Begin();
        base.OnCreate();
        Start(KQ_ResMGR.a_inst.PrepareSharedPopups());
        if (SampleGame.Account.a_strAccountID.Length == 0)
            SampleGame.Account.a_strAccountID = "5f2c9e71a0b84d36c1e7a94b20d8f653";
    }
}
