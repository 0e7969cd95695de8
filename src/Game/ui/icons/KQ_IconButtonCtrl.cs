namespace Orvane.Game;

/// <summary>
/// A button with a caption, or with an icon, a caption and a number. All parts are hidden until
/// <see cref="InitBUTTON"/> fills them.
/// </summary>
public class KQ_IconButtonCtrl : KQ_SimpleComp
{
    /// <summary>The button.</summary>
    public Button? m_vTRIGGER;

    /// <summary>The caption if there is no icon.</summary>
    public LocalizedLabel? m_vTextKEY;

    /// <summary>The caption if there is an icon.</summary>
    public LocalizedLabel? m_vIconKEY;

    /// <summary>The number beside the icon.</summary>
    public Label? m_vCOUNT;

    /// <summary>The parent of the icon.</summary>
    public SceneObject? m_vICON;

    /// <summary>An effect that makes the player notice the button.</summary>
    public SceneObject? m_vFX;

    /// <summary>Fills the button. Call it only once.</summary>
    /// <param name="vImageSET">The template of the icon.</param>
    /// <param name="strCOUNT">The number beside the icon. Not shown without an icon.</param>
    /// <param name="bFX">True to show the effect.</param>
    public virtual void InitBUTTON(
        SceneObject? vImageSET,
        IMAGE_TYPE eIcon,
        string? strKEY,
        string? strCOUNT,
        bool bFX,
        Callback?[]? vDelegates
    )
    {
        var vIcon = eIcon == IMAGE_TYPE.NONE ? null : KQ_IconCtrl.CreateImageCTRL(vImageSET, m_vICON);
        if (vIcon.Exists())
        {
            vIcon.SetImage(eIcon);
            m_vICON.OrNull()?.SetActive(true);
        }

        var vCaption = vIcon.Exists() ? m_vIconKEY : m_vTextKEY;
        ResetLocalizeKEY(vCaption, strKEY);
        vCaption.OrNull()?.Owner.SetActive(true);
        if (vIcon.Exists() && m_vCOUNT.Exists() && !string.IsNullOrEmpty(strCOUNT))
        {
            m_vCOUNT.Text = strCOUNT;
            m_vCOUNT.Owner.SetActive(true);
        }

        if (bFX)
            m_vFX.OrNull()?.SetActive(true);

        m_vTRIGGER.OrNull()?.Clicked.AddRange(vDelegates?.OfType<Callback>() ?? []);
    }
}
