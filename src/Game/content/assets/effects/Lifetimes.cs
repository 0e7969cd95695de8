namespace Orvane.Game;

/// <summary>Destroys its object some time after its creation.</summary>
public class Destroy : Component
{
    /// <summary>In seconds.</summary>
    public float lifetime = 2;

    protected override void OnCreate()
    {
        base.OnCreate();
        Owner.DestroyAfter(lifetime);
    }
}

/// <summary>Destroys its object some time after its first frame.</summary>
public class Red_destroyThisTimed : Component
{
    /// <summary>In seconds.</summary>
    public float destroyTime = 5;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Owner.DestroyAfter(destroyTime);
    }
}
