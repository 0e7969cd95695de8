namespace Orvane.Engine;

/// <summary>Shows a value from 0 to 1 as the filled part of a sprite.</summary>
public class ProgressBar : Component
{
    private float value;

    /// <summary>Run after each change of the value, by the player or by code.</summary>
    public List<Callback> Changed { get; } = [];

    /// <summary>The sprite that is filled.</summary>
    public Sprite? Bar { get; set; }

    /// <summary>
    /// Number of values that the bar can have, from 0 to 1 in equal steps. 0 means that it can have any value.
    /// </summary>
    public int Steps { get; set; }

    /// <summary>The value, from 0 to 1. It is rounded if the bar has steps.</summary>
    public float Value
    {
        get => value;
        set
        {
            float newValue = value > 0 ? MathF.Min(value, 1) : 0;
            if (Steps > 1)
            {
                int lastStep = Steps - 1;
                newValue = MathF.Round(newValue * lastStep, MidpointRounding.AwayFromZero) / lastStep;
            }

            if (newValue == this.value)
                return;

            this.value = newValue;
            Show();
            Changed.Run();
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Show();
    }

    /// <summary>Updates the sprites after a change.</summary>
    private protected virtual void Show() => Bar.OrNull()?.Fill = value;
}

/// <summary>
/// A progress bar whose value the player sets by touching or dragging along its bar, or with the arrow keys.
/// </summary>
public sealed class Slider : ProgressBar, ITouchListener, ILayoutListener
{
    // How far an arrow key moves a slider that can have any value.
    private const float KeyStep = 0.1f;

    /// <summary>
    /// Players who want the greatest value often stop a little too early, so this close to the end counts as the end.
    /// </summary>
    private const float SnapDistance = 6;

    /// <summary>The knob, which moves along the bar. It is a child of the bar.</summary>
    public SceneObject? Knob { get; set; }

    /// <summary>
    /// Run when the player releases the slider. Use this for work that would be too slow during a drag.
    /// </summary>
    public List<Callback> Released { get; } = [];

    /// <summary>True while the player presses the slider.</summary>
    public bool IsHeld { get; private set; }

    public void OnPress(bool pressed)
    {
        IsHeld = pressed;
        if (pressed)
            FollowPointer();
        else
            Released.Run();
    }

    public void OnDrag(Vector2 delta) => FollowPointer();

    void ILayoutListener.Arrange() => Show();

    /// <summary>Moves the slider one step with an arrow key. Returns false if it is already at the end.</summary>
    internal bool Nudge(int direction)
    {
        float previousValue = Value;
        Value += direction * (Steps > 1 ? 1f / (Steps - 1) : KeyStep);
        return Value != previousValue;
    }

    private protected override void Show()
    {
        base.Show();
        if (Bar.Exists() && Knob.Exists())
            Knob.LocalPosition = new Vector3(Bar.Bounds.At(new Vector2(Value, 0.5f)), 0);
    }

    /// <summary>Sets the value to the position of the pointer on the bar.</summary>
    private void FollowPointer()
    {
        if (Bar.OrNull()?.ScreenBounds is not { Width: > 0 } bar)
            return;

        bool isAtEnd = Input.PointerPosition.X > bar.Max.X - SnapDistance;
        Value = isAtEnd ? 1 : (Input.PointerPosition.X - bar.X) / bar.Width;
    }
}
