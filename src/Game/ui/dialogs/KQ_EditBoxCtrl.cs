namespace Orvane.Game;

/// <summary>A prompt, a text field and a button that takes the text once it is long enough.</summary>
public class KQ_EditBoxCtrl : KQ_SimpleComp
{
    /// <summary>The window's heading.</summary>
    public LocalizedLabel? m_vTitle;

    /// <summary>The prompt.</summary>
    public Label? m_vMSG;

    /// <summary>The button that confirms.</summary>
    public SceneObject? m_vButton;

    /// <summary>The way out, hidden unless the caller allows one.</summary>
    public Button? m_vCancel;

    /// <summary>The field.</summary>
    public TextField? m_vInput;

    /// <summary>The text must have more characters than this.</summary>
    public uint m_iInputMinimum;

    public uint a_MinimumLength
    {
        get => m_iInputMinimum;
        set => m_iInputMinimum = value;
    }

    /// <summary>The first value of <paramref name="vEventOk"/> becomes the label that holds the entered text.</summary>
    public void ResetEditBox(
        string? strMSG,
        string? strKEY,
        [CallbackArguments(typeof(Label))] Callback? vEventOk,
        Callback? vEventDefault
    )
    {
        var vCaption = m_vButton.OrNull()?.Find<LocalizedLabel>();
        var vTrigger = m_vButton.OrNull()?.Get<Button>();
        if (!vCaption.Exists() || !vTrigger.Exists() || !m_vInput.Exists() || !m_vInput.Label.Exists())
            return;

        m_vMSG.OrNull()?.Text = strMSG ?? "";
        vEventOk?.SetValue(0, m_vInput.Label);
        ResetLocalizeKEY(vCaption, strKEY);
        vTrigger.Clicked.AddRange(new[] { vEventOk, vEventDefault }.OfType<Callback>());
        m_vInput.Changed.Add(new Callback(this, nameof(CheckTextLength)));
    }

    /// <summary>Shows the second button, which Back presses too.</summary>
    public void AllowCancel(params Callback?[] vDelegates)
    {
        if (m_vCancel.Exists())
        {
            m_vCancel.Clicked.AddRange(vDelegates.OfType<Callback>());
            m_vCancel.Owner.SetActive(true);
        }
    }

    public void CheckTextLength()
    {
        var vArea = m_vButton.OrNull()?.Get<TouchArea>();
        var vSprite = m_vButton.OrNull()?.Get<Sprite>();
        if (m_vInput.OrNull()?.Label.OrNull() is { } vLabel && vArea.Exists() && vSprite.Exists())
        {
            vArea.Enabled = vLabel.Text.Length > m_iInputMinimum;
            vSprite.Alpha = vArea.Enabled ? 1 : 0.5f;
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        CheckTextLength();
    }
}
