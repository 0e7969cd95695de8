namespace Orvane.Game;

/// <summary>Shows a new player how to steer: by his keys or, if he touches the screen, by a stick to drag.</summary>
public sealed class SteeringLesson : Component
{
    [Needed]
    public SceneObject m_vKeys = null!;

    [Needed]
    public SceneObject m_vStick = null!;

    protected override void OnShown()
    {
        base.OnShown();
        Suit();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        Suit();
    }

    private void Suit()
    {
        m_vKeys.SetActive(!Input.IsUsingTouch);
        m_vStick.SetActive(Input.IsUsingTouch);
    }
}
