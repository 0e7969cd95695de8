namespace Orvane.Dev;

/// <summary>The developers' scene "dev_options": opens the option screens in each of their states.</summary>
public class OptionsShowcase : KQ_UIBase
{
    /// <summary>It passes for the town, where the review question may be asked.</summary>
    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.SquareUI;

    public void ShowSingleLanguageMenu()
    {
        m_vSettingMenuCTRL = AddPopup<KQ_SettingMenuCtrl>(KQ_Constant.m_strSettingMenuSingleLanguageUI);
        m_vSettingMenuCTRL.OrNull()?.ResetHostUI(this);
    }

    public void ShowPage(KQ_UseOption ePage) =>
        OptionSettingOpen(ePage, ePage == KQ_UseOption.LanguageSetting ? null : [KQ_UseOption.LanguageSetting]);

    public void ShowUnappliedQuality()
    {
        ShowPage(KQ_UseOption.GameSetting);
        m_vSettingCTRL.OrNull()?.GraphicQualityIncrease();
    }

    public void ShowOtherChoices()
    {
        var vOptions = KQ_ResMGR.a_inst;
        (vOptions.a_HelmetHide, vOptions.a_bRealtimeDuelInvite, vOptions.a_ControllerFixed) = (1, true, true);
        (vOptions.a_SubjugateAutoUsePotion, vOptions.a_BattleFieldAutoUsePotion) = (0, 50);
        (vOptions.a_GraphicQuality, vOptions.a_BackGroundMusicVolume, vOptions.a_iGameSoundVolume) = (0, 0, 53);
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
