namespace Orvane.Game;

/// <summary>The panel's pictures of three, two and one star.</summary>
public enum eTimePerStar
{
    perfect,
    good,
    notbad,
}

// The stage's clock, and the grade that it would give now.
public partial class KQ_GamePanelCtrl
{
    private const float m_fTightenTime = 15;

    /// <summary>Counts down to the next lower grade, in adventure stages.</summary>
    public Label? m_vTimer;

    /// <summary>The time played, or what is left of a free fight.</summary>
    public Label? m_vSingleTimer;

    /// <summary>By <see cref="eTimePerStar"/>; exactly one is shown.</summary>
    public SceneObject?[]? m_vTPS;

    /// <summary>For each of those, a child that warns of its loss.</summary>
    public SceneObject?[]? m_vTightenEFFECTs;

    /// <summary>The countdown's colour as a rule, and as a warning.</summary>
    public Colour[] m_vTimeLeftColor = [Colour.White, Colour.White];

    /// <summary>Beats through the countdown's last seconds.</summary>
    public KQ_TimerCtrl? m_vTimeLeftTimeCtrl;

    private KQ_StageResult m_eCurrentResult = KQ_StageResult.None;
    private bool m_bPause = true;
    private float m_fTimeLeft;
    private (Label? Label, int Seconds) m_vShownTime;

    /// <summary>The seconds played.</summary>
    public float a_fTimer { get; private set; }

    public SceneObject? GetTimePerStar(eTimePerStar eStar) => m_vTPS.At((int)eStar);

    public virtual void PauseTimer(bool bPause) => m_bPause = bPause;

    /// <summary>The countdown, or else the time played.</summary>
    public virtual void ShowTimer(bool bShow)
    {
        if (m_vTimer.Exists() && m_vSingleTimer.Exists())
        {
            m_vTimer.Owner.SetActive(bShow);
            m_vSingleTimer.Owner.SetActive(!bShow);
        }
    }

    public virtual void ResetTimer()
    {
        m_bPause = false;
        a_fTimer = 0;
        UpdateTimer();
    }

    public virtual void UpdateTimer()
    {
        if (m_bPause || m_vStageData == null)
            return;

        a_fTimer += Time.Delta;
        if (m_vTimer.OrNone() is { Owner.Active: true })
        {
            m_fTimeLeft -= m_fTimeLeft > 0 ? Time.Delta : 0;
            ResetTimePerStar(m_vStageData);
            ShowTime(m_vTimer, m_fTimeLeft);
        }
        else
            Mode.ShowClock(this);
    }

    internal void ShowTime(Label? vLabel, float fSeconds)
    {
        var iSeconds = Math.Max(0, (int)fSeconds);
        if (m_vShownTime == (vLabel, iSeconds))
            return;

        m_vShownTime = (vLabel, iSeconds);
        vLabel.OrNone()?.SetNumbers("text_key_ui_playtime2_value", iSeconds / 3600 % 24, iSeconds / 60 % 60, iSeconds % 60);
    }

    private void ResetTimePerStar(KQ_StageData vStage)
    {
        var eGrade = vStage.CalcResult((long)a_fTimer);
        if (eGrade != m_eCurrentResult)
            ShowGrade(vStage, eGrade);

        if (eGrade == KQ_StageResult.NotBad || m_fTimeLeft > m_fTightenTime + 1)
            return;

        // The beat starts a second early, so that its first stroke comes with the warning.
        if (m_vTimeLeftTimeCtrl.OrNone() is { Enabled: false } vBeat)
        {
            vBeat.ResetTimer();
            vBeat.Enabled = true;
        }

        if (m_fTimeLeft <= m_fTightenTime)
        {
            m_vTightenEFFECTs.ShowOnly((int)eGrade);
            m_vTimer.OrNone()?.Colour = m_vTimeLeftColor[1];
        }
    }

    private void ShowGrade(KQ_StageData vStage, KQ_StageResult eGrade)
    {
        m_eCurrentResult = eGrade;
        m_vTPS.ShowOnly((int)eGrade);
        if (eGrade == KQ_StageResult.Perfect)
            return;

        var bLast = eGrade == KQ_StageResult.NotBad;
        m_vTimeLeftTimeCtrl.OrNone()?.Enabled = false;
        m_vTimer.OrNone()?.Colour = m_vTimeLeftColor[bLast ? 1 : 0];
        m_fTimeLeft = bLast ? -1 : MathF.Abs(vStage.a_vTimeLimit[1] - vStage.a_vTimeLimit[0]);
    }
}
