namespace Orvane.Game;

/// <summary>Base class of two small popups. The screen that opens them sets what their buttons call.</summary>
public abstract class ButtonPopupBase : KQ_SimpleComp
{
    /// <summary>The root object of the popup.</summary>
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

    /// <summary>Makes the button call a method of the target with one argument.</summary>
    protected void Bind(SceneObject? vButton, Component? vTarget, string strMethod, object? vParam)
    {
        var vDelegate = CreateEventDelegate(vTarget, strMethod, [vParam]);
        if (vDelegate != null)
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

    /// <summary>The button in the corner of the window.</summary>
    public SceneObject? m_vButtonCLOSE;

    public void ResetTEXT(string? vText, string? vOKKey = null, string? vCANCELKey = null)
    {
        ResetMessage(vText, vOKKey);
        ResetLocalizeKEY(m_vButtonCANCELText, vCANCELKey ?? "text_key_ui_cancel");
    }

    /// <summary>Sets what the three buttons call: a method of the target with one argument each.</summary>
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
