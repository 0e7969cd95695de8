namespace Orvane.Game;

/// <summary>
/// A group of options with its controls, which the layout of the options popup sets. Any control may be missing.
/// </summary>
[LayoutRecord]
public class KQ_OptionAttribute
{
    protected const float m_fSliderInterval = 0.2f;
    protected const float m_fAutoPotionSliderInterval = 0.1f;

    [TextKey]
    private const string PercentKey = "text_key_ui_format_val_rate";

    private static readonly IReadOnlyList<float> m_fSliderValue = [0, 0.25f, 0.5f, 0.75f, 1];

    protected static KQ_ResMGR Options => KQ_ResMGR.a_inst;

    /// <summary>Loads the controls from the stored values.</summary>
    public virtual void Reset() { }

    /// <summary>The step on which the slider stands; 0 between two stops.</summary>
    public int GetSliderValue(Slider? vSlider) =>
        vSlider.Exists() ? Math.Max(0, m_fSliderValue.ToList().IndexOf(vSlider.Value)) : 0;

    public void SetSliderValueByStep(int iStep, Slider? vSlider) =>
        SetSliderValue(m_fSliderValue[Math.Clamp(iStep, 0, m_fSliderValue.Count - 1)], vSlider);

    public void SetSliderValue(float fValue, Slider? vSlider) => vSlider.OrNull()?.Value = fValue;

    public void Decrease(Slider? vSlider) => Move(vSlider, -m_fSliderInterval);

    public void Increase(Slider? vSlider) => Move(vSlider, m_fSliderInterval);

    public void AutoPotionInDecrease(Slider? vSlider) => Move(vSlider, -m_fAutoPotionSliderInterval);

    public void AutoPotionInCrease(Slider? vSlider) => Move(vSlider, m_fAutoPotionSliderInterval);

    /// <summary>The slider keeps itself between 0 and 1, and on its stops if it has any.</summary>
    protected static void Move(Slider? vSlider, float fBy) => vSlider.OrNull()?.Value += fBy;

    protected static void ShowPercent(Label? vLabel, int iPercent) => vLabel.OrNull()?.SetFormat(PercentKey, iPercent);

    /// <summary>Hands the toggle's state on, if there is such a toggle.</summary>
    protected static void Store(Toggle? vToggle, Action<bool> vStore)
    {
        if (vToggle.Exists())
            vStore(vToggle.Value);
    }
}
