namespace Orvane.Game;

public partial class KQ_UIBase
{
    /// <summary>Runs when the pending request for a plunder room is granted.</summary>
    protected Callback? m_OnPlunderReq;

    public virtual void OnPlunderReq(byte btResult)
    {
        var onGranted = m_OnPlunderReq;
        m_OnPlunderReq = null;
        if (btResult == 0)
            ExecDelegate(onGranted);
    }
}
