namespace Orvane.Game;

/// <summary>Moves the mesh of its object in waves, like a flag.</summary>
public class Cloth : Component
{
    /// <summary>Height of the waves in metres.</summary>
    public float scale = 0.3f;

    /// <summary>Speed of the waves in radians per second.</summary>
    public int speed = 2;

    /// <summary>True for one diagonal wave. False for two waves that cross each other.</summary>
    public bool useOriginal;

    /// <summary>Positions of the mesh's points without waves. Null until the first frame.</summary>
    private Vector3[]? baseHeight;

    /// <summary>Positions of the mesh's points with waves.</summary>
    private Vector3[]? currentPositions;

    /// <summary>Gives each point of the mesh its height in the wave.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        if (Owner.Get<MeshRenderer>().OrNull() is not { } vView || !vView.Mesh.Exists())
            return;

        baseHeight ??= CopyMesh(vView).GetPositions();
        currentPositions ??= new Vector3[baseHeight.Length];
        var fPhase = Time.Now * speed;
        for (int i = 0; i < baseHeight.Length; i++)
            currentPositions[i] = baseHeight[i] + Vector3.UnitY * GetWaveHeight(baseHeight[i], fPhase);

        vView.Mesh.SetPositions(currentPositions);
        vView.Mesh.RecalculateNormals();
    }

    /// <summary>
    /// Gives the object a mesh of its own, because other objects may show the same mesh and must not move.
    /// </summary>
    private static Mesh CopyMesh(MeshRenderer vView)
    {
        vView.Mesh = vView.Mesh!.Copy();
        return vView.Mesh;
    }

    private float GetWaveHeight(Vector3 vPoint, float fPhase)
    {
        if (useOriginal)
            return scale * MathF.Sin(fPhase + vPoint.X + vPoint.Y + vPoint.Z);

        float fWaveAlongX = MathF.Sin(fPhase + vPoint.X + vPoint.Y);
        float fWaveAlongZ = MathF.Sin(fPhase + vPoint.Z + vPoint.Y);
        return 0.5f * scale * fWaveAlongX + 0.5f * scale * fWaveAlongZ;
    }
}
