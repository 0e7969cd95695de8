namespace Orvane.Game;

/// <summary>A piece of a level's background that comes or goes when the stage ends.</summary>
public class KQ_BGObjectCtrl : KQ_SimpleComp
{
    /// <summary>Whether it goes; otherwise it comes.</summary>
    public bool m_bHideOnFinish = true;

    private static Dictionary<int, KQ_BGObjectCtrl> m_dicCTRLs => Client.State<Dictionary<int, KQ_BGObjectCtrl>>();

    public static void OnFinishScene()
    {
        // A copy, since what is shown may bring more of them.
        foreach (var vCtrl in m_dicCTRLs.Values.ToArray())
            vCtrl.OrNull()?.Owner.SetActive(!vCtrl.m_bHideOnFinish);
    }

    protected override void OnCreate()
    {
        m_dicCTRLs[InstanceId] = this;
        base.OnCreate();
    }

    protected override void OnDestroyed()
    {
        m_dicCTRLs.Remove(InstanceId);
        base.OnDestroyed();
    }
}
