namespace Orvane.Game;

/// <summary>The stick and buttons that steer the character.</summary>
public partial class KQ_JoystickCtrl : KQ_Component
{
    /// <summary>The pointing hand that shows a new player the stick.</summary>
    public SceneObject? m_vJoystickFX;

    /// <summary>The stick's picture.</summary>
    public SceneObject? m_vJoystick;

    /// <summary>Where a fixed stick stands.</summary>
    public Vector3 m_vStickDefaultPos;

    /// <summary>The stick keeps its place instead of appearing where the touch begins.</summary>
    public bool m_bFixedType;

    /// <summary>Whether the keyboard drives the controls.</summary>
    public static bool a_bEnableKeyINPUT
    {
        get => Client.State<Keys>().m_bEnableKeyINPUT;
        set => Client.State<Keys>().m_bEnableKeyINPUT = value;
    }

    public void MoveHand() => m_vJoystickFX.OrNone()?.SetActive(true);

    public virtual void ResetStickFixed(bool isFixed)
    {
        m_bFixedType = isFixed;
        m_vJoystick.OrNone()?.SetActive(isFixed);
        if (isFixed)
        {
            m_vJoystick.OrNone()?.LocalPosition = m_vStickDefaultPos;
        }
    }

    private sealed class Keys
    {
        public bool m_bEnableKeyINPUT = true;
    }
}
