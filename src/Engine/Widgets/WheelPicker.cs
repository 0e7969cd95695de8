namespace Orvane.Engine;

/// <summary>
/// Turns the children of its object round and round, from top to bottom, and rests with one of them in the middle. It
/// is dragged, rolled with the mouse wheel, stepped with the arrow keys, or clicked above or below its middle.
/// </summary>
public sealed class WheelPicker : Component, ITouchListener, ILayoutListener
{
    private const float GlideRate = 16;
    private const float FadePerPlace = 0.62f;
    private const float ClickSlack = 6;

    // Both count children, and are not wrapped: the way from the last child to the first is one step.
    private float place;
    private int goal;
    private bool held;
    private float dragged;

    /// <summary>From one child to the next.</summary>
    public float Spacing { get; set; } = 48;

    /// <summary>The child that is in the middle, or on its way there.</summary>
    public SceneObject? Centred => Count == 0 ? null : Owner.ChildSpan[(goal % Count + Count) % Count];

    private int Count => Owner.ChildSpan.Length;

    public void CentreOn(SceneObject child) => place = goal = Math.Max(0, Owner.ChildSpan.IndexOf(child));

    public void TurnBy(int steps) => goal += steps;

    /// <summary>Gives it the arrow keys.</summary>
    public void Focus() => Ui.Current.Keyboard.SetFocus(Owner);

    public void OnPress(bool pressed) => (held, dragged) = (pressed, pressed ? 0 : dragged);

    public void OnDrag(Vector2 delta)
    {
        dragged += MathF.Abs(delta.Y);
        place += delta.Y / Spacing;
        goal = (int)MathF.Round(place);
    }

    public void OnClick()
    {
        if (dragged < ClickSlack)
            TurnBy(-(int)MathF.Round(Owner.ToLocal(new Vector3(Input.PointerPosition, 0)).Y / Spacing));
    }

    void ILayoutListener.Arrange()
    {
        if (!held)
        {
            place =
                MathF.Abs(goal - place) < 0.01f
                    ? goal
                    : float.Lerp(goal, place, MathF.Exp(-GlideRate * Time.UnscaledDelta));
        }
        for (int i = 0; i < Count; i++)
        {
            float below = MathF.IEEERemainder(i - place, Count);
            var child = Owner.ChildSpan[i];
            child.LocalPosition = child.LocalPosition with { Y = -below * Spacing };
            child.Get<Widget>().OrNull()?.Alpha = MathF.Max(0, 1 - MathF.Abs(below) * FadePerPlace);
        }
    }
}
