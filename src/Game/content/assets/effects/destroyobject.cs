namespace Orvane.Game;

#pragma warning disable CS8981 // Scenes refer to the class by this name, so it stays in lower case.

/// <summary>An object in a stage, such as a crate, that breaks into pieces when a weapon hits it.</summary>
public class destroyobject : Component
{
    /// <summary>Seconds after which the pieces no longer move.</summary>
    private const float SecondsUntilRest = 3;

    /// <summary>Seconds after which the pieces disappear.</summary>
    private const float SecondsUntilRemoval = 9;

    /// <summary>Mass of each piece.</summary>
    public float Mass = 1;

    /// <summary>How fast the pieces lose speed.</summary>
    public float Drag = 2;

    /// <summary>Template of the effect for the hit.</summary>
    public SceneObject? effect;

    private readonly List<Collider> colliders = [];

    protected override void OnCreate()
    {
        base.OnCreate();
        PreparePiece(Owner);
    }

    /// <summary>Called when something touches the object. A weapon breaks it into pieces.</summary>
    protected override void OnContactEnter(Collider other)
    {
        base.OnContactEnter(other);
        if (other.Owner.Get<KQ_ColliderCtrl>().OrNull() is not { a_bIsWeapon: true })
            return;

        Owner.Get<SoundSource>().OrNull()?.Play();
        ShowEffect();
        foreach (var vCollider in FindColliders())
            Start(DropPiece(vCollider));

        Owner.DestroyAfter(SecondsUntilRemoval);
    }

    /// <summary>
    /// Lets a piece fly away and fall. After some seconds it stays where it is, and others can walk through it.
    /// </summary>
    private IEnumerator DropPiece(Collider vPiece)
    {
        var vBody = vPiece.Owner.Get<RigidBody>().OrNull();
        vBody?.Constraints = RigidBodyConstraints.None;

        if (vPiece.Owner != Owner && vBody != null)
            ThrowOutwards(vBody);

        yield return Wait.Seconds(SecondsUntilRest);
        vBody.OrNull()?.Remove();
        vPiece.OrNull()?.IsTrigger = true;
    }

    /// <summary>Pushes a piece away from the centre and upwards, because pieces do not push each other away.</summary>
    private void ThrowOutwards(RigidBody vPiece)
    {
        const float OutwardsFactor = 2.5f;
        const float MaxSpin = 200;

        var vOutwards = (vPiece.Owner.Position - Owner.Position) * OutwardsFactor;
        var vPush = new Vector3(
            vOutwards.X + LocalRandom.Range(-1f, 1),
            LocalRandom.Range(1.5f, 3),
            vOutwards.Z + LocalRandom.Range(-1f, 1)
        );
        vPiece.Push(vPush * Mass);
        vPiece.Spin = new Vector3(
            LocalRandom.Range(-MaxSpin, MaxSpin),
            LocalRandom.Range(-MaxSpin, MaxSpin),
            LocalRandom.Range(-MaxSpin, MaxSpin)
        );
    }

    /// <summary>
    /// Gives an object and its children a collider and a body. The body does not move until a weapon hits the object.
    /// </summary>
    private void PreparePiece(SceneObject vPiece)
    {
        if (!vPiece.Get<BoxCollider>().Exists())
        {
            var vBox = vPiece.Add(new BoxCollider { IsTrigger = false });
            if ((vPiece.Get<Renderer>().OrNull()?.Mesh).OrNull() is { } vMesh)
            {
                vBox.Centre = vMesh.Bounds.Centre;
                vBox.Size = vMesh.Bounds.Size;
            }
        }

        var vBody = vPiece.GetOrAdd<RigidBody>();
        vBody.Constraints = RigidBodyConstraints.All;
        vBody.Mass = Mass;
        vBody.Drag = Drag;
        foreach (var vChild in vPiece.Children.Where(vChild => vChild.Active))
            PreparePiece(vChild);
    }

    private List<Collider> FindColliders()
    {
        colliders.Clear();
        Owner.FindAll(colliders);
        return colliders;
    }

    /// <summary>Shows the effect for the hit, turned towards the camera.</summary>
    private void ShowEffect()
    {
        if (effect.OrNull()?.Clone(Owner) is not { } vShown)
            return;

        vShown.SetLocal(Vector3.Zero, Quaternion.Identity, vShown.LocalScale);
        if (Camera.Main.OrNull() is { } vCamera)
            vShown.LookAt(vCamera.Owner.Position);
    }
}
