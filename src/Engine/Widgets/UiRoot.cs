namespace Orvane.Engine;

/// <summary>The top of a tree of widgets, always as large as the window. Widgets outside any root are neither drawn nor touched.</summary>
public sealed class UiRoot : Widget
{
    public override Vector2 Size => Owner.Life == Life.Template ? Screen.DesignSize : Screen.Size;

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

/// <summary>The widgets of its object get touches and keys also while the input switch is off: a question must be answerable.</summary>
public sealed class AlwaysTakesInput : Component;
