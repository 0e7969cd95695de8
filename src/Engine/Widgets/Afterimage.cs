using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>
/// When its object is hidden or destroyed, its last picture leaves with the theme's closing motion. The object itself
/// goes at once, so no code has to wait for the motion and nothing in it can be touched.
/// </summary>
public sealed class Afterimage : Component
{
    private readonly List<PlacedWidget> picture = [];
    private Vector2 centre;
    private float lastSeen;
    private string scene = "";

    /// <summary>How many widgets were drawn before it.</summary>
    internal int Place { get; private set; }

    internal void Keep(List<PlacedWidget> widgets, int first)
    {
        picture.Clear();
        picture.AddRange(CollectionsMarshal.AsSpan(widgets)[first..]);
        (Place, centre, lastSeen, scene) = (first, Owner.Position.AsVector2(), Time.UnscaledNow, Scenes.Current);
    }

    /// <summary>Adds what is left of it to the widgets to be drawn. False once that is nothing.</summary>
    internal bool Show(List<PlacedWidget> widgets, int place)
    {
        var motion = Theme.Motions["close"];
        float progress = (Time.UnscaledNow - lastSeen) / motion.Seconds;
        if (progress >= 1 || scene != Scenes.Current)
            return false;
        float share = motion.Ease.At(progress);
        var zoom = Matrix3x2.CreateScale(float.Lerp(motion.Scale.X, motion.Scale.Y, share), centre);
        float alpha = float.Lerp(motion.Alpha.X, motion.Alpha.Y, share);
        foreach (var (widget, toScreen, clip, ownAlpha) in picture)
        {
            var ownClip = clip == Screen.Bounds ? clip : clip.Transformed(zoom);
            widgets.Insert(place++, new PlacedWidget(widget, toScreen * zoom, ownClip, ownAlpha * alpha));
        }

        return true;
    }
}
