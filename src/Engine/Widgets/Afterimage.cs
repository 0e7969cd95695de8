using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>
/// Plays the theme's closing animation when its object is hidden or destroyed. The object disappears at once, and a
/// picture of it is animated instead. So no code has to wait for the end, and nothing in the closing window can be
/// clicked.
/// </summary>
public sealed class Afterimage : Component
{
    // The widgets of the object as they were last drawn.
    private readonly List<PlacedWidget> picture = [];
    private Vector2 centre;
    private float lastShownAt;
    private string scene = "";

    /// <summary>Number of widgets that were drawn behind the object.</summary>
    internal int Place { get; private set; }

    /// <summary>Remembers how the object looks. Runs in each frame in which the object is visible.</summary>
    /// <param name="widgets">All widgets that have been laid out so far.</param>
    /// <param name="first">The index of the first widget of this object.</param>
    internal void Keep(List<PlacedWidget> widgets, int first)
    {
        picture.Clear();
        picture.AddRange(CollectionsMarshal.AsSpan(widgets)[first..]);
        Place = first;
        centre = Owner.Position.AsVector2();
        lastShownAt = Time.UnscaledNow;
        scene = Scenes.Current;
    }

    /// <summary>
    /// Inserts the animated picture into the widgets that will be drawn. Returns false if the animation has ended.
    /// </summary>
    internal bool Show(List<PlacedWidget> widgets, int place)
    {
        var motion = Theme.Motions["close"];
        float progress = (Time.UnscaledNow - lastShownAt) / motion.Seconds;
        if (progress >= 1 || scene != Scenes.Current)
            return false;

        float share = motion.Ease.At(progress);
        var zoom = Matrix3x2.CreateScale(float.Lerp(motion.Scale.X, motion.Scale.Y, share), centre);
        float alpha = float.Lerp(motion.Alpha.X, motion.Alpha.Y, share);
        foreach (var (widget, toScreen, clip, ownAlpha) in picture)
        {
            var zoomedClip = clip == Screen.Bounds ? clip : clip.Transformed(zoom);
            widgets.Insert(place, new PlacedWidget(widget, toScreen * zoom, zoomedClip, ownAlpha * alpha));
            place++;
        }

        return true;
    }
}
