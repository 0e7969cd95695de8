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
        foreach (var volume in FindColliders())
            Start(LetFall(volume));

        Owner.DestroyAfter(SecondsToVanish);
    }

    private IEnumerator LetFall(Volume piece)
    {
        var body = piece.Owner.Get<Body>().OrNone();
        body?.Freeze = Freeze.None;

        // Bodies pass through each other, so what was piled up must be thrown apart.
        if (piece.Owner != Owner && body != null)
        {
            var way = (piece.Owner.Position - Owner.Position) * 2.5f;
            body.Push(new Vector3(way.X + Chance.Range(-1f, 1), Chance.Range(1.5f, 3), way.Z + Chance.Range(-1f, 1)) * Mass);
            body.Spin = new Vector3(Chance.Range(-200f, 200), Chance.Range(-200f, 200), Chance.Range(-200f, 200));
        }

        yield return Wait.Seconds(SecondsToSettle);
        body.OrNone()?.Remove();
        piece.OrNone()?.IsTrigger = true;
    }

    private void MakePiece(SceneObject piece)
    {
        if (!piece.Get<BoxVolume>().Exists())
        {
            var box = piece.Add(new BoxVolume { IsTrigger = false });
            if ((piece.Get<View>().OrNone()?.Mesh).OrNone() is { } mesh)
                (box.Centre, box.Size) = (mesh.Bounds.Centre, mesh.Bounds.Size);
        }

        var body = piece.GetOrAdd<Body>();
        (body.Freeze, body.Mass, body.Drag) = (Freeze.All, Mass, Drag);
        foreach (var child in piece.Children.Where(child => child.Active))
            MakePiece(child);
    }

    private List<Volume> FindColliders()
    {
        colliders.Clear();
        Owner.FindAll(colliders);
        return colliders;
    }

    private void ShowEffect()
    {
        if (effect.OrNone()?.Clone(Owner) is not { } shown)
            return;

        shown.SetLocal(Vector3.Zero, Quaternion.Identity, shown.LocalScale);
        if (Camera.Main.OrNone() is { } camera)
            shown.LookAt(camera.Owner.Position);
    }
}
