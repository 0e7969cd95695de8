namespace Orvane.Game;

/// <summary>
/// Shows a new player how to move: a picture of the keys, or of the joystick if the player touches the screen.
/// </summary>
public sealed class SteeringLesson : Component
{
    /// <summary>Explains the movement keys.</summary>
    [Needed]
    public SceneObject m_vKeys = null!;

    /// <summary>Explains the joystick on the screen.</summary>
    [Needed]
    public SceneObject m_vStick = null!;

    protected override void OnShown()
    {
        base.OnShown();
        ShowForInputDevice();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        ShowForInputDevice();
    }

    private void ShowForInputDevice()
    {
        m_vKeys.SetActive(!Input.IsUsingTouch);
        m_vStick.SetActive(Input.IsUsingTouch);
    }
}
