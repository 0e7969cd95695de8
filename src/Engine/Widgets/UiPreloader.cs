namespace Orvane.Engine;

/// <summary>
/// Templates that the player may open at any moment. The window paints their drawings and letters ahead, a few in each
/// frame, and again after a change of its size or of the language.
/// </summary>
public sealed class UiPreloader
{
    private readonly List<SceneObject> templates = [];
    private readonly List<SceneObject> expected = [];
    private readonly Queue<SceneObject> waiting = [];
    private readonly Queue<Widget> widgets = [];
    private (float Scale, int Language) paintedFor;

    public void Add(SceneObject? template)
    {
        templates.RemoveAll(known => !known.Exists());
        if (template.Exists() && !templates.Contains(template))
        {
            templates.Add(template);
            waiting.Enqueue(template);
        }
    }

    /// <summary>
    /// Templates that may come next from where the player is now, in place of those that were expected before.
    /// </summary>
    public void Expect(IEnumerable<SceneObject?> coming)
    {
        expected.Clear();
        expected.AddRange(coming.OfType<SceneObject>());
        expected.ForEach(waiting.Enqueue);
    }

    /// <summary>
    /// The next widget to paint, hidden ones too. It is a copy that never comes to life, so no hook runs.
    /// </summary>
    public bool TryTake(out PlacedWidget next)
    {
        if (paintedFor != (Screen.Scale, Localization.Version))
        {
            paintedFor = (Screen.Scale, Localization.Version);
            widgets.Clear();
            waiting.Clear();
            templates.ForEach(waiting.Enqueue);
            expected.ForEach(waiting.Enqueue);
        }

        while (widgets.Count == 0 && waiting.TryDequeue(out var template))
        {
            if (template.Exists())
                new Cloner().Copy(template).FindAll<Widget>(alsoInactive: true).ForEach(widgets.Enqueue);
        }

        next = widgets.TryDequeue(out var widget) ? Place(widget) : default;
        return widget.Exists();
    }

    private static PlacedWidget Place(Widget widget)
    {
        widget.Owner.Get<LocalizedLabel>().OrNull()?.Refresh();
        widget.UpdateAnchor();
        return new PlacedWidget(widget, UiCanvas.ToScreen(widget.Owner), Screen.Bounds, Alpha: 0);
    }
}
