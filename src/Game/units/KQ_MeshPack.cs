namespace Orvane.Game;

/// <summary>A mesh with what it needs to be shown on any figure whose bones have the same names.</summary>
[LayoutRecord]
public class KQ_MeshPack
{
    /// <summary>The mesh's own when left out.</summary>
    public Material?[]? m_vMaterials;

    /// <summary>The hashes of the bones' names; the mesh's own when left out.</summary>
    public int[]? m_vBones;

    /// <summary>The shape.</summary>
    public Mesh? m_vMesh;

    /// <summary>The hash of the root bone's name, or 0.</summary>
    public int m_iRootBone;

    private Box3 m_vBounds;

    public Material?[]? a_vMaterials => m_vMaterials ?? m_vMesh.OrNull()?.Materials;
    public int[]? a_vBones =>
        m_vBones ??= m_vMesh.OrNull()?.BoneNames.Select(strName => NameHash.Of(strName)).ToArray();
    public Mesh? a_vMesh => m_vMesh;
    public int a_iRootBone => m_iRootBone;
    public Box3 a_vBounds => m_vBounds;

    /// <summary>Captures what the view shows.</summary>
    public void Reset(Renderer? vRenderer)
    {
        Clear();
        (m_vMaterials, m_vMesh) = (vRenderer.OrNull()?.Materials, vRenderer.OrNull()?.Mesh);
        if (vRenderer.OrNull() is SkinnedMeshRenderer vSkin)
        {
            m_vBones = Array.ConvertAll(vSkin.Bones, vBone => NameHash.Of(vBone.OrNull()?.Name));
            (m_iRootBone, m_vBounds) = (NameHash.Of(vSkin.RootBone.OrNull()?.Name), vSkin.LocalBounds);
        }
    }

    public void Clear() => (m_vMaterials, m_vBones, m_vMesh, m_iRootBone) = (null, null, null, 0);
}

/// <summary>The template of one look of a piece of gear or a costume.</summary>
public class KQ_MeshPackCtrl : KQ_SimpleComp
{
    /// <summary>The look.</summary>
    public KQ_MeshPack m_vMeshPack = new();

    public KQ_MeshPack a_vMeshPack => m_vMeshPack;
}

/// <summary>
/// What a grade adds to the piece that it is put on: particles from its surface, and one more material.
/// </summary>
public class KQ_MeshPartsCtrl : KQ_SimpleComp
{
    /// <summary>Those with a shape come from the piece's surface instead.</summary>
    public ParticleEmitter?[]? m_vParticles;

    /// <summary>Drawn over the piece.</summary>
    public Material? m_vMaterial;

    public virtual void ApplyFX(Renderer? vRenderer)
    {
        if (!vRenderer.Exists())
            return;

        foreach (var vEmitter in m_vParticles ?? [])
        {
            if (vEmitter.Exists() && vEmitter.Shape != EmitterShape.Point)
            {
                vEmitter.Owner.SetActive(false);
                (vEmitter.Shape, vEmitter.Surface) = (EmitterShape.Surface, vRenderer);
                vEmitter.Owner.SetActive(true);
            }
        }

        vRenderer.Materials = AddMaterial(vRenderer.Materials) ?? [];
    }

    public virtual Material?[]? AddMaterial(Material?[]? vMaterials) =>
        m_vMaterial.Exists() ? [.. vMaterials ?? [], m_vMaterial] : vMaterials;
}
