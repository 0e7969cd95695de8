namespace Orvane.Game;

/// <summary>The light loading screen of weak devices: nothing but the wait popup.</summary>
public class KQ_SimpleLoadUI : KQ_UIBase
{
    /// <summary>There is nothing to go back from.</summary>
    public override void OnTouchBackButton() { }

    protected override void OnCreate()
    {
        base.OnCreate();
        BeginWaitUI(KQ_Constant.m_strWaitUI);
    }
}
