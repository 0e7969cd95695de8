namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_SculptureExplanCtrl? m_vSculptureExplanCTRL;

    public KQ_SculptureExplanCtrl? a_vSculptureExplanCTRL
    {
        get => m_vSculptureExplanCTRL.OrNull();
        set => m_vSculptureExplanCTRL = value;
    }

    /// <summary>
    /// Opens the popup of the champion's statue, or fills it again if it is open. Returns whether it is open.
    /// </summary>
    public bool OnOpenSculptureExplanCTRL(Callback? vDelegate)
    {
        m_vSculptureExplanCTRL = a_vSculptureExplanCTRL.OrNull()
            ?? AddPopup<KQ_SculptureExplanCtrl>(KQ_Constant.m_strSculptureExplanPopupUI);
        m_vSculptureExplanCTRL.OrNull()?.ResetSculptureExplan(vDelegate);
        return m_vSculptureExplanCTRL.Exists();
    }

    /// <summary>Closes the popup of the champion's statue. Returns whether it was open.</summary>
    public bool OnCloseSculptureExplanCTRL()
    {
        var bOpen = m_vSculptureExplanCTRL.Exists();
        ClosePopup(ref m_vSculptureExplanCTRL);
        return bOpen;
    }
}
