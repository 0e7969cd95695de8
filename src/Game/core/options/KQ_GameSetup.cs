namespace Orvane.Game;

/// <summary>
/// The options for playing: graphics quality, automatic potions, helmets, duel requests, the joystick and the volume.
/// </summary>
[LayoutRecord]
public class KQ_GameSetup : KQ_OptionAttribute
{
    private const string QualityKey = "text_key_ui_graphicquality_{0}";

    // A hero drinks potions automatically when their health falls below a percentage. 50 is the highest possible.
    private const int MaxPotionPercent = 50;

    private const int FullVolume = 100;

    // As a float, 0.53 * 100 is slightly less than 53.
    private const float RoundingSlack = 0.001f;

    public Slider? m_GraphicQualitySlider;

    /// <summary>Names the graphics quality that the slider shows.</summary>
    public Label? m_QualityLevel;

    /// <summary>
    /// [0] the button that applies the quality, [1] a mark that it is applied already. One of them is shown.
    /// </summary>
    public SceneObject?[]? m_QualityApplys;

    public Slider? m_SuppressionAutoUsePotionSlider;
    public Label? m_SuppressionAutoUsePotionLevel;
    public Slider? m_BattleFieldAutoUsePotionSlider;
    public Label? m_BattleFieldAutoUsePotionLevel;
    public Toggle? m_HelmetHide;

    /// <summary>While this is on, the game declines all duel requests without asking.</summary>
    public Toggle? m_RealTimeDuelInvite;

    public Toggle? m_ControlFixed;
    public Slider? m_GameSoundSlider;
    public Label? m_GameSoundVolume;

    /// <summary>The option that shows a button for the game's forum.</summary>
    public SceneObject? m_NaverCafeApp;

    /// <summary>The tick of that option.</summary>
    public SceneObject? m_NaverCafeCheck;

    /// <summary>Sets all controls to the saved options.</summary>
    public override void Reset()
    {
        SetSliderValueByStep(Options.a_GraphicQuality, m_GraphicQualitySlider);
        GraphicQualityApply();

        ResetPotionSliders();
        ShowPercentOnSlider(Options.a_iGameSoundVolume, FullVolume, m_GameSoundSlider, m_GameSoundVolume);

        m_HelmetHide.OrNull()?.Value = Options.a_HelmetHide != 0;
        m_RealTimeDuelInvite.OrNull()?.Value = Options.a_bRealtimeDuelInvite;
        m_ControlFixed.OrNull()?.Value = Options.a_ControllerFixed;
    }

    private void ResetPotionSliders()
    {
        // A saved percentage can have a fraction, but the sliders only offer whole numbers.
        var iPercentInTrial = RoundPotionPercent(Options.a_SubjugateAutoUsePotion);
        var iPercentInField = RoundPotionPercent(Options.a_BattleFieldAutoUsePotion);
        Options.a_SubjugateAutoUsePotion = iPercentInTrial;
        Options.a_BattleFieldAutoUsePotion = iPercentInField;

        var vTrialSlider = m_SuppressionAutoUsePotionSlider;
        var vFieldSlider = m_BattleFieldAutoUsePotionSlider;
        ShowPercentOnSlider(iPercentInTrial, MaxPotionPercent, vTrialSlider, m_SuppressionAutoUsePotionLevel);
        ShowPercentOnSlider(iPercentInField, MaxPotionPercent, vFieldSlider, m_BattleFieldAutoUsePotionLevel);
    }

    public void GraphicQualityDecrease() => Decrease(m_GraphicQualitySlider);

    public void GraphicQualityIncrease() => Increase(m_GraphicQualitySlider);

    /// <summary>Shows the name of the quality that the slider has been moved to. It is not applied yet.</summary>
    public void GraphicQualityChange() =>
        ShowQuality(bApplied: GetSliderValue(m_GraphicQualitySlider) == Quality.Level);

    public void GraphicQualityApply()
    {
        if (!m_GraphicQualitySlider.Exists())
            return;

        Options.a_GraphicQuality = GetSliderValue(m_GraphicQualitySlider);
        Quality.Level = Options.a_GraphicQuality;
        ShowQuality(bApplied: true);
    }

    public void SuppressionAutoUsePotionChange()
    {
        if (FindNewPotionPercent(m_SuppressionAutoUsePotionSlider, Options.a_SubjugateAutoUsePotion) is { } iPercent)
        {
            Options.a_SubjugateAutoUsePotion = iPercent;
            SavePotionPercent(m_SuppressionAutoUsePotionSlider, Options.SaveSuppressionAutoUsePotionValue, iPercent);
            ShowPotionPercent(m_SuppressionAutoUsePotionLevel, iPercent);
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
        if (FindNewPotionPercent(m_BattleFieldAutoUsePotionSlider, Options.a_BattleFieldAutoUsePotion) is { } iPercent)
        {
            Options.a_BattleFieldAutoUsePotion = iPercent;
            SavePotionPercent(m_BattleFieldAutoUsePotionSlider, Options.SaveBattleFieldAutoUsePotionValue, iPercent);
            ShowPotionPercent(m_BattleFieldAutoUsePotionLevel, iPercent);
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

    /// <summary>Saves whether the joystick stays in its place, and tells a stage that is being played.</summary>
    public void Controller() => Store(m_ControlFixed, bOn =>
        {
            Options.a_ControllerFixed = bOn;
            Stage.OrNull()?.a_vJoystickCtrl.OrNull()?.ResetStickFixed(bOn);
        });

    /// <summary>Changes the volume of the game to that of the slider.</summary>
    public void GameSoundCange()
    {
        if (!m_GameSoundSlider.Exists())
            return;

        Options.a_iGameSoundVolume = (int)(m_GameSoundSlider.Value * FullVolume + RoundingSlack);
        Sounds.MasterVolume = m_GameSoundSlider.Value;
        ShowPercent(m_GameSoundVolume, Options.a_iGameSoundVolume);
    }

    public void GameSoundIncrease() => MoveGameSound(1);

    public void GameSoundDecrease() => MoveGameSound(-1);

    public void ShowNaverCafeOption()
    {
        m_NaverCafeApp.OrNull()?.SetActive(!Options.a_bIsLowDevice);
        m_NaverCafeCheck.OrNull()?.SetActive(Options.a_iNaverCafeApp != 0);
    }

    /// <summary>Switches the button for the game's forum on or off.</summary>
    public void ControlNaverCafeApp()
    {
        Options.a_iNaverCafeApp = Options.a_iNaverCafeApp == 0 ? 1 : 0;
        Options.SaveNaverCafeApp();
        ShowNaverCafeOption();

        Device.Current.Forum.ShowWidgetWhenClosed = Options.a_bUseCafeWidget;
        if (!Options.a_bUseCafeWidget)
            Device.Current.Forum.StopWidget();
    }

    /// <summary>Rounds a saved percentage up to a whole number.</summary>
    /// <remarks>
    /// This uses the saved number, because the value of the slider is not exact: rounding that up would raise the
    /// percentage each time the options are opened.
    /// </remarks>
    private static int RoundPotionPercent(double dPercent) =>
        (int)Math.Clamp(Math.Ceiling(dPercent), 0, MaxPotionPercent);

    /// <summary>
    /// Returns the percentage of a potion slider, or null if it is the saved one. A slider also reports a change when
    /// it is first set to the saved value.
    /// </summary>
    private static int? FindNewPotionPercent(Slider? vSlider, double dSaved)
    {
        if (!vSlider.Exists())
            return null;

        // The slider goes from 0 to 1, but the percentage only to 50.
        var iPercent = (int)(MathF.Round(vSlider.Value * 100) * 0.5f);
        return iPercent == dSaved ? null : iPercent;
    }

    // PERF: writing the file at each step would make dragging the slider stutter. So this saves only if the player has
    // pressed plus or minus. After dragging, the layout saves all options.
    private static void SavePotionPercent(Slider? vSlider, Action<int> onSave, int iPercent)
    {
        if (vSlider.OrNull() is { IsHeld: false })
            onSave(iPercent);
    }

    /// <summary>Shows the percentage here, and on the potion button of a stage that is being played.</summary>
    private static void ShowPotionPercent(Label? vLabel, int iPercent)
    {
        ShowPercent(vLabel, iPercent);
        Stage.OrNull()?.a_vGamePanel.OrNull()?.m_vPotionCtrl.OrNull()?.ResetAutoPotionLimitLabel();
    }

    /// <summary>Shows a percentage on a slider and its label.</summary>
    /// <param name="iMax">The percentage at the right end of the slider.</param>
    private void ShowPercentOnSlider(int iPercent, int iMax, Slider? vSlider, Label? vLabel)
    {
        SetSliderValue(iPercent / (float)iMax, vSlider);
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
