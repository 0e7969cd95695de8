namespace Orvane.Game;

/// <summary>Keeps the keyboard away from the stage controls while its popup is shown.</summary>
public class KQ_KeyInputCtrl : KQ_Component
{
    /// <summary>Switches key input off when shown. Hiding always switches it on again.</summary>
    public bool m_bFalseOnEnable;

    public static void SetKeyInput(bool bEnable) => KQ_JoystickCtrl.a_bEnableKeyINPUT = bEnable;

    protected override void OnShown()
    {
        base.OnShown();
        if (m_bFalseOnEnable)
            SetKeyInput(false);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        SetKeyInput(true);
    }
}
