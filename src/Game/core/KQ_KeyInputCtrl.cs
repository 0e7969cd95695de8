namespace Orvane.Game;

/// <summary>Switches the keys that control the hero off while its popup is shown.</summary>
public class KQ_KeyInputCtrl : KQ_Component
{
    /// <summary>
    /// True to switch the keys off when the popup is shown. They are always switched on again when it is hidden.
    /// </summary>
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
