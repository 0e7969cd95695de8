namespace Orvane.Game;

/// <summary>Opens a web page whose address is a text of the localisation.</summary>
public class KQ_UrlCtrl : KQ_SimpleComp
{
    /// <summary>The key of the address; may be empty.</summary>
    [TextKey]
    public string m_vUrlKEYs = "";

    private string m_strURL = "";

    public string a_strURL => m_strURL;

    public void OpenURL() => CurrentScreen?.OpenURL(m_strURL, null);

    protected override void OnCreate()
    {
        base.OnCreate();
        if (!string.IsNullOrEmpty(m_vUrlKEYs))
            m_strURL = Localization.Get(m_vUrlKEYs);
    }
}
