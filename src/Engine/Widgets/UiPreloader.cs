namespace Orvane.Engine;

/// <summary>
/// Prepares popups that the player can open at any time. The window draws a few of their drawings and letters in
/// advance in each frame, so that opening a popup causes no delay. It does so again when the size of the window or the
/// language changes.
/// </summary>
public sealed class UiPreloader
{
    // Templates for the whole game, and those for the current screen.
    private readonly List<SceneObject> templates = [];
    private readonly List<SceneObject> expectedTemplates = [];

    // What must still be drawn: whole templates, and widgets of the current template.
    private readonly Queue<SceneObject> waitingTemplates = [];
    private readonly Queue<Widget> waitingWidgets = [];
    private (float Scale, int TextVersion) preparedFor;

    /// <summary>Adds a template that is kept ready until the game ends.</summary>
    public void Add(SceneObject? template)
    {
        templates.RemoveAll(known => !known.Exists());
        if (template.Exists() && !templates.Contains(template))
        {
            templates.Add(template);
            waitingTemplates.Enqueue(template);
        }
    }

    /// <summary>
    /// Sets the templates that the player can open from the current screen. They replace the ones that were expected
    /// before.
    /// </summary>
    public void Expect(IEnumerable<SceneObject?> nextTemplates)
    {
        expectedTemplates.Clear();
        expectedTemplates.AddRange(nextTemplates.OfType<SceneObject>());
        expectedTemplates.ForEach(waitingTemplates.Enqueue);
    }

    /// <summary>
    /// Returns the next widget that the window must draw in advance, or false if everything is ready. Hidden widgets
    /// are included, because they can appear later. The widget belongs to a copy that never becomes part of a scene, so
    /// none of its code runs.
    /// </summary>
    public bool TryTake(out PlacedWidget next)
    {
        if (preparedFor != (Screen.Scale, Localization.Version))
        {
            preparedFor = (Screen.Scale, Localization.Version);
            waitingWidgets.Clear();
            waitingTemplates.Clear();
            templates.ForEach(waitingTemplates.Enqueue);
            expectedTemplates.ForEach(waitingTemplates.Enqueue);
        }

        while (waitingWidgets.Count == 0 && waitingTemplates.TryDequeue(out var template))
        {
            if (template.Exists())
                new Cloner().Copy(template).FindAll<Widget>(alsoInactive: true).ForEach(waitingWidgets.Enqueue);
        }

        next = waitingWidgets.TryDequeue(out var widget) ? Place(widget) : default;
        return widget.Exists();
    }

    private static PlacedWidget Place(Widget widget)
    {
        widget.Owner.Get<LocalizedLabel>().OrNull()?.Refresh();
        widget.UpdateAnchor();
        return new PlacedWidget(widget, UiCanvas.ToScreen(widget.Owner), Screen.Bounds, Alpha: 0);
    }
}
