namespace Orvane.Engine;

/// <summary>Remembers which controls were on the screen at a key press, to find out later which ones are new.</summary>
internal sealed class KnownControls
{
    /// <summary>The controls, and also the objects with a <see cref="FocusStart"/>.</summary>
    private readonly HashSet<SceneObject> objects = [];

    /// <summary>Forgets the old controls, and remembers those that are on the screen now.</summary>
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
