namespace Orvane.Game;

/// <summary>Star ratings on the panel: three, two and one star.</summary>
public enum eTimePerStar
{
    perfect,
    good,
    notbad,
}

// Stage timer, and the star rating for the time played so far.
public partial class KQ_GamePanelCtrl
{
    private const float m_fTightenTime = 15;
    private const float NoTimeLeft = -1;

    /// <summary>Countdown until the next star is lost. Used in adventure stages.</summary>
    public Label? m_vTimer;

    /// <summary>Time played. In free fights, the time left.</summary>
    public Label? m_vSingleTimer;

    /// <summary>Star displays, of which one is shown. The index is an <see cref="eTimePerStar"/>.</summary>
    public SceneObject?[]? m_vTPS;

    /// <summary>Blinking star that will be lost next. The index is the current <see cref="eTimePerStar"/>.</summary>
    public SceneObject?[]? m_vTightenEFFECTs;

    /// <summary>
    /// Colours of the countdown. [0] normal, [1] last 15 seconds before a star is lost, or one star left.
    /// </summary>
    public Colour[] m_vTimeLeftColor = [Colour.White, Colour.White];

    /// <summary>Makes the countdown pulse once a second during its last 15 seconds.</summary>
    public KQ_TimerCtrl? m_vTimeLeftTimeCtrl;

    private KQ_StageResult m_eCurrentResult = KQ_StageResult.None;
    private bool m_bPause = true;
    private float m_fTimeLeft;
    private Label? m_vShownTimeLabel;
    private int m_iShownSeconds;

    /// <summary>Seconds played.</summary>
    public float a_fTimer { get; private set; }

    private Colour NormalColour => m_vTimeLeftColor[0];

    private Colour UrgentColour => m_vTimeLeftColor[1];

    public SceneObject? GetTimePerStar(eTimePerStar eStar) => m_vTPS.At((int)eStar);

    public virtual void PauseTimer(bool bPause) => m_bPause = bPause;

    /// <param name="bShow">True shows the countdown, false the time played.</param>
    public virtual void ShowTimer(bool bShow)
    {
        if (!m_vTimer.Exists() || !m_vSingleTimer.Exists())
            return;

        m_vTimer.Owner.SetActive(bShow);
        m_vSingleTimer.Owner.SetActive(!bShow);
    }

    public virtual void ResetTimer()
    {
        m_bPause = false;
        a_fTimer = 0;
        UpdateTimer();
    }

    /// <summary>
    /// Counts the time in the stage, and shows it. An adventure shows a countdown instead: until the player loses the
    /// next star. Runs in every frame.
    /// </summary>
    public virtual void UpdateTimer()
    {
        if (m_bPause || m_vStageData == null)
            return;

        a_fTimer += Time.Delta;
        var bShowsCountdown = m_vTimer.Exists() && m_vTimer.Owner.Active;
        if (!bShowsCountdown)
        {
            Mode.UpdateTimer(this);
            return;
        }

        if (m_fTimeLeft > 0)
            m_fTimeLeft -= Time.Delta;

        ResetTimePerStar(m_vStageData);
        ShowTime(m_vTimer, m_fTimeLeft);
    }

    /// <summary>Shows a time of less than a day as hours, minutes and seconds.</summary>
    internal void ShowTime(Label? vLabel, float fSeconds)
    {
        // PERF: runs every frame, so the label is only written when the second changes.
        var iSeconds = Math.Max(0, (int)fSeconds);
        if (vLabel == m_vShownTimeLabel && iSeconds == m_iShownSeconds)
            return;

        m_vShownTimeLabel = vLabel;
        m_iShownSeconds = iSeconds;
        vLabel
            .OrNull()
            ?.SetNumbers("text_key_ui_playtime2_value", iSeconds / 3600 % 24, iSeconds / 60 % 60, iSeconds % 60);
    }

    /// <summary>
    /// Shows how many stars the player would get now. In the last seconds before a star is lost
    /// (<see cref="m_fTightenTime"/>), it blinks, and the countdown changes its colour.
    /// </summary>
    private void ResetTimePerStar(KQ_StageData vStage)
    {
        var eGrade = vStage.CalcResult((long)a_fTimer);
        if (eGrade != m_eCurrentResult)
            ShowGrade(vStage, eGrade);

        // This grade has only one star, which cannot be lost.
        if (eGrade == KQ_StageResult.NotBad)
            return;

        // The pulse timer first fires one second after its start, so start it one second early.
        if (m_fTimeLeft <= m_fTightenTime + 1)
            StartPulseOnce();

        if (m_fTimeLeft <= m_fTightenTime)
        {
            m_vTightenEFFECTs.ShowOnly((int)eGrade);
            m_vTimer.OrNull()?.Colour = UrgentColour;
        }
    }

    /// <summary>Starts the pulse, unless it is already running.</summary>
    private void StartPulseOnce()
    {
        if (!m_vTimeLeftTimeCtrl.Exists() || m_vTimeLeftTimeCtrl.Enabled)
            return;

        m_vTimeLeftTimeCtrl.ResetTimer();
        m_vTimeLeftTimeCtrl.Enabled = true;
    }

    /// <summary>
    /// Shows the stars of a grade: Perfect has three, Good two and NotBad one. Starts the countdown until the next star
    /// is lost. With one star left, it stays at zero.
    /// </summary>
    private void ShowGrade(KQ_StageData vStage, KQ_StageResult eGrade)
    {
        m_eCurrentResult = eGrade;

        // There is a row of stars for each grade.
        m_vTPS.ShowOnly((int)eGrade);

        // The first countdown has been started with the stage.
        if (eGrade == KQ_StageResult.Perfect)
            return;

        // Stop the pulse that has announced the loss of a star.
        m_vTimeLeftTimeCtrl.OrNull()?.Enabled = false;

        var bCanLoseStar = eGrade == KQ_StageResult.Good;
        m_vTimer.OrNull()?.Colour = bCanLoseStar ? NormalColour : UrgentColour;
        m_fTimeLeft = bCanLoseStar ? SecondsOfGood(vStage) : NoTimeLeft;
    }

    /// <summary>
    /// Returns how long the grade Good lasts. The limits of both grades are counted from the start of the stage.
    /// </summary>
    private static float SecondsOfGood(KQ_StageData vStage)
    {
        var fPerfectLimit = vStage.a_vTimeLimit[(int)KQ_StageResult.Perfect];
        var fGoodLimit = vStage.a_vTimeLimit[(int)KQ_StageResult.Good];
        return fGoodLimit - fPerfectLimit;
    }
}
