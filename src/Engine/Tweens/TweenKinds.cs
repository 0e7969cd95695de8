namespace Orvane.Engine;

/// <summary>Moves its object between two local positions, y up.</summary>
public sealed class MoveTween : Tween
{
    private Vector3 applied;

    public Vector3 From { get; set; }

    public Vector3 To { get; set; }

    /// <summary>Both are offsets from where the object stands, so that it keeps to its anchor.</summary>
    public bool Relative { get; set; }

    protected override void Apply(float share)
    {
        var value = Vector3.Lerp(From, To, share);
        Owner.LocalPosition = Relative ? Owner.LocalPosition + value - applied : value;
        applied = value;
    }
}

public sealed class ScaleTween : Tween
{
    public Vector3 From { get; set; } = Vector3.One;

    public Vector3 To { get; set; } = Vector3.One;

    protected override void Apply(float share) => Owner.LocalScale = Vector3.Lerp(From, To, share);
}

/// <summary>Turns its object between two sets of Euler angles.</summary>
public sealed class TurnTween : Tween
{
    public Vector3 From { get; set; }

    public Vector3 To { get; set; }

    protected override void Apply(float share) => Owner.LocalEuler = Vector3.Lerp(From, To, share);
}

/// <summary>Changes the alpha of the widget on its object, and so of everything below.</summary>
public sealed class FadeTween : Tween
{
    public float From { get; set; }

    public float To { get; set; } = 1;

    protected override void Apply(float share) =>
        Owner.Get<Widget>().OrNull()?.Alpha = Math.Clamp(float.Lerp(From, To, share), 0, 1);
}

/// <summary>Changes the colour of the widget on its object.</summary>
public sealed class TintTween : Tween
{
    public Colour From { get; set; } = Colour.White;

    public Colour To { get; set; } = Colour.White;

    protected override void Apply(float share) => Owner.Get<Widget>().OrNull()?.Colour = Colour.Lerp(From, To, share);
}

/// <summary>One of the theme's motions: zoom, fade and slide at once.</summary>
public sealed class MotionTween : Tween
{
    private Vector2 slid;
    private bool isUnheard;

    /// <summary>From and to.</summary>
    public Vector2 Zoom { get; set; } = Vector2.One;

    /// <summary>From and to.</summary>
    public Vector2 Fade { get; set; } = Vector2.One;

    /// <summary>Where the object comes from, as an offset from its place.</summary>
    public Vector2 Slide { get; set; }

    /// <summary>Heard when the object is shown.</summary>
    public string? Sound { get; set; }

    /// <param name="side">The direction that a sliding motion comes from.</param>
    /// <param name="order">The place in a row of objects that appear one after another.</param>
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
        isUnheard = false;
        base.OnShown();
        isUnheard = true;
    }

    protected override void Apply(float share)
    {
        // Not before it moves: many a window is shown for an instant while its screen is being set up.
        if (isUnheard)
            Sounds.Play(Sound);
        isUnheard = false;
        if (Zoom != Vector2.One)
            Owner.LocalScale = new Vector3(float.Lerp(Zoom.X, Zoom.Y, share));
        if (Fade != Vector2.One)
            Owner.Get<Widget>().OrNull()?.Alpha = Math.Clamp(float.Lerp(Fade.X, Fade.Y, share), 0, 1);
        Owner.LocalPosition += new Vector3(Slide * (1 - share) - slid, 0);
        slid = Slide * (1 - share);
    }
}
