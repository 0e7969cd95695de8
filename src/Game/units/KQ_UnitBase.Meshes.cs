namespace Orvane.Game;

// The parts of a figure that gear and costumes replace.
public partial class KQ_UnitBase
{
    /// <summary>The objects whose meshes the mesh packs replace, by <see cref="KQ_MeshPart"/>.</summary>
    public SceneObject?[] m_vMeshParts = [];

    public virtual void ResetMeshPart(byte btPartID, string? strPath, KQ_MeshPartsCtrl?[]? vMeshPartsCtrls) =>
        ResetMeshPart(btPartID, KQ_ResMGR.a_inst.Load<SceneObject>(strPath), vMeshPartsCtrls);

    public virtual void ResetMeshPart(byte btPartID, SceneObject? vOBJ, KQ_MeshPartsCtrl?[]? vMeshPartsCtrls)
    {
        if (!vOBJ.Exists() || m_vMeshParts.At(btPartID).OrNull() is not { } vPart)
            return;

        if (vPart.Get<SkinnedMeshRenderer>().OrNull() is { } vSkin)
            ResetMesh(vSkin, vOBJ.Get<KQ_MeshPackCtrl>(), vMeshPartsCtrls);
        else
            ResetMesh(vPart.Get<MeshRenderer>(), vOBJ.Get<KQ_MeshPackCtrl>(), vMeshPartsCtrls);
    }

    public virtual bool ResetMesh(
        MeshRenderer? vRenderer,
        KQ_MeshPackCtrl? vMeshPack,
        KQ_MeshPartsCtrl?[]? vMeshPartsCtrls
    ) => Wear(vRenderer, vMeshPack, vMeshPartsCtrls);

    /// <summary>Leaves the view to find its bones by their names, until somebody binds them.</summary>
    public virtual bool ResetMesh(
        SkinnedMeshRenderer? vRenderer,
        KQ_MeshPackCtrl? vMeshPack,
        KQ_MeshPartsCtrl?[]? vMeshPartsCtrls
    )
    {
        if (!Wear(vRenderer, vMeshPack, vMeshPartsCtrls))
            return false;

        (vRenderer!.LocalBounds, vRenderer.RootBone, vRenderer.Bones) = (vMeshPack!.a_vMeshPack.a_vBounds, null, null!);
        return true;
    }

    private static bool Wear(Renderer? vRenderer, KQ_MeshPackCtrl? vMeshPack, KQ_MeshPartsCtrl?[]? vMeshPartsCtrls)
    {
        if (!vRenderer.Exists() || !vMeshPack.Exists())
            return false;

        (vRenderer.Mesh, vRenderer.Materials) = (
            vMeshPack.a_vMeshPack.a_vMesh,
            vMeshPack.a_vMeshPack.a_vMaterials ?? []
        );
        foreach (var vParts in vMeshPartsCtrls ?? [])
            vParts.OrNull()?.ApplyFX(vRenderer);

        vRenderer.Owner.Get<KQ_MaterialCtrl>().OrNull()?.Backup();
        return true;
    }
}
