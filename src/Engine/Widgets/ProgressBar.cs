namespace Orvane.Engine;

/// <summary>A value from 0 to 1, shown as the fill of a sprite.</summary>
public class ProgressBar : Component
{
    private float value;

    /// <summary>Run after every change, whether the player or code made it.</summary>
    public List<Callback> Changed { get; } = [];

    public Sprite? Bar { get; set; }

    /// <summary>The number of stops, both ends included, that the value snaps to; 0 for none.</summary>
    public int Steps { get; set; }

    public float Value
    {
        get => value;
        set
        {
            float share = value > 0 ? MathF.Min(value, 1) : 0;
            share = Steps > 1 ? MathF.Round(share * (Steps - 1), MidpointRounding.AwayFromZero) / (Steps - 1) : share;
            if (share == this.value)
                return;
            this.value = share;
            Show();
            Changed.Run();
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Show();
    }

    private protected virtual void Show() => Bar.OrNull()?.Fill = value;
}

/// <summary>
/// A progress bar whose value the player sets by touching or dragging along its bar, or with the arrow keys.
/// </summary>
public sealed class Slider : ProgressBar, ITouchListener, ILayoutListener
{
    private const float KeyStep = 0.1f;

    /// <summary>Slides along the bar, whose child it is.</summary>
    public SceneObject? Knob { get; set; }

    /// <summary>Run when the player lets go, for work that is too much for every step of a drag.</summary>
    public List<Callback> Released { get; } = [];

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

    /// <summary>False at the end of its way.</summary>
    internal bool Nudge(int direction)
    {
        float before = Value;
        Value += direction * (Steps > 1 ? 1f / (Steps - 1) : KeyStep);
        return Value != before;
    }

    private protected override void Show()
    {
        base.Show();
        if (Bar.Exists() && Knob.Exists())
            Knob.LocalPosition = new Vector3(Bar.Bounds.At(new Vector2(Value, 0.5f)), 0);
    }

    private void FollowPointer()
    {
        if (Bar.OrNull()?.ScreenBounds is { Width: > 0 } bar)
            Value = (Input.PointerPosition.X - bar.X) / bar.Width;
    }
}
