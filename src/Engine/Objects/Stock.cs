namespace Orvane.Engine;

/// <summary>Has copies made ahead of what will be spawned, so that the first blows of a fight are as cheap as the later ones.</summary>
public sealed class Stock : Component
{
    public SceneObject[] Templates = [];

    /// <summary>Of each; those of all living stocks add up.</summary>
    public int Count = 1;

    /// <summary>For the large stock of a scene: it is moved out of the young generations as the scene begins.</summary>
    public bool Settles;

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
            GC.Collect(1);
    }

    protected override void OnDestroyed()
    {
        foreach (var template in Templates)
            template.Reserve(-Count);
        base.OnDestroyed();
    }
}
