namespace Orvane.Engine;

/// <summary>
/// Creates copies of templates before they are needed, so that the first hits of a fight cause no hitch. The copies are
/// used by <see cref="SceneObject.Spawn"/>.
/// </summary>
public sealed class SpawnPool : RegisteredComponent<SpawnPool>
{
    public SceneObject[] Templates = [];

    /// <summary>
    /// Number of copies of each template. The numbers of all pools with the same template are added up.
    /// </summary>
    public int Count = 1;

    /// <summary>
    /// True for the large pool of a fight scene. Its copies are moved to the garbage collector's oldest generation when
    /// the scene begins, where they cost no more time.
    /// </summary>
    public bool Settles;

    /// <summary>
    /// Creates copies of all effects that the animations of a figure show. Does nothing outside of fights, because
    /// figures that are only shown in a menu don't attack.
    /// </summary>
    public static void KeepFor(SceneObject figure, int count)
    {
        if (!IsFightScene())
            return;
        var model = figure.Get<Animator>().OrNull()?.Model.OrNull();
        if (model == null)
            return;

        var effectNames = model.Clips.SelectMany(clip => clip.Events).SelectMany(due => due.Call.Templates).Distinct();
        var effects = effectNames.Select(Assets.Find<SceneObject>).OfType<SceneObject>();
        figure.Add(new SpawnPool { Templates = [.. effects], Count = count });
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        foreach (var template in Templates)
            template.Reserve(Count);
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        if (!Settles)
            return;

        // PERF: Objects that survive two collections belong to the oldest generation. Without this, the first
        // collections during the fight would copy the whole pool, and each of them would cost a frame.
        GarbageCollector.CollectNow(1);
        GarbageCollector.CollectNow(1);
    }

    protected override void OnDestroyed()
    {
        foreach (var template in Templates)
            template.Reserve(-Count);
        base.OnDestroyed();
    }

    private static bool IsFightScene()
    {
        bool isFight = false;
        foreach (var pool in ComponentRegistry<SpawnPool>.Shown)
            isFight |= pool.Settles;
        return isFight;
    }
}
