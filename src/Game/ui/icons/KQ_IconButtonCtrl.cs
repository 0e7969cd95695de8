namespace Orvane.Game;

/// <summary>
/// A button with a caption alone, or with an icon, a caption and a count. Its parts start hidden and are filled once.
/// </summary>
public class KQ_IconButtonCtrl : KQ_SimpleComp
{
    /// <summary>Gets the callbacks.</summary>
    public Button? m_vTRIGGER;

    /// <summary>The caption when there is no icon.</summary>
    public LocalizedLabel? m_vTextKEY;

    /// <summary>The caption beside an icon.</summary>
    public LocalizedLabel? m_vIconKEY;

    /// <summary>The count beside an icon.</summary>
    public Label? m_vCOUNT;

    /// <summary>Where the icon is put.</summary>
    public SceneObject? m_vICON;

    /// <summary>Draws the eye to the button.</summary>
    public SceneObject? m_vFX;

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
