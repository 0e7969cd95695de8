namespace Orvane.Game;

public partial class KQ_MissionCtrl
{
    /// <summary>Claims a bundle of stones as the chosen element.</summary>
    public virtual void ReceiveReward(int iElement, int iCount) => KQ_UIBase.a_vCurrentUI.OrNone()?.IsYetReady();
}
