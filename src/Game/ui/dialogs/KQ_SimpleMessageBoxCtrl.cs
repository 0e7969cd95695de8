namespace Orvane.Game;

/// <summary>A line of text that closes by its timer, or else by a touch.</summary>
public class KQ_SimpleMessageBoxCtrl : KQ_SimpleComp
{
    private const float Padding = 24;

    /// <summary>The text.</summary>
    public Label? m_vMSG;

    /// <summary>The plate behind the text, which grows with it.</summary>
    public Widget? m_vPlate;

    /// <summary>Closes a timed box.</summary>
    public KQ_TimerCtrl? m_vStartTimer;

    /// <summary>Closes an untimed box.</summary>
    public TouchArea? m_vButtonColl;

    /// <summary>Tells the player that an untimed box waits for a touch.</summary>
    public SceneObject? m_vTouchHint;

    /// <summary>
    /// How much lower it stands where the screen's edge is taken. Elsewhere the tabs and titles of windows lie there.
    /// </summary>
    public float m_fDrop;

    private bool m_bTimer = true;
    private Callback?[]? m_vDelegates;

    public void SetMessageBox(string? strMSG, Callback?[]? vDelegates, bool bTimer)
    {
        if (m_vMSG.Exists())
        {
            m_vMSG.Text = strMSG ?? "";
            m_vPlate.OrNull()?.Height = m_vMSG.Height + Padding;
        }

        if (Stage.Exists())
            MakeRoom();

        m_vDelegates = vDelegates;
        m_bTimer = bTimer;
        m_vButtonColl.OrNull()?.Enabled = !bTimer;
        m_vTouchHint.OrNull()?.SetActive(!bTimer);
    }

    /// <summary>In a stage, or beside another notice.</summary>
    public void MakeRoom()
    {
        m_vPlate.OrNull()?.Owner.LocalPosition -= Vector3.UnitY * m_fDrop;
        m_fDrop = 0;
    }

    /// <summary>Leaves its place to a newer box, and runs out unseen.</summary>
    public void GiveWay() => m_vPlate.OrNull()?.Owner.SetActive(false);

    public void OnTweenFinish()
    {
        if (m_bTimer)
            m_vStartTimer.OrNull()?.ResetTimer();
    }

    public void OnExecute() => ExecDelegates(m_vDelegates);
}
