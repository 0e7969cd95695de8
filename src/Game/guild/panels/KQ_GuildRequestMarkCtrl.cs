namespace Orvane.Game;

/// <summary>
/// A mark on a button that leads to the join requests or invitations. It is shown while one is waiting for the player's
/// answer.
/// </summary>
public class KQ_GuildRequestMarkCtrl : KQ_SimpleComp, ILiveView
{
    [Needed]
    public SceneObject m_vMark = null!;

    public void AddShownValues(ref StateHash hash) => hash.Add(Account.a_bHasGuildRequests);

    public void Redraw() => m_vMark.SetActive(Account.a_bHasGuildRequests);

    protected override void OnCreate()
    {
        base.OnCreate();
        Redraw();
    }
}
