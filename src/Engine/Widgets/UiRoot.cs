namespace Orvane.Engine;

/// <summary>
/// The top of a tree of widgets, always as large as the window. Widgets outside any root are neither drawn nor touched.
/// </summary>
public sealed class UiRoot : Widget
{
    /// <summary>
    /// Makes it a point instead, which lies where the main camera sees the object above it: for names and numbers.
    /// </summary>
    public bool Pinned { get; set; }

    public override Vector2 Size =>
        Pinned ? Vector2.Zero
        : Owner.Lifecycle == Lifecycle.Template ? Screen.DesignSize
        : Screen.Size;

    /// <summary>Goes to its place on the screen; false when there is nothing to be seen of it.</summary>
    internal bool Follow(Camera? camera)
    {
        const float margin = 0.15f;
        if (!Pinned || !camera.Exists() || !Owner.Parent.Exists())
            return true;
        var seen = camera.WorldToViewport(Owner.Parent.Position);
        Owner.Position = new Vector3(Screen.FromViewport(new Vector2(seen.X, seen.Y)), 0);
        return seen is { Z: > 0, X: > -margin and < 1 + margin, Y: > -margin and < 1 + margin };
    }

    protected override void OnShown()
    {
        base.OnShown();
        Ui.Current.Canvas.Roots.Add(this);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Ui.Current.Canvas.Roots.Remove(this);
    }
}

/// <summary>The input switch: while the scene's UI camera is not enabled, no widget gets a touch or a key.</summary>
public sealed class UiCamera : Component
{
    protected override void OnCreate()
    {
        base.OnCreate();
        Ui.Current.Cameras.Add(this);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Ui.Current.Cameras.Remove(this);
    }
}

/// <summary>
/// The widgets of its object get touches and keys also while the input switch is off: a question must be answerable.
/// </summary>
public sealed class AlwaysTakesInput : Component;
