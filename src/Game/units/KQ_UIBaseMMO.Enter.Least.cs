namespace Orvane.Game;

public partial class KQ_UIBaseMMO
{
    public virtual void SendCC_ENTER(long lTargetID) { }
}
