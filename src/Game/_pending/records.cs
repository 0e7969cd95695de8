namespace Orvane.Game;

// Stand-ins. The owner deletes what collides.

// PENDING(widgets): the value-change popup
public enum KQ_DirectShowType { Reinforce_Direct, count }

public class KQ_DirectValueData
{
    public long m_lAfterValue;
}

public partial class KQ_UIBase
{
    public KQ_DirectValueData a_vDirectValueData { get; } = new();
    public void AddDirectValueCtrl(KQ_DirectShowType eType) { }
}
