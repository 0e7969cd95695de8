namespace Orvane.Game;

/// <summary>The options of play itself: graphics, potions, controls and the master volume.</summary>
[LayoutRecord]
public class KQ_GameSetup : KQ_OptionAttribute
{
    private const string QualityKey = "text_key_ui_graphicquality_{0}";
    private const int TopThreshold = 50;
    private const int FullVolume = 100;

    // In single precision 0.53 × 100 falls just short of 53.
    private const float RoundingSlack = 0.001f;

    public Slider? m_GraphicQualitySlider;

    /// <summary>Names the level on which the slider stands.</summary>
    public Label? m_QualityLevel;

    /// <summary>The button that applies that level, then the mark that it is applied; one of them is shown.</summary>
    public SceneObject?[]? m_QualityApplys;

    public Slider? m_SuppressionAutoUsePotionSlider;
    public Label? m_SuppressionAutoUsePotionLevel;
    public Slider? m_BattleFieldAutoUsePotionSlider;
    public Label? m_BattleFieldAutoUsePotionLevel;
    public Toggle? m_HelmetHide;

    /// <summary>While on, invitations are declined without asking.</summary>
    public Toggle? m_RealTimeDuelInvite;

    public Toggle? m_ControlFixed;
    public Slider? m_GameSoundSlider;
    public Label? m_GameSoundVolume;

    /// <summary>The option of the forum's widget, and its tick.</summary>
    public SceneObject? m_NaverCafeApp;

    public SceneObject? m_NaverCafeCheck;

    public override void Reset()
    {
        SetSliderValueByStep(Options.a_GraphicQuality, m_GraphicQualitySlider);
        GraphicQualityApply();

        Options.a_SubjugateAutoUsePotion = Whole(Options.a_SubjugateAutoUsePotion);
        Options.a_BattleFieldAutoUsePotion = Whole(Options.a_BattleFieldAutoUsePotion);
        ShowShare(
            (int)Options.a_SubjugateAutoUsePotion,
            TopThreshold,
            m_SuppressionAutoUsePotionSlider,
            m_SuppressionAutoUsePotionLevel
        );
        ShowShare(
            (int)Options.a_BattleFieldAutoUsePotion,
            TopThreshold,
            m_BattleFieldAutoUsePotionSlider,
            m_BattleFieldAutoUsePotionLevel
        );
        ShowShare(Options.a_iGameSoundVolume, FullVolume, m_GameSoundSlider, m_GameSoundVolume);

        m_HelmetHide.OrNull()?.Value = Options.a_HelmetHide != 0;
        m_RealTimeDuelInvite.OrNull()?.Value = Options.a_bRealtimeDuelInvite;
        m_ControlFixed.OrNull()?.Value = Options.a_ControllerFixed;
    }

    public void GraphicQualityDecrease() => Decrease(m_GraphicQualitySlider);

    public void GraphicQualityIncrease() => Increase(m_GraphicQualitySlider);

    public void GraphicQualityChange() =>
        ShowQuality(bApplied: GetSliderValue(m_GraphicQualitySlider) == Quality.Level);

    public void GraphicQualityApply()
    {
        if (m_GraphicQualitySlider.Exists())
        {
            Quality.Level = Options.a_GraphicQuality = GetSliderValue(m_GraphicQualitySlider);
            ShowQuality(bApplied: true);
        }
    }

    public void SuppressionAutoUsePotionChange()
    {
        if (NewThreshold(m_SuppressionAutoUsePotionSlider, Options.a_SubjugateAutoUsePotion) is { } iThreshold)
        {
            Options.a_SubjugateAutoUsePotion = iThreshold;
            SaveThreshold(m_SuppressionAutoUsePotionSlider, Options.SaveSuppressionAutoUsePotionValue, iThreshold);
            AnnounceThreshold(m_SuppressionAutoUsePotionLevel, iThreshold);
        }
    }

    public void SuppressionAutoUsePotionIncrease()
    {
        AutoPotionInCrease(m_SuppressionAutoUsePotionSlider);
        SuppressionAutoUsePotionChange();
    }

    public void SuppressionAutoUsePotionDecrease()
    {
        AutoPotionInDecrease(m_SuppressionAutoUsePotionSlider);
        SuppressionAutoUsePotionChange();
    }

    public void BattleFieldAutoUsePotionChange()
    {
        if (NewThreshold(m_BattleFieldAutoUsePotionSlider, Options.a_BattleFieldAutoUsePotion) is { } iThreshold)
        {
            Options.a_BattleFieldAutoUsePotion = iThreshold;
            SaveThreshold(m_BattleFieldAutoUsePotionSlider, Options.SaveBattleFieldAutoUsePotionValue, iThreshold);
            AnnounceThreshold(m_BattleFieldAutoUsePotionLevel, iThreshold);
        }
    }

    public void BattleFieldAutoUsePotionIncrease()
    {
        AutoPotionInCrease(m_BattleFieldAutoUsePotionSlider);
        BattleFieldAutoUsePotionChange();
    }

    public void BattleFieldAutoUsePotionDecrease()
    {
        AutoPotionInDecrease(m_BattleFieldAutoUsePotionSlider);
        BattleFieldAutoUsePotionChange();
    }

    public void HelmetHide() => Store(m_HelmetHide, bOn => Options.a_HelmetHide = bOn ? 1 : 0);

    public void RealTimeDuelInvite() => Store(m_RealTimeDuelInvite, bOn => Options.a_bRealtimeDuelInvite = bOn);

    public void Controller() => Store(m_ControlFixed, bOn =>
        {
            Options.a_ControllerFixed = bOn;
            Stage.OrNull()?.a_vJoystickCtrl.OrNull()?.ResetStickFixed(bOn);
        });

    public void GameSoundCange()
    {
        if (m_GameSoundSlider.Exists())
        {
            Options.a_iGameSoundVolume = (int)(m_GameSoundSlider.Value * FullVolume + RoundingSlack);
            Sounds.MasterVolume = m_GameSoundSlider.Value;
            ShowPercent(m_GameSoundVolume, Options.a_iGameSoundVolume);
        }
    }

    public void GameSoundIncrease() => MoveGameSound(1);

    public void GameSoundDecrease() => MoveGameSound(-1);

    public void ShowNaverCafeOption()
    {
        m_NaverCafeApp.OrNull()?.SetActive(!Options.a_bIsLowDevice);
        m_NaverCafeCheck.OrNull()?.SetActive(Options.a_iNaverCafeApp != 0);
    }

    public void ControlNaverCafeApp()
    {
        Options.a_iNaverCafeApp = Options.a_iNaverCafeApp == 0 ? 1 : 0;
        Options.SaveNaverCafeApp();
        ShowNaverCafeOption();

        Device.Current.Forum.ShowWidgetWhenClosed = Options.a_bUseCafeWidget;
        if (!Options.a_bUseCafeWidget)
            Device.Current.Forum.StopWidget();
    }

    /// <summary>
    /// Rounded on the stored number, not on the slider's, whose binary fraction would raise it at every visit.
    /// </summary>
    private static int Whole(double dThreshold) => (int)Math.Clamp(Math.Ceiling(dThreshold), 0, TopThreshold);

    /// <summary>None while the slider means the stored threshold, as it does when the page is loaded.</summary>
    private static int? NewThreshold(Slider? vSlider, double dStored) =>
        vSlider.Exists() && (int)(MathF.Round(vSlider.Value * 100) * 0.5f) is var iThreshold && iThreshold != dStored
            ? iThreshold
            : null;

    // PERF: writing the file at every step would make a drag stutter; the layout saves when the slider is let go.
    private static void SaveThreshold(Slider? vSlider, Action<int> vSaver, int iThreshold)
    {
        if (vSlider.OrNull() is { IsHeld: false })
            vSaver(iThreshold);
    }

    private static void AnnounceThreshold(Label? vLabel, int iThreshold)
    {
        ShowPercent(vLabel, iThreshold);
        Stage.OrNull()?.a_vGamePanel.OrNull()?.m_vPotionCtrl.OrNull()?.ResetAutoPotionLimitLabel();
    }

    private void ShowShare(int iPercent, int iTop, Slider? vSlider, Label? vLabel)
    {
        SetSliderValue(iPercent / (float)iTop, vSlider);
        ShowPercent(vLabel, iPercent);
    }

    private void ShowQuality(bool bApplied)
    {
        var strName = Quality.Names[GetSliderValue(m_GraphicQualitySlider)];
        m_QualityLevel.OrNull()?.SetFormat(string.Format(QualityKey, strName.ToLowerInvariant()));
        m_QualityApplys.ShowOnly(bApplied ? 1 : 0);
    }

    private void MoveGameSound(int iPercent)
    {
        Move(m_GameSoundSlider, iPercent / (float)FullVolume);
        GameSoundCange();
    }
}
