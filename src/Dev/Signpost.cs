namespace Orvane.Dev;

/// <summary>
/// Names what is under the mouse: its line in a layout, its place in the tree, and what a click runs.
/// </summary>
public sealed class Signpost
{
    private readonly Label label = new()
    {
        Anchor = Vector2.Zero,
        Pivot = Vector2.Zero,
        Align = Vector2.Zero,
        ReadsTags = false,
    };

    public Signpost()
    {
        var root = new SceneObject("signpost");
        root.Add(new UiRoot { Depth = int.MaxValue });
        root.KeepAcrossScenes();
        label.Apply(Theme.Texts["namePlate"]);
        new SceneObject("text", root) { LocalPosition = new Vector3(8, 8, 0) }.Add(label);
    }

    /// <summary>For a point in the space of the interface. Empty where nothing is.</summary>
    public static string Describe(Vector2 point)
    {
        var canvas = Ui.Current.Canvas;
        var touched = canvas.AreaAt(point).OrNull()?.Owner;
        SceneObject? seen = null;
        foreach (ref readonly var placed in canvas.Widgets)
        {
            var owner = placed.Widget.Owner;
            if (
                placed.Clip.Contains(point)
                && placed.Widget.ScreenBounds.Contains(point)
                && (touched == null || owner.IsInside(touched))
            )
            {
                seen = owner;
            }
        }

        if ((seen ?? touched ?? FigureAt(point)) is not { } found)
            return "";

        // What a shared widget is made of says little without the layout that has placed it.
        var layouts = new List<LayoutLocation>();
        for (var above = found; above != null; above = above.Parent)
        {
            if (above.Source is { } place && !layouts.Exists(nearer => nearer.Layout == place.Layout))
                layouts.Add(place);
        }

        return string.Join('\n', [string.Join(" in ", layouts), found.Path, .. Operations(touched ?? found)]);
    }

    public void Show()
    {
        label.Text = Describe(Input.PointerPosition);
        Log.Info(label.Text);
    }

    private static IEnumerable<string> Operations(SceneObject of) =>
        from component in of.Components.ToArray()
        from field in ContentField.Of(component.GetType())
        from callback in field.Get(component) as List<Callback> ?? []
        select $"{field.Name}: {callback}";

    private static SceneObject? FigureAt(Vector2 point) =>
        Camera.Main is { } camera
        && Physics.Raycast(camera.RayAt(Screen.ToViewport(point)), float.PositiveInfinity, out var hit)
            ? hit.Collider.Owner
            : null;
}
