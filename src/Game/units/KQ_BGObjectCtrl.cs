namespace Orvane.Game;

/// <summary>Object in the background of a level that appears or disappears when the stage ends.</summary>
public class KQ_BGObjectCtrl : KQ_SimpleComp
{
    /// <summary>True if the object disappears, false if it appears.</summary>
    public bool m_bHideOnFinish = true;

    private static Dictionary<int, KQ_BGObjectCtrl> m_dicCTRLs => Client.State<Dictionary<int, KQ_BGObjectCtrl>>();

    /// <summary>Shows and hides the objects. Called when the stage ends.</summary>
    public static void OnFinishScene()
    {
        // This needs a copy of the list, because objects that appear can contain further ones.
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
