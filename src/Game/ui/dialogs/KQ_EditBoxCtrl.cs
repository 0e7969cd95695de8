namespace Orvane.Game;

/// <summary>
/// A popup in which the player types a line of text. The button that confirms works once the text is long enough.
/// </summary>
public class KQ_EditBoxCtrl : KQ_SimpleComp
{
    /// <summary>The title of the window.</summary>
    public LocalizedLabel? m_vTitle;

    /// <summary>Tells the player what to type.</summary>
    public Label? m_vMSG;

    /// <summary>The button that confirms.</summary>
    public SceneObject? m_vButton;

    /// <summary>The text field.</summary>
    public TextField? m_vInput;

    /// <summary>The text must have more characters than this.</summary>
    public uint m_iInputMinimum;

    public uint a_MinimumLength
    {
        get => m_iInputMinimum;
        set => m_iInputMinimum = value;
    }

    /// <summary>Sets the texts of the box, and what runs when the player confirms.</summary>
    /// <param name="strKEY">The caption of the button.</param>
    /// <param name="vEventOk">Its first argument becomes the label with the entered text.</param>
    /// <param name="vEventDefault">Runs after <paramref name="vEventOk"/>.</param>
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

    /// <summary>Enables the button if the text is long enough. Runs whenever the text changes.</summary>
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
