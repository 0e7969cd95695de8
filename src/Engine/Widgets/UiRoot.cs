namespace Orvane.Engine;

/// <summary>
/// The root of a tree of widgets. It is as large as the window. Widgets without a root are not drawn and get no
/// touches.
/// </summary>
public sealed class UiRoot : Widget
{
    /// <summary>
    /// True if the root is no rectangle but a point that follows its parent, a 3D object. Used for names and numbers
    /// above units.
    /// </summary>
    public bool Pinned { get; set; }

    public override Vector2 Size
    {
        get
        {
            if (Pinned)
                return Vector2.Zero;

            return Owner.Lifecycle == Lifecycle.Template ? Screen.DesignSize : Screen.Size;
        }
    }

    /// <summary>
    /// Moves a pinned root to the place where the camera shows its parent. Returns false if that is outside the window.
    /// </summary>
    internal bool Follow(Camera? camera)
    {
        // Names and numbers are visible a little longer than the point to which they belong.
        const float margin = 0.15f;

        if (!Pinned || !camera.Exists() || !Owner.Parent.Exists())
            return true;

        var viewportPoint = camera.WorldToViewport(Owner.Parent.Position);
        Owner.Position = new Vector3(Screen.FromViewport(new Vector2(viewportPoint.X, viewportPoint.Y)), 0);

        bool isInFrontOfCamera = viewportPoint.Z > 0;
        return isInFrontOfCamera && IsNearWindow(viewportPoint.X) && IsNearWindow(viewportPoint.Y);

        static bool IsNearWindow(float share) => share is > -margin and < 1 + margin;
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

/// <summary>The input switch of a scene. While it is disabled, the scene's widgets get no touches and keys.</summary>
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
/// Lets the widgets of its object get touches and keys even while the <see cref="UiCamera"/> is disabled. Message boxes
/// need this, because the player must be able to answer them at any time.
/// </summary>
public sealed class AlwaysTakesInput : Component;
