namespace Orvane.Game;

/// <summary>What the two small popups share, whose buttons a screen binds to its operations by name.</summary>
public abstract class ButtonPopupBase : KQ_SimpleComp
{
    /// <summary>The popup's root.</summary>
    public SceneObject? m_vPOPUP;

    /// <summary>The message.</summary>
    public Label? m_vText;

    /// <summary>The caption of the button that confirms.</summary>
    public LocalizedLabel? m_vButtonOKText;

    /// <summary>The button that confirms.</summary>
    public SceneObject? m_vButtonOK;

    protected void ResetMessage(string? vText, string? vOKKey)
    {
        m_vText.OrNull()?.Text = vText ?? "";
        ResetLocalizeKEY(m_vButtonOKText, vOKKey ?? m_strOkKEY);
    }

    protected void Bind(SceneObject? vButton, Component? vTarget, string strMethod, object? vParam)
    {
        if (CreateEventDelegate(vTarget, strMethod, [vParam]) is { } vDelegate)
            vButton.OrNull()?.Get<Button>().OrNull()?.Clicked.Add(vDelegate);
    }
}

/// <summary>A message with one button.</summary>
public class KQ_OneButtonPopupCtrl : ButtonPopupBase
{
    public void ResetTEXT(string? vText, string? vOKKey = null) => ResetMessage(vText, vOKKey);

    public void AddButtonEvent(Component? vTarget, string vOKMethod, object? vOKParam) =>
        Bind(m_vButtonOK, vTarget, vOKMethod, vOKParam);
}

/// <summary>A question with a button to confirm, one to cancel and one to close.</summary>
public class KQ_TwoButtonPopupCtrl : ButtonPopupBase
{
    /// <summary>The caption of the button that cancels.</summary>
    public LocalizedLabel? m_vButtonCANCELText;

    /// <summary>The button that cancels.</summary>
    public SceneObject? m_vButtonCANCEL;

    /// <summary>The button on the window's corner.</summary>
    public SceneObject? m_vButtonCLOSE;

    public void ResetTEXT(string? vText, string? vOKKey = null, string? vCANCELKey = null)
    {
        ResetMessage(vText, vOKKey);
        ResetLocalizeKEY(m_vButtonCANCELText, vCANCELKey ?? "text_key_ui_cancel");
    }

    public void AddButtonEvent(
        Component? vTarget,
        string vOKMethod,
        string vCANCELMethod,
        string vCLOSEMethod,
        object? vOKParam,
        object? vCANCELParam,
        object? vCLOSEParam
    )
    {
        Bind(m_vButtonOK, vTarget, vOKMethod, vOKParam);
        Bind(m_vButtonCANCEL, vTarget, vCANCELMethod, vCANCELParam);
        Bind(m_vButtonCLOSE, vTarget, vCLOSEMethod, vCLOSEParam);
    }
}
