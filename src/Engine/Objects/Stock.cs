namespace Orvane.Engine;

/// <summary>Has copies made ahead of what will be spawned, so that the first blows of a fight are as cheap as the later ones.</summary>
public sealed class Stock : Component
{
    public SceneObject[] Templates = [];

    /// <summary>Of each; those of all living stocks add up.</summary>
    public int Count = 1;

    protected override void OnCreate()
    {
        base.OnCreate();
        foreach (var template in Templates)
            template.Reserve(Count);
    }

    protected override void OnDestroyed()
    {
        foreach (var template in Templates)
            template.Reserve(-Count);
        base.OnDestroyed();
    }
}
