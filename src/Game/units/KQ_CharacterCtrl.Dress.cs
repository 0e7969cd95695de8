namespace Orvane.Game;

// Shows a character's gear and costumes on its model.
public partial class KQ_CharacterCtrl
{
    public virtual void ResetGEARs()
    {
        if (a_vCharacterDB is not { } vDB)
            return;

        for (var ePart = KQ_MeshPart.weapon; ePart < KQ_MeshPart.count; ePart++)
            ResetMeshPart(ePart, vDB.GetGearItem(ePart)?.a_vItemData?.a_strMeshPack, bShown: !vDB.CheckHideMesh(ePart));

        for (var ePart = KQ_CostumePart.body; ePart < KQ_CostumePart.count; ePart++)
            EquipCostume(vDB.GetCostumeItem(ePart));
    }

    /// <summary>A costume always shows, even on a part that another one hides.</summary>
    public virtual void EquipCostume(KQ_CostumeItem? vCostume)
    {
        if (vCostume?.a_vCostumeItemData is { } vRow)
            ResetMeshPart(vRow.a_eMeshPartID, vRow.a_strMeshPack, bShown: true);
    }

    private void ResetMeshPart(KQ_MeshPart ePart, string? strMeshPack, bool bShown)
    {
        if (m_vMeshParts.At((int)ePart).OrNone() is not { } vPart)
            return;

        vPart.SetActive(bShown);
        if (bShown)
            ResetMeshPart((byte)ePart, strMeshPack, null);
    }
}
