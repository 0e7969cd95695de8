namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_UserItemInfoCtrl? m_vUserItemInfoCTRL;

    public KQ_UserItemInfoCtrl? a_vUserItemInfoCTRL
    {
        get => m_vUserItemInfoCTRL.OrNull();
        set => m_vUserItemInfoCTRL = value;
    }
}
