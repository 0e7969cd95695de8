namespace Orvane.Game;

/// <summary>A row of the language list.</summary>
public class KQ_LanguageItemCtrl : KQ_SimpleComp
{
    /// <summary>Shows the name of the language in that language. The game also identifies the language by it.</summary>
    [Needed]
    public Label m_vLanguageName = null!;

    /// <summary>Shown on the current language.</summary>
    public SceneObject? m_vSelectMark;

    private Callback? m_vResponseDelegate;

    public string a_strItemName => m_vLanguageName.Text;

    public SceneObject? a_vSelectMark => m_vSelectMark;

    public bool IsCurrent => Localization.Language == a_strItemName;

    public void ResetCTRL(string strName, Callback? vResponse)
    {
        m_vResponseDelegate = vResponse;
        m_vLanguageName.Text = strName;
        Mark(IsCurrent);
    }

    /// <summary>Shows whether this is the current language.</summary>
    public void Mark(bool bCurrent)
    {
        m_vSelectMark.OrNull()?.SetActive(bCurrent);
        Owner.Get<Button>()!.Chosen = bCurrent;
    }

    public void OnSelectLanguage() => ExecDelegate(m_vResponseDelegate);
}
