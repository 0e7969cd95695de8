namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_SculptureExplanCtrl? m_vSculptureExplanCTRL;

    public KQ_SculptureExplanCtrl? a_vSculptureExplanCTRL
    {
        get => m_vSculptureExplanCTRL.OrNull();
        set => m_vSculptureExplanCTRL = value;
    }

    /// <summary>An open explanation is filled anew. False when there is none to show.</summary>
    public bool OnOpenSculptureExplanCTRL(Callback? vDelegate)
    {
        m_vSculptureExplanCTRL = a_vSculptureExplanCTRL.OrNull()
            ?? AddPopup<KQ_SculptureExplanCtrl>(KQ_Constant.m_strSculptureExplanPopupUI);
        m_vSculptureExplanCTRL.OrNull()?.ResetSculptureExplan(vDelegate);
        return m_vSculptureExplanCTRL.Exists();
    }

    /// <summary>True when one was open.</summary>
    public bool OnCloseSculptureExplanCTRL()
    {
        var bOpen = m_vSculptureExplanCTRL.Exists();
        ClosePopup(ref m_vSculptureExplanCTRL);
        return bOpen;
    }
}
