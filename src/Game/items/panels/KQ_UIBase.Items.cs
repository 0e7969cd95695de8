namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_UserItemInfoCtrl? m_vUserItemInfoCTRL;

    /// <summary>The open popup that describes an item of another player, or null.</summary>
    public KQ_UserItemInfoCtrl? a_vUserItemInfoCTRL
    {
        get => m_vUserItemInfoCTRL.OrNull();
        set => m_vUserItemInfoCTRL = value;
    }
}
