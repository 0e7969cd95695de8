namespace Orvane.Engine;

/// <summary>Moves the object between two local positions.</summary>
public sealed class MoveTween : Tween
{
    private Vector3 appliedOffset;

    public Vector3 From { get; set; }

    public Vector3 To { get; set; }

    /// <summary>
    /// True if both positions are offsets from where the object is. A widget can then still be moved by its anchor.
    /// </summary>
    public bool Relative { get; set; }

    protected override void Apply(float share)
    {
        var value = Vector3.Lerp(From, To, share);
        Owner.LocalPosition = Relative ? Owner.LocalPosition + value - appliedOffset : value;
        appliedOffset = value;
    }
}

/// <summary>Changes the local scale of the object.</summary>
public sealed class ScaleTween : Tween
{
    public Vector3 From { get; set; } = Vector3.One;

    public Vector3 To { get; set; } = Vector3.One;

    protected override void Apply(float share) => Owner.LocalScale = Vector3.Lerp(From, To, share);
}

/// <summary>Rotates the object between two local rotations, which are Euler angles in degrees.</summary>
public sealed class TurnTween : Tween
{
    public Vector3 From { get; set; }

    public Vector3 To { get; set; }

    protected override void Apply(float share) => Owner.LocalEuler = Vector3.Lerp(From, To, share);
}

/// <summary>Changes the alpha of the widget on this object. All widgets below it fade with it.</summary>
public sealed class FadeTween : Tween
{
    public float From { get; set; }

    public float To { get; set; } = 1;

    protected override void Apply(float share) =>
        Owner.Get<Widget>().OrNull()?.Alpha = Math.Clamp(float.Lerp(From, To, share), 0, 1);
}

/// <summary>Changes the colour of the widget on this object.</summary>
public sealed class TintTween : Tween
{
    public Colour From { get; set; } = Colour.White;

    public Colour To { get; set; } = Colour.White;

    protected override void Apply(float share) => Owner.Get<Widget>().OrNull()?.Colour = Colour.Lerp(From, To, share);
}

/// <summary>
/// Scales, fades and moves a widget at the same time, as one of the animations of the theme says. Popups appear with
/// it, for example.
/// </summary>
public sealed class MotionTween : Tween
{
    private Vector2 appliedOffset;
    private bool isSoundDue;

    /// <summary>Scale at the start (x) and at the end (y).</summary>
    public Vector2 Zoom { get; set; } = Vector2.One;

    /// <summary>Alpha at the start (x) and at the end (y).</summary>
    public Vector2 Fade { get; set; } = Vector2.One;

    /// <summary>Where the object comes from, as an offset from its final position.</summary>
    public Vector2 Slide { get; set; }

    /// <summary>Name of the sound that plays when the object appears.</summary>
    public string? Sound { get; set; }

    /// <summary>Creates the tween for an animation of the theme.</summary>
    /// <param name="side">Direction from which the object slides in.</param>
    /// <param name="order">Position in a row of objects that appear one after another.</param>
    public static MotionTween Of(MotionStyle style, Vector2 side = default, int order = 0) =>
        new()
        {
            Duration = style.Seconds,
            Ease = style.Ease,
            Delay = style.Stagger * order,
            Zoom = style.Scale,
            Fade = style.Alpha,
            Slide = side * style.Distance,
            Sound = style.Sound,
        };

    protected override void OnShown()
    {
        // The base class applies the start values. The sound must wait for the first step after that: a screen shows
        // many windows only for a moment while it is created, and they must stay silent.
        isSoundDue = false;
        base.OnShown();
        isSoundDue = true;
    }

    /// <summary>Scales, fades and moves the widget, and plays the sound in the first step.</summary>
    protected override void Apply(float share)
    {
        if (isSoundDue)
            Sounds.Play(Sound);
        isSoundDue = false;

        if (Zoom != Vector2.One)
            Owner.LocalScale = new Vector3(ValueAt(share, Zoom));
        if (Fade != Vector2.One)
            Owner.Get<Widget>().OrNull()?.Alpha = Math.Clamp(ValueAt(share, Fade), 0, 1);

        var offset = Slide * (1 - share);
        Owner.LocalPosition += new Vector3(offset - appliedOffset, 0);
        appliedOffset = offset;
    }

    private static float ValueAt(float share, Vector2 startAndEnd) => float.Lerp(startAndEnd.X, startAndEnd.Y, share);
}
