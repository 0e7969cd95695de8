namespace Orvane.Game;

/// <summary>Destroys its object some seconds after it was created.</summary>
public class Destroy : Component
{
    public float lifetime = 2;

    protected override void OnCreate()
    {
        base.OnCreate();
        Owner.DestroyAfter(lifetime);
    }
}

/// <summary>Destroys its object some seconds after its first frame.</summary>
public class Red_destroyThisTimed : Component
{
    public float destroyTime = 5;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Owner.DestroyAfter(destroyTime);
    }
}
