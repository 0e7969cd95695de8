namespace Orvane.Game;

/// <summary>Mesh with its materials and bones. It fits all figures whose bones have the same names.</summary>
[LayoutRecord]
public class KQ_MeshPack
{
    /// <summary>Materials. Null means those of the mesh.</summary>
    public Material?[]? m_vMaterials;

    /// <summary>Hashes of the names of the bones. Null means those of the mesh.</summary>
    public int[]? m_vBones;

    public Mesh? m_vMesh;

    /// <summary>Hash of the name of the root bone, or 0.</summary>
    public int m_iRootBone;

    private Box3 m_vBounds;

    public Material?[]? a_vMaterials => m_vMaterials ?? m_vMesh.OrNull()?.Materials;

    public int[]? a_vBones
    {
        get
        {
            m_vBones ??= m_vMesh.OrNull()?.BoneNames.Select(strName => NameHash.Of(strName)).ToArray();
            return m_vBones;
        }
    }

    public Mesh? a_vMesh => m_vMesh;
    public int a_iRootBone => m_iRootBone;
    public Box3 a_vBounds => m_vBounds;

    /// <summary>Copies the mesh, materials and bones of a renderer.</summary>
    public void Reset(Renderer? vRenderer)
    {
        Clear();
        m_vMaterials = vRenderer.OrNull()?.Materials;
        m_vMesh = vRenderer.OrNull()?.Mesh;
        if (vRenderer.OrNull() is not SkinnedMeshRenderer vSkinned)
            return;

        m_vBones = Array.ConvertAll(vSkinned.Bones, vBone => NameHash.Of(vBone.OrNull()?.Name));
        m_iRootBone = NameHash.Of(vSkinned.RootBone.OrNull()?.Name);
        m_vBounds = vSkinned.LocalBounds;
    }

    public void Clear()
    {
        m_vMaterials = null;
        m_vBones = null;
        m_vMesh = null;
        m_iRootBone = 0;
    }
}

/// <summary>Template with the mesh of a piece of gear or a costume.</summary>
public class KQ_MeshPackCtrl : KQ_SimpleComp
{
    public KQ_MeshPack m_vMeshPack = new();

    public KQ_MeshPack a_vMeshPack => m_vMeshPack;
}

/// <summary>Effect of an item's grade: particles from its surface, and an additional material.</summary>
public class KQ_MeshPartsCtrl : KQ_SimpleComp
{
    /// <summary>
    /// Particles. They come from the surface of the item, except those that come from a single point.
    /// </summary>
    public ParticleEmitter?[]? m_vParticles;

    /// <summary>Material that is drawn over the item.</summary>
    public Material? m_vMaterial;

    /// <summary>Adds the effect to an item.</summary>
    public virtual void ApplyFX(Renderer? vRenderer)
    {
        if (!vRenderer.Exists())
            return;

        foreach (var vEmitter in m_vParticles ?? [])
        {
            // Particles from a single point stay there. All others come from the surface of the item.
            if (!vEmitter.Exists() || vEmitter.Shape == EmitterShape.Point)
                continue;

            // The emitter must be restarted to use the new surface.
            vEmitter.Owner.SetActive(false);
            vEmitter.Shape = EmitterShape.Surface;
            vEmitter.Surface = vRenderer;
            vEmitter.Owner.SetActive(true);
        }

        vRenderer.Materials = AddMaterial(vRenderer.Materials) ?? [];
    }

    public virtual Material?[]? AddMaterial(Material?[]? vMaterials) =>
        m_vMaterial.Exists() ? [.. vMaterials ?? [], m_vMaterial] : vMaterials;
}
