namespace Orvane.Game;

/// <summary>The loading screen of slow devices. It shows only the wait popup.</summary>
public class KQ_SimpleLoadUI : KQ_UIBase
{
    /// <summary>Does nothing, because loading cannot be cancelled.</summary>
    public override void OnTouchBackButton() { }

    protected override void OnCreate()
    {
        base.OnCreate();
        BeginWaitUI(KQ_Constant.m_strWaitUI);
    }
}
