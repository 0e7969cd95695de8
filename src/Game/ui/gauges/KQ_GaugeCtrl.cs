namespace Orvane.Game;

/// <summary>
/// A share from 0 to 1 on one bar or on several that lie on each other. It moves to a new target, or jumps there.
/// </summary>
public class KQ_GaugeCtrl : KQ_Component
{
    // PERF: gauges are set at every hit, so their texts are made once.
    private static readonly IReadOnlyList<string> Percentages =
    [
        .. Enumerable.Range(0, 101).Select(iPercent => $"{iPercent:D} %"),
    ];

    /// <summary>Makes the gauge a tug of war between two teams.</summary>
    public KQ_TwoWayGaugeCtrl? m_vTwoWayGaugeCtrl;

    /// <summary>Run for a new target below what is shown.</summary>
    public Callback?[]? m_vOnEnterDown;

    /// <summary>Run for any other new target.</summary>
    public Callback?[]? m_vOnEnterUp;

    /// <summary>Run when a fall has reached its target.</summary>
    public Callback?[]? m_vOnExitDown;

    /// <summary>Run when a rise has reached its target.</summary>
    public Callback?[]? m_vOnExitUp;

    /// <summary>Run when the target enters the high zone.</summary>
    public Callback?[]? m_vOnEnterHigh;

    /// <summary>Run when the target leaves the high zone.</summary>
    public Callback?[]? m_vOnExitHigh;

    /// <summary>Run when the target enters the low zone.</summary>
    public Callback?[]? m_vOnEnterLow;

    /// <summary>Run when the target leaves the low zone.</summary>
    public Callback?[]? m_vOnExitLow;

    /// <summary>Run when the gauge jumps to a value.</summary>
    public Callback?[]? m_vOnInitValue;

    /// <summary>Run when a fall passes to a lower bar.</summary>
    public Callback?[]? m_vOnStepDown;

    /// <summary>Run when a rise passes to a higher bar.</summary>
    public Callback?[]? m_vOnStepUp;

    /// <summary>The bars, lowest first. All but the first start hidden.</summary>
    public Sprite?[]? m_vGaugeUI;

    /// <summary>Shows the target as a percentage.</summary>
    public Label? m_vAmountUI;

    /// <summary>Shows the number that <c>ResetValueUI</c> gives.</summary>
    public Label? m_vValueUI;

    /// <summary>The caption.</summary>
    public Label? m_vNameUI;

    /// <summary>Shows the number of the bar, from 1.</summary>
    public Label? m_vStepUI;

    /// <summary>Bars a second.</summary>
    public float m_fDownSpeed = 1;

    /// <summary>Bars a second.</summary>
    public float m_fUpSpeed = 1;

    /// <summary>The high zone begins here.</summary>
    public float m_fHigh = 1;

    /// <summary>The low zone ends here.</summary>
    public float m_fLow;

    /// <summary>The share that is drawn; in a layout, the first value.</summary>
    public float m_fAmount;

    protected bool m_bHigh;
    protected bool m_bLow;
    protected float m_fValue = -1;
    protected int m_iStep;
    protected LocalizedLabel? m_vNameKEY;

    public float a_fAmount => m_fAmount;

    /// <summary>The target.</summary>
    public float a_fValue => m_fValue;

    public int a_iStep => m_iStep;

    /// <summary>Jumps to the share.</summary>
    public virtual void InitValue(float fValue)
    {
        ApplyValue(m_vOnInitValue, fValue, true);
        m_vTwoWayGaugeCtrl.OrNull()?.ResetUIPosition();
        m_vTwoWayGaugeCtrl.OrNull()?.ResetHPPercent(fValue);
    }

    /// <summary>Moves to the share over the next frames.</summary>
    public virtual void ResetValue(float fValue)
    {
        ApplyValue(fValue < m_fAmount ? m_vOnEnterDown : m_vOnEnterUp, fValue, false);
        m_vTwoWayGaugeCtrl.OrNull()?.ResetHPPercent(fValue);
    }

    public virtual void InitGauge(KQ_GaugeCtrl? vGauge)
    {
        if (vGauge.Exists())
            InitValue(vGauge.m_fValue);
    }

    public virtual void ResetGauge(KQ_GaugeCtrl? vGauge)
    {
        if (vGauge.Exists())
            ResetValue(vGauge.m_fValue);
    }

    /// <summary>The target that it already has changes nothing and runs nothing.</summary>
    public virtual void ApplyValue(Callback?[]? vDelegates, float fValue, bool bAtOnce)
    {
        fValue = ShareOf(fValue);
        if (fValue == m_fValue)
            return;

        m_fValue = fValue;

        // Rounded up, so that the last of a life does not read as nothing.
        m_vAmountUI.OrNull()?.Text = Percentages[(int)(m_fValue * 100 + 0.99f)];
        if (bAtOnce)
        {
            ResetAmount(m_fValue, false);
            NumberText.Show(m_vStepUI, m_iStep + 1);
        }

        ExecDelegates(vDelegates);
        CheckValue();
    }

    /// <summary>Draws the share. Where one bar ends and the next begins, the lower one is shown full.</summary>
    public virtual void ResetAmount(float fAmount, bool bStepDelegates)
    {
        m_fAmount = fAmount;
        var fBars = GetStepCount() * fAmount;
        var iStep = Math.Max(0, (int)MathF.Ceiling(fBars) - 1);
        m_vGaugeUI.At(iStep).OrNull()?.Fill = fBars - iStep;
        if (iStep == m_iStep)
            return;

        for (var i = 0; i < m_vGaugeUI?.Length; i++)
            m_vGaugeUI[i].OrNull()?.Owner.SetActive(i == iStep);

        if (bStepDelegates)
            ExecDelegates(m_iStep < iStep ? m_vOnStepUp : m_vOnStepDown);

        NumberText.Show(m_vStepUI, iStep + 1);
        m_iStep = iStep;
    }

    public virtual void UpdateUI()
    {
        if (m_fAmount == m_fValue)
            return;

        var bRising = m_fAmount < m_fValue;
        var fAmount = m_fAmount + (bRising ? m_fUpSpeed : -m_fDownSpeed) * Time.Delta / GetStepCount();
        if (bRising ? fAmount < m_fValue : fAmount > m_fValue)
            ResetAmount(fAmount, true);
        else
            ExitChange(bRising ? m_vOnExitUp : m_vOnExitDown);
    }

    public virtual void ExitChange(Callback?[]? vDelegates)
    {
        ResetAmount(m_fValue, true);
        ExecDelegates(vDelegates);
    }

    /// <summary>The zones follow the target, not what is drawn.</summary>
    public virtual void CheckValue()
    {
        CheckZone(ref m_bHigh, m_fValue >= m_fHigh, m_vOnEnterHigh, m_vOnExitHigh);
        CheckZone(ref m_bLow, m_fValue <= m_fLow, m_vOnEnterLow, m_vOnExitLow);
    }

    public virtual int GetStepCount() => Math.Max(1, m_vGaugeUI?.Length ?? 0);

    /// <summary>The first caption decides whether this gauge is given text keys or plain names.</summary>
    public virtual void ResetNameKEY(string? strKEY)
    {
        if (!m_vNameUI.Exists())
            return;

        if (!m_vNameKEY.Exists())
        {
            m_vNameKEY = m_vNameUI.Owner.GetOrAdd<LocalizedLabel>();
            m_vNameKEY.Enabled &= Localization.Has(strKEY);
        }

        if (m_vNameKEY.Enabled)
            ResetLocalizeKEY(m_vNameKEY, strKEY);
        else
            ResetFormatKEY(m_vNameUI, m_strValueKEY, strKEY);
    }

    public virtual void ResetValueUI(int iValue) => NumberText.ShowGrouped(m_vValueUI, iValue);

    public virtual void ResetValueUI(int iValue, int iMAX) =>
        ResetValueUI(m_vTwoWayGaugeCtrl.OrNull()?.CalcHP(iValue, iMAX) ?? iValue);

    /// <summary>Gives the life that it shows the colour of a team.</summary>
    public void ResetTeam(byte btTeam) =>
        m_vGaugeUI.At(0).OrNull()?.SpriteName = btTeam == 0 ? "gauge_blue" : "gauge_enemy";

    /// <summary>Held within 0 and 1. Nothing of nothing is no number, and counts as 0.</summary>
    internal static float ShareOf(float fValue) => fValue > 0 ? MathF.Min(fValue, 1) : 0;

    protected override void OnCreate()
    {
        base.OnCreate();

        // A gauge is created when it is first shown, and may have been given a target while it was hidden.
        InitValue(m_fValue < 0 ? m_fAmount : m_fValue);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateUI();
    }

    private void CheckZone(ref bool bWasInside, bool bInside, Callback?[]? vOnEnter, Callback?[]? vOnExit)
    {
        if (bInside != bWasInside)
        {
            bWasInside = bInside;
            ExecDelegates(bInside ? vOnEnter : vOnExit);
        }
    }
}
