namespace Orvane.Game;

/// <summary>A line of text without buttons. It closes by itself after a moment, or when the player clicks.</summary>
public class KQ_SimpleMessageBoxCtrl : KQ_SimpleComp
{
    private const float Padding = 24;

    /// <summary>Shows the text.</summary>
    public Label? m_vMSG;

    /// <summary>The background. It is as high as the text needs.</summary>
    public Widget? m_vPlate;

    /// <summary>Closes a box that closes by itself.</summary>
    public KQ_TimerCtrl? m_vStartTimer;

    /// <summary>Closes a box that waits for a click.</summary>
    public TouchArea? m_vButtonColl;

    /// <summary>Tells the player that the box waits for a click.</summary>
    public SceneObject? m_vTouchHint;

    /// <summary>
    /// How far <see cref="MoveDown"/> moves the text. It is usually at the top of the screen, above the tabs and titles
    /// of windows.
    /// </summary>
    public float m_fLowerBy;

    private bool m_bTimer = true;
    private Callback?[]? m_vDelegates;

    /// <summary>Shows a line of text without buttons at the top of the screen.</summary>
    /// <param name="vDelegates">Callbacks that run when the text closes.</param>
    /// <param name="bTimer">True to close after a moment, false to wait for a click.</param>
    public void SetMessageBox(string? strMSG, Callback?[]? vDelegates, bool bTimer)
    {
        if (m_vMSG.Exists())
        {
            m_vMSG.Text = strMSG ?? "";
            m_vPlate.OrNull()?.Height = m_vMSG.Height + Padding;
        }

        // In a stage, the top of the screen shows the hero's health and the boss.
        if (Stage.Exists())
            MoveDown();

        m_vDelegates = vDelegates;
        m_bTimer = bTimer;
        m_vButtonColl.OrNull()?.Enabled = !bTimer;
        m_vTouchHint.OrNull()?.SetActive(!bTimer);
    }

    /// <summary>
    /// Moves the text down, because something else is shown at the top of the screen. Works only once.
    /// </summary>
    public void MoveDown()
    {
        m_vPlate.OrNull()?.Owner.LocalPosition -= Vector3.UnitY * m_fLowerBy;
        m_fLowerBy = 0;
    }

    /// <summary>Hides the text because a newer one replaces it. Its callbacks still run at the usual time.</summary>
    public void Hide() => m_vPlate.OrNull()?.Owner.SetActive(false);

    public void OnTweenFinish()
    {
        if (m_bTimer)
            m_vStartTimer.OrNull()?.ResetTimer();
    }

    public void OnExecute() => ExecDelegates(m_vDelegates);
}
