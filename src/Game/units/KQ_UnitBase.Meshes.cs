namespace Orvane.Game;

// Body parts of a unit's 3D model. Gear and costumes replace their meshes.
public partial class KQ_UnitBase
{
    /// <summary>Objects of the body parts. The index is a value of <see cref="KQ_MeshPart"/>.</summary>
    public SceneObject?[] m_vMeshParts = [];

    public virtual void ResetMeshPart(byte btPartID, string? strPath, KQ_MeshPartsCtrl?[]? vMeshPartsCtrls) =>
        ResetMeshPart(btPartID, KQ_ResMGR.a_inst.Load<SceneObject>(strPath), vMeshPartsCtrls);

    /// <summary>Replaces the mesh of a body part.</summary>
    /// <param name="vOBJ">Template with a <see cref="KQ_MeshPackCtrl"/>.</param>
    /// <param name="vMeshPartsCtrls">Effects that the new mesh gets.</param>
    public virtual void ResetMeshPart(byte btPartID, SceneObject? vOBJ, KQ_MeshPartsCtrl?[]? vMeshPartsCtrls)
    {
        if (!vOBJ.Exists() || m_vMeshParts.At(btPartID).OrNull() is not { } vPart)
            return;

        var vMeshPack = vOBJ.Get<KQ_MeshPackCtrl>();
        if (vPart.Get<SkinnedMeshRenderer>().OrNull() is { } vSkinnedRenderer)
            ResetMesh(vSkinnedRenderer, vMeshPack, vMeshPartsCtrls);
        else
            ResetMesh(vPart.Get<MeshRenderer>(), vMeshPack, vMeshPartsCtrls);
    }

    public virtual bool ResetMesh(
        MeshRenderer? vRenderer,
        KQ_MeshPackCtrl? vMeshPack,
        KQ_MeshPartsCtrl?[]? vMeshPartsCtrls
    ) => ReplaceMesh(vRenderer, vMeshPack, vMeshPartsCtrls);

    /// <summary>
    /// Replaces a mesh that moves with the skeleton. The renderer then finds its bones by their names, unless the
    /// caller sets them.
    /// </summary>
    public virtual bool ResetMesh(
        SkinnedMeshRenderer? vRenderer,
        KQ_MeshPackCtrl? vMeshPack,
        KQ_MeshPartsCtrl?[]? vMeshPartsCtrls
    )
    {
        if (!ReplaceMesh(vRenderer, vMeshPack, vMeshPartsCtrls))
            return false;

        vRenderer!.LocalBounds = vMeshPack!.a_vMeshPack.a_vBounds;
        vRenderer.RootBone = null;
        vRenderer.Bones = null!;
        return true;
    }

    /// <summary>
    /// Gives a renderer another mesh with its materials and effects. Returns false if one of them is missing.
    /// </summary>
    private static bool ReplaceMesh(
        Renderer? vRenderer,
        KQ_MeshPackCtrl? vMeshPack,
        KQ_MeshPartsCtrl?[]? vMeshPartsCtrls
    )
    {
        if (!vRenderer.Exists() || !vMeshPack.Exists())
            return false;

        vRenderer.Mesh = vMeshPack.a_vMeshPack.a_vMesh;
        vRenderer.Materials = vMeshPack.a_vMeshPack.a_vMaterials ?? [];
        foreach (var vParts in vMeshPartsCtrls ?? [])
            vParts.OrNull()?.ApplyFX(vRenderer);

        vRenderer.Owner.Get<KQ_MaterialCtrl>().OrNull()?.Backup();
        return true;
    }
}
