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

    private readonly List<Volume> colliders = [];

    protected override void OnCreate()
    {
        base.OnCreate();
        MakePiece(Owner);
    }

    protected override void OnContactEnter(Volume other)
    {
        base.OnContactEnter(other);
        if (other.Owner.Get<KQ_ColliderCtrl>().OrNone() is not { a_bIsWeapon: true })
            return;

        Owner.Get<SoundSource>().OrNone()?.Play();
        ShowEffect();
        foreach (var vVolume in FindColliders())
            Start(LetFall(vVolume));

        Owner.DestroyAfter(SecondsToVanish);
    }

    private IEnumerator LetFall(Volume vPiece)
    {
        var vBody = vPiece.Owner.Get<Body>().OrNone();
        vBody?.Freeze = Freeze.None;

        // Bodies pass through each other, so what was piled up must be thrown apart.
        if (vPiece.Owner != Owner && vBody != null)
        {
            var vWay = (vPiece.Owner.Position - Owner.Position) * 2.5f;
            vBody.Push(new Vector3(vWay.X + Chance.Range(-1f, 1), Chance.Range(1.5f, 3), vWay.Z + Chance.Range(-1f, 1)) * Mass);
            vBody.Spin = new Vector3(Chance.Range(-200f, 200), Chance.Range(-200f, 200), Chance.Range(-200f, 200));
        }

        yield return Wait.Seconds(SecondsToSettle);
        vBody.OrNone()?.Remove();
        vPiece.OrNone()?.IsTrigger = true;
    }

    private void MakePiece(SceneObject vPiece)
    {
        if (!vPiece.Get<BoxVolume>().Exists())
        {
            var vBox = vPiece.Add(new BoxVolume { IsTrigger = false });
            if ((vPiece.Get<View>().OrNone()?.Mesh).OrNone() is { } vMesh)
                (vBox.Centre, vBox.Size) = (vMesh.Bounds.Centre, vMesh.Bounds.Size);
        }

        var vBody = vPiece.GetOrAdd<Body>();
        (vBody.Freeze, vBody.Mass, vBody.Drag) = (Freeze.All, Mass, Drag);
        foreach (var vChild in vPiece.Children.Where(vChild => vChild.Active))
            MakePiece(vChild);
    }

    private List<Volume> FindColliders()
    {
        colliders.Clear();
        Owner.FindAll(colliders);
        return colliders;
    }

    private void ShowEffect()
    {
        if (effect.OrNone()?.Clone(Owner) is not { } vShown)
            return;

        vShown.SetLocal(Vector3.Zero, Quaternion.Identity, vShown.LocalScale);
        if (Camera.Main.OrNone() is { } vCamera)
            vShown.LookAt(vCamera.Owner.Position);
    }
}
