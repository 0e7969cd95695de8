namespace Orvane.Game;

/// <summary>Lets an action button give way under the finger, and under its key as well.</summary>
public sealed class PressLook : Component
{
    private const float PressedScale = 0.92f;

    [Needed]
    public KQ_JoyButtonCtrl Button = null!;

    /// <summary>What shrinks. The touch area must not, or a finger on its rim would slip off.</summary>
    [Needed]
    public SceneObject Face = null!;

    protected override void OnFrame()
    {
        base.OnFrame();
        bool bPressed = Button.GetPressed();
        float fStep = (1 - PressedScale) * Time.UnscaledDelta / Theme.Motions[bPressed ? "press" : "release"].Seconds;
        Face.LocalScale = new Vector3(Math.Clamp(Face.LocalScale.X + (bPressed ? -fStep : fStep), PressedScale, 1));
    }
}
