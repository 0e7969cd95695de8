namespace Orvane.Game;

/// <summary>Opens a web page. Its address is the text of a text key, so it can differ by language.</summary>
public class KQ_UrlCtrl : KQ_SimpleComp
{
    /// <summary>The text key of the address.</summary>
    [TextKey]
    public string m_vUrlKEYs = "";

    private string m_strURL = "";

    public string a_strURL => m_strURL;

    public void OpenURL() => CurrentScreen?.OpenURL(m_strURL, vOnClose: null);

    protected override void OnCreate()
    {
        base.OnCreate();
        if (!string.IsNullOrEmpty(m_vUrlKEYs))
            m_strURL = Localization.Get(m_vUrlKEYs);
    }
}
