namespace Orvane.Game;

/// <summary>Sends waves through the mesh on its object.</summary>
public class Cloth : Component
{
    /// <summary>The height of a wave.</summary>
    public float scale = 0.3f;

    /// <summary>Radians a second.</summary>
    public int speed = 2;

    /// <summary>One wave along the diagonal in place of two that cross.</summary>
    public bool useOriginal;

    private Vector3[]? baseHeight;
    private Vector3[] waved = [];

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Owner.Get<MeshView>().OrNone() is not { } view || !view.Mesh.Exists())
            return;

        if (baseHeight == null)
        {
            // Other objects show the same mesh and must keep still.
            view.Mesh = view.Mesh.Copy();
            baseHeight = view.Mesh.GetPositions();
            waved = new Vector3[baseHeight.Length];
        }

        var phase = Time.Now * speed;
        for (var i = 0; i < waved.Length; i++)
            waved[i] = baseHeight[i] + Vector3.UnitY * HeightAt(baseHeight[i], phase);

        view.Mesh.SetPositions(waved);
        view.Mesh.RecalculateNormals();
    }

    private float HeightAt(Vector3 rest, float phase) => useOriginal
        ? scale * MathF.Sin(phase + rest.X + rest.Y + rest.Z)
        : 0.5f * scale * MathF.Sin(phase + rest.X + rest.Y) + 0.5f * scale * MathF.Sin(phase + rest.Z + rest.Y);
}
