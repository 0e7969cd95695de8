namespace Orvane.Game;

/// <summary>The stick and buttons that steer the character.</summary>
public partial class KQ_JoystickCtrl : KQ_Component
{
    /// <summary>The pointing hand that shows a new player the stick.</summary>
    public SceneObject? m_vJoystickFX;

    /// <summary>Whether the keyboard drives the controls.</summary>
    public static bool a_bEnableKeyINPUT
    {
        get => Client.State<Keys>().m_bEnableKeyINPUT;
        set => Client.State<Keys>().m_bEnableKeyINPUT = value;
    }

    public void MoveHand() => m_vJoystickFX.OrNone()?.SetActive(true);

    private sealed class Keys
    {
        public bool m_bEnableKeyINPUT = true;
    }
}
