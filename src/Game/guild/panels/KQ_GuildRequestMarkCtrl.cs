namespace Orvane.Game;

/// <summary>Marks a button on the way to the requests to join, while one waits for the player's answer.</summary>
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
