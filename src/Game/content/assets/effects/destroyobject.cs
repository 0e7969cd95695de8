namespace Orvane.Game;

#pragma warning disable CS8981 // Scenes know the script by this name.

/// <summary>A prop that falls apart when a weapon strikes it.</summary>
public class destroyobject : Component
{
    private const float SecondsToSettle = 3;
    private const float SecondsToVanish = 9;

    /// <summary>The mass of each piece.</summary>
    public float Mass = 1;

    /// <summary>How quickly the pieces lose speed.</summary>
    public float Drag = 2;

    /// <summary>The template shown at the blow.</summary>
    public SceneObject? effect;

    private readonly List<Collider> colliders = [];

    protected override void OnCreate()
    {
        base.OnCreate();
        MakePiece(Owner);
    }

    protected override void OnContactEnter(Collider other)
    {
        base.OnContactEnter(other);
        if (other.Owner.Get<KQ_ColliderCtrl>().OrNull() is not { a_bIsWeapon: true })
            return;

        Owner.Get<SoundSource>().OrNull()?.Play();
        ShowEffect();
        foreach (var vCollider in FindColliders())
            Start(LetFall(vCollider));

        Owner.DestroyAfter(SecondsToVanish);
    }

    private IEnumerator LetFall(Collider vPiece)
    {
        var vBody = vPiece.Owner.Get<RigidBody>().OrNull();
        vBody?.Constraints = RigidBodyConstraints.None;

        // Bodies pass through each other, so what was piled up must be thrown apart.
        if (vPiece.Owner != Owner && vBody != null)
        {
            var vWay = (vPiece.Owner.Position - Owner.Position) * 2.5f;
            vBody.Push(
                new Vector3(
                    vWay.X + LocalRandom.Range(-1f, 1),
                    LocalRandom.Range(1.5f, 3),
                    vWay.Z + LocalRandom.Range(-1f, 1)
                ) * Mass
            );
            vBody.Spin = new Vector3(
                LocalRandom.Range(-200f, 200),
                LocalRandom.Range(-200f, 200),
                LocalRandom.Range(-200f, 200)
            );
        }

        yield return Wait.Seconds(SecondsToSettle);
        vBody.OrNull()?.Remove();
        vPiece.OrNull()?.IsTrigger = true;
    }

    private void MakePiece(SceneObject vPiece)
    {
        if (!vPiece.Get<BoxCollider>().Exists())
        {
            var vBox = vPiece.Add(new BoxCollider { IsTrigger = false });
            if ((vPiece.Get<Renderer>().OrNull()?.Mesh).OrNull() is { } vMesh)
                (vBox.Centre, vBox.Size) = (vMesh.Bounds.Centre, vMesh.Bounds.Size);
        }

        var vBody = vPiece.GetOrAdd<RigidBody>();
        (vBody.Constraints, vBody.Mass, vBody.Drag) = (RigidBodyConstraints.All, Mass, Drag);
        foreach (var vChild in vPiece.Children.Where(vChild => vChild.Active))
            MakePiece(vChild);
    }

    private List<Collider> FindColliders()
    {
        colliders.Clear();
        Owner.FindAll(colliders);
        return colliders;
    }

    private void ShowEffect()
    {
        if (effect.OrNull()?.Clone(Owner) is not { } vShown)
            return;

        vShown.SetLocal(Vector3.Zero, Quaternion.Identity, vShown.LocalScale);
        if (Camera.Main.OrNull() is { } vCamera)
            vShown.LookAt(vCamera.Owner.Position);
    }
}
