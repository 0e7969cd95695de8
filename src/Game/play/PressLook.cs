namespace Orvane.Game;

/// <summary>Shrinks an action button a little while it is pressed, by touch or by its key.</summary>
public sealed class PressLook : Component
{
    private const float PressedScale = 0.92f;

    /// <summary>Button whose state decides the size.</summary>
    [Needed]
    public KQ_JoyButtonCtrl Button = null!;

    /// <summary>
    /// Part that shrinks. It must not contain the touch area: otherwise a finger on the rim would lose the button.
    /// </summary>
    [Needed]
    public SceneObject Face = null!;

    protected override void OnFrame()
    {
        base.OnFrame();
        bool isPressed = Button.GetPressed();
        float fSeconds = Theme.Motions[isPressed ? "press" : "release"].Seconds;
        float fStep = (1 - PressedScale) * Time.UnscaledDelta / fSeconds;
        float fScale = isPressed ? Face.LocalScale.X - fStep : Face.LocalScale.X + fStep;
        Face.LocalScale = new Vector3(Math.Clamp(fScale, PressedScale, 1));
    }
}
