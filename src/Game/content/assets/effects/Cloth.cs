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
        if (Owner.Get<MeshRenderer>().OrNull() is not { } vView || !vView.Mesh.Exists())
            return;

        if (baseHeight == null)
        {
            // Other objects show the same mesh and must keep still.
            vView.Mesh = vView.Mesh.Copy();
            baseHeight = vView.Mesh.GetPositions();
            waved = new Vector3[baseHeight.Length];
        }

        var fPhase = Time.Now * speed;
        for (var i = 0; i < waved.Length; i++)
            waved[i] = baseHeight[i] + Vector3.UnitY * HeightAt(baseHeight[i], fPhase);

        vView.Mesh.SetPositions(waved);
        vView.Mesh.RecalculateNormals();
    }

    private float HeightAt(Vector3 vRest, float fPhase) =>
        useOriginal
            ? scale * MathF.Sin(fPhase + vRest.X + vRest.Y + vRest.Z)
            : 0.5f * scale * MathF.Sin(fPhase + vRest.X + vRest.Y)
                + 0.5f * scale * MathF.Sin(fPhase + vRest.Z + vRest.Y);
}
