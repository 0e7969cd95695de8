namespace Orvane.Engine;

/// <summary>Remembers which controls are on the screen, to tell later which ones have appeared since.</summary>
internal sealed class KnownControls
{
    /// <summary>Also contains the objects with a <see cref="FocusStart"/>.</summary>
    private readonly HashSet<SceneObject> objects = [];

    /// <summary>Remembers what is there now.</summary>
    public void Update()
    {
        objects.Clear();
        foreach (ref readonly var spot in Ui.Current.Canvas.Spots)
            objects.Add(spot.Owner);
        foreach (var start in Ui.Current.FocusStarts)
            objects.Add(start.Owner);
    }

    public void Clear() => objects.Clear();

    public bool Contains(SceneObject control) => objects.Contains(control);
}
