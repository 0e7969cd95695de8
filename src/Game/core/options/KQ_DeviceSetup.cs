/*
 * Moves values between Options and the controls that show them. Reset goes from Options to the
 * sliders and toggles, and the methods with Change in their names go back from a control to
 * Options. Both sliders share StoreStep, which also writes their labels, while the toggles use the
 * inherited Store.
 */
namespace Orvane.Game;

/// <summary>
/// The options of the device: the volumes of music and effects, vibration, and whether the screen may switch itself
/// off.
/// </summary>
[LayoutRecord]
public class KQ_DeviceSetup : KQ_OptionAttribute
{
    public Slider? m_BGMSlider;
    public Label? m_BGMLabel;
    public Slider? m_SoundSlider;
    public Label? m_SoundLabel;
    public Toggle? m_Vibration;
    public Toggle? m_AutoExpeditionVibration;
    public Toggle? m_ScreenAutoOff;

    public override void Reset()
    {
        // The slider must be set first: BackGroundMusicChange reads the step back from it, so the
        // other order would overwrite the saved volume with the slider's old position.
        SetSliderValueByStep(Options.a_BackGroundMusicVolume, m_BGMSlider);
        BackGroundMusicChange();
        SetSliderValueByStep(Options.a_EffectVolume, m_SoundSlider);
        SoundChange();

        // Any number but 0 counts as on, though the toggles store only 1 or 0.
        m_Vibration.OrNull()?.Value = Options.a_Vibration != 0;
        m_AutoExpeditionVibration.OrNull()?.Value = Options.a_AutoExpeditionVibration != 0;
        m_ScreenAutoOff.OrNull()?.Value = Options.a_AutoCloseScreen != 0;
    }

    public void BackGroundMusicDecrease() => Decrease(m_BGMSlider);

    public void BackGroundMusicIncrease() => Increase(m_BGMSlider);

    public void BackGroundMusicChange() =>
        StoreStep(m_BGMSlider, m_BGMLabel, iStep => Options.a_BackGroundMusicVolume = iStep);

    public void SoundDecrease() => Decrease(m_SoundSlider);

    public void SoundIncrease() => Increase(m_SoundSlider);

    public void SoundChange() => StoreStep(m_SoundSlider, m_SoundLabel, iStep => Options.a_EffectVolume = iStep);

    public void ChangeVibration() => Store(m_Vibration, bOn => Options.a_Vibration = bOn ? 1 : 0);

    public void ChangeAutoExpeditionVibration() =>
        Store(m_AutoExpeditionVibration, bOn => Options.a_AutoExpeditionVibration = bOn ? 1 : 0);

    public void ChangeScreenAutoOFF() => Store(m_ScreenAutoOff, bOn =>
        {
            Options.a_AutoCloseScreen = bOn ? 1 : 0;
            // The opposite of the option: storing 1 sets this to false.
            Device.Current.KeepScreenAwake = !bOn;
        });

    /// <summary>Passes the step of the slider to <paramref name="vStore"/>, and shows it on the label.</summary>
    private void StoreStep(Slider? vSlider, Label? vLabel, Action<int> vStore)
    {
        // Without a slider, the option and the label keep their values.
        if (!vSlider.Exists())
            return;

        var iStep = GetSliderValue(vSlider);
        vStore(iStep);
        vLabel.OrNull()?.Text = iStep.ToString();
    }
}
