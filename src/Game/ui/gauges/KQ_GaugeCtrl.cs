namespace Orvane.Game;

/// <summary>
/// A gauge, such as a health bar. It shows a value from 0 to 1 and moves to new values smoothly. A gauge for much
/// health has several bars on top of each other, which empty one after another.
/// </summary>
public class KQ_GaugeCtrl : KQ_Component
{
    // PERF: each hit changes a gauge, so the texts are created only once.
    private static readonly IReadOnlyList<string> Percentages =
    [
        .. Enumerable.Range(0, 101).Select(iPercent => $"{iPercent:D} %"),
    ];

    /// <summary>Shows the value as a contest between two teams. Null for all other gauges.</summary>
    public KQ_TwoWayGaugeCtrl? m_vTwoWayGaugeCtrl;

    /// <summary>The callbacks that run when the value begins to fall.</summary>
    public Callback?[]? m_vOnEnterDown;

    /// <summary>The callbacks that run when the value begins to rise.</summary>
    public Callback?[]? m_vOnEnterUp;

    /// <summary>The callbacks that run when a falling value has reached its target.</summary>
    public Callback?[]? m_vOnExitDown;

    /// <summary>The callbacks that run when a rising value has reached its target.</summary>
    public Callback?[]? m_vOnExitUp;

    /// <summary>The callbacks that run when the value becomes high. See <see cref="m_fHigh"/>.</summary>
    public Callback?[]? m_vOnEnterHigh;

    /// <summary>The callbacks that run when the value is no longer high.</summary>
    public Callback?[]? m_vOnExitHigh;

    /// <summary>The callbacks that run when the value becomes low. See <see cref="m_fLow"/>.</summary>
    public Callback?[]? m_vOnEnterLow;

    /// <summary>The callbacks that run when the value is no longer low.</summary>
    public Callback?[]? m_vOnExitLow;

    /// <summary>The callbacks that run when the gauge is set to a value at once.</summary>
    public Callback?[]? m_vOnInitValue;

    /// <summary>The callbacks that run when a falling value has emptied one of several bars.</summary>
    public Callback?[]? m_vOnStepDown;

    /// <summary>The callbacks that run when a rising value has filled one of several bars.</summary>
    public Callback?[]? m_vOnStepUp;

    /// <summary>The bars. The first one is emptied last. All others are hidden at first.</summary>
    public Sprite?[]? m_vGaugeUI;

    /// <summary>Shows the value in percent.</summary>
    public Label? m_vAmountUI;

    /// <summary>Shows a number, such as the health that is left. See <see cref="ResetValueUI(int)"/>.</summary>
    public Label? m_vValueUI;

    /// <summary>Shows the name of the unit.</summary>
    public Label? m_vNameUI;

    /// <summary>Shows how many bars are left.</summary>
    public Label? m_vStepUI;

    /// <summary>How fast the value falls, in bars per second.</summary>
    public float m_fDownSpeed = 1;

    /// <summary>How fast the value rises, in bars per second.</summary>
    public float m_fUpSpeed = 1;

    /// <summary>Values from here on are high.</summary>
    public float m_fHigh = 1;

    /// <summary>Values up to here are low.</summary>
    public float m_fLow;

    /// <summary>The value that is drawn now, from 0 to 1. A layout sets the first value.</summary>
    public float m_fAmount;

    protected bool m_bHigh;
    protected bool m_bLow;
    protected float m_fValue = -1;
    protected int m_iStep;
    protected LocalizedLabel? m_vNameKEY;

    public float a_fAmount => m_fAmount;

    /// <summary>The value to which the gauge moves, from 0 to 1.</summary>
    public float a_fValue => m_fValue;

    /// <summary>Index of the bar that is being emptied or filled.</summary>
    public int a_iStep => m_iStep;

    /// <summary>Shows a value at once.</summary>
    public virtual void InitValue(float fValue)
    {
        ApplyValue(m_vOnInitValue, fValue, bAtOnce: true);
        m_vTwoWayGaugeCtrl.OrNull()?.ResetUIPosition();
        m_vTwoWayGaugeCtrl.OrNull()?.ResetHPPercent(fValue);
    }

    /// <summary>Moves smoothly to a value.</summary>
    public virtual void ResetValue(float fValue)
    {
        var vDelegates = fValue < m_fAmount ? m_vOnEnterDown : m_vOnEnterUp;
        ApplyValue(vDelegates, fValue, bAtOnce: false);
        m_vTwoWayGaugeCtrl.OrNull()?.ResetHPPercent(fValue);
    }

    /// <summary>Shows the value of another gauge at once.</summary>
    public virtual void InitGauge(KQ_GaugeCtrl? vGauge)
    {
        if (vGauge.Exists())
            InitValue(vGauge.m_fValue);
    }

    /// <summary>Moves smoothly to the value of another gauge.</summary>
    public virtual void ResetGauge(KQ_GaugeCtrl? vGauge)
    {
        if (vGauge.Exists())
            ResetValue(vGauge.m_fValue);
    }

    /// <summary>Sets a new value and runs the callbacks. Does nothing if the gauge has this value already.</summary>
    /// <param name="bAtOnce">True to show the value at once, false to move there smoothly.</param>
    public virtual void ApplyValue(Callback?[]? vDelegates, float fValue, bool bAtOnce)
    {
        fValue = ClampShare(fValue);
        if (fValue == m_fValue)
            return;

        m_fValue = fValue;

        // Rounded up, so that a unit with very little health does not show 0 %.
        m_vAmountUI.OrNull()?.Text = Percentages[(int)(m_fValue * 100 + 0.99f)];
        if (bAtOnce)
            ResetAmount(m_fValue, bStepDelegates: false);

        ExecDelegates(vDelegates);

        // This runs further callbacks if the value has become high or low.
        CheckValue();
    }

    /// <summary>Draws a value. A gauge for much health has several bars, of which only one is visible.</summary>
    /// <param name="fAmount">From 0 to 1. Exactly between two bars, the lower one is drawn as full.</param>
    /// <param name="bStepDelegates">True to run the callbacks for changing to another bar.</param>
    public virtual void ResetAmount(float fAmount, bool bStepDelegates)
    {
        m_fAmount = fAmount;

        // If 2.3 of 4 bars are left, the third bar is drawn, and 30 % of it are filled.
        var fBars = GetStepCount() * fAmount;
        var iStep = Math.Max(0, (int)MathF.Ceiling(fBars) - 1);
        m_vGaugeUI.At(iStep).OrNull()?.Fill = fBars - iStep;
        NumberText.Show(m_vStepUI, iStep + 1);
        if (iStep == m_iStep)
            return;

        for (var i = 0; i < m_vGaugeUI?.Length; i++)
            m_vGaugeUI[i].OrNull()?.Owner.SetActive(i == iStep);

        if (bStepDelegates)
            ExecDelegates(m_iStep < iStep ? m_vOnStepUp : m_vOnStepDown);

        m_iStep = iStep;
    }

    /// <summary>
    /// Moves the drawn value towards the new value. When it would reach that, ExitChange draws the new value exactly
    /// and runs the callbacks. Runs in every frame.
    /// </summary>
    public virtual void UpdateUI()
    {
        // The speeds are in bars per second, but the amount is a share of all bars. So divide by their number.
        if (m_fAmount < m_fValue)
        {
            var fAmount = m_fAmount + m_fUpSpeed * Time.Delta / GetStepCount();
            if (fAmount < m_fValue)
                ResetAmount(fAmount, bStepDelegates: true);
            else
                ExitChange(m_vOnExitUp);
        }
        else if (m_fAmount > m_fValue)
        {
            var fAmount = m_fAmount - m_fDownSpeed * Time.Delta / GetStepCount();
            if (fAmount > m_fValue)
                ResetAmount(fAmount, bStepDelegates: true);
            else
                ExitChange(m_vOnExitDown);
        }
    }

    /// <summary>Draws the new value exactly, and runs the callbacks for reaching it.</summary>
    public virtual void ExitChange(Callback?[]? vDelegates)
    {
        ResetAmount(m_fValue, bStepDelegates: true);
        ExecDelegates(vDelegates);
    }

    /// <summary>
    /// Runs the callbacks if the value has become high or low, or is no longer so. They run at once, while the drawn
    /// value is still moving.
    /// </summary>
    public virtual void CheckValue()
    {
        CheckZone(ref m_bHigh, m_fValue >= m_fHigh, m_vOnEnterHigh, m_vOnExitHigh);
        CheckZone(ref m_bLow, m_fValue <= m_fLow, m_vOnEnterLow, m_vOnExitLow);
    }

    /// <summary>Returns the number of bars.</summary>
    public virtual int GetStepCount() => Math.Max(1, m_vGaugeUI?.Length ?? 0);

    /// <summary>
    /// Shows the name of the unit. Monsters have a text key, and players a plain name. A gauge only shows names of one
    /// kind.
    /// </summary>
    public virtual void ResetNameKEY(string? strKEY)
    {
        if (!m_vNameUI.Exists())
            return;

        if (!m_vNameKEY.Exists())
        {
            // The first name decides which kind this gauge shows: the component that translates text keys is only
            // enabled for them.
            m_vNameKEY = m_vNameUI.Owner.GetOrAdd<LocalizedLabel>();
            var bIsPlainName = !Localization.Has(strKEY);
            if (bIsPlainName)
                m_vNameKEY.Enabled = false;
        }

        var bShowsTextKeys = m_vNameKEY.Enabled;
        if (bShowsTextKeys)
            ResetLocalizeKEY(m_vNameKEY, strKEY);
        else
            ResetFormatKEY(m_vNameUI, PlainValueKey, strKEY);
    }

    public virtual void ResetValueUI(int iValue) => NumberText.Show(m_vValueUI, iValue);

    /// <summary>
    /// Shows the health that is left. In a contest of two teams, shows what the player's team has left to do.
    /// </summary>
    public virtual void ResetValueUI(int iValue, int iMAX) =>
        ResetValueUI(m_vTwoWayGaugeCtrl.OrNull()?.CalcHP(iValue, iMAX) ?? iValue);

    /// <summary>Clamps a value to the range from 0 to 1. NaN, which is the result of 0 / 0, becomes 0.</summary>
    internal static float ClampShare(float fValue) => fValue > 0 ? MathF.Min(fValue, 1) : 0;

    protected override void OnCreate()
    {
        base.OnCreate();

        // This runs when the gauge is first shown. It may have got a value before that.
        InitValue(m_fValue < 0 ? m_fAmount : m_fValue);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateUI();
    }

    /// <summary>Runs the callbacks if the value has entered or left a range.</summary>
    private void CheckZone(ref bool bWasInside, bool bInside, Callback?[]? vOnEnter, Callback?[]? vOnExit)
    {
        if (bInside != bWasInside)
        {
            bWasInside = bInside;
            ExecDelegates(bInside ? vOnEnter : vOnExit);
        }
    }
}
