namespace Orvane.Game;

/// <summary>
/// Base class for the groups of options. The layout of the options popup sets their controls, and may leave any out.
/// </summary>
[LayoutRecord]
public class KQ_OptionAttribute
{
    /// <summary>
    /// How far a click on plus or minus moves a slider. The slider then moves on to its nearest stop.
    /// </summary>
    protected const float m_fSliderInterval = 0.2f;

    protected const float m_fAutoPotionSliderInterval = 0.1f;

    [TextKey]
    private const string PercentKey = "text_key_ui_format_val_rate";

    // The five stops of a slider. Step 2 is the value 0.5.
    private static readonly IReadOnlyList<float> m_fSliderValue = [0, 0.25f, 0.5f, 0.75f, 1];

    protected static KQ_ResMGR Options => KQ_ResMGR.a_inst;

    /// <summary>Sets the controls to the saved options.</summary>
    public virtual void Reset() { }

    /// <summary>Returns the step of the slider, from 0 to 4. Returns 0 if it is between two stops.</summary>
    public int GetSliderValue(Slider? vSlider) =>
        vSlider.Exists() ? Math.Max(0, m_fSliderValue.ToList().IndexOf(vSlider.Value)) : 0;

    public void SetSliderValueByStep(int iStep, Slider? vSlider) =>
        SetSliderValue(m_fSliderValue[Math.Clamp(iStep, 0, m_fSliderValue.Count - 1)], vSlider);

    public void SetSliderValue(float fValue, Slider? vSlider) => vSlider.OrNull()?.Value = fValue;

    public void Decrease(Slider? vSlider) => Move(vSlider, -m_fSliderInterval);

    public void Increase(Slider? vSlider) => Move(vSlider, m_fSliderInterval);

    public void AutoPotionInDecrease(Slider? vSlider) => Move(vSlider, -m_fAutoPotionSliderInterval);

    public void AutoPotionInCrease(Slider? vSlider) => Move(vSlider, m_fAutoPotionSliderInterval);

    /// <summary>Moves the slider. It stays between 0 and 1, and on one of its stops if it has any.</summary>
    protected static void Move(Slider? vSlider, float fBy) => vSlider.OrNull()?.Value += fBy;

    protected static void ShowPercent(Label? vLabel, int iPercent) => vLabel.OrNull()?.SetFormat(PercentKey, iPercent);

    /// <summary>Passes the state of the toggle to <paramref name="vStore"/>, if the layout has this toggle.</summary>
    protected static void Store(Toggle? vToggle, Action<bool> vStore)
    {
        if (vToggle.Exists())
            vStore(vToggle.Value);
    }
}
