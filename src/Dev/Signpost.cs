namespace Orvane.Dev;

/// <summary>
/// Tells developers what is under the mouse when they press F12: its line in a layout file, its place in the scene, and
/// the methods that a click calls. It can also show other texts above everything else.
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

    /// <summary>Describes the object at a point of the interface. Returns an empty text if there is none.</summary>
    public static string Describe(Vector2 point)
    {
        var touched = Ui.Current.Canvas.AreaAt(point).OrNull()?.Owner;
        var found = FindWidgetAt(point, touched) ?? touched ?? FindFigureAt(point);
        if (found == null)
            return "";

        string files = string.Join(" in ", GetLayoutLocations(found));
        return string.Join('\n', [files, found.Path, .. DescribeCallbacks(touched ?? found)]);
    }

    /// <summary>Shows and logs what is under the mouse.</summary>
    public void ShowPointedAt()
    {
        Show(Describe(Input.PointerPosition));
        Log.Info(label.Text);
    }

    public void Show(string text) => label.Text = text;

    /// <summary>Returns the object of the topmost widget at a point.</summary>
    /// <param name="control">If this is not null, only widgets inside this object count.</param>
    private static SceneObject? FindWidgetAt(Vector2 point, SceneObject? control)
    {
        // The list begins with the widget at the back.
        SceneObject? topmost = null;
        foreach (ref readonly var placed in Ui.Current.Canvas.Widgets)
        {
            var owner = placed.Widget.Owner;
            bool isAtPoint = placed.Clip.Contains(point) && placed.Widget.ScreenBounds.Contains(point);
            if (isAtPoint && (control == null || owner.IsInside(control)))
                topmost = owner;
        }

        return topmost;
    }

    /// <summary>
    /// Returns the line of the object in its layout file. If that file is a template inside other layouts, the lines
    /// that use the template follow.
    /// </summary>
    private static List<LayoutLocation> GetLayoutLocations(SceneObject found)
    {
        List<LayoutLocation> locations = [];
        for (var ancestor = found; ancestor != null; ancestor = ancestor.Parent)
        {
            if (ancestor.Source is { } location && !locations.Exists(known => known.Layout == location.Layout))
                locations.Add(location);
        }

        return locations;
    }

    /// <summary>Lists the callbacks of an object's components, such as "Clicked: KQ_SquareUI.OpenShop()".</summary>
    private static IEnumerable<string> DescribeCallbacks(SceneObject target)
    {
        foreach (var component in target.Components.ToArray())
        {
            foreach (var field in ContentField.Of(component.GetType()))
            {
                foreach (var callback in field.Get(component) as List<Callback> ?? [])
                    yield return $"{field.Name}: {callback}";
            }
        }
    }

    /// <summary>Returns the 3D object that the main camera shows at a point of the interface.</summary>
    private static SceneObject? FindFigureAt(Vector2 point)
    {
        var camera = Camera.Main;
        if (camera == null)
            return null;

        var ray = camera.RayAt(Screen.ToViewport(point));
        return Physics.Raycast(ray, float.PositiveInfinity, out var hit) ? hit.Collider.Owner : null;
    }
}
