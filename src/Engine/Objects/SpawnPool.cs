namespace Orvane.Engine;

/// <summary>
/// Has copies made ahead of what will be spawned, so that the first blows of a fight are as cheap as the later ones.
/// </summary>
public sealed class SpawnPool : RegisteredComponent<SpawnPool>
{
    public SceneObject[] Templates = [];

    /// <summary>Of each; those of all living stocks add up.</summary>
    public int Count = 1;

    /// <summary>For the large stock of a scene: it is moved out of the young generations as the scene begins.</summary>
    public bool Settles;

    /// <summary>
    /// Stocks what a figure's clips show, if the scene is one that keeps a large stock: heroes stand in menus too.
    /// </summary>
    public static void KeepFor(SceneObject figure, int count)
    {
        bool isFight = false;
        foreach (var stock in ComponentRegistry<SpawnPool>.Shown)
            isFight |= stock.Settles;
        if (!isFight || figure.Get<Animator>().OrNull()?.Model.OrNull() is not { } model)
            return;
        var paths = model.Clips.SelectMany(clip => clip.Events).SelectMany(due => due.Call.Templates).Distinct();
        figure.Add(
            new SpawnPool
            {
                Templates = [.. paths.Select(Assets.Find<SceneObject>).OfType<SceneObject>()],
                Count = count,
            }
        );
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        foreach (var template in Templates)
            template.Reserve(Count);
    }

    // PERF: otherwise the first collections of the fight copy all of it, and each costs a frame.
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        for (int generation = 0; Settles && generation < 2; generation++)
            GarbageCollector.CollectNow(1);
    }

    protected override void OnDestroyed()
    {
        foreach (var template in Templates)
            template.Reserve(-Count);
        base.OnDestroyed();
    }
}
